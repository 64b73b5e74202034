/** The runs of recurring expenses as they stand today: recorded, skipped, paused, due or still to come. */

import { byId, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { TrailEntry } from '@/core/records/trail'
import { type PeriodKey, runsBetween, SCHEDULE_CAP, type ScheduleRun } from '@/core/sales/runDays'
import { arabicIncludes, compareText } from '@/core/values/arabicText'
import { addDays, dayOf, dayParts, daysBetween, type IsoDay, type IsoTime, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { periodLockProblem } from '@/core/values/refusal'
import type { Expense } from './expense'
import type { ExpenseLine } from './expenseLines'
import { amountOn, type ExpenseSchedule, linesOn, type RunOverride } from './expenseSchedule'
import { occurrenceId, postedIndex, runExpenses, scheduleIdOf, tombstonedIds } from './recordedRuns'

export type ScheduleContext = {
  readonly expenses?: readonly Expense[]
  readonly trail?: readonly Pick<TrailEntry, 'coll' | 'docId'>[]
  readonly today: IsoDay
  readonly closedThrough?: IsoDay
}

export type OccurrenceState = 'posted' | 'skipped' | 'paused' | 'overdue' | 'due' | 'upcoming'

export type ScheduleOccurrence = {
  readonly scheduleId: RecordId
  readonly name: string
  readonly runOn: IsoDay
  readonly key: PeriodKey
  readonly amount: MoneyAmount
  readonly state: OccurrenceState
  /** Days since `runOn`; 0 when it is not past. */
  readonly lateDays: number
  readonly varies: boolean
  readonly auto: boolean
  readonly lines?: readonly ExpenseLine[]
  /** The expense that records a posted run. */
  readonly expenseId?: RecordId
  /** The run was recorded once, and that expense was deleted. */
  readonly tombstoned?: true
  /** The refusal to show, when the run's day lies in a closed period. */
  readonly locked?: string
}

const DAYS_AHEAD = 14

/** How many days an expense may lie from the run that it is offered to. */
const LINK_DAYS = 7

/** The order of every list of runs across schedules. */
export function byRunOn(a: ScheduleOccurrence, b: ScheduleOccurrence): number {
  return compareText(a.runOn, b.runOn) || compareText(a.name, b.name)
}

export function isDue({ state }: ScheduleOccurrence): boolean {
  return state === 'overdue' || state === 'due'
}

/** Still to be paid. */
export function isOpen(occurrence: ScheduleOccurrence): boolean {
  return isDue(occurrence) || occurrence.state === 'upcoming'
}

/** No run before this day is ever planned. */
function windowStart({ startsOn, handledThrough }: ExpenseSchedule): IsoDay {
  return handledThrough && handledThrough >= startsOn ? addDays(handledThrough, 1) : startsOn
}

function unrecordedState(
  schedule: ExpenseSchedule,
  { key, runOn }: ScheduleRun,
  today: IsoDay,
): OccurrenceState {
  if (schedule.overrides?.[key]?.skip) return 'skipped'
  if (schedule.pausedFrom && runOn >= schedule.pausedFrom) return 'paused'
  if (runOn < today) return 'overdue'
  return runOn === today ? 'due' : 'upcoming'
}

function occurrenceOf(
  schedule: ExpenseSchedule,
  run: ScheduleRun,
  expenseId: RecordId | undefined,
  { trail, today, closedThrough }: ScheduleContext,
): ScheduleOccurrence {
  const { runOn, key } = run
  return withoutAbsent({
    scheduleId: schedule.id,
    name: schedule.name,
    runOn,
    key,
    amount: amountOn(schedule, key, runOn),
    state: expenseId ? 'posted' : unrecordedState(schedule, run, today),
    lateDays: Math.max(daysBetween(runOn, today), 0),
    varies: Boolean(schedule.varies),
    auto: Boolean(schedule.auto),
    lines: linesOn(schedule, key, runOn),
    expenseId,
    tombstoned: tombstonedIds(trail).has(occurrenceId(schedule.id, key)) || undefined,
    locked: periodLockProblem(runOn, closedThrough) ?? undefined,
  })
}

/** The runs of each schedule in turn, in every state, up to so many days after today. */
export function planAll(
  schedules: Rows<ExpenseSchedule>,
  context: ScheduleContext,
  daysAhead: number,
): ScheduleOccurrence[] {
  const posted = postedIndex(schedules, context.expenses)
  const lastDay = addDays(context.today, daysAhead)
  const plan: ScheduleOccurrence[] = []
  for (const schedule of schedules ?? []) {
    let unsettled = 0
    for (const run of runsBetween(schedule, windowStart(schedule), lastDay)) {
      const occurrence = occurrenceOf(schedule, run, posted.get(schedule.id)?.get(run.key), context)
      plan.push(occurrence)
      // Settled runs use up none of the cap, or a weekly expense kept in order would fall silent in its third year.
      if (occurrence.state !== 'posted' && occurrence.state !== 'skipped') unsettled++
      if (unsettled === SCHEDULE_CAP) break
    }
  }
  return plan
}

export function planSchedule(
  schedule: ExpenseSchedule,
  context: ScheduleContext,
  daysAhead = DAYS_AHEAD,
): ScheduleOccurrence[] {
  return planAll([schedule], context, daysAhead)
}

export function dueExpenses(
  schedules: Rows<ExpenseSchedule>,
  context: ScheduleContext,
): ScheduleOccurrence[] {
  return planAll(schedules, context, 0).filter(isDue).sort(byRunOn)
}

export function upcomingExpenses(
  schedules: Rows<ExpenseSchedule>,
  context: ScheduleContext,
  daysAhead = DAYS_AHEAD,
): ScheduleOccurrence[] {
  return planAll(schedules, context, daysAhead)
    .filter(({ state }) => state === 'upcoming')
    .sort(byRunOn)
}

/** For each schedule, the expense that records its latest run. */
function lastRecorded(expenses: Rows<Expense>): ReadonlyMap<RecordId | undefined, Expense> {
  const runDayOf = (expense: Expense) => expense.runOn ?? expense.date
  const latest = new Map<RecordId | undefined, Expense>()
  for (const expense of runExpenses(expenses)) {
    const scheduleId = scheduleIdOf(expense)
    const before = latest.get(scheduleId)
    if (!before || runDayOf(expense) > runDayOf(before)) latest.set(scheduleId, expense)
  }
  return latest
}

/** What is still to be paid by the month's end, arrears included. A varying run is guessed at its last payment. */
export function expectedThisMonth(schedules: Rows<ExpenseSchedule>, context: ScheduleContext): MoneyAmount {
  const { year, month } = dayParts(context.today)
  const daysLeft = daysBetween(context.today, dayOf(year, month + 1, 0))
  const lastPaid = lastRecorded(context.expenses)
  return sumOf(planAll(schedules, context, daysLeft).filter(isOpen), (run) =>
    run.varies && !run.lines ? (lastPaid.get(run.scheduleId)?.amount ?? run.amount) : run.amount,
  )
}

/** The open run that an expense typed by hand most likely pays, or null. */
export function linkCandidate(
  expense: Pick<Expense, 'id' | 'scheduleId' | 'date' | 'amount' | 'categoryId' | 'note'>,
  schedules: Rows<ExpenseSchedule>,
  context: ScheduleContext,
): ScheduleOccurrence | null {
  if (scheduleIdOf(expense)) return null

  const distanceTo = (run: ScheduleOccurrence) => Math.abs(daysBetween(expense.date, run.runOn))
  const isSameKind = ({ scheduleId, name }: ScheduleOccurrence) => {
    const categoryId = byId(schedules).get(scheduleId)?.categoryId
    return (
      (Boolean(categoryId) && categoryId === expense.categoryId) || arabicIncludes(expense.note ?? '', name)
    )
  }
  const daysAhead = Math.max(daysBetween(context.today, expense.date), 0) + LINK_DAYS
  const [nearest] = planAll(schedules, context, daysAhead)
    .filter(
      (run) =>
        isOpen(run) && run.amount === expense.amount && distanceTo(run) <= LINK_DAYS && isSameKind(run),
    )
    .sort((a, b) => distanceTo(a) - distanceTo(b) || byRunOn(a, b))
  return nearest ?? null
}

/** The skips that keep the runs of a pause from falling due when the schedule resumes. */
export function resumeOverrides(
  schedule: ExpenseSchedule,
  resumeOn: IsoDay,
  byName?: string,
  now: IsoTime = isoTime(),
): Record<PeriodKey, RunOverride> {
  const { pausedFrom } = schedule
  if (!pausedFrom) return {}
  const runs = [...runsBetween(schedule, windowStart(schedule), addDays(resumeOn, -1))]
  const skip = withoutAbsent({ skip: true, reason: 'paused', setAt: now, setByName: byName || undefined })
  return Object.fromEntries(runs.filter(({ runOn }) => runOn >= pausedFrom).map(({ key }) => [key, skip]))
}
