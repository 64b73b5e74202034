/** The calendar of a recurring expense: on which days it runs, and how its rhythm and its periods are said. */
import { counted, type NounForms } from '@/core/values/counted'
import {
  addDays,
  dayAndMonth,
  dayOf,
  dayParts,
  daysInMonth,
  type IsoDay,
  isIsoDay,
  monthName,
  weekdayName,
} from '@/core/values/days'
import { clamp, isFiniteNumber } from '@/core/values/numbers'

export type RunUnit = 'week' | 'month' | 'year'

export type RunPattern = {
  readonly every: RunUnit
  /** Absent means 1. */
  readonly interval?: number
  /** All runs are counted from this day. */
  readonly startsOn: IsoDay
  /** The day of the month, 1 to 31; absent means that of `startsOn`. Weekly runs ignore it. */
  readonly day?: number
  readonly endsOn?: IsoDay
  /** How many runs there are in all; never beside `endsOn`. */
  readonly count?: number
}

/** Names a run within its schedule: YYYYMM, YYYY, or YYYYMMDD for a weekly one. */
export type PeriodKey = string

/** `n` is the run's step from the start, counted from 0. */
export type ScheduleRun = { readonly runOn: IsoDay; readonly key: PeriodKey; readonly n: number }

export type ScheduleStatus = 'ended' | 'paused' | 'active'

/** The most runs that one schedule puts before the user at a time. */
export const SCHEDULE_CAP = 120

const MAX_STEPS = 20_000
const LAST_DAY: IsoDay = '9999-12-31'
const A_LEAP_YEAR = 2000

/** The forms that follow "كل". */
const UNIT_NOUNS: Readonly<Record<RunUnit, NounForms>> = {
  week: ['أسبوع', 'أسبوعين', 'أسابيع', 'أسبوعًا'],
  month: ['شهر', 'شهرين', 'أشهر', 'شهرًا'],
  year: ['سنة', 'سنتين', 'سنوات', 'سنة'],
}

export function periodKey(every: RunUnit, day: IsoDay): PeriodKey {
  const digits = day.replaceAll('-', '')
  if (every === 'month') return digits.slice(0, 6)
  return every === 'year' ? digits.slice(0, 4) : digits
}

export function intervalOf({ interval }: Pick<RunPattern, 'interval'>): number {
  return isFiniteNumber(interval) ? Math.max(Math.trunc(interval), 1) : 1
}

/** The day of a step, whether or not the schedule runs then. A short month gives its last day. */
export function runDayAt(schedule: RunPattern, step: number): IsoDay {
  const units = intervalOf(schedule) * step
  if (schedule.every === 'week') return addDays(schedule.startsOn, 7 * units)

  const start = dayParts(schedule.startsOn)
  const month = start.month + (schedule.every === 'year' ? 12 : 1) * units
  const day = isFiniteNumber(schedule.day) ? Math.trunc(schedule.day) : start.day
  return dayOf(start.year, month, clamp(day, 1, daysInMonth(start.year, month)))
}

/** Every run from one day to another, oldest first, worked out only as far as they are asked for. */
export function* runsBetween(schedule: RunPattern, from: IsoDay, to: IsoDay): Generator<ScheduleRun> {
  const { every, startsOn, endsOn } = schedule
  if (!isIsoDay(startsOn)) return

  const lastDay = endsOn && endsOn < to ? endsOn : to
  let runsLeft = schedule.count ?? Infinity
  for (let step = 0; step < MAX_STEPS && runsLeft > 0; step++) {
    const runOn = runDayAt(schedule, step)
    // A `day` earlier than the start's own puts the first step before the start: that is no run.
    if (runOn < startsOn) continue
    if (runOn > lastDay) return
    runsLeft--
    if (runOn >= from) yield { runOn, key: periodKey(every, runOn), n: step }
  }
}

export function runDays(schedule: RunPattern, from: IsoDay, to: IsoDay, max = SCHEDULE_CAP): ScheduleRun[] {
  const runs: ScheduleRun[] = []
  for (const run of runsBetween(schedule, from, to)) {
    runs.push(run)
    if (runs.length >= max) break
  }
  return runs
}

function firstRunFrom(schedule: RunPattern, day: IsoDay): IsoDay | null {
  return runDays(schedule, day, LAST_DAY, 1)[0]?.runOn ?? null
}

/** The first run strictly after the day, or null when the schedule is over by then. */
export function nextRunOf(schedule: RunPattern, day: IsoDay): IsoDay | null {
  return firstRunFrom(schedule, addDays(day, 1))
}

export function scheduleStatus(
  schedule: RunPattern & { readonly pausedFrom?: IsoDay },
  day: IsoDay,
): ScheduleStatus {
  if (!firstRunFrom(schedule, day)) return 'ended'
  return schedule.pausedFrom && schedule.pausedFrom <= day ? 'paused' : 'active'
}

/** The runs before today, of which a schedule that starts in the past asks whether they were paid. */
export function pastRuns(
  schedule: RunPattern,
  today: IsoDay,
): { readonly count: number; readonly first?: IsoDay; readonly last?: IsoDay } {
  const runs = [...runsBetween(schedule, schedule.startsOn, addDays(today, -1))]
  if (runs.length === 0) return { count: 0 }
  return { count: runs.length, first: runs[0]?.runOn, last: runs.at(-1)?.runOn }
}

export function describeRhythm(schedule: RunPattern): string {
  const interval = intervalOf(schedule)
  const each = (unit: RunUnit) => `كل ${counted(interval, UNIT_NOUNS[unit])}`
  if (schedule.every === 'week') return `${each('week')} يوم ${weekdayName(schedule.startsOn)}`

  const start = dayParts(schedule.startsOn)
  const day = schedule.day ?? start.day
  if (schedule.every === 'month') {
    if (day < 31) return `${each('month')} يوم ${day}`
    return interval === 1 ? 'آخر يوم من كل شهر' : `آخر يوم من الشهر ${each('month')}`
  }
  return `${each('year')} في ${Math.min(day, daysInMonth(A_LEAP_YEAR, start.month))} ${monthName(start.month)}`
}

/** The period that one run pays for. */
export function periodLabel({ every }: Pick<RunPattern, 'every'>, runOn: IsoDay): string {
  const { year, month } = dayParts(runOn)
  if (every === 'month') return `${monthName(month)} ${year}`
  return every === 'year' ? String(year) : `أسبوع ${dayAndMonth(runOn)}`
}
