/*
 * Starts a subscription sale for an optional customer, with a fresh form when that customer
 * changes.
 */
import { useLocalSearchParams } from 'expo-router'

import { NewSubscription } from '@/features/memberships/sale/NewSubscription'

export default function NewSubscriptionRoute() {
  const { customer } = useLocalSearchParams<{ customer?: string }>()
  return <NewSubscription key={customer} customerId={customer} />
}
