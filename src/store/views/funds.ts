/** Client funds: money that a client hands over to be spent on his project. */
import type { Books } from '@/core/books'
import { advanceFigures } from '@/core/projects/contract/advances'
import { fundInputsOf } from '@/core/projects/fund/fundCostLines'
import {
  type FundFigures,
  fundFigures,
  fundSpendWarning,
  heldFundMoney,
  type LowFund,
  lowFunds,
  spentFundMoney,
} from '@/core/projects/fund/fundFigures'
import { RUNNING_PREFIX, runningStatement } from '@/core/projects/fund/fundSheet'
import { type FundStatement, hasBilledStatement } from '@/core/projects/fund/fundStatement'
import { isClientFunded } from '@/core/projects/fund/fundTerms'
import { ofProject, type Project, projectStatus, projectsByCustomer } from '@/core/projects/project'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { hasModule } from '@/core/trade/modules'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { haveProjectsLoaded, keptByProject } from './kept/projects'
import { sharedView, type ViewBooks, viewHook } from './view'

type FundSpend = { readonly left?: MoneyAmount; readonly warning: string | null }

function figuresOf(project: Project, books: Books, decimals: number): FundFigures | undefined {
  if (!isClientFunded(project)) return undefined
  const inputs = fundInputsOf(books, project.id)
  return fundFigures(project, inputs.contract, inputs, decimals)
}

const allFunds = keptByProject((project, books) => figuresOf(project, books, books.decimals))

const fundOf = sharedView((books, project: Project | null | undefined) =>
  project && haveProjectsLoaded(books) ? figuresOf(project, books, books.settings.decimals) : undefined,
)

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

/** Who bears which cost may not change once a statement has billed them. */
export const useBearersLocked = viewHook(
  ({ fundStatements, invoices }, projectId: RecordId | undefined) =>
    Boolean(projectId) && hasBilledStatement(projectId ?? '', fundStatements, invoices),
)

/** A stored one, or the running one of the project that follows `RUNNING_PREFIX`. */
export const useFundStatement = viewHook((books, id: RecordId): FundStatement | null | undefined => {
  if (!books.fundStatements || !books.invoices) return undefined
  if (!id.startsWith(RUNNING_PREFIX)) return byId(books.fundStatements).get(id) ?? null

  const project = books.projects && (byId(books.projects).get(id.slice(RUNNING_PREFIX.length)) ?? null)
  if (!project || !isClientFunded(project)) return project && null
  const figures = fundOf(books, project)
  const customer = byId(books.customers).get(project.customerId)
  return figures && runningStatement(project, figures, books.today, customer?.name)
})

/** By the id of the project. None while they could not be worked out. */
function fundsOf(books: ViewBooks): ReadonlyMap<RecordId, FundFigures> {
  return hasModule(books.settings, 'paymentPlans') && haveProjectsLoaded(books) ? allFunds(books) : new Map()
}

export const useLowFunds = viewHook((books): readonly LowFund[] => {
  const funds = fundsOf(books)
  return lowFunds(books.projects, ({ id }) => funds.get(id))
})

function advanceLeft(books: ViewBooks, project: Project): MoneyAmount {
  const { contracts, projectHolds: holds } = books
  return advanceFigures(project, byId(contracts).get(project.id), { ...books, holds }).left
}

/** What the client's other projects have in his credit: what is left of their advances, and of their funds, spent or not. */
export function creditOfOthers(books: ViewBooks, { id, customerId }: Project): MoneyAmount {
  const others = projectsByCustomer(books.projects)
    .get(customerId)
    ?.filter((other) => other.id !== id)
  return sumOf(others, (other) => {
    const fund = fundOf(books, other)
    return fund ? heldFundMoney(fund) : advanceLeft(books, other)
  })
}

/**
 * The part of a client's credit that his projects still need: an advance which claims will take back, and fund money
 * that is spent. A finished project bills no more claims, so its advance is his again.
 */
export const useTiedCredit = viewHook((books, customerId: RecordId) => {
  const his = books.projects?.filter((project) => project.customerId === customerId)
  if (!his || (his.length > 0 && !haveProjectsLoaded(books))) return undefined
  return sumOf(his, (project) => {
    const fund = fundOf(books, project)
    if (fund) return spentFundMoney(fund)
    return projectStatus(project) === 'done' ? 0 : advanceLeft(books, project)
  })
})

/** By the id of the project. */
export const useCustomerFunds = viewHook((books, customerId: RecordId | undefined) => {
  const his = (id: RecordId) => customerId && byId(books.projects).get(id)?.customerId === customerId
  return new Map([...fundsOf(books)].filter(([id]) => his(id)))
})
