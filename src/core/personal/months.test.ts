/*
 * Runs one small list of records through the month totals, the grouping by tag and the comparison
 * with the month before, all valued in the home currency.
 */
import { aPersonalTxn, worthBooks } from '@/core/personal/testing/fixtures'
import { compareMonths, groupTotals, monthsBack, monthTotals } from './months'

const txns = [
  aPersonalTxn({ on: '2024-01-31', kind: 'income', amount: 1_000 }),
  aPersonalTxn({ on: '2024-01-01', categoryId: 'food', amount: 100, tags: ['عيد', 'بيت'] }),
  aPersonalTxn({ on: '2024-01-05', amount: 30, currency: 'USD', rate: 7 }),
  aPersonalTxn({ on: '2024-01-05', currency: 'EUR' }),
  aPersonalTxn({ on: '2024-01-05', held: true }),
  aPersonalTxn({ on: '2024-01-05', kind: 'lend' }),
  aPersonalTxn({ on: '2023-12-31', categoryId: 'car', amount: 150 }),
]
const book = worthBooks({ txns })

it("totals the owner's own income and spending, and counts what it cannot value", () => {
  // Spending is 100 plus 30 at the record's own rate of 7. The euro record has no rate, so it only
  // raises `missing`; the held and lent ones are not counted at all.
  expect(monthTotals(txns, book, '2024-01')).toEqual({ income: 1_000, expense: 310, net: 690, missing: 1 })
})

it('counts a record under each of its tags', () => {
  expect(groupTotals(txns, book, '2024-01', 'tag')).toEqual([
    { key: '', total: 210, count: 1 },
    { key: 'عيد', total: 100, count: 1 },
    { key: 'بيت', total: 100, count: 1 },
  ])
})

it('compares with the month before, across a new year', () => {
  // Rows follow the larger of the two months, 210, 150, 100, so a key with no spending now can
  // still rank high.
  expect(compareMonths(txns, book, '2024-01')).toEqual([
    { key: '', now: 210, before: 0, change: 210 },
    { key: 'car', now: 0, before: 150, change: -150 },
    { key: 'food', now: 100, before: 0, change: 100 },
  ])
  expect(monthsBack('2024-01', 3)).toEqual(['2023-11', '2023-12', '2024-01'])
})
