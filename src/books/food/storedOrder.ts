/** One order, for an operation. Away from the till and the kitchen nobody holds their window open. */
import type { CounterOrder } from '@/core/food/order'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { getOrders, holdOrders, whenOrders } from '@/store/live/ordersWindow'
import { readKeptDoc } from '@/store/live/reads'
import { recordOf } from '@/store/live/rowMirror'
import { userDoc } from '@/store/writes/paths'

/** The device answers at once; whoever may not read the orders hears nothing at all. */
const LONGEST_WAIT_MS = 2_000

/** Asks no server. One that left the window days ago is found where this device has kept it. */
export async function storedOrder(orderId: RecordId): Promise<CounterOrder | undefined> {
  const shown = byId(await ordersNow()).get(orderId)
  return shown ?? recordOf((await readKeptDoc(userDoc('orders', orderId)))?.data())
}

/** The fresh ones, and all that are open. */
export async function ordersNow(): Promise<readonly CounterOrder[]> {
  const letGo = holdOrders()
  try {
    await whenOrders(LONGEST_WAIT_MS)
    return getOrders()
  } finally {
    letGo()
  }
}
