/*
 * Opens one personal account by the id that ends its address.
 */
import { useLocalSearchParams } from 'expo-router'

import { AccountPage } from '@/features/personal/accounts/AccountPage'

export default function PersonalAccountRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <AccountPage id={id} />
}
