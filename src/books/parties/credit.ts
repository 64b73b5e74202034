/** A customer's credit: money of his that the business holds, spent on his sales or paid back to him. */

import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { bankFor } from '@/core/money/paymentMethods'
import { CREDIT_REFUND_NOTE, type PartyEntry } from '@/core/parties/partyEntry'
import { creditFor, invoiceRemainingFor, owingSalesOf, refundableFor } from '@/core/parties/remaining'
import { cleanText, newId, type RecordId } from '@/core/records/record'
import { allocateOldestFirst } from '@/core/sales/payment'
import { type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive, sumOf } from '@/core/values/numbers'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { putEntry } from './entries'
import { newPayment } from './putPayment'

/** What a payment from credit says that can't come back. */
export const CREDIT_SPENT = 'لم تعد دفعة من رصيد الزبون، فلم يبقَ فيه ما يغطيها.'

export type CreditRefund = { readonly entryId: RecordId; readonly groupId: RecordId }

/** What he can spend as the books stand now. */
export function creditOf(customerId: RecordId): MoneyAmount {
  return creditFor(getData(), customerId)
}

export type CreditSpent = {
  readonly customerId: RecordId
  readonly invoiceId: RecordId
  readonly amount: MoneyAmount
  readonly date: IsoDay
  /** Pairs the two rows, whose ids are made from it. */
  readonly batchId?: RecordId
  /** Of a sale that the same batch writes. That of a stored one is known. */
  readonly projectId?: RecordId
}

/**
 * A payment on the document and an entry that takes as much off the account; gives the id that pairs them.
 * That there is so much credit is for the caller to see to.
 */
export function spendCredit(writes: WriteBatch, spent: CreditSpent): RecordId {
  const { customerId: partyId, invoiceId, amount, date, batchId = newId() } = spent
  const payment = { invoiceId, amount, date, method: 'cash', note: 'من الرصيد', fromBalance: true, batchId }
  batchPut(writes, 'payments', newPayment({ ...payment, id: `${batchId}-payment`, payerId: partyId }))
  const entry = { party: 'customer', partyId, kind: 'credit', amount, date, note: 'خصم من الرصيد' } as const
  const projectId = spent.projectId ?? storedRow('invoices', invoiceId)?.projectId
  putEntry(writes, { ...entry, projectId, batchId, id: `${batchId}-entry` })
  return batchId
}

export function spendCreditOnInvoice(
  customerId: RecordId,
  invoiceId: RecordId,
  amount: MoneyAmount,
  date: IsoDay = isoDay(),
): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    await assertPeriodOpen(date)
    return together((writes) => spendCredit(writes, { customerId, invoiceId, amount, date }))
  })
}

/** Spends what was asked for, as far as the credit and the document's debt reach. Gives what was spent. */
export function applyCreditToInvoice(
  customerId: RecordId,
  invoiceId: RecordId,
  asked: MoneyAmount = Infinity,
): Promise<MoneyAmount> {
  return inTurn(async () => {
    requireUid()
    if (!storedRow('invoices', invoiceId)) return 0
    const amount = Math.min(asked, invoiceRemainingFor(getData(), invoiceId), creditOf(customerId))
    if (!isPositive(amount)) return 0

    const date = isoDay()
    await assertPeriodOpen(date)
    await together((writes) => spendCredit(writes, { customerId, invoiceId, amount, date }))
    return amount
  })
}

/** Pays his sales from his credit, the oldest first. Gives what was spent. */
export function applyCreditToInvoices(customerId: RecordId): Promise<MoneyAmount> {
  return inTurn(async () => {
    requireUid()
    const { slices } = allocateOldestFirst(owingSalesOf(getData(), customerId), creditOf(customerId))
    if (slices.length === 0) return 0
    const date = isoDay()
    await assertPeriodOpen(date)
    await together((writes) => {
      for (const { id: invoiceId, amount } of slices) {
        spendCredit(writes, { customerId, invoiceId, amount, date })
      }
    })
    return sumOf(slices, ({ amount }) => amount)
  })
}

type RefundDetails = Pick<PartyEntry, 'note' | 'projectId' | 'drawerOf'> & {
  /** Made by the form when it opens, so that a second press pays nothing more. */
  readonly groupId?: RecordId
}

/** Never more than his credit. The entry is a group of its own, which prints as a payout voucher. */
export function refundCustomerCredit(
  customerId: RecordId,
  asked: MoneyAmount,
  method = 'cash',
  date: IsoDay = isoDay(),
  bankAccountId?: RecordId,
  { groupId = newId(), ...details }: RefundDetails = {},
): Promise<CreditRefund | undefined> {
  return inTurn(async () => {
    requireUid()
    const refunded = refundOf(groupId)
    if (refunded) return refunded
    await assertPeriodOpen(date)
    const amount = Math.min(asked, refundableFor(getData(), customerId))
    if (!isPositive(amount)) return undefined

    const refund = { customerId, amount, date, method, bankAccountId, ...details, groupId }
    return together((writes) => putRefund(writes, refund))
  })
}

/** The refund of that group, where it has been written before. */
export function refundOf(groupId: RecordId): CreditRefund | undefined {
  const entry = getData().entries?.find((row) => row.groupId === groupId)
  return entry && { entryId: entry.id, groupId }
}

type Refund = Pick<PartyEntry, 'note' | 'projectId' | 'drawerOf'> & {
  readonly groupId: RecordId
  readonly customerId: RecordId
  readonly amount: MoneyAmount
  readonly date: IsoDay
  readonly method: string
  readonly bankAccountId: RecordId | undefined
}

/** For operations that have passed their checks, and know that there is so much credit. */
export function putRefund(writes: WriteBatch, refund: Refund): CreditRefund {
  const { customerId, amount, date, method, bankAccountId, drawerOf, note, projectId, groupId } = refund
  const entryId = putEntry(writes, {
    party: 'customer',
    partyId: customerId,
    kind: 'credit',
    amount,
    date,
    method,
    bankAccountId: bankFor(method, bankAccountId, 'out'),
    drawerOf,
    note: cleanText(note) ?? CREDIT_REFUND_NOTE,
    groupId,
    projectId,
  })
  return { entryId, groupId }
}
