/** What the reports on buying and selling share. */
import { onAccount } from '@/core/parties/balances'
import type { HoldIndex } from '@/core/projects/contract/holds'
import { groupBy } from '@/core/records/lists'
import { cleanText, type RecordId } from '@/core/records/record'
import type { CostScope } from '@/core/reports/costCoverage'
import { isEstimate } from '@/core/reports/profitNotes'
import type { ReportGroup } from '@/core/reports/reportKinds'
import type { ReportFigure } from '@/core/reports/reportView'
import { type SalesSummary, shownProfit, summarise } from '@/core/reports/salesSummary'
import { type TopProduct, topProducts } from '@/core/reports/topLists'
import type { DueInvoice } from '@/core/sales/dues'
import type { IsoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { isInWindow } from '@/core/values/periods'
import { delta, type ReportKit } from '@/features/reports/kit'

export const NAMELESS = 'بدون اسم'

export function customerNameOf({ customerName }: Pick<DueInvoice, 'customerName'>): string {
  return cleanText(customerName) ?? NAMELESS
}

/** The sales and returns of the period, of one customer when his id is given. */
export function tradeRows(kit: ReportKit, customerId?: RecordId): DueInvoice[] {
  return kit.rows().filter((row) => row.type !== 'quote' && kit.within(row.date) && isOf(row, customerId))
}

export function isOf(row: Pick<DueInvoice, 'customerId'>, customerId: RecordId | undefined): boolean {
  return customerId === undefined || row.customerId === customerId
}

/** Each product with what it brought, in its unit of today. A sale may call it by the name of one that was merged with it. */
export function soldProducts(kit: ReportKit, rows: readonly DueInvoice[]): TopProduct[] {
  const { decimals, ledger } = kit
  const sold = topProducts(rows, { decimals, scope: kit.costScope(), moves: ledger.stockMoves })
  return sold.map((each) => ({ ...each, name: kit.names().product(each.key)?.name ?? each.name }))
}

/** Those of the period before, when the report is to be compared with it. */
export function previousRows(kit: ReportKit, customerId?: RecordId): DueInvoice[] | undefined {
  const { previous } = kit.period
  if (kit.args.compare !== true || !previous) return undefined
  return kit
    .rows()
    .filter((row) => row.type !== 'quote' && isInWindow(row.date, previous) && isOf(row, customerId))
}

/**
 * Retention counts in a total with the work that it was held on, and not when it is paid out. Rows that show the
 * documents as they are written don't add up to that total, so the report says by how much.
 */
export function heldNote({ holds, money }: ReportKit, rows: readonly DueInvoice[]): string | undefined {
  const { releases, retention } = holds()
  const difference = sumOf(rows, ({ id, type, total }) =>
    onAccount(type, releases.has(id) ? -total : (retention.get(id) ?? 0)),
  )
  if (difference === 0) return undefined
  return `المبلغ المحجوز يُحسب في الإجمالي مع العمل الذي حُجز منه، لا عند استلامه، فيختلف الإجمالي عن مجموع الأسطر بـ ${money(Math.abs(difference))}.`
}

export type SummaryGroup = {
  readonly key: string
  readonly rows: readonly DueInvoice[]
  readonly summary: SalesSummary
}

export function bySummary(
  rows: readonly DueInvoice[],
  keyOf: (row: DueInvoice) => string,
  decimals: number,
  holds: HoldIndex,
  scope: CostScope,
): SummaryGroup[] {
  return Array.from(groupBy(rows, keyOf), ([key, own]) => ({
    key,
    rows: own,
    summary: summarise(own, [], decimals, holds, scope),
  }))
}

/** How the report was asked to be broken down, if it can be. */
export function groupOf<Group extends ReportGroup, Fallback>(
  { args }: Pick<ReportKit, 'args'>,
  allowed: readonly Group[],
  fallback: Fallback,
): Group | Fallback {
  return allowed.find((name) => name === args.group_by) ?? fallback
}

export function seriesStart({ period }: Pick<ReportKit, 'period'>, rows: readonly Dated[]): IsoDay {
  return period.from ?? earliestDay(rows, period.to)
}

type Dated = { readonly date: IsoDay }

/** The day of the oldest row, or the given one when none is older. */
export function earliestDay(rows: readonly Dated[], latest: IsoDay): IsoDay {
  let earliest = latest
  for (const { date } of rows) {
    if (date < earliest) earliest = date
  }
  return earliest
}

/** A profit that leaves out sales of unknown cost is called an estimate, and one below zero a loss. */
export function profitFigure(
  kit: ReportKit,
  summary: SalesSummary,
  before: SalesSummary | undefined,
  name = 'الربح',
): ReportFigure {
  const profit = shownProfit(summary)
  const [gain, loss] = isEstimate(summary.coverage) ? ['ربح تقديري', 'خسارة تقديرية'] : [name, 'الخسارة']
  return {
    label: profit < 0 ? loss : gain,
    value: kit.money(Math.abs(profit)),
    tone: profit < 0 ? 'debt' : 'paid',
    delta: delta(kit, profit, before && shownProfit(before), 'profit'),
  }
}
