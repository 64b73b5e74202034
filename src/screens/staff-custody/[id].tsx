/*
 * Opens one staff custody by id; another `act` alone does not mount it anew.
 */
import { useLocalSearchParams } from 'expo-router'

import { CustodyPage } from '@/features/projects/custody/CustodyPage'

export default function CustodyRoute() {
  const { id, act } = useLocalSearchParams<{ id: string; act?: string }>()
  return <CustodyPage key={id} id={id} act={act} />
}
