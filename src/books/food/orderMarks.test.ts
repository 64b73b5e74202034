/*
 * Sends one delivery out with a driver, then marks it ready and unready, by order and by line.
 * After each mark the driver must still be the one who holds it.
 */
import { driverHoldings } from '@/core/food/handover'
import { anOrder } from '@/core/food/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { getOrders, holdOrders, whenOrders } from '@/store/live/ordersWindow'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { sendOut } from './deliveries'
import { markLineReady, markOrderReady } from './orderMarks'

it('leaves a delivery with its driver when the cook marks it only after it has left', async () => {
  await openTestBusiness({ orders: [anOrder({ channel: 'delivery', day: isoDay() })] })
  // Held until the last expectation, because both the marks and `getOrders` read the order from
  // this window.
  const letGo = holdOrders()
  await whenOrders()
  await sendOut('order-1', { id: 'e:ali', name: 'علي' })
  for (const mark of [
    () => markOrderReady('order-1', ['a'], true),
    () => markOrderReady('order-1', ['a'], false),
    () => markLineReady('order-1', 'a', true),
    () => markLineReady('order-1', 'a', false),
  ]) {
    await mark()
    await writesAnswered()
    expect(driverHoldings(getOrders(), new Set<string>(), 3)).toMatchObject([{ driverId: 'e:ali' }])
  }
  letGo()
})
