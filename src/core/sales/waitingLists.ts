/** The documents that wait for a customer: sales for his money, quotes for his answer. */
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { compareText } from '@/core/values/arabicText'
import { addDays, daysBetween, type IsoDay } from '@/core/values/days'
import type { InvoiceRecord } from './invoice'
import type { DerivedInvoice } from './paymentState'

export type UnpaidItem = { readonly invoice: DerivedInvoice; readonly lateDays: number }

export type WaitingQuote = {
  readonly quote: InvoiceRecord
  readonly accepted: boolean
  readonly expired: boolean
}

/** A customer may still come back with a quote that has run out. */
const EXPIRED_QUOTE_DAYS = 30

function lateDaysOf({ overdue, dueDate }: DerivedInvoice, today: IsoDay): number {
  return overdue && dueDate ? Math.max(0, daysBetween(dueDate, today)) : 0
}

/** The latest to pay first, then the newest. */
export function unpaidInvoices(invoices: Rows<DerivedInvoice>, today: IsoDay): UnpaidItem[] {
  return (invoices ?? NO_ROWS)
    .filter(({ type, remaining }) => type === 'sale' && remaining > 0)
    .map((invoice) => ({ invoice, lateDays: lateDaysOf(invoice, today) }))
    .sort((a, b) => b.lateDays - a.lateDays || compareText(b.invoice.date, a.invoice.date))
}

/** The accepted ones first, then the newest. */
export function waitingQuotes(invoices: Rows<InvoiceRecord>, today: IsoDay): WaitingQuote[] {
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
    .sort((a, b) => Number(b.accepted) - Number(a.accepted) || compareText(b.quote.date, a.quote.date))
}
