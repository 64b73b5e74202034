/*
 * Checks goalView against the balance of the goal's account: pace, monthly share, the limits of
 * ratio and left, and conversion into the goal's currency.
 */
import { aPersonalAccount, aPersonalGoal, aPersonalRate, worthBooks } from '@/core/personal/testing/fixtures'
import { goalView } from './goals'

// Sixty days after the goal was set; "2024-04-30" is sixty more.
const today = '2024-03-01'

// On 1,000,000, half saved after 60 of 120 days is exactly on pace, and one unit less is behind.
// Over three months 333,333.33 is rounded up to 333,334; a goal due this month still counts one
// month, so all 600,000 falls in it.
it.each([
  { saver: 'on his pace', opening: 500_000, dueOn: '2024-04-30', view: { state: 'onTrack', ratio: 0.5 } },
  { saver: 'just short of it', opening: 499_999, dueOn: '2024-04-30', view: { state: 'behind' } },
  {
    saver: 'with three months to go',
    opening: 0,
    dueOn: '2024-06-01',
    view: { monthsLeft: 3, perMonth: 333_334 },
  },
  {
    saver: 'due this month',
    opening: 400_000,
    dueOn: '2024-03-20',
    view: { monthsLeft: 1, perMonth: 600_000 },
  },
  { saver: 'past his target', opening: 1_200_000, dueOn: '2024-02-01', view: { state: 'reached', left: 0 } },
  { saver: 'overdrawn', opening: -5, view: { state: 'open', saved: -5, ratio: 0, left: 1_000_000 } },
  { saver: 'saving dollars', opening: 100_000, currency: 'USD', view: { saved: 700_000 } },
])('sees a saver $saver', ({ opening, currency = 'LYD', dueOn, view }) => {
  const books = worthBooks({ accounts: [aPersonalAccount({ opening, currency })], rates: [aPersonalRate()] })
  expect(goalView(aPersonalGoal({ dueOn }), books, today)).toMatchObject(view)
})

it('does not claim to know what is saved without a rate', () => {
  const goal = aPersonalGoal()
  const books = worthBooks({ accounts: [aPersonalAccount({ opening: 100_000, currency: 'EUR' })] })
  // The strict comparison also fails on a `saved` key that is present but undefined, so the key
  // itself has to be absent.
  expect(goalView(goal, books, today)).toStrictEqual({ goal, state: 'open', ratio: 0, left: 1_000_000 })
})
