/**
 * The verdict on one employee's day. It is never stored: punches, corrections, schedule and rules give it anew each
 * time, so a late punch or a correction changes it by itself.
 */
import type { RecordId } from '@/core/records/record'
import type { Employee } from '@/core/staff/employee'
import { holidayOn } from '@/core/staff/holidays'
import { HR_DEFAULTS, type HrRules } from '@/core/staff/hrFile'
import type { AttendanceFix, DayMark, Punch } from '@/core/staff/punches'
import { localAtOf, localSeconds, type TripoliLocalTime } from '@/core/staff/tripoliClock'
import type { OvertimePolicy, WorkSchedule } from '@/core/staff/workSchedules'
import type { IsoDay } from '@/core/values/days'
import { isFiniteNumber, sumOf } from '@/core/values/numbers'
import { patternOf, spanOf } from './dayPattern'
import { type DayPunchRow, dayPunches } from './dayPunches'
import { punctuality, scheduledSec, wholeMinutes, workedSec } from './judgement'

export type DayStatus =
  | 'present'
  | 'absent'
  | 'missingPunch'
  | 'notYetIn'
  | 'rest'
  | 'holiday'
  | 'excused'
  | 'mission'
  | 'unscheduled'
  | 'notEmployed'
  | 'upcoming'

type OvertimeKind = 'none' | 'workday' | 'restDay' | 'holiday'

/** All minutes are whole ones. */
export type AttendanceDay = {
  readonly employeeId: RecordId
  readonly day: IsoDay
  readonly status: DayStatus
  readonly lateMin: number
  readonly earlyMin: number
  readonly workedMin: number
  readonly scheduledMin: number
  readonly overtimeMin: number
  readonly overtimeApprovedMin: number
  /** Multiplies the pay of this day's overtime. */
  readonly overtimeRate: number
  readonly overtimeKind: OvertimeKind
  /** An arrival without its leaving. */
  readonly missingOut: boolean
  /** A leaving without its arrival. */
  readonly missingIn: boolean
  /** The day waits for the manager. */
  readonly needsReview: boolean
  readonly atWork: boolean
  /** Periods that ended without any punch. */
  readonly missedPeriods: number
  readonly expected: readonly { readonly start: TripoliLocalTime; readonly end: TripoliLocalTime }[]
  /** Punches from `from` on and before `to` count for the day. */
  readonly span: { readonly from: TripoliLocalTime; readonly to: TripoliLocalTime }
  /** In order of time. */
  readonly punches: readonly DayPunchRow[]
  readonly holiday?: string
  readonly ramadan: boolean
  readonly mark?: DayMark
  /** Whether the device's keys told arrivals from departures, or their order did. */
  readonly directionFrom: 'state' | 'order'
}

export type EmployeeBooks = {
  readonly employee: Employee
  /** All of his, of every day. */
  readonly punches: readonly Punch[]
  /** All of his. */
  readonly fixes?: readonly AttendanceFix[]
  readonly schedule?: WorkSchedule | null
  readonly hr?: HrRules
  /** Without it the day is judged as one that is over. */
  readonly now?: TripoliLocalTime
  /** Whether the device's keys tell arrivals from departures. Left out, his punches are asked. */
  readonly byState?: boolean
}

export function deriveDay({
  day,
  employee,
  punches,
  fixes = [],
  schedule: ownSchedule,
  hr,
  now: clock,
  byState,
}: EmployeeBooks & { readonly day: IsoDay }): AttendanceDay {
  const schedule = ownSchedule ?? undefined
  const rules = { ...HR_DEFAULTS, ...hr, ...schedule }
  const now = localSeconds(clock ?? '') ?? undefined
  const isEmployed = isEmployedOn(day, employee)
  const fixesOfDay = fixes.filter((fix) => fix.day === day)
  const mark = markAmong(fixesOfDay)

  const pattern = patternOf(day, schedule, hr)
  const holiday = holidayOn(day, hr)
  const periods = holiday ? [] : pattern.periods
  const span = spanOf(day, schedule, hr)

  const presence = dayPunches({
    day,
    span,
    punches,
    fixes,
    isEmployed,
    duplicateWindowSec: rules.duplicateWindowMin * 60,
    byState,
    now,
  })
  const { pairs, atWork } = presence
  const wasThere = pairs.length > 0
  const missingIn = pairs.some(({ arrival }) => arrival === undefined)
  const missingOut = pairs.some((pair) => pair.leaving === undefined && !(atWork && pair === pairs.at(-1)))
  const awaitsManager = (missingIn || missingOut) && rules.missingOut === 'manager'

  function statusOf(): DayStatus {
    if (!isEmployed) return 'notEmployed'
    if (now !== undefined && now < span.start && !wasThere) return 'upcoming'
    if (mark) return mark
    if (holiday) return 'holiday'
    if (!schedule) return wasThere ? 'present' : 'unscheduled'
    if (periods.length === 0) return 'rest'
    if (wasThere) return awaitsManager ? 'missingPunch' : 'present'
    return now !== undefined && now < (periods.at(-1)?.end ?? 0) ? 'notYetIn' : 'absent'
  }

  const status = statusOf()
  const isForgiven = status === 'absent' || (mark !== undefined && mark !== 'absent')
  const worked = isEmployed ? workedSec(presence, periods, rules) : 0
  const scheduled = scheduledSec(periods)
  const restKind = holiday ? 'holiday' : 'restDay'
  const overtime = overtimeOf({
    worked: schedule ? worked : 0,
    scheduled,
    after: rules.overtimeAfterMin * 60,
    policy: rules.overtime,
    dayKind: periods.length > 0 ? 'workday' : restKind,
  })

  return {
    employeeId: employee.id,
    day,
    status,
    ...(isForgiven
      ? { lateMin: 0, earlyMin: 0, missedPeriods: 0 }
      : punctuality(presence, periods, rules, now)),
    workedMin: wholeMinutes(worked),
    scheduledMin: wholeMinutes(scheduled),
    overtimeMin: overtime.minutes,
    overtimeApprovedMin: approvedOf(overtime.minutes, fixesOfDay, rules.overtime),
    overtimeRate:
      overtime.kind === 'restDay' || overtime.kind === 'holiday' ? rules.restDayRate : rules.overtimeRate,
    overtimeKind: overtime.kind,
    missingOut,
    missingIn,
    needsReview: isEmployed && awaitsManager && !mark,
    atWork,
    expected: periods.map(({ start, end }) => ({ start: localAtOf(start), end: localAtOf(end) })),
    span: { from: localAtOf(span.start), to: localAtOf(span.end) },
    punches: presence.rows,
    holiday: holiday?.name,
    ramadan: periods.length > 0 && pattern.isRamadan,
    mark,
    directionFrom: presence.byState ? 'state' : 'order',
  }
}

function isEmployedOn(day: IsoDay, { startedAt, endedAt }: Pick<Employee, 'startedAt' | 'endedAt'>): boolean {
  return (!startedAt || day >= startedAt) && (!endedAt || day <= endedAt)
}

/** The latest word of the manager. */
function markAmong(fixes: readonly AttendanceFix[]): DayMark | undefined {
  let latest: { readonly mark: DayMark; readonly at: string } | undefined
  for (const fix of fixes) {
    const at = fix.createdAt ?? ''
    if (fix.kind === 'markDay' && fix.mark && (!latest || at >= latest.at)) latest = { mark: fix.mark, at }
  }
  return latest?.mark
}

type OvertimeInput = {
  readonly worked: number
  readonly scheduled: number
  /** Extra work that is shorter than this is none. */
  readonly after: number
  readonly policy: OvertimePolicy
  readonly dayKind: Exclude<OvertimeKind, 'none'>
}

/** Past the threshold, all extra work counts. On a day off, all work is extra. */
function overtimeOf({ worked, scheduled, after, policy, dayKind }: OvertimeInput) {
  const extra = worked - scheduled
  const isOvertime = extra > 0 && (dayKind !== 'workday' || extra >= after) && policy !== 'off'
  return isOvertime ? { kind: dayKind, minutes: wholeMinutes(extra) } : { kind: 'none' as const, minutes: 0 }
}

function approvedOf(minutes: number, fixes: readonly AttendanceFix[], policy: OvertimePolicy): number {
  if (policy === 'auto') return minutes
  const approved = sumOf(fixes, (fix) => {
    if (fix.kind !== 'approveOvertime') return 0
    return isFiniteNumber(fix.minutes) && fix.minutes >= 0 ? fix.minutes : minutes
  })
  return Math.min(approved, minutes)
}
