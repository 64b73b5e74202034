import { useEffect } from 'react'

import { mergedInto } from '@/core/stock/merge/mergedInto'
import { type StoreSnapshot, useData } from '@/store/state/snapshot'
import { followMerges } from './followMerges'
import { useOwnersPhone } from './useOwnersPhone'

const mergedNow = ({ catalog }: StoreSnapshot) => mergedInto(catalog)

/** Gives what is still written under a merged product's old id to the product that it became. Draws nothing. */
export function MergeRunner() {
  const isOwners = useOwnersPhone()
  const merged = useData(mergedNow)
  // A merge that comes in from another phone may be the late one.
  useEffect(() => (isOwners && merged.size > 0 ? followMerges() : undefined), [isOwners, merged])
  return null
}
