/*
 * Opens the purchase editor from the four parameters of its address.
 */
import { useLocalSearchParams } from 'expo-router'

import { NewPurchase } from '@/features/purchases/editor/NewPurchase'
import type { PurchaseAddress } from '@/features/purchases/editor/useOpeningForm'

export default function PurchaseRoute() {
  const { id, supplierId, supplierRef, begun } = useLocalSearchParams<PurchaseAddress>()
  // The first value present is the key: with no `id`, a new `begun` mounts a fresh editor even for
  // the same supplier.
  return <NewPurchase key={id ?? begun ?? supplierId} {...{ id, supplierId, supplierRef, begun }} />
}
