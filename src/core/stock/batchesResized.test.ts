/*
 * Checks how growth is spread over batches when packs turn out to hold another number of pieces,
 * and how the cost of a piece follows. Without moves the new stock is shared by what each batch
 * held; with moves that explain the whole change, each batch grows by its own packs.
 */
import { aBatch, aStockMove } from '@/core/stock/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { growthOfBatches, timesAsDear } from './batchesResized'

// In the first row 311 * 199 / 259 is about 238.95, so the first batch holds 239 and the last
// takes the other 72.
it.each([
  { lack: 'a piece of the first', left: [199, 60], stock: 311, held: [239, 72] },
  { lack: 'a piece of the later one', left: [200, 59], stock: 311, held: [240, 71] },
  { lack: 'more than a box now holds', left: [1, 24], stock: 17, held: [1, 16] },
  { lack: 'more than a box, sold singly', left: [40, 60], stock: 220, held: [88, 132] },
  { lack: 'a can of a carton', per: 1 / 10, left: [9.917, 3], stock: 12.9, held: [9.9, 3] },
  { lack: 'half a kilo', left: [20.5, 10], stock: 36.5, held: [25, 11.5] },
])('keeps pieces whole in batches that lack $lack', ({ per = 20, left, stock, held }) => {
  const batches = left.map((each, at) => ({ batch: aBatch({ id: String(at) }), left: each }))
  const before = { stock: sumOf(left, (each) => each) }
  const growth = growthOfBatches(
    batches,
    before,
    { stock, packs: [{ unit: 'علبة', per }] },
    { packsNow: [], moves: [] },
  )
  expect(left.map((each, at) => Number((each + (growth.get(String(at)) ?? 0)).toFixed(3)))).toEqual(held)
})

it('keeps boxes whole in each batch where the moves tell them', () => {
  const box = { unit: 'علبة', per: 12 }
  const moves = [
    aStockMove({ batchId: 'may', qty: 72, pack: box }),
    aStockMove({ batchId: 'may', qty: -70, reason: 'sale' }),
    aStockMove({ batchId: 'june', qty: 12, pack: box }),
  ]
  const held = [
    { batch: aBatch({ id: 'may' }), left: 2 },
    { batch: aBatch({ id: 'june' }), left: 12 },
  ]
  const told = { packsNow: [{ unit: 'علبة', per: 30, was: 12 }], moves }
  // By its boxes may gains 72 * (30 / 12 - 1) = 108 and june 18, together the 126 by which the
  // stock rose. Shared by the shelf, may would gain only 18.
  expect([...growthOfBatches(held, { stock: 14 }, { stock: 140 }, told).values()]).toEqual([108, 18])
})

it('takes goods for bought once that were merged with others since', () => {
  const box = { unit: 'علبة', per: 20 }
  const moves = [
    aStockMove({ reason: 'purchase', qty: 40, pack: box }),
    aStockMove({ mergeId: 'merge', reason: 'sale', qty: -40 }),
    aStockMove({ mergeId: 'merge', reason: 'purchase', qty: 40, unitCost: 2_000 }),
  ]
  // Only the first purchase counts: 40 pieces turn out to be 48, and 40 / 48 is 20 / 24.
  expect(timesAsDear(moves, [{ ...box, per: 24, was: 20 }])).toBeCloseTo(20 / 24)
})
