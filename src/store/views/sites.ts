/** Whose site work is on the screen: a site engineer sees his own projects, and the custody in his own hand. */
import { custodyFigures, custodyOf, type StaffCustody } from '@/core/projects/site/custody'
import { myProjects } from '@/core/projects/site/engineers'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { useActingRole, useActingUid } from '@/store/team/capabilities'
import { viewHook } from './view'

export type SiteScopeView = {
  readonly engineer: boolean
  /** Absent for everybody who is no site engineer: he sees all projects. */
  readonly projects?: readonly RecordId[]
  /** Whose custody and records count as the user's own. */
  readonly me?: string
}

export function useSiteScope(): SiteScopeView {
  const { role, projects = NO_ROWS } = useActingRole()
  const engineer = role === 'engineer'
  return { engineer, projects: engineer ? projects : undefined, me: useActingUid() }
}

const useProjectsWithin = viewHook(({ projects }, scope: readonly RecordId[] | undefined) =>
  scope ? projects && myProjects(projects, scope) : projects,
)

/** The projects that the user may see, in the order of the books. */
export function useSiteProjects() {
  return useProjectsWithin(useSiteScope().projects)
}

export const useStaffCustodies = viewHook(({ staffCustodies }) => staffCustodies)

export const useSiteDiary = viewHook(({ siteDiary }) => siteDiary)

export const useCustodyFigures = viewHook(
  ({ transfers, expenses }, custody: StaffCustody | null | undefined) =>
    custody && transfers && expenses ? custodyFigures(custody, { transfers, expenses }) : undefined,
)

const useCustodyHeldBy = viewHook(
  ({ staffCustodies }, holder: string | undefined) => staffCustodies && custodyOf(staffCustodies, holder),
)

/** The custody in the user's own hand; null when he has none. */
export function useMyCustody() {
  return useCustodyHeldBy(useSiteScope().me)
}
