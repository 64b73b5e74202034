/** What the viewer is offered to do with a member of his team. */
import { capabilitiesOf } from '@/core/team/capabilities'
import { managesMember, type RosterActor, type ShopMembership } from '@/core/team/membership'
import type { MemberDetails } from '@/store/webService/memberDetails'

export type MemberOffer = 'projects' | 'permissions' | 'viewAs' | 'password' | 'phone' | 'remove'

/** None for a member whom he is not set over. Whoever is offered any may also change the role. */
export function memberOffers(
  viewer: RosterActor,
  member: ShopMembership,
  details?: MemberDetails,
): MemberOffer[] {
  if (!managesMember(viewer, member)) return []
  const { manageMembers } = capabilitiesOf(viewer.role)
  const offers: MemberOffer[] = []
  if (manageMembers) offers.push(member.role === 'engineer' ? 'projects' : 'permissions', 'viewAs')
  // Not every service tells whose account he may touch. One that does not will refuse him itself.
  if (details?.managed !== false) offers.push('password', 'phone')
  return [...offers, 'remove']
}
