import { deleteAccount } from '@/features/account/service/account'
import { shopUid } from '@/store/paths'
import { signOutUser } from '@/store/session/signOut'
import { expectBusinessGone } from '@/store/shops/memberships'

/** Deletes the account and signs out. When the service refuses, he is still signed in and may try again. */
export async function endAccount(): Promise<void> {
  // His row may vanish before the answer comes, and he must not be told that he was removed from the team.
  expectBusinessGone(shopUid())
  try {
    await deleteAccount()
  } catch (error) {
    expectBusinessGone(undefined)
    throw error
  }
  // The account is gone whatever happens now, so nothing more is reported as a failure.
  await signOutUser().catch(() => undefined)
}
