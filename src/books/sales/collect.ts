/** Taking a customer's money: for one document, for chosen sales, or on his whole account. */

import { haveArrived } from '@/books/frame/arrival'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { type CreditSpent, spendCredit } from '@/books/parties/credit'
import { newPayment } from '@/books/parties/putPayment'
import { bankFor } from '@/core/money/paymentMethods'
import { type AccountSpread, restFromCredit, spreadOverAccount } from '@/core/parties/collection'
import { ADVANCE_NOTE, ON_ACCOUNT_NOTE, type PartyEntry } from '@/core/parties/partyEntry'
import {
  accountBalanceOf,
  accountRemainingAfter,
  invoiceRemainingFor,
  owingSales,
} from '@/core/parties/remaining'
import { NO_ROWS } from '@/core/records/lists'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { allocateOldestFirst, type Payment, sumPayments } from '@/core/sales/payment'
import { creditBatchBeside } from '@/core/trash/companions'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import type { WriteBatch } from '@/platform/database/types'
import { getData, hasLoaded, storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

export type AccountCollection = {
  readonly payments: readonly Payment[]
  /** What he paid beyond his unpaid sales. */
  readonly creditEntry?: PartyEntry
  /** Sales that were paid out of his credit at the same time. */
  readonly creditSpent?: readonly CreditSpent[]
  /** Shared by all these rows, which print as one receipt. */
  readonly groupId?: RecordId
}

type Tender = Pick<Payment, 'date' | 'method' | 'bankAccountId' | 'drawerOf' | 'note'>

/** With an id that the form makes when it opens, a second press pays nothing more. */
type PaymentDetails = Partial<Pick<Payment, 'id' | 'note' | 'bankAccountId' | 'drawerOf'>>

/** On a return the money goes back to the customer. On a sale, his credit pays what it covers of the rest. */
export async function addPayment(
  invoiceId: RecordId,
  amount: MoneyAmount,
  method = 'cash',
  date: IsoDay = isoDay(),
  { id, note, bankAccountId, drawerOf }: PaymentDetails = {},
): Promise<RecordId | undefined> {
  if (!isPositive(amount)) return undefined
  refuseIf(amountLimitProblem(amount))
  return inTurn(async () => {
    requireUid()
    await assertPeriodOpen(date)

    if (id && storedRow('payments', id)) return id
    if (hasLoaded('invoices') && !storedRow('invoices', invoiceId)) {
      throw new LedgerRefusal('حُذف هذا المستند، فلا تُسجَّل عليه دفعة.')
    }
    const spent = creditForRest(invoiceId, amount)
    const payment = newPayment({
      id,
      invoiceId,
      amount,
      date,
      method,
      bankAccountId: bankFor(method, bankAccountId),
      drawerOf,
      note,
      remainingAtIssue: remainingAfter(invoiceId, amount + (spent?.amount ?? 0)),
    })
    await together((writes) => {
      batchPut(writes, 'payments', payment)
      if (spent)
        spendCredit(writes, { ...spent, invoiceId, date, batchId: creditBatchBeside(payment.id, invoiceId) })
    })
    return payment.id
  })
}

/** What his credit pays of the rest of the sale. */
function creditForRest(
  invoiceId: RecordId,
  amount: MoneyAmount,
): Pick<CreditSpent, 'customerId' | 'amount'> | undefined {
  const { customerId } = storedRow('invoices', invoiceId) ?? {}
  if (!customerId || !haveArrived('payments', 'entries', 'invoices')) return undefined
  const [rest] = restFromCredit(getData(), customerId, [{ id: invoiceId, amount }], invoiceId)
  return rest && { customerId, amount: rest.amount }
}

/** What the document still owes once this much more is paid on it, as its receipt says. */
export function remainingAfter(invoiceId: RecordId, amount: MoneyAmount): MoneyAmount | undefined {
  const invoice = storedRow('invoices', invoiceId)
  if (!invoice || invoice.type === 'return') return undefined
  return Math.max(0, invoiceRemainingFor(getData(), invoiceId) - amount)
}

/**
 * Pays the chosen sales, the oldest first, each with a receipt of its own. What is left over is not kept. The form
 * may give the id, to do it once.
 */
export async function settleCustomerDebt(
  invoiceIds: readonly RecordId[],
  amount: MoneyAmount,
  method = 'cash',
  date: IsoDay = isoDay(),
  bankAccountId?: RecordId,
  id: RecordId = newId(),
): Promise<Payment[]> {
  if (!isPositive(amount)) return []
  refuseIf(amountLimitProblem(amount))
  return inTurn(async () => {
    requireUid()
    const idOn = (invoiceId: RecordId) => `${id}-${invoiceId}`
    const collected = invoiceIds.flatMap((invoiceId) => storedRow('payments', idOn(invoiceId)) ?? [])
    if (collected.length > 0) return collected
    await assertPeriodOpen(date)

    const { slices } = allocateOldestFirst(owingSales(getData(), invoiceIds), amount)
    const tender = { date, method, bankAccountId: bankFor(method, bankAccountId), note: ON_ACCOUNT_NOTE }
    const payments = slices.map(({ id: invoiceId, amount: paid }) =>
      newPayment({
        id: idOn(invoiceId),
        invoiceId,
        amount: paid,
        ...tender,
        remainingAtIssue: remainingAfter(invoiceId, paid),
      }),
    )
    await together((writes) => {
      for (const payment of payments) batchPut(writes, 'payments', payment)
    })
    return payments
  })
}

type AccountTender = Pick<Payment, 'note' | 'bankAccountId' | 'drawerOf'> & {
  /** Made by the form when it opens, so that a second press collects nothing more. */
  readonly groupId?: RecordId
}

/** Pays his unpaid sales, the oldest first, and keeps what is left over as his credit. */
export async function payCustomerAccount(
  customerId: RecordId,
  amount: MoneyAmount,
  method = 'cash',
  date: IsoDay = isoDay(),
  tender: AccountTender = {},
): Promise<AccountCollection> {
  if (!isPositive(amount)) return { payments: [] }
  refuseIf(amountLimitProblem(amount))
  return inTurn(async () => {
    requireUid()
    const collected = tender.groupId && collectionOf(tender.groupId)
    if (collected) return collected
    await assertPeriodOpen(date)
    const collection = plannedCollection(customerId, amount, method, date, tender)
    await together((writes) => putCollection(writes, collection))
    return collection
  })
}

/** The same for an operation that has more to write. */
export function plannedCollection(
  customerId: RecordId,
  amount: MoneyAmount,
  method: string,
  date: IsoDay,
  { note, bankAccountId, drawerOf, groupId = newId() }: AccountTender,
): AccountCollection {
  const account = bankFor(method, bankAccountId)
  const tender = { date, method, bankAccountId: account, drawerOf, note: cleanText(note) }
  const spread = spreadOverAccount(getData(), customerId, amount)
  const rows = collectionRows(customerId, spread, tender, groupId)
  // The last payment is the one that left nothing uncovered.
  const settling = rows.payments.at(-1)?.id ?? groupId
  const creditSpent = spread.fromCredit.map(({ id: invoiceId, amount: spent }) => ({
    ...{ customerId, invoiceId, amount: spent, date },
    batchId: creditBatchBeside(settling, invoiceId),
  }))
  return { ...rows, creditSpent }
}

export function putCollection(writes: WriteBatch, collection: AccountCollection): void {
  const { payments, creditEntry, creditSpent = NO_ROWS } = collection
  for (const payment of payments) batchPut(writes, 'payments', payment)
  if (creditEntry) batchPut(writes, 'entries', creditEntry)
  for (const spent of creditSpent) spendCredit(writes, spent)
}

export function collectionOf(groupId: RecordId): AccountCollection | undefined {
  const { payments = NO_ROWS, entries = NO_ROWS } = getData()
  const ofGroup = (row: { readonly groupId?: RecordId }) => row.groupId === groupId
  const collected = { payments: payments.filter(ofGroup), creditEntry: entries.find(ofGroup), groupId }
  return collected.payments.length > 0 || collected.creditEntry ? withoutAbsent(collected) : undefined
}

function collectionRows(
  customerId: RecordId,
  { slices, surplus }: AccountSpread,
  { note, ...tender }: Tender,
  groupId: RecordId,
): AccountCollection {
  const shared = withoutAbsent({ ...tender, groupId, createdAt: isoTime() })

  const payments: Payment[] = slices.map((slice) => ({
    id: `${groupId}-${slice.id}`,
    invoiceId: slice.id,
    amount: slice.amount,
    payerId: customerId,
    note: note ?? ON_ACCOUNT_NOTE,
    ...shared,
  }))
  // Beyond his sales, he may owe an old balance.
  const owedBesides = accountBalanceOf(getData(), customerId) - sumPayments(payments)
  const advance: PartyEntry = {
    id: `${groupId}-${customerId}`,
    party: 'customer',
    partyId: customerId,
    kind: 'credit',
    amount: -surplus,
    note: note ?? (owedBesides > 0 ? ON_ACCOUNT_NOTE : ADVANCE_NOTE),
    ...shared,
  }

  // One receipt, so every row tells what all of them come to, and what the whole account owes after that.
  const receipt = {
    groupAmount: sumPayments(payments) + surplus,
    remainingAtIssue: accountRemainingAfter(getData(), customerId, payments, [advance]),
  }
  return withoutAbsent({
    payments: payments.map((payment) => ({ ...payment, ...receipt })),
    creditEntry: surplus > 0 ? { ...advance, ...receipt } : undefined,
    groupId: shared.groupId,
  })
}
