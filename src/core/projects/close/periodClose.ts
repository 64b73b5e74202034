/** What a period brought: project by project, then what the business itself cost to run. */
import type { Books } from '@/core/books'
import { COST_KINDS, expenseCostKind } from '@/core/projects/costKinds'
import {
  byDayThenKey,
  type FundCostLine,
  fundCostLines,
  fundInputsOf,
  sumOfLines,
} from '@/core/projects/fund/fundCostLines'
import { fundFigures } from '@/core/projects/fund/fundFigures'
import { isClientFunded } from '@/core/projects/fund/fundTerms'
import { equipmentCharge } from '@/core/projects/machines/equipment'
import { ofProject, type Project, projectStatus } from '@/core/projects/project'
import { billedOn } from '@/core/projects/projectFigures'
import { addTo, byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { compareNames } from '@/core/values/arabicText'
import { addDays, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { clientBalances, isDatedIn, ledgerAsOf, receivedIn } from './clientBalance'
import { type CostSplit, type CustodyRound, custodyRounds, fundEarnings, splitByKind } from './custodyRounds'

/**
 * Both days belong to the period.
 */
export type CloseWindow = { readonly from: IsoDay; readonly to: IsoDay }

type CloseFigures = {
  /** With the client, on the eve and at the end of the period. Above zero he owes. */
  readonly opening: MoneyAmount
  readonly closing: MoneyAmount
  /**
   * New money only: a sale paid from the client's credit adds nothing here.
   */
  readonly received: MoneyAmount
  /** Given back out of a client's fund. */
  readonly returned: MoneyAmount
  /**
   * On a fund this also has the costs that the business bore itself.
   */
  readonly spent: MoneyAmount
  readonly byKind: CostSplit
  /** Charged for the business's own machines. */
  readonly ownEquipment: MoneyAmount
  /** What the business earned on a fund, or billed at a fixed price. */
  readonly fee: MoneyAmount
  /**
   * The fee less `ownEquipment` and the borne costs. On a fund it can't be worked out from `fee`
   * and `spent`, since the client's money pays for part of `spent`.
   */
  readonly profit: MoneyAmount
}

export type ProjectPeriod = CloseFigures & {
  readonly projectId: RecordId
  readonly name: string
  readonly customerName: string
  readonly clientFunded: boolean
  /**
   * Empty at a fixed price. On a fund, each round stands whole, even where it reaches beyond the
   * period.
   */
  readonly rounds: readonly CustodyRound[]
  readonly lines: readonly FundCostLine[]
}

export type Overhead = { readonly name: string; readonly amount: MoneyAmount }

export type PeriodClose = {
  readonly window: CloseWindow
  readonly projects: readonly ProjectPeriod[]
  /**
   * Sums over the listed projects, so one client's debt and another's held money offset each other
   * in the opening and closing.
   */
  readonly totals: CloseFigures
  readonly overheads: readonly Overhead[]
  readonly overheadTotal: MoneyAmount
  readonly net: MoneyAmount
}

/** Of the period: what the project earned, which costs the business bore for it, and its client's fund. */
type Earned = Pick<ProjectPeriod, 'returned' | 'fee' | 'rounds'> & {
  /**
   * What is shown and counted as spent; only `borne` lowers the profit.
   */
  readonly costs: readonly FundCostLine[]
  readonly borne: MoneyAmount
}

/**
 * Builds one project's row. With a fee of 1,000, own machines at 100 and borne costs of 200, the
 * profit is 700. The caller passes `ends` in because a client's credit is shared out among all his
 * projects, so no project's balance can be worked out alone.
 */
function periodProject(
  project: Project,
  books: Books,
  window: CloseWindow,
  decimals: number,
  ends: Pick<ProjectPeriod, 'opening' | 'closing'>,
): ProjectPeriod {
  const { id: projectId, name, customerName } = project
  const clientFunded = isClientFunded(project)
  const earnedIn = clientFunded ? onFund : atFixedPrice
  const { costs: lines, returned, fee, borne, rounds } = earnedIn(project, books, window, decimals)
  const ownEquipment = sumOf(ofProject(books.equipmentDays, projectId), (day) =>
    day.owned && isDatedIn(day, window) ? equipmentCharge(day) : 0,
  )
  return {
    projectId,
    name,
    customerName,
    clientFunded,
    ...ends,
    received: receivedIn(projectId, books, window),
    returned,
    spent: sumOfLines(lines),
    byKind: splitByKind(lines),
    ownEquipment,
    fee,
    profit: fee - ownEquipment - borne,
    rounds,
    lines,
  }
}

const datedIn = <Row extends { readonly date?: string }>(rows: readonly Row[], window: CloseWindow) =>
  rows.filter((row) => isDatedIn(row, window))

/**
 * The business bears every cost here, so `borne` is the sum of all the lines. Only the invoices
 * are narrowed to the window before `billedOn` runs, and only its `revenue` is used.
 */
function atFixedPrice(project: Project, books: Books, window: CloseWindow, decimals: number): Earned {
  const inputs = fundInputsOf(books, project.id)
  const costs = datedIn(fundCostLines(project.id, inputs), window)
  const invoices = datedIn(ofProject(books.invoices, project.id), window)
  const { revenue } = billedOn(project.id, { ...inputs, invoices }, decimals)
  return { costs, returned: 0, fee: revenue, borne: sumOfLines(costs), rounds: NO_ROWS }
}

/** What the client's money pays for is no cost of the business, except what it agreed to bear itself. */
function onFund(project: Project, books: Books, window: CloseWindow, decimals: number): Earned {
  const inputs = fundInputsOf(books, project.id)
  // Worked out over the whole books and cut to the window afterwards: each round opens with what
  // the one before it closed with, so leaving out earlier days would change the later rounds.
  const fund = fundFigures(project, inputs.contract, inputs, decimals)
  // These count twice, for different ends: with 900 paid by the fund and 100 borne, `spent` is
  // 1,000 but the profit falls by 100 only.
  const borne = datedIn(fund.borneLines, window)
  // A round is kept if it touches the window, so one from 20 March to 10 April shows in both
  // quarters with its full figures. The last round has no `to` and counts as still open.
  return {
    costs: [...datedIn(fund.lines, window), ...borne].sort(byDayThenKey),
    returned: sumOf(datedIn(fund.returns, window), ({ amount }) => amount),
    fee: fundEarnings(fund, window, decimals),
    borne: sumOfLines(borne),
    rounds: custodyRounds(fund, decimals).filter(
      ({ from, to }) => from <= window.to && (!to || to >= window.from),
    ),
  }
}

/** What no project, property or supplier's bill accounts for. */
export function overheadsIn(books: Books, window: CloseWindow): readonly Overhead[] {
  // Keyed by name, so categories that share a name become one row, and expenses whose category
  // isn't found fall under one common name.
  const sums = new Map<string, MoneyAmount>()
  // A phone without a line may have filed money under a project that another one deleted.
  const isOnProject = (projectId: RecordId | undefined) => byId(books.projects).has(projectId ?? '')
  for (const expense of books.expenses ?? NO_ROWS) {
    const { projectId, propertyId, stockPurchase, categoryId = '', amount } = expense
    const isElsewhere =
      isOnProject(projectId) || propertyId || stockPurchase || !expenseCostKind(expense, books.categories)
    if (isElsewhere || !isDatedIn(expense, window)) continue
    addTo(sums, byId(books.categories).get(categoryId)?.name ?? 'مصروفات أخرى', amount)
  }
  // Salaries filed under a project that is gone count here, as its expenses do.
  const salaries = sumOf(books.payroll, (entry) =>
    entry.kind === 'salary' && !isOnProject(entry.projectId) && isDatedIn(entry, window) ? entry.net : 0,
  )
  // Adds to an expense category of the same name if there is one. The check keeps out a row of
  // zero.
  if (salaries !== 0) addTo(sums, 'الرواتب', salaries)
  return Array.from(sums, ([name, amount]) => ({ name, amount })).sort((a, b) => b.amount - a.amount)
}

/** A project is left out while nothing moves on it and it doesn't run, unless it is the one that is `asked` for. */
export function periodClose(books: Books, window: CloseWindow, decimals = 3, asked?: RecordId): PeriodClose {
  // For a period from 1 April these are the books at the end of 31 March, the same ones that the
  // close of a period ending that day uses. So one period's closing is the next one's opening.
  const before = clientBalances(ledgerAsOf(books, addDays(window.from, -1)), decimals)
  const after = clientBalances(ledgerAsOf(books, window.to), decimals)
  // The balances above were taken over all projects before any is dropped here, as the hidden ones
  // may hold part of a client's credit.
  const projects = (books.projects ?? NO_ROWS)
    .filter((project) => project.id)
    .map((project) => {
      const ends = { opening: before.get(project.id) ?? 0, closing: after.get(project.id) ?? 0 }
      return { project, row: periodProject(project, books, window, decimals, ends) }
    })
    .filter(({ project, row }) => hasMoved(row) || isRunning(project, window) || project.id === asked)
    .map(({ row }) => row)
    .sort((a, b) => b.spent + b.received - (a.spent + a.received) || compareNames(a.name, b.name))
  const totals = sumOfProjects(projects)
  const overheads = overheadsIn(books, window)
  const overheadTotal = sumOf(overheads, ({ amount }) => amount)
  return { window, projects, totals, overheads, overheadTotal, net: totals.profit - overheadTotal }
}

/**
 * Each figure is tested by itself, since a sum could cancel out. An unchanged balance is enough: a
 * client whose 500 is merely held keeps his project listed.
 */
const hasMoved = ({ received, returned, spent, ownEquipment, fee, opening, closing }: ProjectPeriod) =>
  [received, returned, spent, ownEquipment, fee, opening, closing].some((figure) => figure !== 0)

/**
 * Goes by the project's status as it stands in the books, not as it was in the period. The cut to
 * ten characters matters on the last day: with a time after it, '2024-12-31' would sort after
 * `to`. A project with neither date counts as opened.
 */
function isRunning(project: Project, { to }: CloseWindow): boolean {
  const opened = (project.openedAt ?? project.createdAt ?? '').slice(0, 10)
  return projectStatus(project) === 'active' && opened <= to
}

/**
 * With no projects, each figure is 0 and `byKind` still has every kind.
 */
export function sumOfProjects(projects: readonly CloseFigures[]): CloseFigures {
  const sum = (figureOf: (project: CloseFigures) => MoneyAmount) => sumOf(projects, figureOf)
  const kinds = COST_KINDS.map(({ value }) => [value, sum(({ byKind }) => byKind[value])])
  return {
    opening: sum(({ opening }) => opening),
    closing: sum(({ closing }) => closing),
    received: sum(({ received }) => received),
    returned: sum(({ returned }) => returned),
    spent: sum(({ spent }) => spent),
    byKind: Object.fromEntries(kinds),
    ownEquipment: sum(({ ownEquipment }) => ownEquipment),
    fee: sum(({ fee }) => fee),
    profit: sum(({ profit }) => profit),
  }
}
