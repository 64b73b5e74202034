/**
 * Goods that were sold by the carton on a phone which had not heard that cans are counted by now. When they arrive, two cartons take
 * two cans off the shelf, until a phone notices.
 */
import { knowsDocuments } from '@/books/frame/arrival'
import { together } from '@/books/frame/together'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { correctedIn, hadNotArrived, isCount } from '@/core/stock/lateMoves'
import {
  asFound,
  type Change,
  countNow,
  gainsOf,
  type LateGoods,
  lastResizes,
  lateGoods,
  type RecountedTwice,
  recountedTwice,
  staysAsTold,
  unitsNow,
} from '@/core/stock/recounts'
import {
  type CountMoment,
  countsAnew,
  movesOfProduct,
  SETTLED,
  type StockMove,
  writtenAt,
} from '@/core/stock/stockMove'
import { inTrueSizes } from '@/core/stock/trueSizes'
import type { IsoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { exactQty, type Quantity, roundQty } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge, batchOnlyWith } from '@/store/writes/batch'
import { postMoves } from './postMoves'
import { NO_CHANGE } from './toldCosts'

/**
 * Several phones may notice at once, so each puts a new move in the place of the one that it saw, and only the first finds that one
 * there. Call it once moves, products and batches have arrived.
 */
export async function settleUnits(): Promise<void> {
  await countAllOnce()
  for (const late of lateGoods(getData().stockMoves)) {
    const { move, missed, isMadeUpFor } = late
    await together((writes) => {
      if (isMadeUpFor) batchMerge(writes, 'stockMoves', move.id, { unitUntil: missed.recount.at })
      else settle(writes, late)
    })
  }
  for (const whole of lastResizes(getData().stockMoves)) {
    await settleFound(whole)
    await settlePacks(whole)
  }
}

/** Whoever counted the pieces without having heard what their packs hold had found those that this brings as well. */
async function settleFound(whole: StockMove): Promise<void> {
  const { arrivedThen } = whole
  const own = movesOfProduct(whole.productId, getData().stockMoves)
  const isUnheard = (move: StockMove) =>
    isCount(move) &&
    arrivedThen !== undefined &&
    hadNotArrived(arrivedThen, move) &&
    hadNotArrived(move.shelfCount, whole) &&
    !move.id.endsWith(SETTLED)
  if (!own.some(isUnheard)) return
  const gainBy = (at: IsoTime) =>
    sumOf(own, (move) => {
      if (countsAnew(move) || staysAsTold(move) || writtenAt(move) > at) return 0
      return gainsOf(move, own).find((gain) => gain.whole === whole)?.beyond ?? 0
    })
  /** By how much each count has to correct less, together with those before it. */
  const less = new Map<CountMoment, Quantity>()
  let lessBefore = 0
  for (const { count, qty } of correctedIn(own)) {
    const found = qty + lessBefore
    const gain = isUnheard(count) ? gainBy(count.shelfCount.at) : 0
    // Who had counted packs has found about as many as there were said to be.
    lessBefore = Math.abs(found - gain) < Math.abs(found) ? gain : 0
    less.set(count.shelfCount, lessBefore)
  }
  const found = asFound(own, (moment) => -(less.get(moment) ?? 0))
  if (found.removed.length > 0) await together((writes) => postLate(writes, NO_CHANGE, found))
}

/**
 * A phone that had not heard what their packs hold may have changed or deleted papers from before: the shelf followed these by what they
 * say, and not by what truly came and went.
 */
async function settlePacks(whole: StockMove): Promise<void> {
  const { stockMoves } = getData()
  const own = movesOfProduct(whole.productId, stockMoves)
  const heldIn = (moves: readonly StockMove[]) => sumOf(moves, ({ qty }) => qty)
  const missing = roundQty(heldIn(inTrueSizes(own)) - heldIn(own))
  // In another unit since, they would be counted anew once more.
  if (missing === 0 || unitsNow(whole, stockMoves) !== 1) return
  const stands = { ...whole, id: `${whole.id}${SETTLED}`, qty: exactQty(whole.qty + missing) }
  const rests = own.filter(({ restOf }) => restOf === whole.id)
  await together((writes) => {
    batchOnlyWith(writes, 'stockMoves', whole.id)
    const written = [stands, ...rests.map((rest) => ({ ...rest, restOf: stands.id }))]
    postLate(writes, { removed: [whole, ...rests], written }, NO_CHANGE)
  })
}

/** Of those that each has counted anew several times, the next two are known once the first have become one. */
async function countAllOnce(known: readonly RecordId[] = NO_ROWS): Promise<void> {
  const twice = recountedTwice(getData().stockMoves).find(({ later }) => !known.includes(later.id))
  if (!twice) return
  await together((writes) => countOnce(writes, twice))
  await countAllOnce([...known, twice.later.id])
}

/**
 * The first stands, since all that was written after either knows of a unit no older. What one of the old holds is told by the phone
 * whose product stands.
 */
function countOnce(writes: WriteBatch, { first, later }: RecountedTwice): void {
  const { productId, qty, recount } = first
  // What names the later one speaks of the same unit.
  const stored = movesOfProduct(productId, getData().stockMoves)
  const own = stored.map((move) =>
    move.unitSince === later.recount.at ? { ...move, unitSince: recount.at } : move,
  )
  const unitNow = storedRow('catalog', productId)?.unitSince
  const last = own.find((move) => move.recount && move.recount.at === unitNow)
  const { units } = last?.device === later.device ? later.recount : recount
  const stands = {
    ...first,
    qty: exactQty((qty * (units - 1)) / (recount.units - 1)),
    recount: { ...recount, units },
  }
  const rests = own.filter(({ restOf }) => restOf === later.id)
  // Whoever counted since had one of them in his books, or both.
  const found = asFound(own, (moment) => {
    const known = [first, later].filter((move) => !hadNotArrived(moment, move))
    return known.length > 0 ? sumOf(known, (move) => move.qty) - stands.qty : 0
  })
  batchOnlyWith(writes, 'stockMoves', later.id)
  const written = [stands, ...rests.map((rest) => ({ ...rest, restOf: first.id }))]
  for (const { id, unitSince } of own.filter((move) => !stored.includes(move)))
    batchMerge(writes, 'stockMoves', id, { unitSince })
  postLate(writes, { removed: [first, later, ...rests], written }, found)
}

function settle(writes: WriteBatch, { move, missed }: LateGoods): void {
  const { id, productId, purchaseId, batchId = '', qty } = move
  const { stockMoves } = getData()
  const { at } = missed.recount
  const settled = { ...move, id: `${id}${SETTLED}`, unitUntil: at }
  const units = unitsNow(settled, stockMoves)
  const beyond = isCount(move) ? 0 : qty * (unitsNow(move, stockMoves) - units)
  const counts = movesOfProduct(productId, stockMoves).filter(isCount)
  // Those that were made in the new unit, with these goods in the books.
  const found = asFound(counts, (moment, { unitSince = '' }) => {
    const isOfUnit = unitSince >= at || !hadNotArrived(moment, missed)
    return isOfUnit && !hadNotArrived(moment, move) ? beyond : 0
  })
  batchOnlyWith(writes, 'stockMoves', id)
  const { unitCost } = { ...storedRow('batches', batchId) }
  if (purchaseId && unitCost) batchMerge(writes, 'batches', batchId, { unitCost: unitCost / units })
  // A phone may have changed the document again before it heard that its goods were settled.
  const earlier = storedRow('stockMoves', settled.id)
  const removed = earlier ? [move, earlier] : [move]
  postLate(writes, { removed, written: [isCount(settled) ? countNow(settled, stockMoves) : settled] }, found)
}

function postLate(writes: WriteBatch, { removed, written }: Change, found: Change): void {
  for (const { id } of found.removed) batchOnlyWith(writes, 'stockMoves', id)
  postMoves(writes, {
    removed: [...removed, ...found.removed],
    written: [...written, ...found.written],
    isLate: true,
    recost: knowsDocuments() ? removed.map(({ productId }) => productId) : NO_ROWS,
  })
}
