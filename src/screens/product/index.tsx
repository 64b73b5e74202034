/*
 * Opens the product editor for a new product, with spaces around a given barcode cut off.
 */
import { useLocalSearchParams } from 'expo-router'

import { ProductEditor } from '@/features/catalogue/editor/ProductEditor'

export default function NewProductRoute() {
  const { barcode } = useLocalSearchParams<{ barcode?: string }>()
  return <ProductEditor barcode={barcode?.trim()} />
}
