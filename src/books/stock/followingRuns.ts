/**
 * What a production run has made takes the right cost when the bill of its ingredients is corrected, as their sales do, or comes in
 * late from another phone.
 */
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { costIdOf } from '@/core/accounting/mistypedCost'
import type { Books } from '@/core/books'
import type { Product } from '@/core/catalogue/product'
import { groupBy, NO_ROWS, perRecord, type Rows, rememberLast } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { anchorOf } from '@/core/stock/costAnchor'
import { costsTakenAlong } from '@/core/stock/costsTaken'
import { firstIdOf, sinceMerges } from '@/core/stock/merge/mergedLine'
import { headOf } from '@/core/stock/shelfLine'
import {
  dayOnShelf,
  movesByRun,
  type StockMove,
  type UncountedGoods,
  writtenAt,
} from '@/core/stock/stockMove'
import { unitsThen } from '@/core/stock/valuation'
import type { IsoDay } from '@/core/values/days'
import { type MoneyAmount, roundUnitCost } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { getData, storedRow } from '@/store/state/snapshot'
import { followedMoves, followedProduct, salesBehind } from './deletedGoods'
import type { CostChange } from './followingGoods'

export function madeBy(
  runId: RecordId,
  moves: Rows<StockMove> = getData().stockMoves,
): StockMove | undefined {
  const ofRun = movesByRun(moves).get(runId)
  return ofRun?.find(({ qty }) => qty > 0)
}

/** What a run has taken goods to cost whose quantity nobody followed. */
export function uncountedCost(runId: RecordId, productId: RecordId): MoneyAmount | undefined {
  const made = movesByRun(getData().stockMoves).get(runId)
  return made?.flatMap(({ uncounted = NO_ROWS }) => uncounted).find((goods) => goods.productId === productId)
    ?.cost
}

/**
 * What changes with these goods, which have gone out: what a run has made costs as much more as what it took. `written` is what
 * the books don't have yet.
 */
export function runsFollowing(changes: readonly CostChange[], written: readonly StockMove[]): CostChange[] {
  return [...groupBy(changes, ({ move }) => move.productionId)].flatMap(([runId, ofRun]) => {
    const made = madeBy(runId, written) ?? madeBy(runId)
    if (!made) return []
    const { unitCost: from = 0, qty } = made
    const costAt = (side: 'from' | 'to') => sumOf(ofRun, (taken) => -taken.move.qty * taken[side]) / qty
    const taken = costAt('from')
    // What rounding has added is no other goods' cost. And made without a line, the run may have taken these for less than this
    // device knows.
    const others = from === roundUnitCost(taken) ? 0 : Math.max(0, from - taken)
    const to = roundUnitCost(others + costAt('to'))
    return from === to ? [] : { move: made, from, to }
  })
}

/** What a unit of each product cost a run that took it on this day or since. Nothing where that can't be told any more. */
const costsSince = rememberLast((_books: Books, day: IsoDay) =>
  perRecord((product: Product) => {
    const moves = followedMoves(product.id)
    const start = moves.findIndex((move) => dayOnShelf(move) >= day)
    const { shelf, tail } = headOf(anchorOf(product, moves), moves, moves.slice(0, start))
    const { costs } = costsTakenAlong(shelf, tail, salesBehind(), product.costPrice)
    const isSince = sinceMerges(moves)
    // Where several first costs were put right together, no run has learnt of it: what they made keeps the difference.
    const { mistypedCosts, haveRunsLearnt } = storedRow('stockMoves', costIdOf(product.id)) ?? {}
    const putRightAt = (!haveRunsLearnt && mistypedCosts?.at(-1)?.correctedAt) || ''
    return (taken: StockMove): MoneyAmount | undefined =>
      isSince(taken) && writtenAt(taken) > putRightAt
        ? (costs.get(taken.id) ?? 0) / unitsThen(taken, moves)
        : undefined
  }),
)

/** What the runs have made that took these goods, at what all their ingredients cost by now, unless it has that cost. */
export function madeAnew(taken: readonly StockMove[]): readonly StockMove[] {
  const books = getData()
  const [day = ''] = taken.map(({ date }) => date).sort()
  const costOf = costsSince(books, day)
  return [...new Set(taken.map(({ productionId = '' }) => productionId))].flatMap((runId) => {
    const made = madeBy(runId)
    if (!made || isInClosedPeriod(made.date)) return NO_ROWS
    const { qty, unitCost: from = 0, uncounted = NO_ROWS } = made
    const ofRun = movesByRun(books.stockMoves).get(runId) ?? NO_ROWS
    const ingredients = ofRun.filter((move) => move.qty < 0)
    const counted = ingredients.flatMap((move) => {
      const product = followedProduct(move.productId)
      const cost = product && costOf(product)(move)
      return cost === undefined ? NO_ROWS : { qty: -move.qty, cost }
    })
    if (counted.length < ingredients.length) return NO_ROWS
    // Of goods that are counted since, the run has a move as well.
    const isCounted = ({ productId }: UncountedGoods) =>
      ingredients.some((move) => firstIdOf(move) === productId)
    const goods = [...counted, ...uncounted.filter((each) => !isCounted(each))]
    const unitCost = roundUnitCost(sumOf(goods, (each) => each.qty * each.cost) / qty)
    // Each average may have been rounded on its way.
    const slack = 1 + sumOf(goods, (each) => each.qty) / qty
    return Math.abs(unitCost - from) > slack ? { ...made, unitCost } : NO_ROWS
  })
}
