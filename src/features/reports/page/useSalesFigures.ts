import { isEstimate } from '@/core/reports/profitNotes'
import { summarise } from '@/core/reports/salesSummary'
import { seriesFor } from '@/core/reports/series'
import type { IsoDay } from '@/core/values/days'
import { isInWindow } from '@/core/values/periods'
import { salesHolds } from '@/store/views/holds'
import { invoicesByDay } from '@/store/views/kept/invoices'
import { costScope } from '@/store/views/takings'
import { viewHook } from '@/store/views/view'

/** What was sold, earned and spent in a window of days, and how the sales went over it. */
export const useSalesFigures = viewHook((books, from: IsoDay | undefined, to: IsoDay) => {
  const { invoices, expenses, settings } = books
  if (!invoices || !expenses) return undefined
  const documents = invoicesByDay.between(invoices, from, to)
  const spent = expenses.filter(({ date }) => isInWindow(date, { from, to }))
  const scope = costScope(books)
  const summary = summarise(documents, spent, settings.decimals, salesHolds(books), scope)
  const start = from ?? documents.at(-1)?.date ?? to
  return {
    summary,
    profitIsEstimate: isEstimate(summary.coverage),
    ...seriesFor(documents, start, to, settings.decimals, scope),
  }
})
