/*
 * Checks the waiting time and lateness of an order, then the kitchen cards built from a shared
 * list of orders. All times are seconds from one fixed start, and the current time is passed in,
 * so no result depends on the real clock. The last test compares cards by identity, not just by
 * content.
 */
import { elapsed, kitchenCards, lateness } from './kitchenCards'
import type { CounterOrder } from './order'
import { anOrder } from './testing/fixtures'

const T0 = Date.parse('2026-03-10T10:00:00.000Z')
const after = (seconds: number) => T0 + seconds * 1_000
const timeAt = (seconds: number) => new Date(after(seconds)).toISOString()

// The limits belong to the later grade: exactly 600 seconds is already amber. A start that lies in
// the future shows as 0:00.
it.each([
  { seconds: 59, text: '0:59', late: 'ok' },
  { seconds: 600, text: '10:00', late: 'amber' },
  { seconds: 1_200, text: '20:00', late: 'red' },
  { seconds: 3_725, text: '1:02:05', late: 'red' },
  { seconds: -5, text: '0:00', late: 'ok' },
])('shows a wait of $seconds seconds as $text', ({ seconds, text, late }) => {
  expect([elapsed(timeAt(0), after(seconds)), lateness(timeAt(0), after(seconds))]).toEqual([text, late])
})

/**
 * The round also serves as the second at which the line was added.
 */
const line = (round: number, fields = {}) => ({
  name: 'كباب',
  qty: 1,
  unitPrice: 0,
  station: 'grill',
  round,
  addedAt: timeAt(round),
  ...fields,
})

const ready = { readyAt: timeAt(60) }

const ORDERS: readonly CounterOrder[] = [
  anOrder({ id: 'done', openedAt: timeAt(0), lines: { a: line(1, ready) } }),
  anOrder({
    id: 'second round',
    openedAt: timeAt(0),
    rounds: { 1: { at: timeAt(0) }, 2: { at: timeAt(900) } },
    lines: { a: line(1, ready), b: line(2) },
  }),
  anOrder({ id: 'waiting', openedAt: timeAt(30), lines: { a: line(1), b: line(1, { station: 'bar' }) } }),
  anOrder({ id: 'on the road', channel: 'delivery', stage: 'out', lines: { a: line(1) } }),
  anOrder({ id: 'elsewhere', lines: { a: line(1, { station: 'bar' }) } }),
  anOrder({ id: 'handed out', status: 'closed', lines: { a: line(1) } }),
]

it('shows what its stations have to make, whoever waits longest first', () => {
  const cards = kitchenCards(ORDERS, ['grill'], after(1_300))
  // At 1,300 seconds, the order opened at 30 has waited 1,270 and is red. The other is timed from
  // its second round at 900, so 400 seconds is still ok. The finished one comes last, though it is
  // the oldest.
  expect(
    cards.map(({ orderId, round, lateness, lines }) => [orderId, round, lateness, lines.length]),
  ).toEqual([
    ['waiting', 1, 'red', 1],
    ['second round', 2, 'ok', 2],
    ['done', 1, 'ok', 1],
  ])
})

it('leaves a card as it is until its order or its lateness changes', () => {
  // One array for all the calls: a new list with the same ids would make new cards.
  const stations = ['grill']
  const before = kitchenCards(ORDERS, stations, after(1_499))
  // A copied order is a new object, so its card is built anew, equal to the old one but not the
  // same.
  const [changed, ...others] = kitchenCards(
    ORDERS.map((order) => (order.id === 'waiting' ? { ...order } : order)),
    stations,
    after(1_499),
  )
  expect(others.every((card, place) => card === before[place + 1])).toBe(true)
  expect([changed === before[0], changed]).toEqual([false, before[0]])
  // The second round began at 900: 599 seconds at the earlier time is ok, 600 now is amber. Only
  // that card is replaced.
  const later = kitchenCards(ORDERS, stations, after(1_500))
  expect(later.map((card, place) => card === before[place])).toEqual([true, false, true])
})
