/*
 * Opens the personal bill form, where the id may be missing from the address.
 */
import { useLocalSearchParams } from 'expo-router'

import { BillFormScreen } from '@/features/personal/bills/BillFormScreen'

export default function PersonalBillFormRoute() {
  const { id } = useLocalSearchParams<{ id?: string }>()
  return <BillFormScreen id={id} />
}
