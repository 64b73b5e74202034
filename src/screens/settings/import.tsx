/*
 * Opens the imports, mounted anew for another `kind`; only `move=1` sets `isMove`.
 */
import { useLocalSearchParams } from 'expo-router'

import { Imports } from '@/features/imports/Imports'

export default function ImportRoute() {
  const { kind, move } = useLocalSearchParams<{ kind?: string; move?: string }>()
  return <Imports key={kind} kind={kind} isMove={move === '1'} />
}
