import { clearLocalSync } from '@/features/notifications/localSync'
import { cancelReminders } from '@/features/notifications/syncReminders'
import { expectBusinessGone } from '@/store/session/memberships'
import { signOutUser } from '@/store/session/signOut'
import { deleteAccount } from '@/store/webService/account'
import { shopUid } from '@/store/writes/paths'

/** Deletes the account and signs out. When the service refuses, he is still signed in and may try again. */
export async function endAccount(): Promise<void> {
  // His row may vanish before the answer comes, and he must not be told that he was removed from the team.
  const shop = shopUid()
  expectBusinessGone(shop)
  try {
    await deleteAccount()
  } catch (error) {
    expectBusinessGone(undefined)
    throw error
  }
  // The account is gone whatever happens now, so nothing more is reported as a failure.
  await signOutUser().catch(() => undefined)
  // Until then, a change of the books or a return to the app would have brought them back.
  await cancelReminders().catch(() => undefined)
  if (shop) clearLocalSync(shop)
}
