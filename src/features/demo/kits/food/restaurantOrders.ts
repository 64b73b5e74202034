/** What the demo restaurant has before it at this moment: orders in the kitchen, on the tables and with the driver. */
import { driversOf } from '@/core/food/drivers'
import { stationFor } from '@/core/food/kitchen'
import type { Employee } from '@/core/staff/employee'
import { type DeliverySpec, delivery } from './deliveries'
import { ordersToday } from './foodHistory'
import type { FoodKit } from './foodKit'
import { GARLIC, HOT, STATIONS } from './restaurantMenu'
import type { StationOf } from './service'

// biome-ignore format: one order to a line
export function takeOrders(kit: FoodKit, staff: readonly Employee[]): void {
  // The kitchen's rule needs the whole product, while a pick has only its id, so the lookup is
  // done here once for both counter and delivery orders.
  const station: StationOf = (productId) => stationFor(kit.product(productId), undefined, STATIONS)
  const { customer } = kit
  const [driver] = driversOf([], staff)
  // Numbering goes on from the orders that the kit already counts for today, so the count is read
  // once, before the first order below.
  let number = ordersToday(kit)
  // Each call uses up a number, and the increment comes before the read: with 40 orders counted so
  // far, the first one here is 41. The calls below run from the oldest order to the newest, so a
  // higher number is also a later order.
  const next = () => ({ number: ++number, station })
  const deliver = (order: Omit<DeliverySpec, 'number'>) => delivery(kit, driver, { ...next(), ...order })

  // All three picks are ready and the order is not open, so it counts as served: ready 64 minutes
  // ago and closed 58 minutes ago.
  kit.counter({ ...next(), minutes: 68, channel: 'dinein', readyLines: 3, picks: [['r-couscous', 2], ['r-soup', 2], ['r-tea', 2]] })
  kit.counter({ ...next(), minutes: 55, channel: 'takeaway', readyLines: 2, picks: [['r-shawarma', 3], ['r-soda', 3]] })
  deliver({ minutes: 47, customer: customer('c-nader'), zone: 'z-near', fee: 5, out: true, picks: [['r-mixed', 1], ['r-salad', 1], ['r-soda', 2]] })
  deliver({ minutes: 38, customer: customer('c-walid'), zone: 'z-centre', fee: 8, out: true, picks: [['r-meal', 2]] })
  // Only the first pick, the soup, gets a ready time, 19 minutes ago. The order of the picks
  // therefore matters.
  kit.counter({ ...next(), minutes: 23, channel: 'dinein', open: true, readyLines: 1, picks: [['r-soup', 3], ['r-chops', 2], ['r-bazin', 1]] })
  deliver({ minutes: 16, customer: customer('c-salma'), zone: 'z-far', fee: 15, picks: [['r-chicken', 2], ['r-fries', 2], ['r-water', 2]] })
  kit.counter({ ...next(), minutes: 12, channel: 'takeaway', method: 'card', open: true, picks: [['r-burger', 2, [HOT]], ['r-fries', 2]] })
  kit.counter({ ...next(), minutes: 7, channel: 'dinein', open: true, picks: [['r-shawarma-l', 2, [GARLIC]], ['r-mbakbaka', 1, [HOT]], ['r-soda', 3]] })
  deliver({ minutes: 4, customer: customer('c-huda'), zone: 'z-near', fee: 5, picks: [['r-shawarma', 4, [GARLIC]], ['r-fries', 2]] })
  kit.counter({ ...next(), minutes: 2, channel: 'takeaway', open: true, picks: [['r-shawarma', 1, [GARLIC, HOT]], ['r-water', 1]] })
}
