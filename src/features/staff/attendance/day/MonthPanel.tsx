/*
 * Draws the month around a chosen day: a few summary rows, then a calendar that leads to the other
 * days. The timesheet comes from the store by employee and month, its summary goes through
 * monthFigures and rowsOf to become rows, and its days go to the grid. A picked day is only
 * reported through onPick, and the page above decides what to show.
 */
import type { RecordId } from '@/core/records/record'
import type { AttendanceSummary } from '@/core/staff/attendance/timesheet'
import { hoursText } from '@/core/staff/attendance/words'
import { dayParts, type IsoDay, monthName, monthOf } from '@/core/values/days'
import { MonthGrid } from '@/features/staff/attendance/MonthGrid'
import { monthFigures } from '@/features/staff/attendance/monthFigures'
import { useMonthTimesheet } from '@/store/views/attendance'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { StatementRow, type StatementRowProps } from '@/ui/panels/statement'

type MonthPanelProps = { employeeId: RecordId; day: IsoDay; onPick: (day: IsoDay) => void }

/** What the month of a day comes to, and the way to its other days. */
export function MonthPanel({ employeeId, day, onPick }: MonthPanelProps) {
  // Keyed by month, so picking another day of the same month asks for the same sheet. It is empty
  // while loading.
  const sheet = useMonthTimesheet(employeeId, monthOf(day))
  const { year, month } = dayParts(day)
  return (
    <Panel title={`شهر ${monthName(month)} ${year}`} icon="calendar-date" hint="اختر يومًا من التقويم لتفتحه">
      {!sheet && <Quiet>جارٍ التحميل…</Quiet>}
      {sheet && rowsOf(sheet.summary).map((row) => <StatementRow key={row.label} divided {...row} />)}
      {sheet && <MonthGrid days={sheet.days} selected={day} onPick={onPick} />}
    </Panel>
  )
}

/**
 * The panel uses labels as React keys, so no two rows may share one.
 */
function rowsOf(summary: AttendanceSummary): StatementRowProps[] {
  const { reviewDays, overtimeMin, overtimeApprovedMin } = summary
  const { present, absent, late, worked } = monthFigures(summary)
  // A conditional row is false when its count is zero, and the filter below takes it out.
  const rows: (StatementRowProps | false)[] = [
    present,
    absent,
    late,
    reviewDays > 0 && { label: 'أيام بصمة ناقصة تنتظر المدير', value: String(reviewDays), tone: 'out' },
    worked,
    overtimeMin > 0 && {
      label: 'الإضافي',
      value: hoursText(overtimeMin),
      hint: `المعتمد ${hoursText(overtimeApprovedMin)}`,
    },
  ]
  return rows.filter((row) => row !== false)
}
