/**
 * The clock of attendance: the wall time in Tripoli, whatever zone the phone is set to.
 * Times are worked out in "local seconds", counted as if that wall time were UTC, so every day has 86,400.
 */
import { DAY_MS, type IsoDay, type IsoTime, isoTime } from '@/core/values/days'

/** "YYYY-MM-DDTHH:MM:SS" on the wall clock of Tripoli. Read with or without seconds, written with them. */
export type TripoliLocalTime = string

/** A time of day as "HH:MM". Read with one digit of hour too, stored with two. */
export type ClockTime = string

/** Libya keeps no summer time. */
export const TRIPOLI_OFFSET_SEC = 7200

export const DAY_MINUTES = DAY_MS / 60_000

/** The local seconds of a time, or null when the text is not a time that exists. */
export function localSeconds(at: string): number | null {
  const written = /^(\d{4}-\d\d-\d\dT\d\d:\d\d)(:\d\d)?$/.exec(at)
  if (!written) return null
  const canonical = `${written[1]}${written[2] ?? ':00'}`
  const seconds = Date.parse(`${canonical}Z`) / 1000
  // Engines carry 31 April and 24:00 into the next day; only a real time is written back the same.
  return !Number.isNaN(seconds) && localAtOf(seconds) === canonical ? seconds : null
}

export function localAtOf(seconds: number): TripoliLocalTime {
  return isoTime(seconds * 1000).slice(0, 19)
}

export function isLocalAt(value: unknown): value is TripoliLocalTime {
  return typeof value === 'string' && localSeconds(value) !== null
}

/** Typed or imported text in the form that is stored, or null. */
export function normalizeLocalAt(text?: string): TripoliLocalTime | null {
  const seconds = localSeconds(text?.trim() ?? '')
  return seconds === null ? null : localAtOf(seconds)
}

export function dayStartSec(day: IsoDay): number | null {
  return localSeconds(`${day}T00:00:00`)
}

export function tripoliNow(instant: Date | number = Date.now()): TripoliLocalTime {
  return localAtOf(Math.floor(Number(instant) / 1000) + TRIPOLI_OFFSET_SEC)
}

/** Text that is no instant comes back as it is. */
export function utcToTripoli(instant: IsoTime): TripoliLocalTime {
  const milliseconds = Date.parse(instant)
  return Number.isNaN(milliseconds) ? instant : tripoliNow(milliseconds)
}

/** Throws on a time that does not exist: callers test typed text first. */
export function tripoliToUtc(at: TripoliLocalTime): IsoTime {
  const seconds = localSeconds(at)
  if (seconds === null) throw new Error(`not a local time: ${at}`)
  return isoTime((seconds - TRIPOLI_OFFSET_SEC) * 1000)
}

/** The minutes since midnight, or null when the text is no clock time. */
export function hmMinutes(text: string): number | null {
  const written = /^(\d\d?):(\d\d)$/.exec(text.trim())
  if (!written) return null
  const [hour, minute] = [Number(written[1]), Number(written[2])]
  return hour <= 23 && minute <= 59 ? hour * 60 + minute : null
}

export function isHm(value: unknown): value is ClockTime {
  return typeof value === 'string' && hmMinutes(value) !== null
}

export function clockOf(at: TripoliLocalTime): ClockTime {
  return at.slice(11, 16)
}

/** The two punches of a day entered by hand. A leaving not after the arrival is on the next day. */
export function rangeAts(
  day: IsoDay,
  inTime: ClockTime,
  outTime: ClockTime,
): { readonly in: TripoliLocalTime; readonly out: TripoliLocalTime } | null {
  const [midnight, arrival, leaving] = [dayStartSec(day), hmMinutes(inTime), hmMinutes(outTime)]
  if (midnight === null || arrival === null || leaving === null) return null
  const end = leaving > arrival ? leaving : leaving + DAY_MINUTES
  return { in: localAtOf(midnight + arrival * 60), out: localAtOf(midnight + end * 60) }
}
