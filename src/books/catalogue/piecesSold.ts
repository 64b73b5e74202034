/** Single pieces whose sales the books take for whole packs, as these are what the goods have been counted in. */

import { refuseUntilMovesArrive } from '@/books/frame/arrival'
import { startLongRun } from '@/books/frame/longRun'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { plannedInvoice } from '@/books/sales/saveInvoice'
import { followedMoves } from '@/books/stock/deletedGoods'
import { foundBy } from '@/books/stock/foundDifferences'
import { movesWhere, storedMovesOf } from '@/books/stock/postMoves'
import { leaveAsFound } from '@/books/stock/settleCounts'
import { mayFollowUnseen } from '@/books/stock/soldCosts'
import type { Books } from '@/core/books'
import { baseUnitOf, packLine } from '@/core/catalogue/packs'
import { isPlainlyOfPiece, type PricedPack } from '@/core/catalogue/pieceOrPack'
import type { Product } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { NO_ROWS, recordsWith, rememberLast } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { linkedIds } from '@/core/sales/dues'
import { type InvoiceLine, type InvoiceRecord, isLedgerDoc } from '@/core/sales/invoice'
import { returnsOfSale, salesUndoneBy } from '@/core/sales/returns'
import { decimalsOn, lineOn, taxOf } from '@/core/sales/totals'
import { foundAlready, whenMoved } from '@/core/stock/foundGoods'
import { recountsOf, unitsNowOn } from '@/core/stock/recounts'
import { movesByDocument, SETTLED } from '@/core/stock/stockMove'
import { priceWithin } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import type { Quantity, UnitName } from '@/core/values/units'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchOnlyWith } from '@/store/writes/batch'

/** The lines of a document whose price tells that. One of their packs is `packNow` of today's units. */
const piecesOn = (document: InvoiceRecord, productId: RecordId, pack: PricedPack, packNow = 1) =>
  document.items.filter(
    (line) =>
      line.productId === productId &&
      !line.packUnit &&
      isPlainlyOfPiece(line.unitPrice, pack) &&
      unitsNowOn(document, line, getData().stockMoves) === packNow,
  )

/** A sale and what came back of it change together, and stay as they are where one is in a closed period. */
function isClosed(document: InvoiceRecord): boolean {
  const { invoices } = getData()
  return recordsWith(linkedIds(document, invoices), invoices).some(({ date }) => isInClosedPeriod(date))
}

const linesOfPieces: typeof piecesOn = (document, ...goods) => {
  const pieces = piecesOn(document, ...goods)
  return pieces.length > 0 && isClosed(document) ? [] : pieces
}

/** Those that stay as they are, the newest first. */
export const closedPieces = (productId: RecordId, pack: PricedPack): readonly InvoiceRecord[] =>
  documentsOfProduct(productId, getData().invoices).filter(
    (document) =>
      isLedgerDoc(document) && piecesOn(document, productId, pack).length > 0 && isClosed(document),
  )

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

  function soldOn(document: InvoiceRecord): Quantity {
    const sign = document.type === 'return' ? -1 : 1
    const moved = linesOfPieces(document, product.id, pack).filter(({ restock }) => restock !== false)
    const qty = sign * sumOf(moved, (line) => line.qty)
    const move = movesByDocument(stockMoves)
      .get(document.id)
      ?.find(({ productId }) => productId === product.id)
    if (!move || qty === 0) return 0
    const change = { gain: qty - qty / pack.per, follows: [whenMoved(move)] }
    const own = followedMoves(product.id)
    return foundAlready(product, move, change, own, settings?.booksClosedThrough) ? 0 : qty
  }
}

/**
 * Corrects each of these invoices as its editor does: ten boxes become ten pieces of a box, for the same money. Call it before the goods
 * are counted in pieces. Until then the books are right as well, so what an interruption or a refusal leaves is found by the next save.
 */
export async function putPiecesSold(productId: RecordId, pack: PricedPack, unit: UnitName): Promise<void> {
  refuseUntilMovesArrive('invoices', 'payments', 'entries')
  const next = startLongRun()
  const linesOf = (document: InvoiceRecord) => linesOfPieces(document, productId, pack)
  const documents = documentsOfProduct(productId, getData().invoices)
  for (const { id, number } of documents.filter((document) => linesOf(document).length > 0)) {
    await next()
    try {
      await putPiecesOn(id, { linesOf, pack, unit })
    } catch (error) {
      if (!(error instanceof LedgerRefusal)) throw error
      throw new LedgerRefusal(`تُصحَّح الفاتورة ${number} مع الوحدة، ولا يمكن ذلك الآن. ${error.message}`)
    }
  }
  await next()
}

/** The same for sales of a phone that had not heard of the new unit, once they have been counted in that. */
export async function putPiecesSoldLate(): Promise<void> {
  if (!mayFollowUnseen()) return
  for (const { productId, invoiceId = '' } of movesWhere(({ unitUntil, id }) => unitUntil && isSettled(id))) {
    const [last] = recountsOf(productId, getData().stockMoves).slice(-1)
    const { units: per = 1, packPrice: price } = { ...last?.recount }
    const product = storedRow('catalog', productId)
    if (!product || !price) continue
    const pack = { per, price }
    const linesOf = (document: InvoiceRecord) => linesOfPieces(document, productId, pack, per)
    const document = storedRow('invoices', invoiceId)
    const saleIds = document ? salesUndoneBy(document) : NO_ROWS
    try {
      for (const id of [...saleIds, invoiceId])
        await putPiecesOn(id, { linesOf, pack, unit: baseUnitOf(product) })
    } catch (error) {
      // One that may not change stays as it is.
      if (!(error instanceof LedgerRefusal)) throw error
    }
  }
}

const isSettled = (moveId: RecordId) => moveId.endsWith(SETTLED)

type Pieces = {
  readonly linesOf: (document: InvoiceRecord) => readonly InvoiceLine[]
  readonly pack: PricedPack
  readonly unit: UnitName
}

/** On a return, those of one sale: goods of others may have come back with them. */
async function putPiecesOn(id: RecordId, pieces: Pieces, saleId?: RecordId): Promise<void> {
  // What came back goes first: as many packs would be more than the pieces that are left on its sale.
  for (const back of returnsOfSale(getData().invoices, id)) await putPiecesOn(back.id, pieces, id)
  const { linesOf, pack, unit } = pieces
  const found = await inTurn(async () => {
    const document = storedRow('invoices', id)
    if (!document) return NO_ROWS
    const lines = linesOf(document).filter(({ sourceId }) => sourceId === saleId)
    if (lines.length === 0) return NO_ROWS
    const items = document.items.map((line) =>
      lines.includes(line) ? asPieces(line, document, pack, unit) : line,
    )
    // Worked out anew, the tax on what came back might be rounded otherwise.
    const taxAmount = taxOf(document, getData().settings?.decimals)
    const { write } = await plannedInvoice({ ...document, items, taxAmount })
    const late = storedMovesOf(id).find((move) => isSettled(move.id))
    return foundBy(() =>
      together((writes) => {
        // Several phones may notice at once, and only the first finds it there.
        if (late) batchOnlyWith(writes, 'stockMoves', late.id)
        write(writes)
      }),
    )
  })
  if (found.length > 0) await leaveAsFound(found)
}

function asPieces(line: InvoiceLine, sale: InvoiceRecord, { per }: PricedPack, unit: UnitName): InvoiceLine {
  const decimals = decimalsOn(sale, getData().settings?.decimals)
  const sold = packLine({ unit, per: 1 / per }, line.qty, line.unitPrice)
  return { ...line, ...sold, unitPrice: priceWithin(lineOn(sale, line, decimals), sold, decimals) }
}
