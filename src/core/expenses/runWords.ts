/** The words and choices that all pages of recurring expenses share. */
import { periodKey, periodLabel, type RunUnit } from '@/core/sales/runDays'
import { counted, NOUNS } from '@/core/values/counted'
import { type DateFormat, formatDay, type IsoDay, isoDay } from '@/core/values/days'
import { amountOn, type ExpenseSchedule, linesOn } from './expenseSchedule'
import type { OccurrenceState, ScheduleOccurrence } from './occurrences'

type Rhythm = {
  readonly id: string
  readonly label: string
  readonly every?: RunUnit
  readonly interval?: number
}

/** "none" does not repeat, and "custom" asks for a unit and an interval. */
export const RHYTHMS = [
  { id: 'none', label: 'لا يتكرر' },
  { id: 'w1', label: 'كل أسبوع', every: 'week', interval: 1 },
  { id: 'w2', label: 'كل أسبوعين', every: 'week', interval: 2 },
  { id: 'm1', label: 'كل شهر', every: 'month', interval: 1 },
  { id: 'm3', label: 'كل 3 أشهر', every: 'month', interval: 3 },
  { id: 'm6', label: 'كل 6 أشهر', every: 'month', interval: 6 },
  { id: 'y1', label: 'كل سنة', every: 'year', interval: 1 },
  { id: 'custom', label: 'مخصّص…' },
] as const satisfies readonly Rhythm[]

export type RhythmId = (typeof RHYTHMS)[number]['id']

export const EVERY_OPTIONS = [
  { value: 'week', label: 'أسبوع' },
  { value: 'month', label: 'شهر' },
  { value: 'year', label: 'سنة' },
] as const satisfies readonly { value: RunUnit; label: string }[]

export function rhythmIdOf(every: RunUnit, interval = 1): RhythmId {
  const rows: readonly Rhythm[] = RHYTHMS
  const row = rows.find((rhythm) => rhythm.every === every && rhythm.interval === interval)
  return (row?.id as RhythmId) ?? 'custom'
}

type NamedRun = Pick<ScheduleOccurrence, 'name' | 'runOn'>

/** "إيجار · مايو 2024". */
export function runTitle({ name, runOn }: NamedRun, every: RunUnit): string {
  return `${name} · ${periodLabel({ every }, runOn)}`
}

export function runWhen(
  { state, lateDays, runOn }: Pick<ScheduleOccurrence, 'state' | 'lateDays' | 'runOn'>,
  dateFormat?: DateFormat,
): string {
  if (state === 'overdue') return `متأخر ${counted(lateDays, NOUNS.day)}`
  return state === 'due' ? 'مستحق اليوم' : `يُستحق ${formatDay(runOn, dateFormat)}`
}

/** A run whose amount is known and whose way of paying asks nothing more is recorded with a single tap. */
export function oneTap(schedule: Pick<ExpenseSchedule, 'varies' | 'method'> | undefined): boolean {
  return Boolean(schedule && !schedule.varies && schedule.method !== 'cheque')
}

/** A run as its own form needs it. Whether it is recorded, skipped or paused already is for the saving to ask. */
export function runOf(
  schedule: ExpenseSchedule,
  runOn: IsoDay,
  today: IsoDay = isoDay(),
): ScheduleOccurrence {
  const key = periodKey(schedule.every, runOn)
  const lines = linesOn(schedule, key, runOn)
  return {
    scheduleId: schedule.id,
    name: schedule.name,
    runOn,
    key,
    amount: amountOn(schedule, key, runOn),
    ...(lines && { lines }),
    state: stateOn(runOn, today),
    lateDays: 0,
    varies: Boolean(schedule.varies),
    auto: Boolean(schedule.auto),
  }
}

function stateOn(runOn: IsoDay, today: IsoDay): OccurrenceState {
  if (runOn < today) return 'overdue'
  return runOn === today ? 'due' : 'upcoming'
}
