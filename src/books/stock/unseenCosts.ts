/**
 * Which goods left the books at another cost than their moves give by now, in their order. So it comes where a phone has sold,
 * counted, bought or corrected something without a line, or just when another did: it had not heard of the others, or they not of
 * it.
 */
import { isInClosedPeriod } from '@/books/frame/periodLock'
import type { Product } from '@/core/catalogue/product'
import { groupedBy, kept, NO_ROWS, perList, perRecord } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { costsTaken } from '@/core/sales/ingredientCosts'
import { anchorOf } from '@/core/stock/costAnchor'
import { costsTakenAlong } from '@/core/stock/costsTaken'
import { sinceMerges } from '@/core/stock/merge/mergedLine'
import { headOf, shelfNow } from '@/core/stock/shelfLine'
import {
  isOfOnePhone,
  movedApart,
  movesOfProduct,
  type StockMove,
  toldLate,
  typedCosts,
  writtenAt,
} from '@/core/stock/stockMove'
import { gainsByTyping, setsCost } from '@/core/stock/valuation'
import { isoTime } from '@/core/values/days'
import { isSameUnitCost, type MoneyAmount } from '@/core/values/money'
import { now } from '@/platform/device/clock'
import { getData, storedRow } from '@/store/state/snapshot'
import type { TakenCost } from './correctedCosts'
import {
  documentOf,
  followedMoves,
  followedProduct,
  placesBack,
  salesBehind,
  takenBy,
  takenByMove,
} from './deletedGoods'
import { madeAnew } from './followingRuns'
import { mayFollowAverage } from './handCosts'
import { AWAITED_FOR_MS, mayFollowLate, mistypedCostsIn } from './mistypedCosts'
import { anchorUnseen, isMovedUnseen } from './pooledCosts'
import { hasLearntCost } from './unseenGoods'

/** By then, a phone has noticed that its line is dead. */
const NOTICED_AFTER_MS = 5 * 60_000

const movesByDay = groupedBy((move: StockMove) => writtenAt(move).slice(0, 10))

/** A wrong clock puts moves in another order than their phone knew, so nothing tells by it what that had not heard of. */
const timedWrongly = groupedBy((move: StockMove) => (move.writtenAt ? move.productId : undefined))

/** Whether a move tells a cost, and another phone moved the same goods within minutes: one of them may not have heard of the other. */
const metAnother = perList((stockMoves: readonly StockMove[]) =>
  perRecord((move: StockMove): boolean => {
    if (!setsCost(move) || isOfOnePhone(stockMoves) || timedWrongly(stockMoves).has(move.productId))
      return false
    const at = Date.parse(writtenAt(move))
    const [from, until] = [isoTime(at - NOTICED_AFTER_MS), isoTime(at + NOTICED_AFTER_MS)]
    const isMeanwhile = (other: StockMove) =>
      other.device !== move.device && from < writtenAt(other) && writtenAt(other) < until
    // Around midnight, these are two days.
    const days = new Set([from, until].map((time) => time.slice(0, 10)))
    return [...days].some((day) =>
      movesOfProduct(move.productId, movesByDay(stockMoves).get(day)).some(isMeanwhile),
    )
  }),
)

/** Whether a phone may not have heard of it yet. */
function wasApart(): (move: StockMove) => boolean {
  const oldest = isoTime(now() - AWAITED_FOR_MS)
  const isMet = metAnother(getData().stockMoves)
  return (move) => {
    const { updatedAt = writtenAt(move), mistypedCosts } = move
    const isAwaited = (mistypedCosts?.at(-1)?.correctedAt ?? updatedAt) > oldest
    return isAwaited && (toldLate(move) || isMet(move))
  }
}

/** The products for which phones may have known different costs. */
export function costedApart(
  among: Iterable<RecordId> = movedApart(getData().stockMoves).keys(),
): readonly Product[] {
  const moves = movedApart(getData().stockMoves)
  const isApart = wasApart()
  return [...among].flatMap((id) => {
    const product = moves.get(id)?.some(isApart) ? followedProduct(id) : undefined
    return product?.trackStock ? product : NO_ROWS
  })
}

/** The moves of each product whose costs have been found right: only what comes in after them is left to look at. */
const foundRight = kept(
  (_moves: readonly StockMove[]) => new Map<RecordId, readonly StockMove[]>(),
  (found) => found,
)

/** What has gone out at the cost that its phone knew, while its goods had another by then. */
type GoneUnseen = {
  readonly sold: readonly TakenCost[]
  /** By production runs, each at the cost that is right. */
  readonly made: readonly StockMove[]
  /** Counted, typed, written off or sent to a site, each with the cost that is right. */
  readonly atAverage: readonly StockMove[]
}

export function goneUnseen(product: Product): GoneUnseen {
  const { id: productId } = product
  const moves = followedMoves(productId)
  const found = foundRight(getData().stockMoves)
  const right = found.get(productId) ?? moves.slice(0, moves.findIndex(wasApart()))
  if (right === moves) return { sold: NO_ROWS, made: NO_ROWS, atAverage: NO_ROWS }
  const { shelf, tailAnew } = headOf(anchorOf(product, moves), right, moves)
  const { costs, missing } = costsTakenAlong(shelf, tailAnew, salesBehind(), product.costPrice)
  const isSince = sinceMerges(moves)
  const gone = tailAnew.filter((move) => move.qty < 0 && isSince(move))
  const sales = gone.filter(({ invoiceId }) => invoiceId)
  const sold = sales.flatMap((move): TakenCost[] => {
    const { id, invoiceId = '' } = move
    const [sale, cost = 0] = [storedRow('invoices', invoiceId), costs.get(id)]
    if (!sale || !mayFollowLate(sale)) return []
    const others = takenByMove(move).filter(
      (from) => !isSameUnitCost(from, cost) && (cost > 0 || isMistyped(move, from)),
    )
    return others.map((from) => ({ productId, invoiceId, from }))
  })
  const back = tailAnew.filter((move) => move.reason === 'return' && isSince(move)).flatMap(backAtOther)
  const made = madeAnew(gone.filter(({ productionId }) => productionId))
  const atAverage = gone.flatMap((move) => {
    const unitCost = costs.get(move.id)
    const isRight = !unitCost || isSameUnitCost(move.unitCost ?? 0, unitCost)
    // What a site has of goods that no bill tells of keeps its cost.
    const isKnown = !move.siteIssueId || !missing.has(move.id)
    return isRight || !isKnown || !mayFollowAverage(move) ? NO_ROWS : { ...move, unitCost }
  })
  // A sale may come in after its moves.
  const isWhole = sales.every(({ invoiceId = '' }) => storedRow('invoices', invoiceId))
  if (isWhole && sold.length + back.length + made.length + atAverage.length === 0) found.set(productId, moves)
  return { sold: [...sold, ...back], made, atAverage }
}

/** What one phone took back at the cost that its sale had had, while another put that right. */
function backAtOther(move: StockMove): readonly TakenCost[] {
  const { invoiceId, productId } = move
  const places = placesBack()(move)
  const lines = (documentOf(invoiceId)?.items ?? NO_ROWS).filter(
    (line, at) => places.includes(at) && costsTaken(line, productId).length > 0,
  )
  // An ingredient that came back of several sales at one cost has moved once.
  if (new Set(lines.map(({ sourceId }) => sourceId)).size > 1) return NO_ROWS
  return lines.flatMap((line): readonly TakenCost[] => {
    const sale = storedRow('invoices', line.sourceId ?? '')
    if (!sale || !mayFollowLate(sale)) return NO_ROWS
    const known = takenBy(sale.id, productId)
    const others = costsTaken(line, productId).filter(
      (from) => !known.some((cost) => isSameUnitCost(from, cost)),
    )
    return others.map((from) => ({ productId, invoiceId: sale.id, from }))
  })
}

/** Whether only a bill had told that cost which is gone, or says something else by now. One that somebody gave to the sale stays. */
const isMistyped = ({ productId, invoiceId }: StockMove, cost: MoneyAmount): boolean =>
  !hasLearntCost(invoiceId, productId) &&
  mistypedCostsIn(getData()).some(
    (mistyped) => mistyped.productId === productId && isSameUnitCost(mistyped.cost, cost),
  )

/** What the shelf has gained by typed costs, where that is another amount than their phone knew. */
export function gainedUnseen(product: Product): readonly Pick<StockMove, 'id' | 'revaluedBy'>[] {
  const typed = typedCosts(getData().stockMoves).get(product.id)
  if (!typed) return NO_ROWS
  const moves = followedMoves(product.id)
  const isSince = sinceMerges(moves)
  const gains = gainsByTyping(anchorOf(product, moves), moves)
  return typed.flatMap((move) => {
    if (!isSince(move) || isInClosedPeriod(move.date)) return NO_ROWS
    const revaluedBy = gains.get(move.id)
    return revaluedBy === move.revaluedBy ? NO_ROWS : { id: move.id, revaluedBy }
  })
}

/** Whether the average is not that of all its goods: a phone has written its own over that of the others. */
export function isAveragedUnseen(product: Product): boolean {
  const moves = followedMoves(product.id)
  const { qty, cost } = shelfNow(anchorOf(product, moves), moves)
  // An empty shelf keeps what was typed for it.
  if (qty <= 0 || isSameUnitCost(product.costPrice, cost)) return false
  // Where only its deletion was, goods may have come at any time.
  const since = moves.slice(Math.max(0, moves.findIndex(wasApart())))
  // A run writes the averages of its ingredients, though their moves name none.
  return since.some(
    ({ unitCost, typedCost, evensOut, productionId }) =>
      unitCost !== undefined || typedCost !== undefined || evensOut || productionId,
  )
}

export function isCostedUnseen(product: Product): boolean {
  const { sold, made, atAverage } = goneUnseen(product)
  return (
    anchorUnseen(product) !== undefined ||
    isMovedUnseen(product.id) ||
    sold.length + made.length + atAverage.length > 0 ||
    gainedUnseen(product).length > 0 ||
    isAveragedUnseen(product)
  )
}
