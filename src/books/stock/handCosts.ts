/**
 * What is counted, typed or written off goes at the average cost of its moment. It follows where a bill tells later that
 * the goods had cost something else: a loss would stay too high for good, and what a second count finds again would be a
 * profit.
 */
import { isInClosedPeriod } from '@/books/frame/periodLock'
import type { Product } from '@/core/catalogue/product'
import { anchorOf } from '@/core/projects/site/siteIssueLines'
import { oldestFirst } from '@/core/records/record'
import { isByHand, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { costsFound } from '@/core/stock/valuation'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'

/** Goods that came with their product are valued apart, and a closed period keeps its costs. */
function mayFollow(move: StockMove): boolean {
  return isByHand(move) && move.broughtIn === undefined && !isInClosedPeriod(move.date)
}

/**
 * The product's moves after a change, of which the books don't know yet. Goods that came in at another cost than the average
 * had theirs typed, and keep it.
 */
export function withHandCosts(
  product: Product,
  after: readonly StockMove[],
  changed: readonly StockMove[],
): readonly StockMove[] {
  const moves = movesOfProduct(product.id, after)
  const [since] = [...movesOfProduct(product.id, changed)].sort(oldestFirst)
  // Mostly nothing has been counted since: years of sales need not be replayed.
  if (!since || !moves.some((move) => oldestFirst(move, since) > 0 && mayFollow(move))) return moves

  const before = movesOfProduct(product.id, getData().stockMoves)
  const anchor = anchorOf(product, before)
  const found = costsFound(anchor, before)
  const wentOut = (move: StockMove) => found.has(move.id) && move.qty < 0 && oldestFirst(move, since) > 0
  const follows = (move: StockMove) =>
    (wentOut(move) || found.get(move.id) === (move.unitCost ?? 0)) && mayFollow(move)
  const following = new Set(moves.filter(follows).map(({ id }) => id))
  const costs = costsFound(anchor, moves, following)
  return moves.map((move) =>
    following.has(move.id) ? { ...move, unitCost: costs.get(move.id) || undefined } : move,
  )
}

/** The same, and writes the new costs down. */
export function putHandCosts(
  writes: WriteBatch,
  product: Product,
  after: readonly StockMove[],
  changed: readonly StockMove[],
): readonly StockMove[] {
  const costs = new Map(movesOfProduct(product.id, after).map(({ id, unitCost }) => [id, unitCost]))
  const moves = withHandCosts(product, after, changed)
  for (const { id, unitCost } of moves)
    if (unitCost !== costs.get(id)) batchMerge(writes, 'stockMoves', id, { unitCost })
  return moves
}
