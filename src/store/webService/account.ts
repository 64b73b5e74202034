/** Changing and closing the signed-in account, and the sentences for what goes wrong. */
import { updateProfile } from '@/platform/signIn/auth'
import type { Profile } from '@/platform/signIn/types'
import { noteProfileSaved } from '@/store/session/profile'
import { refuseWhileViewing } from '@/store/writes/viewAs'
import { askService, requireUser } from './askService'

const FALLBACKS = {
  delete_failed: 'تعذّر حذف الحساب. حاول مجددًا، وإن تكرر راسلنا.',
  rename_failed: 'تعذّر حفظ الاسم. حاول مجددًا.',
}

export const ACCOUNT_ERRORS: ReadonlyMap<string, string> = new Map([
  ['unauthenticated', 'انتهت الجلسة. سجّل الدخول ثم أعد المحاولة.'],
  ['not_configured', 'الخدمة غير متاحة الآن. حاول لاحقًا.'],
  ['rate_limited', 'حاولت مرات كثيرة. انتظر قليلًا.'],
  ['offline', 'لا يوجد اتصال. هذه العملية تحتاج إنترنت.'],
  ...Object.entries(FALLBACKS),
])

/** Erasing all the books of a business may take the service a while. */
export const ERASED_WITHIN_MS = 120_000

export function accountError(code: string, fallback: keyof typeof FALLBACKS = 'delete_failed'): string {
  return ACCOUNT_ERRORS.get(code) ?? FALLBACKS[fallback]
}

/** The sign-in client's own errors pass through unchanged. */
export async function saveProfile(profile: Profile): Promise<void> {
  refuseWhileViewing()
  const user = requireUser()
  await updateProfile(user, profile)
  noteProfileSaved(user)
  await user.reload()
}

export async function deleteAccount(): Promise<void> {
  refuseWhileViewing()
  await askService('/api/account', { method: 'DELETE', fallback: 'delete_failed', limitMs: ERASED_WITHIN_MS })
}

/** The word by which the service knows this app, wherever it runs. */
export function clientKind(): 'android' {
  return 'android'
}
