/** Deleting a payment into the trash, and putting it back. The credit that it spent goes and comes with it. */
import { refuseIfSettled, reopenChequeFor } from '@/books/frame/moneyRecords'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { trailDelete, untrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { unvoidMoney, voidIfLastOfSerial } from '@/books/frame/voids'
import { clearTrash, writeTrash } from '@/books/frame/writeTrash'
import { paymentSnapshot } from '@/core/activity/snapshots'
import { pairedCreditEntries } from '@/core/parties/partyEntry'
import type { RecordId } from '@/core/records/record'
import type { DeletedPayment, TrashGroup } from '@/core/trash/trashItem'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { requireUid } from '@/store/writes/paths'
import { putDoc, removeDoc } from '@/store/writes/primitives'

type DeleteOptions = {
  readonly auditReason?: string
  /** The caller deletes a whole receipt, and voids its number once. */
  readonly voidedByCaller?: boolean
  readonly trash?: TrashGroup
}

export function deletePayment(
  id: RecordId,
  { auditReason, voidedByCaller, trash }: DeleteOptions = {},
): Promise<DeletedPayment | undefined> {
  return inTurn(async () => {
    requireUid()
    const before = getData()
    const payment = storedRow('payments', id)
    if (!payment) return undefined
    await assertPeriodOpen(payment.date)
    refuseIfSettled([id])

    const entries = pairedCreditEntries([payment], before.entries)
    await removeDoc('payments', id)
    await trailDelete('payments', payment)
    recordAudit({
      action: 'delete',
      coll: 'payments',
      docId: id,
      label: 'دفعة',
      amount: payment.amount,
      before: paymentSnapshot(payment),
      reason: auditReason,
    })
    await voidIfLastOfSerial(before, payment, voidedByCaller)
    await reopenChequeFor(id)
    for (const entry of entries) await removeDoc('entries', entry.id)
    await writeTrash(before, { kind: 'payment', id }, { kind: 'payment', payment, entries }, trash)
    return { payment, entries }
  })
}

/** A cheque that the deletion reopened stays pending. */
export async function restorePayment({ payment, entries }: DeletedPayment): Promise<void> {
  await assertPeriodOpen(payment.date, ...entries.map(({ date }) => date))

  await putDoc('payments', payment)
  await untrail('payments', payment.id)
  await unvoidMoney(payment)
  for (const entry of entries) await putDoc('entries', entry)
  await clearTrash('payment', payment.id)
}
