import type { Product } from '@/core/catalogue/product'
import type { RecordId } from '@/core/records/record'
import { type Quantity, roundQty } from '@/core/values/units'
import type { LiveBatch } from './batches'

type Shelf = Pick<Product, 'stock' | 'packs'>

/**
 * By how much each batch grows whose packs turn out to hold more than was said, or fewer. Each has its share of the shelf, but no part of
 * a piece, and together they have it all.
 */
export function growthOfBatches(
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
