/*
 * Opens one product's page, keyed by id so that no component state passes between products.
 */
import { useLocalSearchParams } from 'expo-router'

import { ProductFileScreen } from '@/features/catalogue/file/ProductFileScreen'

export default function ProductRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <ProductFileScreen key={id} id={id} />
}
