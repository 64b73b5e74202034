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

type RepTeam = {
  readonly reps: readonly SalesRep[]
  /** Until the roster has been read, a rep may be missing. */
  readonly isWhole: boolean
}

export const useReps = (): readonly SalesRep[] => useRepTeam().reps

/** By name: the members hired as reps and whoever a route names. A rep finds himself even without the roster. */
export function useRepTeam(): RepTeam {
  const read = useRosterOnce()
  const routes = useRoutes()
  const { job } = useActingRole()
  const uid = useActingUid()
  const { user } = useSession()
  const name = cleanText(user?.displayName) ?? user?.email?.split('@')[0] ?? ''

  return useMemo(() => {
    const roster = read ?? NO_ROWS
    const isUnlistedRep = job === 'rep' && !roster.some((member) => member.uid === uid)
    const members = uid && isUnlistedRep ? [...roster, { uid, name, job }] : roster
    return { reps: repsOf(members, routes), isWhole: read !== undefined }
  }, [read, routes, job, uid, name])
}

/** Absent while it is being read. */
function useRosterOnce(): readonly ShopMembership[] | undefined {
  const [roster, setRoster] = useState<readonly ShopMembership[]>()
  useEffect(() => {
    const shop = shopUid()
    // Not every member may read it, and the routes name their reps all the same.
    const reading = shop && !isDemo() ? readRoster(shop) : Promise.resolve(NO_ROWS)
    reading.then(setRoster, () => setRoster(NO_ROWS))
  }, [])
  return roster
}
