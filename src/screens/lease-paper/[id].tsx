/*
 * Opens the lease paper whose id is the last part of the address.
 */
import { useLocalSearchParams } from 'expo-router'

import { LeasePaperScreen } from '@/features/rentals/paper/LeasePaperScreen'

export default function LeasePaperRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <LeasePaperScreen id={id} />
}
