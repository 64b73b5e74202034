/*
 * Checks how a kitchen order is numbered and named to its sale, and how marking its lines moves it
 * from open to ready and closed, as read back from the live window of orders.
 */
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import type { TillCart } from '@/core/till/cart'
import { holdOrders, orderById, whenOrders } from '@/store/live/ordersWindow'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { plannedOrder } from './counterOrders'
import { collectOrder, markLineReady, markOrderReady } from './orderMarks'

const line = (key: string) => ({ key, name: key, qty: 1, unitPrice: 1_000, cost: 0 })

const cart: TillCart = { lines: [line('a'), line('b')], discount: { mode: 'amount', value: 0 } }

const place = (fields = {}) =>
  inTurn(async () => {
    const planned = plannedOrder({ cart, invoiceId: 'sale', ...fields })
    await together(planned.write)
    return planned
  })

const number = async (fields = {}) => (await place(fields)).order.number

it('counts the orders of each day, and a refused one not at all', async () => {
  await openTestBusiness()
  expect(await number()).toBe('1')
  plannedOrder({ cart, invoiceId: 'refused' })
  // The refused order was planned but not written, so its number 2 is free for the next one. The
  // other day has its own count, from 1.
  expect([await number(), await number({ day: '2024-05-07' })]).toEqual(['2', '1'])
  await continueAs('cashier', { series: 'ب' })
  // The series goes before the number, while the count of the day runs on from 2 to 3.
  expect(await number()).toBe('ب3')
})

it.each([
  { app: undefined, appRef: undefined, notes: 'طلب رقم 1' },
  { app: 'app-1', appRef: ' ', notes: 'طلب رقم 1' },
  { app: 'app-gone', appRef: '88', notes: 'طلب رقم 1 · التطبيق 88' },
])('tells the sale "$notes"', async ({ notes, ...order }) => {
  // A blank reference adds nothing to the note, the same as none.
  await openTestBusiness()
  expect(plannedOrder({ cart, invoiceId: 'sale', channel: 'app', ...order }).notes).toBe(notes)
})

it('is ready when its last line is, and closed when it is collected', async () => {
  await openTestBusiness()
  const letGo = holdOrders()
  await whenOrders()
  const { id } = (await place()).order
  await markOrderReady(id, ['a'], true)
  expect(orderById(id)).not.toHaveProperty('stage')
  await markOrderReady(id, ['b'], true)
  expect(orderById(id)?.stage).toBe('ready')

  // Taking back one line takes the stage off the whole order, while b keeps its own mark.
  await markLineReady(id, 'a', false)
  expect(orderById(id)).not.toHaveProperty('stage')
  expect(orderById(id)?.lines).toMatchObject({ a: { name: 'a' }, b: { readyAt: expect.anything() } })
  expect(orderById(id)?.lines.a).not.toHaveProperty('readyAt')

  // Line a is not ready at this point, yet collecting closes the order.
  await collectOrder(id)
  expect(orderById(id)).toMatchObject({ status: 'closed', stage: 'served' })
  letGo()
})
