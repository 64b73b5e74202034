/**
 * A count that was approved before all sales had arrived takes its goods off the shelf, and the late sale would take them
 * off again. Once it is there, the count gives back what it had written off for it.
 */
import { haveArrived, knowsDocuments } from '@/books/frame/arrival'
import { afterwards } from '@/books/frame/followUps'
import { startLongRun } from '@/books/frame/longRun'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { runsAreOff } from '@/books/frame/runs'
import { together } from '@/books/frame/together'
import { inRun, inTurn } from '@/books/frame/turns'
import { soldBeforeBill } from '@/core/accounting/firstGoods'
import { type Product, roundStock } from '@/core/catalogue/product'
import { inParts } from '@/core/catalogue/unitWords'
import { moveValue } from '@/core/projects/site/siteMaterials'
import { groupBy, NO_ROWS, recordsWith } from '@/core/records/lists'
import { oldestFirst, type RecordId, withoutAbsent } from '@/core/records/record'
import { costOfSettled, countedWith, onlyMakesUp, settlingCount, wasProfit } from '@/core/stock/foundGoods'
import {
  type CountMove,
  countedShelves,
  countThatFound,
  shelfOf,
  unsettledCounts,
} from '@/core/stock/lateMoves'
import {
  firstMoveId,
  inShelfOrder,
  movesOfProduct,
  SETTLED,
  type StockMove,
  writtenAt,
} from '@/core/stock/stockMove'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { exactQty, type Quantity, roundQty } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchOnlyWith, batchPut, changesIn } from '@/store/writes/batch'
import { costAt, costTaken } from './costAt'
import { followedProduct } from './deletedGoods'
import { settleFirstBills } from './firstBills'
import type { FoundDifference } from './foundDifferences'
import { settleUnits } from './lateUnits'
import { postAmongOthers } from './soldCosts'

/** Also where the count has been settled since. */
export function isCountSaved(id: RecordId, productMoves: readonly StockMove[]): boolean {
  return productMoves.some((move) => firstMoveId(move) === id)
}

/**
 * Gives the number of counts that had to change. Several phones may notice at once, so each puts a new move in the place
 * of the one that it saw, and only the first finds that one there. A closed period is no obstacle: the late sale has come
 * into it as well, and the count gives back no more than that has taken.
 */
export async function settleCounts(): Promise<number> {
  // Years of counts take a moment to look through. What is found out here is known in the turn, for which sales wait.
  const next = startLongRun()
  for (const id of countedProducts()) {
    await next()
    unsettledOf(id)
  }
  const settled = await inRun(async () => {
    if (!haveArrived('stockMoves', 'catalog', 'batches') || runsAreOff()) return 0
    await settleUnits()
    await settleFirstBills()
    return settleShelves(countedProducts())
  })
  return settled ?? 0
}

/**
 * Leaves the shelves as somebody has found them, where an operation only tells now what they had in them, or had not. Call it once
 * its moves are in the batch.
 */
export function keepAsFound(writes: WriteBatch): void {
  const changes = [...changesIn(writes, 'stockMoves').values()]
  const gone = changes.flatMap(({ before }) => (before?.foundAt ? before : NO_ROWS))
  const come = changes.flatMap(({ after }) => (after?.foundAt ? after : NO_ROWS))
  const others = changes.flatMap(({ before, after }) => [before, after].flatMap(billedBeforeFirst))
  const productIds = new Set([...gone, ...come, ...others].map(({ productId }) => productId))
  if (productIds.size === 0) return
  // One count may make up for several: it is of the day by which all had come.
  for (const move of [...come].sort(oldestFirst)) {
    const product = followedProduct(move.productId)
    const { stockMoves, settings } = getData()
    const count = product && settlingCount(product, move, stockMoves, settings?.booksClosedThrough)
    if (count) batchPut(writes, 'stockMoves', count)
  }
  afterwards(writes, () => settleFound(gone, come, [...productIds]))
}

/** No goods have moved: the shelves stay as somebody has found them. What was sold since has its cost from what was there by then. */
export function leaveAsFound(found: readonly FoundDifference[]): Promise<void> {
  return inTurn(() =>
    together((writes) => {
      const foundAt = new Map(found.flatMap((each) => each.moveIds.map((id) => [id, each.foundAt])))
      // Their rests go with them.
      const removed = recordsWith([...foundAt.keys()], getData().stockMoves).filter(({ restOf }) => !restOf)
      const written = removed.map((move) => ({ ...move, foundAt: foundAt.get(move.id) }))
      // Another phone may have deleted their paper meanwhile.
      for (const { id } of removed) batchOnlyWith(writes, 'stockMoves', id)
      postAmongOthers(writes, { removed, written, isLate: true })
      keepAsFound(writes)
    }),
  )
}

async function settleFound(
  gone: readonly StockMove[],
  come: readonly StockMove[],
  productIds: readonly RecordId[],
): Promise<void> {
  const found = [...come, ...gone.map((move) => ({ ...move, qty: -move.qty }))]
  for (const [count, moves] of groupBy(found, countBeforeMerge)) {
    const moved = sumOf(moves, (move) => move.qty)
    if (roundQty(moved) !== 0) await together((writes) => settle(writes, count, exactQty(count.qty - moved)))
  }
  await settleShelves(productIds)
  await costCountsOfFirst(productIds)
}

/** Their bill may only have another cost now, at which some of its goods had gone. */
export async function costCountsOfFirst(productIds: readonly RecordId[]): Promise<void> {
  for (const count of productIds.flatMap(countsOfFirst)) {
    const { unitCost, leftUncosted } = worthOf(count, count.qty)
    if (unitCost !== count.unitCost || leftUncosted !== count.leftUncosted)
      await together((writes) => settle(writes, count, count.qty))
  }
}

const countsOfFirst = (productId: RecordId) =>
  (countedShelves(getData().stockMoves).get(productId) ?? NO_ROWS).filter(
    (move): move is CountMove => move.ofFirst === true && move.qty !== 0 && !isInClosedPeriod(move.date),
  )

/** Goods that had come with their product are valued beside all that was billed before them. */
function billedBeforeFirst(move?: StockMove): StockMove | readonly [] {
  const isBefore = (count: StockMove) => move !== undefined && inShelfOrder(move, count) < 0
  return move?.purchaseId && countsOfFirst(move.productId).some(isBefore) ? move : []
}

/** It says nothing of the shelf of today, but goes on making up for the bills whose goods it had found. */
function countBeforeMerge(move: StockMove): CountMove | undefined {
  const product = followedProduct(move.productId)
  const count = countThatFound(move, movesOfProduct(move.productId, getData().stockMoves))
  // Of the two moves that tell a change, it had known the one from then.
  if (!product || !count || writtenAt(move) <= count.shelfCount.at) return undefined
  return count.shelfCount.shelf === shelfOf(product) ? undefined : count
}

async function settleShelves(productIds: readonly RecordId[]): Promise<number> {
  const unsettled = productIds.flatMap(unsettledOf)
  for (const { count, qty } of unsettled) await together((writes) => settle(writes, count, qty))
  return unsettled.length
}

const countedProducts = () => [...countedShelves(getData().stockMoves).keys()]

function unsettledOf(productId: RecordId) {
  const product = followedProduct(productId)
  return product ? unsettledCounts(product, getData().stockMoves) : NO_ROWS
}

/** What was sold since follows, as if these goods had been known all along. */
function settle(writes: WriteBatch, found: CountMove, qty: Quantity): void {
  const { id, productId } = found
  // Settling the one before it may have changed its cost.
  const count = { ...found, ...storedRow('stockMoves', id) }
  batchOnlyWith(writes, 'stockMoves', id)
  postAmongOthers(writes, {
    removed: [count],
    written: [
      withoutAbsent({
        ...count,
        ...worthOf(count, qty),
        id: `${id}${SETTLED}`,
        qty,
        note: settledNote(count),
      }),
    ],
    // A surplus and first goods had their part in the average cost. Without a line, a newer one may be known elsewhere.
    recost: (count.qty > 0 || count.ofFirst) && knowsDocuments() ? [productId] : NO_ROWS,
  })
}

/** Goods that had come with their product stay the owner's own, as many as they turn out to be. */
function worthOf(count: CountMove, qty: Quantity): Partial<StockMove> {
  const { productId, date, broughtIn, ofOpening, leftUncosted, unitCost, qty: before, shelfCount } = count
  const product = followedProduct(productId)
  const goods = { ...count, createdAt: count.createdAt ?? shelfCount.at, qty }
  if (count.ofFirst && product) {
    const { stockMoves } = getData()
    const settled = costOfSettled(count, qty, product, stockMoves) ?? { unitCost: costTaken(goods, product) }
    const isLoss = wasProfit(count, product, stockMoves)
    const worth = moveValue({ qty, ...settled })
    const lost = isLoss ? { leftUncosted: 0 - worth || undefined } : lostSinceBill(count, qty, product, worth)
    return { leftUncosted: undefined, ...settled, ...lost }
  }
  // All that they are worth, where a bill has told it.
  const isTold = Boolean(ofOpening) && ofOpening === roundHalfUp(before * (unitCost ?? 0))
  if (broughtIn !== undefined && ofOpening !== undefined && !isTold) {
    // Valued beside what the books had already, which stays as it was.
    const cost = product?.costPrice ?? 0
    return { broughtIn: broughtIn + roundHalfUp((qty - before) * cost) }
  }
  if (broughtIn !== undefined && leftUncosted) {
    // It was a loss but for those that had been sold before their first bill, and these stay as many.
    const less = roundHalfUp((qty - before) * (unitCost ?? 0))
    const worth = broughtIn + less
    return { broughtIn: worth, ofOpening: worth, leftUncosted: Math.max(0, leftUncosted - less) || undefined }
  }
  if (broughtIn !== undefined && qty > 0) {
    const partOf = (worth: MoneyAmount) => roundHalfUp((worth * qty) / before)
    return { broughtIn: partOf(broughtIn), ofOpening: ofOpening && partOf(ofOpening) }
  }
  // A closed period keeps its costs. What was only there for a bill had none.
  const isKept = before !== 0 && isInClosedPeriod(date)
  if (!product || (broughtIn === undefined && isKept)) return { unitCost }
  // While a bill is being deleted, goods may be missing for a moment, and what that has made of its cost does not count.
  if (broughtIn === undefined)
    return { unitCost: costTaken({ ...goods, unitCost: undefined }, product) || undefined }
  // Goods that came with their product, and now turn out to be missing, were others, but no less the owner's.
  const cost = costAt(goods, product) || undefined
  return { broughtIn: undefined, ofOpening: undefined, ofFirst: true as const, unitCost: cost }
}

/**
 * Where a count has lost what it missed beyond those that were sold before their first bill: how much more that is with these goods, or
 * less, below 0.
 */
function lostSinceBill(
  count: CountMove,
  qty: Quantity,
  product: Product,
  worth: MoneyAmount,
): Pick<StockMove, 'leftUncosted'> | undefined {
  const counted = countedWith(count, product, getData().stockMoves)
  if (qty === 0 || !counted.some(({ broughtIn = 0 }) => broughtIn < 0)) return undefined
  const sold = soldBeforeBill(product.id, getData())
  if (sold === undefined) return undefined
  const lostOf = (missing: Quantity) => Math.max(0, missing - sold)
  const missed = 0 - sumOf(counted, (each) => each.qty)
  const more = roundHalfUp(((lostOf(missed - qty) - lostOf(missed)) * worth) / qty)
  const lost = sumOf(counted, ({ leftUncosted = 0 }) => leftUncosted)
  return { leftUncosted: Math.max(more, 0 - lost) || undefined }
}

/** Short enough for the two lines that it has in the product's history. */
function settledNote(count: CountMove): string {
  const { productId, shelfCount } = count
  const { at, found } = shelfCount
  const isOfTyped = onlyMakesUp(count)
  const own = movesOfProduct(productId, getData().stockMoves)
  const isBilled = isOfTyped && own.some(({ purchaseId, foundAt }) => purchaseId && foundAt === at)
  const size = inParts(Math.abs(found), followedProduct(productId)) ?? roundStock(Math.abs(found))
  const difference = found === 0 ? 'مطابق' : `${found < 0 ? 'عجز' : 'زيادة'} ${size}`
  return `${isOfTyped ? 'حُسبت في كمية كتبتها' : difference}، ثم وصلت ${isBilled ? 'فاتورتها' : 'حركات أقدم'}`
}
