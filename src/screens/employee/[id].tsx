/*
 * Opens one employee, mounted afresh for each id, with `pay` and `edit` passed on as text.
 */
import { useLocalSearchParams } from 'expo-router'

import { EmployeeScreen } from '@/features/staff/employee/EmployeeScreen'

type Address = { id: string; pay?: string; edit?: string }

export default function EmployeeRoute() {
  const { id, pay, edit } = useLocalSearchParams<Address>()
  return <EmployeeScreen key={id} id={id} opening={{ pay, edit }} />
}
