/*
 * Draws the personal goals, passing no props to the screen.
 */
import { GoalsScreen } from '@/features/personal/goals/GoalsScreen'

export default function PersonalGoalsRoute() {
  return <GoalsScreen />
}
