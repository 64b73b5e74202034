/** What a production run has made takes the right cost when the bill of its ingredients is corrected, as their sales do. */
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { anchorOf } from '@/core/projects/site/siteIssueLines'
import { groupBy, groupedBy, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { costMade } from '@/core/stock/production'
import { movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { costsAlong } from '@/core/stock/valuation'
import type { MoneyAmount } from '@/core/values/money'
import { getData, storedRow } from '@/store/state/snapshot'
import type { CostChange } from './followingGoods'
import type { StockChange } from './postMoves'

type Costs = ReadonlyMap<RecordId, MoneyAmount>

const movesByRun = groupedBy(({ productionId }: StockMove) => productionId)

/**
 * What changes with these goods, which have gone out. A run follows where its recipe, at the old costs of all that it took,
 * still gives the cost that is stored.
 */
export function runsFollowing(
  changes: readonly CostChange[],
  { removed = NO_ROWS, written = NO_ROWS }: Pick<StockChange, 'removed' | 'written'>,
): CostChange[] {
  // Once a bill is deleted, half of what a run took may have no known cost. So runs leave deletions alone, and their undoing.
  const had = new Set(removed.map(({ productId }) => productId))
  const has = new Set(written.map(({ productId }) => productId))
  const corrected = changes.filter(({ move: { productId } }) => had.has(productId) === has.has(productId))

  const stored = new Map<RecordId, Costs>()
  const storedCost = ({ id, productId }: StockMove) => {
    const costs = stored.get(productId) ?? costsOfProduct(productId)
    stored.set(productId, costs)
    return costs.get(id) ?? 0
  }
  return [...groupBy(corrected, ({ move }) => move.productionId)].flatMap(([runId, ofRun]) => {
    const moves = movesByRun(getData().stockMoves).get(runId) ?? NO_ROWS
    const made = moves.find(({ qty }) => qty > 0)
    if (!made || isInClosedPeriod(made.date)) return []
    const taken = moves.filter(({ qty }) => qty < 0)
    const changeOf = new Map(ofRun.map((change) => [change.move.id, change]))
    const madeAt = (side: 'from' | 'to') =>
      costMadeAt(
        new Map(taken.map((move) => [move.productId, changeOf.get(move.id)?.[side] ?? storedCost(move)])),
        made.productId,
      )
    const from = madeAt('from')
    if (from === undefined || from !== made.unitCost) return []
    const to = madeAt('to') ?? from
    return from === to ? [] : { move: made, from, to }
  })
}

function costsOfProduct(productId: RecordId): Costs {
  const product = storedRow('catalog', productId)
  const moves = movesOfProduct(productId, getData().stockMoves)
  return product ? costsAlong(anchorOf(product, moves), moves) : new Map()
}

function costMadeAt(costs: Costs, productId: RecordId): MoneyAmount | undefined {
  const get = (id: RecordId) => {
    const product = storedRow('catalog', id)
    return product && { ...product, costPrice: costs.get(id) ?? product.costPrice }
  }
  const product = storedRow('catalog', productId)
  return product && costMade(product, { get, has: (id) => get(id) !== undefined })
}
