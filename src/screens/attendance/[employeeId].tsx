/*
 * Opens one employee's attendance, on the `day` in the address if there is one.
 */
import { useLocalSearchParams } from 'expo-router'

import { EmployeeAttendance } from '@/features/staff/attendance/day/EmployeeAttendance'

export default function EmployeeAttendanceRoute() {
  const { employeeId, day } = useLocalSearchParams<{ employeeId: string; day?: string }>()
  // Another employee mounts the screen afresh; another day alone does not.
  return <EmployeeAttendance key={employeeId} employeeId={employeeId} openOn={day} />
}
