/** The categories of expenses that the app proposes, as a business holds them that took them all. */
import type { Category } from '@/core/expenses/category'
import { EXPENSE_CATEGORY_SUGGESTIONS } from '@/core/expenses/categoryGuess'

export function suggestedCategories(): Category[] {
  return EXPENSE_CATEGORY_SUGGESTIONS.map(({ id, name }) => ({ id, name, kind: 'expense' }))
}
