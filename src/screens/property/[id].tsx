/*
 * Opens one rental property by the id that ends its address.
 */
import { useLocalSearchParams } from 'expo-router'

import { PropertyScreen } from '@/features/rentals/property/PropertyScreen'

export default function PropertyRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <PropertyScreen id={id} />
}
