/** Voids: a deleted document or voucher leaves its number taken, and a restored one takes it back. */
import type { Books } from '@/core/books'
import { type MoneyRecord, type VoucherKind, vouchersOf, voucherVoidsOf } from '@/core/parties/voucherNumbers'
import { NO_ROWS } from '@/core/records/lists'
import { newId, withoutAbsent } from '@/core/records/record'
import { type VoidedPaper, type VoidRecord, voidOfDocument } from '@/core/sales/documentNumbers'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { isoTime } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { putDoc, removeDoc } from '@/store/writes/primitives'

type VoidedVoucher = Omit<VoidedPaper, 'kind' | 'number'> & {
  readonly kind: VoucherKind
  readonly number: number | string
}

export function recordVoid(invoice: InvoiceRecord): Promise<void> {
  return putVoid(voidOfDocument(invoice))
}

export function recordMoneyVoid({ kind, number, date, total, party }: VoidedVoucher): Promise<void> {
  return putVoid({ kind, number: String(number), date, total, party: party || undefined })
}

/** Voids the numbers that no other row carries, unless the caller voids a whole voucher himself. */
export async function voidIfLastOfSerial(
  books: Books,
  record: MoneyRecord,
  voidedByCaller = false,
): Promise<void> {
  if (voidedByCaller) return
  for (const paper of voucherVoidsOf(books, record)) await putVoid(paper)
}

async function putVoid(paper: VoidedPaper): Promise<void> {
  await putDoc(
    'voids',
    withoutAbsent({ id: newId(), ...paper, deletedAt: isoTime(), deletedBy: requireUid() }),
  )
}

/** A receipt that happens to bear the same number stays void. */
export function unvoidDocument({ number }: Pick<InvoiceRecord, 'number'>): Promise<void> {
  return removeVoids((row) => row.number === number && row.kind !== 'receipt' && row.kind !== 'payout')
}

export async function unvoidMoney(
  record: Pick<MoneyRecord, 'receiptNumber' | 'payoutNumber'>,
): Promise<void> {
  for (const { kind, number } of vouchersOf(record)) {
    await removeVoids((row) => row.kind === kind && row.number === String(number))
  }
}

async function removeVoids(isLifted: (row: VoidRecord) => boolean): Promise<void> {
  for (const { id } of (getData().voids ?? NO_ROWS).filter(isLifted)) await removeDoc('voids', id)
}
