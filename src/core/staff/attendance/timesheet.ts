/** One employee's month: each of its days, and what they come to. */
import type { RecordId } from '@/core/records/record'
import { daysInMonth, type IsoDay } from '@/core/values/days'
import { stateIsReliable } from './dayPunches'
import { type AttendanceDay, type DayStatus, deriveDay, type EmployeeBooks } from './deriveDay'

/** A month as "YYYY-MM". */
export type MonthKey = string

/**
 * The start of each sum, and the source of the summary's type: a figure added here becomes part of
 * AttendanceSummary.
 */
const NOTHING = {
  presentDays: 0,
  absentDays: 0,
  lateDays: 0,
  lateMin: 0,
  earlyDays: 0,
  earlyMin: 0,
  workedMin: 0,
  scheduledMin: 0,
  overtimeMin: 0,
  overtimeApprovedMin: 0,
  missingPunchDays: 0,
  reviewDays: 0,
  excusedDays: 0,
  missionDays: 0,
  restDays: 0,
  holidayDays: 0,
}

export type AttendanceSummary = Readonly<typeof NOTHING>

export type MonthTimesheet = {
  readonly employeeId: RecordId
  readonly month: MonthKey
  readonly days: readonly AttendanceDay[]
  readonly summary: AttendanceSummary
}

/**
 * Figures that bear the same name in a day and in the summary, so they can be added up by key.
 */
const MINUTES = [
  'lateMin',
  'earlyMin',
  'workedMin',
  'scheduledMin',
  'overtimeMin',
  'overtimeApprovedMin',
] as const

/**
 * A day with a missing punch still counts as present, and a mission counts under two figures. A
 * status left out, such as notYetIn, raises no count of days here, yet its minutes are still
 * summed.
 */
const COUNTED_BY: { readonly [Status in DayStatus]?: readonly (keyof AttendanceSummary)[] } = {
  present: ['presentDays'],
  missingPunch: ['presentDays'],
  mission: ['presentDays', 'missionDays'],
  absent: ['absentDays'],
  excused: ['excusedDays'],
  rest: ['restDays'],
  holiday: ['holidayDays'],
}

export function summarize(days: readonly AttendanceDay[]): AttendanceSummary {
  // A copy, because the loop counts in place and NOTHING must stay at zero.
  const summary = { ...NOTHING }
  for (const day of days) {
    // Skipped whole, because deriveDay fills in scheduled minutes even for such days and they
    // would swell the month's total.
    if (day.status === 'notEmployed' || day.status === 'upcoming') continue
    for (const figure of COUNTED_BY[day.status] ?? []) summary[figure]++
    for (const figure of MINUTES) summary[figure] += day[figure]
    if (day.lateMin > 0) summary.lateDays++
    if (day.earlyMin > 0) summary.earlyDays++
    // Goes by the punches and not by the status, so a day that the manager has marked as present
    // can count here too.
    if (day.missingIn || day.missingOut) summary.missingPunchDays++
    if (day.needsReview) summary.reviewDays++
  }
  return summary
}

export function monthTimesheet({
  month,
  ...books
}: EmployeeBooks & { readonly month: MonthKey }): MonthTimesheet {
  // Asked once, so that all days of the sheet are read the same way.
  const byState = books.byState ?? stateIsReliable(books.punches)
  const [year = 0, monthOfYear = 0] = month.split('-').map(Number)
  const days = Array.from({ length: daysInMonth(year, monthOfYear) }, (_, place) => {
    // The day needs its two digits, as in '2025-03-04', because deriveDay matches and orders days
    // as text.
    const day: IsoDay = `${month}-${String(place + 1).padStart(2, '0')}`
    return deriveDay({ ...books, day, byState })
  })
  return { employeeId: books.employee.id, month, days, summary: summarize(days) }
}
