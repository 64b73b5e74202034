/** The documents that wait for a customer: sales for his money, quotes for his answer. */
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { newestFirst } from '@/core/records/record'
import { addDays, daysBetween, type IsoDay } from '@/core/values/days'
import type { DueInvoice } from './dues'
import type { InvoiceRecord } from './invoice'

export type UnpaidItem = { readonly invoice: DueInvoice; readonly lateDays: number }

export type WaitingQuote<Quote extends InvoiceRecord = InvoiceRecord> = {
  readonly quote: Quote
  readonly accepted: boolean
  readonly expired: boolean
}

/** A customer may still come back with a quote that has run out. */
const EXPIRED_QUOTE_DAYS = 30

function lateDaysOf({ overdue, dueDate }: DueInvoice, today: IsoDay): number {
  return overdue && dueDate ? Math.max(0, daysBetween(dueDate, today)) : 0
}

/** The latest to pay first, then the newest. */
export function unpaidInvoices(invoices: Rows<DueInvoice>, today: IsoDay): UnpaidItem[] {
  return (invoices ?? NO_ROWS)
    .filter(({ type, uncovered }) => type === 'sale' && uncovered > 0)
    .map((invoice) => ({ invoice, lateDays: lateDaysOf(invoice, today) }))
    .sort((a, b) => b.lateDays - a.lateDays || newestFirst(a.invoice, b.invoice))
}

/** The accepted ones first, then the newest. */
export function waitingQuotes<Quote extends InvoiceRecord>(
  invoices: Rows<Quote>,
  today: IsoDay,
): WaitingQuote<Quote>[] {
  const oldestKept = addDays(today, -EXPIRED_QUOTE_DAYS)
  const isWaiting = ({ type, quoteStatus, convertedToId, validUntil }: InvoiceRecord) =>
    type === 'quote' &&
    quoteStatus !== 'declined' &&
    !convertedToId &&
    (!validUntil || validUntil >= oldestKept)

  return (invoices ?? NO_ROWS)
    .filter(isWaiting)
    .map((quote) => ({
      quote,
      accepted: quote.quoteStatus === 'accepted',
      expired: !!quote.validUntil && quote.validUntil < today,
    }))
    .sort((a, b) => Number(b.accepted) - Number(a.accepted) || newestFirst(a.quote, b.quote))
}
