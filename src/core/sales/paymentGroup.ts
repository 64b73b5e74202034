/** One collection from a customer is stored as a payment for each document, and printed as one receipt. */

import type { CustomerRecord } from '@/core/parties/parties'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { addTo, byId, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { compareNumberedNames } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { InvoiceRecord } from './invoice'
import type { Payment } from './payment'

export type PaymentGroup = {
  readonly payments: readonly Payment[]
  readonly credits: readonly PartyEntry[]
  /** The money went out: credit was paid back to the customer. */
  readonly payout: boolean
  readonly amount: MoneyAmount
  /** The part of the amount that went to no document. */
  readonly advance: MoneyAmount
  readonly date: IsoDay
  readonly method: string
  readonly bankAccountId?: RecordId
  readonly note?: string
  /** The voucher's number, once it was issued. */
  readonly serial?: number
  /** The letter that belongs to it. */
  readonly series?: string
  readonly remainingAtIssue?: MoneyAmount
  readonly invoiceNumbers: readonly string[]
  readonly customerId?: RecordId
  readonly customerName?: string
  readonly customerPhone?: string
}

/** What each collection comes to, as far as it still stands: a part of it may have been deleted or lowered. */
export function groupAmounts(
  payments: Rows<Payment>,
  entries: Rows<PartyEntry>,
): ReadonlyMap<RecordId, MoneyAmount> {
  const amounts = new Map<RecordId, MoneyAmount>()
  for (const rows of [payments, entries]) {
    for (const { groupId, amount } of rows ?? NO_ROWS) if (groupId) addTo(amounts, groupId, Math.abs(amount))
  }
  return amounts
}

/** Null where no row carries the group's id. */
export function foldPaymentGroup(
  groupId: RecordId,
  allPayments: Rows<Payment>,
  entries: Rows<PartyEntry>,
  invoices: Rows<InvoiceRecord>,
  customers: Rows<CustomerRecord>,
): PaymentGroup | null {
  const payments = (allPayments ?? NO_ROWS).filter((payment) => payment.groupId === groupId)
  const credits = (entries ?? NO_ROWS).filter((entry) => entry.groupId === groupId)
  const [payment, credit] = [payments[0], credits[0]]
  const first = payment ?? credit
  if (!first) return null

  const documents = payments.map(({ invoiceId }) => byId(invoices).get(invoiceId))
  const customerId = credit?.partyId ?? documents[0]?.customerId
  const customer = customerId ? byId(customers).get(customerId) : undefined
  const payout = !payment && credits.every((entry) => entry.amount > 0)
  const numberField = payout ? 'payoutNumber' : 'receiptNumber'
  // A part that was in the trash when the voucher was printed bears no number.
  const numbered = [...payments, ...credits].find((row) => row[numberField])
  const advance = sumOf(credits, (entry) => Math.abs(entry.amount))
  return {
    payments,
    credits,
    payout,
    amount: sumOf(payments, (payment) => payment.amount) + advance,
    advance,
    date: first.date,
    method: first.method ?? 'cash',
    bankAccountId: first.bankAccountId,
    note: first.note,
    series: numbered?.series,
    serial: numbered?.[numberField],
    remainingAtIssue: first.remainingAtIssue ?? credit?.remainingAtIssue,
    invoiceNumbers: documents.flatMap((document) => document?.number || []).sort(compareNumberedNames),
    customerId,
    customerName: customer?.name ?? documents[0]?.customerName,
    customerPhone: customer?.phone ?? documents[0]?.customerPhone,
  }
}
