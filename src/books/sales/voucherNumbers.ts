/**
 * Numbering receipts and payout vouchers. A number is taken when a voucher is first printed or shared, and
 * asking again gives the same one. Whatever the books do not hold gets none.
 */

import { currentSeriesField, nextSerial } from '@/books/frame/numbering'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { accountRemainingFor, customerOfInvoice } from '@/core/parties/remaining'
import { type MoneyRecordRef, moneyRecordView } from '@/core/parties/vouchers'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { Payment } from '@/core/sales/payment'
import type { CapabilitySet } from '@/core/team/capabilities'
import type { MoneyAmount } from '@/core/values/money'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

type Issued = Promise<number | undefined>

const COUNTER_OF = { receiptNumber: 'nextReceiptNumber', payoutNumber: 'nextPayoutNumber' } as const

const NOT_NUMBERED = 'تعذّر ترقيم الإيصال، فلم يُطبع. حاول مجددًا.'

/** The numbers of a record's vouchers, in their order. One that has none yet is given its number now. */
export async function issueVoucherSerial(
  record: MoneyRecordRef,
  { manageExpenses }: Pick<CapabilitySet, 'manageExpenses'>,
): Promise<string[]> {
  if (record.kind === 'expense' && !manageExpenses)
    throw new LedgerRefusal('لا تملك صلاحية إصدار إيصالات المصروفات')
  const isMissing = moneyRecordView(getData(), record)?.serials.some((serial) => !serial) ?? true
  // Of a group's rows, some may bear the number and others not.
  if (isMissing || record.kind === 'group') await issueNumbersOf(record)
  const view = moneyRecordView(getData(), record)
  if (!view) throw new LedgerRefusal('لم يُحفظ التسجيل بعد. حاول بعد لحظة.')
  if (view.serials.includes('')) throw new LedgerRefusal(NOT_NUMBERED)
  return [...view.serials]
}

async function issueNumbersOf(record: MoneyRecordRef): Promise<void> {
  if (record.kind === 'expense') await issuePayoutNumber(record.expenseId)
  else if (record.kind === 'group') {
    const isPayout = moneyRecordView(getData(), record)?.direction === 'out'
    await (isPayout ? issueGroupPayout(record.groupId) : issueGroupReceipt(record.groupId))
  } else {
    const ids = record.kind === 'payment' ? [record.paymentId] : record.paymentIds
    for (const id of ids) await issueNumberOfPayment(id)
  }
}

function issueNumberOfPayment(id: RecordId): Issued {
  const invoice = storedRow('invoices', storedRow('payments', id)?.invoiceId ?? '')
  return invoice?.type === 'return' ? issuePaymentPayoutNumber(id) : issueReceiptNumber(id)
}

/** What the receipt says is left, which its number fixes. */
function toldRemaining(record: MoneyRecordRef): MoneyAmount | undefined {
  return moneyRecordView(getData(), record)?.fields[0].remaining
}

/** A payment that was collected together with others is numbered with them. */
export function issueReceiptNumber(paymentId: RecordId): Issued {
  return inTurn(async () => {
    requireUid()
    const payment = storedRow('payments', paymentId)
    if (!payment || payment.receiptNumber) return payment?.receiptNumber
    if (payment.groupId) return numberReceiptOf(payment.groupId)

    const receipt = await nextSerial('nextReceiptNumber')
    const remainingAtIssue = toldRemaining({ kind: 'payment', paymentId }) ?? 0
    await together((writes) => {
      batchMerge(writes, 'payments', paymentId, {
        receiptNumber: receipt.value,
        ...currentSeriesField(),
        remainingAtIssue,
      })
      receipt.take(writes)
    })
    return receipt.value
  })
}

export function issueGroupReceipt(groupId: RecordId): Issued {
  return inTurn(() => numberReceiptOf(groupId))
}

/** For credit that was paid back. */
export function issueGroupPayout(groupId: RecordId): Issued {
  return inTurn(() => numberTogether('payoutNumber', [], ofGroup(getData().entries, groupId)))
}

/** For money paid back on a return. */
export function issuePaymentPayoutNumber(paymentId: RecordId): Issued {
  return issuePayoutOf('payments', paymentId)
}

export function issuePayoutNumber(expenseId: RecordId): Issued {
  return issuePayoutOf('expenses', expenseId)
}

export function issueTransferPayoutNumber(transferId: RecordId): Issued {
  return issuePayoutOf('transfers', transferId)
}

function issuePayoutOf(name: 'payments' | 'expenses' | 'transfers', id: RecordId): Issued {
  return inTurn(async () => {
    requireUid()
    const record = storedRow(name, id)
    if (!record || record.payoutNumber) return record?.payoutNumber

    const payout = await nextSerial('nextPayoutNumber')
    await together((writes) => {
      batchMerge(writes, name, id, { payoutNumber: payout.value, ...currentSeriesField() })
      payout.take(writes)
    })
    return payout.value
  })
}

function ofGroup<Row extends Payment | PartyEntry>(
  rows: readonly Row[] | undefined,
  groupId: RecordId,
): Row[] {
  return rows?.filter((row) => row.groupId === groupId) ?? []
}

function numberReceiptOf(groupId: RecordId): Issued {
  const { payments, entries } = getData()
  return numberTogether('receiptNumber', ofGroup(payments, groupId), ofGroup(entries, groupId))
}

/** A part that came back from the trash after the voucher was printed takes the number that the others bear. */
async function numberTogether(
  field: keyof typeof COUNTER_OF,
  payments: readonly Payment[],
  entries: readonly PartyEntry[],
): Issued {
  requireUid()
  const rows = [...payments, ...entries]
  const printed = rows.find((row) => row[field])
  if (rows.every((row) => row[field])) return printed?.[field]

  const serial = printed ? undefined : await nextSerial(COUNTER_OF[field])
  const number = printed?.[field] ?? serial?.value
  const series = printed ? withoutAbsent({ series: printed.series }) : currentSeriesField()
  const [[payment], [entry]] = [payments, entries]
  const customerId = entry?.partyId ?? (payment && customerOfInvoice(getData(), payment.invoiceId))
  const owedNow = customerId ? accountRemainingFor(getData(), customerId) : 0
  const { groupId = '' } = rows[0] ?? {}
  const told = toldRemaining({ kind: 'group', groupId })
  const stamp = ({ remainingAtIssue = owedNow }) => ({
    [field]: number,
    ...series,
    remainingAtIssue: told ?? remainingAtIssue,
  })
  const isMissing = (row: Payment | PartyEntry) => !row[field]
  await together((writes) => {
    for (const row of payments.filter(isMissing)) batchMerge(writes, 'payments', row.id, stamp(row))
    for (const row of entries.filter(isMissing)) batchMerge(writes, 'entries', row.id, stamp(row))
    serial?.take(writes)
  })
  return number
}
