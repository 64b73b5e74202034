/**
 * The people of a business who have a PIN to approve with. `approvers/{shop}` tells the team their names.
 * What lies under that document no phone can read: the PINs, as salted, slow hashes, and the approvals given.
 */
import { isApprover, memberRole, type ShopRole } from '@/core/team/membership'
import { asRosterRow, rosterRowPath } from '@/platform/local/access/member'
import type { PasswordHash } from '@/platform/local/accounts/passwords'
import type { PrivilegedReader, PrivilegedWriter } from '@/platform/local/database/accessRules'
import { rosterOf } from './businesses'

export type StoredPin = { readonly uid: string; readonly name: string; readonly pin: PasswordHash }

export const pinPath = (shop: string, uid: string) => `approvers/${shop}/pins/${uid}`

export function pinOf(documents: PrivilegedReader, shop: string, uid: string): StoredPin | undefined {
  return documents.get(pinPath(shop, uid)) as StoredPin | undefined
}

export function roleIn(documents: PrivilegedReader, shop: string, uid: string): ShopRole | undefined {
  if (uid === shop) return 'owner'
  const row = asRosterRow(documents.get(rosterRowPath(shop, uid)))
  return row && memberRole(row)
}

/** Roles change without the service. Whoever lost his is left out, though his PIN stays for his return. */
export function publishApprovers(documents: PrivilegedWriter, shop: string): void {
  const people = [shop, ...rosterOf(documents, shop).map(({ uid }) => uid)].flatMap((uid) => {
    const role = roleIn(documents, shop, uid)
    const kept = pinOf(documents, shop, uid)
    return kept && role && isApprover(role) ? [[uid, { name: kept.name, role }] as const] : []
  })
  documents.set(`approvers/${shop}`, { people: Object.fromEntries(people) })
}
