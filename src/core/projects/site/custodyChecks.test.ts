/*
 * Fixes the answers of the custody checks: `null` where nothing stands in the way, otherwise the
 * Arabic sentence to show. Problems with moves and closing are tested first, then the warnings on
 * spending and on the limit. Amounts go in as thousandths and appear in the texts as whole units.
 */
import {
  custodyCloseProblem,
  custodyLimitWarning,
  custodyMoveProblem,
  custodySpendWarning,
} from './custodyChecks'

// The first row shows the precedence: a closed custody is reported before a missing amount. A feed
// may go to a negative balance, while a return needs money there and may take all of it, but not
// 51 out of 50.
it.each([
  { kind: 'feed', amount: 0, balance: 0, closed: true, problem: 'هذه العهدة مقفلة. افتحها من جديد أولًا.' },
  { kind: 'feed', amount: 0, balance: 0, closed: false, problem: 'اكتب مبلغ التغذية.' },
  { kind: 'feed', amount: 50, balance: -20, closed: false, problem: null },
  { kind: 'return', amount: Number.NaN, balance: 9, closed: false, problem: 'اكتب المبلغ المُرجَع.' },
  { kind: 'return', amount: 50, balance: -20, closed: false, problem: 'لا شيء في العهدة يُرجَع.' },
  {
    kind: 'return',
    amount: 51,
    balance: 50,
    closed: false,
    problem: 'المُرجَع أكبر من الباقي في العهدة (0.05).',
  },
  { kind: 'return', amount: 50, balance: 50, closed: false, problem: null },
] as const)(
  'answers a $kind of $amount at $balance with $problem',
  ({ kind, amount, balance, closed, problem }) => {
    expect(custodyMoveProblem(kind, amount, balance, closed)).toBe(problem)
  },
)

// Only a balance of exactly 0 can be closed; the sign decides which side has to settle first.
it.each([
  [1_000, 'في العهدة 1. سجّل إرجاعها للشركة أو صرفها أولًا.'],
  [-1_000, 'للموظف على الشركة 1. غذِّ العهدة بها أولًا ليصير رصيدها صفرًا.'],
  [0, null],
])('answers closing at %d with %s', (balance, problem) => {
  expect(custodyCloseProblem(balance)).toBe(problem)
})

// Spending the whole balance is silent. Beyond it only the excess is named: 5,000 from 4,000 gives
// 1.
it.each([
  [4_000, 4_000, null],
  [4_000, 5_000, 'هذا أكثر من الباقي في العهدة بـ 1، ويُسجَّل الفرق للموظف على الشركة.'],
  [0, 1, 'العهدة فارغة: هذا المبلغ كله يُسجَّل للموظف على الشركة.'],
  [-5, 0, null],
])('at %d answers a spend of %d with %s', (balance, amount, warning) => {
  expect(custodySpendWarning(balance, amount)).toBe(warning)
})

// Reaching the limit exactly, 4,000 + 1,000, is still within it.
it('warns of a feed only past the limit', () => {
  expect(custodyLimitWarning({ limit: 5_000 }, 4_000, 2_000)).toBe('العهدة بعد التغذية 6، وهي فوق حدّها (5).')
  expect(custodyLimitWarning({ limit: 5_000 }, 4_000, 1_000)).toBeNull()
  expect(custodyLimitWarning({}, 4_000, 2_000)).toBeNull()
})
