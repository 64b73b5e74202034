/** What a seller or a manager reads when a PIN was not taken. */
import { counted, type NounForms } from '@/core/values/counted'
import { clockOf, formatDayShort, isoDay } from '@/core/values/days'
import { LedgerRefusal, messageOf } from '@/core/values/refusal'
import { DEMO_UNKEPT_MESSAGE } from '@/store/demo/demoMode'
import { ServiceError } from '@/store/webService/askService'

export type ApprovalError = {
  readonly text: string
  /** Nobody can check a PIN now, so he may go on without one. */
  readonly offline?: boolean
}

/**
 * The forms for one, two, a few and more. With two tries left the second is used, which says "two"
 * by itself and needs no numeral.
 */
const ATTEMPTS: NounForms = ['محاولة واحدة', 'محاولتين', 'محاولات', 'محاولة']

const LOCKED_NOW = 'الرمز غير صحيح، وأُقفل هذا الرمز مؤقتًا بعد محاولات خاطئة كثيرة.'

/**
 * Ends a sentence that another text begins, so it needs a cause and a comma before it. It goes
 * with the errors marked `offline`.
 */
const GOING_ON = 'فلا يمكن التحقق من الرمز. يمكنك المتابعة، ويُكتب في السجل الموثّق أنها تمّت بلا موافقة.'

/**
 * Codes whose text is fixed. `wrong_pin` and `locked` are missing because their texts depend on
 * the fields of the error.
 */
const APPROVAL_ERRORS: ReadonlyMap<string, ApprovalError> = new Map([
  ['no_pin', { text: 'ليس لهذا الشخص رمز موافقة الآن. اختر غيره.' }],
  ['not_an_approver', { text: 'هذا الشخص لم يعد مديرًا في المحل، فلا يوافق. اختر غيره.' }],
  ['bad_request', { text: 'اكتب الرمز كاملًا، من 4 إلى 6 أرقام.' }],
  ['offline', { text: `لا اتصال الآن، ${GOING_ON}`, offline: true }],
  ['unavailable', { text: `الخادم لا يجيب الآن، ${GOING_ON}`, offline: true }],
])

/**
 * Takes whatever was thrown and gives a text in every case: first the two codes that carry fields,
 * then the fixed texts, then a general one.
 */
export function approvalError(error: unknown): ApprovalError {
  const code = messageOf(error)
  // Without a count `left` is 0, so a wrong PIN that comes with no number of tries reads as
  // locked. With `left: 2` it names two more tries.
  const { left = 0, until } = error instanceof ServiceError ? error : {}
  if (code === 'wrong_pin') {
    return { text: left > 0 ? `الرمز غير صحيح. باقي ${counted(left, ATTEMPTS)} قبل أن يُقفل.` : LOCKED_NOW }
  }
  if (code === 'locked') {
    const end = until ? `، حتى ${momentOf(until)}` : ''
    return { text: `هذا الرمز مُقفل مؤقتًا بعد محاولات خاطئة كثيرة${end}. اختر مديرًا غيره أو انتظر.` }
  }
  return APPROVAL_ERRORS.get(code) ?? { text: 'تعذّر التحقق من الرمز. حاول مجددًا.' }
}

/** Text that is no time is shown as it came. */
function momentOf(until: string): string {
  const clock = clockOf(until)
  if (!clock) return until
  // A time without a zone is parsed as local time. `2020-03-01T09:05:00` gives 01/03/2020 and
  // 09:05, while the same hour today gives the hour alone.
  const day = isoDay(Date.parse(until))
  return day === isoDay() ? `الساعة ${clock}` : `${formatDayShort(day)} الساعة ${clock}`
}

const NO_LINE = 'لا اتصال الآن. حاول حين يرجع الاتصال.'

export function pinSetError(error: unknown): string {
  // Has to come first: the message of a `LedgerRefusal` is shown as it stands, while the messages
  // below are compared as codes.
  if (error instanceof LedgerRefusal) return error.message
  const code = messageOf(error)
  if (code === 'offline' || code === 'unavailable') return NO_LINE
  if (code === 'forbidden') return 'رمز الموافقة لصاحب النشاط والشريك والمدير فقط.'
  if (code === 'demo') return DEMO_UNKEPT_MESSAGE
  return 'تعذّر حفظ الرمز. حاول مجددًا.'
}

/**
 * `forbidden` is told differently here than in `pinSetError`: a manager may set a PIN, but
 * removing another person's is for the owner and the partner.
 */
export function pinClearError(error: unknown): string {
  const code = messageOf(error)
  if (code === 'forbidden') return 'إزالة رمز غيرك لصاحب النشاط والشريك فقط.'
  return code === 'offline' ? NO_LINE : 'تعذّرت إزالة الرمز. حاول مجددًا.'
}
