/** Deleting a sales document with its money and its stock moves, and putting all of that back. */

import { auditLabelOf } from '@/books/frame/auditLabel'
import { refuseIfSettled, reopenChequeFor } from '@/books/frame/moneyRecords'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { refuseWhileEffectsLoad } from '@/books/frame/stillLoading'
import { inTurn } from '@/books/frame/turns'
import { recordVoid, unvoidDocument } from '@/books/frame/voids'
import { clearTrash, writeTrash } from '@/books/frame/writeTrash'
import { postMoves } from '@/books/stock/postMoves'
import { invoiceSnapshot } from '@/core/activity/snapshots'
import { pairedCreditEntries } from '@/core/parties/partyEntry'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { DeletedInvoice, TrashGroup } from '@/core/trash/trashItem'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { putDoc, removeDoc } from '@/store/writes/primitives'
import { storedPaymentsOf } from './paymentsOf'
import { storedMovesOf } from './stockEffects'

type DeleteOptions = { readonly auditReason?: string; readonly trash?: TrashGroup }

/** Its number stays taken. Gives all that was removed, for an undo. */
export function deleteInvoice(
  id: RecordId,
  { auditReason, trash }: DeleteOptions = {},
): Promise<DeletedInvoice | undefined> {
  return inTurn(async () => {
    requireUid()
    const before = getData()
    const invoice = storedRow('invoices', id)
    if (!invoice) return undefined
    refuseWhileEffectsLoad()
    const payments = storedPaymentsOf(id)
    await assertPeriodOpen(invoice.date, ...payments.map(({ date }) => date))
    refuseIfSettled(payments.map((payment) => payment.id))

    const entries = pairedCreditEntries(payments, before.entries)
    const deleted = { invoice, payments, moves: storedMovesOf(id), entries }
    await removeMoney(deleted)
    await postMoves({ paper: (writes) => batchDelete(writes, 'invoices', id), removed: deleted.moves })
    await recordVoid(invoice)
    auditDeletion(invoice, auditReason)
    await writeTrash(before, { kind: 'invoice', id }, { kind: 'invoice', ...deleted }, trash)
    return deleted
  })
}

async function removeMoney({ payments, entries }: DeletedInvoice): Promise<void> {
  for (const { id } of payments) await removeDoc('payments', id)
  for (const { id } of entries) await removeDoc('entries', id)
  for (const { id } of payments) await reopenChequeFor(id)
}

function auditDeletion(invoice: InvoiceRecord, reason: string | undefined): void {
  recordAudit({
    action: 'delete',
    coll: 'invoices',
    docId: invoice.id,
    label: auditLabelOf(invoice),
    amount: invoice.total,
    before: invoiceSnapshot(invoice),
    reason,
  })
}

export function restoreInvoice({
  invoice,
  payments,
  moves,
  entries = NO_ROWS,
}: Omit<DeletedInvoice, 'entries'> & Partial<DeletedInvoice>): Promise<void> {
  return inTurn(async () => {
    requireUid()
    await assertPeriodOpen(invoice.date, ...payments.map(({ date }) => date))

    // Restored already, by a second tap or from the trash: its goods must not leave the stock twice.
    if (!storedRow('invoices', invoice.id)) {
      await postMoves({ paper: (writes) => batchPut(writes, 'invoices', invoice), written: moves })
      await unvoidDocument(invoice)
      for (const payment of payments) await putDoc('payments', payment)
      for (const entry of entries) await putDoc('entries', entry)
    }
    await clearTrash('invoice', invoice.id)
  })
}
