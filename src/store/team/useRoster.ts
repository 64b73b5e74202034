/** The roster of a business, live: one listener for the whole app, however many pages read it. */
import { useEffect } from 'react'

import type { ShopMembership } from '@/core/team/membership'
import type { Unsubscribe } from '@/platform/database/types'
import { createCell, useCell } from '@/store/base/cell'
import { watchRoster } from './rosterReads'

type Answer = { readonly shop: string; readonly rows: readonly ShopMembership[] }

/** The last that was heard. It stays when nobody listens any more, and shows until the next one hears anew. */
const heard = createCell<Answer | undefined>(undefined)

const watches = new Map<string, { readers: number; readonly stop: Unsubscribe }>()

/** Gives the function that lets go. */
function holdRoster(shop: string): () => void {
  const watch = watches.get(shop) ?? {
    readers: 0,
    stop: watchRoster(shop, (rows) => heard.set({ shop, rows })),
  }
  watch.readers++
  watches.set(shop, watch)
  return () => {
    watch.readers--
    if (watch.readers > 0) return
    watches.delete(shop)
    watch.stop()
  }
}

/** Absent while it loads, and without a business. */
export function useRoster(shop: string | undefined): readonly ShopMembership[] | undefined {
  useEffect(() => (shop ? holdRoster(shop) : undefined), [shop])
  const answer = useCell(heard)
  // After a switch, the team that was left must not stand in for the new one.
  return answer?.shop === shop ? answer?.rows : undefined
}
