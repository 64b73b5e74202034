/** Work schedules: the working periods of each weekday, and the rules by which attendance is judged. */
import { byId, groupedBy, type Rows } from '@/core/records/lists'
import { cleanName, type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import { type IsoDay, WEEKDAYS_AR, weekdayOf as weekdayNumberOf } from '@/core/values/days'
import { clamp, isFiniteNumber, roundHalfUp } from '@/core/values/numbers'
import type { HrFile, HrRules } from './hrFile'
import { type ClockTime, DAY_MINUTES, hmMinutes, isHm } from './tripoliClock'

/** "0" is Sunday. Text, because it is the key of a stored table. */
export type Weekday = '0' | '1' | '2' | '3' | '4' | '5' | '6'

/** An end that is not after the start is on the next morning. */
export type WorkPeriod = { readonly start: ClockTime; readonly end: ClockTime }

/** An unmatched punch waits for the manager, counts to the edge of its period, or adds no hours. */
export type MissingOutPolicy = 'manager' | 'scheduleEnd' | 'none'

export type OvertimePolicy = 'approval' | 'auto' | 'off'

/** A rule left out takes its value from `HR_DEFAULTS`. */
export type AttendanceRules = {
  /** Lateness counts only beyond these minutes, and then in full. */
  readonly graceLateMin?: number
  /** The same for leaving early. */
  readonly graceEarlyMin?: number
  /** A punch sooner than this after the last one counted is a duplicate. */
  readonly duplicateWindowMin?: number
  /** Overtime on a working day counts only once it reaches these minutes. */
  readonly overtimeAfterMin?: number
  readonly missingOut?: MissingOutPolicy
  readonly overtime?: OvertimePolicy
}

/** A weekday that is missing is a rest day. */
type WorkWeek = { readonly [Day in Weekday]?: { readonly periods: readonly WorkPeriod[] } }

export type WorkSchedule = StoredRecord & AttendanceRules & { readonly name: string; readonly week: WorkWeek }

/** In the editor a rest day keeps its periods, so that they are back when it is switched on again. */
type TypedWorkDay = { readonly rest?: boolean; readonly periods?: readonly WorkPeriod[] }

export type WorkScheduleInput = AttendanceRules & {
  readonly id?: RecordId
  readonly name: string
  readonly week: { readonly [Day in Weekday]?: TypedWorkDay }
}

/** As the week is shown: Saturday first. */
export const WEEKDAYS: readonly Weekday[] = ['6', '0', '1', '2', '3', '4', '5']

export const WEEKDAY_LABEL: Readonly<Record<Weekday, string>> = WEEKDAYS_AR

export function weekdayOf(day: IsoDay): Weekday {
  return String(weekdayNumberOf(day)) as Weekday
}

export function periodsOf(day: TypedWorkDay | undefined): readonly WorkPeriod[] {
  return day?.rest ? [] : (day?.periods ?? [])
}

function cleanPeriods(typed: readonly WorkPeriod[]): WorkPeriod[] {
  const padded = (time: ClockTime) => time.trim().padStart(5, '0')
  return typed
    .map(({ start, end }) => ({ start: padded(start), end: padded(end) }))
    .filter(({ start, end }) => isHm(start) && isHm(end))
}

function minutesUpTo(most: number, typed: number | undefined): number | undefined {
  return isFiniteNumber(typed) ? clamp(roundHalfUp(typed), 0, most) : undefined
}

/** The fields to store. Times that cannot be read are dropped: `scheduleProblem` speaks of them first. */
export function cleanSchedule(
  input: WorkScheduleInput,
): Omit<WorkScheduleInput, 'week'> & { week: WorkWeek } {
  const workingDays = WEEKDAYS.flatMap((weekday) => {
    const periods = cleanPeriods(periodsOf(input.week[weekday]))
    return periods.length > 0 ? [[weekday, { periods }]] : []
  })
  return withoutAbsent({
    ...input,
    name: cleanName(input.name),
    week: Object.fromEntries(workingDays),
    graceLateMin: minutesUpTo(240, input.graceLateMin),
    graceEarlyMin: minutesUpTo(240, input.graceEarlyMin),
    duplicateWindowMin: minutesUpTo(60, input.duplicateWindowMin),
    overtimeAfterMin: minutesUpTo(600, input.overtimeAfterMin),
  })
}

function periodsProblem(periods: readonly WorkPeriod[]): string | null {
  if (periods.length > 2) return 'فترتان على الأكثر في اليوم.'
  let minutes = 0
  for (const period of periods) {
    const [start, end] = [hmMinutes(period.start), hmMinutes(period.end)]
    if (start === null || end === null) return 'اكتب الوقت بالساعة والدقيقة، مثل 08:00.'
    if (start === end) return 'بداية الفترة ونهايتها في الوقت نفسه.'
    minutes += (end - start + DAY_MINUTES) % DAY_MINUTES
  }
  return minutes > DAY_MINUTES ? 'الفترتان أطول من يوم كامل.' : null
}

export function scheduleProblem(
  input: WorkScheduleInput,
  schedules: Rows<Pick<WorkSchedule, 'id' | 'name'>>,
): string | null {
  const name = cleanName(input.name)
  if (!name) return 'اكتب اسمًا لجدول الدوام.'
  if (schedules?.some((other) => other.id !== input.id && cleanName(other.name) === name)) {
    return `يوجد جدول باسم «${name}». اختر اسمًا آخر.`
  }
  for (const weekday of WEEKDAYS) {
    const problem = periodsProblem(periodsOf(input.week[weekday]))
    if (problem) return `${WEEKDAY_LABEL[weekday]}: ${problem}`
  }
  const hasWorkingDay = WEEKDAYS.some((weekday) => periodsOf(input.week[weekday]).length > 0)
  return hasWorkingDay ? null : 'اختر يوم عمل واحدًا على الأقل.'
}

type ScheduleChoice = Pick<HrFile, 'employeeId' | 'scheduleId'>

const filesByEmployee = groupedBy((file: ScheduleChoice) => file.employeeId)

/** A file that names a deleted schedule gives none, not the default. */
export function scheduleOf(
  employeeId: RecordId,
  files: Rows<ScheduleChoice>,
  schedules: Rows<WorkSchedule>,
  rules?: Pick<HrRules, 'defaultScheduleId'>,
): WorkSchedule | null {
  const scheduleId = filesByEmployee(files).get(employeeId)?.[0]?.scheduleId || rules?.defaultScheduleId
  return scheduleId ? (byId(schedules).get(scheduleId) ?? null) : null
}

/** Those who follow the schedule only because it is the default are not listed. */
export function scheduleUsers(
  scheduleId: RecordId,
  files: Rows<ScheduleChoice>,
  rules?: Pick<HrRules, 'defaultScheduleId'>,
): { readonly employeeIds: readonly RecordId[]; readonly isDefault: boolean } {
  return {
    employeeIds: (files ?? [])
      .filter((file) => file.scheduleId === scheduleId)
      .map((file) => file.employeeId),
    isDefault: rules?.defaultScheduleId === scheduleId,
  }
}

/** The same hours on every day but the rest days, Friday unless others are named. */
export function standardSchedule(
  name: string,
  start: ClockTime,
  end: ClockTime,
  restDays: readonly Weekday[] = ['5'],
): Pick<WorkSchedule, 'name' | 'week'> {
  const workingDays = WEEKDAYS.filter((weekday) => !restDays.includes(weekday))
  return {
    name,
    week: Object.fromEntries(workingDays.map((weekday) => [weekday, { periods: [{ start, end }] }])),
  }
}
