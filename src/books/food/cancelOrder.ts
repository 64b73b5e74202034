/** Calling off a kitchen order whose sale was voided. */

import { type RecordId, withoutAbsent } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { holdOrders, orderById, whenOrders } from '@/store/live/ordersWindow'
import { getActingUid } from '@/store/team/capabilities'
import { batchMerge } from '@/store/writes/batch'

/**
 * Gives the write that calls the order off. One too old for the kitchen's window is only marked cancelled. The void
 * of its sale tells the audit trail.
 */
export async function cancelledOrder(
  orderId: RecordId,
  reason: string,
  made: boolean,
): Promise<(writes: WriteBatch) => void> {
  const at = isoTime()
  const voided = { void: withoutAbsent({ reason, at, made, by: getActingUid() }) }
  const keys = await lineKeysOf(orderId)
  const lines = keys.length > 0 ? Object.fromEntries(keys.map((key) => [key, voided])) : undefined
  const fields = withoutAbsent({ status: 'cancelled', closedAt: at, lines })
  return (writes) => batchMerge(writes, 'orders', orderId, fields)
}

/** Away from the till and the kitchen nobody holds the window open. */
async function lineKeysOf(orderId: RecordId): Promise<string[]> {
  const letGo = holdOrders()
  await whenOrders()
  const keys = Object.keys(orderById(orderId)?.lines ?? {})
  letGo()
  return keys
}
