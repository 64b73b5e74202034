/** The sentence for each way in which signing in fails. */

import { clockOf } from '@/core/values/days'
import { messageOf } from '@/core/values/refusal'
import { authCodeOf } from '@/platform/signIn/authError'
import { ServiceError } from '@/store/webService/askService'
import { OTP_MESSAGES } from './emailCode'

/**
 * Creating an account checks this before Firebase is called. The weak-password sentence below
 * writes the 6 out by hand, so the two must change together.
 */
export const MIN_PASSWORD_LENGTH = 6

const NO_CONNECTION = 'لا يوجد اتصال. تأكد من الإنترنت وحاول مجددًا.'

export const SIGNIN_ERRORS: ReadonlyMap<string, string> = new Map([
  ['auth/invalid-email', 'أدخل بريدًا إلكترونيًا صحيحًا.'],
  ['auth/invalid-credential', 'البريد أو كلمة السر غير صحيحة.'],
  ['auth/wrong-password', 'كلمة السر غير صحيحة.'],
  ['auth/user-not-found', 'لا يوجد حساب بهذا البريد. أنشئ حسابًا جديدًا.'],
  ['auth/user-disabled', 'هذا الحساب موقوف. تواصل معنا.'],
  ['auth/email-already-in-use', 'هذا البريد له حساب بالفعل. سجّل الدخول.'],
  ['auth/weak-password', 'كلمة السر قصيرة. استخدم 6 أحرف على الأقل.'],
  ['auth/too-many-requests', 'محاولات كثيرة. انتظر قليلًا ثم حاول مجددًا.'],
  ['auth/network-request-failed', NO_CONNECTION],
  ['auth/operation-not-allowed', 'الدخول بكلمة السر غير مُفعّل. ادخل برمز بدلًا منه.'],
])

/**
 * The keys are the messages of the errors that a staff sign-in throws. 'locked' is missing because
 * its sentence holds a time and is built in staffSignInError.
 */
const STAFF_SIGNIN_ERRORS: ReadonlyMap<string, string> = new Map([
  ['invalid', 'اكتب رقم هاتفك وكلمة السر كما وصلتك من صاحب النشاط.'],
  ['wrong', 'رقم الهاتف أو كلمة السر غير صحيحة.'],
  ['offline', NO_CONNECTION],
])

/**
 * A failure without a code, or with one that the map lacks, gets the caller's fallback.
 */
export function authError(error: unknown, fallback: string): string {
  return SIGNIN_ERRORS.get(authCodeOf(error) ?? '') ?? fallback
}

/**
 * 'offline' is tested first, so a lost connection gets its own sentence whatever OTP_MESSAGES
 * holds.
 */
export function codeRequestError(error: unknown): string {
  const code = messageOf(error)
  return code === 'offline' ? NO_CONNECTION : (OTP_MESSAGES.get(code) ?? 'تعذّر إرسال الرمز. حاول مجددًا.')
}

export function codeCheckError(error: unknown): string {
  return OTP_MESSAGES.get(messageOf(error)) ?? 'تعذّر تأكيد الرمز. حاول مجددًا.'
}

export function staffSignInError(error: unknown): string {
  const code = messageOf(error)
  if (code !== 'locked') return STAFF_SIGNIN_ERRORS.get(code) ?? 'تعذّر تسجيل الدخول. حاول بعد قليل.'
  // The clock time is known only when the error is a ServiceError that carries `until`. Otherwise
  // this is falsy and the sentence speaks of a quarter of an hour instead.
  const clock = error instanceof ServiceError && error.until && clockOf(error.until)
  return `محاولات خاطئة كثيرة. أُوقف الدخول بهذا الرقم ${clock ? `حتى الساعة ${clock}` : 'ربع ساعة'}.`
}
