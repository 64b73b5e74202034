/** A cost that was mistyped with the quantity of goods, and is put right. */
import type { Books } from '@/core/books'
import type { Product } from '@/core/catalogue/product'
import { groupBy, type Rows } from '@/core/records/lists'
import { newestFirst, oldestFirst, type RecordId, withoutAbsent } from '@/core/records/record'
import { isLookAtShelf, moveIdAt, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { addDays, type IsoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import type { Quantity } from '@/core/values/units'
import {
  leftOf,
  movesByPurchaseNamed,
  PUT_RIGHT_WITHIN_DAYS,
  purchaseNamed,
  typedWorth,
} from './boughtByAmount'
import { correctionsOf, isRaise } from './typedGoods'

type CostedProduct = Pick<Product, 'id' | 'costPrice'>

type PutRight = Required<Pick<StockMove, 'id' | 'createdAt' | 'putRightBy'>> &
  Pick<StockMove, 'boughtBy' | 'ofSold'>

/** Goods that were typed in at one cost, and the id of the move that puts it right. */
type Lot = { readonly id: RecordId; readonly moves: readonly StockMove[] }

/**
 * What typed goods are worth more, or less, where the cost that was typed with them is put right. That was the product's
 * cost until now, or else something has changed it since. From the next day on, another cost is a new price, unless all
 * goods of a purchase come to just what was paid by it. One of which nothing is left pays for no more.
 */
export function worthPutRight(
  product: CostedProduct,
  newCost: MoneyAmount,
  books: Pick<Books, 'expenses' | 'entries' | 'stockMoves'>,
  today: IsoDay,
): PutRight[] {
  let counted: Quantity = 0
  return lotsAtCost(product, books.stockMoves, today).flatMap(({ id, moves }) => {
    const boughtBy = moves[0]?.boughtBy
    const purchase = boughtBy ? purchaseNamed(boughtBy, books) : undefined
    const qty = qtyOf(moves)
    const putRightBy = roundHalfUp(qty * newCost) - worthOf(moves)
    if (putRightBy === 0) return []
    const worthOfAll = worthOf(movesByPurchaseNamed(books.stockMoves).get(boughtBy ?? ''))
    // It has paid for just what was typed: another cost is a new price.
    if (purchase && Math.abs(worthOfAll - purchase.amount) <= moves.length) return []
    const isAsPaid = purchase && Math.abs(worthOfAll + putRightBy - purchase.amount) <= qty
    const since = isAsPaid ? addDays(today, -PUT_RIGHT_WITHIN_DAYS) : today
    if (moves.some(({ date }) => date < since)) return []
    if (purchase && putRightBy > 0 && leftOf(purchase, books) === 0) return []
    // After what it puts right, also where a clock is behind, and before the next raise.
    const latest = moves
      .map(({ createdAt = '' }) => createdAt)
      .sort()
      .at(-1)
    const next = Date.parse(latest || isoTime()) + 1
    const createdAt = isoTime(boughtBy ? Math.max(Date.now(), next) : next)
    // Each piece that was sold counts once. The wrong cost stood on the whole shelf.
    const sold = Math.max(0, soldSince(moves, books.stockMoves) - counted)
    counted += sold
    const ofSold = roundHalfUp(sold * (newCost - product.costPrice)) || undefined
    return withoutAbsent({ id, createdAt, boughtBy, putRightBy, ofSold })
  })
}

const qtyOf = (moves: Rows<StockMove>) => sumOf(moves, ({ qty }) => qty)
const worthOf = (moves: Rows<StockMove>) => sumOf(moves, (move) => typedWorth(move))

/** Two phones that put the same lot right do so once. */
function lotsAtCost(
  { id: productId, costPrice }: CostedProduct,
  stockMoves: Rows<StockMove>,
  today: IsoDay,
): Lot[] {
  // Each move was rounded by itself.
  const isAtCost = ({ moves }: Lot) => Math.abs(qtyOf(moves) * costPrice - worthOf(moves)) <= moves.length
  const typed = movesOfProduct(productId, stockMoves)
    .filter(({ broughtIn }) => broughtIn === undefined)
    .sort(newestFirst)
  const ofPurchases = Array.from(
    groupBy(typed, ({ boughtBy }) => boughtBy),
    ([purchaseId, moves]) => ({ id: moveIdAt(`${productId}-${purchaseId}`, moves.length), moves }),
  ).filter(isAtCost)
  // A purchase may name goods that had other costs, or is yet to be written and may name each of these by itself.
  const raises = typed
    .filter((move) => isRaise(move) && move.date === today)
    .filter((raise) => !ofPurchases.some(({ moves }) => moves.includes(raise)))
    .map((raise) => {
      const moves = [raise, ...correctionsOf(raise, stockMoves)]
      return { id: moveIdAt(raise.id, moves.length), moves }
    })
  return [...ofPurchases, ...raises.filter(isAtCost)]
}

/** How many of the product have gone out since then, by a sale or otherwise. */
function soldSince(typed: readonly StockMove[], stockMoves: Rows<StockMove>): Quantity {
  const [first] = [...typed].sort(oldestFirst)
  const gone = movesOfProduct(first?.productId ?? '', stockMoves).filter(
    (move) => first && oldestFirst(first, move) < 0 && !isLookAtShelf(move) && move.reason !== 'purchase',
  )
  return -qtyOf(gone)
}
