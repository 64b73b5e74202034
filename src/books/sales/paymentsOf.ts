/** The payments of one document. */
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type Payment, paymentsByInvoice } from '@/core/sales/payment'
import { getDocs, query, where } from '@/platform/database/database'
import { isDemo } from '@/store/demo/demoMode'
import { getData, hasLoaded } from '@/store/state/snapshot'
import { shopUid, userCol } from '@/store/writes/paths'

/**
 * Gives a new array on each call, so a caller may sort or change it without touching the grouped
 * rows. A document without payments gives an empty one.
 */
export function storedPaymentsOf(invoiceId: RecordId): Payment[] {
  return [...(paymentsByInvoice(getData().payments).get(invoiceId) ?? NO_ROWS)]
}

/** Asks the database while the store's payments are still loading. */
export async function getPaymentsFor(invoiceId: RecordId): Promise<Payment[]> {
  // Demo mode and a session without a shop are answered from the store even before loading ends;
  // the query is left for an open shop.
  if (hasLoaded('payments') || isDemo() || !shopUid()) return storedPaymentsOf(invoiceId)
  const { docs } = await getDocs(query(userCol('payments'), where('invoiceId', '==', invoiceId)))
  return docs.map((row) => row.data() as Payment)
}
