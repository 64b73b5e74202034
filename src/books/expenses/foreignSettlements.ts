/**
 * The exchange difference of paying a supplier in his own currency. His debt stands in the books at the rates
 * it was bought at; what a payment costs beyond that, or saves, is one "fx" entry tied to it by `batchId`.
 */

import type { Books } from '@/core/books'
import type { Expense } from '@/core/expenses/expense'
import { foreignDecimals, HOME_CURRENCY, isHome } from '@/core/money/currencies'
import { foreignPayables, settleForeign } from '@/core/parties/foreignPayables'
import type { PartyEntry } from '@/core/parties/partyEntry'
import type { Purchase } from '@/core/purchases/purchase'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { newId, oldestFirst, type RecordId } from '@/core/records/record'
import { exchangeDifferencesOf } from '@/core/trash/companions'
import { isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'
import { periodLockProblem } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'

type ForeignPayment = Expense & Required<Pick<Expense, 'supplierId' | 'currency' | 'rate' | 'amountForeign'>>

type SupplierBooks = Pick<Books, 'purchases' | 'entries' | 'expenses'>

function isForeignPayment(expense: Expense): expense is ForeignPayment {
  const { supplierId, currency, rate, amountForeign } = expense
  return Boolean(supplierId) && !isHome(currency) && isPositive(rate) && isPositive(amountForeign)
}

/** Gives an expense the entry that it has against these books, or none. The entry keeps its id. */
export function settleForeignPayment(
  writes: WriteBatch,
  expense: Expense,
  books: SupplierBooks,
): PartyEntry | undefined {
  const oldEntries = exchangeDifferencesOf(books, expense.id)
  const [old] = oldEntries
  const entry = isForeignPayment(expense) ? differenceEntry(expense, books, old?.id) : undefined

  for (const { id } of oldEntries) {
    if (id !== entry?.id) batchDelete(writes, 'entries', id)
  }
  if (!entry) return undefined
  // Every purchase settles all of its supplier's payments again, and most of them come out as they were.
  if (old && isSameDifference(old, entry)) return old
  batchPut(writes, 'entries', entry)
  return entry
}

function differenceEntry(
  payment: ForeignPayment,
  books: SupplierBooks,
  id = newId(),
): PartyEntry | undefined {
  const amount = differenceOf(payment, books)
  if (amount === 0) return undefined
  return {
    id,
    party: 'supplier',
    partyId: payment.supplierId,
    kind: 'fx',
    amount,
    currency: payment.currency,
    date: payment.date,
    note: 'فرق صرف على الدفعة',
    batchId: payment.id,
    createdAt: isoTime(),
  }
}

/** Against the debt as it stands without this payment and its own entry. */
function differenceOf(payment: ForeignPayment, { purchases, entries, expenses }: SupplierBooks): MoneyAmount {
  const payables = foreignPayables(
    purchases,
    entries?.filter(({ kind, batchId }) => kind !== 'fx' || batchId !== payment.id),
    expenses?.filter(({ id }) => id !== payment.id),
  )
  const payable = payables.get(payment.supplierId)?.find(({ currency }) => currency === payment.currency)
  return settleForeign(payable, payment.amountForeign, payment.rate, foreignDecimals(HOME_CURRENCY)).fx
}

function isSameDifference(a: PartyEntry, b: PartyEntry): boolean {
  return a.amount === b.amount && a.date === b.date && a.partyId === b.partyId && a.currency === b.currency
}

/**
 * When a supplier's purchases change, into those given: settles his payments again, the oldest first, each against the debt
 * that the earlier ones left. One in the closed period keeps its entry, and the later ones make up for it.
 */
export function rederiveForeignSettlements(
  writes: WriteBatch,
  supplierId: RecordId | undefined,
  allPurchases: Rows<Purchase>,
): void {
  if (!supplierId) return
  const books = getData()
  const hisExpenses = (books.expenses ?? NO_ROWS).filter((expense) => expense.supplierId === supplierId)
  const payments = hisExpenses
    .filter(isForeignPayment)
    .filter(({ date }) => !periodLockProblem(date, books.settings?.booksClosedThrough))
    .sort(oldestFirst)
  if (payments.length === 0) return

  const setApart = new Set<Expense | PartyEntry>(
    payments.flatMap((payment) => [payment, ...exchangeDifferencesOf(books, payment.id)]),
  )
  const purchases = allPurchases?.filter((purchase) => purchase.supplierId === supplierId)
  const expenses = hisExpenses.filter((expense) => !setApart.has(expense))
  const entries = (books.entries ?? NO_ROWS).filter(
    (entry) => entry.partyId === supplierId && !setApart.has(entry),
  )
  for (const payment of payments) {
    const withItsOwn = [...entries, ...exchangeDifferencesOf(books, payment.id)]
    const entry = settleForeignPayment(writes, payment, { purchases, entries: withItsOwn, expenses })
    if (entry) entries.push(entry)
    expenses.push(payment)
  }
}
