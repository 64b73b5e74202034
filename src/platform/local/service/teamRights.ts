/** Who may bring whom into a team. Invites and staff accounts follow the same rule. */
import type { Member } from '@/core/team/accessWords'
import { isStaffRole, type StaffRole, staffRolesFor } from '@/core/team/membership'
import type { PrivilegedReader } from '@/platform/local/database/accessRules'
import { isPersonalSpace } from './businesses'
import { ServiceRefusal } from './endpoint'

/** A personal space has no team. */
export function rolesToGive(documents: PrivilegedReader, member: Member): readonly StaffRole[] {
  return isPersonalSpace(documents, member.shop) ? [] : staffRolesFor(member.role)
}

export function requireRoleToGive(documents: PrivilegedReader, member: Member, role: unknown): StaffRole {
  if (!isStaffRole(role)) throw new ServiceRefusal(400, 'bad_role')
  if (!rolesToGive(documents, member).includes(role)) throw new ServiceRefusal(403, 'forbidden')
  return role
}
