/**
 * A quantity that was mistyped. Whoever finds fewer goods some days later, or more than his product began with, is asked whether that
 * is why. Otherwise the books take them for a loss, or for a profit.
 */
import type { Books } from '@/core/books'
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import { newestFirst, oldestFirst, type RecordId } from '@/core/records/record'
import type { BusinessSettings } from '@/core/settings/settings'
import { anchorOf } from '@/core/stock/costAnchor'
import { onlyMakesUp } from '@/core/stock/foundGoods'
import { anchorApart, mergedBack, movesBeside } from '@/core/stock/merge/shelvesApart'
import {
  bringsGoods,
  isLookAtShelf,
  movesGoods,
  movesOfProduct,
  type StockMove,
} from '@/core/stock/stockMove'
import { costsAlong, exceeds } from '@/core/stock/valuation'
import { compareText } from '@/core/values/arabicText'
import { addDays, type IsoDay, isoDay, laterDay } from '@/core/values/days'
import { areFarApart } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { OFFERED_DAYS, PUT_RIGHT_WITHIN_DAYS, type PurchaseBooks, purchaseNamed } from './boughtByAmount'
import { dayOfProduct, firstQtyNow } from './firstGoods'
import { isRaise } from './typedGoods'

type TypedQuantity = {
  /** No more than this can have been typed too much. */
  readonly qty: Quantity
  /** In the books of this day it is put right. */
  readonly date: IsoDay
  /** These goods began with their product, and were no profit. */
  readonly isFirst?: true
  /** By now only far fewer can have been mistyped. More hide no loss, whenever they are found. */
  readonly isOld?: boolean
  /** So many of them came with a double that was merged into the product, which has others. */
  readonly ofDouble?: Quantity
  /** What had bought them, if they named it. */
  readonly boughtBy?: RecordId
  /** That was deleted, or turned out to be something else. */
  readonly isUnpaid?: boolean
}

/** Whether so many more or fewer may put it right. Only first goods may be more: any others are a surplus either way. */
export function mayPutRight(step: Quantity, { qty, isFirst, isOld }: TypedQuantity): boolean {
  if (step > 0) return isFirst === true
  return step < 0 && !exceeds(-step, qty) && (!isOld || areFarApart(qty + step, qty))
}

/** Whether just the goods of a double are missing: whoever typed them had counted what was there under the other name. */
export const wereCountedTwice = (step: Quantity, { ofDouble }: TypedQuantity): boolean =>
  step < 0 && ofDouble !== undefined && roundQty(step + ofDouble) === 0

/** The quantity of a product that was typed last, as long as it may still be put right by an answer. */
export function lastTyped(
  product: Product,
  books: PurchaseBooks,
  today: IsoDay,
  { booksClosedThrough = '' }: Partial<Pick<BusinessSettings, 'booksClosedThrough'>>,
): TypedQuantity | undefined {
  const since = addDays(today, -PUT_RIGHT_WITHIN_DAYS)
  const offeredSince = addDays(today, -OFFERED_DAYS)
  const began = dayOfFirstGoods(product, books.stockMoves)
  const moves = movesOfProduct(product.id, books.stockMoves)
  const double = lastDouble(product, moves)
  const typedOn = laterDay(began ?? '', double?.date ?? '')
  if (typedOn) {
    const qty = firstQtyNow(product, books.stockMoves)
    const ofDouble = double && double.qty < product.stock ? double.qty : undefined
    const isOffered = typedOn >= offeredSince
    // On the day itself nobody has to be asked.
    return isOffered && began !== today
      ? { qty, date: today, isFirst: true, isOld: typedOn < since, ofDouble }
      : undefined
  }
  if (wasLeftEmpty(product, moves) && dayOfProduct(product) >= offeredSince)
    return { qty: 0, date: today, isFirst: true }

  // What is missing today can't be taken off a quantity that was typed in another unit.
  const [last] = looksThatStand(moves)
  if (!last || last.countedAnew || last.qty <= 0 || last.broughtIn !== undefined || last.date < since)
    return undefined
  const { qty, date, boughtBy } = last
  if (boughtBy) return { qty, date: today, boughtBy, isUnpaid: !purchaseNamed(boughtBy, books) }
  // They were a profit of their day, which is to lose it again.
  const isOpen = date < today && date > booksClosedThrough
  return isOpen && isRaise(last) && isCostSince(last, product, moves) ? { qty, date } : undefined
}

/** Whether goods came in before anybody had told how many were there: some may have been from the start. */
const wasLeftEmpty = (product: Product, moves: readonly StockMove[]): boolean =>
  product.trackStock &&
  anchorOf(product, moves).qty <= 0 &&
  looksThatStand(moves).length === 0 &&
  moves.some(bringsGoods)

/**
 * What was typed or counted, the latest first. Whoever has typed a quantity back to what it was stands where he stood before: he may not
 * have seen until then what the books took the difference for.
 */
function looksThatStand(moves: readonly StockMove[]): readonly StockMove[] {
  const looks = moves.filter((move) => isLookAtShelf(move) || move.countedAnew).sort(newestFirst)
  let [step, takenBack] = [0, 0]
  for (const [index, look] of looks.entries()) {
    const { qty, date, broughtIn, boughtBy, countedAnew } = look
    const isExplained = broughtIn !== undefined || boughtBy !== undefined || countedAnew || onlyMakesUp(look)
    if (qty === 0 || isExplained) break
    step = roundQty(step + qty)
    // What went on the day of a surplus has put that right already.
    if (step === 0 && looks[index + 1]?.date !== date) takenBack = index + 1
  }
  return looks.slice(takenBack)
}

/** Fewer goods on that day would have given later ones another average, and their sales another profit. */
function isCostSince(raise: StockMove, product: Product, moves: readonly StockMove[]): boolean {
  const costs = costsAlong(anchorOf(product, moves), moves)
  return moves.every((move) => oldestFirst(move, raise) < 0 || costs.get(move.id) === costs.get(raise.id))
}

/** When the quantity was typed with which a product began. Nothing once somebody has found another than the books had. */
export function dayOfFirstGoods(product: Product, stockMoves: Books['stockMoves']): IsoDay | undefined {
  const { id, trackStock, createdAt } = product
  const moves = movesOfProduct(id, stockMoves).filter(movesGoods)
  // Where a count has found a difference since, typing may take that back.
  const isOther = (move: StockMove) => isLookAtShelf(move) && move.broughtIn === undefined
  if (!trackStock || looksThatStand(moves).some(isOther)) return undefined
  if (anchorOf(product, moves).qty > 0) return createdAt && isoDay(Date.parse(createdAt))
  // He may also have typed that there is nothing, of goods that the books have.
  const typed = movesOfProduct(id, stockMoves).filter(
    (move) => isLookAtShelf(move) && move.reason === 'adjust' && move.broughtIn !== undefined,
  )
  return typed.map(({ date }) => date).sort()[0]
}

/** The first goods of the double that was merged into this product last, of whose moves `moves` are all. */
function lastDouble(
  product: Product,
  moves: readonly StockMove[],
): Pick<TypedQuantity, 'date' | 'qty'> | undefined {
  const doubles = (product.mergedIds ?? NO_ROWS).flatMap((id) => {
    const own = movesBeside({ mergedFrom: id }, moves)
    // Nothing tells when it was typed: by its first move at the latest, or by the merge.
    const [createdAt] = own.flatMap((move) => move.createdAt ?? NO_ROWS).sort()
    const double = { ...product, createdAt, costAnchor: anchorApart(id, mergedBack(moves)) }
    const date = double.costAnchor && dayOfFirstGoods(double, own)
    return date ? { date, qty: firstQtyNow(double, own) } : NO_ROWS
  })
  return doubles.sort((a, b) => compareText(b.date, a.date))[0]
}
