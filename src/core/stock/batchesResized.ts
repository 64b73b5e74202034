import type { Product } from '@/core/catalogue/product'
import type { RecordId } from '@/core/records/record'
import { type Quantity, roundQty } from '@/core/values/units'
import type { LiveBatch } from './batches'
import { growthOf } from './packsNow'
import type { ResizedPack, StockMove } from './stockMove'

type Shelf = Pick<Product, 'stock' | 'packs'>

type Told = {
  readonly packsNow: readonly ResizedPack[]
  /** All of the product's, in its unit of today. */
  readonly moves: readonly StockMove[]
}

/**
 * By how much each batch grows whose packs turn out to hold more than was said, or fewer: by its own packs, where the moves tell them
 * all.
 */
export function growthOfBatches(
  held: readonly LiveBatch[],
  before: Shelf,
  after: Shelf,
  { packsNow, moves }: Told,
): ReadonlyMap<RecordId, Quantity> {
  const growthBy = (some: readonly StockMove[]) => growthOf(some, packsNow)
  if (growthBy(moves) !== roundQty(after.stock - before.stock)) return sharedGrowth(held, before, after)
  return new Map(held.map(({ batch: { id } }) => [id, growthBy(moves.filter((move) => move.batchId === id))]))
}

/** Each has its share of the shelf, but no part of a piece, and together they have it all. */
function sharedGrowth(
  held: readonly LiveBatch[],
  before: Shelf,
  { stock, packs }: Shelf,
): ReadonlyMap<RecordId, Quantity> {
  // Where cartons are counted, a piece is a part of one.
  const piece = Math.min(1, ...(packs?.map(({ per }) => per) ?? []))
  let [counted, given] = [0, 0]
  return new Map(
    held.map(({ batch, left }) => {
      counted = roundQty(counted + left)
      const share = (stock * counted) / before.stock
      const upToThis = counted === before.stock ? stock : Math.round(share / piece) * piece
      const growth = roundQty(upToThis - given - left)
      given = upToThis
      return [batch.id, growth]
    }),
  )
}
