/*
 * Opens one dish, mounted anew when the id changes.
 */
import { useLocalSearchParams } from 'expo-router'

import { DishPage } from '@/features/food/menu/dish/DishPage'

export default function DishRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <DishPage key={id} id={id} />
}
