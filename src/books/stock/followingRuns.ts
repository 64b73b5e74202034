/** What a production run has made takes the right cost when the bill of its ingredients is corrected, as their sales do. */
import { groupBy, groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { StockMove } from '@/core/stock/stockMove'
import { type MoneyAmount, roundUnitCost } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { getData } from '@/store/state/snapshot'
import type { CostChange } from './followingGoods'

export const movesByRun = groupedBy(({ productionId }: StockMove) => productionId)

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
