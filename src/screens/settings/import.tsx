import { useLocalSearchParams } from 'expo-router'

import { Imports } from '@/features/imports/Imports'

export default function ImportRoute() {
  const { kind } = useLocalSearchParams<{ kind?: string }>()
  return <Imports key={kind} kind={kind} />
}
