/** All that a project's page shows of what was agreed with its client, and of the money that this holds back. */
import type { Project } from '@/core/projects/project'
import { useHasModule } from '@/store/views/settings'
import { AdvancePanel } from './AdvancePanel'
import { AreaPanel } from './AreaPanel'
import { ContractPanel } from './ContractPanel'
import { HeldPanel } from './HeldPanel'
import { HoldNotices } from './HoldNotices'

export function ClientContract({ project }: { project: Project }) {
  const hasPlans = useHasModule('paymentPlans')
  return (
    <>
      {hasPlans && (
        <>
          <HoldNotices project={project} />
          <ContractPanel project={project} />
        </>
      )}
      <AreaPanel project={project} />
      {hasPlans && (
        <>
          <AdvancePanel project={project} />
          <HeldPanel project={project} />
        </>
      )}
    </>
  )
}
