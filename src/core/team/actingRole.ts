/** In which role the person at the phone acts in the open business. */
import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type CapabilitySet, capabilitiesFor, type Grants, NO_CAPABILITIES } from './capabilities'
import { type MemberJob, ownsShop, type ShopMembership, type ShopRole } from './membership'

export type ActingRole = {
  readonly role: ShopRole
  /** False until his row of the roster has arrived: `role` is then only a guess. */
  readonly roleKnown: boolean
  readonly grants?: Grants
  readonly job?: MemberJob
  /** The projects that he works on. */
  readonly projects?: readonly RecordId[]
}

type Situation = {
  readonly userUid?: string
  readonly activeShopUid?: string
  /** The user's own rows, in every business. */
  readonly memberships?: Rows<ShopMembership>
  /** The member through whose eyes the owner is looking. */
  readonly viewed?: ShopMembership | null
  /** Given only while a demo runs, with the projects of its engineer. */
  readonly demoRole?: ShopRole
  readonly demoProjects?: readonly RecordId[]
}

export function actingRoleOf({
  userUid,
  activeShopUid,
  memberships,
  viewed,
  demoRole,
  demoProjects,
}: Situation): ActingRole {
  if (viewed) return roleFromRow(viewed)
  if (demoRole === 'engineer') return { role: demoRole, roleKnown: true, projects: demoProjects }
  if (demoRole) return { role: demoRole, roleKnown: true }
  if (ownsShop(userUid, activeShopUid, memberships)) return { role: 'owner', roleKnown: true }
  return roleFromRow(memberships?.find(({ shopUid }) => shopUid === activeShopUid))
}

function roleFromRow({ role, grants, job, projects }: Partial<ShopMembership> = {}): ActingRole {
  return { role: role || 'cashier', roleKnown: Boolean(role), grants, job, projects }
}

/** Nothing is allowed on a guess. */
export function capabilitiesOfActing({ role, roleKnown, grants }: ActingRole): CapabilitySet {
  return roleKnown ? capabilitiesFor(role, grants) : NO_CAPABILITIES
}
