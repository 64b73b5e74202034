/** Asking for the code that confirms the account's phone, and checking it. A failure is a result, with its sentence. */
import { digitsOnly, toLatinDigits } from '@/core/values/typedNumbers'
import { askService, ServiceError } from '@/store/webService/askService'
import { noteVerified, signedInUid } from './accountPhone'

export type PhoneFailure = {
  readonly ok: false
  /**
   * The short reason, for code to branch on; `message` is the sentence to show.
   */
  readonly error: string
  readonly message: string
  /** In seconds. */
  readonly retryAfter?: number
  /**
   * Tells apart the last wrong code from earlier ones. Where it is absent, the sentence gives no
   * count.
   */
  readonly attemptsLeft?: number
}

/**
 * The answer's fields are optional even on success, since nothing here checks what the service
 * sent. Callers have to supply their own defaults.
 */
type PhoneResult<Answer> = ({ readonly ok: true } & Partial<Answer>) | PhoneFailure

type Confirmed = { readonly phone: string }

/** `resendAfter` is in seconds. */
type CodeSent = { readonly phone: string; readonly resendAfter: number }

const TOO_MANY = 'أخطأت في الرمز مرات كثيرة. اطلب رمزًا جديدًا.'
const FAILED = 'تعذّر الاتصال بالخادم. حاول مجددًا.'

/**
 * The keys are the reasons carried by a `ServiceError`. A reason that is not listed gets the
 * `FAILED` sentence.
 */
export const PHONE_ERRORS: ReadonlyMap<string, string> = new Map([
  ['invalid_phone', 'اكتب رقم هاتف محمول صحيحًا، مثل 0912345678.'],
  ['too_soon', 'أرسلنا رمزًا قبل قليل. انتظر قليلًا ثم أعد الإرسال.'],
  ['rate_limited', 'طلبت رموزًا كثيرة. حاول بعد ساعة.'],
  ['busy', 'الخدمة مشغولة الآن. حاول بعد دقيقة.'],
  ['wa_disabled', 'خدمة واتساب متوقفة مؤقتًا، فلن نرسل الرمز الآن. يمكنك المتابعة وسنطلب التأكيد لاحقًا.'],
  ['invalid', 'الرمز من 6 أرقام.'],
  ['no_code', 'لا يوجد رمز لهذا الرقم. اطلب رمزًا جديدًا.'],
  ['expired', 'انتهت صلاحية الرمز. اطلب رمزًا جديدًا.'],
  ['too_many', TOO_MANY],
  ['wrong_code', 'الرمز غير صحيح.'],
  ['offline', 'لا يوجد اتصال. تأكيد الرقم يحتاج إنترنت.'],
  ['failed', FAILED],
])

/**
 * Arabic has forms of its own for one and two. Other counts fall back to the plural in
 * `sentenceFor`.
 */
const ATTEMPT_NOUNS = new Map([
  [1, 'محاولة'],
  [2, 'محاولتان'],
])

/**
 * Changes just the digits' script and the blanks at the ends. Whether the rest is a phone number
 * is left to the service, which can answer `invalid_phone`.
 */
export function requestPhoneCode(text: string): Promise<PhoneResult<CodeSent>> {
  return ask<CodeSent>('request', { phone: toLatinDigits(text).trim() })
}

export async function verifyPhoneCode(text: string): Promise<PhoneResult<Confirmed>> {
  // Taken before the wait, so that if somebody else signs in meanwhile, the confirmation is still
  // noted for the user who asked.
  const uid = signedInUid() ?? ''
  const result = await ask<Confirmed>('verify', { code: digitsOnly(toLatinDigits(text)) })
  if (result.ok) noteVerified(uid, result.phone)
  return result
}

async function ask<Answer extends object>(
  step: 'request' | 'verify',
  body: object,
): Promise<PhoneResult<Answer>> {
  if (!signedInUid()) return failureOf(new ServiceError('failed'))
  try {
    // `ok` comes last so that a field of that name in the answer cannot replace it.
    return { ...(await askService<Answer>(`/api/account/phone/${step}`, { body })), ok: true }
  } catch (error) {
    // An error of any other kind is reported as `offline`, so the callers get a result and need no
    // catch of their own.
    return failureOf(error instanceof ServiceError ? error : new ServiceError('offline'))
  }
}

function failureOf({ message: error, retryAfter, attemptsLeft }: ServiceError): PhoneFailure {
  return { ok: false, error, message: sentenceFor(error, attemptsLeft), retryAfter, attemptsLeft }
}

/**
 * With `wrong_code`, 2 left gives the count with the dual noun, 3 gives it with the plural, and 0
 * gives the `TOO_MANY` sentence.
 */
function sentenceFor(error: string, attemptsLeft: number | undefined): string {
  if (error !== 'wrong_code' || attemptsLeft === undefined) return PHONE_ERRORS.get(error) ?? FAILED
  if (attemptsLeft <= 0) return TOO_MANY
  return `الرمز غير صحيح. باقي ${attemptsLeft} ${ATTEMPT_NOUNS.get(attemptsLeft) ?? 'محاولات'}.`
}
