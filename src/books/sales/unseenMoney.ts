/**
 * Customers' money that phones wrote unseen by each other: payments of a sale that another had deleted, and a cheque that two had
 * cleared while they knew of other debts.
 */
import { addDeletion } from '@/books/frame/deletion'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { trashDoc } from '@/books/frame/writeTrash'
import type { Books } from '@/core/books'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { isFromDeposit } from '@/core/rentals/leaseDeposits'
import { voidedRecordId } from '@/core/sales/documentNumbers'
import { type Payment, paymentsByInvoice } from '@/core/sales/payment'
import { creditSpentBy, isSameCollection, rowsOfGroup } from '@/core/trash/companions'
import { asCredit } from '@/core/trash/stayingMoney'
import { type DeletedInvoice, newTrashGroup, type TrashItem, trashId } from '@/core/trash/trashItem'
import { isServerFresh } from '@/store/live/freshness'
import { readDoc } from '@/store/live/reads'
import { getData } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { requireShopUid } from '@/store/writes/paths'

export function hasUnseenMoney(books: Books): boolean {
  return deletedYetPaid(books).length > 0 || clearedTwice(books).length > 0
}

export function settleUnseenMoney(): Promise<void> {
  return inTurn(async () => {
    if (!isServerFresh(['invoices', 'payments', 'entries', 'cheques'])) return
    for (const id of deletedYetPaid(getData())) await keepAsCredit(id)
    const again = clearedTwice(getData())
    if (again.length === 0) return
    const trash = newTrashGroup('صك صُرف من هاتفين')
    await together((writes) => {
      for (const row of again)
        addDeletion(writes, 'invoiceId' in row ? 'payment' : 'entry', row.id, { trash })
    })
  })
}

function deletedYetPaid({ voids = NO_ROWS, invoices, payments }: Books): readonly RecordId[] {
  const paid = paymentsByInvoice(payments)
  return voids.map(voidedRecordId).filter((id) => paid.has(id) && !byId(invoices).has(id))
}

/** Only the collection that the cheque names is its money. */
function clearedTwice(books: Books): readonly (Payment | PartyEntry)[] {
  return (books.cheques ?? NO_ROWS).flatMap(({ paymentId = '' }) => {
    const named = byId(books.payments).get(paymentId) ?? byId(books.entries).get(paymentId)
    if (!named?.groupId) return []
    return rowsOfGroup(books, named.groupId).filter((row) => !isSameCollection(row, named))
  })
}

/** What the deletion knew of is in the trash, or was kept by it. */
async function keepAsCredit(saleId: RecordId): Promise<void> {
  const { invoice, payments, stayed = NO_ROWS } = (await deletedSale(saleId)) ?? {}
  if (invoice?.type !== 'sale' || !invoice.customerId) return
  const known = new Set([...(payments ?? NO_ROWS), ...stayed].map(({ id }) => id))
  const late = (paymentsByInvoice(getData().payments).get(saleId) ?? NO_ROWS).filter(
    ({ id }) => !known.has(id),
  )
  if (late.length === 0) return
  await together((writes) => {
    for (const payment of late) {
      batchDelete(writes, 'payments', payment.id)
      if (!payment.fromBalance && !isFromDeposit(payment))
        batchPut(writes, 'entries', asCredit(payment, invoice.customerId))
    }
    for (const { id } of creditSpentBy(getData(), late)) batchDelete(writes, 'entries', id)
  })
}

async function deletedSale(id: RecordId): Promise<DeletedInvoice | undefined> {
  const found = await readDoc(trashDoc(requireShopUid(), trashId('invoice', id)))
  const { payload } = (found?.data() ?? {}) as Partial<TrashItem>
  return payload?.kind === 'invoice' ? payload : undefined
}
