/**
 * Numbering receipts and payout vouchers. A number is taken when a voucher is first printed or shared, and
 * asking again gives the same one. Whatever the books do not hold gets none.
 */

import { currentSeriesField, nextSerial } from '@/books/frame/numbering'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { accountRemainingFor, customerOfInvoice, invoiceRemainingFor } from '@/core/parties/remaining'
import type { RecordId } from '@/core/records/record'
import type { Payment } from '@/core/sales/payment'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

type Issued = Promise<number | undefined>

const COUNTER_OF = { receiptNumber: 'nextReceiptNumber', payoutNumber: 'nextPayoutNumber' } as const

/** A payment that was collected together with others is numbered with them. */
export function issueReceiptNumber(paymentId: RecordId): Issued {
  return inTurn(async () => {
    requireUid()
    const payment = storedRow('payments', paymentId)
    if (!payment || payment.receiptNumber) return payment?.receiptNumber
    if (payment.groupId) return numberReceiptOf(payment.groupId)

    const receipt = await nextSerial('nextReceiptNumber')
    const remainingAtIssue =
      payment.remainingAtIssue ?? Math.max(0, invoiceRemainingFor(getData(), payment.invoiceId))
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

async function numberTogether(
  field: keyof typeof COUNTER_OF,
  payments: readonly Payment[],
  entries: readonly PartyEntry[],
): Issued {
  requireUid()
  const [[payment], [entry]] = [payments, entries]
  const issued = payment?.[field] ?? entry?.[field]
  if (issued || !(payment || entry)) return issued

  const serial = await nextSerial(COUNTER_OF[field])
  const customerId = entry?.partyId ?? (payment && customerOfInvoice(getData(), payment.invoiceId))
  const owedNow = customerId ? accountRemainingFor(getData(), customerId) : 0
  const stamp = ({ remainingAtIssue = owedNow }) => ({
    [field]: serial.value,
    ...currentSeriesField(),
    remainingAtIssue,
  })
  await together((writes) => {
    for (const row of payments) batchMerge(writes, 'payments', row.id, stamp(row))
    for (const row of entries) batchMerge(writes, 'entries', row.id, stamp(row))
    serial.take(writes)
  })
  return serial.value
}
