import { allocateOldestFirst } from './payment'

/**
 * Out of order on purpose: the oldest owes nothing and must get no slice, and the two of one date
 * must keep this order.
 */
const debts = [
  { id: 'late', date: '2024-05-09', owing: 50 },
  { id: 'settled', date: '2024-05-01', owing: 0 },
  { id: 'early', date: '2024-05-02', owing: 30 },
  { id: 'as early', date: '2024-05-02', owing: 20 },
]

// Of 125, the debts take 30 + 20 + 50 and leave 25; -5 is raised to 0 first.
it.each([
  { amount: 40, slices: ['early 30', 'as early 10'], surplus: 0 },
  { amount: 125, slices: ['early 30', 'as early 20', 'late 50'], surplus: 25 },
  { amount: -5, slices: [], surplus: 0 },
])('spreads $amount over the oldest debts first', ({ amount, slices, surplus }) => {
  const spread = allocateOldestFirst(debts, amount)
  expect(spread.slices.map((slice) => `${slice.id} ${slice.amount}`)).toEqual(slices)
  expect(spread.surplus).toBe(surplus)
})
