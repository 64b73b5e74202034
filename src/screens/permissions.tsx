/*
 * Opens the permissions, passing on the `uid` of the address if it has one.
 */
import { useLocalSearchParams } from 'expo-router'

import { Permissions } from '@/features/team/permissions/Permissions'

export default function PermissionsRoute() {
  const { uid } = useLocalSearchParams<{ uid?: string }>()
  return <Permissions uid={uid} />
}
