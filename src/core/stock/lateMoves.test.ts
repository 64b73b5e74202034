/*
 * Pits stock counts against moves that reach the books after them. `countMoment` notes which moves
 * each device had delivered, and `movedUnseen` tells from that what had left the shelf without the
 * count knowing. The last test turns results of `shelfCount` into count moves, from which
 * `unsettledCounts` works out what each should have moved.
 */
import { countMoment, movedUnseen, shelfCount, unsettledCounts } from './lateMoves'
import type { StockMove } from './stockMove'
import { aProduct, aStockMove } from './testing/fixtures'

const COUNTED_AT = '2024-06-10T10:00:00.000Z'

const earlier = aStockMove({ id: 'earlier', device: 'till', createdAt: '2024-06-10T08:00:00.000Z' })
/**
 * More than 60 days before the count, so the moment does not name `drawer`, and a fresh sale from
 * there is still unseen.
 */
const longAgo = aStockMove({ id: 'old', device: 'drawer', createdAt: '2024-01-01T08:00:00.000Z' })
/**
 * Dated after the count, so `countMoment` leaves it out; otherwise the sale of 09:00 on `till`
 * would pass for seen.
 */
const misdated = aStockMove({ id: 'misdated', device: 'till', createdAt: '2025-06-10T08:00:00.000Z' })

it.each([
  {
    move: 'sold before the count, which had an earlier one of that phone and one under a later date',
    fields: {},
    unseen: -2,
  },
  { move: 'of a phone that was unknown', fields: { device: 'new' }, unseen: -2 },
  { move: 'of a phone that had been silent for months', fields: { device: 'drawer' }, unseen: -2 },
  { move: 'sold after the count', fields: { createdAt: '2024-06-10T10:00:00.001Z' }, unseen: 0 },
  { move: 'that was there, and has been edited since', fields: { createdAt: earlier.createdAt }, unseen: 0 },
  {
    move: 'sold after the count, on a phone whose clock is behind',
    fields: { writtenAt: '2024-06-10T11:00:00.000Z' },
    unseen: 0,
  },
  {
    move: 'sold before the count, on a phone whose clock is ahead',
    fields: { createdAt: '2024-06-10T11:00:00.000Z', writtenAt: '2024-06-10T09:00:00.000Z' },
    unseen: -2,
  },
  { move: 'of months ago, by a silent phone', fields: { ...longAgo, qty: -2 }, unseen: 0 },
  { move: 'of a version that named no phone', fields: { device: undefined }, unseen: 0 },
  { move: 'of a phone with a line, whose clock may be behind', fields: { offline: undefined }, unseen: 0 },
  { move: 'that only counts in another unit', fields: { countedAnew: true as const }, unseen: 0 },
])('finds $unseen unseen in a move $move', ({ fields, unseen }) => {
  const moment = countMoment([earlier, longAgo, misdated], false, COUNTED_AT)
  const move = aStockMove({
    qty: -2,
    device: 'till',
    offline: true,
    createdAt: '2024-06-10T09:00:00.000Z',
    ...fields,
  })
  expect(movedUnseen(moment, [move])).toBe(unseen)
})

it('finds what a phone with a line had sold unseen by one without', () => {
  const sold = aStockMove({ qty: -2, device: 'till', createdAt: '2024-06-10T09:00:00.000Z' })
  expect(movedUnseen(countMoment([earlier], true, COUNTED_AT), [sold])).toBe(-2)
})

it('corrects a shelf once where two phones have counted it unseen by each other', () => {
  const product = aProduct({ stock: 10 })
  const countOf = (id: string, counted: number, before: readonly StockMove[]) => {
    const count = shelfCount(
      product,
      { counted, goods: 10, moment: countMoment(before, false, COUNTED_AT) },
      before,
    )
    return aStockMove({ id, reason: 'count', qty: count.found, shelfCount: count })
  }
  const [first, second] = [countOf('first', 7, []), countOf('second', 6, [])]
  expect([first.qty, second.qty]).toEqual([-3, -4])
  // Both have the same place, so the id decides: `first` keeps its -3, and of the -4 due to
  // `second` only -1 is left.
  expect(unsettledCounts(product, [first, second])).toMatchObject([{ count: { id: 'second' }, qty: -1 }])
  // Once it knows of `first`, `second` finds just -4 + 3 = -1 itself, so nothing is left to
  // settle.
  expect(unsettledCounts(product, [first, countOf('second', 6, [first])])).toEqual([])
})
