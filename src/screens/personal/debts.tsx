/*
 * Draws the personal debts; the address gives them no parameters.
 */
import { DebtsScreen } from '@/features/personal/debts/DebtsScreen'

export default function PersonalDebtsRoute() {
  return <DebtsScreen />
}
