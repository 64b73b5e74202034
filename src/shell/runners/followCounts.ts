/**
 * Looks for goods that had left a shelf before it was counted, perhaps in another unit, and whose sale came in later. And for what
 * was sold or baked on a phone that did not know yet that these goods are counted.
 */
import { putPiecesSoldLate } from '@/books/catalogue/piecesSold'
import { firstBills, isMisstated } from '@/books/stock/firstBills'
import { settleCounts } from '@/books/stock/settleCounts'
import { countedShelves } from '@/core/stock/lateMoves'
import { recountsOf } from '@/core/stock/recounts'
import { followLateRecords } from './followLateRecords'

export function followCounts(): () => void {
  return followLateRecords(() => settleCounts().then(putPiecesSoldLate), {
    stockMoves({ gone, come }, { stockMoves }) {
      const counted = countedShelves(stockMoves)
      const begun = firstBills(stockMoves)
      return [...gone, ...come].some(
        ({ productId, uncounted }) =>
          counted.has(productId) ||
          recountsOf(productId, stockMoves).length > 0 ||
          uncounted?.some((goods) => begun.has(goods.productId)),
      )
    },
    // Also of those that have moved nothing.
    invoices: ({ gone, come }) => [...gone, ...come].some(isMisstated),
  })
}
