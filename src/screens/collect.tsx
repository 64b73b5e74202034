import { useLocalSearchParams } from 'expo-router'

import { Collect } from '@/features/sales/collect/Collect'

export default function CollectRoute() {
  const { customerId } = useLocalSearchParams<{ customerId?: string }>()
  return <Collect payerId={customerId} />
}
