/**
 * A cost that was mistyped with more goods of a product, or for those that were there, and is put right. It is retyped where it
 * stood, so that all that has gone out since follows, as after a corrected bill.
 */
import { haveArrived } from '@/books/frame/arrival'
import { takeUnnamed } from '@/books/frame/boughtGoods'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { signatureNow } from '@/books/frame/signature'
import {
  type GoodsPurchase,
  leftOf,
  movesByPurchaseNamed,
  purchaseNamed,
} from '@/core/accounting/boughtByAmount'
import { costIdOf, mistypedRaise } from '@/core/accounting/mistypedCost'
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import { oldestFirst, type RecordId, withoutAbsent } from '@/core/records/record'
import { anchorOf } from '@/core/stock/costAnchor'
import { movesOfProduct, type StockMove, typedCosts } from '@/core/stock/stockMove'
import { averageCost, gainByTyping, movesBefore } from '@/core/stock/valuation'
import { isoDay, isoTime } from '@/core/values/days'
import { isSameUnitCost, type MoneyAmount } from '@/core/values/money'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { type Correction, correctionsBy } from './correctedCosts'
import { movesAfter, movesInOrder } from './deletedGoods'
import { withHandCosts } from './handCosts'
import { mayFollowNow, mistypedCostsWith } from './mistypedCosts'
import { postCostedMoves } from './postMoves'
import { correctSales } from './soldCosts'

/** The move that types a cost together with more goods, right before them. */
export function costTypedWith(
  { id, productId, date, createdAt = isoTime() }: StockMove,
  { name: note }: Pick<Product, 'name'>,
  cost: Pick<StockMove, 'typedCost' | 'revaluedBy' | 'mistypedCosts' | 'haveRunsLearnt'>,
): StockMove {
  const place = { id: costIdOf(id), createdAt: isoTime(Date.parse(createdAt) - 1), date }
  return withoutAbsent({ ...place, productId, qty: 0, reason: 'adjust', note, ...signatureNow(), ...cost })
}

/**
 * The earliest goods whose cost this one puts right. In a closed period they keep it. `alongside` are moves of the same save,
 * and `isAlone` says that no other product changes with it.
 */
export function raiseToPutRight(
  productId: RecordId,
  newCost: MoneyAmount,
  alongside: readonly StockMove[],
  isAlone = false,
): StockMove | undefined {
  if (!haveArrived('stockMoves', 'invoices')) return undefined
  const { stockMoves = NO_ROWS, ...others } = getData()
  // Runs follow one product at a time.
  const isUsedUp = ({ productionId, qty }: StockMove) => productionId && qty < 0
  if (!isAlone && movesOfProduct(productId, stockMoves).some(isUsedUp)) return undefined
  // The same list is not looked through again for each product of an import.
  const withOwn = alongside.length > 0 ? [...stockMoves, ...alongside] : stockMoves
  const raise = mistypedRaise(productId, newCost, { ...others, stockMoves: withOwn }, isoDay())
  return raise && !isInClosedPeriod(raise.date) ? raise : undefined
}

export function putRaiseRight(
  writes: WriteBatch,
  product: Product,
  raise: StockMove,
  typedCost: MoneyAmount,
  alongside: readonly StockMove[],
): void {
  const typed = costTypedWith(raise, product, { typedCost })
  const corrections = retype(writes, [typed, { ...raise, unitCost: typedCost }], alongside)
  const mistypedCosts = mistypedCostsWith(raise, corrections)
  batchMerge(writes, 'stockMoves', typed.id, { mistypedCosts })
}

/**
 * The same for costs that were typed, one after the other, for goods that were there. Where these had cost as much before,
 * nothing is left of them but what sales have yet to learn.
 */
export function putTypedCostsRight(
  writes: WriteBatch,
  product: Product,
  [first, ...others]: readonly StockMove[],
  typedCost: MoneyAmount,
): void {
  if (!first) return
  const moves = movesInOrder(product.id)
  const { cost } = averageCost(anchorOf(product, moves), movesBefore(first, moves))
  const right = isSameUnitCost(cost, typedCost) ? undefined : typedCost
  // What a bill had told is somebody's own word from now on, and stands without it.
  const anew = [
    { ...first, purchaseId: undefined, typedCost: right },
    ...others.map((move) => ({ ...move, typedCost: undefined })),
  ]
  const corrections = retype(writes, anew.map(withoutAbsent))
  for (const { typedCost: unitCost, mistypedCosts, ...move } of [first, ...others]) {
    const wrong = mistypedCostsWith({ ...move, unitCost }, corrections, mistypedCosts)
    batchMerge(writes, 'stockMoves', move.id, { mistypedCosts: wrong })
  }
}

/** What was typed as the cost of these goods, where another has put it right since. */
export function mistypedFor(move: StockMove) {
  const { productId, createdAt = '' } = move
  const retyped = typedCosts(getData().stockMoves)
    .get(productId)
    ?.flatMap((typed) => {
      const first = typed.mistypedCosts?.find(({ correctedAt }) => correctedAt > createdAt)
      return first && oldestFirst(typed, move) < 0 ? { typed, cost: first.cost } : []
    })
  return retyped?.[0]
}

/** It had been right after all, and the next one was a new price from then on. */
export function takeCostBack(writes: WriteBatch, typed: StockMove): void {
  const { mistypedCosts: [first] = NO_ROWS, ...kept } = typed
  const moves = movesOfProduct(typed.productId, getData().stockMoves)
  const raise = moves.find(({ id }) => costIdOf(id) === typed.id)
  if (!first || !raise) return
  const { cost, correctedAt: createdAt } = first
  const newPrice = { ...kept, id: `${typed.id}-new`, createdAt, date: isoDay(Date.parse(createdAt)) }
  retype(writes, [{ ...kept, typedCost: cost }, newPrice, { ...raise, unitCost: cost }])
}

/**
 * The moves that typed costs, and the goods with which one was typed: all of one product, as they will be stored. What the
 * purchase `paidBy` pays of them is for the caller to follow.
 */
export function retype(
  writes: WriteBatch,
  typed: readonly StockMove[],
  alongside: readonly StockMove[] = NO_ROWS,
  paidBy?: RecordId,
): readonly Correction[] {
  const [first] = typed
  const product = storedRow('catalog', first?.productId ?? '')
  if (!first || !product) return NO_ROWS
  const before = movesInOrder(product.id)
  const anchor = anchorOf(product, before)
  const typedIds = new Set(typed.map(({ id }) => id))
  const removed = before.filter(({ id }) => typedIds.has(id))
  const after = withHandCosts(product, movesAfter(before, typed, typed), typed)
  const written = typed.map((move) =>
    move.qty === 0 ? { ...move, revaluedBy: gainByTyping(move, anchor, after) } : move,
  )
  const change = { removed, written }
  const { corrections, soldCosts, following } = correctionsBy(change)
  postCostedMoves(writes, { ...change, following: following.filter(mayFollowNow) })
  correctSales(writes, soldCosts.filter(mayFollowNow))
  payAnew(writes, product, [...before, ...alongside], [...after, ...alongside], paidBy)
  return corrections
}

/**
 * What their purchases pay no longer for these goods is the owner's, or that of new products, and the other way round.
 * `before` and `after` are all moves of the product.
 */
function payAnew(
  writes: WriteBatch,
  product: Product,
  before: readonly StockMove[],
  after: readonly StockMove[],
  paidBy?: RecordId,
): void {
  const books = getData()
  const leftAmong = (purchase: GoodsPurchase, own: readonly StockMove[]) => {
    const named = movesByPurchaseNamed(books.stockMoves).get(purchase.id) ?? NO_ROWS
    const elsewhere = named.filter((move) => move.productId !== product.id)
    return leftOf(purchase, { ...books, stockMoves: [...elsewhere, ...own] })
  }
  for (const boughtBy of new Set(before.flatMap((move) => move.boughtBy ?? []))) {
    const purchase = boughtBy === paidBy ? undefined : purchaseNamed(boughtBy, books)
    const paid = purchase ? leftAmong(purchase, before) - leftAmong(purchase, after) : 0
    if (paid !== 0) takeUnnamed(writes, product, { boughtBy }, paid)
  }
}
