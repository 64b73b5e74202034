/** Deleting a payment into the trash, and putting it back. The credit that it spent goes and comes with it. */

import type { DeletionOptions, Restored } from '@/books/frame/deletion'
import { addDeletion, clearChequesAgain, closedSinceProblem, putBack } from '@/books/frame/deletion'
import { asBouncedNow, refuseIfBounced, refuseIfSettled } from '@/books/frame/moneyRecords'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { untrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { unvoidMoney } from '@/books/frame/voids'
import { clearTrash } from '@/books/frame/writeTrash'
import { CREDIT_SPENT } from '@/books/parties/credit'
import { type PartyEntry, pairedCreditEntries } from '@/core/parties/partyEntry'
import { creditBehind, remainingBeforeOffset } from '@/core/parties/remaining'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import { DEPOSIT_SPENT, depositBehind, isFromDeposit } from '@/core/rentals/leaseDeposits'
import { exchangedMoneyProblem } from '@/core/sales/builtOn'
import type { Payment } from '@/core/sales/payment'
import { gatheredDeletionProblem } from '@/core/trash/gathered'
import { CUSTOMER_GONE } from '@/core/trash/restoreChecks'
import { asCredit } from '@/core/trash/stayingMoney'
import type { DeletedPayment } from '@/core/trash/trashItem'
import type { IsoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { storedPaymentsOf } from './paymentsOf'

const SALE_MOVED = 'صارت هذه الفاتورة لزبون آخر، فلا يسددها رصيد الأول.'

export function deletePayment(
  id: RecordId,
  options: DeletionOptions = {},
): Promise<DeletedPayment | undefined> {
  // Every refusal comes before the batch is opened, so a refused deletion leaves the books as they
  // were. A payment that is already gone gives undefined and no error.
  return inTurn(async () => {
    requireUid()
    const payment = storedRow('payments', id)
    if (!payment) return undefined
    refuseIf(gatheredDeletionProblem(getData(), [payment]))
    refuseIf(exchangedMoneyProblem(getData().invoices, payment))
    await assertPeriodOpen(payment.date)
    refuseIfSettled([id])
    refuseIfBounced([id])
    return together((writes) => addDeletion(writes, 'payment', id, options))
  })
}

/** `deletedAt`, where it comes back from the trash: what was collected since counts against it. */
export function restorePayment(
  { payment, customerId, payments = NO_ROWS, entries, cheques }: DeletedPayment,
  deletedAt?: IsoTime,
): Promise<Restored> {
  return inTurn(async () => {
    requireUid()
    // The entries are written on their own days, so those days must be open as well as that of the
    // payment.
    await assertPeriodOpen(payment.date, ...entries.map(({ date }) => date))
    refuseIf(closedSinceProblem(cheques, payment) ?? collectedAgainProblem(payment, deletedAt))
    // Where the payment is back already, the checks of credit and deposit are skipped, and what
    // was deleted beside it is put back without being measured.
    const isGone = !storedRow('payments', payment.id)
    if (isGone && payment.fromBalance) {
      if (!isStillHis(payment, entries)) throw new LedgerRefusal(SALE_MOVED)
      // What it pays beyond the sale is his credit again.
      const needed = Math.min(payment.amount, remainingBeforeOffset(getData(), payment.invoiceId))
      // Only the part that the sale still asks for is measured. A payment of 100 on a sale with 60
      // remaining needs 60, so a credit of 70 is enough.
      if (needed > creditBehind(payment, getData(), entries[0]?.partyId ?? ''))
        throw new LedgerRefusal(CREDIT_SPENT)
    }
    // Unlike credit, a deposit must cover the whole amount, whatever the sale still asks for.
    if (isGone && isFromDeposit(payment) && payment.amount > depositBehind(payment.id, getData()))
      throw new LedgerRefusal(DEPOSIT_SPENT)
    const credit = isGone ? creditOfFormer(payment, customerId) : undefined
    const unfit = isGone ? unfitBeside(payment, payments, entries) : NO_ROWS
    // A payment from credit and its paired entry are left out together: either one alone would put
    // his balance out. The filters below compare by identity, so these must be the very objects
    // that were given.
    const left = new Set<StoredRecord>([...unfit, ...pairedCreditEntries(unfit, entries)])
    await together((writes) => {
      const others = payments.filter((each) => !left.has(each))
      const standing = entries.filter((entry) => !left.has(entry))
      // The money comes back once: as this payment, or as the credit entry on the next line, but
      // not as both.
      putBack(writes, 'payments', (credit ? others : [payment, ...others]).map(asBouncedNow))
      putBack(writes, 'entries', (credit ? [credit, ...standing] : standing).map(asBouncedNow))
      clearChequesAgain(writes, cheques)
      untrail(writes, 'payments', payment.id)
      unvoidMoney(writes, payment)
      clearTrash(writes, 'payment', payment.id)
    })
    // A sale that is gone asks for nothing.
    const isMissed = unfit.some((each) => storedRow('invoices', each.invoiceId))
    return { leftOut: isMissed ? [CREDIT_SPENT] : NO_ROWS }
  })
}

/** What he had paid on his account is his, where the sale was given to another meanwhile. */
function creditOfFormer(payment: Payment, customerId: RecordId | undefined): PartyEntry | undefined {
  const sale = storedRow('invoices', payment.invoiceId)
  const isHis = !customerId || !sale || sale.customerId === customerId
  // Money from credit, and money that was not collected as part of a group, does not become
  // credit; it goes back on the sale.
  if (isHis || payment.fromBalance || !payment.groupId) return undefined
  refuseIf(storedRow('customers', customerId) ? null : CUSTOMER_GONE)
  return asCredit(payment, customerId)
}

/** Whether the sale is still that of the customer whose credit had paid it. */
function isStillHis(payment: Payment, entries: readonly PartyEntry[]): boolean {
  const customerId = storedRow('invoices', payment.invoiceId)?.customerId
  // With no paired entry there is nothing to contradict, and this gives true.
  return pairedCreditEntries([payment], entries).every(({ partyId }) => partyId === customerId)
}

/** What his credit had paid beside this payment, and it no longer holds or the sale no longer asks for. */
function unfitBeside(
  { invoiceId, amount }: Payment,
  fromCredit: readonly Payment[],
  entries: readonly PartyEntry[],
): readonly Payment[] {
  if (fromCredit.length === 0) return NO_ROWS
  let restored = 0
  // The main payment is not in the books yet, so its amount is taken off its own sale. With 100
  // remaining and 60 coming back, a credit payment of 50 there needs only 40.
  const askedOn = (id: RecordId) => remainingBeforeOffset(getData(), id) - (id === invoiceId ? amount : 0)
  return fromCredit.filter((payment) => {
    // What it pays beyond the sale is his credit again.
    const needed = Math.min(payment.amount, Math.max(0, askedOn(payment.invoiceId)))
    // Earlier payments take the credit first. Where 80 stands behind both and they need 50 and 40,
    // the first fits and the second does not, since 90 is over 80. A third that needs 30 would
    // still fit.
    const isFit =
      isStillHis(payment, entries) &&
      restored + needed <= creditBehind(payment, getData(), entries[0]?.partyId ?? '')
    if (isFit) restored += needed
    return !isFit
  })
}

export function collectedAgainProblem(
  { id, invoiceId, amount }: Payment,
  deletedAt: IsoTime | undefined,
): string | null {
  // Without `deletedAt` this is an immediate undo, and a payment that is stored again has nothing
  // left to check.
  if (!deletedAt || storedRow('payments', id)) return null
  // The times are compared as text. A payment without one counts as the empty text, which is never
  // later, so it is not taken as collected since.
  const isCollectedSince = storedPaymentsOf(invoiceId).some(({ createdAt = '' }) => createdAt > deletedAt)
  // Both must hold. After a new collection that leaves 30, a payment of 50 is refused, while one
  // of 30 still passes.
  return isCollectedSince && amount > remainingBeforeOffset(getData(), invoiceId)
    ? 'سُدّد هذا الدَّين من جديد بعد حذف الدفعة، فلا تُستعاد.'
    : null
}
