import { OwnExpenses } from '@/features/expenses/own/OwnExpenses'
import { useActingRole, useCapabilities } from '@/store/team/capabilities'
import { StatePage } from '@/ui/page/StatePage'
import { ExpenseBook } from './ExpenseBook'

/** What other pages ask of this one. */
export type ExpensesAddress = {
  readonly category?: string
  readonly supplierId?: string
  readonly edit?: string
  /** A recurring expense, and the day of its run that is to be recorded. */
  readonly record?: string
  readonly run?: string
  /** "1" for a new expense, which may be filed to a project or a property. */
  readonly new?: string
  readonly project?: string
  readonly property?: string
}

/** Whoever manages the expenses sees the whole book. Others see what they paid themselves, whatever a link asks for. */
export function Expenses(address: ExpensesAddress) {
  const { roleKnown } = useActingRole()
  const { manageExpenses } = useCapabilities()
  if (!roleKnown) return <StatePage title="المصروفات" />
  if (manageExpenses) return <ExpenseBook {...address} />
  return <OwnExpenses projectId={address.project} propertyId={address.property} />
}
