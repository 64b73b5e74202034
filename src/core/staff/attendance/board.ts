/** One day of the whole staff: who came, who is late, who is missing. */
import { groupBy, groupedBy, type Rows } from '@/core/records/lists'
import { cleanText } from '@/core/records/record'
import type { Employee } from '@/core/staff/employee'
import type { HrFile, HrRules } from '@/core/staff/hrFile'
import type { AttendanceFix, Punch } from '@/core/staff/punches'
import type { TripoliLocalTime } from '@/core/staff/tripoliClock'
import { scheduleOf, type WorkSchedule } from '@/core/staff/workSchedules'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import { type AttendanceDay, deriveDay } from './deriveDay'
import { punchesByEmployee } from './punchOwners'

/**
 * Each row gets exactly one of these. Being at work is counted apart, since it overlaps with them.
 */
export type BoardBucket = 'present' | 'late' | 'absent' | 'notYetIn' | 'missingPunch' | 'off'

export type BoardRow = {
  readonly employee: Employee
  readonly day: AttendanceDay
  readonly bucket: BoardBucket
}

export type TodayBoard = {
  readonly day: IsoDay
  readonly rows: readonly BoardRow[]
  readonly counts: Readonly<Record<BoardBucket | 'atWork', number>>
  /** Numbers that punched on this day and are nobody's. */
  readonly unknownPins: readonly { readonly pin: string; readonly count: number }[]
}

/**
 * The lists cover the whole staff and all days; narrowing to one person or day happens later.
 * Without a current time, a past day is judged as over.
 */
export type AttendanceBooks = {
  readonly punches: Rows<Punch>
  readonly files: Rows<HrFile>
  readonly fixes: Rows<AttendanceFix>
  readonly schedules: Rows<WorkSchedule>
  readonly hr?: HrRules
  readonly now?: TripoliLocalTime
}

const fixesByEmployee = groupedBy((fix: AttendanceFix) => fix.employeeId)

/** What `deriveDay` and `monthTimesheet` ask for, out of the books of the whole staff. */
export function booksOfEmployee(
  employee: Employee,
  { punches, files, fixes, schedules, hr, now }: AttendanceBooks,
) {
  // Whoever has no punches gets an empty list, while the corrections stay undefined for whoever
  // has none.
  return {
    employee,
    punches: punchesByEmployee(punches, files).byEmployee.get(employee.id) ?? [],
    fixes: fixesByEmployee(fixes).get(employee.id),
    schedule: scheduleOf(employee.id, files, schedules, hr),
    hr,
    now,
  }
}

function bucketOf({ status, lateMin, expected }: AttendanceDay): BoardBucket {
  switch (status) {
    case 'present':
      // The grace is already taken off in lateMin, so a single minute here makes him late.
      return lateMin > 0 ? 'late' : 'present'
    case 'mission':
      return 'present'
    case 'missingPunch':
    case 'absent':
    case 'notYetIn':
      return status
    // A day still to come counts as not yet in only when work is expected on it.
    case 'upcoming':
      return expected.length > 0 ? 'notYetIn' : 'off'
    // Rest, holiday, excused, unscheduled and not employed end here, and so would a status added
    // later.
    default:
      return 'off'
  }
}

/**
 * Both ends are inclusive, and ISO days compare correctly as text. An end date outweighs the
 * active flag: with endedAt 2025-03-03 he is on the board of the 3rd even when inactive, and gone
 * on the 4th.
 */
function isOnTheBooks(day: IsoDay, { startedAt, endedAt, active }: Employee): boolean {
  return (!startedAt || startedAt <= day) && (endedAt ? endedAt >= day : active)
}

export function todayBoard({
  day,
  employees,
  ...books
}: AttendanceBooks & { readonly day: IsoDay; readonly employees: readonly Employee[] }): TodayBoard {
  // The rows keep the order in which the employees were handed in.
  const rows = employees
    .filter((employee) => isOnTheBooks(day, employee))
    .map((employee): BoardRow => {
      const verdict = deriveDay({ ...booksOfEmployee(employee, books), day })
      return { employee, day: verdict, bucket: bucketOf(verdict) }
    })

  // Every bucket starts at zero, so an empty one still shows a number.
  const counts = { present: 0, late: 0, absent: 0, notYetIn: 0, missingPunch: 0, off: 0, atWork: 0 }
  for (const row of rows) {
    counts[row.bucket]++
    if (row.day.atWork) counts.atWork++
  }

  // Ownerless punches come back for all days, so they are narrowed here by the date written in the
  // punch, not by the span of a schedule.
  const strangers = punchesByEmployee(books.punches, books.files).unknown.filter(({ at }) =>
    at.startsWith(day),
  )
  // Punches are grouped by the cleaned number, so spellings that differ only in what cleaning
  // removes are counted together.
  const unknownPins = [...groupBy(strangers, ({ pin }) => cleanText(pin))]
    .map(([pin, punches]) => ({ pin, count: punches.length }))
    .sort((a, b) => compareText(a.pin, b.pin))
  return { day, rows, counts, unknownPins }
}
