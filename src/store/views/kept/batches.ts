/** The batches that hold stock. After five years most hold none, so a sale works out only those of its own products. */
import type { Books } from '@/core/books'
import { byId, NO_ROWS, perList, recordsWith } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import {
  type BatchesLeft,
  batchesByProduct,
  fefoOrder,
  heldBatches,
  type LiveBatch,
} from '@/core/stock/batches'
import { getData } from '@/store/state/snapshot'
import { keptRows } from './keptRows'
import { productsNow } from './products'

type HeldBooks = Pick<Books, 'catalog' | 'batches' | 'stockMoves'>

const held = keptRows<HeldBooks, RecordId, LiveBatch>({
  rule: heldBatches,
  touched: {
    catalog: ({ id }) => [id],
    batches: ({ productId }) => [productId],
    stockMoves: ({ productId, batchId }, { batches }) => [
      productId,
      batchId && byId(batches).get(batchId)?.productId,
    ],
  },
  only: ({ catalog, batches, stockMoves }, ids) => ({
    catalog: recordsWith(ids, catalog),
    batches: ids.flatMap((id) => batchesByProduct(batches).get(id) ?? NO_ROWS),
    stockMoves,
  }),
  keyOf: ({ batch }) => batch.productId,
  order: (a, b) => fefoOrder(a.batch, b.batch),
})

/** The soonest to expire first. */
export function batchesNow(
  books: Parameters<typeof productsNow>[0] & Pick<Books, 'batches'> = getData(),
): readonly LiveBatch[] {
  const { batches, stockMoves } = books
  return held({ batches, stockMoves, catalog: productsNow(books) })
}

const leftOf = perList(
  (live: readonly LiveBatch[]): BatchesLeft => new Map(live.map(({ batch, left }) => [batch.id, left])),
)

/** By the batch's id. One that is used up has none. */
export function batchesLeftNow(books?: Parameters<typeof batchesNow>[0]): BatchesLeft {
  return leftOf(batchesNow(books))
}
