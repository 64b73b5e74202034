/**
 * Where nobody hands the orders out on the kitchen's screen they would stay open for ever, and every till and every home
 * page would load them all.
 */
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { isDeliveryOrder } from '@/core/food/delivery'
import type { CounterOrder } from '@/core/food/order'
import { addDays, type IsoDay, isoDay, isoTime } from '@/core/values/days'
import { whenCell } from '@/store/base/cell'
import {
  getOrders,
  holdOrders,
  ORDER_WINDOW_DAYS,
  ordersFromCache,
  subscribeOrders,
  whenOrders,
} from '@/store/live/ordersWindow'
import { batchMerge } from '@/store/writes/batch'

const LONGEST_WAIT_MS = 30_000

/** Only the server knows what became of them on other devices; without a line another day does as well. */
export async function closeForgottenOrders(today: IsoDay = isoDay()): Promise<void> {
  const letGo = holdOrders()
  try {
    await whenOrders(LONGEST_WAIT_MS)
    const cached = { get: ordersFromCache, subscribe: subscribeOrders }
    if (!(await whenCell(cached, (isCached) => !isCached, LONGEST_WAIT_MS))) return
    await inTurn(async () => {
      const forgotten = getOrders().filter((order) => isForgotten(order, today))
      if (forgotten.length === 0) return
      const served = { status: 'closed', stage: 'served', closedAt: isoTime() }
      await together((writes) => {
        for (const { id } of forgotten) batchMerge(writes, 'orders', id, served)
      })
    })
  } finally {
    letGo()
  }
}

/** A delivery waits for its money, however long that takes. */
function isForgotten(order: CounterOrder, today: IsoDay): boolean {
  const openedOn = isoDay(Date.parse(order.openedAt))
  return order.status === 'open' && !isDeliveryOrder(order) && openedOn < addDays(today, -ORDER_WINDOW_DAYS)
}
