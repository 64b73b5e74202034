/*
 * Opens one customer, passing the address's other parameters on as `opening`.
 */
import { useLocalSearchParams } from 'expo-router'

import { CustomerScreen } from '@/features/parties/customer/CustomerScreen'

type Address = { id: string; pay?: string; edit?: string; cheque?: string }

export default function CustomerRoute() {
  const { id, pay, edit, cheque } = useLocalSearchParams<Address>()
  // The key keeps one customer's screen state from carrying over to the next.
  return <CustomerScreen key={id} id={id} opening={{ pay, edit, cheque }} />
}
