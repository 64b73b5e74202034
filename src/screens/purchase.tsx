import { useLocalSearchParams } from 'expo-router'

import { NewPurchase } from '@/features/purchases/editor/NewPurchase'

export default function PurchaseRoute() {
  const { id } = useLocalSearchParams<{ id?: string }>()
  return <NewPurchase key={id} id={id} />
}
