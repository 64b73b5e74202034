/** Under which name and role somebody's deed is shown. */
import { memberRole, type ShopMembership, type ShopRole } from './membership'

type Signed = { readonly by: string; readonly byName?: string; readonly role: ShopRole | 'member' }

/**
 * The event with the name and role that its author has in the team. Those that it carries were written by
 * his own phone, and stand only for somebody without a row: the owner, or a member who has left.
 */
export function withRosterAuthor<Event extends Signed>(
  event: Event,
  roster: readonly ShopMembership[],
): Event {
  const row = roster.find(({ uid }) => uid === event.by)
  return row ? { ...event, byName: row.name || row.email, role: memberRole(row) } : event
}
