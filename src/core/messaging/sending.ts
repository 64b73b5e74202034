/** What the web service sends to a customer when somebody presses the button, to whom, and why it may not go out. */
import type { DocumentType } from '@/core/sales/invoice'
import { whatsappTarget } from '@/core/sales/partyDetails'

/** What the id of a document to be sent names. Of a statement it is the customer, of a receipt the payment. */
export const WA_SEND_KINDS = [
  'invoice',
  'quote',
  'return',
  'receipt',
  'statement',
  'fund',
  'workorder',
  'membership',
  'order',
] as const

export type WaSendKind = (typeof WA_SEND_KINDS)[number]

/** Empty where there is no number to message him on. */
export function waRecipient(party: Parameters<typeof whatsappTarget>[0]): string {
  return whatsappTarget(party) ?? ''
}

const KIND_OF_DOCUMENT = new Map<string | undefined, WaSendKind>([
  ['sale', 'invoice'],
  ['quote', 'quote'],
  ['return', 'return'],
] satisfies [DocumentType, WaSendKind][])

export function waSendKindFor(type: string | undefined): WaSendKind | undefined {
  return KIND_OF_DOCUMENT.get(type)
}

/** An invoice and a ticket are feminine. */
export function waSendLabel(kind: WaSendKind): string {
  return kind === 'invoice' || kind === 'workorder' ? 'أرسلها للزبون على واتساب' : 'أرسله للزبون على واتساب'
}

// biome-ignore format: one code to a row
const SKIP_REASONS = new Map([
  ['opt_out', 'الزبون أوقف الرسائل'],
  ['opted_out', 'الزبون أوقف الرسائل'],
  ['no_number', 'لا يوجد رقم'],
  ['no_phone', 'لا يوجد رقم'],
  ['cap', 'بلغ الحد الشهري'],
  ['auto_off', 'أوقفتها لهذا الزبون أو المشروع'],
  ['off', 'أوقفتها لهذا الزبون'],
  ['customer_off', 'أوقفتها لهذا الزبون'],
  ['wa_auto_off', 'أوقفتها لهذا الزبون'],
  ['project_off', 'أوقفتها لهذا المشروع'],
  ['switch_off', 'هذا النوع موقوف من الإعدادات'],
  ['scenario_off', 'هذا النوع موقوف من الإعدادات'],
  ['own_unlinked', 'فُصل رقمك قبل إرسالها'],
  ['held_expired', 'انتظرت إعادة ربط رقمك أكثر من أسبوعين'],
])

/** Why the service passed a message over; empty for a code that is not known here. */
export function waSkipReason(code: string | undefined): string {
  return SKIP_REASONS.get(code ?? '') ?? ''
}

const FAILURES = new Map([
  ['view_as', 'أنت تعرض التطبيق كما يراه أحد أعضاء الفريق، ولا يُرسل شيء في هذا الوضع.'],
  ['demo', 'لا تُرسل رسائل من النسخة التجريبية.'],
  ['signed_out', 'انتهت الجلسة. سجّل الدخول ثم أعد المحاولة.'],
  ['unauthenticated', 'انتهت الجلسة. سجّل الدخول ثم أعد المحاولة.'],
  ['offline', 'لا يوجد اتصال. أعد الإرسال حين يعود الإنترنت.'],
  ['rate_limited', 'أُرسلت رسائل كثيرة في وقت قصير. انتظر قليلًا ثم أعد المحاولة.'],
  ['cap', 'بلغ نشاطك حد رسائل واتساب لهذا الشهر، ويبدأ من جديد أول الشهر القادم.'],
  ['not_found', 'لم يصل هذا المستند إلى الخادم بعد. انتظر لحظة ثم أعد الإرسال.'],
  ['forbidden', 'صلاحيتك في هذا النشاط لا تشمل إرسال هذا المستند.'],
  ['no_whatsapp', 'هذه النسخة غير متصلة بخادم، فلا ترسل رسائل واتساب.'],
])

/** Why a message did not go out, for whoever tried to send it. */
export function waSendErrorText(code: string): string {
  const known = FAILURES.get(code)
  if (known) return known
  const reason = waSkipReason(code)
  return reason ? `لم تُرسل الرسالة: ${reason}.` : 'تعذّر الإرسال على واتساب. حاول مجددًا بعد قليل.'
}
