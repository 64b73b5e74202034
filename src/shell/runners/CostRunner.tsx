import { useEffect } from 'react'

import { costCorrections } from '@/books/stock/mistypedCosts'
import { typedCosts } from '@/core/stock/stockMove'
import { type StoreSnapshot, useData } from '@/store/state/snapshot'
import { followCosts } from './followCosts'
import { useOwnersPhone } from './useOwnersPhone'

const awaitsSales = (books: StoreSnapshot) =>
  costCorrections(books).length > 0 || typedCosts(books.stockMoves).size > 0

/**
 * Gives sales the cost that a purchase was corrected to, and the books what a typed cost came to, where one of them was
 * written without a line. Draws nothing.
 */
export function CostRunner() {
  const isReady = [useOwnersPhone(), useData(awaitsSales)].every(Boolean)
  useEffect(() => (isReady ? followCosts() : undefined), [isReady])
  return null
}
