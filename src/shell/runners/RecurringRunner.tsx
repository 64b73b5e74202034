import { useEffect } from 'react'

import { useDemo } from '@/store/demo/demoMode'
import { useSession } from '@/store/session/session'
import { type StoreSnapshot, useData } from '@/store/state/snapshot'
import { useActingRole } from '@/store/team/capabilities'
import { followSchedules } from './followSchedules'

const holdsSchedules = ({ recurring, settings, catalog, leases }: StoreSnapshot) =>
  Boolean(recurring && settings && catalog && leases)

/** Issues recurring sales and rents as they fall due, on the phone of the owner or a partner. Draws nothing. */
export function RecurringRunner() {
  const isSignedIn = useSession().status === 'authed'
  const isDemo = useDemo()
  const { role, roleKnown } = useActingRole()
  const hasLoaded = useData(holdsSchedules)
  const isReady = isSignedIn && !isDemo && hasLoaded && roleKnown && (role === 'owner' || role === 'partner')

  useEffect(() => (isReady ? followSchedules() : undefined), [isReady])
  return null
}
