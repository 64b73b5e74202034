/**
 * A run is of the rest where some of its goods had been sold to order, or used, before it was typed. So it stays once such a sale is put
 * right, deleted or brought back, or some of it comes back, and once another run is that had used them. And it becomes one where such a
 * sale only comes in later.
 */
import { haveArrived, knowsDocuments } from '@/books/frame/arrival'
import { afterwards } from '@/books/frame/followUps'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { runsAreOff } from '@/books/frame/runs'
import { together } from '@/books/frame/together'
import { inRun } from '@/books/frame/turns'
import { groupBy, groupedBy, NO_ROWS } from '@/core/records/lists'
import { newestFirst, newId, type RecordId } from '@/core/records/record'
import { unitsNow } from '@/core/stock/recounts'
import {
  isToOrder,
  leftToOrder,
  type SoldOrMade,
  soldUnheard,
  soldUntold,
  toldSince,
} from '@/core/stock/soldBefore'
import { movesByRun, type StockMove } from '@/core/stock/stockMove'
import { exceeds } from '@/core/stock/valuation'
import type { IsoDay, IsoTime } from '@/core/values/days'
import { clamp, sumOf } from '@/core/values/numbers'
import { exactQty, type Quantity, roundQty } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { nextTask } from '@/platform/device/nextTask'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge, batchOnlyWith, changesIn } from '@/store/writes/batch'
import { askAfter } from './acrossPhones'
import { type FoundDifference, foundBy } from './foundDifferences'
import { heardNow, putRun } from './production'
import { leaveAsFound } from './settleCounts'
import { postAmongOthers } from './soldCosts'
import { keepFirstCounts } from './unseenGoods'

const runsOfRest = groupedBy(
  ({ soldBefore, productId }: StockMove) => (soldBefore && !soldBefore.areOthers ? productId : undefined),
  newestFirst,
)

/** For a sale, a return or another run, as it stood before the batch, and as it leaves it. */
export function keepRunsOfRest(writes: WriteBatch, before?: SoldOrMade, after?: SoldOrMade): void {
  const mayTell = (paper?: SoldOrMade) => paper && (!('items' in paper) || paper.items.some(isToOrder))
  if (!mayTell(before) && !mayTell(after)) return
  const books = getData()
  for (const [productId, runs] of runsOfRest(books.stockMoves)) {
    const product = storedRow('catalog', productId)
    // Goods that were on a shelf, and are not followed any more, come back to none.
    if (!product || (!product.trackStock && runs.some(({ qty }) => qty > 0))) continue
    const leftWith = leftToOrder(product, books)
    const soldBefore = before ? leftWith(before) : 0
    // What a deleted run had told of is for the others of its product to tell.
    const soldAfter = after ? leftWith(after) : before ? toldIn(before, productId) : 0
    if (soldBefore === 0 && soldAfter === 0) continue
    const follow = () =>
      tellAmong(productId, (date) => {
        const isSince = (paper?: SoldOrMade) => paper !== undefined && paper.date >= date
        return (isSince(after ?? before) ? soldAfter : 0) - (isSince(before) ? soldBefore : 0)
      })
    // Of what the batch itself has moved, it asks.
    const moved = [...changesIn(writes, 'stockMoves').values()].map(
      ({ before, after }) => (after ?? before)?.productId,
    )
    afterwards(writes, async () => {
      // With years of sales, each of these takes a while: the screen is drawn in between.
      await nextTask()
      const found = await foundBy(follow)
      askAfter(
        writes,
        found.filter((difference) => !moved.includes(difference.productId)),
      )
    })
  }
}

/** `moreSince` is how many more were sold since a day. */
async function tellAmong(productId: RecordId, moreSince: (date: IsoDay) => Quantity): Promise<void> {
  // What one run has told of is no other's.
  let told = 0
  for (const run of runsOfRest(getData().stockMoves).get(productId) ?? NO_ROWS) {
    const more = moreSince(toldSince(run)) - told
    if (exceeds(Math.abs(more), 0) && !isInClosedPeriod(run.date)) told += await tellSold(run.id, more)
  }
}

/** For what another phone had sold to order, or used, before it heard that these goods are made in runs. */
export async function tellSoldLate(): Promise<void> {
  const found = await inRun(async () => {
    if (!haveArrived('stockMoves', 'catalog', 'invoices') || !knowsDocuments() || runsAreOff()) return NO_ROWS
    const found: FoundDifference[] = []
    for (const productId of [...runsOfRest(getData().stockMoves).keys()])
      found.push(...(await tellUnheard(productId)))
    return found
  })
  if (found?.length) await leaveAsFound(found)
}

/** Gives what somebody has found already, who has looked at a shelf since these were sold. */
async function tellUnheard(productId: RecordId): Promise<readonly FoundDifference[]> {
  const product = storedRow('catalog', productId)
  const unheard = product ? soldUnheard(product, getData()) : NO_ROWS
  if (unheard.length === 0) return NO_ROWS
  const arrivedThen = heardNow()
  const found: FoundDifference[] = []
  // What came back goes apart: it may have been told already.
  for (const left of groupBy(unheard, ({ qty }) => qty > 0).values()) {
    const moreSince = (since: IsoDay) => sumOf(left, ({ paper, qty }) => (paper.date >= since ? qty : 0))
    const differences = await foundBy(() => tellAmong(productId, moreSince))
    const wereGone = (at: IsoTime) => left.every(({ paper }) => (paper.createdAt ?? '') < at)
    found.push(...differences.filter(({ foundAt }) => wereGone(foundAt)))
  }
  const [last] = runsOfRest(getData().stockMoves).get(productId) ?? NO_ROWS
  if (last && !isInClosedPeriod(last.date))
    await together((writes) => {
      batchOnlyWith(writes, 'stockMoves', last.id)
      batchMerge(writes, 'stockMoves', last.id, { arrivedThen })
    })
  return found
}

function toldIn(paper: SoldOrMade, productId: RecordId): Quantity {
  if ('items' in paper || paper.productId !== productId || paper.soldBefore?.areOthers) return 0
  return (paper.soldBefore?.qty ?? 0) * unitsNow(paper, getData().stockMoves)
}

/** Gives how many of these the run tells of from now on. */
async function tellSold(madeId: RecordId, more: Quantity): Promise<Quantity> {
  const { stockMoves, ...books } = getData()
  const made = storedRow('stockMoves', madeId)
  const product = storedRow('catalog', made?.productId ?? '')
  if (!made?.soldBefore || !product) return 0
  const { qty: left, productionId = '', soldBefore } = made
  const units = unitsNow(made, stockMoves)
  // Another run may tell of these.
  const untold = soldUntold(product, toldSince(made), { ...books, stockMoves })
  const change = clamp(untold, Math.min(0, more), Math.max(0, more))
  const inAll = left + soldBefore.qty
  const qty = roundQty(Math.max(0, Math.min(soldBefore.qty + change / units, inAll)))
  if (qty === soldBefore.qty) return 0
  if (left === 0) {
    const run = { id: productionId, productId: product.id, date: made.date, note: made.note }
    await putRun({ ...run, qty: inAll * units, soldBefore: { ...soldBefore, qty: qty * units } }, made)
  } else await scaleRun(made, roundQty(inAll - qty) / left, qty)
  return (qty - soldBefore.qty) * units
}

/** Several phones may notice at once, so the run is told anew by another id, and only the first finds the one before. */
async function scaleRun(made: StockMove, times: number, sold: Quantity): Promise<void> {
  const { id: madeId, productionId = '', qty } = made
  const ofRun = movesByRun(getData().stockMoves).get(productionId) ?? NO_ROWS
  const removed = ofRun.filter(({ restOf }) => !restOf)
  const scaled = removed.map((move): StockMove => {
    const uncounted = move.uncounted?.map((goods) => ({ ...goods, qty: exactQty(goods.qty * times) }))
    const told = move.id === madeId && { id: newId(), soldBefore: { ...made.soldBefore, qty: sold } }
    return { ...move, qty: exactQty(move.qty * times), ...(uncounted && { uncounted }), ...told }
  })
  // Where none are left, only what the run tells of stays.
  const toldAlone = scaled.flatMap((move) =>
    move.soldBefore ? { ...move, evensOut: true as const } : NO_ROWS,
  )
  await together((writes) => {
    batchOnlyWith(writes, 'stockMoves', madeId)
    postAmongOthers(writes, { removed, written: times > 0 ? scaled : toldAlone })
    keepFirstCounts(writes, {
      before: { stockMoves: removed },
      after: { stockMoves: scaled },
      moves: removed,
    })
    // What it takes may have been made by a run of its own since.
    keepRunsOfRest(writes, made, { ...made, qty: qty * times })
  })
}
