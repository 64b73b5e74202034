/** Voids: a deleted document or voucher leaves its number taken, and a restored one takes it back. */
import type { Books } from '@/core/books'
import { type MoneyRecord, type VoucherKind, vouchersOf, voucherVoidsOf } from '@/core/parties/voucherNumbers'
import { NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type VoidedPaper, type VoidRecord, voidId } from '@/core/sales/documentNumbers'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { isoTime } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

type VoidedVoucher = Omit<VoidedPaper, 'kind' | 'number'> & {
  readonly kind: VoucherKind
  readonly number: number | string
}

/** `recordId` is a row that bore the number. */
export function recordMoneyVoid(
  writes: WriteBatch,
  { kind, number, date, total, party }: VoidedVoucher,
  recordId: RecordId,
): void {
  putVoid(writes, { kind, number: String(number), date, total, party: party || undefined }, recordId)
}

/** Voids the numbers that no other row carries, unless the caller voids a whole voucher himself. */
export function voidIfLastOfSerial(
  writes: WriteBatch,
  books: Books,
  record: MoneyRecord,
  voidedByCaller = false,
): void {
  if (voidedByCaller) return
  for (const paper of voucherVoidsOf(books, record)) putVoid(writes, paper, record.id)
}

export function putVoid(writes: WriteBatch, paper: VoidedPaper, recordId: RecordId): void {
  const row = { id: voidId(paper, recordId), ...paper, deletedAt: isoTime(), deletedBy: requireUid() }
  batchPut(writes, 'voids', withoutAbsent(row))
}

/** A receipt that happens to bear the same number stays void. */
export function unvoidDocument(writes: WriteBatch, { number }: Pick<InvoiceRecord, 'number'>): void {
  removeVoids(writes, (row) => row.number === number && row.kind !== 'receipt' && row.kind !== 'payout')
}

export function unvoidMoney(
  writes: WriteBatch,
  record: Pick<MoneyRecord, 'receiptNumber' | 'payoutNumber'>,
): void {
  for (const { kind, number } of vouchersOf(record)) {
    removeVoids(writes, (row) => row.kind === kind && row.number === String(number))
  }
}

function removeVoids(writes: WriteBatch, isLifted: (row: VoidRecord) => boolean): void {
  for (const { id } of (getData().voids ?? NO_ROWS).filter(isLifted)) batchDelete(writes, 'voids', id)
}
