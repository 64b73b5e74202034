/** What the selling brought in: today, in a window of days, on its way from the bank, and as known profit. */
import { usualRate } from '@/core/money/feeRates'
import { isLate, lateDaysOf, onTheWay, unsettledCards } from '@/core/money/onTheWay'
import { CARD_RAIL } from '@/core/money/rails'
import { sumCreditsIn } from '@/core/parties/balances'
import { NO_ROWS, rememberLast } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { costCoverage, costScopeOf } from '@/core/reports/costCoverage'
import { sumCollected } from '@/core/reports/salesSummary'
import type { IsoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { isInWindow } from '@/core/values/periods'
import { salesHolds } from './holds'
import { invoicesBetween } from './invoices'
import { invoicesById, invoicesDated, unsettledDocuments } from './kept/invoices'
import { sharedView, type ViewBooks, viewHook } from './view'

const FIRST_DAY = '0000-01-01'
const LAST_DAY = '9999-12-31'

const collectedBetween = sharedView((books, from: IsoDay | undefined, to: IsoDay | undefined) => {
  if (!books.payments || !books.invoices) return undefined
  const window = { from, to }
  const index = invoicesById(books.invoices)
  const typeById = { get: (id: RecordId) => index.get(id)?.type }
  const payments = books.payments.filter(({ date }) => isInWindow(date, window))
  return sumCollected(payments, typeById) + sumCreditsIn(books.entries, from, to)
})

/** Payments on sales, and money received on account. */
export const useCollectedBetween = viewHook(collectedBetween)

/** What is still owed on the sales of the window. */
export const useUncollected = viewHook((books, from: IsoDay | undefined, to: IsoDay | undefined) => {
  if (!books.invoices) return undefined
  const window = { from, to }
  return sumOf(unsettledDocuments(books), ({ type, date, remaining }) =>
    type === 'sale' && isInWindow(date, window) ? remaining : 0,
  )
})

const expensesOn = sharedView(({ expenses }, day: IsoDay) => expenses?.filter(({ date }) => date === day))

const purchasesPaidOn = sharedView(({ purchases }, day: IsoDay) =>
  // Freight and duties are paid on the spot; only the goods can be owed.
  sumOf(purchases, ({ date, total, goodsTotal, paid }) => (date === day ? total - (goodsTotal - paid) : 0)),
)

/** `rows`, `expenses` and `collected` are each absent while they load. */
export const todayOf = sharedView((books) => {
  const { today } = books
  return {
    today,
    rows: invoicesBetween(books, today, today),
    expenses: expensesOn(books, today),
    collected: collectedBetween(books, today, today),
    purchasesPaid: purchasesPaidOn(books, today),
  }
})

export const useToday = viewHook(todayOf)

/** Card money that no payout has covered yet. */
export const useOnTheWay = viewHook(({ payments, settlements, invoices, settings, today }) => {
  if (!payments || !settlements) return undefined
  const pending = unsettledCards(payments, settlements, invoicesById(invoices))
  const summary = onTheWay(pending, today)
  return {
    pending,
    summary,
    usual: usualRate(CARD_RAIL, settings, settlements),
    lateDays: lateDaysOf(CARD_RAIL, settings),
    late: isLate(summary, CARD_RAIL, settings),
    today,
  }
})

const stockedProducts = sharedView(({ catalog = NO_ROWS }) =>
  catalog.flatMap(({ id, trackStock }) => (trackStock ? { id, trackStock } : [])),
)

const scopeOf = rememberLast(
  (businessType: string | undefined, stocked: ReturnType<typeof stockedProducts>) =>
    costScopeOf({ businessType }, stocked),
)

/** Every sale changes the catalogue; the scope stays the same object all the same. */
export const costScope = (books: ViewBooks) => scopeOf(books.settings.businessType, stockedProducts(books))

export const useCostScope = viewHook(costScope)

export const useCostCoverage = viewHook((books, from?: IsoDay, to?: IsoDay) => {
  if (!books.invoices) return undefined
  const documents = invoicesDated(books.invoices, from || FIRST_DAY, to || LAST_DAY)
  return costCoverage(documents, books.settings.decimals, costScope(books), salesHolds(books))
})
