/** The sign-in client changes a user's fields in place and tells nobody. Whoever saves them says so here. */
import type { User } from '@/platform/signIn/types'
import { createCell } from '@/store/base/cell'
import { setActor } from '@/store/writes/paths'

export const profileSaves = createCell(0)

/** From now on he is shown, and his records are signed, with the name that he has just saved. */
export function noteProfileSaved({ uid, displayName, email }: User): void {
  setActor({ uid, name: displayName || email || undefined })
  profileSaves.set(profileSaves.get() + 1)
}
