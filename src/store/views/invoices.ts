/** Sales documents with what was paid on them. Lists stand newest first, unless they say otherwise. */
import { discountOnAccount } from '@/core/parties/discountOnAccount'
import { type ListedByName, mentions } from '@/core/parties/nameNow'
import { paidAcross, withMoneyLeft } from '@/core/parties/remaining'
import { byId, groupedBy, NO_ROWS, type Rows, recordsWith } from '@/core/records/lists'
import { newestFirst, oldestFirst, type RecordId } from '@/core/records/record'
import { keepUnchanged } from '@/core/records/unchanged'
import { collectedTwice } from '@/core/sales/collectedTwice'
import { type DueInvoice, linkedIds } from '@/core/sales/dues'
import { withGoodsApart } from '@/core/sales/exchangedGoods'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { type Payment, paymentsByInvoice } from '@/core/sales/payment'
import { foldPaymentGroup } from '@/core/sales/paymentGroup'
import { returnedTwice } from '@/core/sales/returnedTwice'
import { returnsOfSale } from '@/core/sales/returns'
import { voidPlan } from '@/core/sales/voidPlan'
import { unpaidInvoices, waitingQuotes } from '@/core/sales/waitingLists'
import { underNumbersNow } from '@/core/stock/serials'
import { waivedBackWith } from '@/core/trash/companions'
import type { IsoDay } from '@/core/values/days'
import { invoicesByDay, unsettledDocuments, withDue, withNameNow } from './kept/invoices'
import { keptRows } from './kept/keptRows'
import { sharedView, type ViewBooks, viewHook } from './view'

type DueList = readonly DueInvoice[] | undefined

type Listed = readonly ListedByName<DueInvoice>[] | undefined

/** What answers a question about the days from this one on: on large books, that is there before all sales are. */
export function salesSince(books: ViewBooks, day: IsoDay): ViewBooks {
  const { invoices, payments, latest } = books
  if (!latest || day < latest.since || (invoices && payments)) return books
  // Of a part of his documents nobody can tell what a customer's account covers, so none of them is late as yet.
  return { ...books, ...latest, entries: undefined, today: latest.since }
}

/** As every list shows them. */
const listed = (books: ViewBooks, documents: readonly InvoiceRecord[], sales: ViewBooks = books) =>
  documents.map(withDue(sales)).map(withNameNow(books))

function newestInvoices(books: ViewBooks, limit: number): Listed {
  const { latest } = books
  const isEnough = latest && latest.invoices.length >= limit
  const sales = salesSince(books, isEnough ? latest.since : '')
  return sales.invoices && listed(books, invoicesByDay.newest(sales.invoices, limit), sales)
}

export const useInvoices = viewHook((books, limit: number = 200) => newestInvoices(books, limit))

/** The same, to be added up: a return asks for no more than its customer has left. */
export const useMovementDocuments = viewHook((books, limit: number): Listed => {
  const newest = newestInvoices(books, limit)
  // Of a part of his documents nobody can tell what a customer has left.
  const isWhole = books.invoices && books.payments && books.entries
  return isWhole && newest ? withMoneyLeft(newest, books) : newest
})

export const invoicesBetween = sharedView(
  (books, from: IsoDay | undefined, to: IsoDay | undefined): DueList => {
    if (!from || !to) return NO_ROWS
    const sales = salesSince(books, from)
    return sales.invoices && listed(books, invoicesByDay.between(sales.invoices, from, to), sales)
  },
)

export const useInvoicesBetween = viewHook(invoicesBetween)

function firstMatches({ invoices, customers }: ViewBooks, text: string, limit: number): InvoiceRecord[] {
  const isFound = mentions(text, customers)
  const matches: InvoiceRecord[] = []
  for (const invoice of invoices ?? NO_ROWS) {
    if (matches.length >= limit) break
    if (isFound(invoice)) matches.push(invoice)
  }
  return matches
}

export const useInvoiceSearch = viewHook((books, typed: string, limit: number = 500): DueList => {
  const text = typed.trim()
  if (!text) return NO_ROWS
  return books.invoices && listed(books, firstMatches(books, text, limit).sort(newestFirst))
})

/** None while the documents load. */
export const useSalesCollectedTwice = viewHook((books) => {
  const paymentsOf = paymentsByInvoice(books.payments)
  return unsettledDocuments(books).filter((sale) => collectedTwice(sale, paymentsOf.get(sale.id)).length > 0)
})

const salesReturnedTwice = keptRows<{ readonly invoices: Rows<InvoiceRecord> }, RecordId, InvoiceRecord>({
  rule: ({ invoices = NO_ROWS }) =>
    invoices.filter((sale) => returnedTwice(sale, returnsOfSale(invoices, sale.id)).length > 0),
  touched: { invoices: (invoice, { invoices }) => linkedIds(invoice, invoices) },
  only: ({ invoices }, ids) => ({ invoices: recordsWith(ids, invoices) }),
  keyOf: ({ id }) => id,
  order: newestFirst,
})

/** None while the documents load. */
export const useSalesReturnedTwice = viewHook(({ invoices }) => salesReturnedTwice({ invoices }))

/** In the order of the ids, each once. */
export const useInvoicesById = viewHook((books, ids: readonly RecordId[]): DueList => {
  if (!books.invoices) return undefined
  const index = byId(books.invoices)
  return listed(
    books,
    [...new Set(ids)].flatMap((id) => index.get(id) ?? []),
  )
})

/** Its devices bear their present numbers, on paper too: one that was put right since had been mistyped. */
const withNumbersNow = (document: DueInvoice, { serialUnits }: ViewBooks): DueInvoice => {
  const items = document.items.map((line) =>
    line.units ? { ...line, units: underNumbersNow(line.units, serialUnits) } : line,
  )
  return keepUnchanged(document, { ...document, items })
}

/** With its payments, the oldest first. */
export const useInvoice = viewHook((books, id: RecordId | undefined) => {
  if (!id) return null
  if (!books.invoices) return undefined
  const invoice = byId(books.invoices).get(id)
  if (!invoice) return null
  const payments = paymentsByInvoice(books.payments).get(id) ?? NO_ROWS
  const [shown = null] = withMoneyLeft([withNumbersNow(withDue(books)(invoice), books)], books)
  const waivedBack = waivedBackWith(books, id)
  return (
    shown && {
      invoice: waivedBack ? { ...shown, adjusted: waivedBack.amount } : shown,
      payments: [...payments].sort(oldestFirst),
    }
  )
})

/** Those of one document, as its page tells them. */
export const usePaymentsTold = viewHook((books, payments: readonly Payment[]) =>
  withGoodsApart(payments, books),
)

export const usePaidAcross = viewHook((books, invoice: InvoiceRecord) => paidAcross(invoice, books))

/** What would come back of a sale if it were voided now, and how its money would go back to the customer. */
export const useVoidPlan = viewHook((books, saleId: RecordId) => {
  const sale = byId(books.invoices).get(saleId)
  return sale && books.payments && voidPlan(sale, books, books.settings.decimals)
})

/** What is asked about before a sale is voided: it may have been a discount on it. */
export const useDiscountOnAccount = viewHook(discountOnAccount)

/** `invoice` is absent where the document is gone. */
export const usePayment = viewHook((books, id: RecordId | undefined) => {
  if (!id) return null
  if (!books.payments || !books.invoices) return undefined
  const payment = byId(books.payments).get(id)
  if (!payment) return null
  const invoice = byId(books.invoices).get(payment.invoiceId)
  return { payment, invoice: invoice && withDue(books)(invoice) }
})

export const usePaymentGroup = viewHook(
  ({ payments, invoices, entries, customers }, groupId: RecordId | undefined) => {
    if (!groupId) return null
    return (
      payments && invoices && entries && foldPaymentGroup(groupId, payments, entries, invoices, customers)
    )
  },
)

/** The sales and returns that were paid less or more than their total. */
export const useOpenLedger = viewHook((books): DueList => books.invoices && unsettledDocuments(books))

export const useUnpaidInvoices = viewHook(
  (books, today: IsoDay) =>
    books.invoices && unpaidInvoices(unsettledDocuments(books).map(withNameNow(books)), today),
)

const quotesOf = groupedBy(({ type }: InvoiceRecord) => (type === 'quote' ? type : undefined), newestFirst)

export const quotesWaiting = sharedView(
  (books, today: IsoDay) =>
    books.invoices && waitingQuotes(listed(books, quotesOf(books.invoices).get('quote') ?? NO_ROWS), today),
)

export const useWaitingQuotes = viewHook(quotesWaiting)
