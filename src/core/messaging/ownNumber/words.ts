/** All that is said of the business's own WhatsApp number. */
import { waSendErrorText } from '@/core/messaging/sending'
import { counted, countedSubject, NOUNS, type NounForms } from '@/core/values/counted'
import type { IsoTime } from '@/core/values/days'
import { digitsOnly } from '@/core/values/typedNumbers'
import type { WaOwnNumber, WaOwnPairing } from './ownNumber'

export const WA_OWN_RENEWED = 'انتهى الرمز السابق، وهذا رمز جديد.'

export const WA_OWN_EXPLAIN = [
  'رسائل زبائنك تخرج من رقمك أنت، لا من رقم سابرل.',
  'نحن لا نقرأ محادثاتك ولا نستقبلها: الربط للإرسال فقط.',
  'يُفضَّل رقم واتساب للأعمال. الرقم الشخصي قد يتعرض للحظر إذا أرسل كثيرًا، لذلك نرسل ببطء وبحدود يومية.',
] as const

export const WA_OWN_CODE_STEPS = [
  'افتح واتساب على الهاتف الذي فيه هذا الرقم.',
  'الإعدادات، ثم الأجهزة المرتبطة، ثم ربط جهاز.',
  'اضغط «الربط برقم الهاتف بدلًا من ذلك».',
  'اكتب الرمز الظاهر هنا.',
] as const

export const WA_OWN_QR_STEPS = [
  'افتح واتساب على الهاتف الذي فيه هذا الرقم.',
  'الإعدادات، ثم الأجهزة المرتبطة، ثم ربط جهاز.',
  'وجّه الكاميرا إلى الرمز.',
] as const

/**
 * The keys are the values of `WaOwnMethod`, so a label can be looked up by a pairing's method.
 */
export const WA_OWN_METHOD_LABEL = { code: 'رمز الربط', qr: 'رمز QR' } as const

export const WA_OWN_CODE_FOR =
  'الرمز لهذا الرقم فقط. إن كان واتساب على هاتفك برقم آخر فاطلب رمزًا جديدًا بذلك الرقم.'

export const WA_OWN_QR_OTHER_PHONE =
  'امسح هذا الرمز من هاتف آخر فيه رقمك على واتساب. لا يمكن مسحه بكاميرا الهاتف نفسه، وإن كان واتساب على هذا الهاتف فاستخدم رمز الربط.'

/** As which the link appears among the linked devices in WhatsApp. */
export const WA_OWN_DEVICE_NAME = 'سابرل'

/** Null leaves it to the service. */
export const WA_OWN_DAILY_CHOICES = [null, 30, 60, 100, 150, 200] as const

/**
 * The forms for one, two, a few (3 to 10) and more. The dual is in the object case;
 * `countedSubject` is used where the messages are the subject.
 */
const MESSAGES: NounForms = ['رسالة واحدة', 'رسالتين', 'رسائل', 'رسالة']

const MINUTE_MS = 60_000

/** Empty for a moment that is missing or cannot be read. */
export function sinceWords(at: IsoTime | null | undefined, now = Date.now()): string {
  // A missing moment is parsed as empty text, which gives NaN just as unreadable text does, so one
  // test covers both.
  const elapsed = now - Date.parse(at ?? '')
  if (Number.isNaN(elapsed)) return ''
  const hours = Math.floor(elapsed / MINUTE_MS / 60)
  // This also catches a moment ahead of `now`, whose hours are negative, as when two clocks
  // disagree.
  if (hours < 1) return 'منذ دقائق'
  // Both steps round down: 23 hours and 59 minutes are 23 hours, and 47 hours are one day.
  return `منذ ${hours < 24 ? counted(hours, NOUNS.hour) : counted(Math.floor(hours / 24), NOUNS.day)}`
}

/** Minutes and seconds. A second that has begun counts. */
export function pairingClock(ms: number): string {
  // Rounding up keeps the clock above 0:00 while any time is left: 59,001 ms show as 1:00 and 1 ms
  // as 0:01. Time overrun is held at zero.
  const seconds = Math.max(0, Math.ceil(ms / 1000))
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`
}

/**
 * `text` is the whole sentence; `lead` and `clock` are the same sentence in two parts, for a clock
 * that is drawn separately.
 */
export type PairingLife = {
  readonly ended: boolean
  readonly text: string
  /** What stands before the clock. */
  readonly lead: string
  /** Empty once it has ended. */
  readonly clock: string
}

/**
 * The time left comes from the caller, who counts it down, so a code can end here before the
 * service has marked it expired.
 */
export function pairingLife({ expired, renews }: WaOwnPairing, leftMs: number): PairingLife {
  if (expired || leftMs <= 0) {
    // A new code is promised only while the service will still bring one by itself. If the pairing
    // is expired, or does not renew, the user is told to ask.
    const text =
      renews && !expired ? 'انتهت صلاحية الرمز. نجهّز رمزًا جديدًا…' : 'انتهت صلاحية الرمز. اطلب رمزًا جديدًا.'
    // `lead` repeats the sentence, so showing `lead` and `clock` side by side still says
    // everything.
    return { ended: true, text, lead: text, clock: '' }
  }
  const lead = 'صالح لدقيقتين تقريبًا. يتبقى'
  const clock = pairingClock(leftMs)
  return { ended: false, text: `${lead} ${clock}`, lead, clock }
}

export function formatPairingCode(code: string): string {
  // Separators go first, so a code that is already formatted comes out the same: "ab12 cd34" and
  // "AB12-CD34" both give "AB12-CD34".
  const bare = code.replace(/[^A-Za-z\d]/g, '').toUpperCase()
  return bare.length === 8 ? `${bare.slice(0, 4)}-${bare.slice(4)}` : bare
}

/** A Libyan number in groups, any other as its digits. */
export function formatWaPhone(phone: string | undefined): string {
  const digits = digitsOnly(phone ?? '')
  // Exactly twelve digits match: 218 and nine more. "218910000000" becomes "+218 91 000 0000",
  // while a longer or shorter number falls through and stays ungrouped.
  const libyan = /^218(\d{2})(\d{3})(\d{4})$/.exec(digits)
  if (libyan) return `+218 ${libyan.slice(1).join(' ')}`
  // Without digits the empty text itself is returned, so no bare "+" appears.
  return digits && `+${digits}`
}

export type WaOwnStatusLine = {
  readonly title: string
  readonly detail: string
  readonly tone: 'muted' | 'debt' | 'paid' | 'neutral'
}

/**
 * The order of the checks decides what is said: no number, then a pause, then the status. The
 * pause must come before the status, or a paused number that is still linked would be shown as
 * working.
 */
export function waOwnStatusLine(number: WaOwnNumber | null | undefined, now?: number): WaOwnStatusLine {
  if (!number) return { title: 'غير مربوط', detail: 'رسائلك تخرج من رقم سابرل باسمك.', tone: 'muted' }
  if (number.paused)
    return { title: 'موقوف مؤقتًا', detail: 'أوقفه فريق سابرل مؤقتًا، ورسائلك تنتظر.', tone: 'debt' }

  const { status, method, today, held, disconnectedAt } = number
  if (status === 'connected') {
    const detail =
      today > 0 ? `أرسلتَ منه اليوم ${counted(today, MESSAGES)}.` : 'يعمل، ولم يُرسل منه شيء اليوم.'
    return { title: 'متصل', detail, tone: 'paid' }
  }
  if (status === 'pending') {
    // The hint must fit the method chosen, since one code is scanned and the other typed.
    const detail = method === 'qr' ? 'امسح الرمز من واتساب على هاتفك.' : 'أدخل الرمز في واتساب على هاتفك.'
    return { title: 'بانتظار الربط', detail, tone: 'neutral' }
  }
  // Whatever is neither connected nor pending ends here. `sinceWords` is empty for an unknown
  // moment, and the trim removes the space left behind. An omitted `now` falls back there to the
  // device's clock.
  return {
    title: `غير متصل ${sinceWords(disconnectedAt, now)}`.trim(),
    detail:
      held > 0
        ? `${countedSubject(held, MESSAGES)} بانتظار إعادة الربط.`
        : 'الرسائل الجديدة تنتظر حتى تعيد الربط.',
    tone: 'debt',
  }
}

/**
 * The noun is written out in the singular, which suits the choices offered, from 30 to 200. A cap
 * from 3 to 10 would need the plural, as `counted` gives it.
 */
export function waOwnDailyLabel(cap: number | null): string {
  return cap === null ? 'تلقائي (حتى 150)' : `حتى ${cap} رسالة`
}

/**
 * Borrowed from the wording for sending, so that being signed out reads the same in both places.
 * Two codes share it below.
 */
const SIGN_IN_AGAIN = waSendErrorText('signed_out')

/**
 * Keyed by the codes of failed calls, among them the three refusals of the simulated service. A
 * code without an entry still gets a sentence, but only the general one.
 */
const FAILURES = new Map([
  ['view_as', 'أنت تعرض التطبيق كما يراه أحد أعضاء الفريق، ولا يتغيّر شيء في هذا الوضع.'],
  ['signed_out', SIGN_IN_AGAIN],
  ['unauthenticated', SIGN_IN_AGAIN],
  ['offline', 'لا يوجد اتصال. أعد المحاولة حين يعود الإنترنت.'],
  ['rate_limited', 'محاولات كثيرة في وقت قصير. انتظر قليلًا ثم أعد المحاولة.'],
  ['bad_phone', 'هذا الرقم غير مكتمل. اكتب رقم واتساب كله، ولغير الليبي ابدأ برمز الدولة.'],
  ['not_pending', 'انتهى هذا الربط. اطلب رمزًا جديدًا.'],
  ['not_linked', 'لا يوجد رقم مربوط. اربط رقمك أولًا.'],
  ['forbidden', 'صلاحيتك في هذا النشاط لا تشمل ربط رقمه.'],
])

/** Why nothing came of it, for whoever links the number or looks after it. */
export function waOwnErrorText(code: string): string {
  // Codes such as "http_502" end here, so the caller can pass on any code and never shows it raw.
  return FAILURES.get(code) ?? 'لم تستجب خدمة واتساب. حاول مجددًا بعد قليل.'
}
