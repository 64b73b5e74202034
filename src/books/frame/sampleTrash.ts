/** What the bin of a demo holds to begin with: one deletion of three invoices, and one of a payment. */
import type { Books } from '@/core/books'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { deletionLabel } from '@/core/trash/preflight'
import { KIND_LABEL, withDetail } from '@/core/trash/targets'
import { type TrashItem, trashId } from '@/core/trash/trashItem'
import { DAY_MS, isoTime } from '@/core/values/days'

/**
 * Works on whatever the books hold: with two invoices the group label counts two, and with no
 * invoices or payments the list is empty.
 */
export function sampleTrash(books: Books, now: number): TrashItem[] {
  const invoices = books.invoices?.slice(0, 3) ?? []
  const invoiceIds = new Set(invoices.map(({ id }) => id))
  // A payment of one of the binned invoices is passed over, so the second deletion concerns a sale
  // outside the first. Where there is no such payment, its item is left out.
  const payment = books.payments?.find(({ invoiceId }) => !invoiceIds.has(invoiceId))
  const items = invoices.map((invoice) => invoiceItem(invoice, deletionLabel(invoices.length), now))
  return payment ? [...items, paymentItem(payment, now)] : items
}

/**
 * The fixed `groupId` is what ties the invoices into one deletion, so they must also share the
 * label and the time, two days before `now`.
 */
function invoiceItem(invoice: InvoiceRecord, groupLabel: string, now: number): TrashItem {
  return {
    id: trashId('invoice', invoice.id),
    kind: 'invoice',
    docId: invoice.id,
    label: withDetail(`${KIND_LABEL.invoice} #${invoice.number}`, invoice.customerName),
    date: invoice.date,
    amount: invoice.total,
    groupId: 'demo-trash-bulk',
    groupLabel,
    deletedAt: isoTime(now - 2 * DAY_MS),
    byName: 'سالم',
    source: 'client',
    payload: { kind: 'invoice', invoice, payments: [], moves: [], entries: [] },
  }
}

/**
 * It has a group of its own and lies nine days back, a week before the invoices.
 */
function paymentItem(payment: Payment, now: number): TrashItem {
  return {
    id: trashId('payment', payment.id),
    kind: 'payment',
    docId: payment.id,
    label: KIND_LABEL.payment,
    date: payment.date,
    amount: payment.amount,
    groupId: 'demo-trash-one',
    groupLabel: KIND_LABEL.payment,
    deletedAt: isoTime(now - 9 * DAY_MS),
    byName: 'مريم',
    source: 'client',
    payload: { kind: 'payment', payment, entries: [] },
  }
}
