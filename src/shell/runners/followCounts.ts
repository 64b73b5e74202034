/**
 * Looks for goods that had left a shelf before it was counted, perhaps in another unit, and whose sale came in later. And for sales
 * from a phone that did not know yet that their goods are counted.
 */
import { isMisstated } from '@/books/stock/firstBills'
import { settleCounts } from '@/books/stock/settleCounts'
import { countedShelves } from '@/core/stock/lateMoves'
import { recountsOf } from '@/core/stock/recounts'
import { followLateRecords } from './followLateRecords'

export function followCounts(): () => void {
  return followLateRecords(settleCounts, {
    stockMoves({ gone, come }, { stockMoves }) {
      const counted = countedShelves(stockMoves)
      return [...gone, ...come].some(
        ({ productId }) => counted.has(productId) || recountsOf(productId, stockMoves).length > 0,
      )
    },
    // Also of those that have moved nothing.
    invoices: ({ gone, come }) => [...gone, ...come].some(isMisstated),
  })
}
