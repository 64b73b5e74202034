/** Signing in with a code sent by e-mail: its timing, and what is said when the code or the mail goes astray. */
export const CODE_LENGTH = 6

export const RESEND_SECONDS = 30

/** When the service is asked how the mail fared, counted from its sending. */
export const STATUS_CHECKS_MS: readonly number[] = [3_000, 8_000, 15_000]

const WRONG = 'الرمز غير صحيح. تأكّد منه أو اطلب رمزًا جديدًا.'
const LAPSED = 'انتهت صلاحية الرمز. اطلب رمزًا جديدًا.'

export const OTP_MESSAGES: ReadonlyMap<string, string> = new Map([
  ['not_configured', 'الدخول بالبريد غير مُفعّل بعد. جرّب Google أو Apple.'],
  ['invalid_email', 'أدخل بريدًا إلكترونيًا صحيحًا.'],
  ['invalid', 'أدخل الرمز المكوّن من 6 أرقام كما وصلك.'],
  ['invalid_code', WRONG],
  ['wrong_code', WRONG],
  ['no_code', LAPSED],
  ['expired', LAPSED],
  ['too_many', 'محاولات كثيرة. اطلب رمزًا جديدًا.'],
  ['too_soon', 'أُرسل رمز قبل لحظات. انتظر قليلًا ثم أعد الإرسال.'],
  ['rate_limited', 'محاولات كثيرة. انتظر قليلًا ثم حاول مجددًا.'],
])

export type DeliveryNotice = {
  readonly text: string
  /** The address is at fault, so waiting will not help. */
  readonly backToEmail: boolean
}

export function deliveryMessage(state: string | undefined, reason?: string): DeliveryNotice | null {
  if (state === 'deferred') return { text: 'الرسالة متأخرة قليلًا، ستصلك خلال دقائق.', backToEmail: false }
  if (state !== 'bounced') return null
  const text =
    reason === 'no_such_user'
      ? 'هذا البريد غير موجود. تأكّد من كتابته.'
      : 'تعذّر إيصال الرسالة إلى هذا البريد. جرّب بريدًا آخر.'
  return { text, backToEmail: true }
}
