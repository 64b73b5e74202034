/** What a typed line gains at the save: its unit, its cost, its recipe, its warranty, and the batches that it draws on. */

import { batchesWithout } from '@/books/stock/batches'
import { followedProduct } from '@/books/stock/deletedGoods'
import { asTheyCame } from '@/books/stock/mergedGoods'
import { storedMovesOf } from '@/books/stock/postMoves'
import { movesGoodsOf } from '@/books/stock/trackedGoods'
import { isSamePack, packOfLine } from '@/core/catalogue/packs'
import { isOfUnitNow } from '@/core/catalogue/pieceOrPack'
import type { Product } from '@/core/catalogue/product'
import { isMadeToOrder } from '@/core/catalogue/recipes'
import { NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { DocumentType, InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { linesWithUnits } from '@/core/sales/lineUnits'
import { returnsOfSale } from '@/core/sales/returns'
import { linesWithRecipes } from '@/core/sales/soldRecipes'
import { linesWithWarranty } from '@/core/sales/warranty'
import {
  type BatchMove,
  type BatchTake,
  batchesByProduct,
  type LiveBatch,
  movedByBatch,
  returnTakes,
  takenFromBatches,
  takesIn,
} from '@/core/stock/batches'
import { invoiceMoves, isIngredient } from '@/core/stock/invoiceMoves'
import { typedAgain } from '@/core/stock/merge/mergedLine'
import { isOfOlderUnit, linesWithTimes, unitsNowOn, unitsTrulyOn } from '@/core/stock/recounts'
import { blendedCost } from '@/core/stock/valuation'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import { getData, storedRow } from '@/store/state/snapshot'
import { serverTime } from '@/store/sync/serverClock'
import { productNow } from '@/store/views/kept/products'
import type { InvoiceInput } from './invoiceRecord'
import { unitsBackOn } from './unitsBack'

type TypedDocument = Pick<InvoiceInput, 'type' | 'date' | 'items' | 'asWritten'> & { readonly id: RecordId }

const invoiceOf = (id: RecordId) => storedRow('invoices', id)

const productOf = (id: RecordId | undefined) => (id ? storedRow('catalog', id) : undefined)

/**
 * `existing` is the stored version of a document that is being edited, and `earlier` are those that the same batch
 * writes before a new one.
 */
export function expandedLines(
  { id, type, date, items, asWritten }: TypedDocument,
  existing?: InvoiceRecord,
  earlier: readonly InvoiceRecord[] = NO_ROWS,
): InvoiceLine[] {
  const sources = { existing, invoiceOf }
  // Costing a dish indexes the catalogue, which every sale renews. A sale without a dish is spared that.
  const catalog = items.some(isDish) ? getData().catalog : NO_ROWS

  const paper = existing ?? { id, createdAt: serverTime() }
  const measured = linesWithUnits(items, {
    ...sources,
    // An older line that names no unit rather goes on so than take the name of another.
    unitOf: ({ addedAt: _, ...line }) =>
      unitsNowOn(paper, line, getData().stockMoves) === 1 ? productOf(line.productId)?.unit : undefined,
  })
  const atCost = type === 'sale' && !asWritten ? linesAtCostNow(measured, existing, earlier) : measured
  const costed = linesWithRecipes(atCost, { ...sources, catalog })
  const timed = type === 'return' ? linesAsSold(id, costed) : linesInTheirUnits(costed, existing)
  const joined = existing && type === 'sale' && !asWritten ? linesAtCostOfTheirKind(timed, existing) : timed
  const monthsOf = (productId: RecordId) => productOf(productId)?.warrantyMonths
  const warranted = linesWithWarranty(joined, { type, date, monthsOf, existing })
  return withBatches(id, type, warranted, date, earlier).map(asTheyCame)
}

/** Where no move tells in which unit goods were sold that come back, their line does. */
function linesAsSold(id: RecordId, lines: readonly InvoiceLine[]): readonly InvoiceLine[] {
  const isMoved = movesGoodsOf(id)
  return lines.map(({ addedAt: _, ...line }) => {
    const { productId, recipe, sourceId = '', sourceLine = 0 } = line
    const sale = invoiceOf(sourceId)
    const sold = sale?.items[sourceLine]
    const isOlder =
      sale && sold && !recipe && !isMoved(productId) && isOfOlderUnit(sale, sold, getData().stockMoves)
    return isOlder ? { ...line, addedAt: sold.addedAt ?? sale.createdAt } : line
  })
}

/** What is added to a sale or a quote from before its goods were counted in another unit is in that of today. */
export function linesInTheirUnits(
  lines: readonly InvoiceLine[],
  document: InvoiceRecord | undefined,
): readonly InvoiceLine[] {
  // Nothing has been added to a new document.
  if (!document) return lines.map(({ addedAt: _, ...line }) => calledAsToday(line))
  const now = serverTime()
  const moves = getData().stockMoves
  // Kilos may have been typed while sacks were counted, and are typed anew as kilos.
  const isOfToday = (line: InvoiceLine, stood: InvoiceLine) =>
    line.addedAt !== stood.addedAt &&
    isOfUnitNow(line.unitPrice, unitsTrulyOn(document, stood, moves), productOf(line.productId))
  const sources = {
    costOf: ({ costAtSale = 0 }: InvoiceLine) => costAtSale,
    // The price of a carton is none of a can. Of gifts it tells nothing.
    isAsTyped: (line: InvoiceLine, stood: InvoiceLine) =>
      line.unitPrice !== 0 &&
      line.unitPrice === stood.unitPrice &&
      isSamePack(packOfLine(line), packOfLine(stood)) &&
      !isOfToday(line, stood),
    moves,
    now,
  }
  return linesWithTimes(typedAgain(lines, document.items), document, sources).map((line) => {
    if (line.addedAt === now) return withoutAbsent({ ...line, unit: productOf(line.productId)?.unit })
    return unitsNowOn(document, line, moves) === 1 ? calledAsToday(line) : line
  })
}

/** The same unit may only have got its right name since. */
function calledAsToday(line: InvoiceLine): InvoiceLine {
  const unit = productOf(line.productId)?.unit
  return unit ? { ...line, unit } : line
}

/**
 * Goods leave the shelf at what they cost there when they are sold: since they were put on the bill, others may have come
 * in, or a mistyped bill been corrected. An edit leaves the cost of what was sold before.
 */
function linesAtCostNow(
  lines: readonly InvoiceLine[],
  existing: InvoiceRecord | undefined,
  earlier: readonly InvoiceRecord[],
): InvoiceLine[] {
  const sold = new Set(existing?.items.map(({ productId }) => productId))
  return lines.map((line) => {
    const { productId = '' } = line
    const product = sold.has(productId) ? undefined : followedProduct(productId)
    return product?.trackStock ? { ...line, costAtSale: costBehind(earlier, product) } : line
  })
}

/** More of what an older sale has taken leaves the shelf in the place of that, and so at its cost. */
function linesAtCostOfTheirKind(
  lines: readonly InvoiceLine[],
  { id, items }: Pick<InvoiceRecord, 'id' | 'items'>,
): readonly InvoiceLine[] {
  const isMoved = movesGoodsOf(id)
  return lines.map((line) => {
    const { productId = '', mergedFrom, addedAt, recipe, costAtSale } = line
    if (recipe || !isMoved(productId)) return line
    const costs = items
      .filter((stood) => stood.productId === productId && !stood.recipe)
      .filter((stood) => stood.mergedFrom === mergedFrom && stood.addedAt === addedAt)
      .map((stood) => stood.costAtSale)
    const [cost] = costs
    return !cost || costs.includes(costAtSale) ? line : { ...line, costAtSale: cost }
  })
}

/** Goods that come back in the same moment are on the shelf by then, and change its average. */
function costBehind(earlier: readonly InvoiceRecord[], { id, stock, costPrice }: Product): MoneyAmount {
  let [held, cost] = [productNow(id)?.stock ?? stock, costPrice]
  for (const invoice of earlier) {
    for (const move of invoiceMoves(invoice, (productId) => productId === id)) {
      const units = unitsBackOn(invoice, move)
      const qty = move.qty * units
      cost = blendedCost(held, cost, qty, (move.unitCost ?? 0) / units)
      held += qty
    }
  }
  return cost
}

function isDish({ productId }: InvoiceLine): boolean {
  const product = productOf(productId)
  return product !== undefined && isMadeToOrder(product)
}

/** A sale draws on the batches that expire first; a return goes back to those that its sale drew on. */
function withBatches(
  invoiceId: RecordId,
  type: DocumentType,
  lines: readonly InvoiceLine[],
  day: IsoDay,
  earlier: readonly InvoiceRecord[] = NO_ROWS,
): InvoiceLine[] {
  const batched = batchesByProduct(getData().batches)
  const isMoved = movesGoodsOf(invoiceId)
  const shelves = new Map<RecordId, readonly LiveBatch[]>()
  const undated = new Map<RecordId, number>()

  function takesOfSale(line: InvoiceLine): readonly BatchTake[] {
    const { productId = '', qty, batches } = line
    if (!isMoved(productId) || !(qty > 0)) return NO_ROWS
    const shelf = shelves.get(productId) ?? shelfBehind(earlier, batchesWithout(invoiceId, productId))
    const sale = invoiceOf(invoiceId)
    const units = sale ? unitsTrulyOn(sale, line, getData().stockMoves) : 1
    const undatedBefore = undated.get(productId) ?? undatedOn(invoiceId, productId)
    const before = timesAsMany([...(batches ?? NO_ROWS), { qty: undatedBefore }], units)
    const takes = takesIn(takenFromBatches(qty * units, shelf, day, before))
    shelves.set(productId, shelfAfter(takes, shelf))
    const own = timesAsMany(takes, 1 / units)
    undated.set(productId, Math.max(0, undatedBefore - qty + sumOf(own, (take) => take.qty)))
    return own
  }

  function takesOfReturn({ qty, batches, restock, ...line }: InvoiceLine): readonly BatchTake[] {
    return restock === false ? NO_ROWS : returnTakes(batches ?? stillOut(invoiceId, line), qty).takes
  }

  const takesOf = type === 'return' ? takesOfReturn : takesOfSale
  return lines.map((line) => {
    const { batches: _chosen, ...plain } = line
    const hasBatches = type !== 'quote' && !line.recipe && batched.has(line.productId ?? '')
    const batches = hasBatches ? takesOf(line) : NO_ROWS
    return batches.length > 0 ? { ...plain, batches } : plain
  })
}

/** What the stored version of a document took of a product that was in no batch. */
function undatedOn(invoiceId: RecordId, productId: RecordId): number {
  const own = storedMovesOf(invoiceId).filter(
    (move) => move.productId === productId && !move.batchId && !isIngredient(move),
  )
  return -sumOf(own, ({ qty }) => qty)
}

/** What the sale of a returned line drew on, less what other returns have given back. */
function stillOut(
  returnId: RecordId,
  { sourceId = '', sourceLine = -1 }: Pick<InvoiceLine, 'sourceId' | 'sourceLine'>,
): readonly BatchTake[] {
  const others = returnsOfSale(getData().invoices, sourceId).filter(({ id }) => id !== returnId)
  const back = others
    .flatMap(({ items }) => items)
    .filter((line) => line.sourceId === sourceId && line.sourceLine === sourceLine)
  const backIn = movedByBatch(back.flatMap(({ batches = NO_ROWS }) => batches))
  const sold = invoiceOf(sourceId)?.items[sourceLine]?.batches ?? NO_ROWS
  return sold.map(({ batchId, qty }) => ({ batchId, qty: roundQty(qty - (backIn.get(batchId) ?? 0)) }))
}

const timesAsMany = <Take extends BatchMove>(takes: readonly Take[], times: number) =>
  times === 1 ? takes : takes.map((take) => ({ ...take, qty: roundQty(take.qty * times) }))

/** What the documents before it leave there. */
function shelfBehind(earlier: readonly InvoiceRecord[], shelf: readonly LiveBatch[]): readonly LiveBatch[] {
  const takes = earlier.flatMap((invoice) => {
    const sign = invoice.type === 'return' ? -1 : 1
    return invoice.items.flatMap((line) => {
      const { batches = NO_ROWS, productId = '', mergedFrom, costAtSale: unitCost } = line
      const goods = { productId, mergedFrom, unitCost, pack: packOfLine(line) }
      const units = batches.length > 0 ? unitsBackOn(invoice, goods) : 1
      return batches.map((take) => ({ ...take, qty: sign * take.qty * units }))
    })
  })
  return takes.reduce((left, take) => shelfAfter([take], left), shelf)
}

function shelfAfter(takes: readonly BatchTake[], shelf: readonly LiveBatch[]): LiveBatch[] {
  const taken = new Map(takes.map(({ batchId, qty }) => [batchId, qty]))
  return shelf.map(({ batch, left }) => ({ batch, left: roundQty(left - (taken.get(batch.id) ?? 0)) }))
}
