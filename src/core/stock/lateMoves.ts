/**
 * Stock moves that reach the books after a count, though the goods had moved before it: a phone without a line had sold
 * them. The count has made up for them by then, so it gives back what they take as soon as they are there.
 */
import type { Product } from '@/core/catalogue/product'
import { groupedBy, NO_ROWS, perList, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { DAY_MS, type IsoTime, isoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { exactQty, type Quantity, roundQty } from '@/core/values/units'
import { type CountMoment, movesOfProduct, type ShelfCount, type StockMove, writtenAt } from './stockMove'
import { correctedByCounts, isSameStock } from './stocktake'

type Shelf = Pick<Product, 'id' | 'mergedIds'>

export type CountMove = StockMove & { readonly shelfCount: ShelfCount }

/** A count does not name the devices that had been silent for longer, or it would name every phone there ever was. */
const SILENT_FOR_MS = 60 * DAY_MS

export const silentSince = (at: IsoTime) => isoTime(Date.parse(at) - SILENT_FOR_MS)

const latestByDevice = perList((moves: readonly StockMove[]) => {
  const latest = new Map<string, IsoTime>()
  for (const move of moves) {
    const { device } = move
    if (device && writtenAt(move) > (latest.get(device) ?? '')) latest.set(device, writtenAt(move))
  }
  return latest
})

/** All that the books hold now, also what is dated ahead. */
export function arrivedBy(at: IsoTime, moves: Rows<StockMove>): Pick<CountMoment, 'at' | 'seen'> {
  const named = [...latestByDevice(moves)].filter(([, latest]) => latest > silentSince(at))
  return { at, seen: Object.fromEntries(named) }
}

/** For a shelf that is counted now: `at` is the server's time. */
export function countMoment(moves: Rows<StockMove>, isOffline: boolean, at: IsoTime): CountMoment {
  // After one sale under next year's date, all that its phone sells until then would pass for seen.
  const isAhead = [...latestByDevice(moves).values()].some((latest) => latest > at)
  const until = isAhead ? moves?.filter((move) => writtenAt(move) <= at) : moves
  return withoutAbsent({ ...arrivedBy(at, until), offline: isOffline || undefined })
}

/** Whether a move was not in the books by then. A phone's moves arrive in the order in which it wrote them. */
export function hadNotArrived({ at, seen }: CountMoment, move: Partial<StockMove>): boolean {
  const { device } = move
  return device !== undefined && writtenAt(move) > (seen[device] ?? '') && writtenAt(move) > silentSince(at)
}

/**
 * Whether a move had been made by then that was not in the books yet. Between two phones with a line nothing is late: a sale that
 * seems so was made after that moment, on a phone whose clock is behind.
 */
const wasOnItsWay = (moment: CountMoment, move: Partial<StockMove>): boolean =>
  Boolean(moment.offline || move.offline) && writtenAt(move) <= moment.at && hadNotArrived(moment, move)

/** Whether goods had gone by then, or come, of which a count did not know. */
export function isUnseen(moment: CountMoment, move: Partial<StockMove>): boolean {
  const { reason, countedAnew } = move
  // Another unit moves no goods, and counts follow each other.
  return reason !== 'count' && !countedAnew && wasOnItsWay(moment, move)
}

/** Whether a count has found goods whose bill was only typed after it. */
const isFound = ({ at }: CountMoment, move: StockMove) =>
  move.foundAt !== undefined && move.foundAt <= at && writtenAt(move) > at

/** What had gone from the shelf when it was counted, or come to it, and was not in the books yet. */
export function movedUnseen(moment: CountMoment, productMoves: readonly StockMove[]): Quantity {
  const isLate = (move: StockMove) => isUnseen(moment, move) || isFound(moment, move)
  return exactQty(sumOf(productMoves, (move) => (isLate(move) ? move.qty : 0)))
}

/** What counts have put right in the books of a product, and what a count did not know to have moved by then. */
export const changedBy = (id: RecordId, moment: CountMoment | undefined, moves: Rows<StockMove>): Quantity =>
  correctedByCounts(id, moves) + (moment ? movedUnseen(moment, movesOfProduct(id, moves)) : 0)

/** The count that has found the goods of a bill. Two products may have been counted in one go, and merged since. */
export function countThatFound(
  { foundAt, mergedFrom }: StockMove,
  productMoves: readonly StockMove[],
): CountMove | undefined {
  const counts = foundAt
    ? countsIn(productMoves).filter(({ shelfCount }) => shelfCount.at === foundAt)
    : NO_ROWS
  return counts.find((count) => count.mergedFrom === mergedFrom) ?? counts[0]
}

export const shelfOf = ({ id, mergedIds = NO_ROWS }: Shelf) => [id, ...mergedIds].join(' ')

/** Whether all goods of a shelf stand on the other as well. */
function isWithin(shelf: string, other: string): boolean {
  const ids = other.split(' ')
  return shelf.split(' ').every((id) => ids.includes(id))
}

/** Whether all that was counted is this product by now: there may have been others, from which it was parted again. */
export const isOnShelfOf = (product: Shelf, { shelfCount }: CountMove) =>
  isWithin(shelfCount.shelf, shelfOf(product))

export const isCount = (move: StockMove): move is CountMove => move.shelfCount !== undefined

const countsIn = perList((productMoves: readonly StockMove[]) => productMoves.filter(isCount))

function inTheirOrder(a: CountMove, b: CountMove): number {
  const byTime = compareText(a.createdAt, b.createdAt) || compareText(a.id, b.id)
  return a.shelfCount.place - b.shelfCount.place || byTime
}

/** `goods` is what the books held of it at that moment, less what counts had corrected until then. */
export function shelfCount(
  product: Shelf,
  { counted, goods, moment }: { counted: Quantity; goods: Quantity; moment: CountMoment },
  moves: Rows<StockMove>,
): ShelfCount {
  const shelf = shelfOf(product)
  const own = movesOfProduct(product.id, moves)
  const earlier = countsIn(own).filter((move) => move.shelfCount.shelf === shelf)
  const last = earlier.sort(inTheirOrder).at(-1)?.shelfCount
  const correctedElsewhere = correctedByCounts(product.id, moves) - sumOf(earlier, ({ qty }) => qty)
  const due = exactQty(counted - goods - correctedElsewhere)
  const difference = exactQty(dueNow({ ...moment, due }, own) - (last ? dueNow(last, own) : 0))
  const found = isSameStock(counted, counted - difference) ? 0 : difference
  return {
    ...moment,
    shelf,
    place: Math.max(Date.parse(moment.at), (last?.place ?? 0) + 1),
    due: exactQty(due - difference + found),
    found,
  }
}

function dueNow(count: CountMoment & Pick<ShelfCount, 'due'>, productMoves: readonly StockMove[]): Quantity {
  return count.due - movedUnseen(count, productMoves)
}

type Corrected = { readonly count: CountMove; readonly qty: Quantity }

/**
 * What the counts of a product should have moved, as is known by now. Each corrects what those before it have left, so two
 * that were made unseen by each other correct a shelf once.
 */
export const correctedIn = perList((productMoves: readonly StockMove[]): readonly Corrected[] => {
  const corrected = new Map<string, Quantity>()
  // A count made with a line asks for these alone, and a café sells more of its milk in a year than can be read anew at
  // each sale for each of its counts.
  const late = productMoves.filter(({ offline, foundAt }) => offline || foundAt)
  const found = late.filter(({ foundAt }) => foundAt)
  const shelves = new Map(found.map((move) => [move, countThatFound(move, productMoves)?.shelfCount.shelf]))
  return [...countsIn(productMoves)].sort(inTheirOrder).map((count) => {
    const { shelf, offline } = count.shelfCount
    const ids = shelf.split(' ')
    // For what was found before a merge, the count from then goes on making up.
    const isOfShelf = (move: StockMove) =>
      (shelves.get(move) ?? shelf) === shelf && ids.includes(move.mergedFrom ?? move.productId)
    const due = dueNow(count.shelfCount, (offline ? productMoves : late).filter(isOfShelf))
    const qty = exactQty(due - (corrected.get(shelf) ?? 0))
    corrected.set(shelf, due)
    // Worked out along another way, the last digits may differ.
    return { count, qty: roundQty(qty - count.qty) === 0 ? count.qty : qty }
  })
})

const unsettledIn = perList((productMoves: readonly StockMove[]) =>
  correctedIn(productMoves).filter(({ count, qty }) => qty !== count.qty),
)

/** The counts that should have moved another quantity. */
export function unsettledCounts(product: Shelf, moves: Rows<StockMove>): readonly Corrected[] {
  const own = movesOfProduct(product.id, moves)
  if (unsettledIn(own).length === 0) return NO_ROWS
  const counts = countsIn(own).filter((count) => isOnShelfOf(product, count))
  // Goods that were counted before a merge, and with the others since: that count makes up for what comes late.
  const isCountedSince = ({ shelf }: ShelfCount) =>
    counts.some(({ shelfCount: { shelf: other } }) => other.length > shelf.length && isWithin(shelf, other))
  return unsettledIn(own).filter(({ count }) => counts.includes(count) && !isCountedSince(count.shelfCount))
}

/** By the id of the product. */
export const countedShelves = groupedBy((move: StockMove) => (isCount(move) ? move.productId : undefined))
