/*
 * Starts a purchase return from the address, handed over whole as one `start` object rather than
 * as separate props.
 */
import { useLocalSearchParams } from 'expo-router'

import { PurchaseReturnScreen } from '@/features/purchases/returns/PurchaseReturnScreen'
import type { ReturnStart } from '@/features/purchases/returns/returnForm'

export default function PurchaseReturnRoute() {
  return <PurchaseReturnScreen start={useLocalSearchParams<ReturnStart>()} />
}
