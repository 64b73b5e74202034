/**
 * Looks for goods that left the books at another cost than they had, as two phones sold, bought or corrected them unseen by each
 * other, and for late sales of a product that was deleted. And for what was paid in a supplier's currency, and for merged products
 * that were deleted unseen.
 */
import { restoreDeletedUnseen } from '@/books/catalogue/merge/unmergeProducts'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { ownDevice } from '@/books/frame/signature'
import { putUnseenDifferences } from '@/books/parties/entries'
import { tellFirstCostsLate } from '@/books/purchases/billedCosts'
import { repriceReturnsLate } from '@/books/purchases/purchaseReturns'
import { deletionsByProduct, writeOffLate } from '@/books/stock/deletedGoods'
import { daysToFollow } from '@/books/stock/expiry'
import { settleCounts } from '@/books/stock/settleCounts'
import { putLateSoldCosts } from '@/books/stock/soldCosts'
import { costBakedLate, isBakedAtOtherCosts } from '@/books/stock/uncountedGoods'
import { costedApart, isCostedUnseen } from '@/books/stock/unseenCosts'
import type { Product } from '@/core/catalogue/product'
import { byId } from '@/core/records/lists'
import { mergedUnseen } from '@/core/stock/merge/mergedInto'
import { type StockMove, toldLate } from '@/core/stock/stockMove'
import { followLateRecords } from './followLateRecords'

export function followCosts(): () => void {
  return followLateRecords(putLate, {
    trail: ({ come }, { trail, catalog }) =>
      come.some(({ coll }) => coll === 'catalog') && mergedUnseen(trail, catalog).length > 0,
    catalog({ gone, come }) {
      const isCostedAnew = ({ id, costPrice, mergedIds }: Product) => {
        const before = byId(gone).get(id)
        return costPrice !== before?.costPrice || mergedIds?.length !== before.mergedIds?.length
      }
      const dated = gone.filter(({ id, expiresAt }) => expiresAt !== byId(come).get(id)?.expiresAt)
      if (daysToFollow(dated.map(({ id }) => id)).length > 0) return true
      return come.some(isCostedAnew) && isBakedAtOtherCosts()
    },
    stockMoves({ gone, come }, books) {
      if (come.some(({ uncounted }) => uncounted) && isBakedAtOtherCosts()) return true
      const deleted = deletionsByProduct(books.stockMoves)
      if ([...gone, ...come].some(({ productId }) => deleted.has(productId))) return true
      if (come.some(({ purchaseId, typedCost }) => purchaseId !== undefined || typedCost !== undefined))
        return true
      // Closed sales can't follow: what they lack is booked since.
      if (come.some(({ offline, date }) => offline && isInClosedPeriod(date))) return true
      // The average that follows from these comes after them.
      const costed = come.filter(({ unitCost, evensOut }) => evensOut || unitCost !== undefined)
      if (costedApart(productsOf(costed)).length > 0) return true
      // Another phone may have lost its line without noticing.
      const late = come.filter((move) => toldLate(move) || move.device !== ownDevice())
      return costedApart(productsOf(late)).some(isCostedUnseen)
    },
  })
}

const productsOf = (moves: readonly StockMove[]) => new Set(moves.map(({ productId }) => productId))

async function putLate(): Promise<void> {
  await Promise.all([
    restoreDeletedUnseen(),
    costBakedLate(),
    tellFirstCostsLate(),
    // Both count late goods in their new unit, but only the first brings the shelves in step.
    settleCounts().then(repriceReturnsLate).then(putLateSoldCosts),
    writeOffLate(),
    putUnseenDifferences(),
  ])
}
