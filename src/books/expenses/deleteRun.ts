/** Deleting the expense that records a run, and the undo of that. */

import { addDeletion, chequesGoneWith, closedSinceProblem } from '@/books/frame/deletion'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import type { Expense } from '@/core/expenses/expense'
import type { RunOverride } from '@/core/expenses/expenseSchedule'
import { parseOccurrenceId, scheduleIdOf } from '@/core/expenses/recordedRuns'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type PeriodKey, periodKey } from '@/core/sales/runDays'
import { refuseIf } from '@/core/values/refusal'
import { storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { putExpenseBack } from './deleteExpense'
import { addOverride, dropOverride, findSchedule, setNow } from './storedSchedule'

/**
 * What `undoDeleteOccurrence` needs to put everything back, so a caller that offers an undo has to
 * keep it whole. Fields without a value are left out.
 */
export type DeletedOccurrence = {
  readonly expense: Expense
  /** Absent when the schedule is gone. */
  readonly scheduleId?: RecordId
  /** The run that the deletion marked as skipped, and the override that it had until then. */
  readonly skippedKey?: PeriodKey
  readonly previousOverride?: RunOverride
}

/** The run is due again, unless it is skipped: on request, and always where the schedule is automatic. */
export function deleteOccurrence(
  expenseId: RecordId,
  { skip = false }: { readonly skip?: boolean } = {},
): Promise<DeletedOccurrence | undefined> {
  return inTurn(async () => {
    requireUid()
    const expense = storedRow('expenses', expenseId)
    if (!expense) return undefined
    // Checked before anything is written, so a refusal leaves both the expense and the schedule as
    // they were.
    await assertPeriodOpen(expense.date)
    const scheduleId = scheduleIdOf(expense)
    const schedule = scheduleId ? findSchedule(scheduleId) : undefined
    // The key of the run's period comes from `runOn` and the schedule's interval or, for an
    // expense without `runOn`, from its id. It stays undefined where the schedule is gone or the
    // id holds no key, and then nothing is skipped.
    const key =
      schedule &&
      (expense.runOn ? periodKey(schedule.every, expense.runOn) : parseOccurrenceId(expense.id)?.key)
    const skippedKey = key && (skip || schedule.auto) ? key : undefined

    // The skip goes into the same batch as the deletion, so an automatic schedule is not left with
    // the run deleted but still due.
    await together((writes) => {
      addDeletion(writes, 'expense', expenseId)
      if (schedule && skippedKey) {
        addOverride(writes, schedule.id, skippedKey, { skip: true, reason: 'deleted', ...setNow() })
      }
    })
    // Taken from the schedule as it was found before the batch, so this is the override that the
    // skip replaced, not the skip itself.
    const previousOverride = skippedKey && schedule?.overrides?.[skippedKey]
    return withoutAbsent({
      expense,
      scheduleId: schedule?.id,
      skippedKey,
      previousOverride: previousOverride || undefined,
    })
  })
}

export function undoDeleteOccurrence(deleted: DeletedOccurrence): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const { expense, scheduleId, skippedKey, previousOverride } = deleted
    // Asked again, since the period may have been closed between the deletion and its undo.
    await assertPeriodOpen(expense.date)
    // Gathered before the batch, because `putExpenseBack` has to be given the cheques that it
    // clears again.
    const cheques = await chequesGoneWith('expense', expense.id)
    refuseIf(closedSinceProblem(cheques, expense))
    await together((writes) => {
      putExpenseBack(writes, expense, cheques)
      // The expense comes back in any case. Only the override is passed over, where no run was
      // skipped or the schedule has been deleted meanwhile.
      if (!skippedKey || !scheduleId || !findSchedule(scheduleId)) return
      // Without this the run would stay marked as skipped although its expense is back. An earlier
      // override returns as it was; where there was none, the skip is removed.
      if (previousOverride) addOverride(writes, scheduleId, skippedKey, previousOverride)
      else dropOverride(writes, scheduleId, skippedKey)
    })
  })
}
