import { useLocalSearchParams } from 'expo-router'

import { NewClosing } from '@/features/sales/closings/NewClosing'

export default function NewClosingRoute() {
  const { id, project } = useLocalSearchParams<{ id: string; project?: string }>()
  return <NewClosing key={id} customerId={id} projectId={project} />
}
