/** Money paid against one sales document. What a document was paid is the sum of these; nothing else stores it. */
import { groupedBy, NO_ROWS, type Rows, summedBy } from '@/core/records/lists'
import { type Dated, newestFirst, type RecordId, type StoredRecord } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { InvoiceRecord } from './invoice'

export type Payment = StoredRecord & {
  /** A sale where money comes in, a return where it goes back to the customer. */
  readonly invoiceId: RecordId
  /** Always above zero. */
  readonly amount: MoneyAmount
  readonly date: IsoDay
  /** The id of a payment method. */
  readonly method: string
  readonly bankAccountId?: RecordId
  /** The user whose drawer the cash went into, or came out of, where that is not the writer. */
  readonly drawerOf?: string
  readonly note?: string
  /** Still owed right after it: on the document, or on the whole account where it is one of a group. */
  readonly remainingAtIssue?: MoneyAmount
  /** The customer who paid it on his account, or from his credit: it is his, whoever gets the sale. */
  readonly payerId?: RecordId
  /** Paid out of the customer's credit, so no money moved. */
  readonly fromBalance?: boolean
  /** Shared with the entry that took the credit off the account. */
  readonly batchId?: RecordId
  /**
   * The bank took it back with its cheque, once its period was closed. It stays as it came in, and an entry on the account
   * takes it back, but it pays this document no longer.
   */
  readonly bounced?: boolean
  /** Shared by all rows of one collection, which print as one receipt. */
  readonly groupId?: RecordId
  /** What all rows of that collection came to. */
  readonly groupAmount?: MoneyAmount
  readonly receiptNumber?: number
  readonly payoutNumber?: number
  /** The letter of the member who gave out its number; none for the owner's. It is part of that number. */
  readonly series?: string
}

/** Of the money that a document was saved with. */
export function firstPaymentId(invoiceId: RecordId): RecordId {
  return `${invoiceId}-first`
}

/** What its note says on a sale. */
export const FIRST_PAYMENT_NOTE = 'دفعة أولى'

/** Why a payment can't be this large. What a customer pays ahead is taken on his account. */
export function overpaidProblem(amount: MoneyAmount, remaining: MoneyAmount): string | null {
  return amount > remaining ? 'أكبر من المتبقي. سجّل المتبقي فقط، أو صحّح المبلغ.' : null
}

type Paying = Pick<Payment, 'amount' | 'bounced'>

const amountPaid = ({ amount, bounced }: Paying): MoneyAmount => (bounced ? 0 : amount)

export function stillPaying<Row extends Pick<Payment, 'bounced'>>(payments: Rows<Row>): Row[] {
  return (payments ?? NO_ROWS).filter(({ bounced }) => !bounced)
}

/** What they still pay. */
export function sumPayments(payments: Rows<Paying>): MoneyAmount {
  return sumOf(payments, amountPaid)
}

/**
 * The payments of a document from which an edit takes this much back: the newest first, those that are bound last. Of money
 * and credit that paid together, the credit.
 */
export function paymentsGivingWay(
  payments: readonly Payment[],
  amount: MoneyAmount,
  isBound: (payment: Payment) => boolean,
): Payment[] {
  const areTogether = (a: Payment, b: Payment) => a.date === b.date && a.createdAt === b.createdAt
  const order = (a: Payment, b: Payment) =>
    Number(isBound(a)) - Number(isBound(b)) ||
    (areTogether(a, b) && Number(Boolean(b.fromBalance)) - Number(Boolean(a.fromBalance))) ||
    newestFirst(a, b)
  const ordered = stillPaying(payments).sort(order)
  return ordered.filter((_, at) => sumPayments(ordered.slice(0, at)) < amount)
}

export const paymentsByInvoice = groupedBy(({ invoiceId }: Payment) => invoiceId)

export type PaidOn = Paying & Pick<Payment, 'invoiceId'>

/** What is paid on each document. */
export const paidByInvoice = summedBy(({ invoiceId }: PaidOn) => invoiceId, amountPaid)

/** What was paid on each, and bounced. */
export const bouncedByInvoice = summedBy(
  ({ invoiceId, bounced }: PaidOn) => (bounced ? invoiceId : undefined),
  ({ amount }) => amount,
)

/** Whether the account leaves it out: paid in full, and by nothing that bounced. */
export function isSettled(
  { id, total }: Pick<InvoiceRecord, 'id' | 'total'>,
  payments: Rows<PaidOn>,
): boolean {
  return total === (paidByInvoice(payments).get(id) ?? 0) && !bouncedByInvoice(payments).get(id)
}

export type Owing = Dated & { readonly owing: MoneyAmount }

/** Those that nothing tells apart keep their given order. */
const firstMadeFirst = (a: Owing, b: Owing) =>
  compareText(a.date, b.date) || compareText(a.createdAt, b.createdAt)

export type Slice = { readonly id: RecordId; readonly amount: MoneyAmount }

/** Spreads an amount over what is owed, the oldest first; `surplus` is what finds no debt. */
export function allocateOldestFirst(
  items: readonly Owing[],
  amount: MoneyAmount,
): { slices: Slice[]; surplus: MoneyAmount } {
  const open = items.filter((item) => item.owing > 0).sort(firstMadeFirst)
  const slices: Slice[] = []
  let left = Math.max(0, amount)
  for (const { id, owing } of open) {
    if (left <= 0) break
    const taken = Math.min(owing, left)
    slices.push({ id, amount: taken })
    left -= taken
  }
  return { slices, surplus: left }
}
