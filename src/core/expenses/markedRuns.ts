/** The runs of one recurring expense as its page lists them, each marked with what became of it. */
import type { RecordId } from '@/core/records/record'
import { runDays } from '@/core/sales/runDays'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { amountOn, type ExpenseSchedule } from './expenseSchedule'
import type { OccurrenceState, ScheduleOccurrence } from './occurrences'

/** "before" was settled before the expense was kept here, and "deleted" is skipped since its payment was deleted. */
export type RunMark = OccurrenceState | 'deleted' | 'before'

export type MarkedRun = {
  readonly mark: RunMark
  readonly runOn: IsoDay
  readonly key: string
  readonly amount: MoneyAmount
  readonly expenseId?: RecordId
}

/** The newest first. */
export function markedRuns(schedule: ExpenseSchedule, plan: readonly ScheduleOccurrence[]): MarkedRun[] {
  const { startsOn, handledThrough, overrides } = schedule
  const before = handledThrough ? runDays(schedule, startsOn, handledThrough) : []
  return [
    ...[...plan].reverse().map(({ state, runOn, key, amount, expenseId }) => {
      const isDeleted = state === 'skipped' && overrides?.[key]?.reason === 'deleted'
      return {
        mark: isDeleted ? ('deleted' as const) : state,
        runOn,
        key,
        amount,
        ...(expenseId && { expenseId }),
      }
    }),
    ...before.reverse().map(({ runOn, key }) => ({
      mark: 'before' as const,
      runOn,
      key,
      amount: amountOn(schedule, key, runOn),
    })),
  ]
}
