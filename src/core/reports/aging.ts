/** How old the debts are: those of customers, and those to suppliers. */
import type { Expense } from '@/core/expenses/expense'
import { supplierBalancesOf } from '@/core/parties/balances'
import { type AgingBuckets, ageDebts } from '@/core/parties/debtors'
import type { PartyEntry } from '@/core/parties/partyEntry'
import type { Purchase } from '@/core/purchases/purchase'
import { groupBy, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { DerivedInvoice } from '@/core/sales/paymentState'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'

/** Before any bill. */
const FIRST_DAY: IsoDay = '0000-01-01'

type SupplierMove = { readonly partyId?: RecordId; readonly date: IsoDay; readonly amount: MoneyAmount }

export function agingFor(
  documents: Rows<DerivedInvoice>,
  asOf?: IsoDay,
  entries?: Rows<PartyEntry>,
): AgingBuckets {
  return ageDebts(documents, entries, asOf)
}

function supplierMoves(
  entries: Rows<PartyEntry>,
  expenses: Rows<Expense>,
  purchases: Rows<Purchase>,
): SupplierMove[] {
  return [
    ...(entries ?? NO_ROWS)
      .filter(({ party }) => party === 'supplier')
      // By an exchange difference a payment covers less of the bills than it cost. It is no new debt, so it is covered first.
      .map(({ partyId, kind, date, amount }) => ({
        partyId,
        date: kind === 'fx' ? FIRST_DAY : date,
        amount,
      })),
    ...(expenses ?? NO_ROWS).map(({ supplierId, date, amount }) => ({
      partyId: supplierId,
      date,
      amount: -amount,
    })),
    ...(purchases ?? NO_ROWS).flatMap(({ supplierId, date, goodsTotal, paid }) => [
      { partyId: supplierId, date, amount: goodsTotal },
      { partyId: supplierId, date, amount: -paid },
    ]),
  ]
}

/** A supplier's account ages just as a customer's does: what was paid covers the oldest bills. */
function ageMoves(moves: readonly SupplierMove[], asOf: IsoDay | undefined): AgingBuckets {
  const asEntries = moves.flatMap(({ partyId, date, amount }) =>
    partyId ? { party: 'customer' as const, partyId, date, amount } : [],
  )
  return ageDebts(NO_ROWS, asEntries, asOf)
}

export function agePayables(
  entries: Rows<PartyEntry>,
  expenses: Rows<Expense>,
  purchases?: Rows<Purchase>,
  asOf?: IsoDay,
): AgingBuckets {
  return ageMoves(supplierMoves(entries, expenses, purchases), asOf)
}

export function payablesAgingFor(
  supplierId: RecordId,
  entries: Rows<PartyEntry>,
  expenses: Rows<Expense>,
  purchases?: Rows<Purchase>,
  asOf?: IsoDay,
): AgingBuckets {
  const his = supplierMoves(entries, expenses, purchases).filter(({ partyId }) => partyId === supplierId)
  return ageMoves(his, asOf)
}

export function payablesAgingBySupplier(
  entries: Rows<PartyEntry>,
  expenses: Rows<Expense>,
  purchases: Rows<Purchase>,
  asOf: IsoDay,
): ReadonlyMap<RecordId, AgingBuckets> {
  const movesOf = groupBy(supplierMoves(entries, expenses, purchases), ({ partyId }) => partyId || undefined)
  return new Map(Array.from(movesOf, ([id, his]) => [id, ageMoves(his, asOf)]))
}

/** What one supplier was paid ahead does not lower the debt to another. */
export function payableTotals(
  entries: Rows<PartyEntry>,
  expenses: Rows<Expense>,
  purchases?: Rows<Purchase>,
): { owed: MoneyAmount; prepaid: MoneyAmount } {
  const balances = [...supplierBalancesOf(entries, expenses, purchases).values()]
  return {
    owed: sumOf(balances, (balance) => Math.max(0, balance)),
    prepaid: sumOf(balances, (balance) => Math.max(0, -balance)),
  }
}

export function totalPayable(
  entries: Rows<PartyEntry>,
  expenses: Rows<Expense>,
  purchases?: Rows<Purchase>,
): MoneyAmount {
  return payableTotals(entries, expenses, purchases).owed
}
