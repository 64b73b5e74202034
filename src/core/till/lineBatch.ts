import type { Product } from '@/core/catalogue/product'
import type { RecordId } from '@/core/records/record'
import { fefoPick, type LiveBatch, looseQty, type StockBatch } from '@/core/stock/batches'
import type { IsoDay } from '@/core/values/days'

/**
 * The batch that a line of the bill draws on: the one that the cashier chose while it holds anything, expired or not,
 * or else the first to expire of those still good.
 */
export function lineBatch(
  live: readonly LiveBatch[],
  chosenId: RecordId | undefined,
  today: IsoDay,
): LiveBatch | null {
  return live.find(({ batch }) => batch.id === chosenId) ?? fefoPick(live, today)
}

/** The goods that a sale takes, also those that are in no batch. Null where all there is has expired. */
export function goodsDrawn(
  product: Pick<Product, 'stock'> | undefined,
  live: readonly LiveBatch[],
  chosenId: RecordId | undefined,
  today: IsoDay,
): Pick<StockBatch, 'expiresAt'> | null {
  return lineBatch(live, chosenId, today)?.batch ?? (product && looseQty(product, live) > 0 ? {} : null)
}
