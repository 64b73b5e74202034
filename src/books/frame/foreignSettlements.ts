/**
 * The exchange difference of paying a supplier in his own currency. His debt stands in the books at the rates it was bought
 * at, and money paid ahead at its own. What a payment costs beyond the debt that it pays off, or a bill beyond the money that
 * had paid for it, is one "fx" entry of its day, tied to it by `batchId`. So no later record changes it.
 */

import type { Expense } from '@/core/expenses/expense'
import { isHome } from '@/core/money/currencies'
import {
  type AccountDocument,
  accountDocuments,
  foreignFace,
  isTiedDifference,
  SupplierPayables,
  type SupplierRecords,
} from '@/core/parties/foreignPayables'
import type { SupplierBooks } from '@/core/parties/openBills'
import { entriesByParty, type PartyEntry } from '@/core/parties/partyEntry'
import { expensesBySupplier, purchasesBySupplier } from '@/core/parties/supplierLedger'
import type { Purchase } from '@/core/purchases/purchase'
import { groupedBy, NO_ROWS } from '@/core/records/lists'
import type { Dated, RecordId } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { batchDelete, batchPut, type Changes, changesIn, listAfter } from '@/store/writes/batch'
import { haveArrived } from './arrival'
import { isInClosedPeriod } from './periodLock'

type AccountChanges = {
  readonly purchases: Changes<Purchase>
  readonly entries: Changes<PartyEntry>
  readonly expenses: Changes<Expense>
}

/** One supplier's, as a batch leaves them. */
type Account = {
  readonly supplierId: RecordId
  readonly records: SupplierRecords
  /** The entries that the documents of the open period have. */
  readonly differences: readonly PartyEntry[]
}

/** While these stay as they are, so does what a supplier is owed. */
const DEBT_FIELDS = [
  'supplierId',
  'partyId',
  'date',
  'currency',
  'rate',
  'amount',
  'amountForeign',
  'goodsTotal',
  'paid',
  'owedForeign',
  'paidForeign',
] as const

/** In a currency of his. */
const foreignPaymentsBySupplier = groupedBy((expense: Expense) =>
  isForeignPayment(expense) ? expense.supplierId : undefined,
)

/** Goods that went back at the price of a foreign bill are among them, and the differences. */
const foreignEntriesBySupplier = groupedBy(({ party, partyId, currency }: PartyEntry) =>
  party === 'supplier' && !isHome(currency) ? partyId : undefined,
)

/** Money paid ahead with a bill, or left over when the bill was corrected. */
const overpaidBillsBySupplier = groupedBy((purchase: Purchase) => {
  const { owed, paid } = foreignFace(purchase)
  return !isHome(purchase.currency) && paid > owed ? purchase.supplierId : undefined
})

/** The suppliers whose accounts may have a difference. */
const paidInCurrency = ({ purchases, entries, expenses }: SupplierBooks) => [
  foreignPaymentsBySupplier(expenses),
  foreignEntriesBySupplier(entries),
  overpaidBillsBySupplier(purchases),
]

export function suppliersPaidInCurrency(books: SupplierBooks): readonly RecordId[] {
  return paidInCurrency(books).flatMap((known) => [...known.keys()])
}

/**
 * Each record meets the debt that the earlier ones leave. So whatever a batch changes on a supplier's account, it settles all
 * his payments again. `others` are settled too, though it changes nothing there.
 */
export function settleForeignPayments(writes: WriteBatch, others: Iterable<RecordId> = NO_ROWS): void {
  const purchases = changesIn(writes, 'purchases')
  const entries = changesIn(writes, 'entries')
  const expenses = changesIn(writes, 'expenses')
  const written = { purchases: rowsIn(purchases), entries: rowsIn(entries), expenses: rowsIn(expenses) }
  const paidSo = [getData(), written].flatMap(paidInCurrency)
  // Most suppliers are never paid in a currency of theirs, and cost a save nothing.
  const isPaidSo = (id: RecordId) => paidSo.some((known) => known.has(id))
  const touched = [...[purchases, entries, expenses].flatMap(suppliersIn), ...others]
  const suppliers = new Set(touched.filter(isPaidSo))
  if (suppliers.size === 0 || !haveArrived('purchases', 'entries', 'expenses')) return

  const changes = { purchases, entries, expenses }
  const accounts = [...suppliers].map((supplierId) => accountOf(supplierId, changes, getData()))
  // Of all suppliers together: a payment that goes to another one takes its entry along.
  const stored = accounts.flatMap(({ differences }) => differences)
  const storedOf = new Map(stored.map((entry) => [entry.batchId, entry]))
  const entriesDue = accounts.flatMap((account) => differencesDue(account, storedOf))
  const due = new Map(entriesDue.map((entry) => [entry.id, entry]))
  for (const { id } of stored) if (!due.has(id)) batchDelete(writes, 'entries', id)
  for (const entry of due.values()) if (!stored.includes(entry)) batchPut(writes, 'entries', entry)
}

/** One supplier's records as they stand once these changes are saved, which settles his payments again. */
export function recordsAfter(
  supplierId: RecordId,
  changes: AccountChanges,
  books: SupplierBooks,
): SupplierRecords {
  const account = accountOf(supplierId, changes, books)
  return { ...account.records, entries: [...account.records.entries, ...differencesDue(account)] }
}

/** For bills and payments that two phones have written unseen by each other. Tells whether a difference was missing. */
export function addUnseenDifferences(
  writes: WriteBatch,
  suppliers: Iterable<RecordId> = suppliersPaidInCurrency(getData()),
): boolean {
  settleForeignPayments(writes, suppliers)
  return changesIn(writes, 'entries').size > 0
}

function rowsIn<Row>(changes: Changes<Row>): readonly Row[] {
  return [...changes.values()].flatMap(({ before, after }) =>
    [before, after].flatMap((row) => row ?? NO_ROWS),
  )
}

function suppliersIn(changes: Changes<Partial<Purchase & PartyEntry & Expense>>): RecordId[] {
  return [...changes.values()].flatMap(({ before, after }) => {
    if (DEBT_FIELDS.every((field) => before?.[field] === after?.[field])) return []
    return [before, after].flatMap((row) => (row?.party === 'supplier' ? row.partyId : row?.supplierId) ?? [])
  })
}

/** What is in the closed period keeps its entry, and what comes later makes up for it. */
function accountOf(supplierId: RecordId, changes: AccountChanges, books: SupplierBooks): Account {
  const isHis = (row: Purchase | Expense) => row.supplierId === supplierId
  const purchases = listAfter(purchasesBySupplier(books.purchases).get(supplierId), changes.purchases)
  const expenses = listAfter(expensesBySupplier(books.expenses).get(supplierId), changes.expenses)
  const entries = listAfter(entriesByParty(books.entries).get(supplierId), changes.entries).filter(
    ({ party, partyId }) => party === 'supplier' && partyId === supplierId,
  )
  const isDifference = (entry: PartyEntry) => isTiedDifference(entry) && isOpen(entry)
  return {
    supplierId,
    records: {
      purchases: purchases.filter(isHis),
      entries: entries.filter((entry) => !isDifference(entry)),
      expenses: expenses.filter(isHis),
    },
    differences: entries.filter(isDifference),
  }
}

function isOpen({ date }: Dated): boolean {
  return !isInClosedPeriod(date)
}

function isForeignPayment({ supplierId, currency, rate, amountForeign }: Expense): boolean {
  return Boolean(supplierId) && !isHome(currency) && isPositive(rate) && isPositive(amountForeign)
}

function differencesDue(
  { supplierId, records }: Account,
  stored?: ReadonlyMap<RecordId | undefined, PartyEntry>,
): PartyEntry[] {
  return settledInTurn(accountDocuments(records)).map(([document, amount]) =>
    differenceEntry(supplierId, document, amount, stored?.get(document.id)),
  )
}

/** The documents that make an exchange difference, each with what it comes to. */
function settledInTurn(documents: readonly AccountDocument[]): (readonly [AccountDocument, MoneyAmount])[] {
  const owedThen = new SupplierPayables()
  return documents.flatMap((document) => {
    const difference = isOpen(document) ? owedThen.differenceOf(document) : 0
    owedThen.add({ ...document, booked: document.booked + difference })
    return difference === 0 ? [] : [[document, difference] as const]
  })
}

/** It keeps its id, and where two phones settle the same payment, they write one entry. */
function differenceEntry(
  partyId: RecordId,
  { id: batchId, currency, date, owed, returnId }: AccountDocument,
  amount: MoneyAmount,
  stored: PartyEntry | undefined,
): PartyEntry {
  if (
    stored?.amount === amount &&
    stored.date === date &&
    stored.partyId === partyId &&
    stored.currency === currency
  )
    return stored
  return {
    id: stored?.id ?? `${batchId}-fx`,
    party: 'supplier',
    partyId,
    kind: 'fx',
    amount,
    currency,
    date,
    note: `فرق صرف على ${returnId ? 'البضاعة الراجعة' : owed < 0 ? 'الدفعة' : 'الدفعة المقدّمة'}`,
    batchId,
    createdAt: isoTime(),
  }
}
