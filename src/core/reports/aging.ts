/** How old the debts are: those of customers, and those to suppliers. */
import type { Expense } from '@/core/expenses/expense'
import { supplierBalancesOf } from '@/core/parties/balances'
import { type AgingBuckets, ageDebts } from '@/core/parties/debtors'
import { openDebtsOf, type SupplierBooks } from '@/core/parties/openBills'
import type { PartyEntry } from '@/core/parties/partyEntry'
import type { Purchase } from '@/core/purchases/purchase'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { DerivedInvoice } from '@/core/sales/paymentState'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'

/**
 * Customers' debts are aged from both their invoices and their account entries. The last two
 * arguments change places on the way to ageDebts.
 */
export function agingFor(
  documents: Rows<DerivedInvoice>,
  asOf?: IsoDay,
  entries?: Rows<PartyEntry>,
): AgingBuckets {
  return ageDebts(documents, entries, asOf)
}

/** By the days of what is still open with each of them. What he was paid ahead in one currency covers his oldest in another. */
function ageAccounts(
  supplierIds: Iterable<RecordId>,
  books: SupplierBooks,
  asOf: IsoDay | undefined,
): AgingBuckets {
  // Supplier debts are given the shape of customer entries so that they can go through the same
  // ageDebts as agingFor. The two fields come after the spread, so they replace any that the debt
  // already has.
  const debts = [...supplierIds].flatMap((partyId) =>
    openDebtsOf(partyId, books).map((debt) => ({ ...debt, party: 'customer' as const, partyId })),
  )
  // There are no sales documents on this side; the debts take the place of the entries.
  return ageDebts(NO_ROWS, debts, asOf)
}

export function agePayables(
  entries: Rows<PartyEntry>,
  expenses: Rows<Expense>,
  purchases?: Rows<Purchase>,
  asOf?: IsoDay,
): AgingBuckets {
  // An iterator of keys can be walked only once, which is enough because ageAccounts spreads it
  // into an array first.
  const supplierIds = supplierBalancesOf(entries, expenses, purchases).keys()
  return ageAccounts(supplierIds, { entries, expenses, purchases }, asOf)
}

export function payablesAgingFor(
  supplierId: RecordId,
  entries: Rows<PartyEntry>,
  expenses: Rows<Expense>,
  purchases?: Rows<Purchase>,
  asOf?: IsoDay,
): AgingBuckets {
  return ageAccounts([supplierId], { entries, expenses, purchases }, asOf)
}

/**
 * Each supplier with a balance row gets buckets of his own, even if nothing is open with him.
 */
export function payablesAgingBySupplier(
  entries: Rows<PartyEntry>,
  expenses: Rows<Expense>,
  purchases: Rows<Purchase>,
  asOf: IsoDay,
): ReadonlyMap<RecordId, AgingBuckets> {
  const supplierIds = supplierBalancesOf(entries, expenses, purchases).keys()
  return new Map(
    Array.from(supplierIds, (id) => [id, ageAccounts([id], { entries, expenses, purchases }, asOf)]),
  )
}

/** What one supplier was paid ahead does not lower the debt to another. */
export function payableTotals(
  entries: Rows<PartyEntry>,
  expenses: Rows<Expense>,
  purchases?: Rows<Purchase>,
): { owed: MoneyAmount; prepaid: MoneyAmount } {
  // A positive balance is owed to the supplier, a negative one was paid ahead. Balances of 500 and
  // -200 give 500 owed and 200 prepaid, not 300 owed.
  const balances = [...supplierBalancesOf(entries, expenses, purchases).values()]
  return {
    owed: sumOf(balances, (balance) => Math.max(0, balance)),
    prepaid: sumOf(balances, (balance) => Math.max(0, -balance)),
  }
}

/**
 * Prepaid money is not taken off this total; a caller who needs it as well should use
 * payableTotals.
 */
export function totalPayable(
  entries: Rows<PartyEntry>,
  expenses: Rows<Expense>,
  purchases?: Rows<Purchase>,
): MoneyAmount {
  return payableTotals(entries, expenses, purchases).owed
}
