/**
 * Looks for sales that were made without a line: they may come in with a cost that was mistyped on a purchase, or have
 * taken goods for which a cost was typed since.
 */
import { mistypedProducts } from '@/books/stock/mistypedCosts'
import { putLateSoldCosts } from '@/books/stock/soldCosts'
import { typedCosts } from '@/core/stock/stockMove'
import { followMoves } from './followMoves'

export function followCosts(): () => void {
  return followMoves(putLateSoldCosts, ({ come }, books) => {
    const [mistyped, typed] = [mistypedProducts(books), typedCosts(books.stockMoves)]
    return come.some(
      ({ purchaseId, typedCost, offline, productId }) =>
        purchaseId !== undefined ||
        typedCost !== undefined ||
        (offline && (mistyped.has(productId) || typed.has(productId))),
    )
  })
}
