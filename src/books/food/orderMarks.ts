/** What the kitchen and the counter note on an order. Each names only its own lines, so that two devices can mark at once. */
import { isDeliveryOrder } from '@/core/food/delivery'
import type { CounterOrder } from '@/core/food/order'
import type { RecordId } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { orderById } from '@/store/live/ordersWindow'
import { batchMerge, commitInBatches } from '@/store/writes/batch'
import { fieldDelete } from '@/store/writes/fieldValues'
import { requireUid, userDoc } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'

const mark = (orderId: RecordId, fields: object) => mergeDoc(userDoc('orders', orderId), fields)

const readyLines = (keys: readonly string[], isReady: boolean) =>
  Object.fromEntries(keys.map((key) => [key, { readyAt: isReady ? isoTime() : fieldDelete() }]))

/** That the whole order is ready is then read from its lines. */
export async function markLineReady(orderId: RecordId, lineKey: string, isReady: boolean): Promise<void> {
  requireUid()
  const lines = readyLines([lineKey], isReady)
  await mark(orderId, isReady ? { lines } : { lines, ...waitingAgain(orderId) })
}

export async function markOrderReady(
  orderId: RecordId,
  lineKeys: readonly string[],
  isReady: boolean,
): Promise<void> {
  requireUid()
  const lines = readyLines(lineKeys, isReady)
  if (!isReady) return mark(orderId, { lines, ...waitingAgain(orderId) })
  const order = orderById(orderId)
  const isLinesAlone = (order && isDeliveryOrder(order)) || hasOthersPending(order, lineKeys)
  await mark(orderId, isLinesAlone ? { lines } : { lines, stage: 'ready' })
}

/**
 * Whether a delivery is ready is read from its lines. It may have left before this device heard of it, and a mark on
 * its stage would take it, and its money, off the driver who carries it.
 */
function waitingAgain(orderId: RecordId): { readonly stage?: undefined } {
  const order = orderById(orderId)
  return order && isDeliveryOrder(order) && order.stage !== 'ready' ? {} : { stage: undefined }
}

/** An order that this device does not hold may have more lines. */
function hasOthersPending(order: CounterOrder | undefined, lineKeys: readonly string[]): boolean {
  if (!order) return true
  return Object.entries(order.lines).some(
    ([key, { round, readyAt, void: voided }]) => !lineKeys.includes(key) && round > 0 && !voided && !readyAt,
  )
}

/** The customer has taken it. A delivery is closed by its bill instead. */
export async function collectOrder(orderId: RecordId): Promise<void> {
  requireUid()
  if (orderById(orderId)?.channel === 'delivery') return
  await mark(orderId, { status: 'closed', stage: 'served', closedAt: isoTime() })
}

/** `at` is when the order was read for the ticket: what is called off from then on does not stand on it. */
export function markPrinted(
  orderId: RecordId,
  ticketKey: string,
  device: string,
  at = isoTime(),
): Promise<void> {
  return mark(orderId, { printed: { [ticketKey]: { at, device } } })
}

type SentRound = { readonly orderId: RecordId; readonly round: number }

/** All in one: a screen that is switched on in the evening sees many at once. */
export async function markSeen(rounds: readonly SentRound[]): Promise<void> {
  const at = isoTime()
  await commitInBatches(rounds, (writes, { orderId, round }) =>
    batchMerge(writes, 'orders', orderId, { seen: { [round]: at } }),
  )
}
