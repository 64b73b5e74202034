/** What a product's stock costs, replayed from its moves. */
import type { Product } from '@/core/catalogue/product'
import { perList, perRecord, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type IsoTime, isoDay, isoTime, laterDay } from '@/core/values/days'
import { type MoneyAmount, roundUnitCost, unitCostSlack } from '@/core/values/money'
import { roundHalfUp, roundTo, sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import { dayOnShelf, inShelfOrder } from './stockMove'
import { inTrueSizes, type SizedMove, withWhole } from './trueSizes'

/** Stock and unit cost before a product's first move. Written once; every replay starts here. */
export type CostAnchor = { readonly qty: number; readonly cost: MoneyAmount }

/** As it is replayed, or as it is stored. */
export type CostedMove = SizedMove & {
  /** In a replay, for goods on several lines of a bill, as where some came for free: what one has cost on all of them. */
  readonly costOnBill?: MoneyAmount
}

/** What each of the pieces has cost of which its paper speaks. */
export const costOnPaper = ({ sized }: CostedMove, cost: MoneyAmount): MoneyAmount =>
  sized === undefined ? cost : roundTo(cost * sized, 6)

/** Half of the thousandth to which stock is kept. */
export const STOCK_TOLERANCE = 0.0005

/** Whether a quantity is more than there is, by enough to show in the stock. */
export function exceeds(qty: number, available: number): boolean {
  return qty > available + STOCK_TOLERANCE
}

/** The cost of one unit after goods have come in. An empty or overdrawn shelf takes their cost outright. */
export function blendedCost(
  heldQty: number,
  heldCost: MoneyAmount,
  incomingQty: number,
  incomingCost: MoneyAmount,
): MoneyAmount {
  if (incomingQty <= 0) return heldCost
  if (heldQty <= 0) return incomingCost
  const qty = heldQty + incomingQty
  return roundUnitCost((heldQty * heldCost + incomingQty * incomingCost) / qty, qty)
}

/** From the first such move on, the average no longer follows what is typed as the cost of the first goods. */
export const setsCost = ({ unitCost, qty, countedAnew, typedCost, purchaseReturnId }: CostedMove) =>
  Boolean(countedAnew ?? purchaseReturnId) || typedCost !== undefined || (unitCost !== undefined && qty > 0)

const ordered = new WeakSet<readonly CostedMove[]>()

/** Says that moves stand in that order, each in the unit of its place. */
export function takenInOrder(moves: readonly CostedMove[]): void {
  ordered.add(moves)
}

/** Those of one product, in the order by which its average cost is replayed. */
export const inOrder = (moves: Rows<CostedMove>): readonly CostedMove[] =>
  withBillsWhole(moves && ordered.has(moves) ? moves : sorted(moves))

const withBillsWhole = perList((moves: readonly CostedMove[]) =>
  moves.some((move, at) => withBill(move, at, moves) !== move) ? moves.map(withBill) : moves,
)

/**
 * A move among others in their order. The lines of one bill have come in together: an overdrawn shelf takes their common cost, and not
 * that of the first.
 */
export function withBill(move: CostedMove, at: number, moves: readonly CostedMove[]): CostedMove {
  const { purchaseId, mergedFrom, costOnBill } = move
  // Most are sales. What is known stays: among a part of the moves, some lines of its bill may be missing.
  if (!purchaseId || costOnBill !== undefined) return move
  const isLine = (other: CostedMove | undefined) =>
    other?.purchaseId === purchaseId && other.mergedFrom === mergedFrom && other.qty > 0
  let [start, end] = [at, at]
  while (isLine(moves[start - 1]) || moves[start - 1]?.evensOut) start--
  while (isLine(moves[end]) || moves[end]?.evensOut) end++
  const lines = moves.slice(start, end).filter(isLine)
  if (!isLine(move) || lines.every(({ unitCost }) => unitCost === move.unitCost)) return move
  const qty = sumOf(lines, (line) => line.qty)
  const worth = sumOf(lines, (line) => line.qty * (line.unitCost ?? 0))
  return { ...move, costOnBill: roundUnitCost(worth / qty, qty) }
}

const sorted = perList((moves: readonly CostedMove[]) => {
  const sized = inTrueSizes(moves).map(whereItStands)
  return withWhole(inUnitsThen(sized)).sort(orderAmong(moves))
})

/** Goods that turn out to have been more from the start stand there, and not where somebody told of it. */
export const whereItStands = <Move extends CostedMove>(move: Move): Move =>
  move.untoldSince ? { ...move, movedOn: move.untoldSince.date, foundAt: move.untoldSince.createdAt } : move

/** A move, or a moment. */
type InLine = Pick<CostedMove, 'id' | 'date'> & Partial<CostedMove>

/**
 * The order in which one product's moves are replayed, told of all of them: that of the shelf, unless they count its goods in
 * another unit.
 */
export const orderAmong = perList((moves: readonly CostedMove[]): ((a: InLine, b: InLine) => number) => {
  const recounts = recountsIn(moves)
  if (recounts.length === 0) return inShelfOrder
  const placeOf = perRecord((move: InLine) => ({ id: move.id, ...placeAmong(recounts, move) }))
  return (a, b) => inShelfOrder(placeOf(a), placeOf(b))
})

type RecountMove = CostedMove & Required<Pick<CostedMove, 'recount'>>

/** The latest come first. */
const recountsIn = perList((moves: readonly CostedMove[]) =>
  moves.filter((move): move is RecountMove => move.recount !== undefined).sort((a, b) => inShelfOrder(b, a)),
)

/** Those that were known when a move was written. What a bill tells of first goods is as old as these. */
function knownTo(move: InLine, recounts: readonly RecountMove[]): readonly RecountMove[] {
  const { createdAt = '', writtenAt = '', ofFirst, unitUntil } = move
  const at = ofFirst && writtenAt > createdAt ? writtenAt : createdAt
  return recounts.filter(
    (known) => (known.createdAt ?? '') < at && (!unitUntil || known.recount.at < unitUntil),
  )
}

/**
 * Whether a move stands on its own day, also before a recount that was known: what was sold since follows the cost of a late bill,
 * also where this tells of the first goods. Not where a merge has shared out by then what was there.
 */
function keepsDay(move: InLine, { mergedFrom, recount, createdAt = '' }: RecountMove): boolean {
  const isBill = move.purchaseId && !move.purchaseReturnId
  const isOfBill = move.ofFirst && (move.createdAt ?? '') < createdAt
  const isOfStart = move.movedOn === ''
  return Boolean(isBill || isOfBill || isOfStart) && move.mergedFrom === mergedFrom && !recount.mergedIds
}

/**
 * What is written once goods are counted in another unit speaks of that one: mostly, its day goes back no further. Goods that speak
 * of an older unit, though they were written later, are costed in it.
 */
function placeAmong(
  recounts: readonly RecountMove[],
  move: InLine,
): Pick<CostedMove, 'date' | 'createdAt' | 'billedAt' | 'foundAt'> {
  const { unitUntil, createdAt = '', billedAt, foundAt } = move
  const missed = unitUntil ? recounts.find(({ recount }) => recount.at === unitUntil) : undefined
  const since = missed?.createdAt ?? ''
  // Together before that one, and among themselves as they were written.
  if (missed && since <= createdAt)
    return { date: missed.date, createdAt: `${isoTime(Date.parse(since) - 1)} ${createdAt}` }
  const before = knownTo(move, recounts).filter((recount) => !keepsDay(move, recount))
  return {
    date: before.reduce((day, { date }) => laterDay(day, date), dayOnShelf(move)),
    createdAt,
    billedAt,
    foundAt,
  }
}

/** The recounts before which a move stands, though they were known when it was written. */
export function recountsAfter(move: CostedMove, moves: readonly CostedMove[]): readonly RecountMove[] {
  const inLine = orderAmong(moves)
  return knownTo(move, recountsIn(moves)).filter((recount) => inLine(move, recount) < 0)
}

/** How many of a move's own unit are one of that in which it is costed: 1 for nearly all. */
export const unitsThen = (move: CostedMove, moves: readonly CostedMove[]): number =>
  recountsAfter(move, moves).reduce((units, { recount }) => units * recount.units, 1)

/** Each move in the unit of its place. By how much it is more in the next, the recount is. */
function inUnitsThen(moves: readonly CostedMove[]): readonly CostedMove[] {
  if (recountsIn(moves).length === 0) return moves
  return moves.flatMap((move) => {
    const after = recountsAfter(move, moves)
    if (after.length === 0) return move
    const units = unitsThen(move, moves)
    const { unitCost, typedCost } = move
    let { qty } = move
    const rests = after.map((whole) => {
      const more = qty - qty / whole.recount.units
      qty -= more
      return { ...whole, restOf: whole.id, qty: more }
    })
    const costs = { unitCost: unitCost && unitCost * units, typedCost: typedCost && typedCost * units }
    return [{ ...move, ...costs, qty }, ...rests]
  })
}

/** Those of one product's moves that stand before one of them, or before a moment. */
export function movesBefore(place: InLine, moves: Rows<CostedMove>): readonly CostedMove[] {
  const inLine = orderAmong(moves)
  const before = inOrder(moves).filter((move) => inLine(move, place) < 0)
  takenInOrder(before)
  return before
}

/** The moving weighted average over the moves of one product, given in any order. */
export function averageCost(
  anchor: CostAnchor,
  moves: Rows<CostedMove>,
): { cost: MoneyAmount; onHand: number } {
  let { cost, qty: onHand } = anchor
  for (const move of inOrder(moves)) {
    cost = costAfter(move, onHand, cost)
    onHand += move.qty
  }
  return { cost, onHand }
}

/** What a product costs by that. What is missing had cost something, also where the only bill that told it is gone. */
export function costReplayed(
  { costPrice }: Pick<Product, 'costPrice'>,
  anchor: CostAnchor,
  moves: Rows<CostedMove>,
): MoneyAmount {
  const { cost, onHand } = averageCost(anchor, moves)
  return cost === 0 && onHand < 0 ? costPrice : cost
}

/** What a unit cost on average once each move had been made, by the ids of the moves. */
export function costsAlong(anchor: CostAnchor, moves: Rows<CostedMove>): Map<RecordId, MoneyAmount> {
  const costs = new Map<RecordId, MoneyAmount>()
  let { cost, qty: onHand } = anchor
  for (const move of inOrder(moves)) {
    cost = costAfter(move, onHand, cost)
    onHand += move.qty
    costs.set(move.id, costOnPaper(move, cost))
  }
  return costs
}

/** Since when sales know of a move. Those of the days after a bill have followed it, also where it was typed later. */
export function knownSince(move: CostedMove): IsoTime {
  const { createdAt = '' } = move
  const day = dayOnShelf(move)
  return createdAt && day < isoDay(Date.parse(createdAt)) ? day : createdAt
}

/**
 * Whether goods that went out at this cost go with a correction from one average to another. Older sales may have been
 * edited since, and the old average is not quite what it was then: so they may be off it by less than half of the way. Any
 * other cost was typed, imported or a merged product's, and stays.
 */
export function goesWith(taken: MoneyAmount, from: MoneyAmount, to: MoneyAmount): boolean {
  const areKnown = taken > 0 && from > 0 && to > 0
  return taken === from || (areKnown && Math.abs(taken - from) < Math.abs(to - from) / 2)
}

/** The moves that left less than nothing: without a bill for them, these goods came with one that is yet to be typed. */
export function takenShort({ qty }: CostAnchor, moves: Rows<CostedMove>): ReadonlySet<RecordId> {
  let onHand = qty
  const short = inOrder(moves).filter((move) => {
    onHand = roundQty(onHand + move.qty)
    return onHand < 0
  })
  return new Set(short.map(({ id }) => id))
}

/** Where goods are until they come back, told of one product's moves in their order. */
export type GoodsAway = {
  /** Nothing for a move that brings none of them back. */
  readonly costBack: (move: CostedMove) => MoneyAmount | undefined
  readonly note: (move: CostedMove) => void
}

type Finding = {
  /** Of goods that had left before they came. */
  readonly late: ReadonlyMap<RecordId, MoneyAmount>
  readonly away: GoodsAway
  /** These take the cost that is found for them. */
  readonly following?: ReadonlySet<RecordId>
}

/**
 * What a unit cost when each move was made, by the ids of the moves: on average, on the shelf or wherever the goods were
 * until then.
 */
export function costsFound(
  anchor: CostAnchor,
  moves: Rows<CostedMove>,
  { late, away, following }: Finding,
): Map<RecordId, MoneyAmount> {
  const costs = new Map<RecordId, MoneyAmount>()
  let { cost, qty: onHand } = anchor
  for (const move of inOrder(moves)) {
    const { sized = 1 } = move
    const lateCost = late.get(move.id)
    const found = away.costBack(move) ?? (lateCost === undefined ? cost : lateCost / sized)
    const costed = following?.has(move.id) ? { ...move, unitCost: found } : move
    costs.set(move.id, costOnPaper(move, found))
    away.note(costed)
    cost = costAfter(costed, onHand, cost)
    onHand += move.qty
  }
  return costs
}

/**
 * What a shelf gains by a cost that was typed for its goods, beyond what the opening figures stand for. Where some are missing,
 * those that took them have that cost.
 */
const gainOn = ({ qty, cost }: CostAnchor, { typedCost = cost, ofOpening = 0 }: CostedMove): MoneyAmount =>
  roundHalfUp(Math.max(0, qty) * (typedCost - cost)) - ofOpening

/** The same for one of a product's moves, or for one that is about to be. */
export function gainByTyping(typed: CostedMove, anchor: CostAnchor, moves: Rows<CostedMove>): MoneyAmount {
  const { cost, onHand: qty } = averageCost(anchor, movesBefore(typed, moves))
  return gainOn({ qty, cost }, typed)
}

/** The same for all of them that typed a cost, by their ids. */
export function gainsByTyping(anchor: CostAnchor, moves: Rows<CostedMove>): Map<RecordId, MoneyAmount> {
  const gains = new Map<RecordId, MoneyAmount>()
  let { cost, qty } = anchor
  for (const move of inOrder(moves)) {
    if (move.typedCost !== undefined) gains.set(move.id, gainOn({ qty, cost }, move))
    cost = costAfter(move, qty, cost)
    qty += move.qty
  }
  return gains
}

/**
 * What goods that were sent back had cost beyond the credit for them, and no other goods take over: the shelf is empty,
 * or its cost can't fall below 0. Below zero where more was credited than they had cost. `lateCosts` are
 * those of goods that had left before they came.
 */
export function unclaimedCost(
  anchor: CostAnchor,
  moves: Rows<CostedMove>,
  returnId: RecordId,
  lateCosts: () => ReadonlyMap<RecordId, MoneyAmount>,
): MoneyAmount {
  let { cost, qty: onHand } = anchor
  let unclaimed = 0
  for (const move of inOrder(moves)) {
    if (move.purchaseReturnId === returnId) unclaimed += unclaimedBy(move, onHand, cost, lateCosts)
    cost = costAfter(move, onHand, cost)
    onHand += move.qty
  }
  return unclaimed
}

function unclaimedBy(
  { id, qty, unitCost = 0, atAverage = 0, sized = 1 }: CostedMove,
  onHand: number,
  cost: MoneyAmount,
  lateCosts: () => ReadonlyMap<RecordId, MoneyAmount>,
): MoneyAmount {
  const staying = roundQty(onHand + qty)
  if (staying < 0) {
    // Their bill was deleted since, or dated after them. They cost what those did that came in their place, and until then what
    // is missing is taken to have cost.
    const lateCost = lateCosts().get(id)
    return roundHalfUp(qty * (unitCost - (lateCost === undefined ? cost : lateCost / sized)))
  }
  const ofPart = Number(atAverage) * qty * (unitCost - cost)
  const value = onHand * cost + qty * unitCost
  if (staying > 0 && value >= ofPart) return roundHalfUp(ofPart)
  const isRounding = Math.abs(value) <= onHand * roundedBy(cost) + 1
  return isRounding ? 0 : roundHalfUp(value)
}

/** By how much an average may be off that was rounded: a whole one by half a thousandth. */
export const roundedBy = (cost: MoneyAmount): MoneyAmount =>
  Math.min(unitCostSlack(cost), Number.isInteger(cost) ? 1 : 0.001) / 2

/** Goods that don't leave at the average: those that stay bear the difference. */
export const hasOwnCost = ({ purchaseReturnId, countedAnew, ofFirst, broughtIn }: CostedMove) =>
  Boolean(purchaseReturnId || countedAnew || ofFirst) || broughtIn !== undefined

export function costAfter(move: CostedMove, onHand: number, cost: MoneyAmount): MoneyAmount {
  const { revaluedBy, typedCost, costOnBill: unitCost = move.unitCost } = move
  if (typedCost !== undefined) return typedCost
  if (revaluedBy && onHand > 0) {
    const revalued = roundUnitCost(cost + revaluedBy / onHand, onHand)
    // The amount was right beside a bill that has been corrected since.
    return revalued < 0 ? cost : revalued
  }
  // Most are sales, and years of them are replayed.
  if (typeof unitCost !== 'number') return cost
  const { qty, recount, foundAt, mergeId } = move
  // What is missing of both products was taken at that cost, and so is what will be where none is left.
  if (mergeId && (qty < 0 || onHand <= 0)) return unitCost
  // Of an empty shelf there is no worth to share out, nor of one that nobody counted.
  if (recount && (qty === 0 || onHand <= 0 || onHand + qty <= 0)) return roundUnitCost(cost / recount.units)
  // A count may take most of them off again, and the few that stay would bear what was rounded for all.
  if (foundAt && qty > 0 && onHand > 0) return roundTo((onHand * cost + qty * unitCost) / (onHand + qty), 6)
  // The same goods in more pieces, or in fewer, are worth what they were, also while they are missing.
  if (move.countedAnew && onHand * roundQty(onHand + qty) > 0)
    return roundTo((cost * onHand) / (onHand + qty), 6)
  // What comes back costs what its sale does, and this what is missing, so it tells nothing of that.
  if (move.reason === 'return' && roundQty(onHand + qty) < 0) return cost
  if (qty >= 0) return blendedCost(onHand, cost, qty, unitCost)

  // Goods sent back take their own value with them. What stays is rounded before it is judged:
  // 0.1 + 0.2 - 0.3 leaves a speck, and dividing by it would give a cost in the quadrillions.
  const staying = onHand + qty
  const { atAverage = 0 } = move
  if (!hasOwnCost(move) || atAverage === true || roundQty(staying) <= 0) return cost
  const left = costLeft(move, onHand, cost)
  return Math.max(0, roundUnitCost(left + atAverage * (cost - left), staying))
}

/** What one of those costs that stay, where the others leave at their own price. */
const costLeft = ({ qty, unitCost = 0 }: CostedMove, onHand: number, cost: MoneyAmount): MoneyAmount =>
  (onHand * cost + qty * unitCost) / (onHand + qty)

/** Which part of goods that are sent back has to leave at the average for those that stay to cost `wanted`: `true` for all. */
export function partAtAverage(
  move: CostedMove,
  onHand: number,
  cost: MoneyAmount,
  wanted: MoneyAmount,
): true | number {
  const left = costLeft(move, onHand, cost)
  const part = (left - wanted) / (left - cost)
  return part > 0 && part < 1 ? part : true
}
