/**
 * The one way by which stock changes: moves are removed and written, and all that follows from them
 * (stock, average cost, the costs of recipes, the earliest expiry) is brought in step.
 */

import { haveArrived } from '@/books/frame/arrival'
import type { Product } from '@/core/catalogue/product'
import { addTo, byId, groupBy, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { StockBatch } from '@/core/stock/batches'
import type { StockMove } from '@/core/stock/stockMove'
import { type Quantity, roundQty } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { BATCH_SIZE, batchDelete, batchMerge, batchOf, batchPut, commitBatch } from '@/store/writes/batch'
import { incrementBy } from '@/store/writes/primitives'
import { syncExpiry } from './expiry'
import { refreshRecipeCosts } from './recipeCosts'
import { costsOf, replayCost } from './refold'

type Usage = Pick<Product, 'usageCount' | 'lastUsedAt'>

/** Adds a write to a batch, or the few that belong together. */
export type BatchedWrite = (writes: WriteBatch) => void

export type StockChange = {
  /** Puts or deletes the document that these are the moves of. Nobody ever sees the one without the other. */
  readonly paper?: BatchedWrite
  /** Stored moves that go, and whose quantities are taken back. */
  readonly removed?: readonly StockMove[]
  readonly written?: readonly StockMove[]
  /** The products whose average cost is replayed. The others keep their cost. */
  readonly recost?: Iterable<RecordId>
  /** What a sale notes on its products; it travels in one write with their stock. */
  readonly usage?: ReadonlyMap<RecordId, Usage>
  /** Batches that the operation has just removed. */
  readonly goneBatches?: readonly StockBatch[]
}

/**
 * Call it from inside the operation's turn. The move of a product that has left the catalogue
 * is written or removed all the same, and changes nothing else.
 */
export async function postMoves(change: StockChange): Promise<void> {
  const { removed = NO_ROWS, written = NO_ROWS, goneBatches } = change
  const steps = stepsOf(removed, written)
  // A replay over half of the moves would give a wrong cost, and a wrong anchor for good.
  const recosted = new Set(haveArrived('stockMoves') ? change.recost : NO_ROWS)
  const { products, before, after } = replayOf(recosted, removed, written)

  const [, costs] = await Promise.all([
    Promise.all(batchesOf(change, steps).map(commitBatch)),
    Promise.all(products.map((product) => replayCost(product, before, after))),
  ])

  await refreshRecipeCosts(costsOf(costs))
  await syncExpiry(steps.keys(), goneBatches)
}

/** For documents that carry costs (purchases, production, site issues): every product they touch is recosted. */
export function postCostedMoves(change: Omit<StockChange, 'recost' | 'usage'>): Promise<void> {
  const { removed = NO_ROWS, written = NO_ROWS } = change
  return postMoves({ ...change, recost: [...written, ...removed].map(({ productId }) => productId) })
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

/**
 * A line that drops, or an app that dies, must not part a move from its stock. So what is too much
 * for one batch is cut between products.
 */
function batchesOf(change: StockChange, steps: ReadonlyMap<RecordId, Quantity>): WriteBatch[] {
  const groups = [change.paper ? [change.paper] : [], ...writesByProduct(change, steps)]
  const all = groups.flat()
  return (all.length <= BATCH_SIZE ? [all] : groups)
    .filter((group) => group.length > 0)
    .map((group) => batchOf(group, (writes, add) => add(writes)))
}

function writesByProduct(
  { removed = NO_ROWS, written = NO_ROWS, usage }: StockChange,
  steps: ReadonlyMap<RecordId, Quantity>,
): BatchedWrite[][] {
  const gone = groupBy(removed, ({ id, productId }) => (byId(written).has(id) ? undefined : productId))
  const come = groupBy(written, ({ productId }) => productId)
  return Array.from(new Set([...steps.keys(), ...(usage?.keys() ?? NO_ROWS)]), (productId) => [
    ...(gone.get(productId) ?? NO_ROWS).map(deletingMove),
    ...(come.get(productId) ?? NO_ROWS).map(puttingMove),
    ...steppingStock(productId, steps.get(productId), usage?.get(productId)),
  ])
}

function deletingMove({ id }: StockMove): BatchedWrite {
  return (writes) => batchDelete(writes, 'stockMoves', id)
}

function puttingMove(move: StockMove): BatchedWrite {
  return (writes) => batchPut(writes, 'stockMoves', move)
}

/** A merge, so that a product which another phone has deleted meanwhile does not cost this one its sale. */
function steppingStock(productId: RecordId, qty: Quantity = 0, usage?: Usage): BatchedWrite[] {
  const step = roundQty(qty)
  if (!storedRow('catalog', productId) || (step === 0 && !usage)) return []
  const fields = { ...usage, ...(step !== 0 && { stock: incrementBy(step) }) }
  return [(writes) => batchMerge(writes, 'catalog', productId, fields)]
}

/** What the refold needs, read at one moment and before the first write: later, another phone's sale could fall between. */
function replayOf(
  productIds: ReadonlySet<RecordId>,
  removed: readonly StockMove[],
  written: readonly StockMove[],
) {
  const products = Array.from(productIds, (id) => storedRow('catalog', id))
  const before = productIds.size > 0 ? movesWhere(({ productId }) => productIds.has(productId)) : NO_ROWS
  const replaced = new Set([...removed, ...written].map(({ id }) => id))
  return { products, before, after: [...before.filter(({ id }) => !replaced.has(id)), ...written] }
}
