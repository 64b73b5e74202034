import { useEffect } from 'react'

import { correctedPurchases } from '@/books/purchases/soldCosts'
import { type StoreSnapshot, useData } from '@/store/state/snapshot'
import { followCosts } from './followCosts'
import { useOwnersPhone } from './useOwnersPhone'

const awaitsSales = ({ purchases }: StoreSnapshot) => correctedPurchases(purchases).length > 0

/** Gives sales the cost that a purchase was corrected to, where either was written without a line. Draws nothing. */
export function CostRunner() {
  const isReady = [useOwnersPhone(), useData(awaitsSales)].every(Boolean)
  useEffect(() => (isReady ? followCosts() : undefined), [isReady])
  return null
}
