/** Recurring personal bills, and what becomes of their due days. */
import { together } from '@/books/frame/together'
import {
  billProblem,
  type PersonalBill,
  paymentsByBill,
  SKIPPED_DAYS_KEPT,
  settledByChange,
} from '@/core/personal/bills'
import type { PfTxnFields } from '@/core/personal/transactions'
import { cleanName, cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import { clamp, roundHalfUp } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { changeRow, inPersonalSpace, refuseWhileLoading } from './space'
import { writeTxn } from './txns'

/**
 * The skipped days and the active state are no part of the input, so an edit cannot overwrite
 * them. They change through skipPfBillDue and setPfBillActive.
 */
export type PfBillInput = Omit<PersonalBill, 'id' | 'active' | 'skipped' | 'createdAt'> & {
  readonly id?: RecordId
}

/** What differs from the bill, for this one payment. The amount is in the currency of the paying account. */
export type BillPayment = Partial<Pick<PfTxnFields, 'accountId' | 'amount' | 'rate' | 'on' | 'note'>>

const MOST_REMIND_DAYS = 30

export function savePfBill(input: PfBillInput): Promise<RecordId> {
  return inPersonalSpace(async () => {
    refuseIf(billProblem(input))
    const { id = newId(), currency, rhythm, startOn, remindDays } = input
    const stored = storedRow('pfBills', id)
    // The stored row comes first, which carries its skipped days and active state over. The fields
    // named after it win even when undefined, so an optional field left out of the input is
    // cleared. Reminder days are held between 0 and 30: 45 becomes 30.
    const bill: PersonalBill = withoutAbsent({
      ...stored,
      id,
      name: cleanName(input.name),
      amount: roundHalfUp(input.amount),
      currency,
      accountId: cleanText(input.accountId),
      categoryId: cleanText(input.categoryId),
      rhythm,
      startOn,
      endOn: cleanText(input.endOn),
      remindDays: remindDays === undefined ? undefined : clamp(roundHalfUp(remindDays), 0, MOST_REMIND_DAYS),
      note: cleanText(input.note),
      createdAt: stored?.createdAt ?? isoTime(),
    })
    // A new bill has no earlier schedule, and an edit that leaves start and rhythm alone moves no
    // due day. Both are written without looking at payments.
    const isMoved = stored && (stored.startOn !== startOn || stored.rhythm !== rhythm)
    const row = isMoved ? withMovedDays(stored, bill) : bill
    await together((writes) => batchPut(writes, 'pfBills', row))
    return id
  })
}

/** Payments name their due days. Without this, a changed schedule would call all that was paid late. */
function withMovedDays(before: PersonalBill, after: PersonalBill): PersonalBill {
  // The settled days are worked out from the payments in the snapshot. One not loaded yet would be
  // left out, and its due day would be owed again.
  refuseWhileLoading()
  const payments = paymentsByBill(getData().pfTxns).get(after.id) ?? []
  // With rent paid for 1 May, 1 June and 1 July, a start moved to 15 May counts 15 July as
  // settled, and the next due day is 15 August.
  const settled = settledByChange(
    before,
    after,
    payments.flatMap(({ billDue }) => billDue ?? []),
  )
  return settled.length > 0 ? withSkipped(after, settled) : after
}

function withSkipped(bill: PersonalBill, days: readonly IsoDay[]): PersonalBill {
  // The set drops a day skipped twice. ISO days sort by date as plain text, so the cut from the
  // end keeps the latest days and lets the oldest go.
  const skipped = [...new Set([...(bill.skipped ?? []), ...days])].sort().slice(-SKIPPED_DAYS_KEPT)
  return { ...bill, skipped }
}

export function setPfBillActive(id: RecordId, active: boolean): Promise<void> {
  // An active bill carries no flag at all; only a stopped one stores false. Readers therefore have
  // to compare with false, as an absent value means active.
  return changeRow('pfBills', id, (bill) => withoutAbsent({ ...bill, active: active ? undefined : false }))
}

export function skipPfBillDue(id: RecordId, due: IsoDay): Promise<void> {
  return changeRow('pfBills', id, (bill) => withSkipped(bill, [due]))
}

/** Its payments stay. */
export function deletePfBill(id: RecordId): Promise<void> {
  return inPersonalSpace(() => together((writes) => batchDelete(writes, 'pfBills', id)))
}

/**
 * Gives writeTxn the bill and the due day but no id of its own, so that paying the same day twice
 * comes to the same payment.
 */
export function payPfBill(billId: RecordId, due: IsoDay, payment: BillPayment = {}): Promise<RecordId> {
  return inPersonalSpace(async () => {
    const bill = storedRow('pfBills', billId)
    if (!bill) throw new LedgerRefusal('لم أجد الفاتورة.')
    const accountId = payment.accountId ?? bill.accountId
    // Ten dollars are not ten dinars: out of another currency the amount has to be told.
    const isInItsCurrency = storedRow('pfAccounts', accountId ?? '')?.currency === bill.currency
    // The day booked is today unless told otherwise, while billDue names the day being settled, so
    // a late payment keeps both. In another currency a missing amount becomes 0, which writeTxn
    // refuses.
    return writeTxn({
      kind: 'expense',
      on: payment.on ?? isoDay(),
      accountId,
      amount: payment.amount ?? (isInItsCurrency ? bill.amount : 0),
      rate: payment.rate,
      categoryId: bill.categoryId,
      payee: bill.name,
      billId,
      billDue: due,
      note: payment.note,
    })
  })
}
