/** What the pairs of punches of one day come to, held against its working periods. All in local seconds. */

import type { AttendanceRules } from '@/core/staff/workSchedules'
import { sumOf } from '@/core/values/numbers'
import type { ClockSpan } from './dayPattern'
import type { PunchPair } from './dayPunches'

type Rules = Required<AttendanceRules>

type Presence = { readonly pairs: readonly PunchPair[]; readonly atWork: boolean }

export function wholeMinutes(seconds: number): number {
  return Math.max(0, Math.floor(seconds / 60))
}

const lengthOf = ({ start, end }: ClockSpan) => end - start

export function scheduledSec(periods: readonly ClockSpan[]): number {
  return sumOf(periods, lengthOf)
}

/**
 * A pair that lacks a punch counts to the edge of its period, or not at all. It stops at the punches beside it, or the
 * hours between them would count twice.
 */
export function workedSec(
  { pairs, atWork }: Presence,
  periods: readonly ClockSpan[],
  { missingOut }: Pick<Rules, 'missingOut'>,
): number {
  let worked = 0
  for (const [place, { arrival, leaving }] of pairs.entries()) {
    if (arrival !== undefined && leaving !== undefined) worked += leaving - arrival
    else if (missingOut !== 'scheduleEnd' || (atWork && place === pairs.length - 1)) continue
    else if (arrival !== undefined) {
      const end = periods.find((period) => period.end > arrival)?.end ?? arrival
      worked += Math.min(end, pairs[place + 1]?.arrival ?? end) - arrival
    } else if (leaving !== undefined) {
      const start = periods.findLast((period) => period.start < leaving)?.start ?? leaving
      worked += leaving - Math.max(start, pairs[place - 1]?.leaving ?? start)
    }
  }
  return worked
}

/** The period that a pair was worked in, or else the one that it lies nearest to. */
function periodOf({ arrival, leaving }: PunchPair, periods: readonly ClockSpan[]): ClockSpan | undefined {
  const [from, to] = [arrival ?? leaving ?? 0, leaving ?? arrival ?? 0]
  function closeness({ start, end }: ClockSpan): number {
    const overlap = Math.min(to, end) - Math.max(from, start)
    if (overlap > 0) return overlap
    return -Math.min(...[from - start, to - end, from - end, to - start].map(Math.abs))
  }
  const best = Math.max(...periods.map(closeness))
  return periods.find((period) => closeness(period) === best)
}

export type Punctuality = {
  readonly lateMin: number
  readonly earlyMin: number
  readonly missedPeriods: number
}

/** Past the grace, the whole delay counts. A period that still runs at `now` is not missed yet. */
export function punctuality(
  presence: Presence,
  periods: readonly ClockSpan[],
  rules: Pick<Rules, 'graceLateMin' | 'graceEarlyMin' | 'missingOut'>,
  now = Infinity,
): Punctuality {
  const homes = presence.pairs.map((pair) => periodOf(pair, periods))
  let [lateMin, earlyMin, missedPeriods] = [0, 0, 0]
  for (const period of periods) {
    const pairs = presence.pairs.filter((_, place) => homes[place] === period)
    if (pairs.length === 0 && now >= period.end) missedPeriods++

    const arrival = pairs.find((pair) => pair.arrival !== undefined)?.arrival ?? period.start
    if (arrival - period.start > rules.graceLateMin * 60) lateMin += wholeMinutes(arrival - period.start)

    // Whoever came back has not left: he is still there, or is taken to have left on time.
    const last = pairs.at(-1)
    const isThere = presence.atWork && last === presence.pairs.at(-1)
    if (last && last.leaving === undefined && (isThere || rules.missingOut === 'scheduleEnd')) continue
    const leaving = pairs.findLast((pair) => pair.leaving !== undefined)?.leaving ?? period.end
    if (period.end - leaving > rules.graceEarlyMin * 60) earlyMin += wholeMinutes(period.end - leaving)
  }
  return { lateMin, earlyMin, missedPeriods }
}
