/** Calling off a kitchen order: its sale was voided, or its delivery never reached anybody. */

import { type RecordId, withoutAbsent } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { getActingUid } from '@/store/team/capabilities'
import { batchMerge } from '@/store/writes/batch'
import { storedOrder } from './storedOrder'

/**
 * Gives the write that calls the order off. One that this device does not hold is only marked cancelled. Whoever calls
 * it off tells the audit trail.
 */
export async function cancelledOrder(
  orderId: RecordId,
  reason: string,
  made: boolean,
): Promise<(writes: WriteBatch) => void> {
  const at = isoTime()
  const voided = { void: withoutAbsent({ reason, at, made, by: getActingUid() }) }
  const keys = Object.keys((await storedOrder(orderId))?.lines ?? {})
  const lines = keys.length > 0 ? Object.fromEntries(keys.map((key) => [key, voided])) : undefined
  const fields = withoutAbsent({ status: 'cancelled', closedAt: at, lines })
  return (writes) => batchMerge(writes, 'orders', orderId, fields)
}
