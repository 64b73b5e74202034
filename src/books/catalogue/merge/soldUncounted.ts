/**
 * Goods that nobody counts, or only since their own first bill, while others count them under another name. Once both are one, all
 * that their papers brought and sold stands on one shelf, as if it had been counted from the start.
 */

import { plannedProduct } from '@/books/catalogue/saveProduct'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { movesInOrder, takenByMove } from '@/books/stock/deletedGoods'
import { beginWith, countedSince, firstBillsOf, goodsOfShelf, oldestBill } from '@/books/stock/firstBills'
import { firstCountSince } from '@/books/stock/unseenGoods'
import { dayFirstNamed, firstGoodsOf } from '@/core/accounting/firstGoods'
import { isUncounted, type Product } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import type { PurchaseReturnItem } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import { anchorOf } from '@/core/stock/costAnchor'
import type { PlanContext } from '@/core/stock/merge/mergePlan'
import type { MergeBooks } from '@/core/stock/merge/mergeRecord'
import { costedAlike, countedAlike } from '@/core/stock/merge/moduleReferences'
import { billedMove, sentBackMove } from '@/core/stock/purchaseMoves'
import { movesByDocument, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { averageCost } from '@/core/stock/valuation'
import { addDays, type IsoDay, isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import { getData, storedRow } from '@/store/state/snapshot'

type SoldUncounted = {
  readonly product: Product
  readonly moves: readonly StockMove[]
  /** The bills with which it had begun, where the others had come before. */
  readonly bills: readonly StockMove[]
}

/** Nothing where nobody counts either, or somebody both since the goods came. */
export function soldUncounted(productIds: readonly RecordId[]): SoldUncounted | undefined {
  const pair = productIds.flatMap((id) => storedRow('catalog', id) ?? NO_ROWS)
  const [keep, drop] = pair
  const sold = keep && drop && (soldBeside(drop, keep) ?? soldBeside(keep, drop))
  const costed = sold ? undefined : costOfOversold(pair)
  return costed ? { product: costed, moves: NO_ROWS, bills: NO_ROWS } : sold
}

/** What the merge has to remember, so that nobody counts it any more once that is taken back. */
export function asUncounted({ product, moves }: SoldUncounted): PlanContext['uncounted'] {
  if (product.trackStock) return undefined
  const soldAt = moves.flatMap((move) => {
    const [cost = 0] = takenByMove(move)
    return move.invoiceId && cost > 0 && cost !== product.costPrice ? [[move.invoiceId, cost]] : NO_ROWS
  })
  return {
    uncounted: product,
    ...(product.costAnchor && { countedEarlier: movesInOrder(product.id).map(({ id }) => id) }),
    ...(soldAt.length > 0 && { soldAt: Object.fromEntries(soldAt) }),
  }
}

function soldBeside(bought: Product, product: Product): SoldUncounted | undefined {
  const bills = firstBillsOf(product.id)
  const isLacking = isUncounted(product) || wasCounted(product) || bills.length > 0
  const known = isLacking && bought.trackStock && knownSince(bought, product)
  if (!known || bills.some(({ date }) => date <= known || isInClosedPeriod(date))) return undefined
  if (!wasCounted(product) && !countedAlike(bought, product)) return undefined
  const billed = billedUncounted(product)
  const [since = known] = [known, ...billed.map(({ date }) => date)].sort()
  // Whoever has looked at the other shelf has missed there what was sold before these had any bill.
  const isMissed = ({ date, createdAt = '' }: StockMove) =>
    billed.every((bill) => bill.date > date) && firstCountSince(createdAt, bought.id) !== undefined
  const begun = bills.length > 0 ? bills : goodsOfShelf(product.id)
  const moves = countedSince(since, begun, { billed, isMissed })
  // What was oversold keeps its own cost beside one that was only typed.
  const isOnPapers = moves.some(({ isFirstBill, broughtIn }) => !isFirstBill || broughtIn)
  const isOnlyTyped = product.costPrice > 0 && !isOnPapers && !wasCounted(product)
  return isOnlyTyped && bought.stock < 0 ? undefined : { product, moves, bills }
}

/** What bills have brought while nobody counted it, and what has gone back of that. */
function billedUncounted({ id: productId }: Product): readonly StockMove[] {
  const { purchases, purchaseReturns, siteIssues, stockMoves } = getData()
  const isUncountedOn = ({ id, createdAt = '' }: StoredRecord) => {
    const moves = movesByDocument(stockMoves).get(id) ?? NO_ROWS
    const isSentOn = siteIssues?.some(({ purchaseId }) => purchaseId === id)
    return (
      !moves.some((move) => move.productId === productId) &&
      !isSentOn &&
      !firstCountSince(createdAt, productId)
    )
  }
  const movesOn = <Item extends PurchaseReturnItem, Paper extends StoredRecord & { items: readonly Item[] }>(
    papers: readonly Paper[],
    moveOf: (paper: Paper, item: Item, at: number) => StockMove,
  ) =>
    papers
      .filter(isUncountedOn)
      .flatMap((paper) => paper.items.map((item, at) => moveOf(paper, item, at)))
      .filter((move) => move.productId === productId && move.qty !== 0)
  return [
    ...movesOn(documentsOfProduct(productId, purchases), billedMove),
    ...movesOn(documentsOfProduct(productId, purchaseReturns), sentBackMove),
  ]
}

/** Somebody followed its quantity for a while: what stood on its shelf then has not left the books. */
function wasCounted({ id, trackStock, costAnchor, recipe, stock }: Product): boolean {
  if (trackStock || !costAnchor || recipe) return false
  return stock !== 0 || movesOfProduct(id, getData().stockMoves).length > 0
}

/** The product that tells what the other had cost, which was sold before anybody knew. */
function costOfOversold(pair: readonly Product[]): Product | undefined {
  const short = pair.find(({ trackStock, stock, costPrice }) => trackStock && stock < 0 && costPrice === 0)
  const isTyped = ({ trackStock, costPrice, recipe, serialized }: Product) =>
    !trackStock && costPrice > 0 && !recipe && !serialized
  return short && pair.find((product) => isTyped(product) && costedAlike(short, product))
}

/** The day from which on both shelves were one. */
function knownSince(bought: Product, sold: Product): IsoDay | undefined {
  const { invoices, stockMoves } = getData()
  const billed = oldestBill({ productId: bought.id })
  // Where none have come yet, their first bill tells since when these count. Until then, what was sold today is missing.
  if (firstGoodsOf(bought, stockMoves).qty <= 0) return billed ?? (bought.stock <= 0 ? isoDay() : undefined)
  const typedOn = dayFirstNamed(bought, stockMoves)
  // Whoever typed how many there are had sold these by then.
  const isSoldBefore = documentsOfProduct(sold.id, invoices).some(
    ({ date, createdAt = '' }) => date === typedOn && createdAt < (bought.createdAt ?? ''),
  )
  const typed = isSoldBefore ? addDays(typedOn, 1) : typedOn
  return billed && billed < typed ? billed : typed
}

const isBilled = (moves: readonly StockMove[]) => moves.some(({ purchaseId }) => purchaseId)

/** The books as they are once these are counted. */
export function withSoldCounted(books: MergeBooks, productIds: readonly RecordId[]): MergeBooks {
  const { product, moves = NO_ROWS } = soldUncounted(productIds) ?? {}
  if (!product) return books
  const stock = roundQty(product.stock + sumOf(moves, ({ qty }) => qty))
  const { cost } = averageCost(anchorOf({ ...product, stock }, moves), moves)
  const costPrice = isBilled(moves) ? cost : product.costPrice
  const counted = { ...product, trackStock: true, stock, costPrice }
  return {
    ...books,
    catalog: books.catalog?.map((each) => (each.id === product.id ? counted : each)),
    stockMoves: [...(books.stockMoves ?? NO_ROWS), ...moves],
  }
}

export async function beginCounting({ product, moves, bills }: SoldUncounted): Promise<void> {
  const { id, name } = product
  const { write } = await plannedProduct({ id, name, trackStock: true })
  // Without a bill, it costs what was typed.
  const edited = isBilled(moves) ? { ...product, trackStock: true } : undefined
  await beginWith(moves, bills, { edited, write })
}
