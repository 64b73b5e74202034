import { NO_ROWS } from '@/core/records/lists'
import { priorWindow, seriesWithPrior } from '@/core/reports/priorSales'
import { isEstimate } from '@/core/reports/profitNotes'
import { summarise } from '@/core/reports/salesSummary'
import type { IsoDay } from '@/core/values/days'
import { isInWindow } from '@/core/values/periods'
import { salesHolds } from '@/store/views/holds'
import { invoicesByDay } from '@/store/views/kept/invoices'
import { costScope } from '@/store/views/takings'
import { viewHook } from '@/store/views/view'

/**
 * What was sold, earned and spent in a window of days, and how the sales went over it. Sales from before the books
 * began count among them if they are asked for, and never touch the profit.
 */
export const useSalesFigures = viewHook((books, from: IsoDay | undefined, to: IsoDay, withPrior: boolean) => {
  const { invoices, expenses, settings, priorSales } = books
  if (!invoices || !expenses) return undefined
  const documents = invoicesByDay.between(invoices, from, to)
  const spent = expenses.filter(({ date }) => isInWindow(date, { from, to }))
  const scope = costScope(books)
  const summary = summarise(documents, spent, settings.decimals, salesHolds(books), scope)
  const start = from ?? documents.at(-1)?.date ?? to
  return {
    summary,
    profitIsEstimate: isEstimate(summary.coverage),
    prior: priorWindow(priorSales, start, to).net,
    ...seriesWithPrior(documents, withPrior ? priorSales : NO_ROWS, start, to, settings.decimals, scope),
  }
})
