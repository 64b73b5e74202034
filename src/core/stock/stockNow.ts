/**
 * The stock of a product is where it began, plus its moves since. Two phones that changed one document while out of
 * reach may have left a move that its stored version knows nothing of; such a stray does not count.
 */
import type { Books } from '@/core/books'
import { type Product, roundStock } from '@/core/catalogue/product'
import { addTo, byId, groupBy, NO_ROWS, type Rows, summedBy } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { invoiceMoves } from './invoiceMoves'
import { type MergedInto, mergedInto } from './merge/mergedInto'
import { firstIdOf } from './merge/mergedLine'
import { documentOf, type StockMove } from './stockMove'
import { isSameStock } from './stocktake'

type Moved = Pick<StockMove, 'productId' | 'qty'>

type IdNow = (productId: RecordId | undefined) => RecordId

/** What the moves of one document say beyond the document itself. */
export type StrayStock = Moved & { readonly documentId: RecordId }

export type StockDriftRow = { readonly product: Product; readonly should: number }

export type MovingBooks = Pick<Books, 'stockMoves' | 'invoices' | 'purchases'> & {
  /** A document and its moves may name a merged product by its old id and its new one. */
  readonly mergedInto?: MergedInto
}

export type StockedBooks = Pick<Books, 'catalog' | 'stockMoves'> & {
  readonly strays: readonly StrayStock[]
  /** False while some of the moves are still on their way to this device. */
  readonly isComplete?: boolean
}

const quantitiesOf = summedBy(
  ({ productId }: Moved) => productId,
  ({ qty }) => qty,
)

export function strayStock({ stockMoves, invoices, purchases, mergedInto }: MovingBooks): StrayStock[] {
  const strays: StrayStock[] = []
  const idNow: IdNow = (id = '') => mergedInto?.get(id) ?? id
  for (const [documentId, moves] of groupBy(stockMoves, documentOf)) {
    const isSale = moves[0]?.invoiceId !== undefined
    const invoice = isSale ? byId(invoices).get(documentId) : undefined
    // Without the list, nothing can be said of its documents.
    if (!(isSale ? invoices : purchases) || (invoice && isPlainly(invoice, moves, idNow))) continue

    const implied = invoice
      ? invoiceMoves(invoice, () => true)
      : (byId(purchases).get(documentId)?.items ?? NO_ROWS)
    const beyond = new Map<RecordId, number>()
    // Goods that nobody counted moved nothing, whatever they were merged with since.
    const counted = new Set(moves.map(firstIdOf))
    for (const { productId, qty } of moves) addTo(beyond, idNow(productId), qty)
    for (const line of implied)
      if (counted.has(firstIdOf(line))) addTo(beyond, idNow(line.productId), -line.qty)
    for (const [productId, qty] of beyond)
      if (roundQty(qty) !== 0) strays.push({ documentId, productId, qty: roundQty(qty) })
  }
  return strays
}

/** Nearly always each move is that of the line in its place, and seeing so is much cheaper than planning the moves. */
function isPlainly({ type, items }: InvoiceRecord, moves: readonly StockMove[], idNow: IdNow): boolean {
  const sign = type === 'return' ? 1 : -1
  return (
    type !== 'quote' &&
    moves.every(({ productId, qty }, at) => {
      const line = items[at]
      return (
        line?.productId !== undefined &&
        idNow(line.productId) === idNow(productId) &&
        line.qty * sign === qty &&
        !line.recipe &&
        line.restock !== false
      )
    })
  )
}

/** The catalogue, each product with its stock now. Without an anchor, or all of its moves, that is the stored figure. */
export const withStockNow = withStock(({ stock, costAnchor }, moved) =>
  costAnchor ? roundStock(costAnchor.qty + moved) : stock,
)

/**
 * The same to the last fraction, for whoever works out what the goods are worth: 19 cans are not quite 0.792 cartons. What shows as
 * nothing is nothing.
 */
export const withExactStock = withStock(({ stock, costAnchor }, moved) => {
  // Without an anchor, the first stock is the stored figure less its moves, to the thousandth.
  const exact = (costAnchor?.qty ?? -roundStock(moved - stock)) + moved
  return roundStock(exact) === 0 ? 0 : exact
})

function withStock(stockOf: (product: Product, moved: Quantity) => Quantity) {
  return ({ catalog, stockMoves, strays, isComplete = true }: StockedBooks): readonly Product[] => {
    const products = catalog ?? NO_ROWS
    if (!stockMoves || !isComplete) return products
    const [moved, astray] = [quantitiesOf(stockMoves), quantitiesOf(strays)]
    return products.map((product) => {
      const { id, trackStock, mergedIds = NO_ROWS } = product
      if (!trackStock) return product
      const movedInAll = sumOf([id, ...mergedIds], (own) => moved.get(own) ?? 0)
      const stock = stockOf(product, movedInAll - (astray.get(id) ?? 0))
      return stock === product.stock ? product : { ...product, stock }
    })
  }
}

/** The products whose stored stock is another than the one that their moves give. */
export function stockDrift(books: MovingBooks & Pick<Books, 'catalog'>): StockDriftRow[] {
  const strays = strayStock({ ...books, mergedInto: mergedInto(books.catalog) })
  return driftBetween(books.catalog, withStockNow({ ...books, strays }))
}

/** The same for whoever has the catalogue both as it is stored and with its stock now. */
export function driftBetween(stored: Rows<Product>, now: Rows<Product>): StockDriftRow[] {
  return (stored ?? NO_ROWS).flatMap((product, place) => {
    // Both are mostly in one order, and a table of all products takes long to make.
    const inPlace = now?.[place]
    const shown = inPlace?.id === product.id ? inPlace : byId(now).get(product.id)
    const should = shown?.stock ?? product.stock
    return isSameStock(product.stock, should) ? NO_ROWS : { product, should }
  })
}
