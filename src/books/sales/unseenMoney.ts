/**
 * Customers' money that phones wrote unseen by each other: payments of a sale that another had deleted or given to somebody else,
 * those that another had moved to their true payer, receipts that another had voided, and a cheque that two had cleared while they
 * knew of other debts.
 */
import { addDeletion } from '@/books/frame/deletion'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { trashDoc } from '@/books/frame/writeTrash'
import type { Books } from '@/core/books'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { trailByCollection } from '@/core/records/trail'
import { isFromDeposit } from '@/core/rentals/leaseDeposits'
import { type VoidRecord, voidedRecordId } from '@/core/sales/documentNumbers'
import { reassignedSales } from '@/core/sales/invoice'
import { type Payment, paymentsByInvoice } from '@/core/sales/payment'
import { creditSpentBy, isSameCollection, paymentsOfInvoice, rowsOfGroup } from '@/core/trash/companions'
import { asCredit } from '@/core/trash/stayingMoney'
import { type DeletedInvoice, newTrashGroup, type TrashItem, trashId } from '@/core/trash/trashItem'
import { compareText } from '@/core/values/arabicText'
import type { WriteBatch } from '@/platform/database/types'
import { isServerFresh } from '@/store/live/freshness'
import { readDoc } from '@/store/live/reads'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { requireShopUid } from '@/store/writes/paths'

export function hasUnseenMoney(books: Books): boolean {
  const finds = [deletedYetPaid, paidForAnother, movedYetPaid, voidedYetKept, clearedTwice]
  return finds.some((find) => find(books).length > 0)
}

export function settleUnseenMoney(): Promise<void> {
  return inTurn(async () => {
    if (!isServerFresh(['invoices', 'payments', 'entries', 'cheques', 'trail'])) return
    for (const paper of deletedYetPaid(getData())) await settleLate(paper)
    const [strayed, voided] = [paidForAnother(getData()), voidedYetKept(getData())]
    const moved = movedYetPaid(getData())
    if (strayed.length + voided.length + moved.length > 0) {
      await together((writes) => {
        for (const { id } of moved) batchDelete(writes, 'payments', id)
        for (const payment of strayed) leaveSale(writes, payment, payment.payerId)
        for (const { id } of [...creditSpentBy(getData(), strayed), ...voided])
          batchDelete(writes, 'entries', id)
      })
    }
    const again = clearedTwice(getData())
    if (again.length === 0) return
    const trash = newTrashGroup('صك صُرف من هاتفين')
    await together((writes) => {
      for (const row of again)
        addDeletion(writes, 'invoiceId' in row ? 'payment' : 'entry', row.id, { trash })
    })
  })
}

function deletedYetPaid({ voids = NO_ROWS, invoices, payments }: Books): readonly VoidRecord[] {
  const paid = paymentsByInvoice(payments)
  return voids.filter((paper) => {
    const id = voidedRecordId(paper)
    return paid.has(id) && !byId(invoices).has(id)
  })
}

function paidForAnother({ invoices, payments }: Books): readonly Payment[] {
  return reassignedSales(invoices).flatMap(({ id, customerId }) => {
    const paid = paymentsByInvoice(payments).get(id) ?? NO_ROWS
    return paid.filter(({ payerId }) => payerId && payerId !== customerId)
  })
}

/** Money that is another customer's by now, while a phone that had not seen this put it back on the sale. */
function movedYetPaid({ entries, payments }: Books): readonly PartyEntry[] {
  return entries?.filter(({ id, moved }) => moved && byId(payments).has(id)) ?? NO_ROWS
}

/**
 * What stayed of a receipt as credit, because its sale was deleted or given away, or the money was another's, while another phone
 * voided the receipt.
 */
function voidedYetKept({ trail, entries }: Books): readonly PartyEntry[] {
  const voided = (['payments', 'entries'] as const).flatMap(
    (name) => trailByCollection(trail).get(name) ?? NO_ROWS,
  )
  return voided.flatMap(({ coll, docId, at }) => {
    const credit = byId(entries).get(docId)
    const isKept = coll === 'payments' ? credit?.wasPayment : credit?.moved
    // A cheque that is cashed anew brings its money under the same id.
    return credit && isKept && compareText(credit.createdAt, at) < 0 ? credit : NO_ROWS
  })
}

/** Only the collection that the cheque names is its money. */
function clearedTwice(books: Books): readonly (Payment | PartyEntry)[] {
  return (books.cheques ?? NO_ROWS).flatMap(({ paymentId = '' }) => {
    const named = byId(books.payments).get(paymentId) ?? byId(books.entries).get(paymentId)
    if (!named?.groupId) return []
    return rowsOfGroup(books, named.groupId).filter((row) => !isSameCollection(row, named))
  })
}

/**
 * As if the deletion had known of it: what a customer paid stays as his credit, other money follows its sale into the trash.
 * What the deletion did know of has only come back, and goes again.
 */
async function settleLate(paper: VoidRecord): Promise<void> {
  const saleId = voidedRecordId(paper)
  const found = await readDoc(trashDoc(requireShopUid(), trashId('invoice', saleId)))
  // Without an answer it waits. Meanwhile another phone may have restored the sale.
  if (!found || storedRow('invoices', saleId)) return
  const { payload } = (found.data() ?? {}) as Partial<TrashItem>
  const { invoice, payments = NO_ROWS, stayed = NO_ROWS }: Partial<DeletedInvoice> = payload ?? {}
  const known = [...payments, ...stayed]
  const customerId = paper.kind === 'sale' ? (invoice?.customerId ?? paper.customerId) : undefined
  const late = paymentsOfInvoice(getData(), saleId)
  const trash = newTrashGroup(`دفعة وصلت بعد حذف فاتورتها #${paper.number}`)
  await together((writes) => {
    for (const payment of late) {
      const { payerId } = payment
      // A cheque's money has the same id on every phone that clears it.
      const isKnown = known.some(({ id, createdAt }) => id === payment.id && createdAt === payment.createdAt)
      if (isKnown) batchDelete(writes, 'payments', payment.id)
      else if (payerId || customerId) leaveSale(writes, payment, payerId || customerId)
      else addDeletion(writes, 'payment', payment.id, { trash })
    }
    for (const { id } of creditSpentBy(getData(), late)) batchDelete(writes, 'entries', id)
  })
}

/** Money stays with whoever paid it. */
function leaveSale(writes: WriteBatch, payment: Payment, customerId: RecordId | undefined): void {
  batchDelete(writes, 'payments', payment.id)
  if (!payment.fromBalance && !isFromDeposit(payment))
    batchPut(writes, 'entries', asCredit(payment, customerId))
}
