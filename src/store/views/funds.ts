/** Client funds: money that a client hands over to be spent on his project. */
import {
  type FundFigures,
  fundFigures,
  fundSpendWarning,
  type LowFund,
  lowFunds,
} from '@/core/projects/fund/fundFigures'
import { isClientFunded } from '@/core/projects/fund/fundTerms'
import { ofProject, type Project } from '@/core/projects/project'
import { projectInputsOf } from '@/core/projects/projectFigures'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { hasModule } from '@/core/trade/modules'
import type { MoneyAmount } from '@/core/values/money'
import { sharedView, type ViewBooks, viewHook } from './view'

type FundSpend = { readonly left?: MoneyAmount; readonly warning: string | null }

function figuresOf(books: ViewBooks, project: Project): FundFigures {
  const inputs = { ...projectInputsOf(books, project.id), suppliers: books.suppliers }
  return fundFigures(project, inputs.contract, inputs, books.settings.decimals)
}

const fundOf = sharedView((books, project: Project | null | undefined) => {
  if (!project || !isClientFunded(project)) return undefined
  return books.invoices && books.entries && books.contracts && figuresOf(books, project)
})

/** Nothing for a project that has no client fund. */
export const useFund = viewHook(fundOf)

/** `left` is absent until the fund has received its first batch. */
export const useFundSpend = viewHook(
  (books, projectId: RecordId | undefined, amount: MoneyAmount): FundSpend => {
    const fund = projectId ? fundOf(books, byId(books.projects).get(projectId)) : undefined
    if (!fund?.batches.length) return { warning: null }
    return { left: fund.left, warning: fundSpendWarning(fund, amount, books.settings.decimals) }
  },
)

/** The latest first. An orphan is one whose invoice was deleted. */
export const useFundStatements = viewHook(({ fundStatements, invoices }, projectId: RecordId | undefined) => {
  if (!projectId || !fundStatements || !invoices) return undefined
  const index = byId(invoices)
  return ofProject(fundStatements, projectId)
    .map((statement) => ({ ...statement, orphan: !!statement.invoiceId && !index.has(statement.invoiceId) }))
    .sort((a, b) => b.number - a.number)
})

/** None while their figures could not be worked out. */
function fundedProjects(books: ViewBooks): readonly Project[] {
  const funded = hasModule(books.settings, 'paymentPlans')
    ? books.projects?.filter(isClientFunded)
    : undefined
  return funded?.length && books.invoices && books.entries ? funded : NO_ROWS
}

export const useLowFunds = viewHook((books): readonly LowFund[] =>
  lowFunds(fundedProjects(books), (project) => figuresOf(books, project)),
)

/** By the id of the project. */
export const useCustomerFunds = viewHook((books, customerId: RecordId | undefined) => {
  const his = customerId
    ? fundedProjects(books).filter((project) => project.customerId === customerId)
    : NO_ROWS
  return new Map(his.map((project) => [project.id, figuresOf(books, project)]))
})
