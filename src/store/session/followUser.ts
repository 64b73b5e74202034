/** What the store does when somebody signs in or out: whose name goes on writes, and whose books are open. */
import type { Unsubscribe } from '@/platform/database/types'
import { getFirebaseAuth } from '@/platform/signIn/auth'
import type { User } from '@/platform/signIn/types'
import { assumeLoadedBefore } from '@/store/live/firstLoad'
import { startSync, stopSync, unseedStore } from '@/store/live/sync'
import { resumePending } from '@/store/writes/journal'
import { setActor } from '@/store/writes/paths'
import { followMemberships, resetBusinessChoice } from './memberships'
import { isMigrated, migrateLocalIfNeeded } from './migration'
import { claimRememberedShop, rememberedShop, stayInWindow } from './remembered'
import { noteUserAppeared } from './settleOpening'

let followed: { readonly stop: Unsubscribe } | undefined

/** Ends when a business has been opened for the user, or another user has come. Never fails. */
export async function followUser(user: User | null): Promise<void> {
  // Also between two users with no sign-out between them: nothing of the first may reach the second.
  forgetUser()
  if (!user) return

  const { uid } = user
  setActor({ uid, name: user.displayName || user.email || undefined })
  noteUserAppeared(uid)
  resumePending(uid)
  claimRememberedShop(uid)

  const target = () => rememberedShop(uid) ?? uid
  const wasMigrated = isMigrated(uid)
  const migration = migrateLocalIfNeeded(uid)
  const thisVisit = { stop: followMemberships(user, migration) }
  followed = thisVisit

  if (wasMigrated) assumeLoadedBefore(target(), uid)
  else await migration
  if (followed !== thisVisit) return
  stayInWindow(uid, target())
  startSync(target())
}

/** After the demo flag was turned off: the demo's books go, and those of whoever is signed in come back. */
export function reopenAfterDemo(): Promise<void> {
  unseedStore()
  return followUser(getFirebaseAuth().currentUser)
}

function forgetUser(): void {
  followed?.stop()
  followed = undefined
  setActor(undefined)
  resumePending(undefined)
  stopSync()
  resetBusinessChoice()
}
