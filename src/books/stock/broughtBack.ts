/**
 * Products that came back without a line: their phone wrote the stock and the cost that it knew, over what others had sold and bought
 * meanwhile.
 */
import { knowsDocuments } from '@/books/frame/arrival'
import { signatureNow } from '@/books/frame/signature'
import { together } from '@/books/frame/together'
import { groupedBy, NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { StockMove } from '@/core/stock/stockMove'
import { isoDay, isoTime } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { isServerFresh } from '@/store/live/freshness'
import { getData, storedRow } from '@/store/state/snapshot'
import { productNow } from '@/store/views/kept/products'
import { batchDelete, batchMerge, batchOnlyWith, batchPut } from '@/store/writes/batch'
import { addToStock } from '@/store/writes/fieldValues'
import { pendingWrites } from '@/store/writes/journal'
import { postMoves } from './postMoves'
import { isAveragedUnseen } from './unseenCosts'

const markId = (productId: RecordId): RecordId => `${productId}-brought-back`

const marks = groupedBy(({ id, productId }: StockMove) => id === markId(productId))

/** Leaves a move of no goods, by which whoever hears of all brings them in step. */
export function noteBroughtBack(writes: WriteBatch, productIds: readonly RecordId[]): void {
  if (knowsDocuments()) return
  const nothing = { qty: 0, reason: 'adjust', evensOut: true, date: isoDay(), createdAt: isoTime() } as const
  for (const productId of productIds) {
    const mark = { ...nothing, ...signatureNow(), id: markId(productId), productId }
    batchPut(writes, 'stockMoves', withoutAbsent(mark))
  }
}

/** In its turn. Several phones may notice at once: only the first finds the mark there. */
export async function settleBroughtBack(): Promise<void> {
  // Until its own writes are answered, this phone sees the moves of another, but not the stock that they leave.
  if (pendingWrites() > 0 || !isServerFresh(['stockMoves'])) return
  for (const { id, productId } of marks(getData().stockMoves).get(true) ?? NO_ROWS) {
    const product = storedRow('catalog', productId)
    await together((writes) => {
      batchOnlyWith(writes, 'stockMoves', id)
      batchDelete(writes, 'stockMoves', id)
      putStockNow(writes, productId)
      if (product && isAveragedUnseen(product)) postMoves(writes, { recost: [productId] })
    })
  }
}

/** The stored figure follows what its moves say. */
export function putStockNow(writes: WriteBatch, productId: RecordId): void {
  const stored = storedRow('catalog', productId)?.stock ?? 0
  const stock = productNow(productId)?.stock ?? stored
  if (stock !== stored) batchMerge(writes, 'catalog', productId, { stock: addToStock(stock - stored) })
}
