/** A cost that was typed wrong with a new product. Whoever types another is asked whether that is why. */
import type { Books } from '@/core/books'
import type { Product } from '@/core/catalogue/product'
import { isLookAtShelf, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { setsCost } from '@/core/stock/valuation'
import { addDays, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { OFFERED_DAYS } from './boughtByAmount'
import { dayFirstNamed, firstGoodsOf } from './firstGoods'

/**
 * The cost with which a product began, if it may still be put right by an answer: others have come to its goods since, or some
 * have gone out. On the day itself nobody has to be asked, as long as nothing was bought.
 */
export function firstCostInDoubt(
  product: Product,
  stockMoves: Books['stockMoves'],
  today: IsoDay,
): MoneyAmount | undefined {
  const { trackStock, mergedIds } = product
  const moves = movesOfProduct(product.id, stockMoves)
  const { qty, cost } = firstGoodsOf(product, stockMoves)
  const began = dayFirstNamed(product, stockMoves)
  const hasBills = moves.some(setsCost)
  const isAsked = (began < today || hasBills) && began >= addDays(today, -OFFERED_DAYS)
  const hasGone = moves.some((move) => move.qty < 0 && !isLookAtShelf(move))
  // A cost that was typed since stands in the way, and so does what came in or was put right at it.
  const isInTheWay = (move: StockMove) =>
    !move.purchaseId && (setsCost(move) || (move.broughtIn !== undefined && move.unitCost !== undefined))
  const isTold = trackStock && !mergedIds && qty > 0 && cost > 0 && !moves.some(isInTheWay)
  return isTold && isAsked && (hasGone || hasBills) ? cost : undefined
}
