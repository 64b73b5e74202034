/** Correcting the day of a document, which is also the day of the money that was handed over with it. */

import { refuseIfSettled } from '@/books/frame/moneyRecords'
import { isFromDeposit } from '@/core/rentals/leaseDeposits'
import { exchangedMoneyProblem } from '@/core/sales/builtOn'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import type { IsoDay } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { storedPaymentsOf } from './paymentsOf'

/** `stored` is the document before the edit. What was collected on it later keeps its own day. */
export function movedPayments(stored: InvoiceRecord, date: IsoDay): (writes: WriteBatch) => void {
  if (date === stored.date) return () => {}
  const moved = storedPaymentsOf(stored.id).filter(
    (payment) => payment.date === stored.date && isHandedOverWithIt(payment),
  )
  refuseIfSettled(moved.map(({ id }) => id))
  return (writes) => {
    for (const { id } of moved) batchMerge(writes, 'payments', id, { date })
  }
}

/**
 * A payment that a save of its document wrote is named after it. Where no money changed hands, the other half of the
 * payment stands elsewhere under the same day: on the customer's credit, a deposit, or goods that came back.
 */
function isHandedOverWithIt(payment: Payment): boolean {
  const { id, invoiceId, fromBalance } = payment
  const isMoney =
    !fromBalance && !isFromDeposit(payment) && !exchangedMoneyProblem(getData().invoices, payment)
  return isMoney && id.startsWith(`${invoiceId}-`)
}
