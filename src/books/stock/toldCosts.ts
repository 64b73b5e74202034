/**
 * Goods whose cost nobody had typed, as on the shelf with which a shop begins. The first bill that tells one speaks for them as
 * well, as if somebody had typed it right before. It says so by a move of its own, which goes and comes back with it. So it does for
 * those that were sold before it and come back later: their sale knows no cost.
 */
import { haveArrived } from '@/books/frame/arrival'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { goodsUnnamed } from '@/core/accounting/firstGoods'
import type { Product } from '@/core/catalogue/product'
import { tellsOfGoods } from '@/core/money/openingBalances'
import { byId, NO_ROWS, perList } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { anchorOf } from '@/core/stock/costAnchor'
import { isOfSameTaker } from '@/core/stock/costsTaken'
import { onlyMakesUp } from '@/core/stock/foundGoods'
import { firstIdOf } from '@/core/stock/merge/mergedLine'
import { typedCostFor, unitsNow, unitsTruly } from '@/core/stock/recounts'
import {
  cameBy,
  dayOnShelf,
  inShelfOrder,
  isByHand,
  isOfMerge,
  isToldCost,
  mergesByProduct,
  type StockMove,
  toldId,
  toldOfFirst,
  typedCosts,
  writtenAt,
} from '@/core/stock/stockMove'
import {
  averageCost,
  type CostAnchor,
  type CostedMove,
  costsAlong,
  gainsByTyping,
  movesBefore,
  orderAmong,
  setsCost,
  takenShort,
} from '@/core/stock/valuation'
import { isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { clamp, roundHalfUp, sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { getData, storedRow } from '@/store/state/snapshot'
import { followedMoves, followedProduct, movesAfter, salesBehind } from './deletedGoods'

type Change = {
  readonly removed: readonly StockMove[]
  readonly written: readonly StockMove[]
  /** Stored moves that get another cost with it. */
  readonly following?: readonly StockMove[]
  readonly document?: InvoiceRecord
}

export const NO_CHANGE: Change = { removed: NO_ROWS, written: NO_ROWS }

/** The change together with what it changes of that. */
export function withToldCosts<Given extends Change>(planned: Given): Given {
  if (!haveArrived('stockMoves')) return planned
  const change = { ...planned, written: [...planned.written, ...toldBeforeMerge(planned)] }
  const given = [...change.removed, ...change.written]
  const billed = given.filter(
    (move) =>
      move.purchaseId ||
      move.packsNow ||
      move.typedCost !== undefined ||
      isUncostedBack(move) ||
      isBeforeFirstBill(move),
  )
  const ids = new Set(billed.map(({ productId }) => productId).filter((id) => !hasCommonCost(id)))
  if (ids.size === 0) return change
  const told = toldOf([...ids], (id, unnamed) => toldAnew(id, change, unnamed))
  const isOther = (move: StockMove) => !isToldCost(move) || !ids.has(move.productId)
  if (told.removed.length + told.written.length === 0 && billed.every(isOther)) return change
  const toldIds = new Set(told.written.map(({ id }) => id))
  const others = change.written
    .filter(isOther)
    .map((move) => (isUncostedBack(move) && toldIds.has(toldId(move)) ? { ...move, unitCost: 0 } : move))
  return {
    ...change,
    removed: [...change.removed.filter(isOther), ...told.removed],
    written: [...others, ...told.written],
  }
}

/** What is made and never bought has none among years of moves. */
const firstBill = perList((moves: readonly StockMove[]) =>
  moves.find(({ purchaseId, qty }) => purchaseId && qty > 0),
)

/** It changes how many of the first goods were there yet when their bill came. */
function isBeforeFirstBill(move: StockMove): boolean {
  const bill = firstBill(followedMoves(move.productId))
  return bill !== undefined && inShelfOrder(move, bill) < 0
}

/**
 * Goods of several products may be parted again: what was told of them until they were one stays with their bill. A merge of goods
 * without a cost has left no moves, and the first bill since tells it of all.
 */
const hasCommonCost = (productId: RecordId) => mergesByProduct(getData().stockMoves).has(productId)

/** What a bill has told before its goods became one with others follows the price of that bill. */
function toldBeforeMerge({ removed, written }: Change): readonly StockMove[] {
  return removed.flatMap((told) => {
    const { purchaseId, typedCost = 0, revaluedBy = 0, ofOpening = 0, leftUncosted } = told
    if (!isToldCost(told) || !hasCommonCost(told.productId)) return NO_ROWS
    const isBilled = (move: StockMove) =>
      move.purchaseId === purchaseId && move.qty > 0 && firstIdOf(move) === firstIdOf(told)
    const [before, after] = [removed.find(isBilled), written.find(isBilled)]
    if (!before?.unitCost || !after?.unitCost) return NO_ROWS
    const [from, to] = [before.unitCost, after.unitCost]
    const atNewPrice = (amount: MoneyAmount) => (amount * to) / from
    return withoutAbsent({
      ...told,
      id: told.id === toldId(before) ? toldId(after) : told.id,
      typedCost: atNewPrice(typedCost),
      revaluedBy: roundHalfUp(atNewPrice(revaluedBy)),
      ofOpening: roundHalfUp(atNewPrice(ofOpening)),
      leftUncosted: leftUncosted && roundHalfUp(atNewPrice(leftUncosted)),
    })
  })
}

/** Two phones may each have typed a first bill unseen by the other, and only the older one tells. */
export function toldUnseen(products: readonly Product[]): Change {
  const wrong = products.filter((product) => !isToldRight(product))
  const { removed, written } = toldOf(
    wrong.map(({ id }) => id),
    toldNow,
  )
  return { removed: [...removed, ...products.flatMap(toldTwice)], written }
}

/** A merge may have told it as well, unseen by whoever typed the first bill. The earlier of both stands. */
function toldTwice({ id }: Product): readonly StockMove[] {
  const typed = typedCosts(getData().stockMoves).get(id) ?? NO_ROWS
  const [byMerge, byBill] = [typed.filter(isOfMerge), typed.filter(isToldCost)]
  const isLater = (move: StockMove) => (other: StockMove) =>
    firstIdOf(other) === firstIdOf(move) && inShelfOrder(other, move) < 0
  return [
    ...byMerge.filter((move) => byBill.some(isLater(move))),
    ...byBill.filter((move) => byMerge.some(isLater(move))),
  ]
}

/** How much of such goods the opening figures may yet stand for. */
type Unnamed = { left: MoneyAmount }

/** The products whose told costs have been found right, with these moves and so much unnamed before them and after. */
const foundRight = new WeakMap<
  Product,
  { readonly moves: readonly StockMove[]; readonly unnamed: MoneyAmount; readonly left: MoneyAmount }
>()

/** What `toldAnew` gives where nothing else changes. Years of sales are not replayed again until one does. */
function toldNow(productId: RecordId, unnamed: Unnamed): Change {
  const [product, moves] = [followedProduct(productId), followedMoves(productId)]
  const right = product && foundRight.get(product)
  if (right?.moves === moves && right.unnamed === unnamed.left) {
    unnamed.left = right.left
    return NO_CHANGE
  }
  const before = unnamed.left
  const told = toldAnew(productId, NO_CHANGE, unnamed)
  const isRight = told.removed.length + told.written.length === 0
  if (product && isRight) foundRight.set(product, { moves, unnamed: before, left: unnamed.left })
  return told
}

export function isToldRight({ id }: Product): boolean {
  const { settings, stockMoves } = getData()
  if (hasCommonCost(id) || !typedCosts(stockMoves).get(id)?.some(isToldCost)) return true
  // For how much of these the written figures may stand depends on all other goods.
  if (tellsOfGoods(settings?.opening)) return false
  const { removed, written } = toldNow(id, { left: Infinity })
  return removed.length + written.length === 0
}

function toldOf(
  productIds: readonly RecordId[],
  toldOn: (productId: RecordId, unnamed: Unnamed) => Change,
): Change {
  const unnamed = { left: unnamedBeside(productIds) }
  // What is unnamed is shared out alike on every phone.
  const told = [...productIds].sort().map((id) => toldOn(id, unnamed))
  return {
    removed: told.flatMap(({ removed }) => removed),
    written: told.flatMap(({ written }) => written),
  }
}

/** How much of these goods the opening figures may stand for: until somebody writes them down, for all. */
function unnamedBeside(productIds: readonly RecordId[]): MoneyAmount {
  const { settings, ...books } = getData()
  if (!tellsOfGoods(settings?.opening)) return Infinity
  const told = productIds.flatMap((id) => followedMoves(id).filter(isToldAnew))
  return goodsUnnamed(
    settings?.opening,
    books,
    sumOf(told, ({ ofOpening = 0 }) => ofOpening),
  )
}

/** What was told in a closed period stands. */
const isToldAnew = (move: StockMove) => isToldCost(move) && !isInClosedPeriod(move.date)

/** What told the cost of a product's first goods so far, and what does after the change, unless that is the same. */
function toldAnew(
  productId: RecordId,
  { removed, written, following = [], document }: Change,
  unnamed: Unnamed,
): Change {
  const product = followedProduct(productId)
  const before = followedMoves(productId)
  const isKnown = before.some(isToldCost)
  const known = before.filter(isToldAnew)
  const anchor = product && anchorOf(product, before)
  const isUnknown = anchor?.cost === 0 && !product?.costsNothing
  if (!product || !anchor || !(isKnown || isUnknown)) return NO_CHANGE
  const come = [...written, ...following].filter((move) => move.productId === productId && !isToldCost(move))
  const comeIds = new Set(come.map(({ id }) => id))
  // What was told so far is among `known`, unless its day is closed.
  const gone = removed.filter((move) => !isToldCost(move))
  const planned = movesAfter(before, [...gone, ...come, ...known], come)
  // What was counted or typed has its cost from the others, and may have it from this very bill. So has what came back before any.
  const costedFirst = planned.find((move) => setsCost(move) && !isBack(move) && !isByHand(move))
  const isOfOthers = (move: StockMove) =>
    !move.unitCost || (costedFirst && inShelfOrder(move, costedFirst) < 0)
  const after = planned.map((move) => {
    if (isByHand(move)) return { ...move, unitCost: undefined }
    return isBack(move) && isOfOthers(move) ? { ...move, unitCost: 0 } : move
  })
  const bill = after.find(({ purchaseId, qty, unitCost }) => purchaseId && qty > 0 && unitCost)
  // Books from before this was known go on as they were, until somebody corrects that bill.
  const isAnew = isKnown || comeIds.has(bill?.id ?? '')
  const ids = new Set(after.map(({ id }) => id))
  const told: StockMove[] = []
  const tell = (move: StockMove, typedCost: MoneyAmount | undefined) => {
    if (typedCost && !isInClosedPeriod(move.date))
      told.push(toldBy(move, { purchaseId: bill?.purchaseId, typedCost, note: product.name }))
  }
  // Where somebody has said since that the goods had cost something else, that is no longer the bill's.
  const isPutRight = after.some((move) => bill && move.id === toldId(bill) && !isToldCost(move))
  const isToTell = isUnknown && bill && !isPutRight
  if (isToTell) {
    // What was baked of them learns it as well, and so does a sale that took them with others which were yet to come: it has one cost
    // for all. What a bill had brought for nothing before this one has cost nothing. They may have been counted in another unit then.
    const short = takenWithBilled(anchor, bill, after)
    const first = after.find((move) => isBilled(move) || isOpenRun(move) || move.id === short) ?? bill
    const { date, movedOn, createdAt, foundAt, unitUntil } = first
    // What a count takes off again for a bill had come with that.
    const others = after.filter((move) => !onlyMakesUp(move))
    const earlier = movesBefore(first, others)
    const { cost, onHand } = averageCost(anchor, earlier)
    const firstCost = (bill.unitCost ?? 0) * (unitsNow(first, after) / unitsTruly(bill, after))
    const hasFirst = onHand > 0 || after.some((move) => isFirstTyped(move) && !earlier.includes(move))
    // An older sale may turn out to have left some, or a bill may be gone that had told their cost.
    const had = averageCost(anchor, movesBefore(first, before))
    const isNews =
      isAnew || had.onHand <= 0 || had.cost > 0 || short !== takenWithBilled(anchor, bill, before)
    if (isNews && cost === 0 && hasFirst) {
      const since = movesBefore(bill, others).slice(earlier.length)
      // A closed day stays as it is: what is left of them learns it now, together with what bills have brought since.
      if (isInClosedPeriod(date)) tell(bill, averageCost({ qty: onHand, cost: firstCost }, since).cost)
      else tell({ ...bill, date, movedOn, createdAt, foundAt, unitUntil }, firstCost)
    }
  }
  const salesOf = salesBehind(document, written)
  const ofBacks = new Set(before.filter(isBack).map(toldId))
  const ofFirst = before.filter(({ id }) => !ofBacks.has(id))
  const typed = typedAnew(planned, toldOfFirst(ofFirst), toldOfFirst([...after, ...told]))
  const costed = after.map((move) => typed.find(({ id }) => id === move.id) ?? move)
  if (isToTell) {
    const isToldBack = (move: StockMove) =>
      isUncostedBack(move) && !ids.has(toldId(move)) && (isAnew || comeIds.has(move.id))
    // What they had cost is the average, which they leave as it was.
    const costs = costsAlong(
      anchor,
      [...costed, ...told].map((move) => (isToldBack(move) ? { ...move, unitCost: undefined } : move)),
    )
    // What was sold once a bill had brought it for nothing comes back for nothing.
    const sinceBilled = after.slice(after.findIndex(isBilled))
    const freeSales = new Set(
      sinceBilled.flatMap(({ id, invoiceId }) => (costs.get(id) === 0 ? invoiceId : [])),
    )
    const isFree = (back: StockMove) => salesOf(back).some((id) => freeSales.has(id))
    for (const move of after.filter(isToldBack)) {
      // As its paper tells it. Of a box that turned out to hold more, a piece costs less.
      const cost = (costs.get(move.id) ?? 0) * (unitsNow(move, after) / unitsTruly(move, after))
      if (!isFree(move)) tell(move, cost)
    }
  }
  // What came back at a cost of its own has brought that into the books.
  const ownBacks = byId(planned.filter((move) => isBack(move) && move.unitCost))
  const gains = gainsByTyping(anchor, [...costed.map((move) => ownBacks.get(move.id) ?? move), ...told])
  const valued = told.map((move) => {
    const gain = gains.get(move.id) ?? 0
    const had = bill ? hadAtFirst(move, gain, { anchor, bill, moves: costed, salesOf }) : gain
    const ofOpening = heldOf(had, unnamed)
    return {
      ...move,
      ofOpening,
      revaluedBy: gain - ofOpening,
      ...(had !== gain && { leftUncosted: had - gain }),
    }
  })
  const isSame = (move: StockMove) => {
    const stored = storedRow('stockMoves', move.id)
    return isEqual(stored, { ...stored, ...move })
  }
  const isOther = (move: StockMove) => isFirstTyped(move) && !typed.includes(move)
  return {
    removed: [
      ...known.filter(({ id }) => !valued.some((move) => move.id === id && isSame(move))),
      ...planned.filter(isOther),
    ],
    written: [
      ...valued.filter((move) => !isSame(move)),
      ...typed.filter((move) => !planned.includes(move)).map((move) => valuedAnew(move, unnamed)),
    ],
  }
}

type Telling = {
  readonly anchor: CostAnchor
  readonly bill: StockMove
  readonly moves: readonly StockMove[]
  readonly salesOf: (back: StockMove) => readonly RecordId[]
}

/**
 * What the owner had at first of the goods whose cost a bill tells. Where those of the bill itself had been found before the books were
 * closed, it stands after the sales since: what these took was there, too. And what comes back of a closed sale is none of his if its
 * cost has been booked since.
 */
function hadAtFirst(
  told: StockMove,
  gain: MoneyAmount,
  { anchor, bill, moves, salesOf }: Telling,
): MoneyAmount {
  const { foundAt } = bill
  const day = foundAt && isoDay(Date.parse(foundAt))
  const found = day && day < dayOnShelf(bill) ? { ...bill, movedOn: day, createdAt: foundAt } : bill
  const inLine = orderAmong(moves)
  const since = moves.filter((move) => inLine(move, found) > 0 && inLine(move, bill) < 0)
  const back = moves.find((move) => move !== bill && toldId(move) === told.id)
  if (back) {
    const saleIds = salesOf(back)
    const short = takenShort(anchor, moves)
    const isCosted = (move: StockMove) => short.has(move.id) || since.includes(move)
    return moves.some((move) => saleIds.includes(move.invoiceId ?? '') && isCosted(move)) ? 0 : gain
  }
  // Whoever has counted may have approved it later.
  const isLook = (move: StockMove) =>
    isFoundMore(move) && (move.shelfCount?.at ?? writtenAt(move)) <= (foundAt ?? '')
  const seen = moves.findLast(isLook)
  // On the day of its bill, a count may stand on either side of what this tells.
  if (found === bill && !(seen && inLine(seen, told) < 0)) return gain
  // All that had come by then was found, also what only made up for a shortage.
  const look = seen ?? found
  const there = { ...look, qty: Math.max(0, averageCost(anchor, movesBefore(look, moves)).onHand) }
  const come = moves.filter((move) => inLine(move, look) >= 0 && inLine(move, bill) < 0)
  const had = [there, ...come.filter((move) => isFirstTyped(move) || isFoundMore(move))]
  const cost = { ...bill, typedCost: bill.unitCost }
  return roundHalfUp(sumOf(had, (goods) => goods.qty * typedCostFor(goods, cost, moves)))
}

const isFoundMore = (move: StockMove) => isByHand(move) && move.qty > 0

/** Typed or counted as goods with which the product began, or taken back of them. */
const isFirstTyped = (move: StockMove) => isByHand(move) && move.broughtIn !== undefined

/**
 * What was typed of the first goods on a later day than that of their first bill costs what this tells, whichever of both was written
 * first. Once no bill tells it, nobody knows it.
 */
function typedAnew(
  moves: readonly StockMove[],
  toldBefore: StockMove | undefined,
  told: StockMove | undefined,
): readonly StockMove[] {
  const inLine = orderAmong(moves)
  const newPrices = moves.filter(({ id, typedCost }) => typedCost !== undefined && id !== told?.id)
  return moves.filter(isFirstTyped).map((move) => {
    // Somebody had said by then what all of them cost.
    if (newPrices.some((price) => inLine(price, move) < 0)) return move
    const { unitCost } = move
    const cost = told && inLine(told, move) < 0 ? typedCostFor(move, told, moves) : undefined
    // What was typed beside other bills went at the average.
    const isAsTold = toldBefore?.typedCost === told?.typedCost && (!told || !cost === !unitCost)
    return isAsTold || (cost ?? 0) === (unitCost ?? 0) ? move : { ...move, unitCost: cost }
  })
}

/** With what it is worth at another cost. */
function valuedAnew(move: StockMove, unnamed: Unnamed): StockMove {
  const { qty, unitCost = 0, broughtIn = 0, ofOpening = 0 } = move
  unnamed.left += ofOpening - broughtIn
  const worth = roundHalfUp(qty * unitCost)
  return withoutAbsent({
    ...move,
    broughtIn: worth - heldOf(worth, unnamed),
    ofOpening: worth || undefined,
  })
}

/** How much of such a worth the opening figures stand for. */
function heldOf(worth: MoneyAmount, unnamed: Unnamed): MoneyAmount {
  const held = unnamed.left === Infinity ? worth : clamp(worth, 0, unnamed.left)
  unnamed.left -= held
  return held
}

const isBilled = ({ purchaseId, qty }: StockMove) => purchaseId && qty > 0

const isOpenRun = ({ productionId, qty, date }: StockMove) =>
  productionId && qty < 0 && !isInClosedPeriod(date)

/** The first move of the document that took what was left of such goods together with some that the bill has yet to bring. */
function takenWithBilled(
  { qty }: CostAnchor,
  bill: StockMove,
  moves: readonly StockMove[],
): RecordId | undefined {
  let onHand = qty
  let taken: { first: CostedMove; held: Quantity } | undefined
  let short: typeof taken
  for (const move of movesBefore(bill, moves)) {
    if (move.evensOut || onlyMakesUp(move)) continue
    if (!taken || !isOfSameTaker(taken.first, move)) taken = { first: move, held: onHand }
    const left = roundQty(onHand + move.qty)
    if (left >= 0) short = undefined
    else if (onHand >= 0) short = taken
    onHand = left
  }
  return short && short.held > 0 && !isInClosedPeriod(short.first.date) ? short.first.id : undefined
}

const isBack = ({ reason, qty }: StockMove) => reason === 'return' && qty > 0

/** Goods that come back from a sale which has no cost, as from before the first bill. */
const isUncostedBack = (move: StockMove) => isBack(move) && !move.unitCost

/** Right before a bill, or the first run that took such goods, and right after goods that came back. */
function toldBy(
  move: StockMove,
  told: Required<Pick<StockMove, 'typedCost' | 'note'>> & Pick<StockMove, 'purchaseId'>,
): StockMove {
  const { productId, date, movedOn, unitUntil } = move
  const at = Date.parse(cameBy(move) || isoTime()) + (move.purchaseId ? -1 : 1)
  const place = { id: toldId(move), date, movedOn, createdAt: isoTime(at), unitUntil }
  return withoutAbsent({ ...place, ...told, productId, qty: 0, reason: 'adjust' })
}
