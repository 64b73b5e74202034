/*
 * Draws one expense as a row titled by its note, or else by its category's name, or else by a
 * general word; an empty note falls through too. The unit's name is left out of the subtitle when
 * there is none.
 */
import { router } from 'expo-router'

import type { Expense } from '@/core/expenses/expense'
import { formatDay } from '@/core/values/days'
import { useRecord } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useSetting } from '@/store/views/settings'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'

/** Money spent on the property, or on one of its units. */
export function ExpenseRow({ expense, unitName }: { expense: Expense; unitName: string | undefined }) {
  const { manageExpenses } = useCapabilities()
  const format = useSetting('dateFormat')
  const category = useRecord('categories', expense.categoryId)
  // The expenses page gets the id to edit. Without manageExpenses the row has no press handler at
  // all.
  const open = () => router.push({ pathname: '/expenses', params: { edit: expense.id } })
  return (
    <PanelRow
      title={expense.note || category?.name || 'مصروف'}
      subtitle={[formatDay(expense.date, format), unitName].filter(Boolean).join(' · ')}
      trailing={<Amount value={expense.amount} />}
      onPress={manageExpenses ? open : undefined}
    />
  )
}
