/** The life of a recurring expense: saved, paused and resumed, ended for a successor, deleted. */

import { refuseUntilArrived } from '@/books/frame/arrival'
import { putBack } from '@/books/frame/deletion'
import { getSettings } from '@/books/frame/settings'
import { together } from '@/books/frame/together'
import { deleteWithTrail, untrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { updateStamp } from '@/books/frame/updateStamp'
import { nameTypedGoods } from '@/books/stock/typedGoods'
import type { ExpenseInput } from '@/core/expenses/expense'
import { cleanLines } from '@/core/expenses/expenseLines'
import {
  type ExpenseSchedule,
  type ExpenseScheduleInput,
  scheduleProblem,
  scheduleRecord,
} from '@/core/expenses/expenseSchedule'
import { dueExpenses, resumeOverrides } from '@/core/expenses/occurrences'
import { occurrenceId } from '@/core/expenses/recordedRuns'
import { cleanFlag } from '@/core/records/fieldCleaners'
import { cleanText, newId, type RecordId } from '@/core/records/record'
import { nextRunOf, type PeriodKey, periodKey, runDays } from '@/core/sales/runDays'
import { addDays, formatDayShort, type IsoDay, isoDay } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { batchMerge, batchPut } from '@/store/writes/batch'
import { fieldDelete } from '@/store/writes/fieldValues'
import { currentActor, requireUid } from '@/store/writes/paths'
import { putDoc } from '@/store/writes/primitives'
import { clearingOf, type ExpenseOptions, plannedExpense, putExpense } from './saveExpense'
import {
  findSchedule,
  mergeIntoSchedule,
  postedRuns,
  requireSchedule,
  scheduleContext,
} from './storedSchedule'

/** The pause, the changes of the amount and the overrides of runs have operations of their own. */
const EDITABLE: readonly (keyof ExpenseScheduleInput)[] = [
  'name',
  'every',
  'interval',
  'startsOn',
  'day',
  'endsOn',
  'count',
  'amount',
  'lines',
  'varies',
  'auto',
  'categoryId',
  'method',
  'bankAccountId',
  'paidToSupplierId',
  'handledThrough',
]

/**
 * With an id, only the fields that the input names are changed; one named without a value is removed. `idOfNew` is that
 * of a form, which may save twice.
 */
export async function saveExpenseSchedule(
  input: ExpenseScheduleInput,
  idOfNew?: RecordId,
): Promise<RecordId> {
  requireUid()
  const bankCount = (await getSettings()).bankAccounts?.length
  return input.id ? editSchedule(input.id, input, bankCount) : addSchedule(input, bankCount, idOfNew)
}

async function addSchedule(
  input: ExpenseScheduleInput,
  bankCount?: number,
  id?: RecordId,
): Promise<RecordId> {
  const schedule = newSchedule(input, bankCount, id)
  await putDoc('expenseSchedules', schedule)
  return schedule.id
}

function newSchedule(input: ExpenseScheduleInput, bankCount?: number, id = newId()): ExpenseSchedule {
  refuseIf(scheduleProblem(input, { bankCount }))
  const autoSince = input.auto ? (input.autoSince ?? isoDay()) : undefined
  return scheduleRecord(id, { ...input, autoSince })
}

/** A new schedule together with the expense that is its first run. */
export function saveRecurringExpense(
  input: ExpenseScheduleInput & { readonly id: RecordId },
  first: ExpenseInput,
  { chequeId, ...goods }: ExpenseOptions = {},
): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const bankCount = (await getSettings()).bankAccounts?.length
    const schedule = newSchedule(input, bankCount, input.id)
    const { startsOn } = schedule
    const id = occurrenceId(schedule.id, periodKey(schedule.every, startsOn))
    const expense = await plannedExpense({ ...first, id, scheduleId: schedule.id, runOn: startsOn })
    const clearCheque = clearingOf(chequeId, id)
    await together((writes) => {
      batchPut(writes, 'expenseSchedules', schedule)
      putExpense(writes, expense)
      clearCheque?.(writes)
      nameTypedGoods(writes, expense, goods)
    })
    return id
  })
}

async function editSchedule(
  id: RecordId,
  input: ExpenseScheduleInput,
  bankCount?: number,
): Promise<RecordId> {
  refuseUntilArrived(['expenseSchedules'], 'لم تكتمل قراءة المصروفات الدورية بعد. حاول بعد لحظة.')
  const old = requireSchedule(id)
  const hasPosted = postedRuns(old).size > 0
  const hasDue = dueKeys(old).size > 0
  // Judged as it will be stored: what the input leaves alone must still agree with what it changes.
  refuseIf(scheduleProblem({ ...old, ...input }, { old, hasPosted, hasDue, bankCount }))

  await mergeIntoSchedule(id, { ...namedFields(input), ...autoSinceAfter(input, old) })
  return id
}

function namedFields(input: ExpenseScheduleInput): object {
  const cleaned = {
    ...input,
    name: cleanText(input.name),
    lines: cleanLines(input.lines),
    varies: cleanFlag(input.varies),
    auto: cleanFlag(input.auto),
  }
  return Object.fromEntries(
    EDITABLE.filter((field) => field in input).map((field) => [field, cleaned[field]]),
  )
}

function autoSinceAfter(
  input: ExpenseScheduleInput,
  old: ExpenseSchedule,
): Pick<ExpenseSchedule, 'autoSince'> {
  if (!('auto' in input) || (input.auto && old.auto)) return {}
  return { autoSince: input.auto ? isoDay() : undefined }
}

function dueKeys(schedule: ExpenseSchedule): ReadonlySet<PeriodKey> {
  return new Set(dueExpenses([schedule], scheduleContext()).map(({ key }) => key))
}

/** From today on, today's run included. One that is paused already stays so from its earlier day. */
export async function pauseExpenseSchedule(id: RecordId): Promise<void> {
  requireUid()
  const { pausedFrom } = requireSchedule(id)
  const today = isoDay()
  if (!pausedFrom || pausedFrom > today) await mergeIntoSchedule(id, { pausedFrom: today })
}

/** The runs of the pause fall overdue unless they are skipped. Gives how many were. */
export async function resumeExpenseSchedule(id: RecordId, skipMissed: boolean): Promise<number> {
  requireUid()
  const schedule = requireSchedule(id)
  const skips = skipMissed ? skipsOfPause(schedule) : []

  // Merging an empty map would erase the overrides that there are.
  const overrides = skips.length > 0 ? { overrides: Object.fromEntries(skips) } : {}
  await mergeIntoSchedule(id, { pausedFrom: undefined, ...overrides })
  return skips.length
}

function skipsOfPause(schedule: ExpenseSchedule): [PeriodKey, object][] {
  const posted = postedRuns(schedule)
  return Object.entries(resumeOverrides(schedule, isoDay(), currentActor()?.name))
    .filter(([key]) => !posted.has(key))
    .map(([key, skip]) => [key, { amount: fieldDelete(), setByName: fieldDelete(), ...skip }])
}

/** The way to another rhythm once runs are recorded. What is still due on the old schedule stays due there. */
export function endAndRestartSchedule(
  id: RecordId,
  next: ExpenseScheduleInput,
): Promise<{ readonly id: RecordId; readonly endedOn: IsoDay }> {
  return inTurn(async () => {
    requireUid()
    const bankCount = (await getSettings()).bankAccounts?.length
    const endedOn = endDayOf(requireSchedule(id))
    if (next.startsOn <= endedOn) {
      throw new LedgerRefusal(`أول موعد في المصروف الجديد يجب أن يكون بعد ${formatDayShort(endedOn)}.`)
    }

    const successor = newSchedule({ ...next, id: undefined }, bankCount)
    await together((writes) => {
      batchPut(writes, 'expenseSchedules', successor)
      batchMerge(writes, 'expenseSchedules', id, { endsOn: endedOn, count: undefined, ...updateStamp() })
    })
    return { id: successor.id, endedOn }
  })
}

function endDayOf(schedule: ExpenseSchedule): IsoDay {
  const today = isoDay()
  const runs = runDays(schedule, schedule.startsOn, today, Infinity)
  const posted = postedRuns(schedule)
  const due = dueKeys(schedule)
  const lastOwed = runs.filter(({ key }) => posted.has(key) || due.has(key)).at(-1)
  if (lastOwed) return lastOwed.runOn

  const yesterday = addDays(today, -1)
  const lastRun = runs.at(-1)
  // One that has run out would gain overdue runs by ending only yesterday.
  const hasRunOut = !nextRunOf(schedule, yesterday)
  if (lastRun && hasRunOut) return lastRun.runOn
  const hasBegun = schedule.startsOn <= yesterday
  return hasBegun ? yesterday : schedule.startsOn
}

/** The expenses that it recorded stay. Gives what `restoreExpenseSchedule` needs for an undo. */
export function deleteExpenseSchedule(id: RecordId): Promise<ExpenseSchedule | undefined> {
  return inTurn(async () => {
    requireUid()
    const schedule = findSchedule(id)
    if (schedule) await together((writes) => deleteWithTrail(writes, 'expenseSchedules', schedule))
    return schedule
  })
}

export function restoreExpenseSchedule(schedule: ExpenseSchedule): Promise<void> {
  return inTurn(async () => {
    requireUid()
    await together((writes) => {
      putBack(writes, 'expenseSchedules', [schedule])
      untrail(writes, 'expenseSchedules', schedule.id)
    })
  })
}
