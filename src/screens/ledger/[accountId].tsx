/*
 * Spreads the address parameters onto one ledger account, with `from` and `to` both optional.
 */
import { useLocalSearchParams } from 'expo-router'

import { LedgerAccount } from '@/features/accounting/ledger/LedgerAccount'

export default function LedgerAccountRoute() {
  return <LedgerAccount {...useLocalSearchParams<{ accountId: string; from?: string; to?: string }>()} />
}
