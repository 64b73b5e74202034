/** What a manager can do with an employee's day, and what each way of doing it says and writes. */
import { addMissingPunch, approveOvertime, markDay, voidPunch } from '@/books/staff/attendance/fixes'
import { addManualDay, addManualPunch } from '@/books/staff/attendance/manualPunches'
import type { RecordId } from '@/core/records/record'
import type { DayPunchRow } from '@/core/staff/attendance/dayPunches'
import type { AttendanceDay } from '@/core/staff/attendance/deriveDay'
import type { DayMark } from '@/core/staff/punches'
import { type ClockTime, clockOf, rangeAts, type TripoliLocalTime } from '@/core/staff/tripoliClock'
import { toLatinDigits } from '@/core/values/typedNumbers'

export type DayAction =
  | { readonly kind: 'punch' | 'range' | 'missing' | 'mark' | 'overtime' }
  | { readonly kind: 'void'; readonly punchId: RecordId; readonly at: TripoliLocalTime }

export type ActionKind = DayAction['kind']

/** As it is typed. `time` is the one of the punch, or the arrival of a whole day. */
export type ActionForm = {
  readonly time: ClockTime
  readonly to: ClockTime
  readonly mark: DayMark | undefined
  readonly minutes: string
  /** The reason, or only a note where none is asked for. */
  readonly text: string
}

type ActionWords = { readonly title: string; readonly placeholder: string; readonly save: string }

const ENTERED = { placeholder: 'الجهاز معطل اليوم', save: 'حفظ' }

export const ACTION_WORDS: Readonly<Record<ActionKind, ActionWords>> = {
  punch: { title: 'إضافة بصمة', ...ENTERED },
  range: { title: 'حاضر من … إلى …', ...ENTERED },
  missing: { title: 'أضف الخروج', placeholder: 'نسي أن يبصم عند الخروج', save: 'حفظ' },
  void: { title: 'إلغاء البصمة', placeholder: 'بصمة مكررة، أو إصبع شخص آخر', save: 'ألغِ البصمة' },
  mark: { title: 'اعتبر اليوم', placeholder: 'إذن مسبق، أو مهمة عند زبون', save: 'حفظ' },
  overtime: { title: 'الموافقة على الإضافي', placeholder: 'بقي لجرد البضاعة', save: 'وافق' },
}

/** Whoever corrects what was recorded says why. */
export function needsReason(kind: ActionKind): boolean {
  return kind !== 'punch' && kind !== 'range'
}

export function isComplete(kind: ActionKind, { text, mark }: ActionForm): boolean {
  return (!needsReason(kind) || text.trim() !== '') && (kind !== 'mark' || mark !== undefined)
}

/** The hours that he was expected, for a form to begin with. */
export function openingForm({ expected }: Pick<AttendanceDay, 'expected'>, kind: ActionKind): ActionForm {
  const [first, last] = [expected[0], expected.at(-1)]
  const from = first ? clockOf(first.start) : '08:00'
  const to = last ? clockOf(last.end) : '16:00'
  return { time: kind === 'missing' ? to : from, to, mark: undefined, minutes: '', text: '' }
}

/** The arrival whose leaving was forgotten. */
export function openArrival({ punches }: Pick<AttendanceDay, 'punches'>): DayPunchRow | undefined {
  return punches.findLast(({ role, unpaired }) => role === 'in' && unpaired)
}

/** A leaving that is not after the arrival is on the next morning. */
export function leavingAt(day: Pick<AttendanceDay, 'day' | 'punches'>, time: ClockTime): TripoliLocalTime {
  const arrival = openArrival(day)
  const range = arrival && rangeAts(arrival.at.slice(0, 10), clockOf(arrival.at), time)
  return range ? range.out : `${day.day}T${time}:00`
}

export function pendingOvertime(day: Pick<AttendanceDay, 'overtimeMin' | 'overtimeApprovedMin'>): number {
  return day.overtimeMin - day.overtimeApprovedMin
}

export async function carryOut(action: DayAction, form: ActionForm, attended: AttendanceDay): Promise<void> {
  const { employeeId, day } = attended
  const { time, to, mark, text } = form
  const subject = { employeeId, day, reason: text }
  switch (action.kind) {
    case 'punch':
      await addManualPunch({ employeeId, at: `${day}T${time}:00`, note: text })
      break
    case 'range':
      await addManualDay({ employeeId, day, from: time, to, note: text })
      break
    case 'missing':
      await addMissingPunch({ ...subject, at: leavingAt(attended, time) })
      break
    case 'void':
      await voidPunch({ ...subject, punchId: action.punchId })
      break
    case 'mark':
      if (mark) await markDay({ ...subject, mark })
      break
    case 'overtime': {
      const minutes = toLatinDigits(form.minutes).trim()
      await approveOvertime({ ...subject, minutes: minutes ? Number(minutes) : undefined })
    }
  }
}
