/**
 * A cost that was mistyped with a new product, and is put right: on the day on which it began, or later if somebody says
 * so. What was sold or used up by then follows, or the mistake would stay in the profit for good.
 */
import { haveArrived } from '@/books/frame/arrival'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { dayFirstNamed } from '@/core/accounting/firstGoods'
import type { Product } from '@/core/catalogue/product'
import { onAccount } from '@/core/parties/balances'
import { anchorOf } from '@/core/projects/site/siteIssueLines'
import { moveValue } from '@/core/projects/site/siteMaterials'
import type { SoldCost } from '@/core/purchases/purchase'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { withCost } from '@/core/sales/ingredientCosts'
import { costOf } from '@/core/sales/totals'
import { movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { averageCost } from '@/core/stock/valuation'
import { isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge, batchPut } from '@/store/writes/batch'
import { type Corrections, correctionsBy } from './correctedCosts'
import { soldCostsOf } from './deletedGoods'
import { withHandCosts } from './handCosts'
import { mayFollowNow, mistypedCostsWith } from './mistypedCosts'
import { costTypedWith } from './mistypedRaise'
import { putCorrected } from './soldCosts'

type Saving = {
  /** Somebody says that the first cost was wrong, also on a later day. */
  readonly isCostMistyped?: boolean
  /** Runs follow one product at a time: two corrected ingredients would each leave out what the other does to them. */
  readonly isAlone?: boolean
}

type FirstCostPutRight = Pick<Corrections, 'soldCosts' | 'following'> & {
  /** What was thrown away, was sent to a project's site or came back. */
  readonly own: readonly StockMove[]
  /** What had been typed. */
  readonly mistyped: StockMove
  /** What all that follows has cost more. */
  readonly worth: MoneyAmount
  /** What one costs on average from now on. */
  readonly costPrice: MoneyAmount
}

/** On the day on which a product began nobody has to be asked. */
export const isFirstCostWrong = (before: Product, isCostMistyped?: boolean): boolean =>
  haveArrived('stockMoves', 'invoices') &&
  (isCostMistyped || dayFirstNamed(before, getData().stockMoves) === isoDay())

/** `product` is as it will be stored. A cost that was never known is for its sales to learn. */
export function firstCostPutRight(
  before: Product,
  product: Product,
  { isCostMistyped, isAlone }: Saving = {},
): FirstCostPutRight | undefined {
  const { id: productId } = before
  const { stockMoves } = getData()
  const [{ qty, cost }, anchorAnew] = [anchorOf(before, stockMoves), anchorOf(product, stockMoves)]
  const isChanged = cost > 0 && anchorAnew.cost > 0 && cost !== anchorAnew.cost
  if (!isChanged || !isFirstCostWrong(before, isCostMistyped)) return undefined

  const change = { removed: NO_ROWS, written: NO_ROWS, begunAnew: product }
  // The cost may have been changed since without a word of what was sold.
  const sold = isCostMistyped ? soldCostsOf(productId) : NO_ROWS
  const { corrections, ...all } = correctionsBy(change, sold)
  const isOwn = (goods: Pick<StockMove, 'productId'>) => goods.productId === productId
  const ofGoods = all.soldCosts.filter((sold) => isOwn(sold) && isOpen(sold))
  const hasRuns = isAlone && all.soldCosts.every(isOpen)
  const soldCosts = hasRuns ? all.soldCosts : ofGoods
  const following = hasRuns ? all.following.filter((move) => !isOwn(move)) : NO_ROWS

  const runs = new Set(following.map(({ productionId }) => productionId))
  const usedUp = corrections
    .flatMap((correction) => (isOwn(correction) ? correction.changes : []))
    .filter(({ move: { productionId } }) => productionId && runs.has(productionId))
  const moves = movesOfProduct(productId, stockMoves)
  const costs = new Map(moves.map(({ id, unitCost }) => [id, unitCost]))
  const cameBack = new Map(
    all.following.filter((move) => isOwn(move) && isOpen(move)).map((move) => [move.id, move]),
  )
  const start: StockMove = { id: '', productId, qty: 0, date: '', reason: 'adjust' }
  const planned = moves.map((move) => cameBack.get(move.id) ?? move)
  const after = withHandCosts(before, planned, [start], anchorAnew)
  const changed = after.filter(({ id, unitCost }) => unitCost !== costs.get(id))
  const byHand = changed.filter(({ id }) => !cameBack.has(id))
  const own = changed.filter((move) => !cameBack.has(move.id) || mayFollowNow(move))
  // A sale that was deleted may have left the shelf with another cost than its moves give.
  const { cost: costBefore, onHand } = averageCost(anchorOf(before, stockMoves), moves)
  const worth =
    roundHalfUp(onHand * (before.costPrice - costBefore)) +
    costAdded(ofGoods) +
    sumOf(usedUp, ({ move, from, to }) => roundHalfUp(-move.qty * (to - from))) +
    sumOf(byHand, (move) => moveValue({ ...move, unitCost: costs.get(move.id) }) - moveValue(move))
  const date = dayFirstNamed(before, stockMoves)
  const first: StockMove = { ...start, id: productId, qty, date, createdAt: before.createdAt, unitCost: cost }
  const mistyped = costTypedWith(first, before, { mistypedCosts: mistypedCostsWith(first, corrections) })
  const { cost: costPrice } = averageCost(anchorAnew, after)
  return { soldCosts, following, own, mistyped, worth, costPrice }
}

/** A return follows its sale. */
function isOpen({ invoiceId = '' }: Pick<StockMove, 'invoiceId'>): boolean {
  const { date = '', items = NO_ROWS } = storedRow('invoices', invoiceId) ?? {}
  const sources = items.flatMap(({ sourceId = '' }) => storedRow('invoices', sourceId)?.date ?? [])
  return ![date, ...sources].some(isInClosedPeriod)
}

/** What sales have cost more with these changes than without them. */
function costAdded(changes: readonly SoldCost[]): MoneyAmount {
  const decimals = getData().settings?.decimals
  return sumOf(
    groupBy(changes, ({ invoiceId }) => invoiceId),
    ([invoiceId, ofSale]) => {
      const sale = storedRow('invoices', invoiceId)
      const items = sale?.items.map((line) => ofSale.reduce(withCost, line))
      return sale && items
        ? onAccount(sale.type, costOf({ ...sale, items }, decimals) - costOf(sale, decimals))
        : 0
    },
  )
}

export function putFirstCostRight(
  writes: WriteBatch,
  { own, mistyped, ...corrected }: FirstCostPutRight,
): void {
  batchPut(writes, 'stockMoves', mistyped)
  for (const { id, unitCost } of own) batchMerge(writes, 'stockMoves', id, { unitCost })
  putCorrected(writes, { ...corrected, soldCosts: corrected.soldCosts.filter(mayFollowNow) })
}
