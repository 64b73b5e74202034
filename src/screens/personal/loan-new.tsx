/*
 * Spreads the address onto the new loan screen, which declares the `LoanAddress` it accepts.
 */
import { useLocalSearchParams } from 'expo-router'

import { type LoanAddress, NewLoanScreen } from '@/features/personal/loans/NewLoanScreen'

export default function PersonalNewLoanRoute() {
  return <NewLoanScreen {...useLocalSearchParams<LoanAddress>()} />
}
