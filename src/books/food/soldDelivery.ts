/** What becomes of a delivery when the sale that billed it is deleted, and when that comes back. */
import { isDeliveryOrder } from '@/core/food/delivery'
import { liveLine } from '@/core/food/order'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { isoTime } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { batchMerge } from '@/store/writes/batch'
import { storedOrder } from './storedOrder'

const OPEN = { status: 'open', closedAt: undefined }

/**
 * Gives the write that goes with the sale's: without it the order waits for its money again, and nobody loses sight of
 * it. One that was called off meanwhile stays as it is.
 */
export async function deliveryOf(
  { type, orderId, channel }: Pick<InvoiceRecord, 'type' | 'orderId' | 'channel'>,
  isSold: boolean,
): Promise<(writes: WriteBatch) => void> {
  if (type !== 'sale' || !orderId || !isDeliveryOrder({ channel })) return () => {}
  const order = await storedOrder(orderId)
  if (order && !Object.values(order.lines).some(liveLine)) return () => {}
  const fields = isSold ? { status: 'closed', closedAt: isoTime() } : OPEN
  return (writes) => batchMerge(writes, 'orders', orderId, fields)
}
