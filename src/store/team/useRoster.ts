/** The roster of a business, live: one listener for the whole app, however many pages read it. */
import { useEffect } from 'react'

import type { ShopMembership } from '@/core/team/membership'
import type { Unsubscribe } from '@/platform/database/types'
import { createCell, useCell } from '@/store/base/cell'
import { useDemo } from '@/store/demo/demoMode'
import { demoTeamOf } from '@/store/demo/demoTeam'
import { useData } from '@/store/state/snapshot'
import { watchRoster } from './rosterReads'

type Answer = { readonly shop: string; readonly rows: readonly ShopMembership[] }

/** The last that was heard. It stays when nobody listens any more, and shows until the next one hears anew. */
const heard = createCell<Answer | undefined>(undefined)

type Watch = { readers: number; readonly stop: Unsubscribe }

const watches = new Map<string, Watch>()

function startWatch(shop: string): Watch {
  const watch: Watch = {
    readers: 0,
    stop: watchRoster(
      shop,
      (rows) => heard.set({ shop, rows }),
      // The next page that reads it listens anew, for all.
      () => forget(shop, watch),
    ),
  }
  watches.set(shop, watch)
  return watch
}

function forget(shop: string, watch: Watch): void {
  if (watches.get(shop) === watch) watches.delete(shop)
}

/** Gives the function that lets go. */
function holdRoster(shop: string): () => void {
  const watch = watches.get(shop) ?? startWatch(shop)
  watch.readers++
  return () => {
    watch.readers--
    if (watch.readers > 0) return
    forget(shop, watch)
    watch.stop()
  }
}

/** Absent while it loads, and without a business. */
export function useRoster(shop: string | undefined): readonly ShopMembership[] | undefined {
  const isDemo = useDemo()
  const demoTeam = useData(demoTeamOf)
  useEffect(() => (shop && !isDemo ? holdRoster(shop) : undefined), [shop, isDemo])
  const answer = useCell(heard)
  if (isDemo) return demoTeam
  // After a switch, the team that was left must not stand in for the new one.
  return answer?.shop === shop ? answer?.rows : undefined
}
