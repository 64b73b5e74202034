/*
 * Shows one purchase when the address has an id, and otherwise the list; an empty id also gives
 * the list.
 */
import { useLocalSearchParams } from 'expo-router'

import { OnePurchase } from '@/features/purchases/list/OnePurchase'
import { Purchases } from '@/features/purchases/list/Purchases'

export default function PurchasesRoute() {
  const { id } = useLocalSearchParams<{ id?: string }>()
  return id ? <OnePurchase id={id} /> : <Purchases />
}
