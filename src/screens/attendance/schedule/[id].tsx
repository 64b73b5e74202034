/*
 * Reads the schedule's id from the address and hands it to `ScheduleScreen`.
 */
import { useLocalSearchParams } from 'expo-router'

import { ScheduleScreen } from '@/features/staff/attendance/schedules/ScheduleScreen'

export default function ScheduleRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <ScheduleScreen id={id} />
}
