/*
 * Passes the optional `rail` of the address on to `Arrived`.
 */
import { useLocalSearchParams } from 'expo-router'

import { Arrived } from '@/features/money/arrival/Arrived'

export default function SettleRoute() {
  const { rail } = useLocalSearchParams<{ rail?: string }>()
  return <Arrived rail={rail} />
}
