/**
 * Goods that were typed in by hand before anybody wrote down what paid for them. The expense or the supplier's bill that
 * did may name them when it is written, as goods that are typed later name their purchase.
 */
import type { Books } from '@/core/books'
import type { Product } from '@/core/catalogue/product'
import { tellsOfGoods } from '@/core/money/openingBalances'
import { moveValue } from '@/core/projects/site/siteMaterials'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import { newestFirst, oldestFirst, type RecordId, withoutAbsent } from '@/core/records/record'
import type { BusinessSettings } from '@/core/settings/settings'
import { anchorOf } from '@/core/stock/costAnchor'
import { haveBill } from '@/core/stock/foundGoods'
import { isLookAtShelf, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { addDays, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import {
  isOfMoneyOnly,
  isWorthPaid,
  movesByPurchaseNamed,
  OFFERED_DAYS,
  purchaseNamed,
  typedWorth,
} from './boughtByAmount'
import { dayOfProduct, firstGoodsOf, movesOfFirstGoods } from './firstGoods'

type GoodsBooks = Pick<Books, 'catalog' | 'stockMoves' | 'expenses' | 'entries'>

type GoodsSettings = Partial<Pick<BusinessSettings, 'opening' | 'booksClosedThrough'>>

export type TypedGoods = {
  /** The move that names the purchase. For goods that came with their product it has yet to be written. */
  readonly move: StockMove
  /** Moves that put its quantity right. They name the same purchase. */
  readonly corrections: readonly StockMove[]
  readonly product: Product
  readonly worth: MoneyAmount
  /** They name this purchase already. */
  readonly isNamed: boolean
}

/**
 * Those that name this purchase, and then those that the books would count twice beside it, and that may name it. The
 * latest come first.
 */
export function typedGoods(
  purchase: { readonly id: RecordId; readonly date: IsoDay },
  books: GoodsBooks,
  { opening, booksClosedThrough = '' }: GoodsSettings,
  today: IsoDay,
): TypedGoods[] {
  const { catalog, stockMoves } = books
  const since = addDays(today, -OFFERED_DAYS)
  const isRecent = (date: IsoDay) => date >= since && date > booksClosedThrough
  const isPaid = ({ boughtBy }: StockMove) =>
    boughtBy !== undefined && (boughtBy === purchase.id || purchaseNamed(boughtBy, books) !== undefined)
  const goodsOf = (move: StockMove, isNamed: boolean): TypedGoods[] => {
    const product = byId(catalog).get(move.productId)
    if (!product) return []
    // Their bill has brought them into the books already.
    if (!isNamed && haveBill(product, stockMoves, isRaise(move) ? move.id : undefined)) return []
    const corrections = isRaise(move) ? correctionsOf(move, stockMoves) : NO_ROWS
    const worth = isRaise(move)
      ? sumOf([move, ...corrections], (each) => typedWorth(each))
      : worthAtFirst(product, stockMoves)
    return worth > 0 ? [{ move, corrections, product, worth, isNamed }] : []
  }

  const named = (movesByPurchaseNamed(stockMoves).get(purchase.id) ?? NO_ROWS)
    .filter((move) => move.date > booksClosedThrough && (isRaise(move) || move.broughtIn === 0))
    .sort(newestFirst)
    .flatMap((move) => goodsOf(move, true))
  if (purchase.date < since) return named

  const recent = (stockMoves ?? NO_ROWS).filter(({ date }) => isRecent(date))
  const raised = recent.filter((move) => isRaise(move) && !isPaid(move))
  const cameLately = new Set(
    recent.flatMap(({ broughtIn, productId }) => (broughtIn === undefined ? [] : productId)),
  )
  const cameAlong = (catalog ?? NO_ROWS).flatMap((product) => {
    if (!product.trackStock || product.imported) return []
    // Looking at the moves of every product takes long in a large shop.
    if (!cameLately.has(product.id) && !isRecent(dayOfProduct(product))) return []
    const moves = movesOfFirstGoods(product.id, stockMoves)
    const isOnRecord = anchorOf(product, stockMoves).qty > 0
    const [date] = [...moves.map((move) => move.date), ...(isOnRecord ? [dayOfProduct(product)] : [])].sort()
    if (!date || !isRecent(date) || moves.some((move) => isPaid(move) && !isOfMoneyOnly(move))) return []
    // Until opening figures are written down, these stand for the goods, but not for what had been bought by then.
    const entered = tellsOfGoods(opening) ? sumOf(moves, ({ broughtIn = 0 }) => broughtIn) : 0
    const isCountedTwice = tellsOfGoods(opening) ? entered > 0 : date < purchase.date
    return isCountedTwice ? namingMove(product, date, entered) : []
  })
  const others = [...raised, ...cameAlong].sort(newestFirst)
  return [...named, ...others.flatMap((move) => goodsOf(move, false))]
}

function worthAtFirst(product: Product, stockMoves: Rows<StockMove>): MoneyAmount {
  const { qty, cost } = firstGoodsOf(product, stockMoves)
  return roundHalfUp(qty * cost)
}

/** A quantity that was typed over a smaller one, and counts as a surplus. */
export function isRaise(move: StockMove): boolean {
  const { reason, qty, broughtIn, mergeId, imported } = move
  const isTyped = isLookAtShelf(move) && reason === 'adjust' && !mergeId && !imported
  return isTyped && qty > 0 && broughtIn === undefined && moveValue(move) > 0
}

/** Whether their purchase may tell what these have cost. That of first goods is their product's own, and is put right there. */
export const mayCostAsPaid = (goods: readonly TypedGoods[]): boolean =>
  goods.length > 0 && goods.every(({ move }) => isRaise(move))

/** How much more these are worth than was paid for them, or less. */
export function worthBeyond(goods: readonly TypedGoods[], paid: MoneyAmount): MoneyAmount {
  const worth = sumOf(goods, (each) => each.worth)
  const moves = goods.map(({ move }) => move)
  return isWorthPaid(worth, paid, moves) ? 0 : worth - paid
}

/**
 * What puts a raise right, up to the next one. Before the purchase is written, nobody is asked why there are fewer: on the
 * same day the raise was mistyped, later some may have been used up, or stolen.
 */
function correctionsOf(raise: StockMove, stockMoves: Rows<StockMove>): readonly StockMove[] {
  const later = movesOfProduct(raise.productId, stockMoves)
    .filter((move) => move.broughtIn === undefined && oldestFirst(raise, move) < 0)
    .sort(oldestFirst)
  const next = later.findIndex((move) => isLookAtShelf(move) && (move.qty > 0 || move.reason === 'count'))
  return later.slice(0, next < 0 ? undefined : next).filter((move) => {
    if (move.boughtBy !== raise.boughtBy) return false
    const isMistyped = isLookAtShelf(move) && move.date === raise.date
    return move.boughtBy !== undefined || isMistyped
  })
}

/** What came with a product has no move of its own. This one brings nothing, and takes back what its owner was given. */
function namingMove({ id, name, createdAt }: Product, date: IsoDay, entered: MoneyAmount): StockMove {
  return withoutAbsent({
    id: `${id}-bought`,
    productId: id,
    qty: 0,
    reason: 'adjust',
    note: name,
    date,
    createdAt,
    broughtIn: 0,
    putRightBy: entered || undefined,
  })
}
