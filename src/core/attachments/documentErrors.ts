/** How keeping, sending or opening an attachment can fail: short codes, each with the sentence to show. */
import type { DocumentErrorCode } from '@/core/records/attachment'

export const DOCUMENT_ERRORS: Readonly<Record<DocumentErrorCode, string>> = {
  signed_out: 'انتهت الجلسة. سجّل الدخول ثم حاول مجددًا.',
  offline: 'لا يوجد اتصال. يُحفظ المرفق على هذا الجهاز ويُرفع حين يعود الإنترنت.',
  empty: 'الملف فارغ.',
  too_large: 'الملف أكبر من المسموح: 3 ميغابايت للصورة و15 ميغابايت لغيرها.',
  bad_type: 'نوع الملف غير مدعوم. المدعوم: الصور وPDF وExcel وWord وCSV والملفات النصية.',
  unreadable: 'تعذّرت قراءة الصورة. جرّب صورة أخرى أو صوّرها مجددًا.',
  macros: 'الملف يحتوي على وحدات ماكرو، فلا يُحفظ. احفظه دونها ثم أعد المحاولة.',
  encrypted: 'الملف محمي بكلمة سر، فلن يفتحه أحد لاحقًا. احفظه دون كلمة السر ثم أعد المحاولة.',
  quota: 'امتلأت مساحة المرفقات في محلك. احذف ما لا تحتاجه، أو تواصل معنا لزيادتها.',
  disk_low: 'مساحة الخادم ممتلئة مؤقتًا. يبقى المرفق على هذا الجهاز ونعيد رفعه لاحقًا.',
  forbidden: 'صلاحيتك في هذا المحل لا تسمح بهذا.',
  rate_limited: 'محاولات كثيرة خلال وقت قصير. انتظر قليلًا ثم حاول مجددًا.',
  not_found: 'هذا الملف غير موجود على الخادم. ربما حُذف.',
  not_here: 'الملف ما زال على الجهاز الذي أُرفق منه، ويُرفع حين يتصل ذلك الجهاز بالإنترنت.',
  server: 'تعذّر حفظ المرفق. حاول مجددًا.',
}

export class DocumentError extends Error {
  override readonly name = 'DocumentError'

  constructor(
    readonly reason: DocumentErrorCode,
    /** Shown in place of the code's own sentence. */
    readonly sentence?: string,
  ) {
    super(reason)
  }
}

/** The codes by which the service itself names a failure. */
const OF_SERVICE = new Map<unknown, DocumentErrorCode>([
  ['too_large', 'too_large'],
  ['bad_type', 'bad_type'],
  ['macros', 'macros'],
  ['encrypted', 'encrypted'],
  ['disk_low', 'disk_low'],
  ['not_found', 'not_found'],
  ['empty', 'empty'],
  ['quota_exceeded', 'quota'],
  ['not_a_member', 'forbidden'],
  ['forbidden', 'forbidden'],
  ['rate_limited', 'rate_limited'],
])

const OF_STATUS = new Map<number, DocumentErrorCode>([
  [401, 'signed_out'],
  [403, 'forbidden'],
  [404, 'not_found'],
  [413, 'too_large'],
  [415, 'bad_type'],
  [429, 'rate_limited'],
  [507, 'disk_low'],
])

/** What an answer of the service means. The code in its body says more than its status. */
export function failureFor(status: number, code?: unknown): DocumentErrorCode {
  return OF_SERVICE.get(code) ?? OF_STATUS.get(status) ?? 'server'
}

/** A later attempt may succeed without the user changing anything. */
export function retryable(code: DocumentErrorCode): boolean {
  return ['offline', 'disk_low', 'rate_limited', 'server', 'signed_out'].includes(code)
}

/** Stored records may name a code that this version does not know. */
export function documentErrorText(code: string | undefined): string {
  return new Map(Object.entries(DOCUMENT_ERRORS)).get(code ?? '') ?? DOCUMENT_ERRORS.server
}

export function documentErrorMessage(error: unknown): string {
  if (!(error instanceof DocumentError)) return DOCUMENT_ERRORS.server
  return error.sentence ?? documentErrorText(error.reason)
}
