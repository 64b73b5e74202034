/**
 * The numbers of receipts and payout vouchers. Several rows may share one,
 * and it is given up, as a void, only when the last of them is deleted.
 */
import type { Books } from '@/core/books'
import { byId, groupedBy } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { numberInSeries, type VoidedPaper } from '@/core/sales/documentNumbers'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { PartyKind } from './partyEntry'

export type VoucherKind = 'receipt' | 'payout'

/** A payment, a party entry, an expense or a transfer. */
export type MoneyRecord = {
  readonly id: RecordId
  readonly date: IsoDay
  readonly amount: MoneyAmount
  /** Of the whole collection that it is a part of. */
  readonly groupAmount?: MoneyAmount
  readonly receiptNumber?: number
  readonly payoutNumber?: number
  readonly series?: string
  readonly invoiceId?: RecordId
  readonly party?: PartyKind
  readonly partyId?: RecordId
  readonly supplierId?: RecordId
}

type Numbered = Pick<MoneyRecord, 'receiptNumber' | 'payoutNumber' | 'series'>

/** The number as it is shown: two members may both have given out a 12. */
type Voucher = { readonly kind: VoucherKind; readonly number: string }

const SERIAL_FIELDS = { receipt: 'receiptNumber', payout: 'payoutNumber' } as const

function voucherNumber(record: Numbered, kind: VoucherKind): string | undefined {
  const serial = record[SERIAL_FIELDS[kind]]
  return serial ? numberInSeries(serial, record.series) : undefined
}

/** The vouchers that were issued for a record, the receipt first. */
export function vouchersOf(record: Numbered): Voucher[] {
  return (['receipt', 'payout'] as const).flatMap((kind) => {
    const number = voucherNumber(record, kind)
    return number ? { kind, number } : []
  })
}

const ROWS_BY_NUMBER = {
  receipt: groupedBy((row: MoneyRecord) => voucherNumber(row, 'receipt')),
  payout: groupedBy((row: MoneyRecord) => voucherNumber(row, 'payout')),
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
        number,
        kind,
        date: record.date,
        total: Math.abs(record.groupAmount ?? record.amount),
        party: moneyPartyName(books, record),
      }),
    )
}
