/**
 * A cost that was mistyped with a new product, and is put right: on the day on which it began, or later if somebody says
 * so. What was sold or used up by then follows, or the mistake would stay in the profit for good.
 */
import { haveArrived } from '@/books/frame/arrival'
import { afterwards } from '@/books/frame/followUps'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { dayFirstNamed } from '@/core/accounting/firstGoods'
import { costIdOf, firstCostInDoubt, isAtFirstCost } from '@/core/accounting/mistypedCost'
import type { Product } from '@/core/catalogue/product'
import { onAccount } from '@/core/parties/balances'
import { moveValue } from '@/core/projects/site/siteMaterials'
import type { SoldCost } from '@/core/purchases/purchase'
import { byId, groupBy, NO_ROWS } from '@/core/records/lists'
import { withCosts } from '@/core/sales/ingredientCosts'
import { costOf } from '@/core/sales/totals'
import { anchorOf, firstCostIn, unitsOfFirst } from '@/core/stock/costAnchor'
import { countsAnew, movesOfProduct, type StockMove, typedCosts } from '@/core/stock/stockMove'
import { averageCost, type CostAnchor, costsAlong } from '@/core/stock/valuation'
import { isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { areFarApart, roundHalfUp, sumOf } from '@/core/values/numbers'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchMerge, batchPut } from '@/store/writes/batch'
import { type Correction, type Corrections, correctionsBy } from './correctedCosts'
import { movesInOrder, soldCostsOf } from './deletedGoods'
import { shelfStart, withHandCosts } from './handCosts'
import { mayFollowNow, mistypedCostsWith } from './mistypedCosts'
import { costTypedWith } from './mistypedRaise'
import { putCorrected } from './soldCosts'
import { syncUnclaimedCosts, unclaimedAmong, withSentBack } from './unclaimedCosts'

type Saving = {
  /** Somebody says that the first cost was wrong, also on a later day. */
  readonly isCostMistyped?: boolean
  /** Runs follow one product at a time: two corrected ingredients would each leave out what the other does to them. */
  readonly isAlone?: boolean
}

export type FirstCostPutRight = Pick<Corrections, 'soldCosts' | 'following'> & {
  /** What was thrown away, was sent to a project's site, came back or went back to its supplier. */
  readonly own: readonly StockMove[]
  /** Costs that were typed since, and go with the first. */
  readonly removed: readonly StockMove[]
  /** What had been typed. */
  readonly mistyped: StockMove
  /** What all that follows has cost more. */
  readonly worth: MoneyAmount
  /** What one costs on average from now on. */
  readonly costPrice: MoneyAmount
  /** The first goods, at what they have really cost. */
  readonly costAnchor: CostAnchor
}

/**
 * Whether another cost puts the first one right. On the day on which the product began nobody has to be asked, nor while its
 * goods are sold and yet to come: their sales will follow the bill as well.
 */
export const isFirstCostWrong = (before: Product, isCostMistyped?: boolean): boolean =>
  haveArrived('stockMoves', 'invoices') &&
  (isCostMistyped || dayFirstNamed(before, getData().stockMoves) === isoDay() || isYetToCome(before))

function isYetToCome(product: Product): boolean {
  const { stockMoves } = getData()
  const hasCome = movesOfProduct(product.id, stockMoves).some(
    (move) => move.qty > 0 && !move.evensOut && !countsAnew(move),
  )
  return product.stock < 0 && anchorOf(product, stockMoves).qty === 0 && !hasCome
}

/**
 * For whoever says that the first cost was wrong: `typed` carries the right one. What was bought since has a part in the
 * average.
 */
export function firstCostSaidWrong(
  stored: Product,
  typed: Product,
  isAlone?: boolean,
): FirstCostPutRight | undefined {
  const { stockMoves, settings } = getData()
  // Another phone may have typed a cost since he was asked.
  const inDoubt = firstCostInDoubt(stored, typed.costPrice, stockMoves, isoDay(), settings ?? {})
  const anchor = anchorOf(stored, stockMoves)
  const cost = typed.costPrice * unitsOfFirst(stored, stockMoves)
  // Where another was typed since, that one was wrong, and the first only if it had a digit too many as well.
  const isOfOther = typedCosts(stockMoves).has(stored.id) && !areFarApart(anchor.cost, cost)
  if (!typed.trackStock || inDoubt === undefined || isOfOther) return undefined
  const costAnchor = { ...anchor, cost }
  return firstCostPutRight(stored, { ...typed, costAnchor }, { isCostMistyped: true, isAlone })
}

/** `product` is as it will be stored. A cost that was never known is for its sales to learn. */
export function firstCostPutRight(
  before: Product,
  product: Product,
  { isCostMistyped, isAlone }: Saving = {},
): FirstCostPutRight | undefined {
  const { stockMoves } = getData()
  const [anchor, costAnchor] = [anchorOf(before, stockMoves), anchorOf(product, stockMoves)]
  const isChanged = anchor.cost > 0 && costAnchor.cost > 0 && anchor.cost !== costAnchor.cost
  if (!isChanged || !isFirstCostWrong(before, isCostMistyped)) return undefined

  // What was typed in between had been wrong with it.
  const moves = movesOfProduct(before.id, stockMoves)
  const removed = (isCostMistyped && typedCosts(stockMoves).get(before.id)) || NO_ROWS
  const since = movesInOrder(before.id).filter((move) => !removed.includes(move))
  const costed = since.map((move) => {
    // What a customer brought back had been there, and follows its sale.
    if (move.reason === 'return') return { ...move, unitCost: undefined }
    if (!isAtFirstCost(move, before, stockMoves)) return move
    return { ...move, unitCost: firstCostIn(move, product, stockMoves) }
  })
  const hasLeft = ({ atAverage, date }: StockMove) => atAverage && isInClosedPeriod(date)
  const written = withSentBack(costAnchor, costed, (move) => !hasLeft(move)).filter(
    (move, at) => move !== since[at] && move.reason !== 'return',
  )
  // Beside what stood in their place, the same goods bring no others in another unit.
  const replaced = since.filter((move) => byId(written).has(move.id))
  const change = { removed: [...removed, ...replaced], written, begunAnew: product }
  // The cost may have been changed since without a word of what was sold.
  const sold = isCostMistyped ? soldCostsOf(before.id, (_, cost) => cost > 0) : NO_ROWS
  const { corrections, ...all } = correctionsBy(change, sold)
  const isOwn = (goods: Pick<StockMove, 'productId'>) => goods.productId === before.id
  const ofGoods = all.soldCosts.filter((cost) => isOwn(cost) && isOpen(cost))
  const hasRuns = isAlone && all.soldCosts.every(isOpen)
  const soldCosts = hasRuns ? all.soldCosts : ofGoods
  const following = hasRuns ? all.following.filter((move) => !isOwn(move)) : NO_ROWS

  const cameBack = all.following.filter((move) => isOwn(move) && isOpen(move))
  const after = movesAnew(before, removed, [...cameBack, ...written], costAnchor)
  const costBefore = ({ id }: StockMove) => byId(moves).get(id)?.unitCost
  const changed = after.filter((move) => move.unitCost !== costBefore(move))
  const isBack = ({ id }: StockMove) => byId(cameBack).has(id)
  const own = changed.filter((move) => !isBack(move) || mayFollowNow(move))

  // A sale that was deleted may have left the shelf with another cost than its moves give.
  const { cost, onHand } = averageCost(anchor, moves)
  const { cost: costPrice } = averageCost(costAnchor, after)
  // A typed cost counts at once for what came back without one. Its move has yet to learn it.
  const driftAfter = isCostMistyped ? 0 : product.costPrice - costPrice
  const drift = roundHalfUp(onHand * (before.costPrice - cost - driftAfter))
  // What went back in a closed month has another cost, and changes no account. First goods are valued with the shelf.
  const byHand = changed.filter(
    (move) => !isBack(move) && !move.purchaseReturnId && move.broughtIn === undefined,
  )
  const valueBefore = (move: StockMove) => moveValue({ ...move, unitCost: costBefore(move) })
  const addedByHand = sumOf(byHand, (move) => valueBefore(move) - moveValue(move))
  const takenBack = sumOf(removed, ({ revaluedBy = 0 }) => revaluedBy)
  const addedToSales = costAdded(ofGoods) + addedToRuns(following, corrections.filter(isOwn))
  // Some sales have learnt their cost by this. Where more was given for goods than all were worth, others had left at none.
  const learnt = new Set(ofGoods.flatMap(({ invoiceId, from }) => (from === 0 ? invoiceId : [])))
  const isLearnt = ({ invoiceId = '' }: StockMove) => learnt.has(invoiceId)
  const costs = costsAlong(anchor, moves)
  const open = moves.filter(isOpen)
  const unlearntBefore = open.filter((move) => !isLearnt(move) || costs.get(move.id))
  const unlearnt = open.filter((move) => !isLearnt(move))
  const yetToLearn = worthToLearn(unlearnt, costAnchor.cost) - worthToLearn(unlearntBefore, anchor.cost)
  const unclaimed =
    unclaimedAmong({ anchor: costAnchor, moves: after, costPrice }) -
    unclaimedAmong({ anchor, moves, costPrice: before.costPrice })
  const worth = drift + takenBack + addedToSales + addedByHand + yetToLearn + unclaimed
  const mistyped = asMistyped(before, anchor, corrections, hasRuns)
  return {
    soldCosts,
    following,
    removed,
    own: [...own, ...written],
    mistyped,
    worth,
    costPrice,
    costAnchor,
  }
}

/** The product's moves as they are with another first cost. */
function movesAnew(
  before: Product,
  removed: readonly StockMove[],
  changed: readonly StockMove[],
  costAnchor: CostAnchor,
): readonly StockMove[] {
  const planned = movesInOrder(before.id)
    .filter((move) => !removed.includes(move))
    .map((move) => byId(changed).get(move.id) ?? move)
  return withHandCosts(before, planned, [shelfStart(before.id)], { anchorAfter: costAnchor })
}

/** The first goods as a move that keeps what had been typed with them, and what had followed from it. */
function asMistyped(
  before: Product,
  { qty, cost }: CostAnchor,
  corrections: readonly Correction[],
  hasRuns = false,
): StockMove {
  const { id, createdAt } = before
  const date = dayFirstNamed(before, getData().stockMoves)
  const first: StockMove = { id, productId: id, qty, date, reason: 'adjust', createdAt, unitCost: cost }
  const mistypedCosts = mistypedCostsWith(first, corrections)
  // A run that has not learnt of an earlier correction keeps its difference.
  const earlier = storedRow('stockMoves', costIdOf(id))
  const haveRunsLearnt = (hasRuns && (!earlier || earlier.haveRunsLearnt)) || undefined
  return costTypedWith(first, before, { mistypedCosts, haveRunsLearnt })
}

/** What the goods have cost more that these runs have used up. */
function addedToRuns(following: readonly StockMove[], corrections: readonly Correction[]): MoneyAmount {
  const runs = new Set(following.map(({ productionId }) => productionId))
  const changes = corrections.flatMap((correction) => correction.changes)
  const usedUp = changes.filter(({ move }) => move.productionId && runs.has(move.productionId))
  return sumOf(usedUp, ({ move, from, to }) => roundHalfUp(-move.qty * (to - from)))
}

/** A return follows its sale. */
function isOpen({ invoiceId = '' }: Pick<StockMove, 'invoiceId'>): boolean {
  const { date = '', items = NO_ROWS } = storedRow('invoices', invoiceId) ?? {}
  const sources = items.flatMap(({ sourceId = '' }) => storedRow('invoices', sourceId)?.date ?? [])
  return ![date, ...sources].some(isInClosedPeriod)
}

/** What sales have cost more with these changes than without them. */
function costAdded(changes: readonly SoldCost[]): MoneyAmount {
  return sumOf(
    groupBy(changes, ({ invoiceId }) => invoiceId),
    ([invoiceId, ofSale]) => {
      const sale = storedRow('invoices', invoiceId)
      const items = sale && withCosts(sale.items, ofSale)
      return sale && items ? onAccount(sale.type, costOf({ ...sale, items }) - costOf(sale)) : 0
    },
  )
}

/** What goods that were sold without a cost are worth at this one: until their sales learn it, the books go on having them. */
function worthToLearn(moves: readonly StockMove[], to: MoneyAmount): MoneyAmount {
  return costAdded(
    moves.flatMap(({ invoiceId, productId, qty, unitCost }) =>
      invoiceId && (qty < 0 || unitCost === undefined) ? { invoiceId, productId, from: 0, to } : [],
    ),
  )
}

export function putFirstCostRight(
  writes: WriteBatch,
  { removed, own, mistyped, ...corrected }: FirstCostPutRight,
): void {
  for (const { id } of removed) batchDelete(writes, 'stockMoves', id)
  batchPut(writes, 'stockMoves', mistyped)
  for (const { id, unitCost, atAverage } of own) batchMerge(writes, 'stockMoves', id, { unitCost, atAverage })
  afterwards(writes, () => syncUnclaimedCosts(new Set([mistyped.productId])))
  putCorrected(writes, { ...corrected, soldCosts: corrected.soldCosts.filter(mayFollowNow) })
}
