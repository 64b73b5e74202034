/** The records that go with a deleted one. Found through indexes, since one run may ask for thousands. */
import type { Books } from '@/core/books'
import type { Cheque } from '@/core/money/cheques'
import { entriesByCustomer, type PartyEntry, pairedCreditEntries } from '@/core/parties/partyEntry'
import { groupedBy, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type Payment, paymentsByInvoice } from '@/core/sales/payment'
import { movesByDocument, type StockMove } from '@/core/stock/stockMove'

const entriesByBatch = groupedBy((entry: PartyEntry) => entry.batchId)

const clearedChequesByRecord = groupedBy((cheque: Cheque) =>
  cheque.status === 'cleared' ? cheque.paymentId : undefined,
)

export function paymentsOfInvoice(books: Books, invoiceId: RecordId): readonly Payment[] {
  return paymentsByInvoice(books.payments).get(invoiceId) ?? NO_ROWS
}

export function movesOfInvoice(books: Books, invoiceId: RecordId): readonly StockMove[] {
  return movesByDocument(books.stockMoves).get(invoiceId) ?? NO_ROWS
}

function entriesOfBatch(books: Books, batchId = ''): readonly PartyEntry[] {
  return entriesByBatch(books.entries).get(batchId) ?? NO_ROWS
}

export function creditSpentBy(books: Books, payments: readonly Payment[]): PartyEntry[] {
  const candidates = new Set(payments.flatMap(({ batchId }) => entriesOfBatch(books, batchId)))
  return pairedCreditEntries(payments, [...candidates])
}

export function exchangeDifferencesOf(books: Books, expenseId: RecordId): PartyEntry[] {
  return entriesOfBatch(books, expenseId).filter((entry) => entry.kind === 'fx')
}

export function entriesOfCustomer(books: Books, customerId: RecordId): readonly PartyEntry[] {
  return entriesByCustomer(books.entries).get(customerId) ?? NO_ROWS
}

/** The cheque whose money this payment, credit entry or expense is. */
export function chequeClearedBy(books: Books, recordId: RecordId): Cheque | undefined {
  return clearedChequesByRecord(books.cheques).get(recordId)?.[0]
}
