/** Calling off a kitchen order, or some of its dishes: nobody wants them any more, or they never reached anybody. */

import { calledOffLines } from '@/core/food/calledOff'
import { type CounterOrder, liveLine, type OrderLine } from '@/core/food/order'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { ReturnAllocation } from '@/core/sales/returns'
import { isoTime } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { storedRow } from '@/store/state/snapshot'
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
  const order = await storedOrder(orderId)
  const mark = markNow(order, reason, made)
  const live = Object.entries(order?.lines ?? {}).filter(([, line]) => liveLine(line))
  // Goods off the shelf were never made.
  const isMade = ({ productId = '' }: OrderLine) => made && !storedRow('catalog', productId)?.trackStock
  const lines = Object.fromEntries(
    live.map(([key, line]) => [key, { void: { ...mark, made: isMade(line) } }]),
  )
  const fields = { status: 'cancelled', closedAt: mark.at, ...(live.length > 0 && { lines }) }
  return (writes) => batchMerge(writes, 'orders', orderId, fields)
}

/**
 * Gives the write that takes dishes of a sale off the order which the kitchen is making for it. `returnId` takes them
 * back. One that was handed out, or that this device does not hold, stays as it is.
 */
export async function cancelledDishes(
  sale: InvoiceRecord,
  back: readonly ReturnAllocation[],
  returnId: RecordId,
  reason: string,
): Promise<(writes: WriteBatch) => void> {
  const order = sale.orderId ? await storedOrder(sale.orderId) : undefined
  if (order?.status !== 'open') return () => {}
  const mark = markNow(order, reason, false)
  const lines = calledOffLines(order, { sale, back, by: returnId, mark })
  if (Object.keys(lines).length === 0) return () => {}
  const isAll = !Object.entries({ ...order.lines, ...lines }).some(([, line]) => liveLine(line))
  const fields = { lines, ...(isAll && { status: 'cancelled', closedAt: mark.at }) }
  return (writes) => batchMerge(writes, 'orders', order.id, fields)
}

/** Later than all that was printed of the order, also where the clock of the printing device is ahead of this one. */
function markNow(order: CounterOrder | undefined, reason: string, made: boolean) {
  const printed = Object.values(order?.printed ?? {}).map(({ at }) => Date.parse(at) + 1)
  return withoutAbsent({ reason, at: isoTime(Math.max(Date.now(), ...printed)), made, by: getActingUid() })
}
