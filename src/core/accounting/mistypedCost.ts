/**
 * A cost that was mistyped with the quantity of goods, the first of a product or more of them, and is put right. On the day
 * itself nobody has to be asked.
 */
import type { Books } from '@/core/books'
import { mayBeSlip } from '@/core/catalogue/pieceOrPack'
import type { Product } from '@/core/catalogue/product'
import { byId, NO_ROWS } from '@/core/records/lists'
import { newestFirst, oldestFirst, type RecordId } from '@/core/records/record'
import type { BusinessSettings } from '@/core/settings/settings'
import { anchorNow, anchorOf, firstCostIn, unitsOfFirst } from '@/core/stock/costAnchor'
import { anchorApart, mergedBack, movesBeside } from '@/core/stock/merge/shelvesApart'
import { lastResizes } from '@/core/stock/recounts'
import {
  countsAnew,
  inShelfOrder,
  isByHand,
  isLookAtShelf,
  isOfMerge,
  movesOfProduct,
  type StockMove,
  typedCosts,
} from '@/core/stock/stockMove'
import { setsCost } from '@/core/stock/valuation'
import { addDays, type IsoDay, isoDay } from '@/core/values/days'
import { isSameUnitCost, type MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import {
  isCostPaid,
  leftOf,
  movesByPurchaseNamed,
  OFFERED_DAYS,
  PUT_RIGHT_WITHIN_DAYS,
  type PurchaseBooks,
  purchaseNamed,
  typedWorth,
} from './boughtByAmount'
import { dayFirstNamed, dayOfProduct, firstGoodsOf } from './firstGoods'
import { isRaise } from './typedGoods'

type Closing = Partial<Pick<BusinessSettings, 'booksClosedThrough'>>

/** In packs that turned out to hold more, or fewer, the goods are the same. */
const movesButResizes = (productId: RecordId, stockMoves: Books['stockMoves']): readonly StockMove[] =>
  movesOfProduct(productId, stockMoves).filter(({ packsNow }) => !packsNow)

/** The move that types a cost together with more goods. */
export const costIdOf = (raiseId: RecordId): RecordId => `${raiseId}-cost`

/** Somebody has typed another cost for the product itself. */
const isTypedCost = ({ typedCost }: StockMove): boolean => typedCost !== undefined

/** Nobody has typed another since, or counts the goods in another unit. */
const lastTypedCost = (moves: readonly StockMove[]) =>
  moves.filter((move) => isTypedCost(move) || move.countedAnew).sort(newestFirst)[0]

const isBought = (move: StockMove) => move.reason === 'purchase' && move.qty > 0 && setsCost(move)

/** Sold, used up or written off: more than a look at the shelf. */
const hasGone = (move: StockMove) => move.qty < 0 && !isLookAtShelf(move)

/** Goods that came with their product, or turned out never to have been there, among others that have another cost. */
export const isAtFirstCost = (move: StockMove, product: Product, stockMoves: Books['stockMoves']): boolean =>
  move.broughtIn !== undefined &&
  move.unitCost !== undefined &&
  isSameUnitCost(move.unitCost, firstCostIn(move, product, stockMoves))

/** Whether goods of a product have come at another cost than the first. Those that came back had been there. */
export const bringsOtherCost = (move: StockMove): boolean =>
  setsCost(move) && !countsAnew(move) && move.reason !== 'return' && !move.siteIssueId

/** Found or typed in at what the others had cost by then, they follow these. */
export const isAtCostThen = (move: StockMove, stockMoves: Books['stockMoves']): boolean =>
  isByHand(move) &&
  (move.broughtIn ?? move.boughtBy) === undefined &&
  !byId(typedCosts(stockMoves).get(move.productId)).has(costIdOf(move.id))

/**
 * The earliest goods that were typed in since a bill or somebody has set the product's cost, if that had been mistyped with
 * them. From the next day on, another cost is a new price, unless all goods of a purchase come to just what was paid by it.
 * One of which nothing is left pays for no more.
 */
export function mistypedRaise(
  productId: RecordId,
  newCost: MoneyAmount,
  books: PurchaseBooks,
  today: IsoDay,
): StockMove | undefined {
  const moves = movesButResizes(productId, books.stockMoves)
  const costed = [lastTypedCost(moves), ...moves.filter(isBought)]
  const isLater = (raise: StockMove) => costed.every((move) => !move || oldestFirst(move, raise) < 0)
  const isMistyped = ({ id, boughtBy = '', date, unitCost = 0 }: StockMove): boolean => {
    const purchase = purchaseNamed(boughtBy, books)
    if (!purchase) return date === today && moves.some((move) => move.id === costIdOf(id))
    if (isCostPaid({ boughtBy }, books)) return false
    const typed = movesByPurchaseNamed(books.stockMoves).get(boughtBy) ?? []
    const own = typed.filter((move) => move.productId === productId && move.unitCost === unitCost)
    const qty = sumOf(own, (move) => move.qty)
    const worth = sumOf(typed, (move) => typedWorth(move)) + qty * (newCost - unitCost)
    const isAsPaid = Math.abs(worth - purchase.amount) <= qty
    const since = isAsPaid ? addDays(today, -PUT_RIGHT_WITHIN_DAYS) : today
    const isPaidUp = newCost > unitCost && leftOf(purchase, books) === 0
    return !isPaidUp && own.every((move) => move.date >= since)
  }
  return moves.filter((move) => isRaise(move) && isLater(move) && isMistyped(move)).sort(oldestFirst)[0]
}

/**
 * The cost that was typed last for a product, with its first goods, with more of them or for those that were there, where only
 * an answer can tell whether the new one puts it right: some have gone on another day or at that cost, or something was bought
 * since. While all of them are there, nobody is asked about another price, but about a slip: a phone without a line may have sold some
 * at that.
 */
export function costInDoubt(
  product: Product,
  newCost: MoneyAmount,
  books: PurchaseBooks,
  today: IsoDay,
  closing: Closing,
): MoneyAmount | undefined {
  const { stockMoves } = books
  const moves = movesButResizes(product.id, stockMoves)
  const raise = raiseInDoubt(product.id, books, today, closing)
  if (!raise) {
    const [merged] = firstGoodsInDoubt(product, newCost, stockMoves, today, closing)
    const first = merged?.unitCost ?? firstCostInDoubt(product, newCost, stockMoves, today, closing)
    const typed = typedCostsInDoubt(product, newCost, stockMoves, today, closing)
    const last = typed.at(-1)?.typedCost
    const isAsked = mayBeSlip(newCost, last, product.packs) || isTaken(typed, moves)
    return first ?? (isAsked ? last : undefined)
  }
  const { date, unitCost = 0 } = raise
  const since = moves.filter((move) => inShelfOrder(raise, move) < 0)
  const isEarlier =
    date < today && (since.some(hasGone) || !unitCost || mayBeSlip(unitCost, newCost, product.packs))
  return isEarlier || since.some(isBought) ? unitCost : undefined
}

/** The goods with which the product's cost was typed last, as long as it may still be put right by an answer. */
export function raiseInDoubt(
  productId: RecordId,
  books: PurchaseBooks,
  today: IsoDay,
  { booksClosedThrough = '' }: Closing,
): StockMove | undefined {
  const moves = movesButResizes(productId, books.stockMoves)
  const typed = lastTypedCost(moves)
  const raise = typed && moves.find((move) => isRaise(move) && costIdOf(move.id) === typed.id)
  if (!raise || raise.date < addDays(today, -OFFERED_DAYS) || raise.date <= booksClosedThrough)
    return undefined
  return isCostPaid(raise, books) ? undefined : raise
}

/** The cost with which a product began, if it may still be put right by an answer. */
export function firstCostInDoubt(
  product: Product,
  newCost: MoneyAmount,
  stockMoves: Books['stockMoves'],
  today: IsoDay,
  { booksClosedThrough = '' }: Closing,
): MoneyAmount | undefined {
  const { trackStock } = product
  const moves = movesButResizes(product.id, stockMoves)
  // An empty double has left its goods as they were.
  const isShared = moves.some(({ mergeId }) => mergeId)
  const { qty, cost } = firstGoodsOf(product, stockMoves)
  const began = dayFirstNamed(product, stockMoves)
  const hasBills = moves.some((move) => isBought(move) || move.purchaseReturnId)
  const last = lastTypedCost(moves)
  const typed = last?.typedCost ?? cost / unitsOfFirst(product, stockMoves)
  const isEarlier = began < today && (moves.some(hasGone) || mayBeSlip(newCost, typed, product.packs))
  const isClosed = (move: StockMove) => move.date <= booksClosedThrough
  // Beside bills or in an older unit, a cost that was typed since stands in the way, and so does what came in or was put right at any
  // but the first, unless it can follow that.
  const isInTheWay = (move: StockMove) =>
    isTypedCost(move)
      ? hasBills || last?.countedAnew || isClosed(move)
      : !(move.purchaseId ?? move.purchaseReturnId) &&
        !isAtFirstCost(move, product, stockMoves) &&
        (isClosed(move) || !isAtCostThen(move, stockMoves)) &&
        (bringsOtherCost(move) || (move.broughtIn !== undefined && move.unitCost !== undefined))
  const isTold = trackStock && !isShared && qty > 0 && cost > 0 && !moves.some(isInTheWay)
  return isTold && (hasBills || isEarlier) && began >= addDays(today, -OFFERED_DAYS) ? typed : undefined
}

/**
 * The first goods of two products that are one by now, where another cost puts theirs right if somebody says so: each as it stood on its
 * own shelf. Only a slip tells whose cost it was.
 */
export function firstGoodsInDoubt(
  product: Product,
  newCost: MoneyAmount,
  stockMoves: Books['stockMoves'],
  today: IsoDay,
  { booksClosedThrough = '' }: Closing,
): readonly StockMove[] {
  const { id: productId, trackStock, mergedIds = NO_ROWS, packs, createdAt } = product
  const moves = movesOfProduct(productId, stockMoves)
  const merges = mergedBack(moves)
  const isInTheWay = (move: StockMove) =>
    (isTypedCost(move) && !isOfMerge(move)) ||
    (move.broughtIn !== undefined && move.qty !== 0) ||
    Boolean(move.countedAnew ?? move.packsNow)
  const isOfTwo = merges.length === 1 && mergedIds.length === 1 && merges.every(({ qty }) => qty > 0)
  if (!trackStock || !isOfTwo || moves.some(isInTheWay)) return NO_ROWS
  const slips = [undefined, ...mergedIds].flatMap((mergedFrom): StockMove | readonly StockMove[] => {
    const id = mergedFrom ?? productId
    const { qty, cost: unitCost } = anchorApart(id, merges) ?? { qty: 0, cost: 0 }
    if (qty < 0 || unitCost <= 0 || !mayBeSlip(newCost, unitCost, packs)) return NO_ROWS
    // Nothing tells when the other was typed: by its first move at the latest, or by the merge.
    const days = mergedFrom ? movesBeside({ mergedFrom }, moves).map((move) => move.date) : NO_ROWS
    const [date = dayOfProduct(product)] = [...days].sort()
    return { id, productId, mergedFrom, qty, unitCost, date, createdAt, reason: 'adjust' }
  })
  const since = addDays(today, -OFFERED_DAYS)
  const isOpen = slips.every(({ date }) => date >= since && date > booksClosedThrough)
  const cost = slips[0]?.unitCost
  // Where one had none, the merge has told that of the other.
  const areAlike =
    slips.every(({ unitCost }) => unitCost === cost) &&
    moves.every(({ typedCost = cost }) => typedCost === cost)
  return isOpen && areAlike && slips.some(({ qty }) => qty > 0) ? slips : NO_ROWS
}

/**
 * What a piece of the first goods had cost until their packs turned out to hold more, or fewer. Where somebody has typed that back: what
 * it had cost until then, for the rest of the day. Nothing once a bill or a new price tells of another.
 */
export function firstCostsBefore(
  product: Product,
  stockMoves: Books['stockMoves'],
  today: IsoDay,
): readonly MoneyAmount[] {
  const own = movesOfProduct(product.id, stockMoves)
  const cost = anchorOf(product, own).cost / unitsOfFirst(product, own)
  if (own.some(isTypedCost) || !isSameUnitCost(product.costPrice, cost)) return NO_ROWS
  const resizedAt = lastResizes(own)[0]?.createdAt
  const putRight = byId(own).get(costIdOf(product.id))?.mistypedCosts ?? NO_ROWS
  const since = resizedAt ? putRight.filter(({ correctedAt }) => correctedAt > resizedAt) : NO_ROWS
  if (since.length === 0) return [anchorNow(product, own).cost]
  return since.flatMap((each) => (isoDay(Date.parse(each.correctedAt)) === today ? each.cost : NO_ROWS))
}

/** Whether goods have gone or come since the first of some typed costs. Until then, it is simply typed anew. */
function isTaken([first]: readonly StockMove[], moves: readonly StockMove[]): boolean {
  const isSince = (move: StockMove) => first !== undefined && inShelfOrder(first, move) < 0
  return moves.some((move) => isSince(move) && (hasGone(move) || isBought(move)))
}

/**
 * The costs of goods that were there which this one puts right, if somebody says so: all that were typed since goods came, or
 * since the same was typed before.
 */
export function typedCostsInDoubt(
  { id: productId, trackStock, mergedIds }: Product,
  newCost: MoneyAmount,
  stockMoves: Books['stockMoves'],
  today: IsoDay,
  { booksClosedThrough = '' }: Closing,
): readonly StockMove[] {
  if (!trackStock || mergedIds) return NO_ROWS
  const moves = movesButResizes(productId, stockMoves)
  // In larger packs, what had seemed to be more may turn out to be fewer.
  const ofRaises = new Set(moves.flatMap(({ id, qty }) => (qty > 0 ? costIdOf(id) : NO_ROWS)))
  const stands = ({ id, date, typedCost }: StockMove) =>
    typedCost === undefined ||
    typedCost === newCost ||
    ofRaises.has(id) ||
    date < addDays(today, -OFFERED_DAYS) ||
    date <= booksClosedThrough
  const isFound = (move: StockMove) => move.reason === 'count' && isAtCostThen(move, stockMoves)
  const costed = moves
    .filter((move) => (bringsOtherCost(move) && !isFound(move)) || move.countedAnew)
    .sort(inShelfOrder)
  const last = costed.findLastIndex((move) => isTypedCost(move) || move.countedAnew)
  const upToLast = costed.slice(0, last + 1)
  return upToLast.slice(upToLast.findLastIndex(stands) + 1)
}
