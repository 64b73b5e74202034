/**
 * Goods that were only typed on sales, and are bought under another name. Once both are one, what was sold since then has left the
 * shelf, as if their first bill had named them.
 */

import { plannedProduct } from '@/books/catalogue/saveProduct'
import { together } from '@/books/frame/together'
import { countedSince, goodsOfShelf, oldestBill } from '@/books/stock/firstBills'
import { postMoves } from '@/books/stock/postMoves'
import { awaitsFirstBill, type Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { MergeBooks } from '@/core/stock/merge/mergeRecord'
import { countedAlike } from '@/core/stock/merge/moduleReferences'
import type { StockMove } from '@/core/stock/stockMove'
import { isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import { getData, storedRow } from '@/store/state/snapshot'

type SoldUncounted = { readonly product: Product; readonly moves: readonly StockMove[] }

/** Nothing where nobody counts either, or somebody both. */
export function soldUncounted(productIds: readonly RecordId[]): SoldUncounted | undefined {
  const pair = productIds.flatMap((id) => storedRow('catalog', id) ?? NO_ROWS)
  const product = pair.find((each) => awaitsFirstBill(each, getData().purchases))
  const bought = pair.find(({ trackStock }) => trackStock)
  // Where none have come yet, their first bill tells since when these count. Until then, what was sold today is missing.
  const isAwaited = bought && bought.stock <= 0
  const since = bought && (oldestBill({ productId: bought.id }) ?? (isAwaited ? isoDay() : undefined))
  if (!product || !since || !countedAlike(bought, product)) return undefined
  const moves = countedSince(since, goodsOfShelf(product.id), bought.id)
  return { product, moves }
}

/** The books as they are once these are counted. */
export function withSoldCounted(books: MergeBooks, productIds: readonly RecordId[]): MergeBooks {
  const { product, moves = NO_ROWS } = soldUncounted(productIds) ?? {}
  if (!product) return books
  const counted = { ...product, trackStock: true, stock: roundQty(sumOf(moves, ({ qty }) => qty)) }
  return {
    ...books,
    catalog: books.catalog?.map((each) => (each.id === product.id ? counted : each)),
    stockMoves: [...(books.stockMoves ?? NO_ROWS), ...moves],
  }
}

export async function beginCounting({ product, moves }: SoldUncounted): Promise<void> {
  const { id, name } = product
  const { write } = await plannedProduct({ id, name, trackStock: true })
  await together((writes) => {
    write(writes)
    postMoves(writes, { written: moves, isLate: true })
  })
}
