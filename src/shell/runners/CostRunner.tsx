import { useEffect } from 'react'

import { deletionsByProduct } from '@/books/stock/deletedGoods'
import { costCorrections } from '@/books/stock/mistypedCosts'
import { typedCosts } from '@/core/stock/stockMove'
import { type StoreSnapshot, useData } from '@/store/state/snapshot'
import { followCosts } from './followCosts'
import { useOwnersPhone } from './useOwnersPhone'

const awaitsSales = (books: StoreSnapshot) =>
  costCorrections(books).length > 0 ||
  typedCosts(books.stockMoves).size > 0 ||
  deletionsByProduct(books.stockMoves).size > 0

/**
 * Gives sales the cost that a purchase was corrected to, and the books what a typed cost came to, where one of them was
 * written without a line. Writes off what such a sale did to the shelf of a deleted product. Draws nothing.
 */
export function CostRunner() {
  const isReady = [useOwnersPhone(), useData(awaitsSales)].every(Boolean)
  useEffect(() => (isReady ? followCosts() : undefined), [isReady])
  return null
}
