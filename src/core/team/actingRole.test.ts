/*
 * Checks in which role a user acts in the open business, and whether he may sell in it. Each case
 * passes the result of `actingRoleOf` on to `capabilitiesOfActing`, so that role and rights are
 * tested together.
 */
import { aMembership } from '@/core/team/testing/fixtures'
import { actingRoleOf, capabilitiesOfActing } from './actingRole'

describe('the acting role', () => {
  it.each([
    { who: 'in his first business', activeShopUid: 'me', rows: undefined, role: 'owner', sells: true },
    {
      who: 'who owns it and has grants',
      rows: [{ owner: true, grants: { sell: false } }],
      role: 'owner',
      sells: true,
    },
    { who: 'on its staff with grants', rows: [{ grants: { sell: false } }], role: 'cashier', sells: false },
    { who: 'whose rows have not arrived', rows: undefined, role: 'cashier', sells: false },
    { who: 'whose row has no role', rows: [{ role: undefined }], role: 'cashier', sells: false },
    {
      who: 'who manages another',
      rows: [{ shopUid: 'other', role: 'manager' as const }],
      role: 'cashier',
      sells: false,
    },
  ])('of somebody $who', ({ activeShopUid = 'shop-1', rows, role, sells }) => {
    const acting = actingRoleOf({
      userUid: 'me',
      activeShopUid,
      memberships: rows?.map((row) => aMembership(row)),
    })
    // The role alone does not tell a real cashier from a guessed one. The guess may not sell
    // because it has no capabilities at all.
    expect([acting.role, capabilitiesOfActing(acting).sell]).toEqual([role, sells])
  })
})
