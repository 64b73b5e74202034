/*
 * Decides what to show for an employee's id: a loading page, a page saying he does not exist, or
 * the employee himself. The capability gate stands outside the component that reads the data, so
 * those reads begin only once the gate draws its children.
 */
import { router } from 'expo-router'

import type { RecordId } from '@/core/records/record'
import { useSettingsLoaded } from '@/store/views/settings'
import { useEmployee, usePayroll } from '@/store/views/staff'
import { Gated } from '@/ui/page/Gated'
import { StatePage } from '@/ui/page/StatePage'
import { type EmployeeOpening, EmployeePage } from './EmployeePage'

const TITLE = 'الموظف'

const GONE = {
  icon: 'zoom',
  title: 'هذا الموظف غير موجود',
  action: 'كل الموظفين',
  // Replaces the page instead of pushing a new one, so going back does not return here.
  onAction: () => router.replace('/staff'),
} as const

type EmployeeScreenProps = { id: RecordId; opening: EmployeeOpening }

export function EmployeeScreen(props: EmployeeScreenProps) {
  return (
    <Gated can="manageExpenses" title={TITLE}>
      <LoadedEmployee {...props} />
    </Gated>
  )
}

function LoadedEmployee({ id, opening }: EmployeeScreenProps) {
  const employee = useEmployee(id)
  const payroll = usePayroll(id)
  // The forms are filled in once, by the business's own decimals, methods and bank accounts.
  const hasSettings = useSettingsLoaded()
  // `null` means no such employee, while `undefined` means not known yet. This test must come
  // first, as the next line treats both alike and would show loading for good.
  if (employee === null) return <StatePage title={TITLE} empty={GONE} />
  if (!employee || !payroll || !hasSettings) return <StatePage title={TITLE} />
  return <EmployeePage employee={employee} payroll={payroll} opening={opening} />
}
