/** Goods that come back in the unit in which they were sold: a carton, where cans are counted by now. */
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { unitsNowOn } from '@/core/stock/recounts'
import { movesByDocument, type StockMove } from '@/core/stock/stockMove'
import { getData, storedRow } from '@/store/state/snapshot'

type Goods = Pick<StockMove, 'productId' | 'unitCost'>

/** How many of the product's unit one of these is on a return that is being written. */
export function unitsBackOn({ id, type, items }: InvoiceRecord, { productId, unitCost }: Goods): number {
  if (type !== 'return') return 1
  const { stockMoves } = getData()
  const isSame = (move: StockMove) => move.productId === productId && move.unitCost === unitCost
  // One that is edited goes on speaking of the unit of its day.
  const stored = movesByDocument(stockMoves).get(id)?.find(isSame)
  if (stored) return stored.unitsBack ?? 1
  const isOfLine = ({ productId: own, costAtSale, recipe }: InvoiceLine) =>
    recipe
      ? recipe.uses.some((use) => use.productId === productId && use.cost === unitCost)
      : own === productId && costAtSale === unitCost
  const { sourceId = '', sourceLine = 0 } = items.find(isOfLine) ?? {}
  const sale = storedRow('invoices', sourceId)
  return sale ? unitsNowOn(sale, { productId, addedAt: sale.items[sourceLine]?.addedAt }, stockMoves) : 1
}
