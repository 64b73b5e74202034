/** The one door to the fixed reports: who may read one, for which days, and what builds it. */
import { offeredKinds } from '@/core/reports/offered'
import {
  isReportKind,
  REPORT_KINDS,
  type ReportGroup,
  type ReportKind,
  reportAllowed,
} from '@/core/reports/reportKinds'
import { DEFAULT_PERIOD, pinnedArgs, resolvePeriod } from '@/core/reports/reportPeriods'
import type { ReportArgs } from '@/core/reports/reportView'
import type { CapabilitySet } from '@/core/team/capabilities'
import type { StoreSnapshot } from '@/store/state/snapshot'
import { buildActivity } from './builders/activity'
import { buildPayablesAging, buildReceivablesAging } from './builders/aging'
import { buildCashPosition } from './builders/cash'
import { buildChannels } from './builders/channels'
import { buildChecks } from './builders/checks'
import { buildCheques } from './builders/cheques'
import { buildConsumption } from './builders/consumption'
import { buildSalesByGroup, buildSalesByRep, buildSalesByRoute } from './builders/distribution'
import { buildExpenses, EXPENSE_GROUPS } from './builders/expenses'
import { buildForecast } from './builders/forecast'
import { buildFxPosition } from './builders/fxPosition'
import { buildInvoices } from './builders/invoices'
import { buildKpis } from './builders/kpis'
import { buildLandedCosts } from './builders/landedCosts'
import { buildAccountLedger, buildJournal } from './builders/ledger'
import { buildMargins, MARGIN_GROUPS } from './builders/margins'
import { buildMenuEngineering } from './builders/menu'
import { buildOverdue } from './builders/overdue'
import { buildCustomerStatement, buildSupplierStatement } from './builders/partyStatement'
import { buildPayroll } from './builders/payroll'
import { buildPeriodClose } from './builders/periodClose'
import { buildProjects } from './builders/projects'
import { buildPurchases, PURCHASE_GROUPS } from './builders/purchases'
import { buildQuotes } from './builders/quotes'
import { buildRecipeCosts } from './builders/recipeCosts'
import { buildReturns } from './builders/returns'
import { buildSales } from './builders/sales'
import { SALES_GROUPS } from './builders/salesSections'
import {
  buildBalanceSheet,
  buildCashFlow,
  buildIncomeStatement,
  buildTrialBalance,
} from './builders/statements'
import { buildLowStock, buildSlowStock, buildStockMoves, buildStockValue } from './builders/stock'
import { buildTax } from './builders/tax'
import { buildZakat } from './builders/zakat'
import { makeKit, type Refusal, type Report, type ReportBuilder, type ReportContext } from './kit'

/**
 * The type asks for one builder per kind, so a kind added to ReportKind without a builder here
 * does not compile. What a builder returns leaves buildReport unchanged.
 */
const REPORT_BUILDERS: Readonly<Record<ReportKind, ReportBuilder>> = {
  income_statement: buildIncomeStatement,
  balance_sheet: buildBalanceSheet,
  cash_flow: buildCashFlow,
  trial_balance: buildTrialBalance,
  account_ledger: buildAccountLedger,
  journal: buildJournal,
  receivables_aging: buildReceivablesAging,
  payables_aging: buildPayablesAging,
  customer_statement: buildCustomerStatement,
  supplier_statement: buildSupplierStatement,
  overdue: buildOverdue,
  sales: buildSales,
  purchases: buildPurchases,
  expenses: buildExpenses,
  returns: buildReturns,
  margins: buildMargins,
  quotes: buildQuotes,
  projects: buildProjects,
  tax: buildTax,
  invoices: buildInvoices,
  cash_position: buildCashPosition,
  cheques: buildCheques,
  payroll: buildPayroll,
  forecast: buildForecast,
  kpis: buildKpis,
  checks: buildChecks,
  activity: buildActivity,
  recipe_costs: buildRecipeCosts,
  menu_engineering: buildMenuEngineering,
  consumption: buildConsumption,
  zakat: buildZakat,
  fx_position: buildFxPosition,
  landed_costs: buildLandedCosts,
  channels: buildChannels,
  sales_by_rep: buildSalesByRep,
  sales_by_group: buildSalesByGroup,
  sales_by_route: buildSalesByRoute,
  period_close: buildPeriodClose,
  stock_value: buildStockValue,
  stock_moves: buildStockMoves,
  slow_stock: buildSlowStock,
  low_stock: buildLowStock,
}

/** How a report may be broken down. The first is what it shows unasked, except of sales: they go by time. */
export const REPORT_BREAKDOWNS = new Map<ReportKind, readonly ReportGroup[]>([
  ['sales', SALES_GROUPS],
  ['purchases', PURCHASE_GROUPS],
  ['expenses', EXPENSE_GROUPS],
  ['margins', MARGIN_GROUPS],
])

/**
 * Kept apart from the args: it is set by the calling code and is no part of what was asked for.
 */
type ReportOptions = {
  /** Every row, however many there are. */
  readonly full?: boolean
}

/**
 * Settles the kind, then the right, then the days, and only then lets a builder touch the books. A
 * refusal is returned and not thrown, so callers have to look for `error` before they use the
 * answer. The args may be missing altogether, which counts as an unknown kind.
 */
export function buildReport(
  args: ReportArgs | null | undefined,
  ctx: ReportContext,
  { full }: ReportOptions = {},
): Report | Refusal {
  const kind = args?.kind
  // Both checks are needed for the types: isReportKind narrows `kind` alone, and `!args` lets the
  // lines below use `args` itself.
  if (!args || !isReportKind(kind)) return { error: 'unknown_kind' }
  // This stands before the days are read, so a member without the right hears `not_allowed` even
  // when his dates are wrong too.
  if (!reportAllowed(kind, ctx.can)) return { error: 'not_allowed' }
  // The same default goes to resolvePeriod and to pinnedArgs, so both measure the request against
  // one standard.
  const standard = DEFAULT_PERIOD[kind]
  const period = resolvePeriod(args, ctx.today, standard)
  // A refusal of the days is passed on as it is: a `to` of 2026-02-30 ends here as `bad_date`.
  if ('error' in period) return period
  const asked = pinnedArgs(args, period, standard)
  // The kind is known by now, so the lookup cannot miss. The kit gets the args as they came and,
  // as `asked`, the ones worked out with the settled period.
  return REPORT_BUILDERS[kind](makeKit(kind, args, ctx, period, { full, asked }))
}

/** Given the books, only the reports that this business has any use for. */
export function allowedReportKinds(can: CapabilitySet, ledger?: StoreSnapshot): ReportKind[] {
  // The books only shorten what is offered. buildReport does not look at this, so a kind left out
  // here, such as `tax` for a shop without a tax rate, is still built when it is asked for by
  // name.
  const kinds = ledger ? offeredKinds(ledger) : REPORT_KINDS
  // The same test as in buildReport, so a kind offered here is not refused there as `not_allowed`
  // under the same rights. The order of the list is kept.
  return kinds.filter((kind) => reportAllowed(kind, can))
}
