/*
 * Opens `Pick` with the whole address as one `opening` object, typed by `PickOpening`.
 */
import { useLocalSearchParams } from 'expo-router'

import { Pick } from '@/features/money/arrival/Pick'
import type { PickOpening } from '@/features/money/arrival/usePick'

export default function PickRoute() {
  return <Pick opening={useLocalSearchParams<PickOpening>()} />
}
