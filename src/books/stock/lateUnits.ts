/**
 * Goods that were sold by the carton on a phone which had not heard that cans are counted by now. When they arrive, two cartons take
 * two cans off the shelf, until a phone notices.
 */
import { knowsDocuments } from '@/books/frame/arrival'
import { together } from '@/books/frame/together'
import { NO_ROWS } from '@/core/records/lists'
import { isCount } from '@/core/stock/lateMoves'
import { countNow, lateGoods, type RecountedTwice, recountedTwice, unitsNow } from '@/core/stock/recounts'
import { movesOfProduct, SETTLED, type StockMove } from '@/core/stock/stockMove'
import { exactQty } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge, batchOnlyWith } from '@/store/writes/batch'
import { postMoves } from './postMoves'

/**
 * Several phones may notice at once, so each puts a new move in the place of the one that it saw, and only the first finds that one
 * there. Call it once moves, products and batches have arrived.
 */
export async function settleUnits(): Promise<void> {
  for (const twice of recountedTwice(getData().stockMoves))
    await together((writes) => countOnce(writes, twice))
  for (const { move, missed, isMadeUpFor } of lateGoods(getData().stockMoves)) {
    const unitUntil = missed.recount.at
    await together((writes) => {
      if (isMadeUpFor) batchMerge(writes, 'stockMoves', move.id, { unitUntil })
      else settle(writes, move, { ...move, id: `${move.id}${SETTLED}`, unitUntil })
    })
  }
}

/**
 * The first stands, since all that was written after either knows of a unit no older. What one of the old holds is told by the phone
 * whose product stands.
 */
function countOnce(writes: WriteBatch, { first, later }: RecountedTwice): void {
  const { productId, qty, recount } = first
  const isOfLater = storedRow('catalog', productId)?.unitSince === later.recount.at
  const { units } = isOfLater ? later.recount : recount
  const stands = {
    ...first,
    qty: exactQty((qty * (units - 1)) / (recount.units - 1)),
    recount: { ...recount, units },
  }
  const rests = movesOfProduct(productId, getData().stockMoves).filter(({ restOf }) => restOf === later.id)
  batchOnlyWith(writes, 'stockMoves', later.id)
  postMoves(writes, {
    removed: [first, later, ...rests],
    written: [stands, ...rests.map((rest) => ({ ...rest, restOf: first.id }))],
    isLate: true,
    recost: knowsDocuments() ? [productId] : NO_ROWS,
  })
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
