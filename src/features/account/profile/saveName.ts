import { messageOf } from '@/core/values/refusal'
import { authCodeOf } from '@/platform/signIn/authError'
import { saveMembership } from '@/store/team/rosterWrites'
import type { ShopEntry } from '@/store/views/shops'
import { accountError, saveProfile } from '@/store/webService/account'
import { requireUser } from '@/store/webService/askService'
import { refusalText } from '@/ui/notices/refusals'

/** Renames the account, and the user's row in each team that he works in. A team that misses it keeps the old name. */
export async function saveName(name: string, shops: readonly ShopEntry[]): Promise<void> {
  await saveProfile({ displayName: name })

  // An account without an e-mail leaves the one that its employer noted on the row.
  const { uid, email } = requireUser()
  const employers = shops.filter(({ own, role }) => !own && role !== 'owner')
  await Promise.allSettled(
    employers.map((shop) =>
      saveMembership(shop.uid, { uid, role: shop.role, name, email: email ?? undefined }),
    ),
  )
}

/** The sign-in client saves the name, and has a code of its own for a missing line. */
export function renameError(error: unknown): string {
  const isOffline = authCodeOf(error) === 'auth/network-request-failed'
  return refusalText(error, accountError(isOffline ? 'offline' : messageOf(error), 'rename_failed'))
}
