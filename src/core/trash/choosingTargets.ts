/** Gathering many documents for one deletion: all of a customer's, or all that a filter finds. */
import type { Books } from '@/core/books'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import type { IsoDay } from '@/core/values/days'
import { isInWindow } from '@/core/values/periods'
import type { DeleteKind, DeleteTarget } from './targets'

/**
 * The given parts narrow the search together. A record without a day is not found by its day even
 * when both ends are open.
 */
export type DeleteFilter = {
  /**
   * Applied last, to what the other parts have found. An empty list therefore finds nothing, while
   * a missing one means DOCUMENT_KINDS.
   */
  readonly kinds?: readonly DeleteKind[]
  /** Both days are included. */
  readonly from?: IsoDay
  readonly to?: IsoDay
  readonly customerId?: RecordId
  /** Only invoices that came from a sheet, and their payments whatever their days. */
  readonly imported?: boolean
}

/** Opens the notes of an imported invoice. Where no notes follow it, saving has trimmed its last space away. */
export const IMPORT_MARK = /^\[استيراد #.+\]( |$)/

/**
 * A customer is not among them, and a filter does not gather one either: he goes only through
 * customerHistoryTargets.
 */
const DOCUMENT_KINDS: readonly DeleteKind[] = ['invoice', 'payment', 'entry', 'expense', 'closing']

function targetsOf<Row extends { readonly id: RecordId }>(
  kind: DeleteKind,
  rows: Rows<Row>,
  isChosen: (row: Row) => boolean,
): DeleteTarget[] {
  return (rows ?? NO_ROWS).filter(isChosen).map(({ id }) => ({ kind, id }))
}

/**
 * The party is checked beside the id, since a supplier's entry may bear the same id as a customer.
 */
function isOnAccountOf(
  customerId: RecordId,
  { party, partyId }: Pick<PartyEntry, 'party' | 'partyId'>,
): boolean {
  return party === 'customer' && partyId === customerId
}

/**
 * Works from invoices already chosen, so a payment follows its invoice and its own day is not
 * looked at.
 */
function paysOneOf(invoices: readonly DeleteTarget[]): (payment: Payment) => boolean {
  return ({ invoiceId }) => byId(invoices).has(invoiceId)
}

export function customerHistoryTargets(
  books: Books,
  customerId: RecordId,
  withCustomer = false,
): DeleteTarget[] {
  // Found before the list is built, because payments lead to a customer only through their
  // invoices.
  const invoices = targetsOf('invoice', books.invoices, (invoice) => invoice.customerId === customerId)
  const history = [
    ...targetsOf('closing', books.closings, (closing) => isOnAccountOf(customerId, closing)),
    ...invoices,
    ...targetsOf('payment', books.payments, paysOneOf(invoices)),
    ...targetsOf('entry', books.entries, (entry) => isOnAccountOf(customerId, entry)),
  ]
  // He comes last so that his entries are planned as targets of their own; planned first, he would
  // take them along and they would get no plan.
  return withCustomer ? [...history, { kind: 'customer', id: customerId }] : history
}

export function targetsByFilter(books: Books, filter: DeleteFilter = {}): DeleteTarget[] {
  const { kinds = DOCUMENT_KINDS, imported } = filter
  const found = imported ? importedTargets(books, filter) : datedTargets(books, filter)
  // Kinds are sifted only here, so asking for imported payments alone still works: their invoices
  // are found first, lead to the payments, and are then dropped.
  return found.filter(({ kind }) => kinds.includes(kind))
}

function isInRange({ date }: { readonly date?: IsoDay }, filter: DeleteFilter): boolean {
  return date !== undefined && isInWindow(date, filter)
}

function isChosenInvoice(invoice: InvoiceRecord, filter: DeleteFilter): boolean {
  return isInRange(invoice, filter) && (!filter.customerId || invoice.customerId === filter.customerId)
}

function importedTargets(books: Books, filter: DeleteFilter): DeleteTarget[] {
  const isChosen = (invoice: InvoiceRecord) =>
    isChosenInvoice(invoice, filter) && IMPORT_MARK.test(invoice.notes ?? '')
  const invoices = targetsOf('invoice', books.invoices, isChosen)
  return [...invoices, ...targetsOf('payment', books.payments, paysOneOf(invoices))]
}

function datedTargets(books: Books, filter: DeleteFilter): DeleteTarget[] {
  const { customerId } = filter
  const isChosenRow = (row: Pick<PartyEntry, 'party' | 'partyId' | 'date'>) =>
    isInRange(row, filter) && (!customerId || isOnAccountOf(customerId, row))
  // A payment whose invoice is not in the books belongs to no customer here, so it is found only
  // when no customer is asked for.
  const isChosenPayment = (payment: Payment) =>
    isInRange(payment, filter) &&
    (!customerId || byId(books.invoices).get(payment.invoiceId)?.customerId === customerId)
  // Expenses have no customer, so asking for one leaves them all out.
  return [
    ...targetsOf('closing', books.closings, isChosenRow),
    ...targetsOf('invoice', books.invoices, (invoice) => isChosenInvoice(invoice, filter)),
    ...targetsOf('payment', books.payments, isChosenPayment),
    ...targetsOf('entry', books.entries, isChosenRow),
    ...targetsOf('expense', books.expenses, (expense) => !customerId && isInRange(expense, filter)),
  ]
}
