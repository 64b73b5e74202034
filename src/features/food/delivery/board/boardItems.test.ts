/*
 * Checks how the board sorts delivery rows into its three parts and what a search finds. Orders
 * are built from a fixture with the id doubling as the number, so results can be compared as short
 * lists of keys. Headings appear in those lists by their title.
 */
import type { DeliveryState } from '@/core/food/delivery'
import type { CounterOrder } from '@/core/food/order'
import { anOrder } from '@/core/food/testing/fixtures'
import { isoDay, isoTime } from '@/core/values/days'
import type { DeliveryRow } from '@/store/views/food'
import { boardParts, foundOrders, keyOfItem } from './boardItems'

/**
 * Read once, so that all timestamps and the day handed to boardParts come from the same moment.
 */
const now = Date.now()
const yesterday = isoTime(now - 86_400_000)

const row = (id: string, state: DeliveryState, fields: Partial<CounterOrder> = {}): DeliveryRow => ({
  order: anOrder({ id, number: id, ...fields }),
  state,
})

/**
 * lineKeys may stay empty, since sorting by day reads nothing of a bill but `at`.
 */
const billed = (at: string) => ({ bills: { sale: { at, lineKeys: [] } } })

it('lists what waits before what is cooked, and what ended today behind a heading', () => {
  const rows = [
    row('1', 'kitchen'),
    row('2', 'ready'),
    row('3', 'paid', billed(isoTime(now))),
    row('4', 'paid', billed(yesterday)),
    row('5', 'cancelled', { closedAt: isoTime(now) }),
    row('6', 'out'),
  ]
  // The same held order is used twice below, so one driver carries two. The expected heading count
  // of 2 proves that orders are counted, not drivers.
  const held = { order: anOrder({ id: '6' }), total: 8_000 }
  const holding = { driverId: 'e:ali', driverName: 'علي', orders: [held, held], total: 16_000 }
  const parts = (showsEnded: boolean) => boardParts(rows, [holding], isoDay(now), showsEnded)

  // Order 4 was billed yesterday and is missing from the ended part; 5 comes before 3 because the
  // later row leads.
  const { waiting, carried, ended } = parts(true)
  expect(waiting.map(keyOfItem)).toEqual(['جاهز للخروج', '2', 'قيد التحضير', '1'])
  expect(carried).toMatchObject([{ count: 2 }, { holding, isFirst: true }])
  expect(ended.map(keyOfItem)).toEqual(['انتهت اليوم', '5', '3'])
  expect(parts(false).ended).toMatchObject([{ kind: 'heading', count: 2, folds: true }])
})

it.each([
  { query: '12', found: ['ب12'] },
  { query: ' ١٢ ', found: ['ب12'] },
  { query: 'احمد', found: ['ب12'] },
  { query: '٠٩١ ١٢٣', found: ['13', 'ب12'] },
  { query: 'السراج', found: ['13'] },
  { query: 'فرج', found: ['13'] },
  { query: '0999', found: [] },
])('finds $found for "$query"', ({ query, found }) => {
  // Both phones contain the digits 12, yet the query "12" must find only the first row, by its
  // number. The longer phone query finds both although one is written with a country code.
  const rows = [
    row('ب12', 'ready', { customerName: 'أحمد', phone: '+218911234567', address: 'قرجي' }),
    row('13', 'out', { customerName: 'هدى', phone: '0911239999', address: 'السراج', driverName: 'فرج' }),
  ]
  expect(foundOrders(rows, query).map(keyOfItem)).toEqual(found)
})
