/*
 * Checks which create actions each role gets in a business space, and in which order, the first
 * being nearest the button.
 */
import { fanActionsOf } from './fanActions'

it.each([
  { who: 'an owner', role: 'owner', roleKnown: true, keys: ['invoice', 'collect', 'quote'] },
  { who: 'an accountant, who does not sell', role: 'accountant', roleKnown: true, keys: ['collect'] },
  {
    who: 'a cashier who may take no payments',
    role: 'cashier',
    roleKnown: true,
    grants: { managePayments: false },
    keys: ['invoice', 'quote'],
  },
  { who: 'somebody whose role is still a guess', role: 'cashier', roleKnown: false, keys: [] },
  { who: 'a site engineer', role: 'engineer', roleKnown: true, keys: ['spend'] },
] as const)('the fan of $who', ({ keys, ...acting }) => {
  // The order counts in this comparison, and an empty list means a dock without the button.
  expect(fanActionsOf(acting, false, []).map(({ key }) => key)).toEqual(keys)
})
