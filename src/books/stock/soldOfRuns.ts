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
import { exactQty, type Quantity, roundQty } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { movesByRun } from './followingRuns'
import { postAmongOthers } from './soldCosts'

const runsOfRest = groupedBy(
  ({ soldBefore, qty }: StockMove) => (soldBefore && !soldBefore.areOthers && qty > 0) || undefined,
)

/** For a sale or a return, as it stood before the batch, and as it leaves it. */
export function keepRunsOfRest(writes: WriteBatch, before?: InvoiceRecord, after?: InvoiceRecord): void {
  const books = getData()
  const isToOrder = [before, after].some((document) => document?.items.some(({ recipe }) => recipe))
  const runs = isToOrder ? (runsOfRest(books.stockMoves).get(true) ?? NO_ROWS) : NO_ROWS
  for (const { id, productId, date } of [...runs].sort(newestFirst)) {
    const product = storedRow('catalog', productId)
    if (!product?.trackStock || isInClosedPeriod(date)) continue
    const { soldOn } = soldToOrder(product, books)
    const soldSince = (document?: InvoiceRecord) => (document && document.date >= date ? soldOn(document) : 0)
    const more = soldSince(after) - soldSince(before)
    if (more !== 0) afterwards(writes, () => tellSold(id, more))
  }
}

async function tellSold(madeId: RecordId, more: Quantity): Promise<void> {
  const { stockMoves, ...books } = getData()
  const made = storedRow('stockMoves', madeId)
  const product = storedRow('catalog', made?.productId ?? '')
  if (!made?.soldBefore || !product) return
  const { qty: left, productionId = '', soldBefore } = made
  // Another run may tell of these.
  const untold = soldUntold(product, made.date, { ...books, stockMoves })
  const change = Math.min(Math.max(untold, Math.min(0, more)), Math.max(0, more))
  const inAll = left + soldBefore.qty
  const soldNow = soldBefore.qty + change / unitsNow(made, stockMoves)
  const qty = roundQty(Math.max(0, Math.min(soldNow, inAll)))
  if (qty === soldBefore.qty) return
  const times = roundQty(inAll - qty) / left
  const removed = (movesByRun(stockMoves).get(productionId) ?? NO_ROWS).filter(({ restOf }) => !restOf)
  const scaled = removed.map((move): StockMove => {
    const uncounted = move.uncounted?.map((goods) => ({ ...goods, qty: exactQty(goods.qty * times) }))
    const sold = move.id === madeId && { soldBefore: { qty } }
    return { ...move, qty: exactQty(move.qty * times), ...(uncounted && { uncounted }), ...sold }
  })
  // Where none are left, only what the run tells of stays. By its old id, it would pass for goods at no cost.
  const told = scaled.flatMap((move) =>
    move.id === madeId ? { ...move, id: newId(), evensOut: true as const } : NO_ROWS,
  )
  await together((writes) => postAmongOthers(writes, { removed, written: times > 0 ? scaled : told }))
}
