/** Attendance as the screens read it: worked out from the books and the clock of Tripoli, and never stored. */

import { byId } from '@/core/records/lists'
import { byName } from '@/core/records/names'
import type { RecordId } from '@/core/records/record'
import { booksOfEmployee, type TodayBoard, todayBoard } from '@/core/staff/attendance/board'
import { type AttendanceDay, deriveDay } from '@/core/staff/attendance/deriveDay'
import { deviceSummaries } from '@/core/staff/attendance/devices'
import { punchesByEmployee, unknownPinsAmong } from '@/core/staff/attendance/punchOwners'
import { type MonthKey, type MonthTimesheet, monthTimesheet } from '@/core/staff/attendance/timesheet'
import type { HrRules } from '@/core/staff/hrFile'
import { type TripoliLocalTime, tripoliNow } from '@/core/staff/tripoliClock'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { watchForeground } from '@/platform/device/foreground'
import { createCell, type Source, useCell } from '@/store/base/cell'
import { whileSubscribed } from '@/store/base/whileSubscribed'
import { type ViewBooks, viewHook } from './view'

const MINUTE_MS = 60_000

const announced = createCell<TripoliLocalTime>('')

/** The last second of the running minute, so that a punch taken just now does not lie in the future. */
const thisMinute = () => `${tripoliNow(now()).slice(0, 16)}:59`

function watchMinutes(): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  function look() {
    clearTimeout(timer)
    timer = setTimeout(look, MINUTE_MS - (now() % MINUTE_MS))
    if (thisMinute() !== announced.get()) announced.set(thisMinute())
  }

  look()
  const stopWatching = watchForeground(look)
  return () => {
    clearTimeout(timer)
    stopWatching()
  }
}

const tripoliClock: Source<TripoliLocalTime> = {
  get: thisMinute,
  subscribe: whileSubscribed(announced, watchMinutes),
}

/** Moves on with every minute. Its first ten characters are today in Tripoli, wherever the phone is. */
export function useTripoliNow(): TripoliLocalTime {
  return useCell(tripoliClock)
}

const NO_RULES: HrRules = {}

/** Absent while the settings load. */
export const useHrSettings = viewHook(({ settings, hasSettings }) =>
  hasSettings ? (settings.hr ?? NO_RULES) : undefined,
)

function attendanceBooks({ hrFiles, schedules, punches, attendanceFixes, settings, hasSettings }: ViewBooks) {
  const haveLoaded = hrFiles && schedules && punches && attendanceFixes && hasSettings
  return haveLoaded && { files: hrFiles, schedules, punches, fixes: attendanceFixes, hr: settings.hr }
}

export const useBoardAt = viewHook(
  (books, day: IsoDay, clock: TripoliLocalTime | undefined): TodayBoard | undefined => {
    const attendance = attendanceBooks(books)
    if (!attendance || !books.employees) return undefined
    return todayBoard({ ...attendance, day, employees: byName(books.employees), now: clock })
  },
)

/** A day that is over is judged as such: nobody is still expected, or at work. */
export function useTodayBoard(day?: IsoDay): TodayBoard | undefined {
  const clock = useTripoliNow()
  const today = clock.slice(0, 10)
  return useBoardAt(day ?? today, day && day < today ? undefined : clock)
}

function booksOf(books: ViewBooks, id: RecordId | undefined, clock: TripoliLocalTime) {
  const attendance = attendanceBooks(books)
  if (!id || !attendance || !books.employees) return undefined
  const employee = byId(books.employees).get(id)
  return employee ? booksOfEmployee(employee, { ...attendance, now: clock }) : null
}

const useDayAt = viewHook((books, id: RecordId | undefined, day: IsoDay, clock: TripoliLocalTime) => {
  const his = booksOf(books, id, clock)
  return his && deriveDay({ ...his, day })
})

/** Null when there is no such employee. */
export function useAttendanceDay(id: RecordId | undefined, day: IsoDay): AttendanceDay | null | undefined {
  return useDayAt(id, day, useTripoliNow())
}

export const useMonthAt = viewHook(
  (books, id: RecordId | undefined, month: MonthKey, clock: TripoliLocalTime) => {
    const his = booksOf(books, id, clock)
    return his && monthTimesheet({ ...his, month })
  },
)

/** Null when there is no such employee. */
export function useMonthTimesheet(
  id: RecordId | undefined,
  month: MonthKey,
): MonthTimesheet | null | undefined {
  return useMonthAt(id, month, useTripoliNow())
}

/** What was decided about a day, the oldest first. */
export const useFixesOfDay = viewHook(({ attendanceFixes = [] }, employeeId: RecordId, day: IsoDay) =>
  attendanceFixes
    .filter((fix) => fix.employeeId === employeeId && fix.day === day)
    .sort((a, b) => compareText(a.createdAt, b.createdAt)),
)

/** The numbers that punched on any day and are nobody's, the latest used first. */
export const useUnknownPins = viewHook(
  ({ punches, hrFiles }) =>
    punches && hrFiles && unknownPinsAmong(punchesByEmployee(punches, hrFiles).unknown),
)

export const useAttendanceDevices = viewHook(
  ({ attendanceDevices, punches, hrFiles }) =>
    attendanceDevices && punches && deviceSummaries(attendanceDevices, punches, hrFiles),
)
