import { useEffect } from 'react'

import { followedMerges } from '@/core/stock/merge/mergedInto'
import { useData } from '@/store/state/snapshot'
import { followMerges } from './followMerges'
import { useOwnersPhone } from './useOwnersPhone'

/** Gives what is still written under a merged product's old id to the product that it became. Draws nothing. */
export function MergeRunner() {
  const isOwners = useOwnersPhone()
  const merged = useData(followedMerges)
  // A merge that comes in from another phone may be the late one.
  useEffect(() => (isOwners && merged.size > 0 ? followMerges() : undefined), [isOwners, merged])
  return null
}
