/**
 * A tenant's deposit is his money in trust: received, returned, spent on late rent or kept for damages. Each move
 * stands on the lease and names the records that carry its money; what is held is always read from those.
 */
import { assertMovementsLoaded } from '@/books/accounting/accountUse'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { putPaymentMethod } from '@/books/money/paymentMethod'
import { newPayment } from '@/books/parties/putPayment'
import { remainingAfter } from '@/books/sales/collect'
import { plannedInvoice } from '@/books/sales/saveInvoice'
import { ACCOUNT, assetAccountFor } from '@/core/money/chart'
import { bankFor, LEASE_DEPOSIT_LABEL, LEASE_DEPOSIT_METHOD } from '@/core/money/paymentMethods'
import { owingSales } from '@/core/parties/remaining'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { DEPOSIT_MOVE_LABEL, type DepositMove, depositFigures } from '@/core/rentals/leaseDeposits'
import type { Lease } from '@/core/rentals/leases'
import { NO_DISCOUNT } from '@/core/sales/invoice'
import { allocateOldestFirst } from '@/core/sales/payment'
import { salesIssuedBy } from '@/core/sales/recurring'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive, sumOf } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { batchMerge, batchPut } from '@/store/writes/batch'
import { requireUid, userDoc } from '@/store/writes/paths'
import { removeMapKey } from '@/store/writes/primitives'
import { leaseById, leaseNote, leaseTitle } from './leaseSchedule'

type Given = {
  /** Made by the form when it opens, so that a second press moves nothing more. */
  readonly moveId?: RecordId
  /** Today, where none is given. */
  readonly date?: IsoDay
}

export type DepositInput = Given & {
  readonly amount: MoneyAmount
  readonly method?: string
  readonly bankAccountId?: RecordId
  readonly drawerOf?: string
  /**
   * Stands on the move only. The note of the transfer is put together from the kind of move, the
   * tenant and the lease.
   */
  readonly note?: string
}

const PAID_NOTE = 'خصم من التأمين'

/** Adds the hidden payment method of deposits to those of the business. */
export function ensureDepositRail(): Promise<void> {
  // The look and the write share one turn, so two calls can't both find the method missing and
  // both add it.
  return inTurn(async () => {
    if (getData().settings?.paymentMethods?.some(({ id }) => id === LEASE_DEPOSIT_METHOD)) return
    await together((writes) =>
      putPaymentMethod(writes, { id: LEASE_DEPOSIT_METHOD, label: LEASE_DEPOSIT_LABEL, hidden: true }),
    )
  })
}

export async function receiveDeposit(leaseId: RecordId, input: DepositInput): Promise<RecordId> {
  return (await recordMove(leaseId, input, (lease) => plannedReceipt(lease, input))).moveId
}

export async function returnDeposit(leaseId: RecordId, input: DepositInput): Promise<RecordId> {
  const { moveId } = await recordMove(leaseId, input, (lease) => {
    if (!isPositive(input.amount)) throw new LedgerRefusal('اكتب المبلغ المُرجَع.')
    // What is held is read within the turn, after the moves that were queued before. Two returns
    // of 200,000 each out of 300,000 can't both pass.
    refuseAbove(heldOn(lease), input.amount)
    return plannedTransfer('out', lease, input)
  })
  return moveId
}

/** Pays the tenant's rent bills, the oldest first, as far as the deposit reaches. */
export async function applyDepositToRent(
  leaseId: RecordId,
  input: Given & Partial<Pick<DepositInput, 'amount'>> = {},
): Promise<{ readonly moveId: RecordId; readonly paid: MoneyAmount }> {
  const { moveId, move } = await recordMove(leaseId, input, async (lease) => {
    const { amount: asked, date = isoDay() } = input
    const bills = salesIssuedBy(leaseId, getData().invoices)
    const owing = owingSales(
      getData(),
      bills.map(({ id }) => id),
    )
    // Owed rent is looked at before the deposit, so a lease with neither is told that no rent is
    // due.
    const [owed, held] = [sumOf(owing, (bill) => bill.owing), heldOn(lease)]
    if (!isPositive(owed)) throw new LedgerRefusal('لا يوجد إيجار مستحق على هذا العقد.')
    if (!isPositive(held)) throw new LedgerRefusal('لا يوجد تأمين محفوظ على هذا العقد.')
    if (isPositive(asked)) refuseAbove(held, asked)
    // The payments bear the day of this move, not that of the bills they pay, so it is this day's
    // period that has to be open.
    await assertPeriodOpen(date)

    // An amount that is absent, zero or negative means the whole deposit.
    const { slices } = allocateOldestFirst(owing, isPositive(asked) ? asked : held)
    const payments = slices.map(({ id: invoiceId, amount }) =>
      newPayment({
        invoiceId,
        amount,
        date,
        method: LEASE_DEPOSIT_METHOD,
        note: PAID_NOTE,
        remainingAtIssue: remainingAfter(invoiceId, amount),
      }),
    )
    // The move records what the bills took, which may be less than was offered. With 500,000 held
    // and 450,000 owed it is 450,000, and the rest stays held.
    return {
      move: {
        kind: 'rent',
        amount: sumOf(slices, ({ amount }) => amount),
        date,
        paymentIds: payments.map(({ id }) => id),
      },
      write: (writes) => {
        for (const payment of payments) batchPut(writes, 'payments', payment)
      },
    }
  })
  // Read from the recorded move, so a second press reports the same amount as the first.
  return { moveId, paid: move.amount }
}

/** Charges the tenant for damages, and pays that sale out of his deposit. Only now is the money income. */
export async function keepDepositForDamage(
  leaseId: RecordId,
  input: Given & Pick<DepositInput, 'amount' | 'note'>,
): Promise<{ readonly moveId: RecordId; readonly invoiceId: RecordId }> {
  const { moveId, move } = await recordMove(leaseId, input, async (lease) => {
    const { amount, date = isoDay() } = input
    const reason = cleanText(input.note)
    if (!isPositive(amount)) throw new LedgerRefusal('اكتب المبلغ المخصوم.')
    refuseAbove(heldOn(lease), amount)
    if (!reason) throw new LedgerRefusal('اكتب سبب الخصم، مثل «إصلاح باب».')

    // Only plans the sale; its write goes into the batch of the move. The one item costs exactly
    // what the deposit pays, so the sale is settled at once, and skipAutoCredit keeps the tenant's
    // own credit out of it.
    const { invoice, payments, write } = await plannedInvoice({
      type: 'sale',
      customerId: lease.customerId,
      customerName: lease.customerName,
      customerPhone: lease.customerPhone,
      date,
      items: [{ name: `${PAID_NOTE}: ${reason}`, qty: 1, unitPrice: amount, costAtSale: 0 }],
      discount: NO_DISCOUNT,
      paymentType: 'credit',
      notes: leaseNote(lease),
      alsoPaid: [{ amount, method: LEASE_DEPOSIT_METHOD, note: PAID_NOTE }],
      skipAutoCredit: true,
    })
    const paymentIds = payments.map(({ id }) => id)
    return { move: { kind: 'kept', amount, date, invoiceId: invoice.id, paymentIds, note: reason }, write }
  })
  // A repeated press gets the sale that the first one made.
  return { moveId, invoiceId: move.invoiceId ?? '' }
}

/** For a move whose money record is gone. Nothing else takes one away: restored, the record finds it again. */
export async function removeDepositMove(leaseId: RecordId, moveId: RecordId): Promise<void> {
  requireUid()
  const lease = leaseById(leaseId)
  // Has to come before the look at the figures: a transfer that merely isn't loaded would seem
  // gone, and a good move would be removed for it.
  assertDepositsLoaded()
  const isIncomplete = depositFigures(lease, getData()).incomplete.some(({ id }) => id === moveId)
  // A move whose records still stand is left alone without an error, so the caller isn't told that
  // nothing happened.
  if (isIncomplete) await removeMapKey(userDoc('leases', leaseId), 'deposits', moveId)
}

/**
 * A plan checks and prepares, and its write only adds to a batch that it is handed. One that
 * throws has therefore left nothing behind.
 */
type PlannedMove = { readonly move: DepositMove; readonly write: (writes: WriteBatch) => void }

/** The move and its money go into one batch. A move that the lease has already is given back as it stands. */
function recordMove(
  leaseId: RecordId,
  { moveId = newId() }: Given,
  plan: (lease: Lease) => Promise<PlannedMove>,
): Promise<{ readonly moveId: RecordId; readonly move: DepositMove }> {
  return inTurn(async () => {
    requireUid()
    // Read inside the turn, so that a second press sees the move that the first has just written.
    const lease = leaseById(leaseId)
    const recorded = lease.deposits?.[moveId]
    // Comes before the plan, whose checks would refuse a repetition: after all 300,000 were
    // returned, the same return pressed again would find nothing held.
    if (recorded) return { moveId, move: recorded }
    assertDepositsLoaded()
    const { move, write } = await plan(lease)
    await together((writes) => {
      // Merged under its own key, beside the other moves of the lease. Writing the money in the
      // same batch keeps a move from standing without its record, or a record without its move.
      batchMerge(writes, 'leases', leaseId, { deposits: { [moveId]: move } })
      write(writes)
    })
    return { moveId, move }
  })
}

/** Also for a lease that is written with its deposit. */
export async function plannedReceipt(lease: Lease, input: DepositInput): Promise<PlannedMove> {
  // The limit, the period and the method are checked further on. The write returned holds the
  // transfer only: whoever calls this directly has to put the move on the lease himself, in the
  // same batch.
  if (!isPositive(input.amount)) throw new LedgerRefusal('اكتب مبلغ التأمين.')
  return plannedTransfer('in', lease, input)
}

async function plannedTransfer(
  kind: 'in' | 'out',
  lease: Lease,
  { amount, date = isoDay(), method, bankAccountId, drawerOf, note }: DepositInput,
): Promise<PlannedMove> {
  refuseIf(amountLimitProblem(amount))
  await assertPeriodOpen(date)
  const [own, deposits] = [moneyAccount(method, bankAccountId), ACCOUNT.leaseDeposits]
  // Money received comes from the deposits account into the drawer or bank; a return is the same
  // transfer turned round.
  const way = kind === 'in' ? { from: deposits, to: own } : { from: own, to: deposits }
  const transfer = withoutAbsent({
    id: newId(),
    date,
    ...way,
    amount,
    drawerOf,
    note: `${DEPOSIT_MOVE_LABEL[kind]}: ${lease.customerName}، ${leaseTitle(lease)}`,
    createdAt: isoTime(),
  })
  // The move names its transfer by id. That link is what tells later whether its money still
  // stands.
  return {
    move: withoutAbsent({ kind, amount, date, transferId: transfer.id, note: cleanText(note) }),
    write: (writes) => batchPut(writes, 'transfers', transfer),
  }
}

function moneyAccount(method: string | undefined, bankAccountId: RecordId | undefined): string {
  if (method === 'card') throw new LedgerRefusal('لا يُستلم التأمين ببطاقة. اختر نقدًا أو حوالة أو صكًا.')
  // This method pays bills out of a deposit. A receipt or return needs a place outside the deposit
  // where the money comes from or goes to.
  if (method === LEASE_DEPOSIT_METHOD) throw new LedgerRefusal('اختر طريقة الاستلام.')
  return assetAccountFor(method, bankFor(method, bankAccountId))
}

function heldOn(lease: Lease): MoneyAmount {
  return depositFigures(lease, getData()).held
}

function refuseAbove(held: MoneyAmount, amount: MoneyAmount): void {
  // Exactly what is held may go, down to nothing.
  if (amount > held) throw new LedgerRefusal('المبلغ أكبر من التأمين المحفوظ.')
}

/** In half of the books, a deposit looks returned or never received. */
function assertDepositsLoaded(): void {
  // Receipts and returns are carried by transfers, rent and damages by payments and invoices, so
  // the figures need all three.
  assertMovementsLoaded(['transfers', 'payments', 'invoices'])
}
