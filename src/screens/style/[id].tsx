/*
 * Opens one style, mounted anew when the address names another id.
 */
import { useLocalSearchParams } from 'expo-router'

import { StyleScreen } from '@/features/catalogue/styles/StyleScreen'

export default function StyleRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <StyleScreen key={id} id={id} />
}
