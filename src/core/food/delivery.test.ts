/*
 * Checks what state a delivery is in and what it comes to. Each case lays a few fields over one
 * fixture order and asks for its state against a set of live sale ids.
 */
import { deliveryState, orderSaleId, orderTotal } from './delivery'
import type { CounterOrder } from './order'
import { anOrder } from './testing/fixtures'

const [line] = Object.values(anOrder().lines)
const READY = { ...line, readyAt: '2026-03-10T10:05:00.000Z' } as CounterOrder['lines'][string]
const GONE = { ...READY, void: { at: READY.addedAt, reason: 'نفد', made: false } }

// Cancelled outranks paid, paid outranks the trip, and the trip outranks readiness. An order with
// only a void line stays in the kitchen: every() is true of an empty list, so a live line is
// required first.
it.each([
  { order: 'that is being cooked', fields: {}, state: 'kitchen' },
  { order: 'whose dishes are all ready', fields: { lines: { a: READY, b: GONE } }, state: 'ready' },
  { order: 'without a dish left', fields: { lines: { b: GONE } }, state: 'kitchen' },
  { order: 'that arrived', fields: { stage: 'delivered', lines: { a: READY } }, state: 'delivered' },
  { order: 'that a kitchen set back', fields: { outAt: READY.readyAt, lines: { a: READY } }, state: 'out' },
  { order: 'whose sale was deleted', fields: { stage: 'out', bills: { deleted: {} } }, state: 'out' },
  { order: 'that another version billed', fields: { stage: 'out', bills: { sale: {} } }, state: 'paid' },
  {
    order: 'called off after it was paid',
    fields: { status: 'cancelled', bills: { sale: {} } },
    state: 'cancelled',
  },
])('knows an order $order', ({ fields, state }) => {
  expect(deliveryState(anOrder(fields as Partial<CounterOrder>), new Set(['sale']))).toBe(state)
})

it('takes an order for paid while its own sale stands, even if nothing was noted on it', () => {
  expect(deliveryState(anOrder({ stage: 'out' }), new Set([orderSaleId('order-1')]))).toBe('paid')
})

it('adds the fee to what was not cancelled, takes the discount off and then charges the tax', () => {
  const order = anOrder({
    lines: { a: { ...READY, qty: 2, unitPrice: 10_000 }, b: GONE },
    deliveryFee: 5_000,
    discount: { mode: 'percent', value: 10 },
  })
  // 2 × 10,000 plus the 5,000 fee is 25,000; 10% off leaves 22,500, and 10% tax adds 2,250. The
  // discount covers the fee too.
  expect(orderTotal(order, 3, 10)).toBe(24_750)
})
