import { useEffect } from 'react'

import { mergedInto } from '@/core/stock/merge/mergedInto'
import { type StoreSnapshot, useData } from '@/store/state/snapshot'
import { followMerges } from './followMerges'
import { useOwnersPhone } from './useOwnersPhone'

const holdsMerged = ({ catalog }: StoreSnapshot) => mergedInto(catalog).size > 0

/** Gives what is still sold under a merged product's old id to the product that it became. Draws nothing. */
export function MergeRunner() {
  const isReady = [useOwnersPhone(), useData(holdsMerged)].every(Boolean)
  useEffect(() => (isReady ? followMerges() : undefined), [isReady])
  return null
}
