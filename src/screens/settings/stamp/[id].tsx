/*
 * Opens one stamp, with a fresh page whenever the id changes.
 */
import { useLocalSearchParams } from 'expo-router'

import { StampPage } from '@/features/settings/stamps/StampPage'

export default function StampRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <StampPage key={id} id={id} />
}
