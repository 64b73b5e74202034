/**
 * Money that a customer paid with one receipt for a sale and for more than that. Deleting the sale, or giving it to another,
 * takes nothing out of the till, nor off the receipt in his hand: it stays in the books as his credit.
 */
import type { Books } from '@/core/books'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { isLeft, paymentsOfInvoice, rowsOfGroup } from './companions'

/** `isGone` names all that is deleted, the sale among it. */
export function stayingPayments(
  books: Books,
  { id, type, customerId }: InvoiceRecord,
  isGone: (id: RecordId) => boolean,
): readonly Payment[] {
  if (type !== 'sale' || !customerId) return NO_ROWS
  return paymentsOfInvoice(books, id).filter(
    ({ groupId, bounced, fromBalance }) =>
      // The entry that took it back stays too.
      (bounced && !fromBalance) ||
      (groupId && rowsOfGroup(books, groupId).some((row) => isLeft(row, isGone))),
  )
}

/**
 * The payments that a sale does not take along to another customer: money that this one paid on his account, and what came out
 * of his credit.
 */
export function paidFromAccount(books: Books, sale: InvoiceRecord): readonly Payment[] {
  if (sale.type !== 'sale' || !sale.customerId) return NO_ROWS
  return paymentsOfInvoice(books, sale.id).filter(({ groupId, fromBalance }) => groupId || fromBalance)
}

/** What names the payment still finds the money under its id: a cheque, or the count of a drawer. */
export function asCredit({ invoiceId, payerId, amount, ...money }: Payment, partyId = ''): PartyEntry {
  return { ...money, party: 'customer', partyId, kind: 'credit', amount: -amount, wasPayment: true }
}

/** Its receipt may have been printed meanwhile, or its cheque returned. */
export function asPaymentAgain(payment: Payment, credit: PartyEntry): Payment {
  const { receiptNumber, series, remainingAtIssue, bounced } = credit
  return withoutAbsent({ ...payment, receiptNumber, series, remainingAtIssue, bounced })
}
