/** A work schedule as it is typed: a day of rest keeps its hours, for when it is worked again. */
import type { RecordId } from '@/core/records/record'
import { HR_DEFAULTS } from '@/core/staff/hrFile'
import {
  type MissingOutPolicy,
  type OvertimePolicy,
  periodsOf,
  WEEKDAYS,
  type Weekday,
  type WorkPeriod,
  type WorkSchedule,
  type WorkScheduleInput,
} from '@/core/staff/workSchedules'
import { toLatinDigits } from '@/core/values/typedNumbers'

/**
 * `periods` stays filled even when `works` is false; `works` alone decides whether the day is
 * saved.
 */
export type TypedDay = { readonly works: boolean; readonly periods: readonly WorkPeriod[] }

/**
 * Drives both the form's type and the conversion back to numbers. A field added here must also be
 * filled in by `scheduleFormOf`, which names each one.
 */
export const MINUTE_FIELDS = [
  'graceLateMin',
  'graceEarlyMin',
  'duplicateWindowMin',
  'overtimeAfterMin',
] as const

export type MinuteField = (typeof MINUTE_FIELDS)[number]

/**
 * The minute fields are held as text, so that a blank field stays distinct from a typed 0.
 */
export type ScheduleForm = Readonly<Record<MinuteField, string>> & {
  readonly name: string
  readonly week: Readonly<Record<Weekday, TypedDay>>
  readonly missingOut: MissingOutPolicy
  readonly overtime: OvertimePolicy
  /** Those whose file names this schedule. */
  readonly members: readonly RecordId[]
  readonly isDefault: boolean
}

/**
 * Hours offered where none are stored, so that switching a rest day to work starts from a usable
 * period.
 */
const USUAL: readonly WorkPeriod[] = [{ start: '08:00', end: '16:00' }]
const FRIDAY: Weekday = '5'

/**
 * A new schedule opens with all days but Friday worked. For a stored one, a day counts as worked
 * when it has at least one period.
 */
function typedWeek(schedule: WorkSchedule | undefined): ScheduleForm['week'] {
  const days = WEEKDAYS.map((weekday): [Weekday, TypedDay] => {
    if (!schedule) return [weekday, { works: weekday !== FRIDAY, periods: USUAL }]
    const periods = periodsOf(schedule.week[weekday])
    // A stored day of rest has no periods to show, so it gets the usual hours with `works` false.
    return [weekday, { works: periods.length > 0, periods: periods.length > 0 ? periods : USUAL }]
  })
  // The cast holds because the pairs are mapped from `WEEKDAYS`, so no day is left out.
  return Object.fromEntries(days) as ScheduleForm['week']
}

/**
 * `use` comes from the caller because a schedule does not record who works by it or whether it is
 * the default.
 */
export function scheduleFormOf(
  schedule: WorkSchedule | undefined,
  use: Pick<ScheduleForm, 'members' | 'isDefault'>,
): ScheduleForm {
  // Only a missing value becomes blank: 0 gives "0", since `??` does not treat it as absent.
  const typed = (field: MinuteField) => schedule?.[field]?.toString() ?? ''
  return {
    name: schedule?.name ?? '',
    week: typedWeek(schedule),
    graceLateMin: typed('graceLateMin'),
    graceEarlyMin: typed('graceEarlyMin'),
    duplicateWindowMin: typed('duplicateWindowMin'),
    overtimeAfterMin: typed('overtimeAfterMin'),
    missingOut: schedule?.missingOut ?? HR_DEFAULTS.missingOut,
    overtime: schedule?.overtime ?? HR_DEFAULTS.overtime,
    ...use,
  }
}

/**
 * The reverse of `scheduleFormOf`, without members and the default mark, which are passed to the
 * save separately.
 */
export function scheduleInputOf(form: ScheduleForm, id: RecordId | undefined): WorkScheduleInput {
  const working = WEEKDAYS.filter((weekday) => form.week[weekday].works)
  const minutes = MINUTE_FIELDS.flatMap((field) => {
    // Digits are converted before `Number`, which cannot read Arabic ones. Typed " 15 " becomes 15
    // and "0" is kept, being non-empty text; a blank field yields no entry at all.
    const text = toLatinDigits(form[field]).trim()
    return text && !(field === 'overtimeAfterMin' && form.overtime === 'off') ? [[field, Number(text)]] : []
  })
  // A new schedule carries no `id` key. Rest days are left out of `week`, so hours kept for them
  // last only as long as the form: after saving and reopening they show the usual hours.
  return {
    ...(id && { id }),
    name: form.name,
    week: Object.fromEntries(working.map((weekday) => [weekday, { periods: form.week[weekday].periods }])),
    ...Object.fromEntries(minutes),
    missingOut: form.missingOut,
    overtime: form.overtime,
  }
}

/** Every other working day gets the hours of the first. */
export function withHoursOfFirstDay(week: ScheduleForm['week']): ScheduleForm['week'] {
  // First means first in the order of `WEEKDAYS`, not the day edited last.
  const first = WEEKDAYS.find((weekday) => week[weekday].works)
  // With no working day there is nothing to copy, and the same week object is returned.
  if (!first) return week
  const { periods } = week[first]
  const days = WEEKDAYS.map((weekday) => [
    weekday,
    week[weekday].works ? { works: true, periods } : week[weekday],
  ])
  return Object.fromEntries(days) as ScheduleForm['week']
}
