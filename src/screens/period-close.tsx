/*
 * Spreads the optional dates and project of a link onto the period close.
 */
import { useLocalSearchParams } from 'expo-router'

import { PeriodClose } from '@/features/projects/close/PeriodClose'

export default function PeriodCloseRoute() {
  const link = useLocalSearchParams<{ from?: string; to?: string; project?: string }>()
  return <PeriodClose {...link} />
}
