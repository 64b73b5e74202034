/** Who a signed-in user is in one business. The database's rules and the service both ask here. */
import { NO_ROWS } from '@/core/records/lists'
import type { Member } from '@/core/team/accessWords'
import { capabilitiesFor, capabilitiesOf } from '@/core/team/capabilities'
import { memberRole, type ShopMembership } from '@/core/team/membership'
import type { DocumentData } from '@/platform/database/types'
import type { Caller, ReadDocument } from '@/platform/local/database/accessRules'

export const rosterPath = (shop: string) => `memberships/${shop}/members`

export const rosterRowPath = (shop: string, uid: string) => `${rosterPath(shop)}/${uid}`

export const asRosterRow = (data: DocumentData | undefined) => data as ShopMembership | undefined

let lastOwner: Member | undefined

/** One for all documents of a large batch. */
function ownerOf(shop: string): Member {
  if (lastOwner?.shop !== shop) {
    lastOwner = { uid: shop, shop, role: 'owner', can: capabilitiesOf('owner'), projects: NO_ROWS }
  }
  return lastOwner
}

/** Nothing for a stranger, and for a session that a password reset has ended. */
export function memberOf(shop: string, caller: Caller, read: ReadDocument): Member | undefined {
  const { uid, authTime = 0 } = caller
  if (uid === shop) return ownerOf(shop)

  const row = asRosterRow(read(rosterRowPath(shop, uid)))
  if (!row || (row.signedOutAt && authTime < Date.parse(row.signedOutAt))) return undefined
  const role = memberRole(row)
  return { uid, shop, role, can: capabilitiesFor(role, row.grants), projects: row.projects ?? NO_ROWS }
}
