/*
 * Opens the editor of one sales route, mounted anew for another id.
 */
import { useLocalSearchParams } from 'expo-router'

import { RouteEditor } from '@/features/wholesale/routes/RouteEditor'

export default function SalesRouteRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <RouteEditor key={id} id={id} />
}
