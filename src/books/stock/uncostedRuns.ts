/** What production runs have made of an ingredient whose quantity nobody follows costs more once somebody types its cost. */
import { afterwards } from '@/books/frame/followUps'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { StockMove } from '@/core/stock/stockMove'
import { uncostedOf, uncostedRuns } from '@/core/stock/uncostedRuns'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { usedUpSince } from './firstBills'
import { runsFollowing } from './followingRuns'
import { postAmongOthers } from './soldCosts'

/** What runs have made that waits for the cost of this ingredient. */
function madeOf(id: RecordId): readonly StockMove[] {
  const { catalog, stockMoves } = getData()
  const made = [...uncostedRuns(stockMoves).values()].flat()
  return made.filter((move) => uncostedOf(move, catalog).includes(id) && !isInClosedPeriod(move.date))
}

export function costBaked(writes: WriteBatch, { id, costPrice }: Product): void {
  if (costPrice === 0 || madeOf(id).length === 0) return
  const taken = usedUpSince('', [id]).map((move) => ({ move, from: 0, to: costPrice }))
  // One by one: a list may tell the costs of several ingredients of the same bread.
  afterwards(writes, () =>
    together((following) => {
      const removed = madeOf(id)
      const costs = new Map(runsFollowing(taken, NO_ROWS).map(({ move, to }) => [move.id, to]))
      const written = removed.map((move) => ({
        ...move,
        unitCost: costs.get(move.id) ?? move.unitCost,
        uncosted: uncostedOf(move, getData().catalog).filter((each) => each !== id),
      }))
      postAmongOthers(following, { removed, written })
    }),
  )
}
