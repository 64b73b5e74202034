/**
 * A count that was approved before all sales had arrived takes its goods off the shelf, and the late sale would take them
 * off again. Once it is there, the count gives back what it had written off for it.
 */
import { haveArrived, knowsDocuments } from '@/books/frame/arrival'
import { startLongRun } from '@/books/frame/longRun'
import { runsAreOff } from '@/books/frame/runs'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type CountMove, countedShelves, unsettledCounts } from '@/core/stock/lateMoves'
import { SETTLED, type ShelfCount, type StockMove } from '@/core/stock/stockMove'
import { roundHalfUp } from '@/core/values/numbers'
import type { Quantity } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchOnlyWith } from '@/store/writes/batch'
import { settleFirstBills } from './firstBills'
import { settleUnits } from './lateUnits'
import { postMoves } from './postMoves'

/** Also where the count has been settled since. */
export function isCountSaved(id: RecordId, productMoves: readonly StockMove[]): boolean {
  return productMoves.some((move) => move.id.split(SETTLED, 1)[0] === id)
}

/**
 * Gives the number of counts that had to change. Several phones may notice at once, so each puts a new move in the place
 * of the one that it saw, and only the first finds that one there. A closed period is no obstacle: the late sale has come
 * into it as well, and the count gives back no more than that has taken.
 */
export async function settleCounts(): Promise<number> {
  // Years of counts take a moment to look through. What is found out here is known in the turn, for which sales wait.
  const next = startLongRun()
  for (const id of countedProducts()) {
    await next()
    unsettledOf(id)
  }
  return inTurn(async () => {
    if (!haveArrived('stockMoves', 'catalog') || runsAreOff()) return 0
    await settleUnits()
    await settleFirstBills()
    const unsettled = countedProducts().flatMap(unsettledOf)
    for (const { count, qty } of unsettled) await together((writes) => settle(writes, count, qty))
    return unsettled.length
  })
}

const countedProducts = () => [...countedShelves(getData().stockMoves).keys()]

function unsettledOf(productId: RecordId) {
  const product = storedRow('catalog', productId)
  return product ? unsettledCounts(product, getData().stockMoves) : NO_ROWS
}

function settle(writes: WriteBatch, count: CountMove, qty: Quantity): void {
  const { id, productId } = count
  batchOnlyWith(writes, 'stockMoves', id)
  postMoves(writes, {
    removed: [count],
    written: [
      withoutAbsent({
        ...count,
        ...worthOf(count, qty),
        id: `${id}${SETTLED}`,
        qty,
        note: settledNote(count.shelfCount),
      }),
    ],
    // A surplus had its part in the average cost. Without a line, a newer one may be known elsewhere.
    recost: count.qty > 0 && knowsDocuments() ? [productId] : NO_ROWS,
  })
}

/** Goods that had come with their product stay the owner's own, as many as they turn out to be. */
function worthOf({ productId, broughtIn, ofOpening, unitCost, qty: before }: CountMove, qty: Quantity) {
  if (broughtIn !== undefined && ofOpening !== undefined) {
    // Valued beside what the books had already, which stays as it was.
    const cost = storedRow('catalog', productId)?.costPrice ?? 0
    return { broughtIn: broughtIn + roundHalfUp((qty - before) * cost) }
  }
  if (broughtIn !== undefined && qty > 0) return { broughtIn: roundHalfUp((broughtIn * qty) / before) }
  return {
    broughtIn: undefined,
    unitCost: unitCost ?? (storedRow('catalog', productId)?.costPrice || undefined),
  }
}

/** Short enough for one line in the product's history. */
function settledNote({ found }: ShelfCount): string {
  return `${found < 0 ? `عجز ${-found}` : `زيادة ${found}`}، ثم وصلت حركات أقدم`
}
