/**
 * Goods that were sold by the carton, and are counted by the piece since, or whose cartons turned out to hold more, or fewer. A part of a
 * carton can come back as well.
 */
import { baseUnitOf } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { byId, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { Pieces } from '@/core/sales/returns'
import { isOfOlderUnit, unitsTrulyOn } from './recounts'
import type { StockMove } from './stockMove'

type GoodsBooks = {
  readonly invoices?: Rows<InvoiceRecord>
  readonly catalog?: Rows<Product>
  readonly stockMoves?: Rows<StockMove>
}

/** Nothing for goods that are counted as they were sold. Numbered devices come back one by one. */
export function piecesNow(
  { invoiceId, lineIndex }: { readonly invoiceId: RecordId; readonly lineIndex: number },
  { invoices, catalog, stockMoves }: GoodsBooks,
): Pieces | undefined {
  const sale = byId(invoices).get(invoiceId)
  const line = sale?.items[lineIndex]
  const product = byId(catalog).get(line?.productId ?? '')
  if (!sale || !line || !product || line.units) return undefined
  const each = unitsTrulyOn(sale, line, stockMoves)
  const isOfPieces = each > 1 || (each < 1 && !isOfOlderUnit(sale, line, stockMoves))
  const pack = product.packs?.find(({ per }) => per === each)?.unit
  return isOfPieces ? { unit: baseUnitOf(product), each, pack } : undefined
}
