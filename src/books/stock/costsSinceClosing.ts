/**
 * Goods that had been sold before the books were closed, and whose bill came after, or was corrected then. The sale can't follow
 * their cost any more: what it lacks is a cost of the day on which they came. It is one of the first open day where a phone
 * without a line had yet to send what it had bought or sold by then. The same goes for what was missing when two products became one.
 */
import { haveArrived } from '@/books/frame/arrival'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { addTo, groupedBy, kept, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { anchorOf } from '@/core/stock/costAnchor'
import { costsTakenAlong, type Taken } from '@/core/stock/costsTaken'
import { sinceMerges } from '@/core/stock/merge/mergedLine'
import { headOf } from '@/core/stock/shelfLine'
import { cameBy, dayOnShelf, mergesByProduct, movesByRun, type StockMove } from '@/core/stock/stockMove'
import { type CostedMove, costsAlong, hasOwnCost } from '@/core/stock/valuation'
import { addDays, type IsoDay, isoTime } from '@/core/values/days'
import { isSameUnitCost, type MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { followedMoves, followedProduct, salesBehind, takenByMove } from './deletedGoods'
import { AWAITED_FOR_MS } from './mistypedCosts'
import { costedTakers } from './pooledCosts'
import { changedUncosted, type WorthUncosted, worthUncosted } from './soldUncosted'

/**
 * Call it once the moves of these products are written, and all that could follow them. `isLate` looks also for what has come in
 * from other phones.
 */
export async function syncCostsSinceClosing(productIds: Iterable<RecordId>, isLate = false): Promise<void> {
  if (!haveArrived('stockMoves', 'invoices')) return
  const changed = [...productIds].flatMap((id) => changedSinceClosing(id, isLate))
  if (changed.length === 0) return
  await together((writes) => {
    for (const move of changed) {
      if (move.costSinceClosing) batchPut(writes, 'stockMoves', move)
      else batchDelete(writes, 'stockMoves', move.id)
    }
  })
}

/**
 * A bill of an open day stands among closed sales where its goods had been found by then, and these have followed its cost. Once it is
 * corrected or gone, its place tells from where on they are to be looked at.
 */
export function keepPlaces(writes: WriteBatch, removed: readonly StockMove[]): void {
  for (const { id: billedId, productId, date, movedOn = date, createdAt, foundAt } of removed) {
    if (!foundAt || isInClosedPeriod(date) || !isInClosedPeriod(movedOn)) continue
    const product = followedProduct(productId)
    if (!product) continue
    const id = `${billedId}-${productId}-place`
    const moves = followedMoves(productId)
    const costs = costsAlong(anchorOf(product, moves), moves)
    const since = moves.slice(moves.findIndex((move) => move.id === billedId))
    const closed = since.filter((move) => isInClosedPeriod(move.date))
    const known = storedRow('stockMoves', id)?.costsHad ?? NO_ROWS
    const costsHad = [...new Set([...known, ...closed.map((move) => costs.get(move.id) ?? 0)])]
    const place = { id, productId, date, movedOn, createdAt: cameBy({ createdAt, foundAt }) }
    batchPut(writes, 'stockMoves', { ...place, qty: 0, reason: 'adjust', evensOut: true, costsHad })
  }
}

const bookedCosts = groupedBy(({ costSinceClosing, mergeId, ofFirst, productId }: StockMove) =>
  costSinceClosing === undefined || mergeId || ofFirst ? undefined : productId,
)

/**
 * The closed moves of each product whose costs have been found right, by its id and the closing: only what comes in among them is
 * left to look at.
 */
const foundRight = kept(
  (_moves: readonly StockMove[]) => new Map<string, readonly StockMove[]>(),
  (found) => found,
)

/** The first of them, until a phone may not have heard of the others. */
function knownToAll(closed: readonly StockMove[], through: IsoDay): readonly StockMove[] {
  const oldest = isoTime(Date.parse(through) - AWAITED_FOR_MS)
  const first = closed.findIndex(
    ({ offline, typedCost, createdAt = '' }) => createdAt > oldest && (offline || typedCost !== undefined),
  )
  return first < 0 ? closed : closed.slice(0, first)
}

/** Two phones that notice write the same. */
export function changedSinceClosing(productId: RecordId, isLate: boolean): readonly StockMove[] {
  if (isCostUnknown(productId)) return NO_ROWS
  const uncosted = worthUncosted(productId)
  return [...changedByDay(productId, isLate, uncosted), ...changedUncosted(productId, uncosted)]
}

/** Nobody has told any cost of these goods, so none is left to book. A shop may have thousands, and each bill looks at them all. */
function isCostUnknown(productId: RecordId): boolean {
  const { costPrice, costAnchor } = followedProduct(productId) ?? {}
  const tellsCost = (move: StockMove) => {
    // What a run has taken may have a cost on what it made.
    const { unitCost, typedCost, costSinceClosing, mergeId, productionId } = move
    const isTold = unitCost || typedCost || costSinceClosing || mergeId || productionId
    return Boolean(isTold) || takenByMove(move).some((cost) => cost !== 0)
  }
  return !costPrice && !costAnchor?.cost && !followedMoves(productId).some(tellsCost)
}

/** One move for each day on which such goods came, but for those that were sold without a cost. */
function changedByDay(productId: RecordId, isLate: boolean, uncosted: WorthUncosted): StockMove[] {
  const product = followedProduct(productId)
  if (!product) return []
  const { stockMoves, settings } = getData()
  const { booksClosedThrough = '' } = settings ?? {}
  const everBooked = bookedCosts(stockMoves).get(productId) ?? NO_ROWS
  // Once the books are open again, what was booked still makes up for the old cost of the sales.
  if (!booksClosedThrough && everBooked.length === 0 && !mergesByProduct(stockMoves).has(productId)) return []
  const moves = followedMoves(productId)
  const isSince = sinceMerges(moves)
  const booked = everBooked.filter(isSince)
  const isClosed = (day: IsoDay) => day <= booksClosedThrough
  const isFixed = ({ date, mergeId }: CostedMove) => isClosed(date) || mergeId !== undefined
  // A bill of a later day, whose goods had been found by then, stands among them and may be corrected. A first quantity that was put
  // right since has been right for them.
  const closed = moves
    .slice(0, moves.findLastIndex((move) => isClosed(dayOnShelf(move))) + 1)
    .filter(({ date, movedOn }) => isClosed(date) || movedOn === '')
  const days = booked.map(({ date }) => date).sort()
  const costs = new Map(days.flatMap((day) => (isClosed(day) ? [] : [[day, 0]])))
  const found = foundRight(stockMoves)
  const closing = `${productId} ${booksClosedThrough}`
  // Mostly they are right, and each save would look through the sales of months.
  const mayDiffer = booksClosedThrough !== '' && (isLate || booked.length > 0)
  const right = mayDiffer ? (found.get(closing) ?? knownToAll(closed, booksClosedThrough)) : closed
  const anchor = anchorOf(product, moves)
  const merged = moves.slice(0, moves.findLastIndex(({ mergeId }) => mergeId) + 1)
  const { shelf, tail } = headOf(anchor, moves, merged.length > right.length ? merged : right)
  if (costs.size === 0 && !tail.some(isFixed)) return []
  const { taken } = costsTakenAlong(shelf, tail, salesBehind(), product.costPrice)
  // A sale may come in after its moves.
  if (tail.some(({ invoiceId }) => invoiceId && !storedRow('invoices', invoiceId))) return []
  // Of goods that were missing over a closing, a day that is closed by now may have booked what was known then.
  const [missed] = headOf(anchor, moves, closed).tail
  const missingSince = missed && dayOnShelf(missed)
  const isKnown = (day: IsoDay) => missingSince && (missed.mergeId || day > missingSince) && isClosed(day)
  const known = booked.filter(({ date }) => isKnown(date))
  let left = -sumOf(known, ({ costSinceClosing = 0 }) => costSinceClosing)
  for (const goods of taken) {
    const [first] = goods.moves
    if (!first || hasOwnCost(first) || !isSince(first) || uncosted.has(first.id)) continue
    const { date } = first
    // By a bill that is typed once the books are open again, these may have been there in time after all.
    const next = days.find((day) => day > date) ?? (isClosed(date) && addDays(booksClosedThrough, 1))
    const day = isFixed(first) && !isClosed(goods.costedOn) ? goods.costedOn : next
    if (day && !isClosed(day)) addTo(costs, day, beyondBooked(goods))
    else if (day && missingSince && dayOnShelf(first) >= missingSince) left += beyondBooked(goods)
  }
  if (left !== 0) addTo(costs, [...costs.keys()].sort().at(-1) ?? addDays(booksClosedThrough, 1), left)
  const rounded = [...costs].map(([date, cost]) => [date, roundHalfUp(cost)] as const)
  if (mayDiffer && rounded.every(([, cost]) => cost === 0)) found.set(closing, closed)
  // What had been booked on the day of a merge, but before it, stays.
  const { mergeId = '' } = merged.at(-1) ?? {}
  return rounded.flatMap(([date, cost]) => {
    const ofDay = booked.filter((move) => move.date === date)
    const [stored] = ofDay
    const id = `${productId}-closed-${date}${mergeId}`
    const more = cost - sumOf(ofDay, ({ costSinceClosing = 0 }) => costSinceClosing)
    if (more === 0) return []
    const costSinceClosing = (stored?.costSinceClosing ?? 0) + more
    const move = { id, productId, date, qty: 0, reason: 'adjust', note: product.name } as const
    return { createdAt: isoTime(), ...move, ...stored, costSinceClosing }
  })
}

/** What goods cost by now beyond what their sale says, or whatever else took them. */
function beyondBooked({ moves: [first], qty, worth, costedOn }: Taken): MoneyAmount {
  const move = storedRow('stockMoves', first?.id ?? '')
  const [known, another] = move?.invoiceId ? takenByMove(move) : NO_ROWS
  if (known !== undefined && another === undefined && isSameUnitCost(known, worth / qty)) return 0
  // Once nobody tells a cost any more, what a bill had told is taken back. What somebody has typed on the sale stays.
  const isUntold = worth === 0 && first && costedOn === dayOnShelf(first)
  if (move && known && isUntold && isTypedOnSale(known, move)) return 0
  const ofRun = movesByRun(getData().stockMoves).get(move?.productionId ?? '')
  const [taken] = move ? costedTakers([move], ofRun ?? NO_ROWS) : NO_ROWS
  return worth - qty * (taken?.unitCost ?? 0)
}

/** A bill that is gone tells at what other costs its goods had left. */
function isTypedOnSale(cost: MoneyAmount, { productId }: StockMove): boolean {
  const costsHad = followedMoves(productId).flatMap((move) => move.costsHad ?? NO_ROWS)
  return costsHad.length > 0 && !costsHad.some((had) => isSameUnitCost(had, cost))
}
