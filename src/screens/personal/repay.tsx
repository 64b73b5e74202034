/*
 * Spreads the address onto the repayment screen, using the `RepayAddress` type exported beside it.
 */
import { useLocalSearchParams } from 'expo-router'

import { type RepayAddress, RepayScreen } from '@/features/personal/loans/RepayScreen'

export default function PersonalRepayRoute() {
  return <RepayScreen {...useLocalSearchParams<RepayAddress>()} />
}
