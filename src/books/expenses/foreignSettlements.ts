/**
 * The exchange difference of paying a supplier in his own currency. His debt stands in the books at the rates
 * it was bought at; what a payment costs beyond that, or saves, is one "fx" entry tied to it by `batchId`.
 */

import type { Books } from '@/core/books'
import type { Expense } from '@/core/expenses/expense'
import { foreignDecimals, HOME_CURRENCY, isHome } from '@/core/money/currencies'
import { type ForeignPayable, foreignPayables, settleForeign } from '@/core/parties/foreignPayables'
import type { PartyEntry } from '@/core/parties/partyEntry'
import type { Purchase } from '@/core/purchases/purchase'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { type Dated, newId, oldestFirst, type RecordId } from '@/core/records/record'
import { exchangeDifferencesOf } from '@/core/trash/companions'
import { isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive, sumOf } from '@/core/values/numbers'
import { periodLockProblem } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'

type ForeignPayment = Expense & Required<Pick<Expense, 'supplierId' | 'currency' | 'rate' | 'amountForeign'>>

type SupplierBooks = Pick<Books, 'purchases' | 'entries' | 'expenses'>

/** What an edit must change to change the difference. */
const SETTLED_BY = ['supplierId', 'date', 'currency', 'rate', 'amountForeign', 'amount'] as const

function isForeignPayment(expense: Expense): expense is ForeignPayment {
  const { supplierId, currency, rate, amountForeign } = expense
  return Boolean(supplierId) && !isHome(currency) && isPositive(rate) && isPositive(amountForeign)
}

/** Gives an expense that is about to be written the entry that it has against these books, or none. */
export function settleForeignPayment(writes: WriteBatch, expense: Expense, books: Books): void {
  const stored = storedRow('expenses', expense.id)
  if (stored && SETTLED_BY.every((field) => stored[field] === expense[field])) return
  putDifference(writes, expense, isForeignPayment(expense) ? differenceAmongOthers(expense, books) : 0, books)
}

/** The entry keeps its id. */
function putDifference(writes: WriteBatch, expense: Expense, amount: MoneyAmount, books: Books): void {
  const oldEntries = exchangeDifferencesOf(books, expense.id)
  const [old] = oldEntries
  const entry =
    amount !== 0 && isForeignPayment(expense) ? differenceEntry(expense, amount, old?.id) : undefined

  for (const { id } of oldEntries) {
    if (id !== entry?.id) batchDelete(writes, 'entries', id)
  }
  // Every purchase settles all of its supplier's payments again, and most of them come out as they were.
  if (entry && !(old && isSameDifference(old, entry))) batchPut(writes, 'entries', entry)
}

function differenceEntry(payment: ForeignPayment, amount: MoneyAmount, id = newId()): PartyEntry {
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

/**
 * Against the debt as it stood when it was paid. What was bought at another rate after that leaves its difference alone, or
 * each new purchase would change the profit of the months before. Only money paid ahead meets later purchases.
 */
function differenceOf(payment: ForeignPayment, books: SupplierBooks): MoneyAmount {
  const { amountForeign, rate } = payment
  const isEarlier = (row: Dated) => oldestFirst(row, payment) < 0
  const owedThen = payableFor(payment, {
    purchases: books.purchases?.filter(isEarlier),
    entries: books.entries?.filter(isEarlier),
    expenses: books.expenses?.filter(isEarlier),
  })
  const payable = owedThen && owedThen.owed >= amountForeign ? owedThen : payableFor(payment, books)
  return settleForeign(payable, amountForeign, rate, foreignDecimals(HOME_CURRENCY)).fx
}

function payableFor(payment: ForeignPayment, books: SupplierBooks): ForeignPayable | undefined {
  const payables = foreignPayables(books.purchases, books.entries, books.expenses).get(payment.supplierId)
  return payables?.find(({ currency }) => currency === payment.currency)
}

function isSameDifference(a: PartyEntry, b: PartyEntry): boolean {
  return a.amount === b.amount && a.date === b.date && a.partyId === b.partyId && a.currency === b.currency
}

/**
 * The difference of one payment, while the others keep theirs. When it is typed late, later ones may have met its debt
 * before it: once nothing is owed any more, it takes over what theirs are off by, so that the account comes out even.
 */
function differenceAmongOthers(payment: ForeignPayment, books: Books): MoneyAmount {
  const expenses = [...(books.expenses ?? NO_ROWS).filter(({ id }) => id !== payment.id), payment]
  const settled = settledInTurn(payment.supplierId, { ...books, expenses })
  const own = settled.get(payment) ?? 0
  const left = payableFor(payment, { ...books, expenses })
  if (left && left.owed > 0) return own

  const others = [...settled].filter(([other]) => other !== payment && other.currency === payment.currency)
  return own + sumOf(others, ([{ id }, amount]) => amount - storedDifference(id, books))
}

function storedDifference(paymentId: RecordId, books: Books): MoneyAmount {
  return sumOf(exchangeDifferencesOf(books, paymentId), ({ amount }) => amount)
}

/**
 * The differences of a supplier's payments, the oldest first, each against the debt that the earlier ones left. One in the
 * closed period keeps its entry, and the later ones make up for it.
 */
function settledInTurn(supplierId: RecordId, books: Books): Map<ForeignPayment, MoneyAmount> {
  const hisExpenses = (books.expenses ?? NO_ROWS).filter((expense) => expense.supplierId === supplierId)
  const payments = hisExpenses
    .filter(isForeignPayment)
    .filter(({ date }) => !periodLockProblem(date, getData().settings?.booksClosedThrough))
    .sort(oldestFirst)
  const settled = new Map<ForeignPayment, MoneyAmount>()
  if (payments.length === 0) return settled

  const setApart = new Set<Expense | PartyEntry>(
    payments.flatMap((payment) => [payment, ...exchangeDifferencesOf(books, payment.id)]),
  )
  const purchases = books.purchases?.filter((purchase) => purchase.supplierId === supplierId)
  const expenses = hisExpenses.filter((expense) => !setApart.has(expense))
  const entries = (books.entries ?? NO_ROWS).filter(
    (entry) => entry.partyId === supplierId && !setApart.has(entry),
  )
  for (const payment of payments) {
    const difference = differenceOf(payment, { purchases, entries, expenses })
    settled.set(payment, difference)
    // Together with its entry, a payment lowers the debt by what that stood at.
    expenses.push({ ...payment, amount: payment.amount - difference })
  }
  return settled
}

/** When a supplier's purchases change, into those given: settles all his payments again. */
export function rederiveForeignSettlements(
  writes: WriteBatch,
  supplierId: RecordId | undefined,
  allPurchases: Rows<Purchase>,
): void {
  if (!supplierId) return
  const books = { ...getData(), purchases: allPurchases }
  for (const [payment, difference] of settledInTurn(supplierId, books)) {
    putDifference(writes, payment, difference, books)
  }
}
