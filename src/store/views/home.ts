/** The figures at the head of the home screens. Each is absent while what it is made of loads. */
import type { HoldIndex } from '@/core/projects/contract/holds'
import { perList, rememberLast } from '@/core/records/lists'
import { isEstimate } from '@/core/reports/profitNotes'
import { cashOut, shownProfit, summarise } from '@/core/reports/salesSummary'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { addDays, type IsoDay, startOfMonth, WEEK_DAYS } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { salesHolds } from './holds'
import { salesSince } from './invoices'
import { invoicesByDay } from './kept/invoices'
import { debtors } from './parties'
import { costScope, givenBackBetween, paidToStaffBetween, todayOf } from './takings'
import { type ViewBooks, viewHook } from './view'

/** Of one day's documents. Yesterday's is worked out once. */
const netOfDay = rememberLast((decimals: number, holds: HoldIndex) =>
  perList((documents: readonly InvoiceRecord[]) => summarise(documents, undefined, decimals, holds).net),
)

/** Sales less returns, as the reports count them. */
function netBetween(books: ViewBooks, from: IsoDay, to: IsoDay) {
  const { invoices } = salesSince(books, from)
  const netOf = netOfDay(books.settings.decimals, salesHolds(books))
  return invoices && sumOf(invoicesByDay.days(invoices, from, to), netOf)
}

export const useDayFigures = viewHook((books) => {
  const { today, rows, expenses, collected, purchasesPaid } = todayOf(books)
  if (!rows) return undefined
  const day = summarise(rows, expenses, books.settings.decimals, salesHolds(books), costScope(books))
  const { costed, typed } = day.coverage
  // A line typed by hand has no cost: a day of those alone would show all its sales as profit.
  const knowsProfit = costed !== 0
  const awaitsCosts = isEstimate(day.coverage)
  return {
    sales: day.net,
    takings: collected,
    profit: knowsProfit ? shownProfit(day) : undefined,
    profitIsEstimate: awaitsCosts || typed > 0,
    awaitsCosts,
    paidOut:
      expenses &&
      books.purchases &&
      books.payments &&
      books.payroll &&
      cashOut(
        day,
        purchasesPaid + givenBackBetween(books, today, today) + paidToStaffBetween(books, today, today),
      ),
  }
})

/** The net sales of each of the last seven days; today's come last. */
export const useWeekSales = viewHook((books) => {
  const days = Array.from({ length: WEEK_DAYS }, (_, index) => addDays(books.today, index + 1 - WEEK_DAYS))
  const sales = days.map((day) => netBetween(books, day, day))
  return sales.every((amount) => amount !== undefined) ? sales : undefined
})

export const useOwedByCustomers = viewHook((books) => {
  const rows = debtors(books)
  return rows && sumOf(rows, ({ remaining }) => remaining)
})

export const useBilledThisMonth = viewHook((books, today: IsoDay) =>
  netBetween(books, startOfMonth(today), today),
)
