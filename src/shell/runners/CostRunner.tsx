import { useEffect } from 'react'

import { correctedPurchases } from '@/books/purchases/soldCosts'
import { typedCosts } from '@/core/stock/stockMove'
import { type StoreSnapshot, useData } from '@/store/state/snapshot'
import { followCosts } from './followCosts'
import { useOwnersPhone } from './useOwnersPhone'

const awaitsSales = ({ purchases, stockMoves }: StoreSnapshot) =>
  correctedPurchases(purchases).length > 0 || typedCosts(stockMoves).size > 0

/**
 * Gives sales the cost that a purchase was corrected to, and the books what a typed cost came to, where one of them was
 * written without a line. Draws nothing.
 */
export function CostRunner() {
  const isReady = [useOwnersPhone(), useData(awaitsSales)].every(Boolean)
  useEffect(() => (isReady ? followCosts() : undefined), [isReady])
  return null
}
