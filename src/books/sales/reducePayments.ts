/** Lowering what was paid on a document, after an edit has brought its total below that. */

import { auditLabelOf } from '@/books/frame/auditLabel'
import { afterwards } from '@/books/frame/followUps'
import { refuseIfSettled, reopenChequeFor } from '@/books/frame/moneyRecords'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { voidIfLastOfSerial } from '@/books/frame/voids'
import { pairedCreditEntries } from '@/core/parties/partyEntry'
import { isCountedIn } from '@/core/parties/reckoning'
import { remainingOnceEdited } from '@/core/parties/remaining'
import type { RecordId } from '@/core/records/record'
import { type Payment, paymentsGivingWay, sumPayments } from '@/core/sales/payment'
import { gatheredMoneyProblem } from '@/core/trash/gathered'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'
import { refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { batchDelete, batchMerge } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { storedPaymentsOf } from './paymentsOf'

/** What had been paid from credit is the customer's credit again. */
export async function reducePayments(invoiceId: RecordId, amount: MoneyAmount): Promise<void> {
  // Zero or less changes nothing and leaves no audit entry.
  if (!isPositive(amount)) return
  // The payments are read inside the turn, so that the sums rest on what earlier turns have left.
  await inTurn(async () => {
    requireUid()
    const invoice = storedRow('invoices', invoiceId)
    const payments = storedPaymentsOf(invoiceId)
    const paid = Math.max(0, sumPayments(payments) - amount)
    // With no stored invoice nothing can be owed, so 0 is passed on.
    const remaining = invoice ? remainingOnceEdited(getData(), invoice, paid) : 0
    const lowered = paymentsGivingWay(payments, amount, isCountedIn(getData().closings))
    await together(await loweredPayments(invoiceId, { amount, lowered, remaining }))
  })
}

/**
 * The order decides which payments vanish and which is only lowered. The list should end where the
 * amount runs out: the rest is negative after that, and would raise a further payment instead of
 * lowering it.
 */
type Reduction = {
  readonly amount: MoneyAmount
  /** The payments from which it is taken, in this order. */
  readonly lowered: readonly Payment[]
  /** What the document owes after it. */
  readonly remaining: MoneyAmount
}

/** The same for an operation that has more to write. */
export async function loweredPayments(
  invoiceId: RecordId,
  { amount, lowered, remaining }: Reduction,
): Promise<(writes: WriteBatch) => void> {
  // Everything that can refuse runs here, before the caller gets a function that writes. That
  // function does not wait for anything and can join other writes in one batch.
  const payments = storedPaymentsOf(invoiceId)
  refuseIf(gatheredMoneyProblem(getData().closings, lowered))
  await assertPeriodOpen(...lowered.map(({ date }) => date))
  refuseIfSettled(lowered.map(({ id }) => id))
  // A payment is wiped out when the running sum up to and including it fits in the amount. Taking
  // 400 from payments of 300 and 200 gives sums of 300 and 500: the first goes, the second stays
  // with 100.
  const wipedOut = lowered.filter((_, at) => sumPayments(lowered.slice(0, at + 1)) <= amount)
  const isGone = (id: RecordId) => wipedOut.some((payment) => payment.id === id)
  return (writes) => {
    let left = amount
    for (const payment of lowered) {
      lowerPayment(writes, payment, left, remaining)
      if (isGone(payment.id)) {
        // It is told of all payments that vanish in this batch, because the store still holds them
        // while the batch is being filled.
        reopenChequeFor(writes, payment, isGone)
        voidIfLastOfSerial(writes, getData(), payment)
      }
      // In the same example 400 becomes 100 for the second payment.
      left -= payment.amount
    }
    // The sum was read before the writes, so the audit can still tell what had been paid.
    afterwards(writes, () => auditReduction(invoiceId, sumPayments(payments), amount))
  }
}

function lowerPayment(writes: WriteBatch, payment: Payment, by: MoneyAmount, remaining: MoneyAmount): void {
  const [entry] = pairedCreditEntries([payment], getData().entries)
  lowerRow(writes, 'payments', payment, by)
  // Its receipt must not go on calling the document settled. That of a group tells what the whole account owed.
  const isToldAlone = payment.remainingAtIssue !== undefined && !payment.groupId
  if (payment.amount > by && isToldAlone)
    batchMerge(writes, 'payments', payment.id, { remainingAtIssue: remaining })
  // A payment that vanishes takes its whole credit entry along, even if their amounts differ.
  // Otherwise both are lowered by the same amount.
  if (entry) lowerRow(writes, 'entries', entry, by >= payment.amount ? entry.amount : by)
}

function lowerRow(
  writes: WriteBatch,
  name: 'payments' | 'entries',
  { id, amount }: Pick<Payment, 'id' | 'amount'>,
  by: MoneyAmount,
): void {
  // An equal amount deletes the row, so no payment or entry of zero stays behind.
  if (amount > by) batchMerge(writes, name, id, { amount: amount - by })
  else batchDelete(writes, name, id)
}

/**
 * The entry stands under payments but bears the invoice's id, as one reduction can touch several
 * payments. The label does without the invoice if that is not stored.
 */
function auditReduction(invoiceId: RecordId, paid: MoneyAmount, amount: MoneyAmount): void {
  const invoice = storedRow('invoices', invoiceId)
  recordAudit({
    action: 'edit',
    coll: 'payments',
    docId: invoiceId,
    label: invoice ? `دفعات ${auditLabelOf(invoice)}` : 'دفعات',
    amount,
    before: { paid },
    after: { paid: Math.max(0, paid - amount) },
  })
}
