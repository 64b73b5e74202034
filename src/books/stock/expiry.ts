/** Keeps a product's own expiry day equal to the earliest among its batches that still hold stock. */
import type { RecordId } from '@/core/records/record'
import { batchesByProduct, type StockBatch } from '@/core/stock/batches'
import { type ExpiryPatch, expiryPatches } from '@/core/stock/expiry'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchesLeftNow } from '@/store/views/kept/batches'
import { productsNow } from '@/store/views/kept/products'
import { userDoc } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'

/**
 * Call it once moves, stock and batches have been written: it reads them all from the store.
 * Only the batches that were just removed have to be handed over, as `gone`.
 */
export async function syncExpiry(
  productIds: Iterable<RecordId>,
  gone: readonly StockBatch[] = [],
): Promise<void> {
  const batched = batchesByProduct(getData().batches)
  const patches = [
    ...daysLeftBehind(gone.filter(({ productId }) => !batched.has(productId))),
    ...daysToFollow(productIds),
  ]
  for (const { productId, expiresAt } of patches) {
    // Another phone may have deleted the product by then, or merged it: that refuses nobody's day.
    await mergeDoc(userDoc('catalog', productId), { expiresAt })
  }
}

/** For products whose day is not that of their batches. */
export function daysToFollow(productIds: Iterable<RecordId>): readonly ExpiryPatch[] {
  const { batches } = getData()
  const followers = [...productIds].filter((id) => batchesByProduct(batches).has(id))
  return followers.length > 0 ? expiryPatches(followers, productsNow(), batches, batchesLeftNow()) : []
}

/** A product without batches keeps a day that was typed by hand, but not one that its last batch gave it. */
function daysLeftBehind(lastBatches: readonly StockBatch[]): ExpiryPatch[] {
  return lastBatches
    .filter(
      ({ productId, expiresAt }) => expiresAt && storedRow('catalog', productId)?.expiresAt === expiresAt,
    )
    .map(({ productId }) => ({ productId, expiresAt: undefined }))
}
