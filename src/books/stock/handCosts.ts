/**
 * What is counted, typed or written off goes at the average cost of its moment, and so do materials to a project's site.
 * They follow where a bill tells later that the goods had cost something else: a loss or a project would stay too dear for
 * good, and what a second count finds again would be a profit.
 */
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { isCostPaid } from '@/core/accounting/boughtByAmount'
import { bringsOtherCost } from '@/core/accounting/mistypedCost'
import type { Product } from '@/core/catalogue/product'
import { goodsOnSites } from '@/core/projects/site/goodsOnSites'
import { byId, groupedBy, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { anchorOf, firstCostIn } from '@/core/stock/costAnchor'
import { costsTakenAlong } from '@/core/stock/costsTaken'
import { headOf } from '@/core/stock/shelfLine'
import {
  inShelfOrder,
  isByHand,
  isToldCost,
  mergesByProduct,
  movesOfProduct,
  type StockMove,
} from '@/core/stock/stockMove'
import {
  type CostAnchor,
  costsFound,
  goesWith,
  knownSince,
  orderAmong,
  whereItStands,
} from '@/core/stock/valuation'
import { isSameUnitCost } from '@/core/values/money'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { movesInOrder, salesBehind } from './deletedGoods'
import { costedTakers, withPooledCosts } from './pooledCosts'
import { withSentBack } from './unclaimedCosts'

/** Each mostly brings the costs of missing goods at least half of the way to where all agree. */
const MOST_ROUNDS = 50

/**
 * Goods that came with their product are valued apart, but not those that were missing when it was first counted. A closed period
 * keeps its costs.
 */
export function mayFollowAverage(move: StockMove): boolean {
  const isOfFirst = move.broughtIn !== undefined || (move.ofFirst && !move.shelfCount?.found)
  const isAtAverage = (isByHand(move) && !isOfFirst) || byId(getData().siteIssues).has(move.siteIssueId ?? '')
  return isAtAverage && !isInClosedPeriod(move.date) && !isCostPaid(move, getData())
}

/** Stands before all moves of a product: where it is one that has changed, each of them is valued anew. */
export const shelfStart = (productId: RecordId): StockMove => ({
  id: '',
  productId,
  qty: 0,
  date: '',
  reason: 'adjust',
})

/** They came with their product, or came back, and their moves leave it to others to say what they cost. */
const isUncosted = ({ broughtIn, reason, qty, unitCost }: StockMove) =>
  (broughtIn !== undefined || reason === 'return') && qty !== 0 && unitCost === undefined

/** All that may follow, by product. */
const atAverage = groupedBy((move: StockMove) =>
  move.siteIssueId || isByHand(move) || isUncosted(move) ? move.productId : undefined,
)

/**
 * A product's own moves after a change, the oldest first, of which the books don't know yet. Goods that came in at quite another cost than the
 * average had theirs typed, and keep it. `changed` has all moves of a run. `anchorAfter` is given where the change takes goods
 * out of the anchor, and `document` where it is one of a sale or a return.
 */
export function withHandCosts(
  product: Product,
  planned: readonly StockMove[],
  changed: readonly StockMove[],
  { anchorAfter, document }: { readonly anchorAfter?: CostAnchor; readonly document?: InvoiceRecord } = {},
): readonly StockMove[] {
  const { siteIssues, stockMoves } = getData()
  const before = movesInOrder(product.id)
  const anchor = anchorOf(product, before)
  const after = withFirstCosts(planned, product, anchorAfter ?? anchor)
  const changedIds = new Set(changed.map(({ id }) => id))
  const isChanged = ({ id }: StockMove) => changedIds.has(id)
  const isMerged = mergesByProduct(stockMoves).has(product.id)
  const merges = isMerged ? after.filter(({ mergeId }) => mergeId) : NO_ROWS
  const pooled =
    merges.length > 0
      ? withPooledCosts(after, product.id, {
          gone: costedTakers(before.filter(isChanged), changed),
          come: costedTakers(after.filter(isChanged), changed, document),
        })
      : after
  const changedOwn = movesOfProduct(product.id, changed)
  // What packs hold changes all that ever came or went.
  const own = changedOwn.some(({ packsNow }) => packsNow) ? pooled : changedOwn
  const inLine = orderAmong(pooled)
  const [first] = own.map(whereItStands).sort(inLine)
  const moves = withSentBack(
    anchorAfter ?? anchor,
    pooled,
    (move) => first && inLine(first, move) <= 0 && !isInClosedPeriod(move.date),
  )
  // What had gone by a merge had the cost of its own product.
  const since = first && [first, ...merges].sort(inLine).at(-1)
  const whole = { length: 0, shelf: anchor, tail: before, tailAnew: moves }
  const known = anchorAfter ? whole : headOf(anchor, before, moves)
  const { length, shelf, tail: stored, tailAnew: tail } = known
  const head = moves.slice(0, length)
  const [start = first] = tail
  // Mostly nothing has been counted since: years of sales need not be replayed.
  const counted = [...(atAverage(stockMoves).get(product.id) ?? NO_ROWS), ...own]
  const isSince = (move: StockMove) => start && move.id !== first?.id && inShelfOrder(move, start) >= 0
  if (!since || !counted.some((move) => isSince(move) && mayFollowAverage(move))) return moves

  const { late: lateBefore, missing } = costsTakenAlong(shelf, stored, salesBehind(), product.costPrice)
  const lateIn = (some: readonly StockMove[]) =>
    costsTakenAlong(anchorAfter ?? shelf, some, salesBehind(document, planned), product.costPrice).late
  const late = lateIn(tail)
  const sent = head.filter(({ siteIssueId }) => siteIssueId)
  const findingWith = (known: typeof late) => {
    const away = goodsOnSites(product.id, { siteIssues, stockMoves })
    for (const move of sent) away.note(move)
    return { late: known, away }
  }
  const found = costsFound(shelf, stored, findingWith(lateBefore))
  const costsWith = (following: readonly StockMove[], known = late) => {
    const followingIds = new Set(following.map(({ id }) => id))
    return costsFound(anchorAfter ?? shelf, tail, { ...findingWith(known), following: followingIds })
  }
  const isLate = ({ id }: StockMove) => late.has(id) || lateBefore.has(id)
  const isReached = (move: StockMove) =>
    inLine(move, since) > 0 || (isLate(move) && merges.every((merge) => inLine(merge, move) < 0))
  // Their purchase told it, and may have been deleted or got another amount since.
  const hasOwnCost = ({ id, boughtBy, unitCost }: StockMove) =>
    boughtBy !== undefined && unitCost !== undefined && !isSameUnitCost(unitCost, found.get(id) ?? 0)
  const candidates = tail.filter(
    (move) => found.has(move.id) && isReached(move) && mayFollowAverage(move) && !hasOwnCost(move),
  )
  const anew = costsWith(candidates)
  const goes = ({ id, unitCost }: StockMove) =>
    !unitCost || missing.has(id) || goesWith(unitCost, found.get(id) ?? 0, anew.get(id) ?? 0)
  // A site has the cost that was known when its goods were sent, unless they were not there yet.
  const written = own.map(knownSince).sort()[0] ?? ''
  const isTold = (move: StockMove) => isLate(move) || (move.createdAt ?? '') >= written
  // What came back at another cost keeps it.
  const following = candidates.filter(
    (move) => (!move.siteIssueId || isTold(move)) && (move.qty < 0 || goes(move)),
  )
  const followingIds = new Set(following.map(({ id }) => id))
  const costedWith = (known: typeof late) => {
    const costs = costsWith(following, known)
    return tail.map((move) => {
      const cost = followingIds.has(move.id) ? costs.get(move.id) : move.unitCost
      return (cost ?? 0) === (move.unitCost ?? 0) ? move : { ...move, unitCost: cost || undefined }
    })
  }
  // What is found on an overdrawn shelf, or comes back to it, tells what the missing goods had cost, and may have its own from these.
  let [told, costed] = [late, costedWith(late)]
  for (let round = 1; round < MOST_ROUNDS; round++) {
    const next = lateIn(costed)
    if ([...next].every(([id, cost]) => isSameUnitCost(cost, told.get(id) ?? 0))) break
    told = next
    costed = costedWith(told)
  }
  return [...head, ...costed]
}

/**
 * First goods cost what their product began with, also where they were sold and came back while nobody knew a cost. Once others
 * stand before them, mostly those of a bill that was typed late, their moves have to say so themselves.
 */
function withFirstCosts(
  moves: readonly StockMove[],
  product: Product,
  costAnchor: CostAnchor,
): readonly StockMove[] {
  const { stockMoves } = getData()
  const isOfFirst = (move: StockMove) =>
    isUncosted(move) && (costAnchor.cost === 0 || move.reason !== 'return')
  if (!atAverage(stockMoves).get(product.id)?.some(isOfFirst)) return moves
  const last = moves.findLastIndex(isOfFirst)
  let isBehindOthers = false
  const head = moves.slice(0, last + 1).map((move) => {
    if (isBehindOthers && isOfFirst(move))
      return { ...move, unitCost: firstCostIn(move, { ...product, costAnchor }, stockMoves) }
    // A cost that was typed for all that is there stands. What a bill tells follows from these moves.
    if (bringsOtherCost(move)) isBehindOthers = move.typedCost === undefined || isToldCost(move)
    return move
  })
  return isBehindOthers ? [...head, ...moves.slice(last + 1)] : moves
}

/** For a quantity that was typed on a phone which had not heard of the goods before it. */
export function putFirstCosts(writes: WriteBatch, product: Product): void {
  const moves = movesInOrder(product.id)
  putCosts(writes, moves, withFirstCosts(moves, product, anchorOf(product, moves)))
}

/** Gives what `withHandCosts` does, and writes the new costs down. */
export function putHandCosts(
  writes: WriteBatch,
  product: Product,
  after: readonly StockMove[],
  changed: readonly StockMove[],
  document?: InvoiceRecord,
): readonly StockMove[] {
  const moves = withHandCosts(product, after, changed, { document })
  putCosts(writes, after, moves)
  return moves
}

/** Writes down what differs. Both are the same moves in the same order. */
function putCosts(writes: WriteBatch, before: readonly StockMove[], after: readonly StockMove[]): void {
  if (after === before) return
  for (const [at, move] of after.entries()) {
    const stored = before[at]
    if (move === stored) continue
    const { id, unitCost, qty, revaluedBy, costSinceClosing, atAverage } = move
    if (stored?.atAverage !== atAverage) batchMerge(writes, 'stockMoves', id, { atAverage })
    if (stored?.revaluedBy !== revaluedBy) batchMerge(writes, 'stockMoves', id, { revaluedBy })
    if (stored?.costSinceClosing !== costSinceClosing)
      batchMerge(writes, 'stockMoves', id, { costSinceClosing })
    if (stored?.qty !== qty) batchMerge(writes, 'stockMoves', id, { unitCost, qty })
    else if (stored.unitCost !== unitCost) batchMerge(writes, 'stockMoves', id, { unitCost })
  }
}
