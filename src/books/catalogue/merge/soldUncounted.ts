/**
 * Goods that were only typed on sales, and are bought under another name. Once both are one, what was sold since then has left the
 * shelf, as if their first bill had named them.
 */

import { plannedProduct } from '@/books/catalogue/saveProduct'
import { together } from '@/books/frame/together'
import { countedSince, goodsOfShelf, oldestBill } from '@/books/stock/firstBills'
import { postMoves } from '@/books/stock/postMoves'
import { dayFirstNamed, firstGoodsOf } from '@/core/accounting/firstGoods'
import { awaitsFirstBill, type Product } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { MergeBooks } from '@/core/stock/merge/mergeRecord'
import { costedAlike, countedAlike } from '@/core/stock/merge/moduleReferences'
import { movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { addDays, type IsoDay, isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import { getData, storedRow } from '@/store/state/snapshot'

type SoldUncounted = { readonly product: Product; readonly moves: readonly StockMove[] }

/** Nothing where nobody counts either, or somebody both. */
export function soldUncounted(productIds: readonly RecordId[]): SoldUncounted | undefined {
  const pair = productIds.flatMap((id) => storedRow('catalog', id) ?? NO_ROWS)
  const costed = costOfOversold(pair)
  if (costed) return { product: costed, moves: NO_ROWS }
  const product = pair.find((each) => awaitsFirstBill(each, getData().purchases) || wasCounted(each))
  const bought = pair.find(({ trackStock }) => trackStock)
  const since = product && bought && knownSince(bought, product)
  if (!since || !(wasCounted(product) || countedAlike(bought, product))) return undefined
  const moves = countedSince(since, goodsOfShelf(product.id), bought.id)
  return { product, moves }
}

/** Somebody followed its quantity for a while: what stood on its shelf then has not left the books. */
function wasCounted({ id, trackStock, costAnchor, recipe, stock }: Product): boolean {
  if (trackStock || !costAnchor || recipe) return false
  return stock !== 0 || movesOfProduct(id, getData().stockMoves).length > 0
}

/** The product that tells what the other had cost, which was sold before anybody knew. */
function costOfOversold(pair: readonly Product[]): Product | undefined {
  const short = pair.find(({ trackStock, stock, costPrice }) => trackStock && stock < 0 && costPrice === 0)
  const isTyped = ({ trackStock, costPrice, recipe, serialized }: Product) =>
    !trackStock && costPrice > 0 && !recipe && !serialized
  return short && pair.find((product) => isTyped(product) && costedAlike(short, product))
}

/** The day from which on both shelves were one. */
function knownSince(bought: Product, sold: Product): IsoDay | undefined {
  const { invoices, stockMoves } = getData()
  const billed = oldestBill({ productId: bought.id })
  // Where none have come yet, their first bill tells since when these count. Until then, what was sold today is missing.
  if (firstGoodsOf(bought, stockMoves).qty <= 0) return billed ?? (bought.stock <= 0 ? isoDay() : undefined)
  const typedOn = dayFirstNamed(bought, stockMoves)
  // Whoever typed how many there are had sold these by then.
  const isSoldBefore = documentsOfProduct(sold.id, invoices).some(
    ({ date, createdAt = '' }) => date === typedOn && createdAt < (bought.createdAt ?? ''),
  )
  const typed = isSoldBefore ? addDays(typedOn, 1) : typedOn
  return billed && billed < typed ? billed : typed
}

/** The books as they are once these are counted. */
export function withSoldCounted(books: MergeBooks, productIds: readonly RecordId[]): MergeBooks {
  const { product, moves = NO_ROWS } = soldUncounted(productIds) ?? {}
  if (!product) return books
  const counted = {
    ...product,
    trackStock: true,
    stock: roundQty(product.stock + sumOf(moves, ({ qty }) => qty)),
  }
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
