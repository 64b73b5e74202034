/**
 * How the operations reach a stored schedule. It is changed by merges, field by field and run by run,
 * so that what two phones change in it both survives.
 */

import { updateStamp } from '@/books/frame/updateStamp'
import type { Expense } from '@/core/expenses/expense'
import type { ExpenseSchedule, RunOverride } from '@/core/expenses/expenseSchedule'
import type { ScheduleContext } from '@/core/expenses/occurrences'
import { postedIndex } from '@/core/expenses/recordedRuns'
import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { PeriodKey } from '@/core/sales/runDays'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import type { DocumentReference, WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { fieldDelete } from '@/store/writes/fieldValues'
import { currentActor, userDoc } from '@/store/writes/paths'
import { mapKey, mergeDoc } from '@/store/writes/primitives'

const OVERRIDE_FIELDS: readonly (keyof RunOverride)[] = ['amount', 'skip', 'reason', 'setAt', 'setByName']

export function findSchedule(id: RecordId): ExpenseSchedule | undefined {
  return storedRow('expenseSchedules', id)
}

export function requireSchedule(id: RecordId): ExpenseSchedule {
  const schedule = findSchedule(id)
  if (!schedule) throw new LedgerRefusal('هذا المصروف الدوري حُذف.')
  return schedule
}

export function scheduleRef(id: RecordId): DocumentReference {
  return userDoc('expenseSchedules', id)
}

/** Who sets an amount or a skip, and when. */
export function setNow(): Pick<RunOverride, 'setAt' | 'setByName'> {
  return { setAt: isoTime(), setByName: currentActor()?.name }
}

export function scheduleContext(today: IsoDay = isoDay()): ScheduleContext {
  const { expenses, trail, settings } = getData()
  return { today, expenses, trail, closedThrough: settings?.booksClosedThrough }
}

/** The id of the expense under the key of each run that is recorded. */
export function postedRuns(
  schedule: ExpenseSchedule,
  expenses: Rows<Expense> = getData().expenses,
): ReadonlyMap<PeriodKey, RecordId> {
  return postedIndex([schedule], expenses).get(schedule.id) ?? new Map()
}

export function postedExpenseId(
  schedule: ExpenseSchedule,
  key: PeriodKey,
  expenses?: Rows<Expense>,
): RecordId | undefined {
  return postedRuns(schedule, expenses).get(key)
}

/** A field that is named without a value is removed. */
export function mergeIntoSchedule(id: RecordId, fields: object): Promise<void> {
  return mergeDoc(scheduleRef(id), { ...fields, ...updateStamp() })
}

/** Replaces the run's override whole: a skip erases an amount, and an amount a skip. */
export function addOverride(writes: WriteBatch, id: RecordId, key: PeriodKey, override: RunOverride): void {
  const overrides = mapKey('overrides', key, override, OVERRIDE_FIELDS)
  batchMerge(writes, 'expenseSchedules', id, { ...overrides, ...updateStamp() })
}

export function dropOverride(writes: WriteBatch, id: RecordId, key: PeriodKey): void {
  batchMerge(writes, 'expenseSchedules', id, { overrides: { [key]: fieldDelete() }, ...updateStamp() })
}
