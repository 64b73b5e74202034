/*
 * Opens an existing product for editing, by the id that ends the address.
 */
import { useLocalSearchParams } from 'expo-router'

import { EditProduct } from '@/features/catalogue/editor/ProductEditor'

export default function EditProductRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <EditProduct id={id} />
}
