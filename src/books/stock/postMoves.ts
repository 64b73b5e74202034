/**
 * The one way by which stock changes: moves are removed and written, and all that follows from them
 * (stock, average cost, the costs of recipes, the earliest expiry) is brought in step.
 */
import { addTo, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { StockBatch } from '@/core/stock/batches'
import type { Product } from '@/core/stock/product'
import type { StockMove } from '@/core/stock/stockMove'
import { type Quantity, roundQty } from '@/core/values/units'
import { getData, storedRow } from '@/store/live/snapshot'
import { userDoc } from '@/store/paths'
import { incrementBy, putDoc, removeDoc, updateDoc } from '@/store/writes/primitives'
import { haveArrived } from './arrival'
import { syncExpiry } from './expiry'
import { refreshRecipeCosts } from './recipeCosts'
import { costsOf, refoldCost } from './refold'

type Usage = Pick<Product, 'usageCount' | 'lastUsedAt'>

export type StockChange = {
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
  const { removed = NO_ROWS, written = NO_ROWS, usage, goneBatches } = change
  const steps = stepsOf(removed, written)
  // A replay over half of the moves would give the other half away as drift.
  const recosted = new Set(haveArrived('stockMoves') ? change.recost : NO_ROWS)
  const { products, before, after } = replayOf(recosted, removed, written)
  const touched = new Set([...steps.keys(), ...(usage?.keys() ?? NO_ROWS)])

  // Started together: the moves and their stock are handed over without a pause in which the app could die.
  const writes = [
    ...removed.map(({ id }) => removeDoc('stockMoves', id)),
    ...written.map((move) => putDoc('stockMoves', move)),
    ...Array.from(touched, (id) => stepStock(id, recosted.has(id) ? 0 : steps.get(id), usage?.get(id))),
  ]
  const refolds = Promise.all(products.map((product) => refoldCost(product, before, after)))
  const [costs] = await Promise.all([refolds, ...writes])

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

async function stepStock(productId: RecordId, qty: Quantity = 0, usage?: Usage): Promise<void> {
  const step = roundQty(qty)
  if (!storedRow('catalog', productId) || (step === 0 && !usage)) return
  await updateDoc(userDoc('catalog', productId), {
    ...usage,
    ...(step !== 0 && { stock: incrementBy(step) }),
  })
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
