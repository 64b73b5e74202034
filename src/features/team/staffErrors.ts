/** The sentences for what the service refuses about staff accounts. */
import { BAD_PHONE } from '@/core/records/fieldCleaners'
import { messageOf } from '@/core/values/refusal'
import { refusalText } from '@/ui/notices/refusals'

export const SAMPLE_PHONE = '0912345678'

/**
 * The keys are matched letter for letter against what `messageOf` reads from an error. A code
 * without an entry here gets the caller's fallback.
 */
export const STAFF_ERRORS: ReadonlyMap<string, string> = new Map([
  ['bad_phone', BAD_PHONE],
  ['bad_role', 'دور غير معروف.'],
  ['no_name', 'اكتب اسم الموظف.'],
  ['bad_email', 'البريد غير صحيح. صحّحه أو اتركه فارغًا.'],
  ['forbidden', 'دورك لا يسمح بإضافة موظف بهذا الدور.'],
  ['shop_full', 'بلغ الفريق الحد الأقصى لعدد الأعضاء.'],
  ['own_shop', 'هذا رقمك أنت، لا حاجة لإضافته.'],
  ['no_phone', 'ليس في حسابه رقم هاتف ولا بريد. اكتب رقمه ليدخل به.'],
  ['phone_taken', 'هذا الرقم لحساب شخص آخر في سابرل. تأكد منه.'],
  ['unauthenticated', 'تحتاج تسجيل الدخول أولًا.'],
  ['offline', 'لا يوجد اتصال. تأكد من الإنترنت وحاول مجددًا.'],
  ['unavailable', 'الخدمة لا تجيب الآن. حاول بعد قليل.'],
])

/**
 * The sentence found here is passed to `refusalText` along with the error, and what that returns
 * is shown. For `shop_full` it passes the sentence about the full team; for a code not in the map
 * it passes `fallback`.
 */
export function staffErrorText(error: unknown, fallback: string): string {
  return refusalText(error, STAFF_ERRORS.get(messageOf(error)) ?? fallback)
}
