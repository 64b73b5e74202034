/** What suppliers did not give back of the cost of returned goods. It follows the goods' cost, as that is replayed. */
import { isInClosedPeriod } from '@/books/frame/periodLock'
import type { PurchaseReturn } from '@/core/purchases/purchase'
import { byId, NO_ROWS } from '@/core/records/lists'
import { oldestFirst, type RecordId } from '@/core/records/record'
import { anchorOf } from '@/core/stock/costAnchor'
import { costsTakenAlong } from '@/core/stock/costsTaken'
import { mergedBack, stretchesApart } from '@/core/stock/merge/shelvesApart'
import type { Stretch } from '@/core/stock/shelfLine'
import type { StockMove } from '@/core/stock/stockMove'
import {
  type CostAnchor,
  costAfter,
  inOrder,
  partAtAverage,
  roundedBy,
  unclaimedCost,
} from '@/core/stock/valuation'
import { isSameUnitCost, type MoneyAmount } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import { getData } from '@/store/state/snapshot'
import { userDoc } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'
import { followedMoves, followedProduct, salesBehind } from './deletedGoods'

const productsOf = ({ items }: Pick<PurchaseReturn, 'items'>) =>
  new Set(items.flatMap(({ productId }) => productId ?? NO_ROWS))

type Goods = {
  readonly anchor: CostAnchor
  readonly moves: readonly StockMove[]
  /** As their product says. */
  readonly costPrice: MoneyAmount
}

const unclaimedOf = ({ anchor, moves, costPrice }: Goods, returnId: RecordId) =>
  unclaimedCost(anchor, moves, returnId, () => costsTakenAlong(anchor, moves, salesBehind(), costPrice).late)

/** Freight and customs, mostly. `written` are the moves of a return that is being saved. */
export function unclaimedOn(
  sentBack: Pick<PurchaseReturn, 'id' | 'items'>,
  written: readonly StockMove[] = NO_ROWS,
): MoneyAmount {
  return sumOf(productsOf(sentBack), (productId) => {
    const product = followedProduct(productId)
    if (!product) return 0
    const before = followedMoves(productId)
    const anchor = anchorOf(product, before)
    const own = written.filter((move) => move.productId === productId)
    const moves = withSentBack(anchor, [...before, ...own], (move) => own.includes(move))
    return unclaimedOf({ anchor, moves, costPrice: product.costPrice }, sentBack.id)
  })
}

/** The same on all returns of one product, as far as they may still follow. */
export function unclaimedAmong(goods: Goods): MoneyAmount {
  const open = goods.moves.filter(({ date }) => !isInClosedPeriod(date))
  const returnIds = new Set(open.flatMap(({ purchaseReturnId }) => purchaseReturnId ?? NO_ROWS))
  return sumOf(returnIds, (id) => unclaimedOf(goods, id))
}

/** The same for each move of a return, as it is by what has moved on these shelves. */
export function unclaimedAlong(shelves: readonly Stretch<StockMove>[]): (sentBack: StockMove) => MoneyAmount {
  const settled = shelves.map(({ shelf, moves }) => ({
    shelf,
    moves: withSentBack(shelf, moves, () => true),
  }))
  return ({ purchaseReturnId = '' }) =>
    sumOf(settled, ({ shelf, moves }) => unclaimedCost(shelf, moves, purchaseReturnId, () => new Map()))
}

/**
 * What a supplier gives for goods is agreed, whatever they had cost, and those that stay bear the difference: until they cost as little
 * as the cheapest that had come, or as much as the dearest. Only what is beyond that is a gain or a loss. Gives all moves of a product as
 * they are by then, of which `mayChange` names the returns that nothing has settled yet. A closed month can book no gain: there he is
 * said to have given just what they cost.
 */
export function withSentBack(
  anchor: CostAnchor,
  moves: readonly StockMove[],
  mayChange: (sentBack: StockMove) => unknown,
): readonly StockMove[] {
  const open = moves.filter((move) => move.purchaseReturnId && mayChange(move))
  if (open.length === 0) return moves
  const { changed } = paidAlong(anchor, moves, paidByMerges(anchor, moves), open)
  return changed.size === 0 ? moves : moves.map((move) => changed.get(move.id) ?? move)
}

type PaidByMerges = ReadonlyMap<RecordId, readonly MoneyAmount[]>

/**
 * What goods had cost that merges made one, by the move that brought them back together: they are worth their average since, and yet
 * a supplier gives for each what he had billed.
 */
function paidByMerges(anchor: CostAnchor, moves: readonly StockMove[]): PaidByMerges {
  const merges = mergedBack(moves)
  const paid = new Map<RecordId, readonly MoneyAmount[]>()
  if (merges.length === 0) return paid
  const { stretchOf } = stretchesApart(anchor, moves)
  for (const [at, merge] of merges.entries()) {
    const earlier = merges.slice(0, at)
    const shelfOf = (id: RecordId) =>
      earlier.findLast(({ firstCosts }) => firstCosts?.[id] !== undefined)?.id ?? id
    const shelfIds = new Set(Object.keys(merge.firstCosts ?? {}).map(shelfOf))
    const paidOn = (id: RecordId) => {
      const { shelf, moves: own } = stretchOf(id)
      // An empty double had no goods, and tells no cost of 0 either.
      return own.length + shelf.cost > 0 ? paidAlong(shelf, own, paid).paid : NO_ROWS
    }
    paid.set(merge.id, [...shelfIds].flatMap(paidOn))
  }
  return paid
}

/**
 * What the goods on a shelf had cost by the end of these moves, as far as it tells the least and the most. Also which of the `open`
 * returns leave it at another cost than they say, as they are by then.
 */
function paidAlong(
  anchor: CostAnchor,
  moves: readonly StockMove[],
  paidBefore: PaidByMerges,
  open: readonly StockMove[] = NO_ROWS,
): { readonly paid: readonly MoneyAmount[]; readonly changed: ReadonlyMap<RecordId, StockMove> } {
  const changed = new Map<RecordId, StockMove>()
  let { cost, qty: onHand } = anchor
  /** The least and the most that any of the goods had cost. */
  let paid: readonly MoneyAmount[] = [cost]
  /** By how much the average may be off: what goes back at its own price leaves to fewer goods what was rounded for all. */
  let off = 0
  /** Of the move before. All lines of a bill come onto an overdrawn shelf together. */
  let billId: RecordId | undefined
  for (const move of inOrder(moves)) {
    const { id, qty, date, reason, unitCost = cost, typedCost, countedAnew, costOnBill, purchaseId } = move
    const sentBack = byId(open).get(id)
    const [held, before, offBefore] = [onHand, cost, off]
    onHand = roundQty(held + qty)
    cost = costAfter(sentBack ? { ...move, atAverage: undefined } : move, held, before)
    // Only between two of these does the shelf seem to be empty.
    if (move.evensOut) continue
    const isNextLine = purchaseId !== undefined && purchaseId === billId
    billId = purchaseId
    if (cost !== before && onHand > 0) off = (off * Math.max(held, 0)) / onHand + roundedBy(cost)
    if (sentBack) {
      const [least, most] = [Math.min(...paid), Math.max(...paid)]
      const isPossible = isSameUnitCost(cost, clamp(cost, least - off, most + off))
      const isClosed = isInClosedPeriod(date)
      const leaving = isClosed || partAtAverage(move, held, before, clamp(cost, least, most))
      const atAverage = isPossible ? undefined : leaving
      const price = atAverage && isClosed ? before : sentBack.unitCost
      if (atAverage !== sentBack.atAverage) changed.set(id, { ...sentBack, atAverage, unitCost: price })
      if (atAverage) [cost, off] = [costAfter({ ...move, atAverage }, held, before), offBefore]
    } else if (paidBefore.has(id)) paid = [cost, ...(paidBefore.get(id) ?? NO_ROWS)]
    else if ((held <= 0 && reason !== 'return' && !isNextLine) || typedCost !== undefined)
      paid = costOnBill === undefined ? [cost] : [cost, unitCost]
    else if (countedAnew && before > 0) paid = paid.map((each) => (each * cost) / before)
    else if (qty > 0) paid = [Math.min(...paid, unitCost), Math.max(...paid, unitCost)]
  }
  return { paid: onHand > 0 ? paid : NO_ROWS, changed }
}

/** The goods were those of one product then, and the moves now tell of two. */
function isMergedSince(sentBack: PurchaseReturn): boolean {
  return [...productsOf(sentBack)].some((productId) => {
    const moves = followedMoves(productId)
    const sent = moves.find(({ purchaseReturnId }) => purchaseReturnId === sentBack.id)
    return moves.some((move) => sent && move.mergeId && oldestFirst(sent, move) < 0)
  })
}

/** Call it once the costs of these products have been replayed. What lies in a closed period stays as it is. */
export async function syncUnclaimedCosts(productIds: ReadonlySet<RecordId>): Promise<void> {
  const { purchaseReturns = NO_ROWS, entries } = getData()
  for (const sentBack of purchaseReturns) {
    const entry = byId(entries).get(sentBack.entryId)
    const isTouched = [...productsOf(sentBack)].some((id) => productIds.has(id))
    if (!entry || !isTouched || isInClosedPeriod(entry.date) || isMergedSince(sentBack)) continue
    const unclaimed = unclaimedOn(sentBack)
    if (unclaimed === (entry.unclaimedCost ?? 0)) continue
    // Another phone may have deleted the return by then.
    await mergeDoc(userDoc('entries', entry.id), { unclaimedCost: unclaimed || undefined })
  }
}
