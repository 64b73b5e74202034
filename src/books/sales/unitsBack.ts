/** Goods that come back in the unit in which they were sold: a carton, where cans are counted by now. */
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { unitsNowOn } from '@/core/stock/recounts'
import { movesByDocument, type StockMove } from '@/core/stock/stockMove'
import { getData, storedRow } from '@/store/state/snapshot'

type Goods = Pick<StockMove, 'productId' | 'mergedFrom' | 'unitCost'>

/** How many of the product's unit one of these is on a return that is being written. */
export function unitsBackOn(
  { id, type, items }: InvoiceRecord,
  { productId, mergedFrom, unitCost }: Goods,
): number {
  if (type !== 'return') return 1
  const { stockMoves } = getData()
  const isSame = (goods: Goods) =>
    goods.productId === productId && goods.mergedFrom === mergedFrom && goods.unitCost === unitCost
  // One that is edited goes on speaking of the unit of its day.
  const stored = movesByDocument(stockMoves).get(id)?.find(isSame)
  if (stored) return stored.unitsBack ?? 1
  const isOfLine = ({ recipe, productId: own = '', costAtSale, ...line }: InvoiceLine) =>
    recipe
      ? recipe.uses.some((use) => isSame({ ...use, unitCost: use.cost }))
      : isSame({ ...line, productId: own, unitCost: costAtSale })
  const { sourceId = '', sourceLine = 0 } = items.find(isOfLine) ?? {}
  const sale = storedRow('invoices', sourceId)
  const addedAt = sale?.items[sourceLine]?.addedAt
  return sale ? unitsNowOn(sale, { productId, mergedFrom, addedAt }, stockMoves) : 1
}
