/*
 * Starts a new stamp or signature; a missing or unknown `kind` falls back to a stamp.
 */
import { useLocalSearchParams } from 'expo-router'

import { NewStamp } from '@/features/settings/stamps/NewStamp'

export default function NewStampRoute() {
  const { kind } = useLocalSearchParams<{ kind?: string }>()
  return <NewStamp kind={kind === 'signature' ? 'signature' : 'stamp'} />
}
