/** Looks for sales that were made without a line, and come in with a cost that was mistyped on a purchase. */
import { mistypedProducts, putLateSoldCosts } from '@/books/purchases/soldCosts'
import { followMoves } from './followMoves'

export function followCosts(): () => void {
  return followMoves(putLateSoldCosts, ({ come }, { purchases }) => {
    const mistyped = mistypedProducts(purchases)
    return come.some(
      ({ purchaseId, offline, productId }) =>
        purchaseId !== undefined || (offline && mistyped.has(productId)),
    )
  })
}
