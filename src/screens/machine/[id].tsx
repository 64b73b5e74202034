/*
 * Opens the page of one machine by the id in its address.
 */
import { useLocalSearchParams } from 'expo-router'

import { MachinePage } from '@/features/projects/machines/file/MachinePage'

export default function MachineRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <MachinePage id={id} />
}
