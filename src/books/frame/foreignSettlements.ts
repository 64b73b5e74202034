/**
 * The exchange difference of paying a supplier in his own currency. His debt stands in the books at the rates
 * it was bought at; what a payment costs beyond that, or saves, is one "fx" entry tied to it by `batchId`.
 */

import type { Books } from '@/core/books'
import type { Expense } from '@/core/expenses/expense'
import { foreignDecimals, HOME_CURRENCY, isHome } from '@/core/money/currencies'
import { SupplierPayables, settleForeign } from '@/core/parties/foreignPayables'
import { entriesByParty, type PartyEntry } from '@/core/parties/partyEntry'
import { expensesBySupplier, purchasesBySupplier } from '@/core/parties/supplierLedger'
import type { Purchase } from '@/core/purchases/purchase'
import { groupedBy, NO_ROWS } from '@/core/records/lists'
import { type Dated, oldestFirst, type RecordId } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'
import { periodLockProblem } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { batchDelete, batchPut, type Changes, changesIn, listAfter } from '@/store/writes/batch'
import { haveArrived } from './arrival'

type ForeignPayment = Expense & Required<Pick<Expense, 'supplierId' | 'currency' | 'rate' | 'amountForeign'>>

type SupplierBooks = Pick<Books, 'purchases' | 'entries' | 'expenses'>

type AccountChanges = {
  readonly purchases: Changes<Purchase>
  readonly entries: Changes<PartyEntry>
  readonly expenses: Changes<Expense>
}

/** One supplier's payments with the entries that they have, and all else that stands on his account. */
type Account = SupplierBooks & {
  readonly payments: readonly ForeignPayment[]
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
export const foreignPaymentsBySupplier = groupedBy((expense: Expense) =>
  isForeignPayment(expense) ? expense.supplierId : undefined,
)

const differencesBySupplier = groupedBy(({ kind, batchId, party, partyId }: PartyEntry) =>
  kind === 'fx' && batchId && party === 'supplier' ? partyId : undefined,
)

/**
 * Each payment meets the debt that the others leave. So whatever a batch changes on a supplier's account, it settles all
 * his payments again. `others` are settled too, though it changes nothing there.
 */
export function settleForeignPayments(writes: WriteBatch, others: Iterable<RecordId> = NO_ROWS): void {
  const purchases = changesIn(writes, 'purchases')
  const entries = changesIn(writes, 'entries')
  const expenses = changesIn(writes, 'expenses')
  const changed = [...expenses.values()].flatMap(({ before, after }) =>
    [before, after].flatMap((row) => row ?? NO_ROWS),
  )
  const paidNow = new Set(changed.filter(isForeignPayment).map(({ supplierId }) => supplierId))
  const stands = [foreignPaymentsBySupplier(getData().expenses), differencesBySupplier(getData().entries)]
  // Most suppliers are never paid in a currency of theirs, and cost a save nothing.
  const isPaidSo = (id: RecordId) => paidNow.has(id) || stands.some((known) => known.has(id))
  const touched = [...[purchases, entries, expenses].flatMap(suppliersIn), ...others]
  const suppliers = new Set(touched.filter(isPaidSo))
  if (suppliers.size === 0 || !haveArrived('purchases', 'entries', 'expenses')) return

  const changes = { purchases, entries, expenses }
  const accounts = [...suppliers].map((supplierId) => accountOf(supplierId, changes))
  // Of all suppliers together: a payment that goes to another one takes its entry along.
  const stored = accounts.flatMap(({ differences }) => differences)
  const storedOf = new Map(stored.map((entry) => [entry.batchId, entry]))
  const settled = accounts.flatMap((account) => [...settledInTurn(account)])
  const due = new Map(
    settled
      .filter(([, amount]) => amount !== 0)
      .map(([payment, amount]) => differenceEntry(payment, amount, storedOf.get(payment.id)))
      .map((entry) => [entry.id, entry]),
  )
  for (const { id } of stored) if (!due.has(id)) batchDelete(writes, 'entries', id)
  for (const entry of due.values()) if (!stored.includes(entry)) batchPut(writes, 'entries', entry)
}

/** For bills and payments that two phones have written unseen by each other. Tells whether a difference was missing. */
export function addUnseenDifferences(
  writes: WriteBatch,
  suppliers: Iterable<RecordId> = foreignPaymentsBySupplier(getData().expenses).keys(),
): boolean {
  settleForeignPayments(writes, suppliers)
  return changesIn(writes, 'entries').size > 0
}

function suppliersIn(changes: Changes<Partial<Purchase & PartyEntry & Expense>>): RecordId[] {
  return [...changes.values()].flatMap(({ before, after }) => {
    if (DEBT_FIELDS.every((field) => before?.[field] === after?.[field])) return []
    return [before, after].flatMap((row) => (row?.party === 'supplier' ? row.partyId : row?.supplierId) ?? [])
  })
}

/** As the batch leaves it. A payment in the closed period keeps its entry, and the later ones make up for it. */
function accountOf(supplierId: RecordId, changes: AccountChanges): Account {
  const books = getData()
  const isHis = (row: Purchase | Expense) => row.supplierId === supplierId
  const isOpen = ({ date }: Dated) => !periodLockProblem(date, books.settings?.booksClosedThrough)
  const isSettled = (expense: Expense): expense is ForeignPayment =>
    isForeignPayment(expense) && isOpen(expense)
  const isDifference = (entry: PartyEntry) =>
    entry.kind === 'fx' && entry.batchId !== undefined && isOpen(entry)
  const purchases = listAfter(purchasesBySupplier(books.purchases).get(supplierId), changes.purchases)
  const expenses = listAfter(expensesBySupplier(books.expenses).get(supplierId), changes.expenses).filter(
    isHis,
  )
  const entries = listAfter(entriesByParty(books.entries).get(supplierId), changes.entries).filter(
    ({ party, partyId }) => party === 'supplier' && partyId === supplierId,
  )
  return {
    payments: expenses.filter(isSettled).sort(oldestFirst),
    differences: entries.filter(isDifference),
    purchases: purchases.filter(isHis),
    entries: entries.filter((entry) => !isDifference(entry)),
    expenses: expenses.filter((expense) => !isSettled(expense)),
  }
}

function isForeignPayment(expense: Expense): expense is ForeignPayment {
  const { supplierId, currency, rate, amountForeign } = expense
  return Boolean(supplierId) && !isHome(currency) && isPositive(rate) && isPositive(amountForeign)
}

/** The differences of a supplier's payments, the oldest first, each against the debt that the earlier ones left. */
function settledInTurn(account: Account): Map<ForeignPayment, MoneyAmount> {
  const settled = new Map<ForeignPayment, MoneyAmount>()
  const owedThen = new SupplierPayables()
  const owedInAll = new SupplierPayables()
  const documents = documentsOf(account)
  for (const { add } of documents) add(owedInAll)
  let earlier = 0
  for (const payment of account.payments) {
    for (; isBefore(documents[earlier], payment); earlier++) documents[earlier]?.add(owedThen)
    const difference = differenceOf(payment, owedThen, owedInAll)
    settled.set(payment, difference)
    // Together with its entry, a payment lowers the debt by what that stood at.
    const relieved = { ...payment, amount: payment.amount - difference }
    for (const owed of [owedThen, owedInAll]) owed.addExpense(relieved)
  }
  return settled
}

type AccountDocument = { readonly row: Dated; readonly add: (owed: SupplierPayables) => void }

/** All but the payments that are settled, the oldest first. */
function documentsOf({ purchases = NO_ROWS, entries = NO_ROWS, expenses = NO_ROWS }: Account) {
  const documents: AccountDocument[] = [
    ...purchases.map((row) => ({ row, add: (owed: SupplierPayables) => owed.addPurchase(row) })),
    ...entries.map((row) => ({ row, add: (owed: SupplierPayables) => owed.addEntry(row) })),
    ...expenses.map((row) => ({ row, add: (owed: SupplierPayables) => owed.addExpense(row) })),
  ]
  return documents.sort((a, b) => oldestFirst(a.row, b.row))
}

const isBefore = (document: AccountDocument | undefined, payment: ForeignPayment) =>
  document !== undefined && oldestFirst(document.row, payment) < 0

/**
 * Against the debt as it stood when it was paid. What was bought at another rate after that leaves its difference alone, or
 * each new purchase would change the profit of the months before. Only money paid ahead meets later purchases.
 */
function differenceOf(
  { amountForeign, rate, currency }: ForeignPayment,
  owedThen: SupplierPayables,
  owedInAll: SupplierPayables,
): MoneyAmount {
  const payableIn = (owed: SupplierPayables) => owed.open().find((payable) => payable.currency === currency)
  const then = payableIn(owedThen)
  const payable = then && then.owed >= amountForeign ? then : payableIn(owedInAll)
  return settleForeign(payable, amountForeign, rate, foreignDecimals(HOME_CURRENCY)).fx
}

/** It keeps its id, and where two phones settle the same payment, they write one entry. */
function differenceEntry(payment: ForeignPayment, amount: MoneyAmount, stored?: PartyEntry): PartyEntry {
  const { id: batchId, supplierId: partyId, currency, date } = payment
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
    note: 'فرق صرف على الدفعة',
    batchId,
    createdAt: isoTime(),
  }
}
