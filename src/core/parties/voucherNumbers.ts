/**
 * The numbers of receipts and payout vouchers. Several rows may share one,
 * and it is given up, as a void, only when the last of them is deleted.
 */
import type { Books } from '@/core/books'
import { byId, groupedBy } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { VoidedPaper } from '@/core/sales/documentNumbers'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { PartyKind } from './partyEntry'

export type VoucherKind = 'receipt' | 'payout'

/** A payment, a party entry, an expense or a transfer. */
export type MoneyRecord = {
  readonly id: RecordId
  readonly date: IsoDay
  readonly amount: MoneyAmount
  readonly receiptNumber?: number
  readonly payoutNumber?: number
  readonly invoiceId?: RecordId
  readonly party?: PartyKind
  readonly partyId?: RecordId
  readonly supplierId?: RecordId
}

type Voucher = { readonly kind: VoucherKind; readonly number: number }

/** The vouchers that were issued for a record, the receipt first. */
export function vouchersOf(record: Pick<MoneyRecord, 'receiptNumber' | 'payoutNumber'>): Voucher[] {
  const vouchers: Voucher[] = []
  if (record.receiptNumber) vouchers.push({ kind: 'receipt', number: record.receiptNumber })
  if (record.payoutNumber) vouchers.push({ kind: 'payout', number: record.payoutNumber })
  return vouchers
}

const ROWS_BY_NUMBER = {
  receipt: groupedBy((row: MoneyRecord) => row.receiptNumber),
  payout: groupedBy((row: MoneyRecord) => row.payoutNumber),
}

/** The stored rows that carry a voucher's number. */
export function rowsWithSerial(books: Books, { kind, number }: Voucher): MoneyRecord[] {
  const { payments, entries, expenses, transfers } = books
  const lists = kind === 'receipt' ? [payments, entries] : [payments, entries, expenses, transfers]
  return lists.flatMap((rows) => ROWS_BY_NUMBER[kind](rows).get(number) ?? [])
}

/** Who paid or was paid, as a void names him. */
export function moneyPartyName(books: Books, record: MoneyRecord): string | undefined {
  const { invoiceId, party, partyId = '', supplierId = '' } = record
  if (invoiceId) return byId(books.invoices).get(invoiceId)?.customerName || undefined
  if (party === 'customer') return byId(books.customers).get(partyId)?.name
  return byId(books.suppliers).get(party === 'supplier' ? partyId : supplierId)?.name
}

/** The voids that deleting a record leaves. `isGone` names other rows that go with it. */
export function voucherVoidsOf(
  books: Books,
  record: MoneyRecord,
  isGone: (id: RecordId) => boolean = () => false,
): VoidedPaper[] {
  const isGivenUp = (voucher: Voucher) =>
    rowsWithSerial(books, voucher).every(({ id }) => id === record.id || isGone(id))
  return vouchersOf(record)
    .filter(isGivenUp)
    .map(({ kind, number }) =>
      withoutAbsent({
        number: String(number),
        kind,
        date: record.date,
        total: Math.abs(record.amount),
        party: moneyPartyName(books, record),
      }),
    )
}
