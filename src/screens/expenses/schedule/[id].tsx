/*
 * Reads the id from the address and hands it to the screen of that expense schedule.
 */
import { useLocalSearchParams } from 'expo-router'

import { ExpenseScheduleScreen } from '@/features/expenses/schedules/ExpenseScheduleScreen'

export default function ExpenseScheduleRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <ExpenseScheduleScreen id={id} />
}
