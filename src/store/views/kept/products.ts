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
  withStockNow,
} from '@/core/stock/stockNow'
import { compareText } from '@/core/values/arabicText'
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

const products = keptRows<StockedBooks, RecordId, Product>({
  rule: withStockNow,
  touched: {
    catalog: ({ id }) => [id],
    stockMoves: ({ productId }, { catalog }) => [productId, mergedInto(catalog).get(productId)],
    strays: ({ productId }) => [productId],
  },
  only: (books, ids) => ({ ...books, catalog: recordsWith(ids, books.catalog) }),
  keyOf: ({ id }) => id,
  order: (a, b) => compareText(a.id, b.id),
})

/** Absent while the catalogue loads. */
export function productsNow(
  books: Omit<MovingBooks & StockedBooks, 'strays' | 'mergedInto'> = getData(),
): readonly Product[] | undefined {
  const { catalog, stockMoves, invoices, purchases, isComplete } = books
  const moving = { stockMoves, invoices, purchases, mergedInto: mergedInto(catalog) }
  return catalog && products({ catalog, stockMoves, isComplete, strays: strays(moving) })
}

export function productNow(id: RecordId): Product | undefined {
  const stored = productsNow()
  return stored && recordsWith([id], stored)[0]
}
