/** What a sales document does to the stock. Each save replaces its moves as a whole. */

import { haveArrived } from '@/books/frame/arrival'
import { costAt } from '@/books/stock/costAt'
import { followedProduct, lastMovedOn, takenBy } from '@/books/stock/deletedGoods'
import { postMoves, type StockChange, storedMovesOf } from '@/books/stock/postMoves'
import { keepAsFound } from '@/books/stock/settleCounts'
import { postAmongOthers } from '@/books/stock/soldCosts'
import { keepRunsOfRest } from '@/books/stock/soldOfRuns'
import { movesGoodsOf } from '@/books/stock/trackedGoods'
import { keepFirstCounts } from '@/books/stock/unseenGoods'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { newestFirst, type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { invoiceMoves, type PlannedMove } from '@/core/stock/invoiceMoves'
import { dayOnShelf, moveIdAt, type StockMove } from '@/core/stock/stockMove'
import { isoTime } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { storedRow } from '@/store/state/snapshot'
import { withIngredientBatches } from './ingredientBatches'
import { unitsBackOn } from './unitsBack'

/** `before` is the document as it was stored, where it is an edit. */
export function addInvoiceEffects(writes: WriteBatch, invoice: InvoiceRecord, before?: InvoiceRecord): void {
  const removed = storedMovesOf(invoice.id)
  const written = before
    ? newMovesOf(
        invoice,
        placesOf(removed.filter(({ productId }) => !isTakenAnew(productId, before, invoice))),
      )
    : newMovesOf(invoice)
  const usage = !before && invoice.type !== 'quote' ? usageAfter(invoice) : undefined
  const change = { removed, written, usage, document: invoice }
  // A new sale comes last, and changes no other cost.
  if (before || invoice.type === 'return') postAmongOthers(writes, change)
  else postMoves(writes, change)
  keepAsFound(writes)
  if (before || invoice.type === 'return') keepRunsOfRest(writes, before, invoice)
  if (before) {
    keepFirstCounts(writes, {
      before: { invoices: [before] },
      after: { invoices: [invoice] },
      moves: removed,
    })
  }
}

/**
 * Goods that were in a dish before, or are in another now, have their cost of now where that is another. What is sold as it
 * was keeps its place, and with it the unit of its time.
 */
function isTakenAnew(productId: RecordId, before: InvoiceRecord, after: InvoiceRecord): boolean {
  const isSoldAsItIs = ({ items }: InvoiceRecord) =>
    items.some((line) => line.productId === productId && !line.recipe)
  if (isSoldAsItIs(before) && isSoldAsItIs(after)) return false
  const had = takenBy(before.id, productId, before)
  const has = takenBy(after.id, productId, after)
  return had.length > 0 && has.length > 0 && !has.some((cost) => had.includes(cost))
}

/** When goods of each product left the shelf, at first. */
export const placesOf = (moves: readonly StockMove[]) =>
  new Map([...moves].sort(newestFirst).map((move) => [move.productId, move]))

/** `earlier` is that of an edit, or of a sale that comes back with other goods. */
export function newMovesOf(
  invoice: InvoiceRecord,
  earlier?: ReturnType<typeof placesOf>,
  isMoved = movesGoodsOf(invoice.id),
): StockMove[] {
  const now = isoTime()
  const { createdAt = now } = invoice
  return withIngredientBatches(invoice, invoiceMoves(invoice, isMoved)).map((move, at) => {
    const unitsBack = unitsBackOn(invoice, move)
    // An edit keeps their place, or the next purchase would work out another average cost. What it adds leaves the shelf now.
    const place = move.createdAt ? undefined : earlier?.get(move.productId)
    const movedOn = place ? dayOnShelf(place) : lastMovedOn(move)
    return withoutAbsent({
      id: moveIdAt(invoice.id, at),
      ...move,
      unitCost: tellsNoCost(invoice, move) ? undefined : move.unitCost,
      ...(unitsBack !== 1 && { unitsBack }),
      ...(movedOn !== move.date && { movedOn }),
      createdAt: place?.createdAt ?? move.createdAt ?? (earlier ? now : createdAt),
    })
  })
}

/**
 * Whether goods come back that tell nothing of what the others on the shelf cost: nobody knows it yet, or it was typed after
 * they had been sold, and their sale has yet to learn it.
 */
function tellsNoCost({ type, items }: InvoiceRecord, { productId, unitCost }: PlannedMove): boolean {
  const product = type === 'return' && !unitCost ? followedProduct(productId) : undefined
  // Before a merge, its own product's goods had another cost than the moves of both give.
  if (!product || product.mergedIds || !haveArrived('stockMoves')) return false
  if (product.costPrice === 0) return true
  const sold = items.flatMap(({ sourceId }) => (sourceId ? storedMovesOf(sourceId) : NO_ROWS))
  return sold.some((move) => {
    const { createdAt = '' } = move
    return move.productId === productId && costAt({ date: dayOnShelf(move), createdAt }, product) > 0
  })
}

/** A product counts once for each line that names it. */
function usageAfter({ items }: InvoiceRecord): StockChange['usage'] {
  const lastUsedAt = isoTime()
  return new Map(
    Array.from(
      groupBy(items, ({ productId }) => productId || undefined),
      ([id, lines]) => [
        id,
        { usageCount: (storedRow('catalog', id)?.usageCount ?? 0) + lines.length, lastUsedAt },
      ],
    ),
  )
}
