/*
 * Spreads the address onto the transfer form, with `from` optional.
 */
import { useLocalSearchParams } from 'expo-router'

import { Transfer } from '@/features/accounting/transfer/Transfer'

export default function TransferRoute() {
  return <Transfer {...useLocalSearchParams<{ from?: string }>()} />
}
