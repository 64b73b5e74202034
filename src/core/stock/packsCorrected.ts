/** What the books write as packs turn out to hold more than had been said, or fewer, and what the shelf is by it. */
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import { isoDay, isoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { exactQty, type Quantity, roundQty, type UnitName } from '@/core/values/units'
import { anchorOf, firstAsTold } from './costAnchor'
import { type MovesRead, movesRead } from './movesRead'
import { lowNow } from './packsNow'
import { dayOnShelf, inShelfOrder, type ResizedPack, type StockMove } from './stockMove'
import { inTrueSizes } from './trueSizes'
import { costReplayed } from './valuation'

export type CorrectedMove = { readonly was: StockMove; readonly now: StockMove }

/** A product's shelf once its packs are corrected, and how many pieces more that is. */
export type CorrectedShelf = Pick<Product, 'stock' | 'costPrice' | 'lowStockAt'> & {
  readonly growth: Quantity
  /** How many more had come with the product. Some may have been counted as lost, or found, since. */
  readonly ofFirst: Quantity
  /** The pack that he had counted, and no pieces. */
  readonly countedAs?: UnitName
}

type Corrected = {
  readonly move: StockMove
  /** Those of its `own` moves that say something else by it. */
  readonly others: readonly CorrectedMove[]
}

/** The shelf grows by all of `whole`: by what the moves tell as they are read now, and by what nothing does. */
export function packsCorrected(
  whole: StockMove,
  own: readonly StockMove[],
  { moves, ofFirst }: Pick<MovesRead, 'moves' | 'ofFirst'>,
): Corrected {
  const others = own.flatMap((was, at) => {
    const now = moves[at]
    return now && now !== was && !isEqual(was, now) ? { was, now } : NO_ROWS
  })
  const held = (some: readonly StockMove[]) => sumOf(some, ({ qty }) => qty)
  const told = exactQty(held(inTrueSizes([...moves, { ...whole, qty: 0 }])) - held(moves))
  const untold = roundQty(whole.qty - told - (held(moves) - held(own)))
  const move = withoutAbsent({
    ...whole,
    qty: exactQty(told + untold),
    untold: untold || undefined,
    untoldSince: ofFirst !== 0 && untold !== 0 ? placeOfFirst(own) : undefined,
  })
  return { move, others }
}

/** What the shelf is once that is written: shown to whoever corrects its packs, who is yet to say what he had counted. */
export function shelfCorrected(
  product: Product,
  own: readonly StockMove[],
  packsNow: readonly ResizedPack[],
  countedAs: UnitName | undefined,
  now: number,
): CorrectedShelf {
  const { id: productId, stock: held } = product
  const read = movesRead({ packsNow }, own, { stock: held, countedAs, ...firstAsTold(product, own) })
  const { stock, growth, ofFirst } = read
  const whole: StockMove = {
    id: `${productId}-packs`,
    productId,
    qty: growth,
    date: isoDay(now),
    reason: 'adjust',
    createdAt: isoTime(now),
    packsNow,
    unitCost: 0,
    countedAnew: true,
  }
  const { move } = packsCorrected(whole, own, read)
  // Loose pieces that came back were a smaller part of their box, or a larger one, and follow what the others cost.
  const moves = read.moves.map((each) =>
    each.reason === 'return' && !each.pack ? { ...each, unitCost: undefined } : each,
  )
  const costPrice = costReplayed(product, anchorOf(product, own), [...moves, move])
  const lowStockAt = lowNow(product, packsNow, own)
  return { stock: roundQty(stock), growth, ofFirst, costPrice, lowStockAt, countedAs }
}

/** Before all that ever came. But goods of two products are one shelf only since then. */
function placeOfFirst(own: readonly StockMove[]): StockMove['untoldSince'] {
  const since = [...own].sort(inShelfOrder).findLast(({ recount, mergeId }) => mergeId ?? recount?.mergedIds)
  return since ? { date: dayOnShelf(since), createdAt: `${since.createdAt} ` } : { date: '', createdAt: '' }
}
