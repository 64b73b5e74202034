/*
 * Shows one closing, mounted afresh whenever the id in the address changes.
 */
import { useLocalSearchParams } from 'expo-router'

import { ClosingDocument } from '@/features/parties/closings/ClosingDocument'

export default function ClosingRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <ClosingDocument key={id} id={id} />
}
