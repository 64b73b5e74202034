/**
 * Goods that had been sold before the books were closed, and whose bill came after, or was corrected then. The sale can't follow
 * their cost any more: what it lacks is a cost of the day on which they came.
 */
import { haveArrived } from '@/books/frame/arrival'
import { together } from '@/books/frame/together'
import { addTo, groupedBy, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { anchorOf } from '@/core/stock/costAnchor'
import { costsTakenAlong, type Taken } from '@/core/stock/costsTaken'
import { headOf } from '@/core/stock/shelfLine'
import { dayOnShelf, inShelfOrder, type StockMove } from '@/core/stock/stockMove'
import type { CostedMove } from '@/core/stock/valuation'
import { isoTime } from '@/core/values/days'
import { type MoneyAmount, quantise } from '@/core/values/money'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { followedMoves, salesBehind } from './deletedGoods'
import { movesByRun } from './followingRuns'
import { costedTakers } from './pooledCosts'

/** Call it once the moves of these products are written, and all that could follow them. */
export async function syncCostsSinceClosing(productIds: Iterable<RecordId>): Promise<void> {
  if (!haveArrived('stockMoves', 'invoices')) return
  const changed = [...productIds].flatMap(changedCosts)
  if (changed.length === 0) return
  await together((writes) => {
    for (const move of changed) {
      if (move.costSinceClosing) batchPut(writes, 'stockMoves', move)
      else batchDelete(writes, 'stockMoves', move.id)
    }
  })
}

const bookedCosts = groupedBy(({ costSinceClosing, productId }: StockMove) =>
  costSinceClosing === undefined ? undefined : productId,
)

/** One move for each day on which such goods came. Two phones that notice write the same. */
function changedCosts(productId: RecordId): StockMove[] {
  const product = storedRow('catalog', productId)
  if (!product) return []
  const { stockMoves, settings } = getData()
  const { booksClosedThrough = '', decimals = 3 } = settings ?? {}
  const moves = followedMoves(productId)
  // What had gone by a merge had the cost of its own product.
  const merge = product.mergedIds && moves.findLast(({ mergeId }) => mergeId)
  const isSince = (move: CostedMove) => !merge || inShelfOrder(merge, move) <= 0
  // Once the books are open again, what was booked still makes up for the old cost of the sales.
  const booked = (bookedCosts(stockMoves).get(productId) ?? NO_ROWS).filter(isSince)
  if (!booksClosedThrough && booked.length === 0) return []
  const closed = moves.slice(0, moves.findLastIndex((move) => dayOnShelf(move) <= booksClosedThrough) + 1)
  const days = booked.flatMap(({ date }) => (date > booksClosedThrough ? date : [])).sort()
  const costs = new Map(days.map((date) => [date, 0]))
  const { shelf, tail } = headOf(anchorOf(product, moves), moves, closed)
  if (costs.size === 0 && !tail.some(({ date }) => date <= booksClosedThrough)) return []
  const { taken, missing } = costsTakenAlong(shelf, tail, salesBehind())
  for (const goods of taken) {
    const [first] = goods.moves
    if (!first || missing.has(first.id) || !isSince(first)) continue
    const { date } = first
    const isOpen = date > booksClosedThrough
    // By a bill that is typed once the books are open again, these may have been there in time after all.
    const day = isOpen ? days.find((bookedOn) => bookedOn > date) : goods.thereOn
    if (day && day > booksClosedThrough) addTo(costs, day, beyondBooked(goods))
  }
  return [...costs].flatMap(([date, cost]) => {
    const id = `${productId}-closed-${date}`
    const stored = storedRow('stockMoves', id)
    const costSinceClosing = quantise(cost, decimals)
    if (costSinceClosing === (stored?.costSinceClosing ?? 0)) return []
    const move = { id, productId, date, qty: 0, reason: 'adjust', note: product.name } as const
    return { createdAt: isoTime(), ...move, ...stored, costSinceClosing }
  })
}

/** What goods cost by now beyond what their sale says, or whatever else took them. */
function beyondBooked({ moves: [first], qty, worth }: Taken): MoneyAmount {
  const move = storedRow('stockMoves', first?.id ?? '')
  const ofRun = movesByRun(getData().stockMoves).get(move?.productionId ?? '')
  const [taken] = move ? costedTakers([move], ofRun ?? NO_ROWS) : NO_ROWS
  return worth - qty * (taken?.unitCost ?? 0)
}
