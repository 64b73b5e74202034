/*
 * Opens `Collect`, with the payer already named if the address has a `customerId`.
 */
import { useLocalSearchParams } from 'expo-router'

import { Collect } from '@/features/parties/collect/Collect'

export default function CollectRoute() {
  const { customerId } = useLocalSearchParams<{ customerId?: string }>()
  return <Collect payerId={customerId} />
}
