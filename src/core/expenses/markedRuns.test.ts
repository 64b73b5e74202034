/*
 * Checks that planned runs and those settled before planning form one list, newest first, each
 * with its mark.
 */
import { anExpense } from '@/core/money/testing/fixtures'
import { markedRuns } from './markedRuns'
import { planSchedule } from './occurrences'
import { anExpenseSchedule } from './testing/fixtures'

it('marks what became of each run, the newest first', () => {
  // The December run falls within handledThrough, so the plan omits it and markedRuns adds it as
  // 'before'. A skip without the reason 'deleted' stays 'skipped'.
  const rent = anExpenseSchedule({
    startsOn: '2024-12-10',
    handledThrough: '2024-12-31',
    overrides: { 202502: { skip: true, reason: 'deleted' }, 202503: { skip: true } },
  })
  const expenses = [anExpense({ id: 'rx-rent-202501' })]
  const plan = planSchedule(rent, { today: '2025-04-28', expenses, trail: [] })
  expect(markedRuns(rent, plan).map(({ runOn, mark }) => [runOn, mark])).toEqual([
    ['2025-05-10', 'upcoming'],
    ['2025-04-10', 'overdue'],
    ['2025-03-10', 'skipped'],
    ['2025-02-10', 'deleted'],
    ['2025-01-10', 'posted'],
    ['2024-12-10', 'before'],
  ])
})
