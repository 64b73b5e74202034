/** The products, customers and suppliers that weigh most. Those that weigh the same keep their first order. */
import type { Expense } from '@/core/expenses/expense'
import { onAccount, supplierBalancesOf } from '@/core/parties/balances'
import { debtorKey } from '@/core/parties/debtorAccounts'
import type { PartyEntry } from '@/core/parties/partyEntry'
import type { Purchase } from '@/core/purchases/purchase'
import { groupBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId } from '@/core/records/record'
import type { DueInvoice } from '@/core/sales/dues'
import { type InvoiceRecord, isLedgerDoc } from '@/core/sales/invoice'
import { unitCostOf } from '@/core/sales/totals'
import { unitsNowIn } from '@/core/stock/recounts'
import type { StockMove } from '@/core/stock/stockMove'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { isInWindow } from '@/core/values/periods'
import { type Quantity, roundQty } from '@/core/values/units'
import { type CostScope, flatReason, GOODS_SCOPE, lineCost, lineRevenues, signOf } from './costCoverage'

/** `key` is the record's id, or the name where there is no record. */
type Ranked = { readonly key: string; readonly name: string }

/**
 * All figures are net of returns, so they can fall below zero. `profit` was earned on `revenue -
 * uncosted`, which is the base to use for a margin.
 */
export type TopProduct = Ranked & {
  readonly qty: Quantity
  readonly revenue: MoneyAmount
  readonly profit: MoneyAmount
  /** The revenue that had no cost, and so is not in `profit`. */
  readonly uncosted: MoneyAmount
}

export type TopCustomer = Ranked & {
  readonly invoices: number
  readonly total: MoneyAmount
  readonly outstanding: MoneyAmount
}

export type TopSupplier = Ranked & {
  readonly bills: number
  readonly total: MoneyAmount
  readonly owed: MoneyAmount
}

/**
 * Without `moves`, quantities are not restated for later changes of unit.
 */
type ProductSources = {
  readonly decimals?: number
  readonly scope?: CostScope
  /** With these, quantities are in the units of today. */
  readonly moves?: Rows<StockMove>
}

const NAMELESS = 'بدون اسم'

/** Every product that was sold, the one that brought most first. */
export function topProducts(
  documents: Rows<InvoiceRecord>,
  { decimals = 3, scope = GOODS_SCOPE, moves }: ProductSources = {},
): TopProduct[] {
  const unitsOn = unitsNowIn(moves)
  // Rows are writable while they are summed. The map keeps the order in which products first
  // appear, which settles ties in the sort.
  const rows = new Map<string, { -readonly [Field in keyof TopProduct]: TopProduct[Field] }>()
  for (const document of (documents ?? NO_ROWS).filter(isLedgerDoc)) {
    const sign = signOf(document)
    const revenues = lineRevenues(document, decimals)
    const isFlat = flatReason(document) !== undefined
    document.items.forEach((line, at) => {
      // An empty product id falls back to the name as well, so lines typed by hand gather under
      // their cleaned name. A line with neither is left out.
      const key = line.productId || cleanText(line.name)
      if (!key) return
      const row = rows.get(key) ?? { key, name: line.name ?? '', qty: 0, revenue: 0, profit: 0, uncosted: 0 }
      const revenue = revenues[at] ?? 0
      // Only the quantity is converted to today's units. The cost below multiplies by the line's
      // own quantity, because its unit cost belongs to the unit it was sold in.
      row.qty += sign * line.qty * unitsOn(document, line)
      row.revenue += sign * revenue
      // The sign applies here too: a returned line without a cost takes back the uncosted revenue
      // it once added. Oil sold for 5,000 without a cost gives `uncosted` 5,000 and `profit` 0.
      if (lineCost(line, scope, isFlat, document.date) === 'missing') row.uncosted += sign * revenue
      else row.profit += sign * (revenue - roundHalfUp(unitCostOf(line) * line.qty))
      rows.set(key, row)
    })
  }
  // Rounded once after summing, so that fractions of many lines do not leave a tail in the total.
  for (const row of rows.values()) row.qty = roundQty(row.qty)
  return [...rows.values()].sort((a, b) => b.revenue - a.revenue)
}

export function topCustomers(documents: Rows<DueInvoice>, limit = 10): TopCustomer[] {
  // An empty key becomes undefined, so documents without a debtor do not form a customer of their
  // own under an empty name.
  const byCustomer = groupBy(documents?.filter(isLedgerDoc), (document) => debtorKey(document) || undefined)
  // The name is taken from the first document of the group, so a customer who was renamed shows
  // the name found there. Returns lower `total` and `outstanding` but add nothing to `invoices`.
  const rows = Array.from(byCustomer, ([key, his]) => ({
    key,
    name: cleanText(his[0]?.customerName) ?? NAMELESS,
    invoices: sumOf(his, ({ type }) => (type === 'return' ? 0 : 1)),
    total: sumOf(his, ({ type, total }) => onAccount(type, total)),
    outstanding: sumOf(his, ({ type, due }) => onAccount(type, due)),
  }))
  // Cut after sorting, so the limit drops the smallest totals.
  return rows.sort((a, b) => b.total - a.total).slice(0, limit)
}

/** `bills` and `total` are of the window; `owed` is of all time. */
export function topSuppliers(
  entries: Rows<PartyEntry>,
  expenses: Rows<Expense>,
  names: ReadonlyMap<RecordId, string>,
  from: IsoDay,
  to: IsoDay,
  limit = 10,
  purchases?: Rows<Purchase>,
): TopSupplier[] {
  // Purchases are brought to the shape of entries so that both count as bills. They count at
  // `goodsTotal`, paid or not, without freight and duties. Amounts of zero or less, such as a
  // prepaid balance, are no bills.
  const billed = [
    ...(entries ?? NO_ROWS).filter(({ party }) => party === 'supplier'),
    ...(purchases ?? NO_ROWS).map(({ supplierId, date, goodsTotal }) => ({
      partyId: supplierId,
      date,
      amount: goodsTotal,
    })),
  ].filter(({ date, amount }) => amount > 0 && isInWindow(date, { from, to }))
  const billsOf = groupBy(billed, ({ partyId }) => partyId)

  // The rows come from the balances, not from the bills, so a supplier without a bill in the
  // window can still appear.
  const rows = Array.from(supplierBalancesOf(entries, expenses, purchases), ([key, owed]) => ({
    key,
    name: names.get(key) ?? NAMELESS,
    bills: billsOf.get(key)?.length ?? 0,
    total: sumOf(billsOf.get(key), ({ amount }) => amount),
    owed,
  }))
  // A supplier drops out only with no bill in the window and a balance of exactly zero; one who
  // was prepaid stays, with `owed` below zero. Equal totals are ranked by what is owed, which puts
  // prepaid suppliers last among them.
  return rows
    .filter(({ bills, owed }) => bills > 0 || owed !== 0)
    .sort((a, b) => b.total - a.total || b.owed - a.owed)
    .slice(0, limit)
}
