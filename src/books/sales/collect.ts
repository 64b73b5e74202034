/** Taking a customer's money: for one document, for chosen sales, or on his whole account. */
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { inTurn } from '@/books/frame/turns'
import { putPayment } from '@/books/parties/putPayment'
import { bankFor } from '@/core/money/paymentMethods'
import type { PartyEntry } from '@/core/parties/partyEntry'
import {
  accountRemainingAfter,
  invoiceRemainingFor,
  owingSales,
  owingSalesOf,
} from '@/core/parties/remaining'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { allocateOldestFirst, type Payment } from '@/core/sales/payment'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { putDoc } from '@/store/writes/primitives'

export type AccountCollection = {
  readonly payments: readonly Payment[]
  /** What he paid beyond his unpaid sales. */
  readonly creditEntry?: PartyEntry
  /** Shared by all these rows, which print as one receipt. */
  readonly groupId?: RecordId
}

type Tender = Pick<Payment, 'date' | 'method' | 'bankAccountId' | 'note'>

const ON_ACCOUNT_NOTE = 'تسديد على الحساب'

/** On a return the money goes back to the customer. */
export async function addPayment(
  invoiceId: RecordId,
  amount: MoneyAmount,
  method = 'cash',
  date: IsoDay = isoDay(),
  note?: string,
  bankAccountId?: RecordId,
  id?: RecordId,
): Promise<RecordId | undefined> {
  if (!isPositive(amount)) return undefined
  return inTurn(async () => {
    requireUid()
    await assertPeriodOpen(date)

    const payment = await putPayment({
      id,
      invoiceId,
      amount,
      date,
      method,
      bankAccountId: bankFor(method, bankAccountId),
      note,
      remainingAtIssue: remainingAfter(invoiceId, amount),
    })
    return payment.id
  })
}

function remainingAfter(invoiceId: RecordId, amount: MoneyAmount): MoneyAmount | undefined {
  const invoice = storedRow('invoices', invoiceId)
  if (!invoice || invoice.type === 'return') return undefined
  return Math.max(0, invoiceRemainingFor(getData(), invoiceId) - amount)
}

/** Pays the chosen sales, the oldest first, each with a receipt of its own. What is left over is not kept. */
export async function settleCustomerDebt(
  invoiceIds: readonly RecordId[],
  amount: MoneyAmount,
  method = 'cash',
  date: IsoDay = isoDay(),
  bankAccountId?: RecordId,
): Promise<Payment[]> {
  if (!isPositive(amount)) return []
  return inTurn(async () => {
    requireUid()
    await assertPeriodOpen(date)

    const chosen = [...new Set(invoiceIds)].flatMap((id) => storedRow('invoices', id) ?? [])
    const { slices } = allocateOldestFirst(owingSales(chosen, getData().payments), amount)
    const tender = { date, method, bankAccountId: bankFor(method, bankAccountId), note: ON_ACCOUNT_NOTE }
    const payments: Payment[] = []
    for (const slice of slices) {
      const remainingAtIssue = remainingAfter(slice.id, slice.amount)
      payments.push(
        await putPayment({ invoiceId: slice.id, amount: slice.amount, ...tender, remainingAtIssue }),
      )
    }
    return payments
  })
}

/** Pays his unpaid sales, the oldest first, and keeps what is left over as his credit. */
export async function payCustomerAccount(
  customerId: RecordId,
  amount: MoneyAmount,
  method = 'cash',
  date: IsoDay = isoDay(),
  { note, bankAccountId }: Pick<Payment, 'note' | 'bankAccountId'> = {},
): Promise<AccountCollection> {
  if (!isPositive(amount)) return { payments: [] }
  return inTurn(async () => {
    requireUid()
    await assertPeriodOpen(date)

    const tender = { date, method, bankAccountId: bankFor(method, bankAccountId), note: cleanText(note) }
    const collection = spreadOverAccount(customerId, amount, tender)
    for (const payment of collection.payments) await putDoc('payments', payment)
    if (collection.creditEntry) await putDoc('entries', collection.creditEntry)
    return collection
  })
}

function spreadOverAccount(
  customerId: RecordId,
  amount: MoneyAmount,
  { note, ...tender }: Tender,
): AccountCollection {
  const books = getData()
  const { slices, surplus } = allocateOldestFirst(owingSalesOf(books, customerId), amount)
  const shared = withoutAbsent({ ...tender, groupId: newId(), createdAt: isoTime() })

  const payments: Payment[] = slices.map((slice) => ({
    id: newId(),
    invoiceId: slice.id,
    amount: slice.amount,
    note: note ?? ON_ACCOUNT_NOTE,
    ...shared,
  }))
  const advance: PartyEntry = {
    id: newId(),
    party: 'customer',
    partyId: customerId,
    kind: 'credit',
    amount: -surplus,
    note: note ?? 'دفعة مقدّمة',
    ...shared,
  }

  // One receipt, so every row tells what the whole account owes after all of them.
  const remainingAtIssue = accountRemainingAfter(books, customerId, payments, [advance])
  return withoutAbsent({
    payments: payments.map((payment) => ({ ...payment, remainingAtIssue })),
    creditEntry: surplus > 0 ? { ...advance, remainingAtIssue } : undefined,
    groupId: shared.groupId,
  })
}
