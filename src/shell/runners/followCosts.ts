/**
 * Looks for sales that were made without a line: they may come in with a cost that was mistyped on a purchase, or have
 * taken goods for which a cost was typed since, or goods of a product that was deleted. And for goods that two phones bought
 * or took back unseen by each other, or paid in a supplier's currency.
 */
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { putUnseenDifferences } from '@/books/parties/entries'
import { deletionsByProduct, writeOffLate } from '@/books/stock/deletedGoods'
import { mistypedProducts } from '@/books/stock/mistypedCosts'
import { putLateSoldCosts } from '@/books/stock/soldCosts'
import { costedApart, isCostedUnseen } from '@/books/stock/unseenCosts'
import { NO_ROWS } from '@/core/records/lists'
import { typedCosts } from '@/core/stock/stockMove'
import { followMoves } from './followMoves'

export function followCosts(): () => void {
  return followMoves(putLate, ({ gone, come }, books) => {
    const deleted = deletionsByProduct(books.stockMoves)
    if ([...gone, ...come].some(({ productId }) => deleted.has(productId))) return true
    if (come.some(({ purchaseId, typedCost }) => purchaseId !== undefined || typedCost !== undefined))
      return true
    // Closed sales can't follow: what they lack is booked since.
    if (come.some(({ offline, date }) => offline && isInClosedPeriod(date))) return true
    const costed = come.flatMap(({ productId, unitCost }) => (unitCost === undefined ? NO_ROWS : productId))
    if (costedApart(new Set(costed)).length > 0) return true
    const cameLate = come.flatMap(({ productId, offline }) => (offline ? productId : NO_ROWS))
    if (costedApart(new Set(cameLate)).some(isCostedUnseen)) return true
    const late = come.filter((move) => move.offline || move.updatedAt)
    // Mostly there are none, and each sale would search hundreds of corrected bills.
    if (late.length === 0) return false
    const [mistyped, typed] = [mistypedProducts(books), typedCosts(books.stockMoves)]
    return late.some(({ productId }) => mistyped.has(productId) || typed.has(productId))
  })
}

async function putLate(): Promise<void> {
  await Promise.all([putLateSoldCosts(), writeOffLate(), putUnseenDifferences()])
}
