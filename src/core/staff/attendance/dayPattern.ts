/** When a day is worked by its schedule, and which stretch of the clock it owns. All in local seconds. */

import { ramadanOn } from '@/core/staff/holidays'
import type { HrRules } from '@/core/staff/hrFile'
import { dayStartSec, hmMinutes } from '@/core/staff/tripoliClock'
import { periodsOf, type WorkPeriod, type WorkSchedule, weekdayOf } from '@/core/staff/workSchedules'
import { addDays, type IsoDay } from '@/core/values/days'
import { clamp } from '@/core/values/numbers'

/** Its start belongs to it, its end no more. */
export type ClockSpan = { readonly start: number; readonly end: number }

/** Without periods it is a day of rest, or one that no schedule speaks of. */
export type DayPattern = { readonly periods: readonly ClockSpan[]; readonly isRamadan: boolean }

const DAY_SEC = 86_400

/** So long after a day's last period, a punch still closes that day. */
const STAYS_UP_TO_SEC = 10 * 3_600

/** So long before a day's first period, a punch already opens that day. */
const COMES_UP_TO_SEC = 4 * 3_600

/** The same time of day, on the first day on which it is not before `earliest`. */
function nextFrom(earliest: number, time: number): number {
  return time + Math.max(0, Math.ceil((earliest - time) / DAY_SEC)) * DAY_SEC
}

/** One after another: what would begin before the last has ended is on a later day. Unreadable ones are left out. */
function placed(periods: readonly WorkPeriod[], midnight: number): ClockSpan[] {
  const spans: ClockSpan[] = []
  for (const period of periods) {
    const [from, to] = [hmMinutes(period.start), hmMinutes(period.end)]
    if (from === null || to === null || from === to) continue
    const start = nextFrom(spans.at(-1)?.end ?? midnight, midnight + from * 60)
    spans.push({ start, end: nextFrom(start + 1, midnight + to * 60) })
  }
  return spans
}

/** Holidays don't change it. */
export function patternOf(day: IsoDay, schedule?: WorkSchedule, hr?: HrRules): DayPattern {
  const usual = periodsOf(schedule?.week[weekdayOf(day)])
  if (usual.length === 0) return { periods: [], isRamadan: false }
  const ramadan = ramadanOn(day, hr)
  return { periods: placed(ramadan?.periods ?? usual, dayStartSec(day) ?? 0), isRamadan: ramadan !== null }
}

/** Where one day ends and the next begins: at midnight, unless work comes near it. */
function boundary(before: DayPattern, midnight: number, after: DayPattern): number {
  const lastEnd = before.periods.at(-1)?.end ?? -Infinity
  const firstStart = after.periods[0]?.start ?? Infinity
  const [earliest, latest] = [lastEnd + STAYS_UP_TO_SEC, firstStart - COMES_UP_TO_SEC]
  if (earliest <= latest) return clamp(midnight, earliest, latest)
  return Math.floor((lastEnd + firstStart) / 2)
}

/** The stretch whose punches count for the day. The spans of following days meet without a gap. */
export function spanOf(day: IsoDay, schedule?: WorkSchedule, hr?: HrRules): ClockSpan {
  const midnight = dayStartSec(day) ?? 0
  const [before, itself, after] = [-1, 0, 1].map((days) => patternOf(addDays(day, days), schedule, hr)) as [
    DayPattern,
    DayPattern,
    DayPattern,
  ]
  return {
    start: boundary(before, midnight, itself),
    end: boundary(itself, midnight + DAY_SEC, after),
  }
}
