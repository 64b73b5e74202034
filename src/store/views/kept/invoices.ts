/** Sales documents joined to their payments, and those that are still open. One is derived only when it is asked for. */
import { datedLists } from '@/core/records/dated'
import { NO_ROWS, type Rows, recordsWith } from '@/core/records/lists'
import { newestFirst, type RecordId } from '@/core/records/record'
import { type InvoiceRecord, isLedgerDoc } from '@/core/sales/invoice'
import { type Payment, paidByInvoice } from '@/core/sales/payment'
import { type DerivedInvoice, deriveState, isOverdue } from '@/core/sales/paymentState'
import type { IsoDay } from '@/core/values/days'
import { keptRows } from './keptRows'

type SalesBooks = {
  readonly invoices?: Rows<InvoiceRecord>
  readonly payments?: Rows<Payment>
  readonly today: IsoDay
}

export const invoicesByDay = datedLists<InvoiceRecord>()

const derivedOf = new WeakMap<InvoiceRecord, DerivedInvoice>()

/** Joins invoices to their payments. One whose record and state did not change comes back as the same object. */
export function withPayments({ payments, today }: SalesBooks): (invoice: InvoiceRecord) => DerivedInvoice {
  const sums = paidByInvoice(payments)
  return (invoice) => {
    const amount = sums.get(invoice.id) ?? 0
    const known = derivedOf.get(invoice)
    if (known?.paid === amount && known.overdue === isOverdue(known, today)) return known
    const derived = deriveState(invoice, [{ amount }], today)
    derivedOf.set(invoice, derived)
    return derived
  }
}

function openAmong(books: SalesBooks): DerivedInvoice[] {
  const sums = paidByInvoice(books.payments)
  const isOpen = (invoice: InvoiceRecord) =>
    isLedgerDoc(invoice) && invoice.total > (sums.get(invoice.id) ?? 0)
  return (books.invoices ?? NO_ROWS).filter(isOpen).map(withPayments(books))
}

const openDocuments = keptRows<SalesBooks, RecordId, DerivedInvoice>({
  rule: openAmong,
  touched: { invoices: ({ id }) => [id], payments: ({ invoiceId }) => [invoiceId] },
  only: (books, ids) => ({ ...books, invoices: recordsWith(ids, books.invoices) }),
  keyOf: ({ id }) => id,
  order: newestFirst,
})

/** The sales and returns of which something remains, the newest first. All debts are added up from these. */
export function unsettledDocuments({ invoices, payments, today }: SalesBooks): readonly DerivedInvoice[] {
  return openDocuments({ invoices, payments, today })
}
