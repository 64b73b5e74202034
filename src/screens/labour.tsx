import { useLocalSearchParams } from 'expo-router'

import { LabourPage } from '@/features/projects/labour/LabourPage'

export default function LabourRoute() {
  const { project } = useLocalSearchParams<{ project?: string }>()
  return <LabourPage projectId={project} />
}
