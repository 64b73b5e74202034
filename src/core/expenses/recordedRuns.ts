/** The expense that stands for a run: its id, its record, and how it is found again. */

import { byId, perList, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { TrailEntry } from '@/core/records/trail'
import { type PeriodKey, periodKey, periodLabel, type ScheduleRun } from '@/core/sales/runDays'
import { type IsoDay, isoDay } from '@/core/values/days'
import type { Expense } from './expense'
import { linesTotal } from './expenseLines'
import { amountOn, type ExpenseSchedule, linesOn } from './expenseSchedule'

/** "rx-{schedule}-{key}". Two phones that record the same run write the same document. */
export type OccurrenceId = RecordId

/** What one payment has that differs from its schedule. */
export type OccurrenceOptions = Partial<
  Pick<Expense, 'amount' | 'lines' | 'method' | 'bankAccountId' | 'date' | 'note' | 'drawerOf'>
> & { readonly autoPosted?: boolean }

const isSafe = (id: OccurrenceId) => /^[\w-]{1,80}$/.test(id)

/** Throws on an id that could name another document's path, as an imported schedule's might. */
export function occurrenceId(scheduleId: RecordId, key: PeriodKey): OccurrenceId {
  const id = `rx-${scheduleId}-${key}`
  if (!isSafe(id)) throw new Error(`occurrence id is not a safe document id: ${id}`)
  return id
}

/** Whether its runs can be named at all. One schedule that fails this must not hold up the others. */
export function canBePlanned({ id }: Pick<ExpenseSchedule, 'id'>): boolean {
  return isSafe(`rx-${id}-YYYYMMDD`)
}

export function parseOccurrenceId(
  id: RecordId,
): { readonly scheduleId: RecordId; readonly key: PeriodKey } | null {
  const [, scheduleId, key] = /^rx-(.+)-(\d{4}|\d{6}|\d{8})$/.exec(id) ?? []
  return scheduleId && key ? { scheduleId, key } : null
}

/** The schedule whose run an expense records, by its link or else by its id. */
export function scheduleIdOf(expense: Pick<Expense, 'id' | 'scheduleId'>): RecordId | undefined {
  return expense.scheduleId || parseOccurrenceId(expense.id)?.scheduleId
}

/** The few expenses, among all, that record a run. */
export const runExpenses = perList((expenses: readonly Expense[]): readonly Expense[] =>
  expenses.filter((expense) => scheduleIdOf(expense)),
)

/** For each schedule with a recorded run, the id of the expense under each key. The first expense wins. */
export function postedIndex(
  schedules: Rows<Pick<ExpenseSchedule, 'id' | 'every'>>,
  expenses: Rows<Expense>,
): ReadonlyMap<RecordId, ReadonlyMap<PeriodKey, RecordId>> {
  const known = byId(schedules)
  const posted = new Map<RecordId, Map<PeriodKey, RecordId>>()
  const post = (scheduleId: RecordId, key: PeriodKey, expenseId: RecordId) => {
    const byKey = posted.get(scheduleId) ?? new Map<PeriodKey, RecordId>()
    if (!byKey.has(key)) posted.set(scheduleId, byKey.set(key, expenseId))
  }
  for (const { id, scheduleId, runOn } of runExpenses(expenses)) {
    const named = parseOccurrenceId(id)
    if (named && known.has(named.scheduleId)) post(named.scheduleId, named.key, id)
    const linked = scheduleId ? known.get(scheduleId) : undefined
    if (linked && runOn) post(linked.id, periodKey(linked.every, runOn), id)
  }
  return posted
}

/** The ids of the expenses that were deleted. */
export const tombstonedIds = perList(
  (trail: readonly Pick<TrailEntry, 'coll' | 'docId'>[]): ReadonlySet<RecordId> =>
    new Set(trail.filter((entry) => entry.coll === 'expenses').map((entry) => entry.docId)),
)

/** The expense that records a run. `lines` and `bankAccountId` count as given even when they are empty. */
export function occurrenceExpense(
  schedule: ExpenseSchedule,
  { key, runOn }: Pick<ScheduleRun, 'key' | 'runOn'>,
  options: OccurrenceOptions = {},
  today: IsoDay = isoDay(),
): Expense {
  const amount = options.amount ?? amountOn(schedule, key, runOn)
  const plannedLines = linesOn(schedule, key, runOn)
  const fittingLines = linesTotal(plannedLines) === amount ? plannedLines : undefined
  const method = options.method || schedule.method
  // The schedule's account goes with the schedule's method.
  const namesAccount = method !== schedule.method || 'bankAccountId' in options
  return withoutAbsent({
    id: occurrenceId(schedule.id, key),
    date: options.date || today,
    amount,
    lines: 'lines' in options ? options.lines : fittingLines,
    categoryId: schedule.categoryId,
    method,
    bankAccountId: namesAccount ? options.bankAccountId : schedule.bankAccountId,
    drawerOf: method === 'cash' ? options.drawerOf : undefined,
    paidToSupplierId: schedule.paidToSupplierId,
    note: options.note || `${schedule.name} · ${periodLabel(schedule, runOn)}`,
    scheduleId: schedule.id,
    runOn,
    autoPosted: options.autoPosted || undefined,
  })
}
