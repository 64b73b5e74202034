/*
 * Opens the machines page, narrowed by the project and day in the address where they are given.
 */
import { useLocalSearchParams } from 'expo-router'

import { MachinesPage } from '@/features/projects/machines/days/MachinesPage'

export default function EquipmentRoute() {
  const { project, day } = useLocalSearchParams<{ project?: string; day?: string }>()
  return <MachinesPage projectId={project} shownDay={day} />
}
