/*
 * Opens the personal goal form, with an undefined id when the address has none.
 */
import { useLocalSearchParams } from 'expo-router'

import { GoalFormScreen } from '@/features/personal/goals/GoalFormScreen'

export default function PersonalGoalFormRoute() {
  const { id } = useLocalSearchParams<{ id?: string }>()
  return <GoalFormScreen id={id} />
}
