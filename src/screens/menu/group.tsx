/*
 * Opens an option group; without an id, both key and prop are undefined.
 */
import { useLocalSearchParams } from 'expo-router'

import { GroupPage } from '@/features/food/menu/group/GroupPage'

export default function OptionGroupRoute() {
  const { id } = useLocalSearchParams<{ id?: string }>()
  return <GroupPage key={id} id={id} />
}
