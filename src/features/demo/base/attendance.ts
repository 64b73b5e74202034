/** The attendance clock of the base ledger: who came and went, and the two devices that wrote it down. */
import { type AttendanceDevice, type AttendanceFix, type Punch, punchId } from '@/core/staff/punches'
import { tripoliToUtc } from '@/core/staff/tripoliClock'
import { isoTime } from '@/core/values/days'
import { ACCOUNTS, at } from '@/features/demo/toolbox/stamps'
import { ago } from './calendar'

/**
 * These serials tie the two halves together: each punch carries one as its deviceSn, and the
 * devices below have them as their ids.
 */
const ENTRANCE = 'DEMO0000000001'
const STORE_ROOM = 'DEMO0000000002'

/** So many days ago, the latest last. */
const DAYS = [13, 12, 11, 10, 9, 8, 6, 5, 4, 3, 2, 1]
const LAST_DAY = 1

/**
 * Each of these four must be one of DAYS, as the functions below are asked only about those days;
 * a number outside the list would make its exception vanish without an error.
 */
const EXCUSED_DAY = 11
const LATE_DAY = 9
const ABSENT_DAY = 6
const MISSING_OUT_DAY = 4

const MINUTE_MS = 60_000

export function punches(): Punch[] {
  const rows = DAYS.flatMap((day) => [...sellersTimes(day), ...saleswomansTimes(day)])
  // Today's two arrivals appear only from ten o'clock on the local clock, so that a demo opened at
  // eight does not show people arriving at nine.
  if (new Date().getHours() >= 10) rows.push(['1', 0, '08:58:20'], ['2', 0, '09:03:51'])
  return [
    ...rows.map(([pin, day, clock]) => punchOf(pin, day, clock, 'device')),
    ...['08:10:02', '16:05:44'].map((clock) => punchOf('9', LAST_DAY, clock, 'file')),
  ]
}

type PunchRow = readonly [pin: string, ago: number, clock: string]

function sellersTimes(day: number): PunchRow[] {
  if (day === EXCUSED_DAY) return []
  const arrival = day === LATE_DAY ? '09:25:41' : '08:57:12'
  // Four punches make a day in two periods, out at one and back before five. On the late day only
  // the first of them differs.
  return [arrival, '13:02:05', '16:58:30', '21:01:47'].map((clock) => ['1', day, clock])
}

function saleswomansTimes(day: number): PunchRow[] {
  if (day === ABSENT_DAY) return []
  // The day with a missing exit keeps its arrival alone, so it cannot be paired into hours worked.
  const clocks = day === MISSING_OUT_DAY ? ['08:54:09'] : ['08:54:09', '17:04:33']
  return clocks.map((clock) => ['2', day, clock])
}

/**
 * The source settles both the device and the time of recording: a device's punch is written on its
 * own day at 21, one from a file yesterday at 18.
 */
function punchOf(pin: string, day: number, clock: string, source: 'device' | 'file'): Punch {
  const deviceSn = source === 'device' ? ENTRANCE : STORE_ROOM
  const time = `${ago(day)}T${clock}`
  return {
    id: punchId({ pin, at: time, deviceSn, source }),
    pin,
    at: time,
    atUtc: tripoliToUtc(time),
    source,
    deviceSn,
    createdAt: source === 'device' ? at(ago(day), 21) : at(ago(1), 18),
  }
}

export function attendanceDevices(): AttendanceDevice[] {
  const before = (minutes: number) => isoTime(Date.now() - minutes * MINUTE_MS)
  // The lastPunchAt clocks repeat the closing punches of LAST_DAY written above, 21:01:47 and
  // 16:05:44, so change them together.
  return [
    {
      id: ENTRANCE,
      name: 'جهاز المدخل',
      brand: 'zkteco',
      model: 'MB160',
      door: 'push',
      branch: 'المدخل الرئيسي',
      lastSeenAt: before(4),
      lastPunchAt: tripoliToUtc(`${ago(LAST_DAY)}T21:01:47`),
      clockOffsetSec: 95,
      firmware: 'Ver 6.60 Apr 28 2021',
      userCount: 2,
      logCount: 41,
      createdAt: at(ago(120)),
    },
    {
      id: STORE_ROOM,
      name: 'جهاز المخزن',
      brand: 'zkteco',
      model: 'K40',
      door: 'file',
      branch: 'المخزن',
      lastSeenAt: before(26 * 60),
      lastPunchAt: tripoliToUtc(`${ago(LAST_DAY)}T16:05:44`),
      createdAt: at(ago(60)),
    },
  ]
}

/**
 * Explains the day on which sellersTimes gives no punches. It is written a day later: excused 11
 * days ago, recorded 10 days ago.
 */
export function attendanceFixes(): AttendanceFix[] {
  return [
    {
      id: 'fix-1',
      kind: 'markDay',
      mark: 'excused',
      employeeId: 'emp-1',
      day: ago(EXCUSED_DAY),
      reason: 'موعد طبي',
      createdAt: at(ago(EXCUSED_DAY - 1), 9),
      ...ACCOUNTS,
    },
  ]
}
