/**
 * A cost that was mistyped with a new product, and is put right: on the day on which it began, or later if somebody says
 * so. What was sold or used up by then follows, or the mistake would stay in the profit for good.
 */
import { haveArrived, knowsDocuments } from '@/books/frame/arrival'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { dayFirstNamed } from '@/core/accounting/firstGoods'
import type { Product } from '@/core/catalogue/product'
import { anchorOf } from '@/core/projects/site/siteIssueLines'
import { moveValue } from '@/core/projects/site/siteMaterials'
import type { SoldCost } from '@/core/purchases/purchase'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { withCost } from '@/core/sales/ingredientCosts'
import { costOf } from '@/core/sales/totals'
import { movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { isOwnDocument } from './acrossPhones'
import { type Corrections, correctionsBy } from './correctedCosts'
import { soldCostsOf } from './deletedGoods'
import { withHandCosts } from './handCosts'
import { putCorrected } from './soldCosts'

type Saving = {
  /** Somebody says that the first cost was wrong, also on a later day. */
  readonly isCostMistyped?: boolean
  /** Runs follow one product at a time: two corrected ingredients would each leave out what the other does to them. */
  readonly isAlone?: boolean
}

type FirstCostPutRight = Pick<Corrections, 'soldCosts' | 'following'> & {
  /** What was thrown away, or sent to a project's site. */
  readonly byHand: readonly StockMove[]
  /** What all that follows has cost more. */
  readonly worth: MoneyAmount
}

/** `product` is as it will be stored. A cost that was never known is for its sales to learn. */
export function firstCostPutRight(
  before: Product,
  product: Product,
  { isCostMistyped, isAlone }: Saving = {},
): FirstCostPutRight | undefined {
  const { id: productId } = before
  const { stockMoves } = getData()
  const [{ cost }, anchorAnew] = [anchorOf(before, stockMoves), anchorOf(product, stockMoves)]
  const isMistyped =
    cost > 0 &&
    anchorAnew.cost > 0 &&
    cost !== anchorAnew.cost &&
    haveArrived('stockMoves', 'invoices') &&
    (isCostMistyped || dayFirstNamed(before, stockMoves) === isoDay())
  if (!isMistyped) return undefined

  const change = { removed: NO_ROWS, written: NO_ROWS, begunAnew: product }
  // The cost may have been changed since without a word of what was sold.
  const sold = isCostMistyped ? soldCostsOf(productId) : NO_ROWS
  const { corrections, ...all } = correctionsBy(change, sold)
  const ofGoods = all.soldCosts.filter((sold) => sold.productId === productId)
  const hasRuns = isAlone && all.soldCosts.every(isOpen)
  const { soldCosts, following } = hasRuns ? all : { soldCosts: ofGoods.filter(isOpen), following: NO_ROWS }
  // Without a line, another phone's sale may have other lines by now.
  if (!knowsDocuments() && !soldCosts.every(({ invoiceId }) => isOwnDocument(invoiceId))) return undefined

  const runs = new Set(following.map(({ productionId }) => productionId))
  const usedUp = corrections
    .flatMap((correction) => (correction.productId === productId ? correction.changes : []))
    .filter(({ move: { productionId } }) => productionId && runs.has(productionId))
  const moves = movesOfProduct(productId, stockMoves)
  const costs = new Map(moves.map(({ id, unitCost }) => [id, unitCost]))
  const start: StockMove = { id: '', productId, qty: 0, date: '', reason: 'adjust' }
  const byHand = withHandCosts(before, moves, [start], anchorAnew).filter(
    ({ id, unitCost }) => unitCost !== costs.get(id),
  )
  const worth =
    costAdded(ofGoods.filter(isOpen)) +
    sumOf(usedUp, ({ move, from, to }) => roundHalfUp(-move.qty * (to - from))) +
    sumOf(byHand, (move) => moveValue({ ...move, unitCost: costs.get(move.id) }) - moveValue(move))
  return { soldCosts, following, byHand, worth }
}

const isOpen = ({ invoiceId }: SoldCost) => !isInClosedPeriod(storedRow('invoices', invoiceId)?.date ?? '')

/** What sales have cost more with these changes than without them. */
function costAdded(changes: readonly SoldCost[]): MoneyAmount {
  const decimals = getData().settings?.decimals
  return sumOf(
    groupBy(changes, ({ invoiceId }) => invoiceId),
    ([invoiceId, ofSale]) => {
      const sale = storedRow('invoices', invoiceId)
      const items = sale?.items.map((line) => ofSale.reduce(withCost, line))
      return sale && items ? costOf({ ...sale, items }, decimals) - costOf(sale, decimals) : 0
    },
  )
}

export function putFirstCostRight(writes: WriteBatch, { byHand, ...corrected }: FirstCostPutRight): void {
  for (const { id, unitCost } of byHand) batchMerge(writes, 'stockMoves', id, { unitCost })
  putCorrected(writes, corrected)
}
