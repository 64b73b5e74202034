/** The file of a contractor's project. Each panel decides for itself whether it shows. */
import { useDeferredValue } from 'react'

import type { Project } from '@/core/projects/project'
import { BudgetPanel } from '@/features/projects/budget/BudgetPanel'
import { ClientContract } from '@/features/projects/contract/ClientContract'
import { ClientFund } from '@/features/projects/fund/ClientFund'
import { SiteMaterials } from '@/features/projects/materials/SiteMaterials'
import { Subcontractors } from '@/features/projects/subcontracts/Subcontractors'
import { Tranches } from '@/features/projects/tranches/Tranches'
import { CostList } from './CostList'
import { FileCard } from './FileCard'
import { ProfitPanel } from './ProfitPanel'
import { TeamPanel } from './TeamPanel'

/**
 * The deferred value starts as false, so the first render holds only the card, the contract, the
 * tranches and the fund. React then renders again with true in the background and adds the lower
 * six panels, which keeps their work from delaying the first sight of the page.
 */
export function ContractProject({ project }: { project: Project }) {
  // What lies below the first window is drawn right after it.
  const isOpen = useDeferredValue(true, false)
  // Fragments add no box of their own, so the panels lie directly in the column of ProjectFile and
  // take its gap of 14 between them.
  return (
    <>
      <FileCard project={project} />
      <ClientContract project={project} />
      <Tranches project={project} />
      <ClientFund project={project} />
      {isOpen && (
        <>
          <ProfitPanel project={project} />
          <BudgetPanel project={project} />
          <Subcontractors project={project} />
          <SiteMaterials project={project} />
          <CostList project={project} />
          <TeamPanel project={project} />
        </>
      )}
    </>
  )
}
