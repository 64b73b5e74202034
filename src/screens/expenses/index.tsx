/*
 * Spreads the address's parameters straight into the props of `Expenses`.
 */
import { useLocalSearchParams } from 'expo-router'

import { Expenses, type ExpensesAddress } from '@/features/expenses/list/Expenses'

export default function ExpensesRoute() {
  return <Expenses {...useLocalSearchParams<ExpensesAddress>()} />
}
