/**
 * What is still owed, as a receipt states it. These are asked between two writes, when every list is new,
 * so each makes one pass over the lists and builds no index.
 */
import type { Books } from '@/core/books'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { customerBalance } from './balances'
import type { PartyEntry } from './partyEntry'
import { type Payment, paidByInvoice } from './payment'

const invoiceIn = (books: Books, invoiceId: RecordId) => books.invoices?.find(({ id }) => id === invoiceId)

export function customerOfInvoice(books: Books, invoiceId: RecordId): RecordId | undefined {
  return invoiceIn(books, invoiceId)?.customerId
}

/** Below zero where the document was overpaid. */
export function invoiceRemainingFor(books: Books, invoiceId: RecordId): MoneyAmount {
  const paid = sumOf(books.payments, (payment) => (payment.invoiceId === invoiceId ? payment.amount : 0))
  return (invoiceIn(books, invoiceId)?.total ?? 0) - paid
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
  const documents = books.invoices?.filter((invoice) => invoice.customerId === customerId) ?? NO_ROWS
  const documentIds = new Set(documents.map(({ id }) => id))
  const paysHim = (payment: Payment) => documentIds.has(payment.invoiceId)
  const isHis = (entry: PartyEntry) => entry.party === 'customer' && entry.partyId === customerId

  const paid = paidByInvoice(replacing(books.payments?.filter(paysHim), payments))
  const balance = customerBalance(
    documents.map(({ id, type, total }) => ({ id, type, total, paid: paid.get(id) ?? 0 })),
    replacing(books.entries?.filter(isHis), entries).filter(isHis),
  )
  return Math.max(0, balance)
}

function replacing<Row extends { readonly id: RecordId }>(stored: Rows<Row>, given: readonly Row[]): Row[] {
  const replaced = new Set(given.map(({ id }) => id))
  return [...(stored ?? NO_ROWS).filter(({ id }) => !replaced.has(id)), ...given]
}
