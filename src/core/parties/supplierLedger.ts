/** A supplier's account as one list of entries, so that it reads like any other in a statement. */
import type { Expense } from '@/core/expenses/expense'
import { currencyInfo } from '@/core/money/currencies'
import type { Purchase } from '@/core/purchases/purchase'
import { recordLinks } from '@/core/records/links'
import { byId, groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { type Dated, newestFirst, type RecordId, withoutAbsent } from '@/core/records/record'
import { numberInSeries } from '@/core/sales/documentNumbers'
import { unsignedZero } from '@/core/values/numbers'
import type { AccountEntry } from './accountMovements'
import type { SupplierRecord } from './parties'
import { entriesByParty, type PartyEntry } from './partyEntry'

export const expensesBySupplier = groupedBy(({ supplierId }: Expense) => supplierId || undefined)
export const purchasesBySupplier = groupedBy(({ supplierId }: Purchase) => supplierId || undefined)

/** The currency in which he bills: the one that was chosen for him, or else that of his last bill. */
export function billingCurrency(
  { id, currency }: Pick<SupplierRecord, 'id' | 'currency'>,
  { purchases, entries }: { readonly purchases?: Rows<Purchase>; readonly entries?: Rows<PartyEntry> },
): string {
  // Goods that went back to him are a bill below zero.
  const isBill = ({ party, kind, amount }: PartyEntry) =>
    party === 'supplier' && kind === 'bill' && amount > 0
  const bills = [
    ...(purchasesBySupplier(purchases).get(id) ?? NO_ROWS),
    ...(entriesByParty(entries).get(id) ?? NO_ROWS).filter(isBill),
  ]
  return currencyInfo(currency || bills.sort(newestFirst)[0]?.currency).code
}

/**
 * His own entries, then the payments to him, then his purchase bills, each with what was paid on it. An exchange difference comes
 * last and at the time of the record that made it: a statement tells the two one after the other.
 */
export function supplierLedgerRows(
  supplierId: RecordId,
  entries: Rows<PartyEntry>,
  expenses: Rows<Expense>,
  purchases?: Rows<Purchase>,
): AccountEntry[] {
  const isHis = (record: { readonly supplierId?: RecordId }) => record.supplierId === supplierId
  const own = (entries ?? NO_ROWS).filter(
    ({ party, partyId }) => party === 'supplier' && partyId === supplierId,
  )
  const payments = (expenses ?? NO_ROWS).filter(isHis)
  const bills = (purchases ?? NO_ROWS).filter(isHis)
  const records = byId<Dated>([...own, ...payments, ...bills])
  const madeBy = ({ kind, batchId = '' }: PartyEntry) => (kind === 'fx' ? records.get(batchId) : undefined)
  return [
    ...own.filter((entry) => !madeBy(entry)),
    ...payments.map((expense) => expenseRow(supplierId, expense)),
    ...bills.flatMap((purchase) => purchaseRows(supplierId, purchase)),
    ...own.flatMap((entry) => {
      const record = madeBy(entry)
      return record ? withoutAbsent({ ...entry, createdAt: record.createdAt }) : NO_ROWS
    }),
  ]
}

function expenseRow(partyId: RecordId, expense: Expense): AccountEntry {
  const { id, amount, date, note, method, bankAccountId, currency, rate, amountForeign, createdAt } = expense
  return withoutAbsent({
    id: `x-${id}`,
    party: 'supplier',
    partyId,
    kind: 'credit',
    amount: unsignedZero(-amount),
    date,
    note,
    method,
    bankAccountId,
    currency,
    rate,
    amountForeign,
    createdAt,
    href: recordLinks.expenseVoucher(id),
  })
}

export function purchaseTitle({ serial, series }: Pick<Purchase, 'serial' | 'series'>): string {
  return serial ? `فاتورة شراء ${numberInSeries(serial, series)}` : 'فاتورة شراء'
}

function purchaseRows(partyId: RecordId, purchase: Purchase): AccountEntry[] {
  const { id, serial, series, goodsTotal, paid, date, method, bankAccountId, currency, rate, createdAt } =
    purchase
  const href = recordLinks.purchase(id)
  const shared = { party: 'supplier', partyId, date, currency, rate, createdAt, href } as const
  const rows: AccountEntry[] = [
    {
      ...shared,
      id: `p-${id}`,
      kind: 'bill',
      amount: goodsTotal,
      note: purchaseTitle(purchase),
      numbers: { ours: serial ? numberInSeries(serial, series) : undefined, his: purchase.supplierRef },
      amountForeign: purchase.owedForeign,
    },
  ]
  if (paid > 0) {
    const isPaidAlike = !purchase.paidLater?.some(
      (later) => later.method && (later.method !== method || later.bankAccountId !== bankAccountId),
    )
    rows.push({
      ...shared,
      id: `pp-${id}`,
      kind: 'credit',
      amount: -paid,
      note: 'مدفوع مع الوارد',
      ...(isPaidAlike && { method, bankAccountId }),
      amountForeign: purchase.paidForeign,
    })
  }
  return rows
}
