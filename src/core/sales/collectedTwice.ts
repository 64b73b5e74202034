/** Two collections of one debt, as by two phones that took the money unseen by each other. */
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { InvoiceRecord } from './invoice'
import { type Payment, sumPayments } from './payment'

type Sale = Pick<InvoiceRecord, 'type' | 'total' | 'notDuplicateOf'>

/**
 * The payments of a sale that come to more than it does; none where that is one payment, or where the user has said
 * that the customer paid them all. `payments` are the sale's own.
 */
export function collectedTwice(
  { type, total, notDuplicateOf = NO_ROWS }: Sale,
  payments: Rows<Payment>,
): readonly Payment[] {
  if (type !== 'sale' || !payments || payments.length < 2 || sumPayments(payments) <= total) return NO_ROWS
  return payments.every(({ id }) => notDuplicateOf.includes(id)) ? NO_ROWS : payments
}

/** An edited sale, which knows its payments to be true where only the new price makes them too much. */
export function withTruePayments(
  edited: InvoiceRecord,
  stored: InvoiceRecord,
  payments: readonly Payment[],
): InvoiceRecord {
  const isNew = collectedTwice(stored, payments).length === 0 && collectedTwice(edited, payments).length > 0
  if (!isNew) return edited
  const known = [...(edited.notDuplicateOf ?? NO_ROWS), ...payments.map(({ id }) => id)]
  return { ...edited, notDuplicateOf: [...new Set(known)] }
}
