/*
 * Saves standing limits and limits for a single month, then reads month by month which one the
 * budget view shows. A standing limit of 500,000 from March 2024 is there before each test, and
 * the tests check that later changes leave the months before them alone.
 */
import { monthsBack } from '@/core/personal/months'
import { getData } from '@/store/state/snapshot'
import { useBudgetLines } from '@/store/views/personal'
import { deletePfBudget, savePfBudget } from './budgets'
import { openPersonalSpace } from './testing/openSpace'

const limitIn = (month: string) => useBudgetLines.read(month)?.map(({ budget }) => budget)

beforeEach(async () => {
  await openPersonalSpace()
  await savePfBudget({ categoryId: 'food', amount: 500_000, from: '2024-03' })
})

it('keeps what was allowed in the months before a standing limit is changed', async () => {
  await savePfBudget({ categoryId: 'food', amount: 300_000, month: '2024-05' })
  const change = { categoryId: 'food', amount: 600_000, from: '2024-07' }
  await Promise.all([savePfBudget(change), savePfBudget(change)])
  // The months run from February to August. February lies before the first limit, May has its own,
  // and the new one holds from July.
  expect(monthsBack('2024-08', 7).map(limitIn)).toEqual([
    [],
    [500_000],
    [500_000],
    [300_000],
    [500_000],
    [600_000],
    [600_000],
  ])
})

it("brings the standing limit back once a month's own is deleted", async () => {
  const own = await savePfBudget({ categoryId: 'food', amount: 300_000, month: '2024-05' })
  expect(['2024-05', '2024-06'].map(limitIn)).toEqual([[300_000], [500_000]])
  await deletePfBudget(own)
  expect(limitIn('2024-05')).toEqual([500_000])
  expect(getData().pfBudgets).toHaveLength(1)
})

it('lets a new standing limit hold also where an older one stood', async () => {
  await savePfBudget({ categoryId: 'food', amount: 600_000, from: '2024-07' })
  await savePfBudget({ categoryId: 'food', amount: 300_000, month: '2024-06' })
  // May takes the new limit although the change in July had kept 500,000 for it. June stays at
  // 300,000, being set for that month alone.
  await savePfBudget({ categoryId: 'food', amount: 400_000, from: '2024-05' })
  expect(monthsBack('2024-07', 4).map(limitIn)).toEqual([[500_000], [400_000], [300_000], [400_000]])
})
