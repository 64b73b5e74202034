/** Taking back a production run: its ingredients come back, and what they made goes. */
import { refuseUntilMovesArrive } from '@/books/frame/arrival'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { recipeCost } from '@/core/catalogue/recipeCost'
import { hasRecipe } from '@/core/catalogue/recipes'
import type { RecordId } from '@/core/records/record'
import { countsAnew, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { madeBy } from './followingRuns'
import { movesWhere } from './postMoves'
import { deleteAmongOthers } from './soldCosts'
import { keepRunsOfRest } from './soldOfRuns'
import { keepFirstCounts } from './unseenGoods'

/** What this run has made, if it was made to order until runs began to track it. */
export function trackedByRun(productionId: RecordId) {
  const product = storedRow('catalog', madeBy(productionId)?.productId ?? '')
  if (!product?.trackedByRun || !product.trackStock || !hasRecipe(product)) return undefined
  return {
    product,
    hasOtherMoves: movesOnShelf(product.id).some((move) => move.productionId !== productionId),
  }
}

/** Another run leaves some that cancel each other out when it is deleted, and another unit brings none. */
export const movesOnShelf = (productId: RecordId): readonly StockMove[] =>
  movesOfProduct(productId, getData().stockMoves).filter((move) => !move.evensOut && !countsAnew(move))

/** Gives the moves that it removed. What was tracked for this run alone is made to order again. */
export function deleteProduction(productionId: RecordId): Promise<readonly StockMove[]> {
  return inTurn(async () => {
    requireUid()
    const removed = movesWhere((move) => move.productionId === productionId)
    if (removed.length === 0) return removed
    await assertPeriodOpen(...removed.map(({ date }) => date))
    refuseUntilMovesArrive('invoices')
    const tracked = trackedByRun(productionId)
    await together((writes) => {
      deleteAmongOthers(writes, removed)
      keepFirstCounts(writes, { before: { stockMoves: removed }, moves: removed })
      keepRunsOfRest(writes, madeBy(productionId) ?? removed.find(({ soldBefore }) => soldBefore))
      if (!tracked || tracked.hasOtherMoves) return
      const { id, costAnchor } = tracked.product
      const { cost: costPrice } = recipeCost(tracked.product, getData().catalog)
      // What had been on a shelf before the run is in the books still.
      const before = { trackStock: false, costAnchor: costAnchor?.qty ? costAnchor : undefined }
      batchMerge(writes, 'catalog', id, { ...before, trackedByRun: undefined, costPrice })
    })
    return removed
  })
}
