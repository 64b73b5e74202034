/** Whose site work is on the screen: a site engineer sees his own projects, and the custody in his own hand. */
import { useMemo } from 'react'

import { custodyFigures, custodyOf, type StaffCustody, sortCustodies } from '@/core/projects/site/custody'
import { engineerPerformance, myProjects } from '@/core/projects/site/engineers'
import { diaryDays } from '@/core/projects/site/siteDiary'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { ShopMembership } from '@/core/team/membership'
import { startOfMonth } from '@/core/values/days'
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
  const me = useActingUid()
  return useMemo(
    () => (role === 'engineer' ? { engineer: true, projects, me } : { engineer: false, me }),
    [role, projects, me],
  )
}

const useProjectsWithin = viewHook(({ projects }, scope: readonly RecordId[] | undefined) =>
  scope ? projects && myProjects(projects, scope) : projects,
)

/** The projects that the user may see, in the order of the books. */
export function useSiteProjects() {
  return useProjectsWithin(useSiteScope().projects)
}

/** The days of a project on which anything was written, worked or spent, the newest first. */
export const useDiaryDays = viewHook(
  ({ siteDiary, labourDays, expenses }, projectId: RecordId) =>
    siteDiary && diaryDays(projectId, { diary: siteDiary, labourDays, expenses }),
)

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

/** Every custody with what it holds, the open ones first. */
export const useCustodyStandings = viewHook(
  ({ staffCustodies, transfers, expenses }) =>
    staffCustodies &&
    transfers &&
    expenses &&
    sortCustodies(staffCustodies).map((custody) => {
      const { balance, lastOn } = custodyFigures(custody, { transfers, expenses })
      return { custody, balance, lastOn }
    }),
)

/** How these engineers have worked since the first of the month. */
export const useEngineerPerformance = viewHook((books, engineers: readonly ShopMembership[]) => {
  const { staffCustodies: custodies, siteDiary: diary, transfers, expenses, today } = books
  if (!custodies || !diary || !transfers || !expenses) return undefined
  const thisMonth = { from: startOfMonth(today), to: today }
  return engineerPerformance(engineers, { custodies, diary, transfers, expenses }, thisMonth)
})
