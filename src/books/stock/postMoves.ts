/**
 * The one way by which stock changes: moves are removed and written, and all that follows from them
 * (stock, average cost, the costs of recipes, the earliest expiry) is brought in step.
 */

import { haveArrived } from '@/books/frame/arrival'
import { afterwards } from '@/books/frame/followUps'
import type { Product } from '@/core/catalogue/product'
import { addTo, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { StockBatch } from '@/core/stock/batches'
import { movesByDocument, type StockMove, typedCosts } from '@/core/stock/stockMove'
import { exactQty, type Quantity } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchMerge, batchPut, beside } from '@/store/writes/batch'
import { addToStock } from '@/store/writes/fieldValues'
import { signed, tellCounts } from './acrossPhones'
import { keepPlaces, syncCostsSinceClosing } from './costsSinceClosing'
import { followedMoves, followedProduct, movesAfter, writeOffDeleted } from './deletedGoods'
import { syncExpiry } from './expiry'
import { followTypedCosts } from './firstGoods'
import { putHandCosts } from './handCosts'
import { withProductsNow } from './mergedGoods'
import { withReadyMade } from './readyMade'
import { refreshRecipeCosts } from './recipeCosts'
import { withRests } from './recounts'
import { costsOf, replayCost } from './refold'
import { withToldCosts } from './toldCosts'
import { syncUnclaimedCosts } from './unclaimedCosts'

type Usage = Pick<Product, 'usageCount' | 'lastUsedAt'>

export type StockChange = {
  /** Stored moves that go, and whose quantities are taken back. */
  readonly removed?: readonly StockMove[]
  readonly written?: readonly StockMove[]
  /** They only bring the shelf in step with goods that have come or gone before: no count has to hear of it. */
  readonly isLate?: boolean
  /** Stored moves that only get another cost. */
  readonly following?: readonly StockMove[]
  /** The products whose average cost is replayed. The others keep their cost. */
  readonly recost?: Iterable<RecordId>
  /** Whose goods these are, where it is a sale or a return: as it will be stored. */
  readonly document?: InvoiceRecord
  /** What a sale notes on its products; it travels in one write with their stock. */
  readonly usage?: ReadonlyMap<RecordId, Usage>
  /** A product that the same batch changes, as it stands from then on. */
  readonly edited?: Product
  /** Batches that the operation removes. */
  readonly goneBatches?: readonly StockBatch[]
}

/**
 * Adds the moves and their stock to the batch of the document that they belong to. What a product would hold that has left
 * the catalogue is written off.
 */
export function postMoves(writes: WriteBatch, change: StockChange): void {
  const { following = NO_ROWS, usage, document, edited, goneBatches, isLate } = change
  const { removed, written: moves } = withToldCosts(withRests(withReadyMade(change)))
  const written = moves.map((move) => signed(move, removed))
  const steps = stepsOf(removed, written)
  const putAgain = new Set(written.map(({ id }) => id))
  for (const { id } of removed) if (!putAgain.has(id)) batchDelete(writes, 'stockMoves', id)
  for (const move of written) batchPut(writes, 'stockMoves', move)
  keepPlaces(writes, removed)
  for (const { id, unitCost, invoiceId } of following)
    batchMerge(invoiceId ? beside(writes) : writes, 'stockMoves', id, { unitCost })
  for (const productId of new Set([...steps.keys(), ...(usage?.keys() ?? NO_ROWS)])) {
    stepStock(writes, productId, steps.get(productId), usage?.get(productId))
  }
  if (!isLate) tellCounts(writes, removed, written, document)

  // A replay over half of the moves would give a wrong cost, and a wrong anchor for good. `putLateSoldCosts` makes up for it.
  const recosted = new Set(haveArrived('stockMoves') ? change.recost : NO_ROWS)
  const changed = [...removed, ...written, ...following]
  const replays = replaysOf(recosted, removed, [...written, ...following], edited).map((replay) => ({
    ...replay,
    after: putHandCosts(writes, replay.product, replay.after, changed, document),
  }))
  const typed = [getData().stockMoves, written].map(typedCosts)
  for (const { product, before, after } of replays) {
    if (typed.some((byProduct) => byProduct.has(product.id))) followTypedCosts(writes, product, before, after)
  }
  followTypedSince(writes, { removed: removed.filter(({ productId }) => !recosted.has(productId)), written })
  const costs = replays.map(({ product, before, after }) => replayCost(writes, product, before, after))
  afterwards(writes, async () => {
    await refreshRecipeCosts(costsOf(costs))
    await syncExpiry(steps.keys(), goneBatches)
    if (recosted.size > 0) await syncUnclaimedCosts(recosted)
    await syncCostsSinceClosing(recosted)
  })
  afterwards(writes, () => writeOffDeleted([...changed.map(({ productId }) => productId), ...recosted]))
}

/** For documents that carry costs (purchases, production, site issues): every product they touch is recosted. */
export function postCostedMoves(writes: WriteBatch, change: Omit<StockChange, 'recost'>): void {
  const { removed = NO_ROWS, written = NO_ROWS, following = NO_ROWS } = change
  const recost = [...written, ...removed, ...following].map(({ productId }) => productId)
  postMoves(writes, { ...change, recost })
}

/** Those of a document, under the products that have its goods now. */
export function storedMovesOf(documentId: RecordId): readonly StockMove[] {
  return withProductsNow({ items: movesByDocument(getData().stockMoves).get(documentId) ?? NO_ROWS }).items
}

/** The stored moves that meet a condition. */
export function movesWhere(isWanted: (move: StockMove) => unknown): StockMove[] {
  return (getData().stockMoves ?? NO_ROWS).filter(isWanted)
}

function stepsOf(removed: readonly StockMove[], written: readonly StockMove[]): Map<RecordId, Quantity> {
  const steps = new Map<RecordId, Quantity>()
  for (const { productId, qty } of removed) addTo(steps, productId, -qty)
  for (const { productId, qty } of written) addTo(steps, productId, qty)
  return steps
}

/** A merge, so that a product which another phone has deleted meanwhile does not cost this one its sale. */
function stepStock(writes: WriteBatch, productId: RecordId, qty: Quantity = 0, usage?: Usage): void {
  const step = exactQty(qty)
  if (!storedRow('catalog', productId) || (step === 0 && !usage)) return
  batchMerge(writes, 'catalog', productId, { ...usage, ...(step !== 0 && { stock: addToStock(step) }) })
}

/**
 * A cost that was typed after a sale which is edited, deleted or restored now: it was typed for more goods, or for fewer.
 * What is only written comes after it.
 */
function followTypedSince(
  writes: WriteBatch,
  { removed, written }: Required<Pick<StockChange, 'removed' | 'written'>>,
): void {
  const typed = typedCosts(getData().stockMoves)
  const isTyped = (id: RecordId) => typed.has(id) && haveArrived('stockMoves')
  const productIds = new Set(removed.map(({ productId }) => productId).filter(isTyped))
  for (const { product, before, after } of replaysOf(productIds, removed, written))
    followTypedCosts(writes, product, before, after)
}

/** What the refold needs, read at one moment and before the first write: later, another phone's sale could fall between. */
function replaysOf(
  productIds: ReadonlySet<RecordId>,
  removed: readonly StockMove[],
  written: readonly StockMove[],
  edited?: Product,
) {
  return [...productIds].flatMap((id) => {
    const product = id === edited?.id ? edited : followedProduct(id)
    if (!product) return NO_ROWS
    const before = followedMoves(id)
    const come = written.filter(({ productId }) => productId === id)
    return { product, before, after: movesAfter(before, [...removed, ...written], come) }
  })
}
