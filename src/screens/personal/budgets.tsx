/*
 * Draws the personal budgets, whatever parameters the address may carry.
 */
import { BudgetsScreen } from '@/features/personal/budgets/BudgetsScreen'

export default function PersonalBudgetsRoute() {
  return <BudgetsScreen />
}
