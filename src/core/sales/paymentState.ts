/** A document joined to its payments: what was paid, what remains, and whether it is late. */
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf, unsignedZero } from '@/core/values/numbers'
import type { InvoiceRecord } from './invoice'
import { bouncedByInvoice, type PaidOn, paidByInvoice, sumPayments } from './payment'

export const STATUS_LABEL = {
  paid: 'مدفوعة',
  partial: 'مدفوعة جزئيًا',
  unpaid: 'غير مدفوعة',
} as const

export type PaymentStatus = keyof typeof STATUS_LABEL

export type PaymentState = {
  readonly paid: MoneyAmount
  /** What bounced of it. The customer's account owes that in an entry of its own. Absent where nothing did. */
  readonly bounced?: MoneyAmount
  /** Never below zero. */
  readonly remaining: MoneyAmount
  readonly status: PaymentStatus
  readonly overdue: boolean
}

export type DerivedInvoice = InvoiceRecord & PaymentState

type Payable = Pick<InvoiceRecord, 'type' | 'total' | 'dueDate'>

export function statusOf(total: MoneyAmount, paid: MoneyAmount): PaymentStatus {
  if (paid >= total) return 'paid'
  return paid > 0 ? 'partial' : 'unpaid'
}

export function isOverdue(
  { type, remaining, dueDate }: Pick<DerivedInvoice, 'type' | 'remaining' | 'dueDate'>,
  today: IsoDay,
): boolean {
  return type === 'sale' && remaining > 0 && !!dueDate && dueDate < today
}

function withState<Document extends Payable>(
  document: Document,
  { paid, bounced }: Pick<PaymentState, 'paid' | 'bounced'>,
  today: IsoDay,
): Document & PaymentState {
  const { type, total, dueDate } = document
  const remaining = Math.max(0, total - paid)
  const overdue = isOverdue({ type, remaining, dueDate }, today)
  const state = { paid, remaining, status: statusOf(total, paid), overdue }
  // It may have been joined to other payments before.
  const isKnown = bounced || 'bounced' in document
  // Not a spread: with fields added after one, a long list is six times slower to build and ten to read.
  return Object.assign({}, document, state, isKnown && { bounced })
}

/** `payments` are the document's own. A sale due today is not late yet. */
export function deriveState<Document extends Payable>(
  document: Document,
  payments: Rows<Omit<PaidOn, 'invoiceId'>>,
  today: IsoDay = isoDay(),
): Document & PaymentState {
  const bounced = sumOf(payments, (payment) => (payment.bounced ? payment.amount : 0))
  return withState(document, { paid: sumPayments(payments), bounced }, today)
}

/** `payments` are all of the business's. */
export function deriveAll<Document extends Payable & Pick<InvoiceRecord, 'id'>>(
  documents: Rows<Document>,
  payments: Rows<PaidOn>,
  today: IsoDay = isoDay(),
): (Document & PaymentState)[] {
  const [sums, bounced] = [paidByInvoice(payments), bouncedByInvoice(payments)]
  return (documents ?? NO_ROWS).map((document) => {
    const { id } = document
    return withState(document, { paid: sums.get(id) ?? 0, bounced: bounced.get(id) }, today)
  })
}

/** A return that is still to be refunded lowers what the customer owes. */
export function signedRemaining({
  type,
  remaining,
}: Pick<DerivedInvoice, 'type' | 'remaining'>): MoneyAmount {
  return type === 'return' ? unsignedZero(-remaining) : remaining
}
