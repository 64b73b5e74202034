/**
 * A run is of the rest where some of its goods had been sold to order before it was typed. So it stays once such a sale is put right,
 * deleted or brought back, or some of it comes back.
 */
import { afterwards } from '@/books/frame/followUps'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { groupedBy, NO_ROWS } from '@/core/records/lists'
import { newestFirst, newId, type RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { unitsNow } from '@/core/stock/recounts'
import { soldToOrder, soldUntold } from '@/core/stock/soldBefore'
import type { StockMove } from '@/core/stock/stockMove'
import { exceeds } from '@/core/stock/valuation'
import { exactQty, type Quantity, roundQty } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { movesByRun } from './followingRuns'
import { putRun } from './production'
import { postAmongOthers } from './soldCosts'

const runsOfRest = groupedBy(
  ({ soldBefore, productId }: StockMove) => (soldBefore && !soldBefore.areOthers ? productId : undefined),
  newestFirst,
)

/** For a sale or a return, as it stood before the batch, and as it leaves it. */
export function keepRunsOfRest(writes: WriteBatch, before?: InvoiceRecord, after?: InvoiceRecord): void {
  const isToOrder = [before, after].some((document) => document?.items.some(({ recipe }) => recipe))
  if (!isToOrder) return
  const books = getData()
  for (const [productId, runs] of runsOfRest(books.stockMoves)) {
    const product = storedRow('catalog', productId)
    // Goods that were on a shelf, and are not followed any more, come back to none.
    if (!product || (!product.trackStock && runs.some(({ qty }) => qty > 0))) continue
    const { soldOn } = soldToOrder(product, books)
    const soldBefore = before ? soldOn(before) : 0
    const soldAfter = after ? soldOn(after) : 0
    if (soldBefore === 0 && soldAfter === 0) continue
    afterwards(writes, async () => {
      // What one run has told of is no other's.
      let told = 0
      for (const { id, date } of runs) {
        const isSince = (document?: InvoiceRecord) => document !== undefined && document.date >= date
        const more = (isSince(after) ? soldAfter : 0) - (isSince(before) ? soldBefore : 0) - told
        if (exceeds(Math.abs(more), 0) && !isInClosedPeriod(date)) told += await tellSold(id, more)
      }
    })
  }
}

/** Gives how many of these the run tells of from now on. */
async function tellSold(madeId: RecordId, more: Quantity): Promise<Quantity> {
  const { stockMoves, ...books } = getData()
  const made = storedRow('stockMoves', madeId)
  const product = storedRow('catalog', made?.productId ?? '')
  if (!made?.soldBefore || !product) return 0
  const { qty: left, productionId = '', soldBefore } = made
  const units = unitsNow(made, stockMoves)
  // Another run may tell of these.
  const untold = soldUntold(product, made.date, { ...books, stockMoves })
  const change = Math.min(Math.max(untold, Math.min(0, more)), Math.max(0, more))
  const inAll = left + soldBefore.qty
  const qty = roundQty(Math.max(0, Math.min(soldBefore.qty + change / units, inAll)))
  if (qty === soldBefore.qty) return 0
  if (left === 0) {
    const run = { id: productionId, productId: product.id, date: made.date, note: made.note }
    await putRun({ ...run, qty: inAll * units, soldBefore: { qty: qty * units } }, made)
  } else await scaleRun(made, roundQty(inAll - qty) / left, qty)
  return (qty - soldBefore.qty) * units
}

async function scaleRun(
  { id: madeId, productionId = '' }: StockMove,
  times: number,
  sold: Quantity,
): Promise<void> {
  const ofRun = movesByRun(getData().stockMoves).get(productionId) ?? NO_ROWS
  const removed = ofRun.filter(({ restOf }) => !restOf)
  const scaled = removed.map((move): StockMove => {
    const uncounted = move.uncounted?.map((goods) => ({ ...goods, qty: exactQty(goods.qty * times) }))
    const told = move.id === madeId && { soldBefore: { qty: sold } }
    return { ...move, qty: exactQty(move.qty * times), ...(uncounted && { uncounted }), ...told }
  })
  // Where none are left, only what the run tells of stays. By its old id, it would pass for goods at no cost.
  const toldAlone = scaled.flatMap((move) =>
    move.id === madeId ? { ...move, id: newId(), evensOut: true as const } : NO_ROWS,
  )
  await together((writes) => postAmongOthers(writes, { removed, written: times > 0 ? scaled : toldAlone }))
}
