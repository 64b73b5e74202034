/*
 * Passes the `kind` in the address, or undefined without one, to `Documents`.
 */
import { useLocalSearchParams } from 'expo-router'

import { Documents } from '@/features/sales/documents/Documents'

export default function DocumentsRoute() {
  const { kind } = useLocalSearchParams<{ kind?: string }>()
  return <Documents kind={kind} />
}
