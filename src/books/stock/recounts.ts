/** What the shelf gains or loses beyond the moves of papers: they speak of an older unit, or of packs that hold more by now. */
import { NO_ROWS } from '@/core/records/lists'
import { oldestFirst } from '@/core/records/record'
import { anchorOf } from '@/core/stock/costAnchor'
import { restsBeyond } from '@/core/stock/recounts'
import { bringsGoods, isOfResize, type StockMove } from '@/core/stock/stockMove'
import { getData } from '@/store/state/snapshot'
import { signed } from './acrossPhones'
import { followedMoves, followedProduct } from './deletedGoods'

type Change = { readonly removed?: readonly StockMove[]; readonly written?: readonly StockMove[] }

/** The change together with that. */
export function withRests<Given extends Change>(change: Given) {
  const { removed = NO_ROWS, written = NO_ROWS } = change
  // As they will be stored: only so it is known whether they are older than a recount, and were known to it.
  const stored = written.map((move) => signed(move, removed))
  const rests = restsBeyond({ removed, written: stored }, getData().stockMoves)
  return { ...change, removed: [...removed, ...rests.removed], written: [...stored, ...rests.written] }
}

/**
 * What the packs of these goods turned out to hold beyond what had been said. It goes with the last goods that were there by then, and
 * comes back with their bill.
 */
export function withResizes({ removed = NO_ROWS, written = NO_ROWS }: Change): readonly StockMove[] {
  const goneIds = new Set(removed.map(({ id }) => id))
  const productIds = new Set(removed.filter(bringsGoods).map(({ productId }) => productId))
  const resizes = [...productIds].flatMap((productId): readonly StockMove[] => {
    const moves = followedMoves(productId)
    const product = followedProduct(productId)
    if (!product || anchorOf(product, moves).qty > 0) return NO_ROWS
    const others = [...moves.filter(({ id }) => !goneIds.has(id)), ...written]
    const came = others.filter((move) => move.productId === productId && bringsGoods(move))
    const gone = moves.filter(
      (move) => isOfResize(move) && came.every((other) => oldestFirst(other, move) > 0),
    )
    // With what their bill has said of it since.
    return moves.filter((move) => gone.some(({ id }) => id === move.id || id === move.restOf))
  })
  return [...removed, ...resizes]
}
