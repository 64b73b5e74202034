/** The punches of one day: which of them count, which arrive and which leave, and which belong together. */
import { perList } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import {
  type AttendanceFix,
  CLOCK_DRIFT_SEC,
  type Punch,
  type PunchSource,
  punchClockAt,
} from '@/core/staff/punches'
import { localAtOf, localSeconds, type TripoliLocalTime } from '@/core/staff/tripoliClock'
import { compareText } from '@/core/values/arabicText'
import { addDays, type IsoDay } from '@/core/values/days'
import type { ClockSpan } from './dayPattern'

export type PunchRole = 'in' | 'out' | 'voided' | 'duplicate' | 'notCounted'

export type DayPunchRow = {
  /** The punch's; "fix:" and the correction's for a punch that was added by one. */
  readonly id: string
  /** By the true clock. */
  readonly at: TripoliLocalTime
  readonly source: PunchSource | 'fix'
  readonly role: PunchRole
  /** The correction that added the punch, or took it out. */
  readonly fixId?: RecordId
  /** Absent on a punch that a correction added. */
  readonly punch?: Punch
  /** An arrival without its leaving, or the other way round. */
  readonly unpaired?: true
}

/** An arrival and the leaving after it, in local seconds. One of them may be missing. */
export type PunchPair = { readonly arrival?: number; readonly leaving?: number }

type Taken = Omit<DayPunchRow, 'role' | 'unpaired'> & { readonly seconds: number }

/** The keys of the device: arrival, back from a break, begin of overtime. */
const ARRIVING: readonly unknown[] = [0, 3, 4]

/** Departure, out for a break, end of overtime. */
const LEAVING: readonly unknown[] = [1, 2, 5]

/** Whether the keys pressed tell arrivals from departures. Many people press the same key both times, or none. */
export const stateIsReliable = perList(
  (punches: readonly Pick<Punch, 'state'>[]) =>
    punches.every(({ state }) => ARRIVING.includes(state) || LEAVING.includes(state)) &&
    punches.some(({ state }) => ARRIVING.includes(state)) &&
    punches.some(({ state }) => LEAVING.includes(state)),
)

const foundDays = perList((_: readonly Punch[]) => new Map<IsoDay, readonly Punch[]>())

/** He has thousands of punches, and a handful on a day: each day is looked for once, until he punches again. */
function punchesOn(day: IsoDay, punches: readonly Punch[]): readonly Punch[] {
  const found = foundDays(punches)
  const known = found.get(day)
  if (known) return known
  const ofDay = punches.filter((punch) => punchClockAt(punch).startsWith(day))
  found.set(day, ofDay)
  return ofDay
}

function punchesWithin({ start, end }: ClockSpan, punches: readonly Punch[]): Taken[] {
  const last = localAtOf(end).slice(0, 10)
  const found: Taken[] = []
  for (let day = localAtOf(start).slice(0, 10); day <= last; day = addDays(day, 1)) {
    for (const punch of punchesOn(day, punches)) {
      const at = punchClockAt(punch)
      const seconds = localSeconds(at)
      if (seconds !== null && seconds >= start && seconds < end)
        found.push({ id: punch.id, at, seconds, source: punch.source, punch })
    }
  }
  return found
}

/** They count for the day that they name, wherever on the clock they lie. */
function addedPunches(day: IsoDay, fixes: readonly AttendanceFix[]): Taken[] {
  return fixes.flatMap((fix) => {
    const seconds = fix.kind === 'addPunch' && fix.day === day ? localSeconds(fix.at) : null
    if (seconds === null) return []
    return [{ id: `fix:${fix.id}`, at: localAtOf(seconds), seconds, source: 'fix' as const, fixId: fix.id }]
  })
}

type DayPunchesInput = {
  readonly day: IsoDay
  readonly span: ClockSpan
  /** All his punches, of every day. */
  readonly punches: readonly Punch[]
  readonly fixes: readonly AttendanceFix[]
  readonly isEmployed: boolean
  readonly duplicateWindowSec: number
  /** Whether the device's keys tell arrivals from departures. Left out, his punches are asked. */
  readonly byState?: boolean
  /** The current time, in local seconds. */
  readonly now?: number
}

type DayPunches = {
  readonly rows: readonly DayPunchRow[]
  readonly pairs: readonly PunchPair[]
  /** The last pair has no leaving because he is still there. */
  readonly atWork: boolean
  readonly byState: boolean
}

export function dayPunches(input: DayPunchesInput): DayPunches {
  const { day, span, punches, fixes, isEmployed, duplicateWindowSec, now } = input
  const voids = new Map(fixes.flatMap((fix) => (fix.kind === 'voidPunch' ? [[fix.punchId, fix.id]] : [])))
  const byState =
    input.byState ?? stateIsReliable(voids.size > 0 ? punches.filter(({ id }) => !voids.has(id)) : punches)

  const rows: DayPunchRow[] = []
  const pairs: PunchPair[] = []
  let lastCounted = -Infinity
  /** The arrival whose leaving is still to come, and the place of its row. */
  let open: { readonly arrival: number; readonly place: number } | undefined

  function leaveUnpaired(place: number): void {
    rows[place] = { ...(rows[place] as DayPunchRow), unpaired: true }
  }

  const taken = [...punchesWithin(span, punches), ...addedPunches(day, fixes)]
  for (const { seconds, ...punch } of taken.sort(
    (a, b) => a.seconds - b.seconds || compareText(a.id, b.id),
  )) {
    const voidedBy = voids.get(punch.id)
    if (voidedBy) rows.push({ ...punch, role: 'voided', fixId: voidedBy })
    else if (!isEmployed) rows.push({ ...punch, role: 'notCounted' })
    else if (seconds - lastCounted < duplicateWindowSec) rows.push({ ...punch, role: 'duplicate' })
    else {
      lastCounted = seconds
      const state = byState ? punch.punch?.state : undefined
      const arrives = state === undefined ? !open : ARRIVING.includes(state)
      const place = rows.push({ ...punch, role: arrives ? 'in' : 'out' }) - 1
      if (arrives) {
        if (open) {
          leaveUnpaired(open.place)
          pairs.push({ arrival: open.arrival })
        }
        open = { arrival: seconds, place }
      } else {
        if (!open) leaveUnpaired(place)
        pairs.push({ arrival: open?.arrival, leaving: seconds })
        open = undefined
      }
    }
  }

  // A device may run ahead by as much as is never corrected.
  const hasArrived = open !== undefined && now !== undefined && now >= open.arrival - CLOCK_DRIFT_SEC
  const atWork = hasArrived && now < span.end
  if (open) {
    if (!atWork) leaveUnpaired(open.place)
    pairs.push({ arrival: open.arrival })
  }
  return { rows, pairs, atWork, byState }
}
