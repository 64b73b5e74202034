/*
 * Opens one subcontract claim by the id that ends its address.
 */
import { useLocalSearchParams } from 'expo-router'

import { SubClaimPage } from '@/features/projects/subcontracts/SubClaimPage'

export default function SubClaimRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <SubClaimPage id={id} />
}
