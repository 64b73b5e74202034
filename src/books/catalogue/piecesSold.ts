/** Single pieces whose sales the books take for whole packs, as these are what the goods have been counted in. */

import { refuseUntilMovesArrive } from '@/books/frame/arrival'
import { startLongRun } from '@/books/frame/longRun'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { plannedInvoice } from '@/books/sales/saveInvoice'
import { followedMoves } from '@/books/stock/deletedGoods'
import { foundBy } from '@/books/stock/foundDifferences'
import { leaveAsFound } from '@/books/stock/settleCounts'
import type { Books } from '@/core/books'
import { packLine } from '@/core/catalogue/packs'
import { isPlainlyOfPiece, type PricedPack } from '@/core/catalogue/pieceOrPack'
import type { Product } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { NO_ROWS, rememberLast } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { returnsOfSale } from '@/core/sales/returns'
import { decimalsOn, lineOn } from '@/core/sales/totals'
import { foundAlready } from '@/core/stock/foundGoods'
import { unitsNowOn } from '@/core/stock/recounts'
import { movesByDocument } from '@/core/stock/stockMove'
import { priceWithin } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import type { Quantity, UnitName } from '@/core/values/units'
import { getData, storedRow } from '@/store/state/snapshot'

/** The lines of a sale or a quote whose price tells that. What came back, or is closed, stays as it is. */
function linesOfPieces(sale: InvoiceRecord, productId: RecordId, pack: PricedPack): readonly InvoiceLine[] {
  const { invoices, stockMoves } = getData()
  const isOfGoods = (line: InvoiceLine) => line.productId === productId
  const isBack = returnsOfSale(invoices, sale.id).some(({ items }) => items.some(isOfGoods))
  if (sale.type === 'return' || isBack || isInClosedPeriod(sale.date)) return NO_ROWS
  return sale.items.filter(
    (line) =>
      isOfGoods(line) &&
      !line.packUnit &&
      isPlainlyOfPiece(line.unitPrice, pack) &&
      unitsNowOn(sale, line, stockMoves) === 1,
  )
}

/** The editor asks with every letter that is typed. */
const knownOf = rememberLast(
  (_product: Product, _invoices: Books['invoices'], _moves: Books['stockMoves']) =>
    new Map<string, Quantity>(),
)

/** How many have been sold so, and are on the shelf beyond the books. What somebody has looked at since is as he found it. */
export function piecesSold(product: Product, pack: PricedPack): Quantity {
  const { invoices, stockMoves, settings } = getData()
  const known = knownOf(product, invoices, stockMoves)
  const key = JSON.stringify(pack)
  const sold = known.get(key) ?? sumOf(documentsOfProduct(product.id, invoices), soldOn)
  known.set(key, sold)
  return sold

  function soldOn(sale: InvoiceRecord): Quantity {
    const qty = sumOf(linesOfPieces(sale, product.id, pack), (line) => line.qty)
    const move = movesByDocument(stockMoves)
      .get(sale.id)
      ?.find(({ productId }) => productId === product.id)
    if (!move || qty === 0) return 0
    const change = { gain: qty - qty / pack.per }
    const own = followedMoves(product.id)
    return foundAlready(product, move, change, own, settings?.booksClosedThrough) ? 0 : qty
  }
}

/**
 * Corrects each of these invoices as its editor does: ten boxes become ten pieces of a box, for the same money. Call it before the goods
 * are counted in pieces. Until then the books are right as well, so what an interruption leaves is found by the next save.
 */
export async function putPiecesSold(productId: RecordId, pack: PricedPack, unit: UnitName): Promise<void> {
  refuseUntilMovesArrive('invoices', 'payments', 'entries')
  const next = startLongRun()
  const piecesOn = (sale: InvoiceRecord | undefined) =>
    sale ? linesOfPieces(sale, productId, pack) : NO_ROWS
  const sales = documentsOfProduct(productId, getData().invoices).filter((sale) => piecesOn(sale).length > 0)
  for (const { id } of sales) {
    await next()
    try {
      const found = await inTurn(async () => {
        const sale = storedRow('invoices', id)
        const pieces = piecesOn(sale)
        if (!sale || pieces.length === 0) return NO_ROWS
        const items = sale.items.map((line) =>
          pieces.includes(line) ? asPieces(line, sale, pack, unit) : line,
        )
        const { write } = await plannedInvoice({ ...sale, items })
        return foundBy(() => together(write))
      })
      if (found.length > 0) await leaveAsFound(found)
    } catch (error) {
      // One that may not change stays as it is.
      if (!(error instanceof LedgerRefusal)) throw error
    }
  }
  await next()
}

function asPieces(line: InvoiceLine, sale: InvoiceRecord, { per }: PricedPack, unit: UnitName): InvoiceLine {
  const decimals = decimalsOn(sale, getData().settings?.decimals)
  const sold = packLine({ unit, per: 1 / per }, line.qty, line.unitPrice)
  return { ...line, ...sold, unitPrice: priceWithin(lineOn(sale, line, decimals), sold, decimals) }
}
