/**
 * The costs of goods on the sales that took them, once their bill is corrected. Sales that were made without a line learn of
 * it when they come in.
 */
import { haveArrived, knowsDocuments } from '@/books/frame/arrival'
import { startLongRun } from '@/books/frame/longRun'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { runsAreOff } from '@/books/frame/runs'
import { together } from '@/books/frame/together'
import { trailDelete } from '@/books/frame/trail'
import { inRun } from '@/books/frame/turns'
import type { Product } from '@/core/catalogue/product'
import type { AwaitedCosts, CostCorrection, Purchase, SoldCost } from '@/core/purchases/purchase'
import { groupBy, NO_ROWS, perRecord, recordsWith } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { unchangedFields } from '@/core/records/unchanged'
import { withCosts } from '@/core/sales/ingredientCosts'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { mergesByProduct, movedApart, type StockMove } from '@/core/stock/stockMove'
import { orderAmong } from '@/core/stock/valuation'
import { isoDay, isoTime } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { productNow } from '@/store/views/kept/products'
import { batchLines, batchMerge, beside, changesIn, hasRoom } from '@/store/writes/batch'
import { settleBroughtBack } from './broughtBack'
import { type Corrections, correctionsBy, type TakenCost } from './correctedCosts'
import { changedSinceClosing, syncCostsSinceClosing } from './costsSinceClosing'
import { followedMoves, followedProduct, soldCostsOf } from './deletedGoods'
import { syncExpiry } from './expiry'
import { putFirstCosts } from './handCosts'
import { settleUnits } from './lateUnits'
import { mayFollowLate, mayFollowNow, mistypedCostsAfter } from './mistypedCosts'
import { pooledUnseen, putAnchorsUnseen } from './pooledCosts'
import { postCostedMoves, postMoves, type StockChange } from './postMoves'
import { uncostedSales } from './soldUncosted'
import { isToldRight, NO_CHANGE, toldUnseen } from './toldCosts'
import { costedApart, gainedUnseen, goneUnseen, isAveragedUnseen } from './unseenCosts'
import { forgetLearntCost } from './unseenGoods'

/**
 * Without a line, a sale may long have other lines than this device knows, and writing ours would undo them. The purchase
 * then keeps what sales had taken its goods at until somebody knows both.
 */
export function putSoldCosts(writes: WriteBatch, purchaseId: RecordId, changes: readonly SoldCost[]): void {
  const { soldCosts: kept = NO_ROWS } = storedRow('purchases', purchaseId) ?? {}
  const soldCosts = awaitedCosts([...kept, ...changes])
  if (soldCosts.length > 0) batchMerge(writes, 'purchases', purchaseId, { soldCosts })
  correctSales(writes, changes.filter(mayFollowNow))
  if (!knowsDocuments()) return
  // What it had kept before awaits a later look.
  if (soldCosts.length > 0 && kept.length === 0) forgetSoldCosts(writes, purchaseId)
}

/** As a purchase keeps them. A sale that is gone by now awaits nothing. */
function awaitedCosts(soldCosts: NonNullable<Purchase['soldCosts']>): readonly AwaitedCosts[] {
  const awaited = soldCosts.flatMap((cost): AwaitedCosts | readonly [] => {
    if ('costs' in cost) return cost
    const { date: since } = storedRow('invoices', cost.invoiceId) ?? {}
    return since ? { productId: cost.productId, since, costs: [cost.from] } : []
  })
  return [...groupBy(awaited, ({ productId }) => productId)].map(([productId, ofGoods]) => {
    const [since = ''] = ofGoods.map((cost) => cost.since).sort()
    return { productId, since, costs: [...new Set(ofGoods.flatMap(({ costs }) => costs))] }
  })
}

/** What sales still have at one of these costs. */
function soldAt({ productId, since, costs }: AwaitedCosts): readonly SoldCost[] {
  return soldCostsOf(productId, ({ invoiceId = '' }, cost) => {
    const sale = storedRow('invoices', invoiceId)
    return sale !== undefined && sale.date >= since && costs.includes(cost) && mayFollowLate(sale)
  })
}

/**
 * Together with the sales: where another phone has edited one of them, the purchase goes on keeping their costs. So it does
 * where they are too many to be kept or dropped as one, until a later look finds them right.
 */
function forgetSoldCosts(writes: WriteBatch, purchaseId: RecordId): void {
  const sales = beside(writes)
  if (hasRoom(sales)) batchMerge(sales, 'purchases', purchaseId, { soldCosts: undefined })
}

type MovedAmongOthers = Pick<
  StockChange,
  'removed' | 'written' | 'isLate' | 'recost' | 'edited' | 'usage' | 'document'
>

/** What a batch has corrected by now: the products of one import or style may have been sold together. */
const correctedIn = perRecord((_writes: WriteBatch) => new Map<RecordId, InvoiceRecord['items']>())

export function correctSales(writes: WriteBatch, changes: readonly SoldCost[]): void {
  const corrected = correctedIn(writes)
  const own = changesIn(writes, 'invoices')
  for (const [invoiceId, ofSale] of groupBy(changes, (change) => change.invoiceId)) {
    const sale = storedRow('invoices', invoiceId)
    if (sale && isInClosedPeriod(sale.date)) continue
    const before = corrected.get(invoiceId) ?? sale?.items
    if (!before) continue
    const items = withCosts(before, ofSale)
    if (items.every((line, at) => line === before[at])) continue
    corrected.set(invoiceId, items)
    for (const { productId } of ofSale) forgetLearntCost(beside(writes), invoiceId, productId)
    if (own.has(invoiceId)) batchMerge(writes, 'invoices', invoiceId, { items })
    else batchLines(writes, 'invoices', invoiceId, { items })
  }
}

/** All that follows what goods cost, as where their bill itself is corrected. */
const TOLD_BY_COSTS = [
  'stockMoves',
  'catalog',
  'batches',
  'invoices',
  'purchases',
  'purchaseReturns',
  'entries',
  'siteIssues',
] as const

/** Whether what two phones did unseen by each other can be put right here. */
export const mayFollowUnseen = (): boolean =>
  haveArrived(...TOLD_BY_COSTS) && knowsDocuments() && !runsAreOff()

export async function putLateSoldCosts(): Promise<void> {
  // After a start there are months of sales to look through. What is found right here is known in the turn.
  const next = startLongRun()
  const isLoaded = haveArrived('stockMoves', 'invoices', 'catalog')
  const apart = isLoaded ? costedApart() : NO_ROWS
  // A production run is looked at with all of its ingredients. To sort their years of moves together would hold up a tap.
  for (const { id } of apart) {
    await next()
    followedMoves(id)
  }
  for (const product of apart) {
    await next()
    isToldRight(product)
    goneUnseen(product)
    changedSinceClosing(product.id, true)
  }
  // The app may have been shut down right after a bill, before it could book what that tells of closed sales.
  const unbooked: RecordId[] = []
  const { stockMoves, invoices } = getData()
  const costedSince = [...movedApart(stockMoves)].flatMap(([id, costed]) =>
    costed.every(({ date }) => isInClosedPeriod(date)) ? NO_ROWS : id,
  )
  for (const id of isLoaded ? new Set([...costedSince, ...uncostedSales(invoices).keys()]) : NO_ROWS) {
    await next()
    if (changedSinceClosing(id, true).length > 0) unbooked.push(id)
  }
  return inRun(async () => {
    if (!mayFollowUnseen()) return
    // Until it is known that three cartons were sold, and not three cans, they would get the cost of cans.
    await settleUnits()
    await settleBroughtBack()
    for (const { id, soldCosts } of getData().purchases ?? NO_ROWS) {
      if (!soldCosts) continue
      await together((writes) => {
        putCorrected(writes, correctionsBy(NO_CHANGE, awaitedCosts(soldCosts).flatMap(soldAt)))
        forgetSoldCosts(writes, id)
      })
    }
    await together(putAnchorsUnseen)
    await tellAnew(costedApart())
    await together((writes) => {
      for (const { id, qty, unitCost } of costedApart().flatMap((product) => pooledUnseen(product.id)))
        batchMerge(writes, 'stockMoves', id, { qty, unitCost, updatedAt: isoTime() })
      for (const id of mergesByProduct(getData().stockMoves).keys()) {
        const product = storedRow('catalog', id)
        if (product) putFirstCosts(writes, product)
      }
    })
    await together((writes) => {
      const made = costedApart().flatMap((product) => goneUnseen(product).made)
      // Several ingredients may have gone into one run.
      const ids = made.map(({ id }) => id)
      const removed = recordsWith(ids, getData().stockMoves)
      if (made.length > 0) postAmongOthers(writes, { removed, written: recordsWith(ids, made) })
    })
    await together((writes) => {
      const unseen = costedApart().map(goneUnseen)
      const sold = unseen.flatMap((gone) => gone.sold)
      const { soldCosts, following } = correctionsBy(NO_CHANGE, sold)
      const atAverage = unseen.flatMap((gone) => gone.atAverage)
      putCorrected(writes, { soldCosts, following: [...following, ...atAverage] })
      for (const { id, revaluedBy } of costedApart().flatMap(gainedUnseen))
        batchMerge(writes, 'stockMoves', id, { revaluedBy })
    })
    const recost = costedApart().flatMap((product) => (isAveragedUnseen(product) ? product.id : NO_ROWS))
    if (recost.length > 0) await together((writes) => postMoves(writes, { recost }))
    const ids = costedApart().map(({ id }) => id)
    await syncCostsSinceClosing(new Set([...unbooked, ...ids]), true)
    // One phone may have sold out a batch while another bought goods that expire before the next.
    await syncExpiry(ids)
  })
}

/** What bills have told of these products' first goods, once it is something else. */
export async function tellAnew(products: readonly Product[]): Promise<void> {
  const told = toldUnseen(products)
  if (told.removed.length + told.written.length > 0) await together((writes) => postAmongOthers(writes, told))
}

export function putCorrected(
  writes: WriteBatch,
  { soldCosts, following }: Pick<Corrections, 'soldCosts' | 'following'>,
): void {
  correctSales(writes, soldCosts)
  if (following.length > 0) postCostedMoves(writes, { following })
}

/**
 * Goods that came or went before others, or that turn out never to have done so: what has gone out since follows their cost, as
 * if it had been known all along. Gives what a deletion leaves for sales that come in later; new moves keep that themselves.
 */
export function postAmongOthers(writes: WriteBatch, change: MovedAmongOthers): CostCorrection | undefined {
  const { removed = NO_ROWS, written = NO_ROWS, document, edited } = change
  // Mostly what is typed today comes last. And half of the moves would give wrong costs.
  const isLate =
    written.some(({ date, movedOn = date, billedAt }) => date < isoDay() || movedOn < isoDay() || billedAt) ||
    areShort(written.filter(({ qty }) => qty >= 0))
  const isShared = changesAverage(change)
  const isBack = document && !storedRow('invoices', document.id)
  // What packs hold changes all that went and came before.
  const isOfPacks = written.some(({ packsNow }) => packsNow)
  const isAmongOthers = document ? isShared || isBack : removed.length > 0 || isLate || isOfPacks
  const mayFollow = isAmongOthers && haveArrived('stockMoves', 'invoices')
  const { corrections, soldCosts, following } = correctionsBy(
    mayFollow ? { removed, written, document, edited } : NO_CHANGE,
  )
  const mistypedCosts = mistypedCostsAfter(undefined, corrections)
  const costed = written.map((move) => following.find(({ id }) => id === move.id) ?? move)
  const kept = costed.map((move, at) => (at === 0 && mistypedCosts ? { ...move, mistypedCosts } : move))
  const others = following.filter((move) => !costed.includes(move) && mayFollowNow(move))
  const post = isShared ? postCostedMoves : postMoves
  post(writes, { ...change, written: kept, following: others })
  if (document) correctedIn(writes).set(document.id, document.items)
  correctSales(
    writes,
    soldCosts.filter((cost) => cost.invoiceId === document?.id || mayFollowNow(cost)),
  )
  const [gone] = removed
  return gone && mistypedCosts && withoutAbsent({ date: gone.date, createdAt: gone.createdAt, mistypedCosts })
}

/**
 * Mostly only other sales have followed one that is edited, deleted or restored: what goods cost stays as it is. Where more was
 * sold than there is, others may now find theirs there.
 */
function changesAverage({ removed = NO_ROWS, written = NO_ROWS, document }: MovedAmongOthers): boolean {
  // As after an edit of the note alone.
  if (document && removed.length === written.length && written.every(isAsStored)) return false
  const own = [...removed, ...written]
  const ownIds = new Set(own.map(({ id }) => id))
  const isBeforeOthers = (move: StockMove) => {
    const moves = followedMoves(move.productId)
    const inLine = orderAmong(moves)
    return moves.some((other) => other.reason !== 'sale' && !ownIds.has(other.id) && inLine(move, other) < 0)
  }
  return document?.type !== 'sale' || areShort(removed) || own.some(isBeforeOthers)
}

export function isAsStored(move: StockMove): boolean {
  const stored = storedRow('stockMoves', move.id)
  return stored !== undefined && unchangedFields(stored, move).length === Object.keys(move).length
}

/** Whether more of some goods has left than had come. */
export const areShort = (goods: readonly { readonly productId?: RecordId }[]): boolean =>
  goods.some(({ productId = '' }) => ((productNow(productId) ?? followedProduct(productId))?.stock ?? 0) < 0)

/** For moves that have no other document. */
export function deleteAmongOthers(writes: WriteBatch, removed: readonly StockMove[]): void {
  const correction = postAmongOthers(writes, { removed })
  const [first] = removed
  if (first && correction) trailDelete(writes, 'stockMoves', first, { correction })
}

/** For sales and production runs whose goods turn out to have cost something else by another way than a bill. */
export async function costTakenAnew(
  taken: readonly TakenCost[],
  alongside?: (writes: WriteBatch) => void,
): Promise<void> {
  await together((writes) => {
    alongside?.(writes)
    putCorrected(writes, correctionsBy(NO_CHANGE, taken))
  })
  await syncCostsSinceClosing(new Set(taken.map(({ productId }) => productId)))
}
