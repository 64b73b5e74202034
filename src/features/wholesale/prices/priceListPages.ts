import { router } from 'expo-router'

import type { RecordId } from '@/core/records/record'

/** Marks an address that names a customer, who may have no list of his own yet. */
export const OF_CUSTOMER = 'customer:'

export function openPriceList(id: RecordId): void {
  router.push({ pathname: '/price-lists/[id]', params: { id } })
}

export function openSpecialPrices(customerId: RecordId): void {
  openPriceList(`${OF_CUSTOMER}${customerId}`)
}
