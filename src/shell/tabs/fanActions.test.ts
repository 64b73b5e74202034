import { fanActionsOf } from './fanActions'

it.each([
  { who: 'an owner', role: 'owner', roleKnown: true, keys: ['invoice', 'collect', 'quote'] },
  { who: 'an accountant, who does not sell', role: 'accountant', roleKnown: true, keys: ['collect'] },
  { who: 'somebody whose role is still a guess', role: 'cashier', roleKnown: false, keys: ['collect'] },
  { who: 'a site engineer', role: 'engineer', roleKnown: true, keys: ['spend'] },
] as const)('the fan of $who', ({ role, roleKnown, keys }) => {
  expect(fanActionsOf({ role, roleKnown }, false, []).map(({ key }) => key)).toEqual(keys)
})
