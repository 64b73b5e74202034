/*
 * Checks when a card marked ready gives up its place, and how cards are dealt into columns.
 */
import { kitchenCards } from '@/core/food/kitchenCards'
import { anOrder } from '@/core/food/testing/fixtures'
import { inColumns, inTheirPlaces } from './cardPlaces'

const at = (seconds: number) => new Date(Date.UTC(2026, 2, 10, 10) + seconds * 1_000).toISOString()

/**
 * One order with one dish; without readyAt it still waits.
 */
const anOrderOf = (id: string, sentAt: number, readyAt?: number) => {
  const line = { name: 'شاورما', qty: 1, unitPrice: 0, station: 'main', round: 1, addedAt: at(sentAt) }
  const lines = { a: readyAt === undefined ? line : { ...line, readyAt: at(readyAt) } }
  return anOrder({ id, openedAt: at(sentAt), lines })
}

it('leaves a card in its place until its mark can no longer be taken back', () => {
  const orders = [anOrderOf('first', 0, 60), anOrderOf('second', 10), anOrderOf('ready before', 5, 20)]
  const shownAt = (seconds: number) => {
    const now = Date.parse(at(seconds))
    return inTheirPlaces(kitchenCards(orders, undefined, now), now).map(({ orderId }) => orderId)
  }
  // At 69 the mark of "first" is 9 seconds old and can still be taken back; at 70 it is 10 and the
  // card settles. It then stands before "ready before", having been sent earlier.
  expect(shownAt(69)).toEqual(['first', 'second', 'ready before'])
  expect(shownAt(70)).toEqual(['second', 'first', 'ready before'])
})

it('fills the first line with the oldest cards', () => {
  // The fourth card has index 3, and 3 % 3 is 0, so it goes under the first.
  expect(inColumns([1, 2, 3, 4, 5], 3)).toEqual([[1, 4], [2, 5], [3]])
})
