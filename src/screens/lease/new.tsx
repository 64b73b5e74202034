/*
 * Starts the lease form from the address, where `edit` becomes the id of the lease to edit.
 */
import { useLocalSearchParams } from 'expo-router'

import { NewLease } from '@/features/rentals/lease/NewLease'

export default function NewLeaseRoute() {
  const { unit, customer, edit } = useLocalSearchParams<{ unit?: string; customer?: string; edit?: string }>()
  return <NewLease unitId={unit} customerId={customer} leaseId={edit} />
}
