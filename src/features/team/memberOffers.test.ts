/*
 * Checks which offers each kind of viewer gets on a member's row, written as one string per case.
 */
import { aMembership } from '@/core/team/testing/fixtures'
import { memberOffers } from './memberOffers'

// The viewer is 'me' throughout, so the row with that uid is his own. A case without `managed`
// stands for a service that does not tell.
it.each([
  { viewer: 'owner', member: {}, offers: 'permissions viewAs password phone remove' },
  { viewer: 'owner', member: { role: 'engineer' }, managed: false, offers: 'projects viewAs remove' },
  { viewer: 'partner', member: { role: 'partner', owner: true }, offers: '' },
  { viewer: 'partner', member: { uid: 'me', role: 'partner' }, offers: '' },
  { viewer: 'manager', member: {}, offers: 'password phone remove' },
  { viewer: 'manager', member: { role: 'partner' }, offers: '' },
  { viewer: 'cashier', member: {}, offers: '' },
] as const)('offers a $viewer on the row $member: "$offers"', ({ viewer, member, offers, ...details }) => {
  // Joining the offers checks their order as well as their presence, and an empty string means
  // none.
  expect(memberOffers({ uid: 'me', role: viewer }, aMembership(member), details).join(' ')).toBe(offers)
})
