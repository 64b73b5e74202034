/** Whose goods have a shelf that documents move. */
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { invoiceMoves } from '@/core/stock/invoiceMoves'
import { storedRow } from '@/store/state/snapshot'
import { documentOf, followedProduct } from './deletedGoods'
import { withProductsNow } from './mergedGoods'
import { storedMovesOf } from './postMoves'

export function trackedProduct(productId: RecordId | undefined): Product | undefined {
  const product = productId ? followedProduct(productId) : undefined
  return product?.trackStock ? product : undefined
}

/**
 * Whether a sale, a return or a purchase moves a product's goods. Those that it names already go on as they began, whatever
 * became of their product since: they were followed then, or the first count had them in it.
 */
export function movesGoodsOf(documentId: RecordId): (productId: RecordId | undefined) => boolean {
  const moved = new Set(storedMovesOf(documentId).map(({ productId }) => productId))
  const named = new Set(goodsOn(documentId).flatMap(({ productId, qty }) => (qty === 0 ? [] : productId)))
  return (productId) => moved.has(productId ?? '') || (!named.has(productId) && !!trackedProduct(productId))
}

function goodsOn(documentId: RecordId) {
  const sale = documentOf(documentId)
  const purchase = storedRow('purchases', documentId)
  if (sale) return invoiceMoves(sale, () => true)
  return purchase ? withProductsNow(purchase).items : NO_ROWS
}
