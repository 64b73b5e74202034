/** The records that go with a deleted one. Found through indexes, since one run may ask for thousands. */
import type { Books } from '@/core/books'
import type { Cheque } from '@/core/money/cheques'
import { entriesByCustomer, type PartyEntry, pairedCreditEntries } from '@/core/parties/partyEntry'
import { byId, groupedBy, NO_ROWS } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import { type Payment, paymentsByInvoice } from '@/core/sales/payment'
import { movesByDocument, type StockMove } from '@/core/stock/stockMove'

const entriesByBatch = groupedBy((entry: PartyEntry) => entry.batchId)

const chequesByRecord = groupedBy(({ paymentId }: Cheque) => paymentId)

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

/** Of the entry with which a return takes back the discount that its goods had been given. */
export function waivedBackId(returnId: RecordId): RecordId {
  return `${returnId}-waived`
}

export function waivedBackWith(books: Books, returnId: RecordId): PartyEntry | undefined {
  return byId(books.entries).get(waivedBackId(returnId))
}

const besideOn = (saleId: RecordId) => `-credit-${saleId}`

/** Of the credit that pays the rest of a sale together with this payment, which may be on another. */
export function creditBatchBeside(paymentId: RecordId, saleId: RecordId): RecordId {
  return paymentId + besideOn(saleId)
}

const creditByPaymentBeside = groupedBy(({ batchId, invoiceId }: Payment) => {
  const ending = besideOn(invoiceId)
  return batchId?.endsWith(ending) ? batchId.slice(0, -ending.length) : undefined
})

export function creditPaidBeside(books: Books, { id }: Payment): readonly Payment[] {
  return creditByPaymentBeside(books.payments).get(id) ?? NO_ROWS
}

export function exchangeDifferencesOf(books: Books, expenseId: RecordId): PartyEntry[] {
  return entriesOfBatch(books, expenseId).filter((entry) => entry.kind === 'fx')
}

export function entriesOfCustomer(books: Books, customerId: RecordId): readonly PartyEntry[] {
  return entriesByCustomer(books.entries).get(customerId) ?? NO_ROWS
}

const paymentsByGroup = groupedBy((payment: Payment) => payment.groupId)

const entriesByGroup = groupedBy((entry: PartyEntry) => entry.groupId)

export type MoneyRow = Pick<StoredRecord, 'id' | 'createdAt'> & { readonly groupId?: RecordId }

/** Whether one moment brought both in. A cheque that is cashed anew bears the same group again. */
export function isSameCollection(a: MoneyRow, b: MoneyRow | undefined): boolean {
  return Boolean(a.groupId) && a.groupId === b?.groupId && a.createdAt === b?.createdAt
}

/** All that one receipt was given for. */
export function rowsOfGroup(books: Books, groupId: RecordId): (Payment | PartyEntry)[] {
  const payments = paymentsByGroup(books.payments).get(groupId) ?? NO_ROWS
  const entries = entriesByGroup(books.entries).get(groupId) ?? NO_ROWS
  return [...payments, ...entries]
}

function otherPartsOf(books: Books, row: MoneyRow): (Payment | PartyEntry)[] {
  const { id, groupId } = row
  if (!groupId) return []
  return rowsOfGroup(books, groupId).filter((other) => other.id !== id && isSameCollection(row, other))
}

/**
 * Another row that the same cheque brought in. It may have paid several sales, but names only one row, and is a
 * promise again only when none of them stands.
 */
export function standingPartOf(
  books: Books,
  row: MoneyRow,
  isGone: (id: RecordId) => boolean,
): RecordId | undefined {
  return otherPartsOf(books, row).find((other) => isLeft(other, isGone))?.id
}

/** Whether neither the row itself goes, nor what it stands on. */
export function isLeft(row: Payment | PartyEntry, isGone: (id: RecordId) => boolean): boolean {
  return !isGone(row.id) && !isGone('invoiceId' in row ? row.invoiceId : row.partyId)
}

/** The cheque that brought in this row, be it the one that it names or another. */
export function chequeBehind(books: Books, row: MoneyRow): Cheque | undefined {
  const rows = [row, ...otherPartsOf(books, row)]
  return rows.flatMap(({ id }) => chequeClearedBy(books, id) ?? [])[0]
}

/** Of the entry that takes the money of a cleared cheque back, once its month is closed. */
export function returnedEntryId(chequeId: RecordId): RecordId {
  return `${chequeId}-returned`
}

const chequesByReturn = groupedBy(({ id }: Cheque) => returnedEntryId(id))

export function chequeReturnedBy(books: Books, { id }: PartyEntry): Cheque | undefined {
  return chequesByReturn(books.cheques).get(id)?.[0]
}

/** The cheque whose money this payment, credit entry or expense is. */
export function chequeClearedBy(books: Books, recordId: RecordId): Cheque | undefined {
  return chequesByRecord(books.cheques).get(recordId)?.[0]
}
