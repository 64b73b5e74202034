/*
 * Opens one lease; only `renew=1` asks to renew, so `renew=true` counts as no.
 */
import { useLocalSearchParams } from 'expo-router'

import { LeaseScreen } from '@/features/rentals/lease/LeaseScreen'

export default function LeaseRoute() {
  const { id, renew } = useLocalSearchParams<{ id: string; renew?: string }>()
  return <LeaseScreen id={id} asksToRenew={renew === '1'} />
}
