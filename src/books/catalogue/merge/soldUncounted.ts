/**
 * Goods that were only typed on sales, and are bought under another name. Once both are one, what was sold since then has left the
 * shelf, as if their first bill had named them.
 */

import { plannedProduct } from '@/books/catalogue/saveProduct'
import { together } from '@/books/frame/together'
import { countedSince, oldestBill } from '@/books/stock/firstBills'
import { postMoves } from '@/books/stock/postMoves'
import { awaitsFirstBill, type Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { MergeBooks } from '@/core/stock/merge/mergeRecord'
import { countedAlike } from '@/core/stock/merge/moduleReferences'
import { movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchReplace } from '@/store/writes/batch'
import { addToStock } from '@/store/writes/fieldValues'

type SoldUncounted = { readonly product: Product; readonly moves: readonly StockMove[] }

/** Nothing where none of them were sold since the others came. */
export function soldUncounted(productIds: readonly RecordId[]): SoldUncounted | undefined {
  const pair = productIds.flatMap((id) => storedRow('catalog', id) ?? NO_ROWS)
  const product = pair.find((each) => awaitsFirstBill(each, getData().purchases))
  const bought = pair.find(({ trackStock }) => trackStock)
  const since = bought && oldestBill(bought.id)
  if (!product || !since || !countedAlike(bought, product)) return undefined
  const moves = countedSince(since, [product.id], bought.id)
  return moves.some(({ qty }) => qty !== 0) ? { product, moves } : undefined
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

const isTaken = ({ evensOut, invoiceId, productionId, qty }: StockMove) =>
  evensOut || invoiceId || (productionId && qty < 0)

/** Once the merge is taken back. Whoever has bought, counted or costed them since goes on counting them. */
export async function stopCounting({ id, stock, costPrice, costAnchor }: Product): Promise<void> {
  const moves = movesOfProduct(id, getData().stockMoves)
  const stored = storedRow('catalog', id)
  if (!stored || !moves.every(isTaken)) return
  await together((writes) => {
    for (const move of moves) batchDelete(writes, 'stockMoves', move.id)
    const begun = { trackStock: false, costPrice, costAnchor }
    batchReplace(writes, 'catalog', id, { ...begun, stock: addToStock(stock - stored.stock) })
  })
}
