/** Sales documents with what was paid on them. Lists stand newest first, unless they say otherwise. */
import { byId, groupedBy, NO_ROWS } from '@/core/records/lists'
import { newestFirst, type RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { paymentsByInvoice } from '@/core/sales/payment'
import { foldPaymentGroup } from '@/core/sales/paymentGroup'
import type { DerivedInvoice } from '@/core/sales/paymentState'
import { unpaidInvoices, waitingQuotes } from '@/core/sales/waitingLists'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import { invoicesByDay, unsettledDocuments, withPayments } from './kept/invoices'
import { sharedView, viewHook } from './view'

type DerivedList = readonly DerivedInvoice[] | undefined

export const useInvoices = viewHook(
  (books, limit: number = 200): DerivedList =>
    books.invoices && invoicesByDay.newest(books.invoices, limit).map(withPayments(books)),
)

export const invoicesBetween = sharedView(
  (books, from: IsoDay | undefined, to: IsoDay | undefined): DerivedList => {
    if (!from || !to) return NO_ROWS
    return books.invoices && invoicesByDay.between(books.invoices, from, to).map(withPayments(books))
  },
)

export const useInvoicesBetween = viewHook(invoicesBetween)

function mentions({ number, customerName, items }: InvoiceRecord, text: string): boolean {
  return (
    number?.includes(text) || customerName?.includes(text) || items.some(({ name }) => name?.includes(text))
  )
}

function firstMatches(invoices: readonly InvoiceRecord[], text: string, limit: number): InvoiceRecord[] {
  const matches: InvoiceRecord[] = []
  for (const invoice of invoices) {
    if (matches.length >= limit) break
    if (mentions(invoice, text)) matches.push(invoice)
  }
  return matches
}

export const useInvoiceSearch = viewHook((books, typed: string, limit: number = 500): DerivedList => {
  const text = typed.trim()
  if (!text) return NO_ROWS
  return (
    books.invoices && firstMatches(books.invoices, text, limit).sort(newestFirst).map(withPayments(books))
  )
})

/** In the order of the ids, each once. */
export const useInvoicesById = viewHook((books, ids: readonly RecordId[]): DerivedList => {
  if (!books.invoices) return undefined
  const index = byId(books.invoices)
  return [...new Set(ids)].flatMap((id) => index.get(id) ?? []).map(withPayments(books))
})

/** With its payments, the oldest first. */
export const useInvoice = viewHook((books, id: RecordId | undefined) => {
  if (!id) return null
  if (!books.invoices) return undefined
  const invoice = byId(books.invoices).get(id)
  if (!invoice) return null
  const payments = paymentsByInvoice(books.payments).get(id) ?? NO_ROWS
  return {
    invoice: withPayments(books)(invoice),
    payments: [...payments].sort((a, b) => compareText(a.date, b.date)),
  }
})

/** `invoice` is absent where the document is gone. */
export const usePayment = viewHook((books, id: RecordId | undefined) => {
  if (!id) return null
  if (!books.payments || !books.invoices) return undefined
  const payment = byId(books.payments).get(id)
  if (!payment) return null
  const invoice = byId(books.invoices).get(payment.invoiceId)
  return { payment, invoice: invoice && withPayments(books)(invoice) }
})

export const usePaymentGroup = viewHook(
  ({ payments, invoices, entries, customers }, groupId: RecordId | undefined) => {
    if (!groupId) return null
    return (
      payments && invoices && entries && foldPaymentGroup(groupId, payments, entries, invoices, customers)
    )
  },
)

/** The sales and returns of which something remains. */
export const useOpenLedger = viewHook((books): DerivedList => books.invoices && unsettledDocuments(books))

export const useUnpaidInvoices = viewHook(
  (books, today: IsoDay) => books.invoices && unpaidInvoices(unsettledDocuments(books), today),
)

const quotesOf = groupedBy(({ type }: InvoiceRecord) => (type === 'quote' ? type : undefined), newestFirst)

export const useWaitingQuotes = viewHook(
  ({ invoices }, today: IsoDay) => invoices && waitingQuotes(quotesOf(invoices).get('quote'), today),
)
