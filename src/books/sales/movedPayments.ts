/** Correcting the day of a document, which is also the day of the money that was handed over with it. */

import { refuseIfSettled } from '@/books/frame/moneyRecords'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { IsoDay } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { isDatedWithIt } from './handedOver'
import { storedPaymentsOf } from './paymentsOf'

/** `stored` is the document before the edit. What was collected on it later keeps its own day. */
export function movedPayments(stored: InvoiceRecord, date: IsoDay): (writes: WriteBatch) => void {
  if (date === stored.date) return () => {}
  const { invoices } = getData()
  const moved = storedPaymentsOf(stored.id).filter(
    (payment) => payment.date === stored.date && isDatedWithIt(payment, invoices),
  )
  refuseIfSettled(moved.map(({ id }) => id))
  return (writes) => {
    for (const { id } of moved) batchMerge(writes, 'payments', id, { date })
  }
}
