/*
 * Shows a summary of the employee's attendance for the current month, with a link to the full
 * attendance page. The outer component checks the capability and the module, and the inner one
 * reads the timesheet.
 */
import { router } from 'expo-router'

import type { RecordId } from '@/core/records/record'
import { monthFigures } from '@/features/staff/attendance/monthFigures'
import { useCapabilities } from '@/store/team/capabilities'
import { useMonthTimesheet, useTripoliNow } from '@/store/views/attendance'
import { useHasModule } from '@/store/views/settings'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { StatementRow } from '@/ui/panels/statement'

/** His attendance of this month, for a business that keeps it. */
export function MonthAttendance({ employeeId }: { employeeId: RecordId }) {
  const { manageExpenses } = useCapabilities()
  const keepsAttendance = useHasModule('attendance')
  // Hooks cannot be called conditionally, so the reading sits in its own component: without the
  // capability or the module, no timesheet is asked for.
  return manageExpenses && keepsAttendance ? <ThisMonth employeeId={employeeId} /> : null
}

function ThisMonth({ employeeId }: { employeeId: RecordId }) {
  // The first seven characters are the year and month: 2025-03 out of 2025-03-14. The month
  // therefore follows the clock.
  const sheet = useMonthTimesheet(employeeId, useTripoliNow().slice(0, 7))
  const open = () => router.push({ pathname: '/attendance/[employeeId]', params: { employeeId } })
  return (
    <Panel
      title="الحضور هذا الشهر"
      icon="stopwatch"
      action={{ label: 'التفاصيل', accessibilityLabel: 'حضور الموظف بالتفصيل', onPress: open }}
    >
      {sheet ? (
        Object.values(monthFigures(sheet.summary)).map((row) => (
          <StatementRow key={row.label} divided {...row} />
        ))
      ) : (
        <Quiet>جارٍ التحميل…</Quiet>
      )}
    </Panel>
  )
}
