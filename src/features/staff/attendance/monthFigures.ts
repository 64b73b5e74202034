/*
 * Turns a month's attendance totals into ready rows with a label, value, hint and tone. They are
 * returned by name and not as a list, so a caller can choose their order and put rows of its own
 * between them.
 */
import type { AttendanceSummary } from '@/core/staff/attendance/timesheet'
import { hoursText } from '@/core/staff/attendance/words'
import type { StatementRowProps } from '@/ui/panels/statement'

type Figure = 'present' | 'absent' | 'late' | 'worked'

/**
 * A loss is coloured only when there is one; zero stays neutral.
 */
const lossTone = (figure: number) => (figure > 0 ? 'out' : 'neutral')

/** What the days of a month come to, as the rows of a panel. */
export function monthFigures(summary: AttendanceSummary): Readonly<Record<Figure, StatementRowProps>> {
  const { presentDays, absentDays, lateDays, lateMin, workedMin, scheduledMin } = summary
  return {
    present: { label: 'أيام الحضور', value: String(presentDays), tone: 'in' },
    absent: { label: 'أيام الغياب', value: String(absentDays), tone: lossTone(absentDays) },
    late: {
      label: 'التأخير',
      value: hoursText(lateMin),
      hint: lateDays > 0 ? `في ${lateDays} من الأيام` : undefined,
      tone: lossTone(lateMin),
    },
    worked: { label: 'ساعات العمل', value: hoursText(workedMin), hint: `المتوقع ${hoursText(scheduledMin)}` },
  }
}
