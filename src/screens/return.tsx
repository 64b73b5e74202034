/*
 * Opens the sales return, passing on whichever of the customer and invoice ids the address has.
 */
import { useLocalSearchParams } from 'expo-router'

import { Return } from '@/features/sales/returns/Return'

export default function ReturnRoute() {
  const { customerId, invoiceId } = useLocalSearchParams<{ customerId?: string; invoiceId?: string }>()
  return <Return customerId={customerId} invoiceId={invoiceId} />
}
