/** Deleting the expense that records a run, and the undo of that. */
import type { Expense } from '@/core/expenses/expense'
import type { RunOverride } from '@/core/expenses/expenseSchedule'
import { parseOccurrenceId, scheduleIdOf } from '@/core/expenses/recordedRuns'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type PeriodKey, periodKey } from '@/core/sales/runDays'
import { deleteExpense, restoreExpense } from './deleteExpense'
import { findSchedule, removeOverride, setNow, writeOverride } from './storedSchedule'

export type DeletedOccurrence = {
  readonly expense: Expense
  /** Absent when the schedule is gone. */
  readonly scheduleId?: RecordId
  /** The run that the deletion marked as skipped, and the override that it had until then. */
  readonly skippedKey?: PeriodKey
  readonly previousOverride?: RunOverride
}

/** The run is due again, unless it is skipped: on request, and always where the schedule is automatic. */
export async function deleteOccurrence(
  expenseId: RecordId,
  { skip = false }: { readonly skip?: boolean } = {},
): Promise<DeletedOccurrence | undefined> {
  const expense = await deleteExpense(expenseId)
  if (!expense) return undefined
  const scheduleId = scheduleIdOf(expense)
  const schedule = scheduleId && findSchedule(scheduleId)
  if (!schedule) return { expense }

  const key = expense.runOn ? periodKey(schedule.every, expense.runOn) : parseOccurrenceId(expense.id)?.key
  if (!key || !(skip || schedule.auto)) return { expense, scheduleId }
  await writeOverride(schedule.id, key, { skip: true, reason: 'deleted', ...setNow() })
  return withoutAbsent({ expense, scheduleId, skippedKey: key, previousOverride: schedule.overrides?.[key] })
}

export async function undoDeleteOccurrence(deleted: DeletedOccurrence): Promise<void> {
  const { expense, scheduleId, skippedKey, previousOverride } = deleted
  await restoreExpense(expense)
  if (!skippedKey || !scheduleId || !findSchedule(scheduleId)) return
  if (previousOverride) await writeOverride(scheduleId, skippedKey, previousOverride)
  else await removeOverride(scheduleId, skippedKey)
}
