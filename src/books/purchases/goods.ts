/**
 * What a purchase puts on the shelf: its moves and its batches.
 * Every save replaces them, and a deletion takes them away.
 */

import { wholeList } from '@/books/frame/arrival'
import type { PlannedIssue } from '@/books/projects/siteIssues'
import {
  movesWhere,
  postCostedMoves,
  postMoves,
  type StockChange,
  storedMovesOf,
} from '@/books/stock/postMoves'
import { movesGoodsOf, trackedProduct } from '@/books/stock/trackedGoods'
import type { SiteIssue } from '@/core/projects/site/siteMaterials'
import type { Purchase, PurchaseItem } from '@/core/purchases/purchase'
import { byId, NO_ROWS } from '@/core/records/lists'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { cleanBatchCode, type StockBatch } from '@/core/stock/batches'
import { mergedSince } from '@/core/stock/merge/shelvesApart'
import { billedMove } from '@/core/stock/purchaseMoves'
import { unitsNow, unitsTrulyOn } from '@/core/stock/recounts'
import type { StockMove } from '@/core/stock/stockMove'
import { addDays, type IsoDay, type IsoTime, isoDay, isoTime } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { deliveredToSite, replaceIssues } from './delivery'

type Goods = Pick<Purchase, 'id' | 'date' | 'items' | 'createdAt'>

/** The lines as they are stored. Tracked goods with a code or an expiry day get a batch; no other line keeps any of that. */
export function withTheirBatches(purchaseId: RecordId, items: readonly PurchaseItem[]): PurchaseItem[] {
  const left = new Set(batchesLeft(purchaseId, items))
  return items.map((item) => {
    const { batchId: givenId, batchCode: code, expiresAt: day, ...line } = item
    const batchCode = cleanBatchCode(code)
    const expiresAt = cleanText(day)
    const isCounted = trackedProduct(line.productId) || movesGoodsOf(purchaseId)(line.productId)
    const needsBatch = isCounted && line.qty > 0 && (batchCode || expiresAt)
    if (!needsBatch) return withoutAbsent(line)

    // A line whose product was changed starts anew: sales of the old product may have drawn on its batch.
    const old = givenId ? storedRow('batches', givenId) : undefined
    const isItsOwn = old?.purchaseId === purchaseId && old.productId === line.productId
    // One that was deleted and is typed anew brings the same goods: some may have been sold by now, or thrown away.
    const isOfThese = (batch: StockBatch) =>
      batch.productId === line.productId && batch.code === batchCode && batch.expiresAt === expiresAt
    const batch = isItsOwn ? old : [...left].find(isOfThese)
    if (batch) left.delete(batch)
    return withoutAbsent({ ...line, batchId: batch?.id ?? newId(), batchCode, expiresAt })
  })
}

/** The batches of bills that no line names any more, once this one has these. */
function batchesLeft(purchaseId: RecordId, items: readonly PurchaseItem[]): readonly StockBatch[] {
  const purchases = wholeList('purchases')
  if (!purchases) return NO_ROWS
  const linesOf = (billId: RecordId) => (billId === purchaseId ? items : byId(purchases).get(billId)?.items)
  return (getData().batches ?? NO_ROWS).filter(
    ({ id, purchaseId: billId }) => billId && !linesOf(billId)?.some(({ batchId }) => batchId === id),
  )
}

/** The goods as a save or a deletion would leave them, in place of whatever the purchase had brought in before. */
export type PlannedGoods = {
  readonly removed: readonly StockMove[]
  readonly written: readonly StockMove[]
  readonly batches: readonly StockBatch[]
  readonly goneBatches: readonly StockBatch[]
  /** What it had sent on to a site. */
  readonly goneIssues: readonly SiteIssue[]
}

/** With what follows the cost of these goods. */
type CorrectedGoods = PlannedGoods &
  Pick<StockChange, 'following'> & {
    /** They are as they were. Replayed, a merged product of which nothing is left could get another cost. */
    readonly keepsCosts?: boolean
  }

export function plannedGoods(goods: Goods): PlannedGoods {
  const batches = batchesOf(goods)
  const delivered = deliveredToSite(goods.id)
  return {
    removed: [...storedMovesOf(goods.id), ...delivered.moves],
    written: movesOf(goods),
    batches,
    goneBatches: staleBatches(goods.id, batches),
    goneIssues: delivered.issues,
  }
}

/** `issue` is what goes on to a site, with its own moves. */
export function putGoods(writes: WriteBatch, goods: CorrectedGoods, issue?: PlannedIssue): void {
  const { removed, batches, goneBatches, goneIssues, following, keepsCosts } = goods
  const written = [...goods.written, ...(issue?.moves ?? NO_ROWS)]
  for (const batch of batches) batchPut(writes, 'batches', batch)
  for (const { id } of goneBatches) batchDelete(writes, 'batches', id)
  replaceIssues(writes, goneIssues, issue)
  const post = keepsCosts ? postMoves : postCostedMoves
  post(writes, { removed, written, following, goneBatches })
}

/**
 * They keep the purchase's place in its day. Put behind the sales of that day, an edit that changes nothing would give
 * the stock another average cost.
 */
function movesOf({ id: purchaseId, date, items, createdAt = isoTime() }: Goods): StockMove[] {
  const isMoved = movesGoodsOf(purchaseId)
  return items.flatMap((item, at) => {
    const { productId, qty, foundAt } = item
    if (!productId || qty === 0 || !isMoved(productId)) return []
    const move = billedMove({ id: purchaseId, date, createdAt }, item, at)
    const stored = storedRow('stockMoves', move.id)
    // That of an older bill knows no pack, and whoever corrects a note on it changes no goods.
    const isUnpacked = stored && !stored.pack && stored.qty === qty && stored.createdAt === move.createdAt
    return withoutAbsent({
      ...move,
      pack: isUnpacked ? undefined : move.pack,
      foundAt,
      movedOn: foundAt && dayFound({ productId, foundAt, date }, stored),
    })
  })
}

/**
 * Goods that came before the day of their bill share the average cost from then on, or since the books were closed. Closed sales that
 * have followed the bill as it was `stored` leave it in its place.
 */
function dayFound(
  found: Pick<StockMove, 'productId' | 'date'> & { readonly foundAt: IsoTime },
  stored?: StockMove,
): IsoDay | undefined {
  const { settings, stockMoves } = getData()
  const { booksClosedThrough = '' } = settings ?? {}
  const { foundAt, date: billedOn } = found
  const day = isoDay(Date.parse(foundAt))
  if (day <= booksClosedThrough && stored?.foundAt === foundAt) return stored.movedOn
  const since = day <= booksClosedThrough ? addDays(booksClosedThrough, 1) : day
  return since < billedOn ? since : mergedSince(found, stockMoves)
}

function batchesOf(goods: Goods): StockBatch[] {
  const { id: purchaseId, date, items } = goods
  return items.flatMap((item) => {
    const { batchId, productId, mergedFrom, batchCode, expiresAt, landedUnitCost } = item
    if (!batchId || !productId) return []
    return withoutAbsent({
      createdAt: isoTime(),
      ...storedRow('batches', batchId),
      id: batchId,
      productId,
      mergedFrom,
      code: batchCode,
      expiresAt,
      purchaseId,
      unitCost: landedUnitCost / unitsTrulyOn(goods, item, getData().stockMoves),
      receivedOn: date,
    })
  })
}

/** Its goods may have been counted in another unit since it was deleted. */
export function atCostNow(
  batches: readonly StockBatch[],
  { items }: Purchase,
  moves: readonly StockMove[],
): readonly StockBatch[] {
  return batches.map((batch) => {
    const item = items.find(({ batchId }) => batchId === batch.id)
    const move = moves.find(({ batchId }) => batchId === batch.id)
    const units = move ? unitsNow(move, getData().stockMoves) : 1
    return item && units !== 1 ? { ...batch, unitCost: item.landedUnitCost / units } : batch
  })
}

/** The purchase's batches that no line has any more. One that a sale or a write-off has drawn on stays. */
function staleBatches(purchaseId: RecordId, current: readonly StockBatch[]): StockBatch[] {
  const currentIds = new Set(current.map(({ id }) => id))
  const dropped = (getData().batches ?? NO_ROWS).filter(
    (batch) => batch.purchaseId === purchaseId && !currentIds.has(batch.id),
  )
  if (dropped.length === 0) return dropped
  const draws = movesWhere((move) => move.batchId && move.purchaseId !== purchaseId && !move.restOf)
  const drawnOn = new Set(draws.map(({ batchId }) => batchId))
  return dropped.filter(({ id }) => !drawnOn.has(id))
}
