/*
 * Checks how budgets are picked for a month, graded, converted and summed. Rows go through
 * budgetLines with a rate book from worthBooks, and the converted lines are then passed on to
 * budgetTotals. The last table asks budgetProblem for its answer to single bad fields.
 */
import { aPersonalBudget, aPersonalRate, aPersonalTxn, worthBooks } from '@/core/personal/testing/fixtures'
import { budgetLines, budgetProblem, budgetTotals } from './budgets'

// Both limits are tested from each side: 80,000 / 100,000 is exactly 0.8 and already near, while a
// ratio of exactly 1 is still near, with 0 left. Only 100,001 is over, with -1 left.
it.each([
  { spent: 79_999, state: 'ok' },
  { spent: 80_000, state: 'near' },
  { spent: 100_000, state: 'near' },
  { spent: 100_001, state: 'over' },
])('is $state at $spent of 100,000', ({ spent, state }) => {
  const txns = [aPersonalTxn({ categoryId: 'food', amount: spent })]
  expect(budgetLines([aPersonalBudget()], txns, worthBooks(), '2024-05')).toMatchObject([
    { state, left: 100_000 - spent },
  ])
})

it.each([
  { month: '2024-02', amounts: [] },
  { month: '2024-03', amounts: [100_000] },
  { month: '2024-04', amounts: [250_000] },
  { month: '2024-05', amounts: [100_000] },
])(
  "takes for $month the month's own budget, else the standing one once it has begun",
  ({ month, amounts }) => {
    // April has two candidates and its own 250,000 wins. February lies before the standing
    // budget's first month, so it gets no line at all.
    const budgets = [
      aPersonalBudget({ from: '2024-03' }),
      aPersonalBudget({ month: '2024-04', amount: 250_000 }),
    ]
    expect(budgetLines(budgets, [], worthBooks(), month).map(({ budget }) => budget)).toEqual(amounts)
  },
)

it('converts a budget of before the home currency changed, and tells one that has no rate', () => {
  const budgets = [aPersonalBudget(), aPersonalBudget({ id: 'b-fuel', categoryId: 'fuel', currency: 'GBP' })]
  // The rate is dated within May because the conversion is asked for at 2024-05-31: 100,000 × 0.2
  // gives 20,000 dollars. Pounds get no rate here.
  const dinar = aPersonalRate({ currency: 'LYD', base: 'USD', rate: 0.2, on: '2024-05-20' })
  const inDollars = { accountId: 'dollars', currency: 'USD', amount: 5_000 }
  const txns = ['food', 'fuel'].map((categoryId) =>
    aPersonalTxn({ id: categoryId, categoryId, ...inDollars }),
  )
  const lines = budgetLines(budgets, txns, worthBooks({ home: 'USD', txns, rates: [dinar] }), '2024-05')
  expect(lines).toMatchObject([
    { categoryId: 'food', budget: 20_000, spent: 5_000, state: 'ok' },
    { categoryId: 'fuel', budget: 0, spent: 5_000, missing: 'GBP' },
  ])
  // The 5,000 spent on fuel is left out along with its unknown budget; counting it would make the
  // total spent 10,000.
  expect(budgetTotals(lines)).toEqual({ budget: 20_000, spent: 5_000, left: 15_000 })
})

it.each([
  { input: { from: '2024-05' }, problem: null },
  { input: { categoryId: '' }, problem: 'اختر التصنيف.' },
  { input: { amount: 0 }, problem: 'اكتب مبلغ الميزانية.' },
  { input: { month: '2024-13' }, problem: 'اختر الشهر.' },
])('answers $input with $problem', ({ input, problem }) => {
  expect(budgetProblem(aPersonalBudget(input))).toBe(problem)
})
