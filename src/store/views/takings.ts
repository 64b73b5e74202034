/** What the selling brought in: today, in a window of days, on its way from the bank, and as known profit. */
import type { Expense } from '@/core/expenses/expense'
import { usualRate } from '@/core/money/feeRates'
import {
  isLate,
  lateDaysOf,
  oldestItemFirst,
  onTheWay,
  type PendingRailItem,
  pendingOn,
  type RailBooks,
} from '@/core/money/onTheWay'
import { appRailsOf, CARD_RAIL, type PaymentRail, railById } from '@/core/money/rails'
import { sumCreditsIn } from '@/core/parties/balances'
import { entriesByCustomer, isGivenBack, type PartyEntry } from '@/core/parties/partyEntry'
import type { Purchase } from '@/core/purchases/purchase'
import { datedLists } from '@/core/records/dated'
import { byId, NO_ROWS, recordsWith, rememberLast } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { costCoverage, costScopeOf } from '@/core/reports/costCoverage'
import { sumCollected, uncollectedInWindow } from '@/core/reports/salesSummary'
import { paidWithPurchases } from '@/core/reports/spending'
import { paidWithReturn } from '@/core/sales/builtOn'
import { documentsByCustomer } from '@/core/sales/invoice'
import { type Payment, paymentsByInvoice } from '@/core/sales/payment'
import type { PayrollEntry } from '@/core/staff/payroll'
import { type UncostedIngredients, uncostedIngredients } from '@/core/stock/uncostedRuns'
import type { IsoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { salesHolds } from './holds'
import { invoicesBetween } from './invoices'
import { invoicesByDay, unsettledDocuments } from './kept/invoices'
import { keptRows } from './kept/keptRows'
import { sharedView, type ViewBooks, viewHook } from './view'

export const paymentsByDay = datedLists<Payment>()
export const entriesByDay = datedLists<PartyEntry>()
const expensesByDay = datedLists<Expense>()
export const purchasesByDay = datedLists<Purchase>()
const payrollByDay = datedLists<PayrollEntry>()

/** Payments on sales, and money received on account. */
const collectedBetween = sharedView((books, from: IsoDay | undefined, to: IsoDay | undefined) => {
  if (!books.payments || !books.invoices) return undefined
  const index = byId(books.invoices)
  const typeById = { get: (id: RecordId) => index.get(id)?.type }
  const received = paymentsByDay
    .between(books.payments, from, to)
    .filter((payment) => !paidWithReturn(payment, index))
  return sumCollected(received, typeById) + sumCreditsIn(entriesByDay.between(books.entries, from, to))
})

/** What customers got back on returns and of their credit. Goods taken in exchange were paid with part of it. */
export const givenBackBetween = sharedView((books, from: IsoDay, to: IsoDay) => {
  const index = byId(books.invoices)
  const onDocuments = sumOf(paymentsByDay.between(books.payments, from, to), (payment) => {
    if (index.get(payment.invoiceId)?.type === 'return') return payment.amount
    return paidWithReturn(payment, index) ? -payment.amount : 0
  })
  const ofCredit = entriesByDay.between(books.entries, from, to).filter(isGivenBack)
  return onDocuments + sumOf(ofCredit, ({ amount }) => amount)
})

export const useGivenBack = viewHook(givenBackBetween)

/** What is still owed on the sales of the window. */
export const useUncollected = viewHook(
  (books, from: IsoDay | undefined, to: IsoDay | undefined) =>
    books.invoices && uncollectedInWindow(unsettledDocuments(books), { from, to }),
)

const expensesOn = sharedView(({ expenses }, day: IsoDay) => expenses && expensesByDay.on(expenses, day))

/** The newest first. Both days are included; an absent one leaves that end open. */
export const useExpensesBetween = viewHook(
  ({ expenses }, from: IsoDay | undefined, to: IsoDay | undefined) =>
    expenses && expensesByDay.between(expenses, from, to),
)

const OWN_SHOWN = 60

/** The newest that a member has recorded himself. Nobody has any while it is not known who acts. */
export const useOwnExpenses = viewHook(({ expenses }, uid: string | undefined) => {
  if (!uid) return NO_ROWS
  return (
    expenses &&
    expensesByDay
      .between(expenses)
      .filter(({ createdBy }) => createdBy === uid)
      .slice(0, OWN_SHOWN)
  )
})

const paidWithPurchasesBetween = sharedView(({ purchases }, from: IsoDay, to: IsoDay) =>
  paidWithPurchases(purchasesByDay.between(purchases, from, to)),
)

export const usePaidWithPurchases = viewHook(paidWithPurchasesBetween)

/** Salaries and advances, as they were handed over. */
export const paidToStaffBetween = sharedView(({ payroll }, from: IsoDay, to: IsoDay) =>
  sumOf(payrollByDay.between(payroll, from, to), ({ net }) => net),
)

export const usePaidToStaff = viewHook(paidToStaffBetween)

/** `rows`, `expenses` and `collected` are each absent while they load. */
export const todayOf = sharedView((books) => {
  const { today } = books
  const { goods, suppliers } = paidWithPurchasesBetween(books, today, today)
  return {
    today,
    rows: invoicesBetween(books, today, today),
    expenses: expensesOn(books, today),
    collected: collectedBetween(books, today, today),
    purchasesPaid: goods + suppliers,
  }
})

export const useToday = viewHook(todayOf)

const paymentIdsOf = (invoiceId: RecordId, { payments }: RailBooks) =>
  (paymentsByInvoice(payments).get(invoiceId) ?? NO_ROWS).map(({ id }) => id)

const keptPending = (rail: PaymentRail) =>
  keptRows<RailBooks, RecordId, PendingRailItem>({
    rule: (books) => pendingOn(rail, books),
    touched: {
      payments: ({ id }) => [id],
      entries: ({ id }) => [id],
      settlements: ({ paymentIds = NO_ROWS }) => paymentIds,
      invoices: ({ id }, books) => paymentIdsOf(id, books),
      customers: ({ id }, books) => [
        ...(documentsByCustomer(books.invoices).get(id) ?? NO_ROWS).flatMap((sale) =>
          paymentIdsOf(sale.id, books),
        ),
        ...(entriesByCustomer(books.entries).get(id) ?? NO_ROWS).map((entry) => entry.id),
      ],
    },
    only: (books, ids) => ({
      ...books,
      payments: recordsWith(ids, books.payments),
      entries: recordsWith(ids, books.entries),
    }),
    keyOf: ({ paymentId }) => paymentId,
    order: oldestItemFirst,
  })

/** By the method whose money waits, as a rail is built anew each time. */
const pendingByMethod = new Map<string, ReturnType<typeof keptPending>>()

function pendingNow(rail: PaymentRail, books: RailBooks): readonly PendingRailItem[] {
  const pending = pendingByMethod.get(rail.method) ?? keptPending(rail)
  pendingByMethod.set(rail.method, pending)
  return pending(books)
}

/** Those of the business's delivery apps. */
export const useAppRails = viewHook(({ settings }) => appRailsOf(settings).map(({ id }) => id))

/** The money of one rail that no payout has covered yet. */
export const railMoney = sharedView((books, railId: string) => {
  const { payments, entries, settlements, invoices, customers, settings, today } = books
  // Refunds are told from payments by their invoices, which are shown once all that was paid is there.
  if (!invoices || !settlements) return undefined
  const rail = railById(railId, settings)
  const pending = pendingNow(rail, { payments, entries, settlements, invoices, customers })
  const summary = onTheWay(pending, today)
  return {
    pending,
    summary,
    usual: usualRate(rail, settings, settlements),
    lateDays: lateDaysOf(rail, settings),
    late: isLate(summary, rail, settings),
    today,
  }
})

export const useRailMoney = viewHook(railMoney)

export const useOnTheWay = viewHook((books) => railMoney(books, CARD_RAIL.id))

const costingOfProducts = sharedView(({ catalog = NO_ROWS }) =>
  catalog.flatMap(({ id, trackStock, costsNothing }) =>
    trackStock || costsNothing ? { id, trackStock, costsNothing } : [],
  ),
)

const uncostedNow = sharedView(({ catalog, stockMoves }) => uncostedIngredients(catalog, stockMoves))

const scopeOf = rememberLast(
  (
    businessType: string | undefined,
    products: ReturnType<typeof costingOfProducts>,
    uncosted: UncostedIngredients,
  ) => costScopeOf({ businessType }, products, uncosted),
)

/** Every sale changes the catalogue; the scope stays the same object all the same. */
export const costScope = (books: ViewBooks) =>
  scopeOf(books.settings.businessType, costingOfProducts(books), uncostedNow(books))

export const useCostScope = viewHook(costScope)

export const useCostCoverage = viewHook((books, from?: IsoDay, to?: IsoDay) => {
  if (!books.invoices) return undefined
  const documents = invoicesByDay.between(books.invoices, from, to)
  return costCoverage(documents, books.settings.decimals, costScope(books), salesHolds(books))
})
