/** Why the database refused a write, in the few kinds that a user can do something about. */
import { LedgerRefusal } from '@/core/values/refusal'
import { type DatabaseErrorCode, databaseErrorCode } from '@/platform/database/errorCode'

/**
 * Two are never the database's answer. "unfinished" marks a write of an earlier run whose record is not there, and "closed-period"
 * one that landed in a period locked meanwhile.
 */
export type RefusalCode =
  | 'permission'
  | 'invalid'
  | 'missing'
  | 'session'
  | 'network'
  | 'full'
  | 'storage'
  | 'outdated'
  | 'other'
  | 'unfinished'
  | 'closed-period'

export const REFUSAL_WORDS: { readonly [Code in RefusalCode]: string } = {
  permission:
    'ليست لديك صلاحية لهذا التغيير في هذا النشاط. ربما تغيّر دورك أو أُزيلت عضويتك. اطلب من صاحب النشاط مراجعة صلاحياتك.',
  invalid: 'بيانات هذا التغيير غير مكتملة أو غير صالحة، فلم يقبله الخادم.',
  missing: 'العنصر الذي عدّلته حُذف من جهاز آخر.',
  session: 'انتهت جلسة الدخول على هذا الجهاز. سجّل الدخول من جديد ثم أعد المحاولة.',
  network: 'انقطع الاتصال قبل أن يكتمل الإرسال. أعد المحاولة.',
  full: 'ذاكرة هذا الجهاز ممتلئة، فلم يُحفظ التغيير. أفرغ مساحة عليه ثم أعد المحاولة.',
  storage: 'لم يستطع هذا الجهاز حفظ التغيير. أغلق التطبيق وافتحه ثم أعد المحاولة.',
  outdated:
    'فُتحت نسخة أحدث من التطبيق في نافذة أخرى، فلم تعد هذه النافذة تحفظ شيئًا. أعد تحميلها ثم سجّل هذا التغيير من جديد.',
  other: 'رفض الخادم هذا التغيير.',
  unfinished: 'أُغلق التطبيق قبل أن يكتمل حفظ هذا التغيير، فلم يدخل الدفتر.',
  'closed-period':
    'يقع في فترة مُقفلة: أُقفلت الفترة من جهاز آخر قبل أن يصل هذا التغيير. راجعه مع المسؤول عن الدفاتر.',
}

const REFUSAL_BY_ERROR: { readonly [Code in DatabaseErrorCode]?: RefusalCode } = {
  'permission-denied': 'permission',
  'invalid-argument': 'invalid',
  'failed-precondition': 'invalid',
  'out-of-range': 'invalid',
  'not-found': 'missing',
  unauthenticated: 'session',
  unavailable: 'network',
  'deadline-exceeded': 'network',
  'resource-exhausted': 'full',
  'data-loss': 'storage',
  unimplemented: 'outdated',
  aborted: 'network',
  cancelled: 'network',
}

export function refusalOf(error: unknown): RefusalCode {
  return REFUSAL_BY_ERROR[databaseErrorCode(error) ?? 'unknown'] ?? 'other'
}

const OF_DEVICE: readonly (RefusalCode | undefined)[] = ['full', 'storage', 'outdated', 'unfinished']

/** Of a change that no server is known to have refused: this device could not keep it, or was not given the time. */
export const isOfDevice = (code: RefusalCode | undefined): code is RefusalCode => OF_DEVICE.includes(code)

/** Why an action failed, for its user: a rule's own sentence, what ails his device, or else the caller's words. */
export function reasonOf(error: unknown, otherwise: string): string {
  return error instanceof LedgerRefusal ? error.message : (deviceProblem(error) ?? otherwise)
}

/** What to tell where the device itself could not keep something. Nothing for any other failure. */
export function deviceProblem(error: unknown): string | undefined {
  const code = refusalOf(error)
  return isOfDevice(code) ? REFUSAL_WORDS[code] : undefined
}
