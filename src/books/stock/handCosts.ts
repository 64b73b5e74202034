/**
 * What is counted, typed or written off goes at the average cost of its moment, and so do materials to a project's site.
 * They follow where a bill tells later that the goods had cost something else: a loss or a project would stay too dear for
 * good, and what a second count finds again would be a profit.
 */
import { isInClosedPeriod } from '@/books/frame/periodLock'
import type { Product } from '@/core/catalogue/product'
import { goodsOnSites } from '@/core/projects/site/goodsOnSites'
import { anchorOf } from '@/core/projects/site/siteIssueLines'
import { byId } from '@/core/records/lists'
import { oldestFirst } from '@/core/records/record'
import { isByHand, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import {
  type CostAnchor,
  costsFound,
  costTold,
  goesWith,
  knownSince,
  takenShort,
} from '@/core/stock/valuation'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { withPooledCosts } from './pooledCosts'

/** Goods that came with their product are valued apart, and a closed period keeps its costs. */
function mayFollow(move: StockMove): boolean {
  const isAtAverage = siteOf(move) !== undefined || (isByHand(move) && move.broughtIn === undefined)
  return isAtAverage && !isInClosedPeriod(move.date)
}

const siteOf = ({ siteIssueId = '' }: StockMove) => byId(getData().siteIssues).get(siteIssueId)?.projectId

/**
 * The product's moves after a change, of which the books don't know yet. Goods that came in at quite another cost than the
 * average had theirs typed, and keep it. `anchorAfter` is given where the change takes goods out of the anchor.
 */
export function withHandCosts(
  product: Product,
  after: readonly StockMove[],
  changed: readonly StockMove[],
  anchorAfter?: CostAnchor,
): readonly StockMove[] {
  const { siteIssues, settings, stockMoves } = getData()
  const before = movesOfProduct(product.id, stockMoves)
  const anchor = anchorOf(product, before)
  const planned = movesOfProduct(product.id, after)
  const changedIds = new Set(changed.map(({ id }) => id))
  const isChanged = ({ id }: StockMove) => changedIds.has(id)
  const change = { gone: before.filter(isChanged), come: planned.filter(isChanged) }
  const moves = withPooledCosts(planned, product.id, change)
  const own = movesOfProduct(product.id, changed)
  const [first] = [...own].sort(oldestFirst)
  // What had gone by a merge had the cost of its own product.
  const since = first && [first, ...moves.filter(({ mergeId }) => mergeId)].sort(oldestFirst).at(-1)
  // Mostly nothing has been counted since: years of sales need not be replayed.
  if (!since || !moves.some((move) => oldestFirst(move, since) > 0 && mayFollow(move))) return moves

  const finding = () => ({ since, away: goodsOnSites(siteIssues, settings?.decimals) })
  const found = costsFound(anchor, before, finding())
  const costsWith = (following: readonly StockMove[]) => {
    const followingIds = new Set(following.map(({ id }) => id))
    return costsFound(anchorAfter ?? anchor, moves, { ...finding(), following: followingIds })
  }
  const candidates = moves.filter((move) => found.has(move.id) && mayFollow(move))
  const anew = costsWith(candidates)
  const goes = ({ id, unitCost = 0 }: StockMove) => goesWith(unitCost, found.get(id) ?? 0, anew.get(id) ?? 0)
  // A site has the cost that was known when its goods were sent. Once their bill is deleted, that is known no better.
  const written = own.map(knownSince).sort()[0] ?? ''
  const sourceOf = ({ purchaseId, productionId }: StockMove) => purchaseId ?? productionId
  const source = own.map(sourceOf).find(Boolean)
  const isGone = source && !moves.some((move) => sourceOf(move) === source)
  const short = isGone ? takenShort(anchor, moves) : undefined
  const isTold = ({ id, createdAt = '' }: StockMove) => createdAt >= written && !short?.has(id)
  // What came back at another cost keeps it, and so does all that its site has of these goods.
  const isApart = (move: StockMove) => (move.siteIssueId && !isTold(move)) || (move.qty > 0 && !goes(move))
  const apart = new Set(candidates.filter(isApart).map(siteOf))
  const following = candidates.filter((move) => {
    if (move.siteIssueId) return isTold(move) && goes(move) && !apart.has(siteOf(move))
    return move.qty < 0 || goes(move)
  })
  const followingIds = new Set(following.map(({ id }) => id))
  const costs = costsWith(following)
  return moves.map((move) => {
    const cost = followingIds.has(move.id) ? costTold(move, costs.get(move.id) ?? 0) : move.unitCost
    return (cost ?? 0) === (move.unitCost ?? 0) ? move : { ...move, unitCost: cost || undefined }
  })
}

/** The same, and writes the new costs down. */
export function putHandCosts(
  writes: WriteBatch,
  product: Product,
  after: readonly StockMove[],
  changed: readonly StockMove[],
): readonly StockMove[] {
  const moves = withHandCosts(product, after, changed)
  putCosts(writes, movesOfProduct(product.id, after), moves)
  return moves
}

/** Writes down what differs. */
export function putCosts(
  writes: WriteBatch,
  before: readonly StockMove[],
  after: readonly StockMove[],
): void {
  if (after === before) return
  const known = new Map(before.map((move) => [move.id, move]))
  for (const { id, unitCost, qty } of after) {
    const stored = known.get(id)
    if (stored?.qty !== qty) batchMerge(writes, 'stockMoves', id, { unitCost, qty })
    else if (stored.unitCost !== unitCost) batchMerge(writes, 'stockMoves', id, { unitCost })
  }
}
