/** Who acts in the open business and what he may do: asked once by operations, followed by screens. */

import { rememberLast } from '@/core/records/lists'
import { keepUnchanged } from '@/core/records/unchanged'
import { type ActingRole, actingRoleOf, capabilitiesOfActing } from '@/core/team/actingRole'
import type { CapabilitySet } from '@/core/team/capabilities'
import { useCell } from '@/store/base/cell'
import { DEMO_UID, demoRole, isDemo, subscribeDemo } from '@/store/demo/demoMode'
import { DEMO_ENGINEER_PROJECTS } from '@/store/demo/demoTeam'
import { getShopState, subscribeShops } from '@/store/state/shopState'
import { currentUid } from '@/store/writes/paths'
import { subscribeViewAs, viewingAs } from '@/store/writes/viewAs'

let lastRole: ActingRole | undefined

const capabilitiesOnce = rememberLast(capabilitiesOfActing)

/** The same object for as long as its content is the same. */
export function getActingRole(): ActingRole {
  const { activeShopUid, memberships } = getShopState()
  const role = actingRoleOf({
    userUid: currentUid(),
    activeShopUid,
    memberships,
    viewed: viewingAs(),
    demoRole: isDemo() ? demoRole() : undefined,
    demoProjects: DEMO_ENGINEER_PROJECTS,
  })
  lastRole = keepUnchanged(lastRole, role)
  return lastRole
}

/** None while the role is not known. The same object for as long as the acting role is. */
export function getCapabilities(): CapabilitySet {
  return capabilitiesOnce(getActingRole())
}

/** Whose own work is shown: his shifts, his drawer, the "you" on the team's page. */
export function getActingUid(): string | undefined {
  return isDemo() ? DEMO_UID : (viewingAs()?.uid ?? currentUid())
}

/** Calls the listener whenever one of the three above may have changed. */
function subscribeActing(listener: () => void): () => void {
  const stops = [subscribeShops(listener), subscribeViewAs(listener), subscribeDemo(listener)]
  return () => {
    for (const stop of stops) stop()
  }
}

export function useActingRole(): ActingRole {
  return useCell({ get: getActingRole, subscribe: subscribeActing })
}

export function useCapabilities(): CapabilitySet {
  return useCell({ get: getCapabilities, subscribe: subscribeActing })
}

export function useActingUid(): string | undefined {
  return useCell({ get: getActingUid, subscribe: subscribeActing })
}
