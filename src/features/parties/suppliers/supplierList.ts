/** The suppliers and what each is owed, as one list: the largest debt stands first, money paid ahead last. */
import type { SupplierRecord } from '@/core/parties/parties'
import { byName } from '@/core/records/names'
import type { RecordId } from '@/core/records/record'
import { allMatches, partyMatches } from '@/core/sales/search'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'

export type SupplierListItem = {
  readonly supplier: SupplierRecord
  /** Above zero the business owes him. */
  readonly balance: MoneyAmount
}

export function supplierItems(
  suppliers: readonly SupplierRecord[],
  balances: ReadonlyMap<RecordId, MoneyAmount>,
): readonly SupplierListItem[] {
  return byName(suppliers)
    .map((supplier) => ({ supplier, balance: balances.get(supplier.id) ?? 0 }))
    .sort((a, b) => b.balance - a.balance)
}

/** An empty text leaves nobody out. */
export function searchSupplierItems(
  items: readonly SupplierListItem[],
  text: string,
): readonly SupplierListItem[] {
  const typed = text.trim()
  const matches = ({ supplier }: SupplierListItem) => partyMatches(supplier, typed)
  return typed ? allMatches(items, typed, matches, ({ supplier }) => supplier) : items
}

/** What one supplier was paid ahead does not lower the debt to another. */
export function totalOwed(items: readonly SupplierListItem[]): MoneyAmount {
  return sumOf(items, ({ balance }) => Math.max(0, balance))
}
