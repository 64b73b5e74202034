import { useEffect } from 'react'

import { putLateSoldCosts, withSoldCosts } from '@/books/purchases/soldCosts'
import { type StoreSnapshot, useData } from '@/store/state/snapshot'
import { followMoves } from './followMoves'
import { useOwnersPhone } from './useOwnersPhone'

const awaitsCosts = ({ purchases }: StoreSnapshot) => withSoldCosts(purchases).length > 0

const followCosts = () =>
  followMoves(putLateSoldCosts, ({ come }) => come.some(({ purchaseId }) => purchaseId !== undefined))

/** Gives sales the cost that a purchase was corrected to without a line. Draws nothing. */
export function CostRunner() {
  const isReady = [useOwnersPhone(), useData(awaitsCosts)].every(Boolean)
  useEffect(() => (isReady ? followCosts() : undefined), [isReady])
  return null
}
