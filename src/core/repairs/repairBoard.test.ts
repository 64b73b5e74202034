/*
 * These tests check the repairs board through its two entry points: ticketMatches for a single
 * ticket, and repairBoard for sorting tickets into their status lists. The search cases share one
 * ticket, so only the typed text decides the outcome.
 */
import { aWorkOrder } from '@/core/trade/testing/fixtures'
import { repairBoard, ticketMatches } from './repairBoard'
import type { WorkOrderStatus } from './workOrders'

it.each([
  { by: 'its number without the series', search: ' 112 ', found: true },
  { by: 'the tail of its number, or two digits of the phone', search: '12', found: false },
  { by: 'a name in another spelling', search: 'احمد', found: true },
  { by: 'digits of the phone', search: '١٢٣٤', found: true },
  { by: 'the second serial', search: 'sn-7', found: true },
])('searches a ticket by $by', ({ search, found }) => {
  // The phone's digits run together as 0912345678, so 12 does occur in it. It still fails, because
  // a number search needs three digits and -112 does not end in -12.
  const ticket = aWorkOrder({
    number: 'ب-112',
    customerName: 'أحمد',
    customerPhone: '091-2345678',
    serial2: 'SN777',
  })
  expect(ticketMatches(ticket, search)).toBe(found)
})

it('queues open tickets from the oldest, and shows the last delivery first', () => {
  // The ids are listed out of order on purpose, so the expected order can only come from sorting.
  // The status "lost" falls back to received.
  const board = repairBoard([
    aWorkOrder({ id: 'newer', date: '2024-05-03' }),
    aWorkOrder({ id: 'unknown', date: '2024-05-02', status: 'lost' as WorkOrderStatus }),
    aWorkOrder({ id: 'early', status: 'delivered', deliveredAt: '2024-05-04T08:00:00.000Z' }),
    aWorkOrder({ id: 'late', status: 'delivered', deliveredAt: '2024-05-04T15:00:00.000Z' }),
  ])
  expect(board).toMatchObject({
    received: [{ id: 'unknown' }, { id: 'newer' }],
    ready: [],
    delivered: [{ id: 'late' }, { id: 'early' }],
  })
})
