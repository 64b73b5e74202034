/** What a document says of how it was paid. */
import { invoicePaidHow } from '@/core/money/paymentMethods'
import type { Payment } from '@/core/sales/payment'
import type { DerivedInvoice } from '@/core/sales/paymentState'

/** The payment that settled a document whole on its own day. */
export function soleSettlement(
  { remaining, date, total }: Pick<DerivedInvoice, 'remaining' | 'date' | 'total'>,
  payments: readonly Payment[],
): Payment | undefined {
  const [only, ...others] = payments
  if (!only || others.length > 0 || remaining > 0) return undefined
  return only.date === date && only.amount >= total ? only : undefined
}

/** A document that was settled at once needs no list of payments. */
export function listsPayments(
  invoice: Parameters<typeof soleSettlement>[0],
  payments: readonly Payment[],
): boolean {
  return payments.length > 0 && !soleSettlement(invoice, payments)
}

export const paidHow = invoicePaidHow
