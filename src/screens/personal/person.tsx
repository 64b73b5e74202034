/*
 * Opens a person's page, renaming `key` because React keeps that prop for itself.
 */
import { useLocalSearchParams } from 'expo-router'

import { PersonPage } from '@/features/personal/debts/PersonPage'

export default function PersonalPersonRoute() {
  const { key } = useLocalSearchParams<{ key: string }>()
  return <PersonPage personKey={key} />
}
