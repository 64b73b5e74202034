// Who may change whose row is tried with the access rules, in platform/local/access/cases.ts.
import { aMembership } from '@/core/team/testing/fixtures'
import { ownsShop, staffRolesFor } from './membership'

/**
 * Both rows say 'partner'; only the owner mark tells them apart, so ownership cannot be read from
 * the stored role.
 */
const rows = [
  aMembership({ shopUid: 'second', role: 'partner', owner: true }),
  aMembership({ shopUid: 'job', role: 'partner' }),
]

it.each([
  { business: 'that has his uid', user: 'me', shop: 'me', owns: true },
  { business: 'that he started later', user: 'me', shop: 'second', owns: true },
  { business: 'in which he is a partner', user: 'me', shop: 'job', owns: false },
  { business: 'while nobody is signed in and none is open', user: undefined, shop: undefined, owns: false },
])('tells whether a user owns the business $business', ({ user, shop, owns }) => {
  // The uid 'me' has no row and passes by equality with the user. Two undefined ids would be equal
  // too, hence the early refusal in ownsShop.
  expect(ownsShop(user, shop, rows)).toBe(owns)
})

it.each([
  { role: 'partner', gives: ['partner', 'manager', 'cashier', 'accountant', 'engineer'] },
  { role: 'manager', gives: ['cashier', 'accountant'] },
  { role: 'accountant', gives: [] },
])('lets a $role give $gives', ({ role, gives }) => {
  // The order counts as well: it is that of SHOP_ROLES.
  expect(staffRolesFor(role)).toEqual(gives)
})
