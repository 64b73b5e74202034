/**
 * Money that was handed over with its document, and money that was collected on it later. The first is what the document
 * says, and follows a correction of it. The second came in by itself, and stays.
 */

import type { Books } from '@/core/books'
import { isFromDeposit } from '@/core/rentals/leaseDeposits'
import { exchangedMoneyProblem } from '@/core/sales/builtOn'
import { type Payment, paymentsGivingWay, sumPayments } from '@/core/sales/payment'
import { isCountedIn } from '@/core/trash/gathered'
import type { MoneyAmount } from '@/core/values/money'

type Documents = Books['invoices']

export function isHandedOverWithIt(payment: Payment, documents: Documents): boolean {
  return isMoney(payment, documents) && isSavedWithIt(payment)
}

export function isCollectedLater(payment: Payment, documents: Documents): boolean {
  return isMoney(payment, documents) && !isSavedWithIt(payment)
}

/** A payment that a save of its document wrote is named after it. */
const isSavedWithIt = ({ id, invoiceId }: Payment) => id.startsWith(`${invoiceId}-`)

/**
 * Where no money changed hands, the other half of the payment stands elsewhere under the same day: on the customer's
 * credit, a deposit, or goods that came back.
 */
function isMoney(payment: Payment, documents: Documents): boolean {
  return !payment.fromBalance && !isFromDeposit(payment) && !exchangedMoneyProblem(documents, payment)
}

type EditedSale = {
  /** Its total was lowered, and it has a customer on whose account money can stay. */
  readonly isCheaper: boolean
  /** What it asks for now, without the goods that came back. */
  readonly payable: MoneyAmount
  /** What the form says has been paid of that. */
  readonly paid: MoneyAmount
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

/** How the payments of a sale give way to an edit that leaves less paid on it than they come to. */
export function givingWay(
  payments: readonly Payment[],
  { invoices, closings }: Pick<Books, 'invoices' | 'closings'>,
  { isCheaper, payable, paid }: EditedSale,
): GivingWay {
  const isLater = (payment: Payment) => isCollectedLater(payment, invoices)
  const beyond = Math.max(0, sumPayments(payments) - paid)
  // Whoever types less than the sale asks for says that less came in.
  const mayStay = isCheaper && paid >= payable ? sumPayments(payments.filter(isLater)) : 0
  const kept = Math.min(beyond, mayStay)
  const taken = beyond - kept
  const lowered = paymentsGivingWay(payments, taken, kept > 0 ? isLater : isCountedIn(closings))
  return { kept, taken, lowered }
}
