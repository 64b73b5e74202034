/*
 * Turns a stored private file into labelled lines for display. Each entry gives a key, a label, a
 * kind and a text, and linesOf makes the list of them; the tests expect no line where the text is
 * missing.
 */
import { type FactLine, linesOf } from '@/core/parties/facts'
import { byId, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { CONTRACT_KIND_LABEL, type HrFile, NATIONALITY_LABEL } from '@/core/staff/hrFile'
import type { WorkSchedule } from '@/core/staff/workSchedules'
import { type DateFormat, formatDay } from '@/core/values/days'

/** Where the business keeps attendance: its schedules, and the one that holds for whoever has none of his own. */
export type Attendance = {
  readonly schedules: Rows<Pick<WorkSchedule, 'id' | 'name'>>
  readonly defaultScheduleId: RecordId | undefined
}

/** What an employee's private file tells. Nothing is said of attendance where the business keeps none. */
export function hrFileFacts(
  file: HrFile | null,
  format: DateFormat | undefined,
  attendance: Attendance | undefined,
): FactLine[] {
  // A null file is read as one without fields. With attendance given, the default schedule can
  // still make a line for it.
  const { contractKind, contractEnd, probationEnd, nationality, pins, scheduleId, notes } = file ?? {}
  // An end day counts for a fixed contract alone, so one left on an open contract is not shown.
  const until = contractKind === 'fixed' && contractEnd ? ` حتى ${formatDay(contractEnd, format)}` : ''
  return linesOf([
    ['contract', 'العقد', 'text', contractKind && CONTRACT_KIND_LABEL[contractKind] + until],
    ['probationEnd', 'نهاية فترة التجربة', 'figure', probationEnd && formatDay(probationEnd, format)],
    ['nationality', 'الجنسية', 'text', nationality && NATIONALITY_LABEL[nationality]],
    ['pins', 'رقمه في جهاز البصمة', 'figure', attendance && pins?.join(' · ')],
    ['schedule', 'جدول الدوام', 'text', attendance && scheduleName(scheduleId, attendance)],
    ['notes', 'ملاحظات', 'long', notes],
  ])
}

function scheduleName(
  scheduleId: RecordId | undefined,
  { schedules, defaultScheduleId }: Attendance,
): string | undefined {
  // An id whose schedule is gone gives undefined, just like one that was never set.
  const nameOf = (id: RecordId | undefined) => byId(schedules).get(id ?? '')?.name
  const usual = nameOf(defaultScheduleId)
  // With the default 'day', the id 'night' gives its own name, while 'deleted' gives the name of
  // 'day' followed by the default mark.
  return nameOf(scheduleId) ?? (usual && `${usual} (الافتراضي)`)
}
