/** The fixed reports: which there are, who may read them, and what one may be asked for. */
import type { Capability, CapabilitySet } from '@/core/team/capabilities'

type Gate = (can: CapabilitySet) => boolean

const all =
  (...names: Capability[]): Gate =>
  (can) =>
    names.every((name) => can[name])

const any =
  (...names: Capability[]): Gate =>
  (can) =>
    names.some((name) => can[name])

const REPORTS = all('seeReports')
const COST = all('seeCost')
const REPORTS_WITH_COST = all('seeReports', 'seeCost')
const CUSTOMERS = any('managePayments', 'seeReports')
const SUPPLIERS = any('manageExpenses', 'seeReports')
const STOCK = any('manageCatalogue', 'seeReports')

/** In the order in which they are offered. */
const GATES = {
  income_statement: REPORTS_WITH_COST,
  balance_sheet: REPORTS_WITH_COST,
  cash_flow: REPORTS,
  trial_balance: REPORTS_WITH_COST,
  account_ledger: REPORTS,
  journal: REPORTS_WITH_COST,
  receivables_aging: CUSTOMERS,
  payables_aging: SUPPLIERS,
  customer_statement: CUSTOMERS,
  supplier_statement: SUPPLIERS,
  overdue: CUSTOMERS,
  sales: REPORTS,
  purchases: REPORTS_WITH_COST,
  expenses: SUPPLIERS,
  returns: REPORTS,
  margins: REPORTS_WITH_COST,
  quotes: any('sell', 'seeReports'),
  stock_value: COST,
  stock_moves: STOCK,
  slow_stock: STOCK,
  low_stock: () => true,
  cash_position: REPORTS,
  cheques: CUSTOMERS,
  payroll: REPORTS,
  projects: REPORTS_WITH_COST,
  kpis: REPORTS_WITH_COST,
  forecast: REPORTS,
  checks: REPORTS,
  activity: all('seeActivity'),
  tax: REPORTS,
  recipe_costs: COST,
  menu_engineering: COST,
  consumption: COST,
  zakat: REPORTS_WITH_COST,
  fx_position: REPORTS_WITH_COST,
  landed_costs: COST,
  invoices: any('sell', 'managePayments', 'seeReports'),
  channels: REPORTS,
  sales_by_rep: REPORTS,
  sales_by_group: REPORTS,
  sales_by_route: REPORTS,
  period_close: REPORTS_WITH_COST,
} satisfies Record<string, Gate>

export type ReportKind = keyof typeof GATES

export const REPORT_KINDS = Object.keys(GATES) as readonly ReportKind[]

/** A map, as the kind may come from outside: an object would also answer to "constructor". */
export const REPORT_GATES: ReadonlyMap<string, Gate> = new Map(Object.entries(GATES))

export function isReportKind(kind: unknown): kind is ReportKind {
  return typeof kind === 'string' && REPORT_GATES.has(kind)
}

export function reportAllowed(kind: string, can: CapabilitySet): boolean {
  return REPORT_GATES.get(kind)?.(can) ?? false
}

export const REPORT_GROUPS = [
  'product',
  'customer',
  'supplier',
  'category',
  'invoice',
  'day',
  'week',
  'month',
  'method',
  'project',
  'seller',
] as const

export type ReportGroup = (typeof REPORT_GROUPS)[number]

export const INVOICE_STATUSES = ['open', 'unpaid', 'partial', 'paid', 'overdue'] as const

export const INVOICE_TYPES = ['sale', 'return', 'quote'] as const

export const INVOICE_SORTS = ['newest', 'oldest', 'largest', 'most_owed'] as const

/** Over all sections of a view that isn't asked for in full. */
export const MAX_VIEW_ROWS = 200

/** Of the rows that the assistant's model reads. */
export const DEFAULT_DIGEST_ROWS = 8
export const MAX_DIGEST_ROWS = 30
