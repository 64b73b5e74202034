/*
 * Begins a closing for the customer whose id is in the address, optionally for one project.
 */
import { useLocalSearchParams } from 'expo-router'

import { NewClosing } from '@/features/parties/closings/NewClosing'

export default function NewClosingRoute() {
  const { id, project } = useLocalSearchParams<{ id: string; project?: string }>()
  return <NewClosing key={id} customerId={id} projectId={project} />
}
