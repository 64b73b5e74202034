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
import { type CostAnchor, costsFound, costTold, goesWith, takenShort } from '@/core/stock/valuation'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'

/** Goods that came with their product are valued apart, and a closed period keeps its costs. */
function mayFollow(move: StockMove): boolean {
  const isAtAverage = siteOf(move) !== undefined || (isByHand(move) && move.broughtIn === undefined)
  return (isAtAverage || isPooled(move)) && !isInClosedPeriod(move.date)
}

/** What two products had on their shelves when they were merged, at what that had cost them apart. */
const isPooled = ({ mergeId, qty }: StockMove) => mergeId !== undefined && qty > 0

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
  const moves = movesOfProduct(product.id, after)
  const own = movesOfProduct(product.id, changed)
  const [since] = [...own].sort(oldestFirst)
  // Mostly nothing has been counted since: years of sales need not be replayed.
  if (!since || !moves.some((move) => oldestFirst(move, since) > 0 && mayFollow(move))) return moves

  const { siteIssues, settings, stockMoves } = getData()
  const before = movesOfProduct(product.id, stockMoves)
  const anchor = anchorOf(product, before)
  const finding = () => ({ since, away: goodsOnSites(siteIssues, settings?.decimals) })
  const found = costsFound(anchor, before, finding())
  const beyond = (move: StockMove) => (isPooled(move) ? (move.unitCost ?? 0) - (found.get(move.id) ?? 0) : 0)
  const costsWith = (following: readonly StockMove[]) => {
    const beyondAverage = new Map(following.map((move) => [move.id, beyond(move)]))
    return costsFound(anchorAfter ?? anchor, moves, { ...finding(), following: beyondAverage })
  }
  const candidates = moves.filter((move) => found.has(move.id) && mayFollow(move))
  const anew = costsWith(candidates)
  const goes = ({ id, unitCost = 0 }: StockMove) => goesWith(unitCost, found.get(id) ?? 0, anew.get(id) ?? 0)
  // A site has the cost that was known when its goods were sent. Once their bill is deleted, that is known no better.
  const written = own.map(({ createdAt = '' }) => createdAt).sort()[0] ?? ''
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
    return move.qty < 0 || goes(move) || isPooled(move)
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
  const costs = new Map(movesOfProduct(product.id, after).map(({ id, unitCost }) => [id, unitCost]))
  const moves = withHandCosts(product, after, changed)
  for (const { id, unitCost } of moves)
    if (unitCost !== costs.get(id)) batchMerge(writes, 'stockMoves', id, { unitCost })
  return moves
}
