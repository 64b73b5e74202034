/** All that a project's page shows of the client's money, for a business that takes it in batches. */
import { isClientFunded } from '@/core/projects/fund/fundTerms'
import type { Project } from '@/core/projects/project'
import { useMayManageContracts } from '@/features/projects/useMayManageContracts'
import { useFund } from '@/store/views/funds'
import { useHasModule } from '@/store/views/settings'
import { LoadingCard } from '@/ui/page/LoadingCard'
import { FundOffer } from './FundOffer'
import { FundBatches } from './panel/FundBatches'
import { FundCosts } from './panel/FundCosts'
import { FundPanel } from './panel/FundPanel'
import { FundStatements } from './panel/FundStatements'
import { FundTermsPanel } from './panel/FundTermsPanel'
import { FundRounds } from './rounds/FundRounds'

/**
 * Chooses between the fund and the offer to start one. The fund is read inside Fund, so its hooks
 * run for a client funded project alone and no hook is called conditionally here.
 */
export function ClientFund({ project }: { project: Project }) {
  if (!useHasModule('paymentPlans')) return null
  return isClientFunded(project) ? <Fund project={project} /> : <FundOffer project={project} />
}

/**
 * Shows a loading card until the fund's figures are there, so the panels below can rely on them.
 * FundRounds is handed the right to edit, while FundActions, FundStatements and FundTermsPanel
 * look it up themselves.
 */
function Fund({ project }: { project: Project }) {
  const mayManage = useMayManageContracts()
  const fund = useFund(project)
  if (!fund) return <LoadingCard />
  return (
    <>
      <FundPanel project={project} fund={fund} />
      <FundBatches fund={fund} />
      <FundRounds fund={fund} canEdit={mayManage} />
      <FundCosts projectId={project.id} fund={fund} />
      <FundStatements projectId={project.id} />
      <FundTermsPanel project={project} fund={fund} />
    </>
  )
}
