import { useEffect, useMemo, useState } from 'react'

import { NO_ROWS } from '@/core/records/lists'
import { cleanText } from '@/core/records/record'
import type { ShopMembership } from '@/core/team/membership'
import { repsOf, type SalesRep } from '@/core/wholesale/reps'
import { isDemo } from '@/store/demo/demoMode'
import { useSession } from '@/store/session/session'
import { useActingRole, useActingUid } from '@/store/team/capabilities'
import { readRoster } from '@/store/team/rosterReads'
import { useRoutes } from '@/store/views/wholesale'
import { shopUid } from '@/store/writes/paths'

/** By name: the members hired as reps and whoever a route names. A rep finds himself even without the roster. */
export function useReps(): readonly SalesRep[] {
  const roster = useRosterOnce()
  const routes = useRoutes()
  const { job } = useActingRole()
  const uid = useActingUid()
  const { user } = useSession()
  const name = cleanText(user?.displayName) ?? user?.email?.split('@')[0] ?? ''

  return useMemo(() => {
    const isUnlistedRep = job === 'rep' && !roster.some((member) => member.uid === uid)
    return repsOf(uid && isUnlistedRep ? [...roster, { uid, name, job }] : roster, routes)
  }, [roster, routes, job, uid, name])
}

function useRosterOnce(): readonly ShopMembership[] {
  const [roster, setRoster] = useState<readonly ShopMembership[]>(NO_ROWS)
  useEffect(() => {
    const shop = shopUid()
    // Not every member may read it, and the routes name their reps all the same.
    if (shop && !isDemo()) readRoster(shop).then(setRoster, () => undefined)
  }, [])
  return roster
}
