/** A customer's credit: money of his that the business holds, spent on his sales or paid back to him. */
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { inTurn } from '@/books/frame/turns'
import { bankFor } from '@/core/money/paymentMethods'
import { spendableCredit } from '@/core/parties/balances'
import { CREDIT_REFUND_NOTE, type PartyEntry } from '@/core/parties/partyEntry'
import { invoiceRemainingFor, owingSalesOf } from '@/core/parties/remaining'
import { cleanText, newId, type RecordId } from '@/core/records/record'
import { allocateOldestFirst } from '@/core/sales/payment'
import { type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive, sumOf } from '@/core/values/numbers'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { putEntry } from './entries'
import { putPayment } from './putPayment'

export type CreditRefund = { readonly entryId: RecordId; readonly groupId: RecordId }

/** What he can spend as the books stand now. */
export function creditOf(customerId: RecordId): MoneyAmount {
  return spendableCredit(getData().entries, 'customer', customerId)
}

/**
 * A payment on the document and an entry that takes as much off the account; gives the id that pairs them.
 * That there is so much credit is for the caller to see to.
 */
export async function spendCreditOnInvoice(
  customerId: RecordId,
  invoiceId: RecordId,
  amount: MoneyAmount,
  date: IsoDay = isoDay(),
): Promise<RecordId> {
  requireUid()
  await assertPeriodOpen(date)

  const batchId = newId()
  await putPayment({ invoiceId, amount, date, method: 'cash', note: 'من الرصيد', fromBalance: true, batchId })
  await putEntry({
    party: 'customer',
    partyId: customerId,
    kind: 'credit',
    amount,
    date,
    note: 'خصم من الرصيد',
    batchId,
  })
  return batchId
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

    await spendCreditOnInvoice(customerId, invoiceId, amount)
    return amount
  })
}

/** Pays his sales from his credit, the oldest first. Gives what was spent. */
export function applyCreditToInvoices(customerId: RecordId): Promise<MoneyAmount> {
  return inTurn(async () => {
    requireUid()
    const { slices } = allocateOldestFirst(owingSalesOf(getData(), customerId), creditOf(customerId))
    for (const { id, amount } of slices) await spendCreditOnInvoice(customerId, id, amount)
    return sumOf(slices, ({ amount }) => amount)
  })
}

/** Never more than his credit. The entry is a group of its own, which prints as a payout voucher. */
export function refundCustomerCredit(
  customerId: RecordId,
  asked: MoneyAmount,
  method = 'cash',
  date: IsoDay = isoDay(),
  bankAccountId?: RecordId,
  { note, projectId }: Pick<PartyEntry, 'note' | 'projectId'> = {},
): Promise<CreditRefund | undefined> {
  return inTurn(async () => {
    requireUid()
    await assertPeriodOpen(date)
    const amount = Math.min(asked, creditOf(customerId))
    if (!isPositive(amount)) return undefined

    const groupId = newId()
    const entryId = await putEntry({
      party: 'customer',
      partyId: customerId,
      kind: 'credit',
      amount,
      date,
      method,
      bankAccountId: bankFor(method, bankAccountId, 'out'),
      note: cleanText(note) ?? CREDIT_REFUND_NOTE,
      groupId,
      projectId,
    })
    return { entryId, groupId }
  })
}
