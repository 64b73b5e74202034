/*
 * Opens a rep's day, passing the optional `rep` of the address as `asked`.
 */
import { useLocalSearchParams } from 'expo-router'

import { RepDayScreen } from '@/features/wholesale/day/RepDayScreen'

export default function RepDayRoute() {
  const { rep } = useLocalSearchParams<{ rep?: string }>()
  return <RepDayScreen asked={rep} />
}
