/** Goods that come back as they were sold: in cartons, where cans are counted by now, or in boxes that turned out to hold more. */
import { isSamePack, packOfLine } from '@/core/catalogue/packs'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { unitsTrulyOn } from '@/core/stock/recounts'
import { movesByDocument, type StockMove } from '@/core/stock/stockMove'
import { getData, storedRow } from '@/store/state/snapshot'

type Goods = Pick<StockMove, 'productId' | 'mergedFrom' | 'unitCost' | 'pack'>

/** How many of the product's unit one of these is on a return that is being written. */
export function unitsBackOn(
  { id, type, items }: InvoiceRecord,
  { productId, mergedFrom, unitCost, pack }: Goods,
): number {
  if (type !== 'return') return 1
  const { stockMoves } = getData()
  const isSame = (goods: Goods) =>
    goods.productId === productId && goods.mergedFrom === mergedFrom && goods.unitCost === unitCost
  // One that is edited goes on speaking of the unit of its day.
  const own = movesByDocument(stockMoves).get(id)?.filter(isSame)
  // Older moves tell of no pack.
  const stored = own?.find((move) => isSamePack(move.pack, pack)) ?? own?.find((move) => !move.pack)
  if (stored) return stored.unitsBack ?? 1
  const isOfLine = ({ recipe, productId: own = '', costAtSale, ...line }: InvoiceLine) =>
    recipe
      ? recipe.uses.some((use) => isSame({ ...use, unitCost: use.cost }))
      : isSame({ ...line, productId: own, unitCost: costAtSale }) && isSamePack(packOfLine(line), pack)
  const { sourceId = '', sourceLine = 0, qty = 1, packQty } = items.find(isOfLine) ?? {}
  const sale = storedRow('invoices', sourceId)
  const sold = sale?.items[sourceLine]
  const line = { productId, mergedFrom, addedAt: sold?.addedAt, qty, packQty, packUnit: pack?.unit }
  // A few cans are a part of the carton that was sold.
  const isPart = sold && pack && pack.unit !== sold.packUnit
  return sale ? unitsTrulyOn(sale, isPart ? sold : line, stockMoves) : 1
}
