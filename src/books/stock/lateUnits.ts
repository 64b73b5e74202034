/**
 * Goods that were sold by the carton on a phone which had not heard that cans are counted by now. When they arrive, two cartons take
 * two cans off the shelf, until a phone notices.
 */
import { knowsDocuments } from '@/books/frame/arrival'
import { together } from '@/books/frame/together'
import { NO_ROWS } from '@/core/records/lists'
import { isCount } from '@/core/stock/lateMoves'
import { countNow, lateGoods, unitsNow } from '@/core/stock/recounts'
import { SETTLED, type StockMove } from '@/core/stock/stockMove'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge, batchOnlyWith } from '@/store/writes/batch'
import { postMoves } from './postMoves'

/**
 * Several phones may notice at once, so each puts a new move in the place of the one that it saw, and only the first finds that one
 * there. Call it once moves, products and batches have arrived.
 */
export async function settleUnits(): Promise<void> {
  for (const { move, missed, isMadeUpFor } of lateGoods(getData().stockMoves)) {
    const unitUntil = missed.recount.at
    await together((writes) => {
      if (isMadeUpFor) batchMerge(writes, 'stockMoves', move.id, { unitUntil })
      else settle(writes, move, { ...move, id: `${move.id}${SETTLED}`, unitUntil })
    })
  }
}

function settle(writes: WriteBatch, move: StockMove, settled: StockMove): void {
  const { id, productId, purchaseId, batchId = '' } = move
  batchOnlyWith(writes, 'stockMoves', id)
  const { unitCost } = { ...storedRow('batches', batchId) }
  if (purchaseId && unitCost)
    batchMerge(writes, 'batches', batchId, { unitCost: unitCost / unitsNow(settled, getData().stockMoves) })
  // A phone may have changed the document again before it heard that its goods were settled.
  const earlier = storedRow('stockMoves', settled.id)
  postMoves(writes, {
    removed: earlier ? [move, earlier] : [move],
    written: [isCount(settled) ? countNow(settled, getData().stockMoves) : settled],
    isLate: true,
    recost: knowsDocuments() ? [productId] : NO_ROWS,
  })
}
