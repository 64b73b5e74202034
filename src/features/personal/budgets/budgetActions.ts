/** What a row can do with its budget. */
import { router } from 'expo-router'

import { deletePfBudget } from '@/books/personal/budgets'
import type { PersonalBudget } from '@/core/personal/budgets'
import type { IsoMonth } from '@/core/values/days'
import { askBeforeBudgetDelete } from '@/features/personal/rowActions/askBeforeBudgetDelete'
import { deleteAction, editAction } from '@/ui/rows/rowActions'
import type { RowRecord } from '@/ui/rows/rowRecord'

/**
 * `budget` is required here, so a caller without one has to skip budgetActions, as BudgetRow does.
 */
type BudgetSubject = {
  /** The one that holds in the month. */
  readonly budget: PersonalBudget
  /** Absent where the category is gone. */
  readonly name: string | undefined
  /**
   * The month being looked at. It filters the opened records, since the budget's own `month` may
   * be absent.
   */
  readonly month: IsoMonth
  readonly onEdit: () => void
}

/**
 * Edit and deletion are each built once and placed twice, in the menu and on a side of the row, so
 * both places behave alike. Deletion goes through a question first and removes the budget by its
 * own id.
 */
export function budgetActions({ budget, name, month, onEdit }: BudgetSubject): RowRecord {
  const { id, categoryId } = budget
  const edit = editAction(onEdit, 'تعديل الميزانية')
  const deletion = deleteAction(
    () => askBeforeBudgetDelete(name, () => deletePfBudget(id)),
    budget.month ? 'احذف ميزانية هذا الشهر' : 'احذف الميزانية',
  )
  return {
    title: name,
    menu: [
      edit,
      {
        key: 'records',
        label: 'حركات هذا التصنيف',
        icon: 'clipboard-list',
        onPress: () =>
          router.push({ pathname: '/personal/records', params: { category: categoryId, month } }),
      },
      deletion,
    ],
    leading: [edit],
    trailing: [deletion],
  }
}
