/**
 * Goods whose cost nobody had typed, as on the shelf with which a shop begins. The first bill that tells one speaks for them as
 * well, as if somebody had typed it right before. It says so by a move of its own, which goes and comes back with it.
 */
import { haveArrived } from '@/books/frame/arrival'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { goodsUnnamed } from '@/core/accounting/firstGoods'
import { tellsOfGoods } from '@/core/money/openingBalances'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import { anchorOf } from '@/core/stock/costAnchor'
import { isByHand, isToldCost, type StockMove } from '@/core/stock/stockMove'
import { averageCost, gainByTyping, movesBefore } from '@/core/stock/valuation'
import { isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'
import { getData, storedRow } from '@/store/state/snapshot'
import { followedMoves, followedProduct, movesAfter } from './deletedGoods'

type Change = { readonly removed: readonly StockMove[]; readonly written: readonly StockMove[] }

/** The change together with what it changes of that. */
export function withToldCosts<Given extends Change>(change: Given): Given {
  if (!haveArrived('stockMoves')) return change
  const given = [...change.removed, ...change.written]
  const billed = given.filter(({ purchaseId }) => purchaseId)
  // Goods of several products may be parted again: what was told of them until they were one stays with their bill.
  const ids = new Set(
    billed.map(({ productId }) => productId).filter((id) => !followedProduct(id)?.mergedIds),
  )
  if (ids.size === 0) return change
  const unnamed = { left: unnamedBeside([...ids]) }
  const told = [...ids].map((id) => toldAnew(id, change, unnamed))
  const stale = told.flatMap(({ removed }) => removed)
  const come = told.flatMap(({ written }) => written)
  const isOther = (move: StockMove) => !isToldCost(move) || !ids.has(move.productId)
  if (stale.length + come.length === 0 && billed.every(isOther)) return change
  return {
    ...change,
    removed: [...change.removed.filter(isOther), ...stale],
    written: [...change.written.filter(isOther), ...come],
  }
}

/** How much of these goods the opening figures may stand for: until somebody writes them down, for all. */
function unnamedBeside(productIds: readonly RecordId[]): MoneyAmount {
  const { settings, ...books } = getData()
  if (!tellsOfGoods(settings?.opening)) return Infinity
  const told = productIds.flatMap((id) => followedMoves(id).filter(isToldCost))
  return goodsUnnamed(settings?.opening, books) + sumOf(told, ({ ofOpening = 0 }) => ofOpening)
}

/** What told the cost of a product's first goods so far, and what does after the change, unless that is the same. */
function toldAnew(productId: RecordId, { removed, written }: Change, unnamed: { left: MoneyAmount }): Change {
  const product = followedProduct(productId)
  const before = followedMoves(productId)
  const known = before.filter(isToldCost)
  const anchor = product && anchorOf(product, before)
  const isUnknown = anchor?.cost === 0 && !product?.costsNothing
  const isSettled = known.length === 0 ? !isUnknown : known.some(({ date }) => isInClosedPeriod(date))
  if (!product || !anchor || isSettled) return { removed: NO_ROWS, written: NO_ROWS }
  const come = written.filter((move) => move.productId === productId && !isToldCost(move))
  // What was counted or typed has its cost from the others, and may have it from this very bill.
  const after = movesAfter(before, [...removed, ...come, ...known], come).map((move) =>
    isByHand(move) ? { ...move, unitCost: undefined } : move,
  )
  const bill = after.find(({ purchaseId, qty, unitCost }) => purchaseId && qty > 0 && unitCost)
  // Books from before this was known go on as they were, until somebody corrects that bill.
  const mayTell = isUnknown && bill && (known.length > 0 || come.includes(bill)) && !isPutRight(bill)
  const shelf = mayTell && averageCost(anchor, movesBefore(bill, after))
  const isTold = shelf && shelf.cost === 0 && shelf.onHand > 0
  const anew = isTold ? [toldBy(bill, product.name)] : NO_ROWS
  const costed = anew.map((move) => {
    const gain = gainByTyping(move, anchor, after)
    const ofOpening = clamp(gain, 0, unnamed.left)
    unnamed.left -= ofOpening
    return { ...move, ofOpening, revaluedBy: gain - ofOpening }
  })
  const isSame = (move: StockMove) => {
    const stored = storedRow('stockMoves', move.id)
    return isEqual(stored, { ...stored, ...move })
  }
  return {
    removed: known.filter(({ id }) => !costed.some((move) => move.id === id && isSame(move))),
    written: costed.filter((move) => !isSame(move)),
  }
}

const toldId = ({ id }: StockMove): RecordId => `${id}-told`

/** Somebody has said since that the goods had cost something else. That is no longer the bill's. */
function isPutRight(bill: StockMove): boolean {
  const told = storedRow('stockMoves', toldId(bill))
  return told !== undefined && !isToldCost(told)
}

function toldBy(bill: StockMove, note: string): StockMove {
  const { purchaseId, productId, date, createdAt = isoTime(), unitCost: typedCost } = bill
  const place = { id: toldId(bill), date, createdAt: isoTime(Date.parse(createdAt) - 1) }
  return { ...place, purchaseId, productId, qty: 0, reason: 'adjust', note, typedCost }
}
