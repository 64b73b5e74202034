/** What else names a payment, an entry or an expense, and so has a say when it is changed or deleted. */
import { settledPaymentIds } from '@/core/money/settlement'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { NO_ROWS, recordsWith } from '@/core/records/lists'
import { type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import type { Payment } from '@/core/sales/payment'
import { chequeClearedBy, chequeReturnedBy, type MoneyRow, standingPartOf } from '@/core/trash/companions'
import { LedgerRefusal } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'

/** A payout of the bank was booked for the sum of its payments, so none of them may change. */
export function refuseIfSettled(paymentIds: readonly RecordId[]): void {
  const settled = settledPaymentIds(getData().settlements)
  if (paymentIds.some((id) => settled.has(id))) {
    throw new LedgerRefusal('هذه العملية ضمن مستحقات بطاقات سُجّل استلامها. تراجع عن الاستلام أولًا، ثم عدّلها.')
  }
}

/** Money that the bank took back with its cheque would leave the books twice. What it had paid as credit may go. */
export function refuseIfBounced(ids: readonly RecordId[]): void {
  const rows = ids.map((id) => storedRow('payments', id) ?? storedRow('entries', id))
  if (rows.some((row) => row?.bounced && !row.fromBalance)) {
    throw new LedgerRefusal(
      'أرجع المصرف صك هذه الدفعة، فعاد مبلغها دينًا على الزبون. احذف حركة «صك مرتجع» من حسابه أولًا.',
    )
  }
}

/** With all the records that carried its money gone, a cleared cheque is a promise again. */
export function reopenChequeFor(
  writes: WriteBatch,
  record: MoneyRow,
  isGone: (id: RecordId) => boolean,
): void {
  const cheque = chequeClearedBy(getData(), record.id)
  if (!cheque) return
  const paymentId = standingPartOf(getData(), record, isGone)
  batchMerge(writes, 'cheques', cheque.id, paymentId ? { paymentId } : { status: 'pending', ...NO_MONEY })
}

/**
 * What a bounced cheque had paid is owed again, for as long as the entry stands that takes its money back. Without that entry the
 * cheque is a cleared one.
 */
export function markBounced(writes: WriteBatch, entry: PartyEntry, isOwedAgain: boolean): void {
  const { bounces = NO_ROWS } = entry
  for (const name of ['payments', 'entries'] as const) {
    for (const { id } of recordsWith<StoredRecord>(bounces, getData()[name])) {
      batchMerge(writes, name, id, { bounced: isOwedAgain || undefined })
    }
  }
  const cheque = chequeReturnedBy(getData(), entry)
  const [paymentId = ''] = bounces
  const money = storedRow('payments', paymentId) ?? storedRow('entries', paymentId)
  if (!cheque || !money) return
  const cleared = { status: 'cleared', clearedAt: money.createdAt, paymentId }
  batchMerge(writes, 'cheques', cheque.id, isOwedAgain ? { status: 'bounced', ...NO_MONEY } : cleared)
}

/** What comes back from the trash: the entry that takes its money back may have come or gone since it was deleted. */
export function asBouncedNow<Row extends Payment | PartyEntry>(row: Row): Row {
  const bounced = getData().entries?.some(({ bounces }) => bounces?.includes(row.id)) || undefined
  return row.bounced === bounced ? row : withoutAbsent({ ...row, bounced })
}

const NO_MONEY = { clearedAt: undefined, paymentId: undefined }
