/** Batches of a product whose packs turn out to hold more than was said, or fewer. */
import { isSameSize, packOfCode } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import type { RecordId } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import type { LiveBatch } from './batches'
import { type ResizedPack, type StockMove, writtenAt } from './stockMove'

type Shelf = Pick<Product, 'stock' | 'packs'>

export type PacksTold = {
  readonly packsNow: readonly ResizedPack[]
  /** All of the product's, in its unit of today. */
  readonly moves: readonly StockMove[]
  /** What came with the product, and how many pieces more that is: no move tells of these. */
  readonly first?: Quantity
  readonly ofFirst?: Quantity
}

/**
 * By how much each batch grows whose packs turn out to hold more than was said, or fewer: by its own packs, where the moves tell them
 * all. Of those that were used up, what turns out to be left is mostly of the one that expires last.
 */
export function growthOfBatches(
  batches: readonly LiveBatch[],
  before: Shelf,
  after: Shelf,
  told: PacksTold,
): ReadonlyMap<RecordId, Quantity> {
  const { packsNow, moves, ofFirst = 0 } = told
  const growth = batches.map((live) => {
    const own = moves.filter((move) => move.batchId === live.batch.id)
    return [live.batch.id, roundQty(growthOf(own, packsNow) + growthOnShelf(live, own, told))] as const
  })
  const all = roundQty(after.stock - before.stock)
  const isTold = roundQty(growthOf(moves, packsNow) + ofFirst) === all
  if (isTold && growth.every(([, qty]) => Number.isInteger(qty))) return new Map(growth)
  const held = batches.filter(({ left }) => left > 0)
  // Of those that were emptied, more was taken than they had been said to hold.
  const emptied = batches.flatMap(({ batch, left }) => (left < 0 ? [[batch.id, -left] as const] : []))
  const stock = before.stock + sumOf(emptied, ([, qty]) => qty)
  if (held.length > 0) return new Map([...emptied, ...sharedGrowth(held, { stock }, after)])
  // What no batch accounts for is there, and holds it.
  if (before.stock > 0) return new Map(emptied)
  const [last] = [...batches].sort((a, b) => compareText(b.batch.expiresAt, a.batch.expiresAt))
  return new Map(last && [[last.batch.id, all]])
}

/**
 * How many more pieces a batch began with whose goods were on the shelf already when somebody told their day. No move of its own tells
 * of these: they are all that stood there without a day, or a part of it.
 */
function growthOnShelf(
  { batch: { purchaseId, createdAt = '' }, left }: LiveBatch,
  own: readonly StockMove[],
  { packsNow, moves, first = 0, ofFirst = 0 }: PacksTold,
): Quantity {
  if (purchaseId) return 0
  const before = moves.filter((move) => !move.batchId && !move.untoldSince && writtenAt(move) <= createdAt)
  const there = first + sumOf(before, ({ qty }) => qty)
  const ofBatch = left - sumOf(own, ({ qty }) => qty)
  return there > 0 ? (ofFirst + growthOf(before, packsNow)) * Math.min(1, ofBatch / there) : 0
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

/** How many pieces more these goods are than had been said. */
const growthOf = (moved: readonly StockMove[], packsNow: readonly ResizedPack[]): Quantity =>
  roundQty(
    sumOf(moved, ({ qty, pack }) => {
      const { per = 1, was } = (pack && packOfCode(packsNow, { unit: pack.unit })) ?? {}
      return pack && was && isSameSize(was, pack.per) ? qty * (per / was - 1) : 0
    }),
  )

/** How many times as dear as had been said one piece of a batch has been, told of its moves: its packs have cost what they did. */
export function timesAsDear(moves: readonly StockMove[], packsNow: readonly ResizedPack[]): number {
  const bought = moves.filter(({ reason, mergeId }) => reason === 'purchase' && !mergeId)
  const said = sumOf(bought, ({ qty }) => qty)
  const held = said + growthOf(bought, packsNow)
  return said > 0 && held > 0 ? said / held : 1
}
