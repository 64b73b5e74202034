/**
 * What is kept up to date of the two longest lists, invoices and payments: the paid sums, the order,
 * and the documents that are still open. An invoice is derived only when somebody asks for it.
 */
import { addTo, NO_ROWS, type Rows } from '@/core/records/lists'
import { newestFirst, type RecordId } from '@/core/records/record'
import { type InvoiceRecord, isLedgerDoc } from '@/core/sales/invoice'
import { type Payment, paidByInvoice } from '@/core/sales/payment'
import { type DerivedInvoice, deriveState, isOverdue } from '@/core/sales/paymentState'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { whenBooksClose } from '@/store/views/forgetting'
import { changesBetween, headLength, keptSorted, keptUp, mendSorted } from './keptUp'

type SalesLists = { readonly invoices?: Rows<InvoiceRecord>; readonly payments?: Rows<Payment> }

type SalesBooks = SalesLists & { readonly today: IsoDay }

const paidSums = keptUp<Payment, Map<RecordId, MoneyAmount>>(
  (payments) => new Map(paidByInvoice(payments)),
  (paid, { gone, come }) => {
    for (const { invoiceId, amount } of gone) addTo(paid, invoiceId, -amount)
    for (const { invoiceId, amount } of come) addTo(paid, invoiceId, amount)
    return paid
  },
)

function indexInto(index: Map<RecordId, InvoiceRecord>, invoices: readonly InvoiceRecord[]) {
  for (const invoice of invoices) index.set(invoice.id, invoice)
  return index
}

export const invoicesById: (invoices: Rows<InvoiceRecord>) => ReadonlyMap<RecordId, InvoiceRecord> = keptUp(
  (invoices: readonly InvoiceRecord[]) => indexInto(new Map(), invoices),
  (index, { gone, come }) => {
    for (const { id } of gone) index.delete(id)
    return indexInto(index, come)
  },
)

export const newestInvoices = keptSorted((invoices: readonly InvoiceRecord[]) => invoices, newestFirst)

/** Both days are included. The newest first. */
export function invoicesDated(invoices: Rows<InvoiceRecord>, from: IsoDay, to: IsoDay): InvoiceRecord[] {
  const sorted = newestInvoices(invoices)
  return sorted.slice(
    headLength(sorted, ({ date }) => date > to),
    headLength(sorted, ({ date }) => date >= from),
  )
}

const derivedOf = new WeakMap<InvoiceRecord, DerivedInvoice>()

/** Joins invoices to their payments. One whose record and state did not change comes back as the same object. */
export function withPayments({ payments, today }: SalesBooks): (invoice: InvoiceRecord) => DerivedInvoice {
  const sums = paidSums(payments)
  return (invoice) => {
    const amount = sums.get(invoice.id) ?? 0
    const known = derivedOf.get(invoice)
    if (known?.paid === amount && known.overdue === isOverdue(known, today)) return known
    const derived = deriveState(invoice, [{ amount }], today)
    derivedOf.set(invoice, derived)
    return derived
  }
}

function openAmong(invoices: readonly InvoiceRecord[], books: SalesBooks): DerivedInvoice[] {
  const sums = paidSums(books.payments)
  const isOpen = (invoice: InvoiceRecord) =>
    isLedgerDoc(invoice) && invoice.total > (sums.get(invoice.id) ?? 0)
  return invoices.filter(isOpen).map(withPayments(books))
}

/** The documents that changed, or whose payments did; nothing when they are too many to mend. */
export function touchedIds(before: SalesLists, after: SalesLists): Set<RecordId> | undefined {
  const invoices = changesBetween(before.invoices ?? NO_ROWS, after.invoices ?? NO_ROWS)
  const payments = changesBetween(before.payments ?? NO_ROWS, after.payments ?? NO_ROWS)
  if (!invoices || !payments) return undefined
  return new Set([
    ...[...invoices.gone, ...invoices.come].map(({ id }) => id),
    ...[...payments.gone, ...payments.come].map(({ invoiceId }) => invoiceId),
  ])
}

function mendOpen(open: readonly DerivedInvoice[], touched: ReadonlySet<RecordId>, books: SalesBooks) {
  const index = invoicesById(books.invoices)
  const stored = [...touched].flatMap((id) => index.get(id) ?? [])
  const changes = { gone: open.filter(({ id }) => touched.has(id)), come: openAmong(stored, books) }
  return mendSorted(open, changes, newestFirst)
}

let lastOpen: { readonly books: SalesBooks; readonly open: readonly DerivedInvoice[] } | undefined

whenBooksClose(() => {
  lastOpen = undefined
})

/** The sales and returns of which something remains, the newest first. All debts are added up from these. */
export function unsettledDocuments({ invoices, payments, today }: SalesBooks): readonly DerivedInvoice[] {
  const books = { invoices, payments, today }
  const touched = lastOpen?.books.today === today && touchedIds(lastOpen.books, books)
  const open =
    lastOpen && touched
      ? mendOpen(lastOpen.open, touched, books)
      : openAmong(invoices ?? NO_ROWS, books).sort(newestFirst)
  lastOpen = { books, open }
  return open
}
