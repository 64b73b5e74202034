/**
 * The catalogue with the stock of now. Whoever shows a stock or decides by one takes the product from here; the `stock`
 * of the collection itself is only the figure that was last stored.
 */
import type { Product } from '@/core/catalogue/product'
import { recordsWith } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { mergedInto } from '@/core/stock/merge/mergedInto'
import { documentOf, movesByDocument } from '@/core/stock/stockMove'
import {
  type MovingBooks,
  type StockedBooks,
  type StrayStock,
  strayStock,
  withExactStock,
  withStockNow,
} from '@/core/stock/stockNow'
import { compareText } from '@/core/values/arabicText'
import { exactQty, type Quantity } from '@/core/values/units'
import { getData } from '@/store/state/snapshot'
import { keptRows } from './keptRows'

const strays = keptRows<MovingBooks, RecordId | undefined, StrayStock>({
  rule: strayStock,
  touched: {
    stockMoves: (move) => [documentOf(move)],
    invoices: ({ id }) => [id],
    purchases: ({ id }) => [id],
  },
  only: (books, ids) => ({
    ...books,
    stockMoves: ids.flatMap((id = '') => movesByDocument(books.stockMoves).get(id) ?? []),
  }),
  keyOf: ({ documentId }) => documentId,
  order: (a, b) => compareText(a.documentId, b.documentId) || compareText(a.productId, b.productId),
})

type ProductBooks = Omit<MovingBooks & StockedBooks, 'strays' | 'mergedInto'>

/** Absent while the catalogue loads. */
function keptProducts(rule: (books: StockedBooks) => readonly Product[]) {
  const products = keptRows<StockedBooks, RecordId, Product>({
    rule,
    touched: {
      catalog: ({ id }) => [id],
      stockMoves: ({ productId }, { catalog }) => [productId, mergedInto(catalog).get(productId)],
      strays: ({ productId }) => [productId],
    },
    only: (books, ids) => ({ ...books, catalog: recordsWith(ids, books.catalog) }),
    keyOf: ({ id }) => id,
    order: (a, b) => compareText(a.id, b.id),
  })
  return (books: ProductBooks = getData()): readonly Product[] | undefined => {
    const { catalog, stockMoves, isComplete } = books
    return catalog && products({ catalog, stockMoves, isComplete, strays: straysNow(books) })
  }
}

export const productsNow = keptProducts(withStockNow)

/** With their stock to the last fraction, which a screen has to round. By it they are worth what the accounts say. */
export const productsToValue = keptProducts(withExactStock)

/** What documents no longer say of the goods in their moves. */
export function straysNow(books: ProductBooks = getData()): readonly StrayStock[] {
  const { catalog, stockMoves, invoices, purchases } = books
  return strays({ stockMoves, invoices, purchases, mergedInto: mergedInto(catalog) })
}

export function productNow(id: RecordId, products = productsNow()): Product | undefined {
  return products && recordsWith([id], products)[0]
}

/** Beyond what a screen shows of it, for whoever says how many there are: the moves are to add up to that. */
export const exactStockOf = (product: Product): Quantity =>
  exactQty(productNow(product.id, productsToValue())?.stock ?? product.stock)
