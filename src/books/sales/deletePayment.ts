/** Deleting a payment into the trash, and putting it back. The credit that it spent goes and comes with it. */

import type { DeletionOptions, Restored } from '@/books/frame/deletion'
import { addDeletion, clearChequesAgain, closedSinceProblem, putBack } from '@/books/frame/deletion'
import { refuseIfSettled } from '@/books/frame/moneyRecords'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { untrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { unvoidMoney } from '@/books/frame/voids'
import { clearTrash } from '@/books/frame/writeTrash'
import { CREDIT_SPENT, creditOf } from '@/books/parties/credit'
import { invoiceRemainingFor } from '@/core/parties/remaining'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { DEPOSIT_SPENT, depositBehind, isFromDeposit } from '@/core/rentals/leaseDeposits'
import { exchangedMoneyProblem } from '@/core/sales/builtOn'
import { type Payment, sumPayments } from '@/core/sales/payment'
import { gatheredDeletionProblem } from '@/core/trash/gathered'
import type { DeletedPayment } from '@/core/trash/trashItem'
import type { IsoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { storedPaymentsOf } from './paymentsOf'

export function deletePayment(
  id: RecordId,
  options: DeletionOptions = {},
): Promise<DeletedPayment | undefined> {
  return inTurn(async () => {
    requireUid()
    const payment = storedRow('payments', id)
    if (!payment) return undefined
    refuseIf(gatheredDeletionProblem(getData(), [payment]))
    refuseIf(exchangedMoneyProblem(getData().invoices, payment))
    await assertPeriodOpen(payment.date)
    refuseIfSettled([id])
    return together((writes) => addDeletion(writes, 'payment', id, options))
  })
}

/** `deletedAt`, where it comes back from the trash: what was collected since counts against it. */
export function restorePayment(
  { payment, payments = NO_ROWS, entries, cheques }: DeletedPayment,
  deletedAt?: IsoTime,
): Promise<Restored> {
  return inTurn(async () => {
    requireUid()
    await assertPeriodOpen(payment.date, ...entries.map(({ date }) => date))
    refuseIf(closedSinceProblem(cheques, payment) ?? collectedAgainProblem(payment, deletedAt))
    const isGone = !storedRow('payments', payment.id)
    if (isGone && payment.fromBalance && payment.amount > creditOf(entries[0]?.partyId ?? ''))
      throw new LedgerRefusal(CREDIT_SPENT)
    if (isGone && isFromDeposit(payment) && payment.amount > depositBehind(payment.id, getData()))
      throw new LedgerRefusal(DEPOSIT_SPENT)
    const isSpentSince = isGone && !mayPayAgain(payments, payment)
    await together((writes) => {
      putBack(writes, 'payments', [payment])
      if (!isSpentSince) {
        putBack(writes, 'payments', payments)
        putBack(writes, 'entries', entries)
      }
      clearChequesAgain(writes, cheques)
      untrail(writes, 'payments', payment.id)
      unvoidMoney(writes, payment)
      clearTrash(writes, 'payment', payment.id)
    })
    return { leftOut: isSpentSince ? [CREDIT_SPENT] : NO_ROWS }
  })
}

/** Whether his credit still holds what it paid beside this payment, and its sales still ask for that. */
function mayPayAgain(fromCredit: readonly Payment[], { invoiceId, amount }: Payment): boolean {
  if (fromCredit.length === 0) return true
  const { customerId = '' } = storedRow('invoices', invoiceId) ?? {}
  const askedOn = (id: RecordId) => invoiceRemainingFor(getData(), id) - (id === invoiceId ? amount : 0)
  return (
    sumPayments(fromCredit) <= creditOf(customerId) &&
    fromCredit.every((payment) => payment.amount <= askedOn(payment.invoiceId))
  )
}

function collectedAgainProblem(
  { id, invoiceId, amount }: Payment,
  deletedAt: IsoTime | undefined,
): string | null {
  if (!deletedAt || storedRow('payments', id)) return null
  const isCollectedSince = storedPaymentsOf(invoiceId).some(({ createdAt = '' }) => createdAt > deletedAt)
  return isCollectedSince && amount > invoiceRemainingFor(getData(), invoiceId)
    ? 'سُدّد هذا الدَّين من جديد بعد حذف الدفعة، فلا تُستعاد.'
    : null
}
