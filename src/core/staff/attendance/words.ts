/** The words and colours in which attendance is shown. */

import { type AttendanceFix, type DayMark, PUNCH_SOURCE_LABEL } from '@/core/staff/punches'
import { type ClockTime, clockOf, DAY_MINUTES } from '@/core/staff/tripoliClock'
import { periodsOf, WEEKDAY_LABEL, WEEKDAYS, type WorkSchedule } from '@/core/staff/workSchedules'
import { counted, NOUNS, type NounForms } from '@/core/values/counted'
import { roundHalfUp } from '@/core/values/numbers'
import type { BoardBucket } from './board'
import type { DayPunchRow, PunchRole } from './dayPunches'
import type { AttendanceDay } from './deriveDay'

/**
 * The forms for one, for two, for a few and for many, in the order that NounForms sets.
 */
export const PUNCH_NOUN: NounForms = ['بصمة واحدة', 'بصمتين', 'بصمات', 'بصمة']

/**
 * The second and third forms are spelled alike in Arabic, so the repetition is meant to stand.
 */
export const EMPLOYEE_NOUN: NounForms = ['موظف واحد', 'موظفين', 'موظفين', 'موظفًا']

/** In the order in which the board shows them. */
export const BUCKETS = [
  { key: 'missingPunch', title: 'بصمة ناقصة', icon: 'danger-triangle', tone: 'warn' },
  { key: 'late', title: 'متأخرون', icon: 'clock-circle', tone: 'warn' },
  { key: 'absent', title: 'غائبون', icon: 'user-cross-rounded', tone: 'debt' },
  { key: 'notYetIn', title: 'لم يصلوا بعد', icon: 'stopwatch', tone: 'neutral' },
  { key: 'present', title: 'حاضرون', icon: 'user-check-rounded', tone: 'paid' },
  { key: 'off', title: 'راحة أو عطلة أو إذن', icon: 'moon-stars', tone: 'neutral' },
] as const satisfies readonly { key: BoardBucket; title: string; icon: string; tone: string }[]

export const ROLE_LABEL: Readonly<Record<PunchRole, string>> = {
  in: 'دخول',
  out: 'خروج',
  duplicate: 'مكررة، لا تُحسب',
  voided: 'مستبعدة',
  notCounted: 'خارج مدة العمل، لا تُحسب',
}

export const MARK_LABEL: Readonly<Record<DayMark, string>> = {
  excused: 'إذن',
  mission: 'مهمة عمل',
  absent: 'غائب',
  present: 'حاضر',
}

/** As "H:MM". */
export function hoursText(minutes: number): string {
  // Rounded before it is split, so 59.6 gives '1:00' and never '0:60'. Anything below zero shows
  // as '0:00'.
  const whole = Math.max(0, roundHalfUp(minutes))
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`
}

/** The time of day, from minutes that may run past midnight either way. */
export function hmOf(minutes: number): ClockTime {
  // The remainder keeps its sign in JavaScript, hence the second step: -1 stays -1, becomes 1 439
  // and reads '23:59'.
  const ofDay = ((roundHalfUp(minutes) % DAY_MINUTES) + DAY_MINUTES) % DAY_MINUTES
  // Below ten, the hour has one digit, and a ClockTime is written with two: '8:07' becomes
  // '08:07'.
  return hoursText(ofDay).padStart(5, '0')
}

type DayPunches = Pick<AttendanceDay, 'punches'>

const clockOfRow = (row: DayPunchRow | undefined) => row && clockOf(row.at)

/**
 * Relies on the punches being in order of time. Duplicate and voided rows have roles of their own
 * and are passed over.
 */
export function firstIn({ punches }: DayPunches): ClockTime | undefined {
  return clockOfRow(punches.find(({ role }) => role === 'in'))
}

export function lastOut({ punches }: DayPunches): ClockTime | undefined {
  return clockOfRow(punches.findLast(({ role }) => role === 'out'))
}

export function inOutLine(day: DayPunches & Pick<AttendanceDay, 'atWork'>): string | undefined {
  const [arrival, leaving] = [firstIn(day), lastOut(day)]
  // A day whose rows are all voided, duplicate or not counted gets no line at all.
  if (!arrival && !leaving) return undefined
  // Used only when the day has no departure: then he is either still at work or lacks the punch.
  const stillIn = day.atWork ? 'في العمل' : 'بلا بصمة خروج'
  return `${arrival ? `دخل ${arrival}` : 'بلا بصمة دخول'}، ${leaving ? `خرج ${leaving}` : stillIn}`
}

/** The working days and their hours in one line. */
export function scheduleSummary({ week }: Pick<WorkSchedule, 'week'>): string {
  const days = WEEKDAYS.filter((weekday) => periodsOf(week[weekday]).length > 0)
  const [first, last] = [days[0], days.at(-1)]
  // Returns early for a week without working periods, so a first and a last day exist below.
  if (!first || !last) return 'بلا أيام عمل'

  // One text for each working day, its periods joined, so that whole days can be compared at a
  // glance below.
  const hours = days.map((weekday) =>
    periodsOf(week[weekday])
      .map(({ start, end }) => `${start} إلى ${end}`)
      .join(' و'),
  )
  // Without a gap, the distance from first to last is one less than the number of days: Saturday
  // to Thursday is 5 for 6 days. Friday and Saturday lie 6 apart for 2 days, so they are no run.
  const isRun = WEEKDAYS.indexOf(last) - WEEKDAYS.indexOf(first) === days.length - 1
  const run = first === last ? WEEKDAY_LABEL[first] : `${WEEKDAY_LABEL[first]} إلى ${WEEKDAY_LABEL[last]}`
  // Equal texts collapse in the Set, so one entry means that the hours of the first day speak for
  // the whole week.
  const areSame = new Set(hours).size === 1
  return `${isRun ? run : counted(days.length, NOUNS.day)}، ${areSame ? hours[0] : 'بأوقات مختلفة'}`
}

/**
 * A punch added by the manager comes from a correction and not from a device or import, so it is
 * named here and not looked up.
 */
export function sourceLabel(source: DayPunchRow['source']): string | undefined {
  return source === 'fix' ? 'تصحيح من المدير' : PUNCH_SOURCE_LABEL[source]
}

export function fixTitle(fix: AttendanceFix): string | undefined {
  switch (fix.kind) {
    case 'addPunch':
      // Without a time the sentence would end in a space, which trim takes off.
      return `أُضيفت بصمة ${fix.at ? clockOf(fix.at) : ''}`.trim()
    case 'voidPunch':
      return 'استُبعدت بصمة'
    case 'markDay':
      // The same mark can later be overruled: deriveDay follows the latest one, while this title
      // describes a single correction.
      return fix.mark ? `اعتُبر اليوم: ${MARK_LABEL[fix.mark]}` : 'اعتُبر اليوم'
    case 'approveOvertime':
      return fix.minutes ? `وُوفق على ${hoursText(fix.minutes)} ساعة إضافي` : 'وُوفق على الإضافي'
    default:
      return undefined
  }
}

export type DayTone = 'paid' | 'warn' | 'debt' | 'accent' | 'neutral'

/** Nothing for a day that says nothing about him. */
export function statusTone({
  status,
  lateMin,
}: Pick<AttendanceDay, 'status' | 'lateMin'>): DayTone | undefined {
  switch (status) {
    case 'present':
      // The lateness is already past the grace when it is above zero, so a delay within it stays
      // 'paid'.
      return lateMin > 0 ? 'warn' : 'paid'
    case 'mission':
      return 'paid'
    case 'absent':
      return 'debt'
    case 'missingPunch':
      return 'warn'
    case 'notYetIn':
    case 'rest':
    case 'holiday':
      return 'neutral'
    case 'excused':
      return 'accent'
    // Falls to unscheduled, notEmployed and upcoming.
    default:
      return undefined
  }
}
