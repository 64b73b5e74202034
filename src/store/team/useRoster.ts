import { useEffect, useState } from 'react'

import type { ShopMembership } from '@/core/team/membership'
import { watchRoster } from './rosterReads'

type Answer = { readonly shop: string; readonly rows: readonly ShopMembership[] }

/** The roster of one business, live. Absent while it loads, and without a business. */
export function useRoster(shop: string | undefined): readonly ShopMembership[] | undefined {
  const [answer, setAnswer] = useState<Answer>()
  useEffect(() => {
    if (shop) return watchRoster(shop, (rows) => setAnswer({ shop, rows }))
  }, [shop])
  // After a switch, the team that was left must not stand in for the new one.
  return answer?.shop === shop ? answer?.rows : undefined
}
