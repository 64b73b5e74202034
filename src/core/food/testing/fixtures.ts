/*
 * Builds an open order for tests. Given fields replace whole defaults, and a given opening time
 * also dates the line and round.
 */
import type { CounterOrder } from '@/core/food/order'

export function anOrder(fields: Partial<CounterOrder> = {}): CounterOrder {
  const openedAt = fields.openedAt ?? '2026-03-10T10:00:00.000Z'
  return {
    id: 'order-1',
    number: '1',
    day: '2026-03-10',
    lines: { a: { name: 'شاورما', qty: 1, unitPrice: 8_000, station: 'main', round: 1, addedAt: openedAt } },
    rounds: { 1: { at: openedAt } },
    status: 'open',
    openedAt,
    ...fields,
  }
}
