/*
 * Opens one personal loan, whose id is a query parameter here.
 */
import { useLocalSearchParams } from 'expo-router'

import { LoanPage } from '@/features/personal/loans/LoanPage'

export default function PersonalLoanRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <LoanPage id={id} />
}
