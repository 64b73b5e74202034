/*
 * Opens one supplier, splitting the address into the id and an `opening` with the rest.
 */
import { useLocalSearchParams } from 'expo-router'

import type { SupplierOpening } from '@/features/parties/supplier/SupplierPage'
import { SupplierScreen } from '@/features/parties/supplier/SupplierScreen'

type Address = SupplierOpening & { id: string }

export default function SupplierRoute() {
  const { id, ...opening } = useLocalSearchParams<Address>()
  // Another opening for the same supplier reaches the mounted screen as a new prop.
  return <SupplierScreen key={id} id={id} opening={opening} />
}
