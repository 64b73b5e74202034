/** Projects with their figures, budgets, payment plans, days of work and materials. */

import type { Books } from '@/core/books'
import { creditFor } from '@/core/parties/remaining'
import { budgetStatus, budgetWarning } from '@/core/projects/budgets'
import { type CloseWindow, periodClose } from '@/core/projects/close/periodClose'
import { areaFigures } from '@/core/projects/contract/areaContract'
import { type OverdueTranche, overdueTranches, trancheViews } from '@/core/projects/contract/tranches'
import type { CostKind } from '@/core/projects/costKinds'
import { projectFiguresWithFunding } from '@/core/projects/fund/fundFigures'
import { settledEquipmentDays } from '@/core/projects/machines/equipment'
import { isUnderWay, ofProject, type Project, withinProject } from '@/core/projects/project'
import { projectInputsOf } from '@/core/projects/projectFigures'
import { type Settlement, surplusSettlements } from '@/core/projects/settledDays'
import { settledDays } from '@/core/projects/site/labour'
import { siteIssueSheetView, siteIssueUnprintable } from '@/core/projects/site/siteIssueSheet'
import { siteMaterials } from '@/core/projects/site/siteMaterials'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { hasModule } from '@/core/trade/modules'
import { compareText } from '@/core/values/arabicText'
import type { MoneyAmount } from '@/core/values/money'
import { clamp } from '@/core/values/numbers'
import { creditOfOthers } from './funds'
import { haveProjectsLoaded, keptByProject, PROJECT_LISTS } from './kept/projects'
import { sharedView, viewHook } from './view'

type MaybeProject = Project | null | undefined

/** The open ones first, then the newest. */
function projectsInOrder(projects: readonly Project[]): Project[] {
  return [...projects].sort(
    (a, b) => Number(!!a.closedAt) - Number(!!b.closedAt) || compareText(b.openedAt, a.openedAt),
  )
}

export const useProjects = viewHook(
  ({ projects }, customerId?: RecordId) =>
    projects &&
    projectsInOrder(projects.filter((project) => !customerId || project.customerId === customerId)),
)

const projectFigures = sharedView((books, project: MaybeProject) =>
  project && haveProjectsLoaded(books)
    ? projectFiguresWithFunding(project, projectInputsOf(books, project.id), books.settings.decimals)
    : undefined,
)

export const useProjectFigures = viewHook(projectFigures)

const allFigures = keptByProject((project, books) =>
  projectFiguresWithFunding(project, projectInputsOf(books, project.id), books.decimals),
)

/** By the project's id. Nothing before they are asked for. */
export const useProjectsFigures = viewHook((books, isAsked = true) =>
  isAsked && haveProjectsLoaded(books) ? allFigures(books) : undefined,
)

export const useSurplusSettlements = viewHook((books, kind: Settlement, projectId: RecordId) =>
  haveProjectsLoaded(books) ? surplusSettlements(kind, projectId, books) : undefined,
)

/** Null for a project whose terms were never saved. */
export const useContract = viewHook(({ contracts }, projectId: RecordId | undefined) =>
  projectId ? contracts && (byId(contracts).get(projectId) ?? null) : null,
)

/** What is left of a project's advance once no claim will take any of it back. So much may pay one that is open. */
export const useIdleAdvance = viewHook((books, project: MaybeProject): MoneyAmount => {
  const figures = projectFigures(books, project)
  if (!project || !figures) return 0
  // Without the contract's value nobody knows whether all is billed.
  const isBilled = figures.contract > 0 && figures.toBill === 0
  if (isUnderWay(project) && !isBilled) return 0
  const credit = creditFor(books, project.customerId) - creditOfOthers(books, project)
  return clamp(credit, 0, figures.advanceLeft)
})

/** Null for a project that is not priced by the metre. */
export const useArea = viewHook(({ invoices, settings }, project: MaybeProject) =>
  project && invoices ? areaFigures(project, invoices, settings.decimals) : undefined,
)

const budgetOf = sharedView((books, project: MaybeProject) => {
  const figures = projectFigures(books, project)
  if (!project || !figures || !books.contracts) return undefined
  return budgetStatus(figures.byKind, byId(books.contracts).get(project.id)?.budget)
})

export const useBudget = viewHook(budgetOf)

/** What to say before the amount is spent, where it would overrun the budget. */
export const useBudgetWarning = viewHook(
  (books, projectId: RecordId | undefined, kind: CostKind | null | undefined, amount: MoneyAmount) => {
    if (!projectId || !kind) return null
    const row = budgetOf(books, byId(books.projects).get(projectId))?.find((line) => line.kind === kind)
    return budgetWarning(row, amount, books.settings.decimals)
  },
)

/** The payment plan of one project, in the order in which it falls due. */
export const useTranches = viewHook((books, project: Project) => {
  const { tranches, invoices, payments, entries, today } = books
  if (!tranches || !invoices || !payments) return undefined
  return trancheViews(ofProject(tranches, project.id), project, invoices, payments, entries, today)
})

export const useOverdueTranches = viewHook((books): readonly OverdueTranche[] => {
  if (!hasModule(books.settings, 'paymentPlans') || !books.tranches?.length) return NO_ROWS
  const { projects, tranches, invoices, payments, entries, today } = books
  return projects && invoices
    ? overdueTranches(projects, tranches, invoices, payments, entries, today)
    : NO_ROWS
})

/** A day whose wage expense was deleted is unpaid again. */
export const useLabourDays = viewHook(
  ({ labourDays, expenses }, projectId?: RecordId) =>
    labourDays && settledDays(withinProject(labourDays, projectId), expenses),
)

/** A day whose bill and expense were deleted is unbilled again. */
export const useEquipmentDays = viewHook(
  ({ equipmentDays, expenses, entries }, projectId?: RecordId) =>
    equipmentDays && settledEquipmentDays(withinProject(equipmentDays, projectId), expenses, entries),
)

export const useSiteMaterials = viewHook((books, projectId: RecordId | undefined) => {
  // Without its purchase, what was delivered to the site would look like an orphan.
  if (!projectId || !books.siteIssues || !books.stockMoves || !books.purchases) return undefined
  return siteMaterials(projectId, books)
})

/** The note of an issue, or why there is none to show. */
export const useSiteIssueSheet = viewHook((books, issueId: RecordId) => {
  if (!books.siteIssues || !books.stockMoves || !books.purchases) return undefined
  return {
    sheet: siteIssueSheetView(issueId, books),
    problem: siteIssueUnprintable(issueId, books),
  }
})

/** Nothing while any of its lists loads: a part of the books would give a wrong profit. */
export const usePeriodClose = viewHook(
  (books, window: CloseWindow, asked?: RecordId) => {
    if (!haveProjectsLoaded(books)) return undefined
    const lists: Books = Object.fromEntries(PROJECT_LISTS.map((name) => [name, books[name]]))
    return periodClose(lists, window, books.settings.decimals, asked)
  },
  { shared: 1 },
)
