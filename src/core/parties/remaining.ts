/**
 * What is still owed, as a receipt states it. These are asked between two writes, when every list is new,
 * so each reads an index that is kept or makes one pass over the list, and builds none of its own.
 */
import type { Books } from '@/core/books'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { documentsByCustomer, type InvoiceRecord } from '@/core/sales/invoice'
import { type Owing, type Payment, paidByInvoice, paymentsByInvoice } from '@/core/sales/payment'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { customerBalance } from './balances'
import { entriesByCustomer, type PartyEntry } from './partyEntry'

const invoiceIn = (books: Books, invoiceId: RecordId) => byId(books.invoices).get(invoiceId)

const documentsOf = (books: Books, customerId: RecordId) =>
  documentsByCustomer(books.invoices).get(customerId) ?? NO_ROWS

export function customerOfInvoice(books: Books, invoiceId: RecordId): RecordId | undefined {
  return invoiceIn(books, invoiceId)?.customerId
}

/** Below zero where the document was overpaid. */
export function invoiceRemainingFor(books: Books, invoiceId: RecordId): MoneyAmount {
  const paid = sumOf(books.payments, (payment) => (payment.invoiceId === invoiceId ? payment.amount : 0))
  return (invoiceIn(books, invoiceId)?.total ?? 0) - paid
}

/** Each of these documents that is a sale, with what it still owes. */
export function owingSales(documents: readonly InvoiceRecord[], payments: Rows<Payment>): Owing[] {
  const sales = documents.filter(({ type }) => type === 'sale')
  const saleIds = new Set(sales.map(({ id }) => id))
  const paid = paidByInvoice(payments?.filter(({ invoiceId }) => saleIds.has(invoiceId)))
  return sales.map(({ id, date, total }) => ({ id, date, owing: total - (paid.get(id) ?? 0) }))
}

export function owingSalesOf(books: Books, customerId: RecordId): Owing[] {
  return owingSales(documentsOf(books, customerId), books.payments)
}

export function accountRemainingFor(books: Books, customerId: RecordId): MoneyAmount {
  return accountRemainingAfter(books, customerId, NO_ROWS, NO_ROWS)
}

/** What the customer will owe once these rows are stored, each in place of a stored one of its id. Never below 0. */
export function accountRemainingAfter(
  books: Books,
  customerId: RecordId,
  payments: readonly Payment[],
  entries: readonly PartyEntry[],
): MoneyAmount {
  return Math.max(0, accountBalance(books, customerId, { payments, entries }))
}

/** Below 0 where the customer is in credit. */
export function accountBalanceOf(books: Books, customerId: RecordId): MoneyAmount {
  return accountBalance(books, customerId, {})
}

/** The customer's balance without this document. Below 0 where he is in credit. */
export function priorBalanceOf(books: Books, customerId: RecordId, invoiceId: RecordId): MoneyAmount {
  return accountBalance(books, customerId, { exceptId: invoiceId })
}

type Supposed = Pick<Books, 'payments' | 'entries'> & { readonly exceptId?: RecordId }

function accountBalance(
  books: Books,
  customerId: RecordId,
  { payments = NO_ROWS, entries = NO_ROWS, exceptId }: Supposed,
): MoneyAmount {
  const documents = documentsOf(books, customerId)
  const hisPayments = documents.flatMap(({ id }) => paymentsByInvoice(books.payments).get(id) ?? NO_ROWS)
  const isHis = (entry: PartyEntry) => entry.party === 'customer' && entry.partyId === customerId

  const paid = paidByInvoice(replacing(hisPayments, payments))
  return customerBalance(
    documents.map(({ id, type, total }) => ({ id, type, total, paid: paid.get(id) ?? 0 })),
    replacing(entriesByCustomer(books.entries).get(customerId), entries).filter(isHis),
    exceptId,
  )
}

function replacing<Row extends { readonly id: RecordId }>(stored: Rows<Row>, given: readonly Row[]): Row[] {
  const replaced = new Set(given.map(({ id }) => id))
  return [...(stored ?? NO_ROWS).filter(({ id }) => !replaced.has(id)), ...given]
}
