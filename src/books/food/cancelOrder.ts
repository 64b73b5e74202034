/** Calling off a kitchen order whose sale was voided. */
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { holdOrders, orderById, whenOrders } from '@/store/live/ordersWindow'
import { getActingUid } from '@/store/team/capabilities'
import { userDoc } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'

/** An order too old for the kitchen's window is only marked cancelled. The void of its sale tells the audit trail. */
export async function cancelOrderForVoid(orderId: RecordId, reason: string, made: boolean): Promise<void> {
  const ref = userDoc('orders', orderId)
  const at = isoTime()
  const voided = { void: withoutAbsent({ reason, at, made, by: getActingUid() }) }
  const keys = await lineKeysOf(orderId)
  const lines = keys.length > 0 ? Object.fromEntries(keys.map((key) => [key, voided])) : undefined
  await mergeDoc(ref, withoutAbsent({ status: 'cancelled', closedAt: at, lines }))
}

/** Away from the till and the kitchen nobody holds the window open. */
async function lineKeysOf(orderId: RecordId): Promise<string[]> {
  const letGo = holdOrders()
  await whenOrders()
  const keys = Object.keys(orderById(orderId)?.lines ?? {})
  letGo()
  return keys
}
