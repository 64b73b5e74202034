/** Which expenses the book lists under its filters. */
import type { Expense } from '@/core/expenses/expense'
import { perRecord } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { searchKey } from '@/core/values/arabicText'

export type ExpenseFilters = {
  readonly text: string
  /** The empty text for all, here and below. */
  readonly categoryId: RecordId
  readonly supplierId: RecordId
}

export const NO_FILTERS: ExpenseFilters = { text: '', categoryId: '', supplierId: '' }

type Named = { readonly id: RecordId; readonly name: string }

export function isFiltering({ text, categoryId, supplierId }: ExpenseFilters): boolean {
  return Boolean(text.trim() || categoryId || supplierId)
}

/** What an expense itself says: there may be thousands, and only a change of one works it out again. */
export const wordsOf = perRecord(({ note = '', lines = [] }: Expense) =>
  searchKey([note, ...lines.map(({ name }) => name)].join(' ')),
)

/** Paid on his account, or outside it. */
export function supplierOf({ supplierId, paidToSupplierId }: Expense): RecordId | undefined {
  return supplierId ?? paidToSupplierId
}

/** A name of its category or of its supplier finds an expense too. */
export function filterExpenses(
  expenses: readonly Expense[],
  { text, categoryId, supplierId }: ExpenseFilters,
  named: readonly Named[],
): readonly Expense[] {
  const key = searchKey(text)
  const found = new Set(key && named.flatMap(({ id, name }) => (searchKey(name).includes(key) ? id : [])))
  return expenses.filter((expense) => {
    const supplier = supplierOf(expense)
    if (categoryId && expense.categoryId !== categoryId) return false
    if (supplierId && supplier !== supplierId) return false
    return (
      !key ||
      wordsOf(expense).includes(key) ||
      found.has(expense.categoryId ?? '') ||
      found.has(supplier ?? '')
    )
  })
}
