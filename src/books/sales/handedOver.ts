/**
 * Money that was handed over with its document, and money that was collected on it later. The first is what the document
 * says, and follows a correction of it. The second came in by itself, and stays.
 */

import type { Books } from '@/core/books'
import { isCountedIn } from '@/core/parties/reckoning'
import { newId, type RecordId } from '@/core/records/record'
import { isFromDeposit } from '@/core/rentals/leaseDeposits'
import { exchangedMoneyProblem } from '@/core/sales/builtOn'
import type { InvoiceRecord, PaymentType } from '@/core/sales/invoice'
import { FIRST_PAYMENT_NOTE, type Payment, paymentsGivingWay, sumPayments } from '@/core/sales/payment'
import { returnsOfSale } from '@/core/sales/returns'
import type { MoneyAmount } from '@/core/values/money'

type Documents = Books['invoices']

/** Has the day of its document, and moves to another one with it. */
export function isDatedWithIt(payment: Payment, documents: Documents): boolean {
  return isMoney(payment, documents) && isSavedWithIt(payment)
}

export function isCollectedLater(payment: Payment, documents: Documents): boolean {
  return isMoney(payment, documents) && !isHandedOver(payment)
}

const SETTLED = 'settled'
const RAISED = 'raised'

/** Of what an edit adds to the payments: money that came in since, or what a paid sale asks for with its new price. */
export function addedPaymentId(invoiceId: RecordId, isForNewPrice: boolean): RecordId {
  return `${invoiceId}-${isForNewPrice ? RAISED : SETTLED}-${newId()}`
}

const isNamed = ({ id, invoiceId }: Payment, name: string) => id.startsWith(`${invoiceId}-${name}`)

/** A payment that a save of its document wrote is named after it. Earlier versions only gave the first one its note. */
const isSavedWithIt = (payment: Payment) => isNamed(payment, '') || payment.note === FIRST_PAYMENT_NOTE

const isHandedOver = (payment: Payment): boolean => isSavedWithIt(payment) && !isNamed(payment, SETTLED)

const isFromAccount = (payment: Payment) => payment.fromBalance || isFromDeposit(payment)

/**
 * Where no money changed hands, the other half of the payment stands elsewhere under the same day: on the customer's
 * credit, a deposit, or goods that came back.
 */
export function isMoney(payment: Payment, documents: Documents): boolean {
  return !isFromAccount(payment) && !exchangedMoneyProblem(documents, payment)
}

/**
 * Whether all that the sale asked for was handed over with it. Money that his credit left to be paid of a sale on account is a sum
 * of its own.
 */
export function isPaidAtOnce(
  { id, total, paymentType }: InvoiceRecord,
  payments: readonly Payment[],
  documents: Documents,
): boolean {
  // Of a sale that was corrected since goods came back, not its total was asked.
  const isAll =
    sumPayments(payments) === total || (paymentType === 'cash' && returnsOfSale(documents, id).length > 0)
  const isOwnSum = paymentType === 'credit' && payments.some(isFromAccount)
  return isAll && !isOwnSum && payments.every(isHandedOver)
}

type EditedSale = {
  /** As it stood before. */
  readonly was: InvoiceRecord
  /** What the form says has been paid. */
  readonly paid: MoneyAmount
  /** How it says so. */
  readonly paymentType: PaymentType | undefined
  /** That is less only because the price fell, and the sale has a customer on whose account money can stay. */
  readonly mayKeep: boolean
}

type GivingWay = {
  /**
   * Stays on the sale beyond its total, and so is the customer's credit. An entry of its own would part it from what names
   * the payment: the count of a drawer, a payout of card money, a link to its receipt.
   */
  readonly kept: MoneyAmount
  readonly taken: MoneyAmount
  /** From which that is taken, in this order. */
  readonly lowered: readonly Payment[]
}

/**
 * How the payments of a sale give way to an edit that leaves less paid on it than they come to. Whoever paid all of it at once handed
 * over what was asked, so a wrong price is corrected there too. A part is a sum of its own, and stays; so does all of it where the sale
 * is said to be on account now.
 */
export function givingWay(
  payments: readonly Payment[],
  { closings, invoices }: Pick<Books, 'closings' | 'invoices'>,
  { was, paid, paymentType, mayKeep }: EditedSale,
): GivingWay {
  const beyond = Math.max(0, sumPayments(payments) - paid)
  const isOnAccountNow = was.paymentType === 'cash' && paymentType === 'credit'
  const isAsAsked = !isOnAccountNow && isPaidAtOnce(was, payments, invoices)
  const followsPrice = (payment: Payment) => isAsAsked || isFromAccount(payment) || isNamed(payment, RAISED)
  const yielding = mayKeep ? payments.filter(followsPrice) : payments
  const taken = Math.min(beyond, sumPayments(yielding))
  const isCounted = isCountedIn(closings)
  // He was asked for what his credit had left to be paid.
  const isBound = (payment: Payment) => isCounted(payment) || (isAsAsked && Boolean(payment.fromBalance))
  return { kept: beyond - taken, taken, lowered: paymentsGivingWay(yielding, taken, isBound) }
}
