/** What the reports on buying and selling share. */
import type { HoldIndex } from '@/core/projects/contract/holds'
import { groupBy } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { CostScope } from '@/core/reports/costCoverage'
import type { ReportGroup } from '@/core/reports/reportKinds'
import { type SalesSummary, summarise } from '@/core/reports/salesSummary'
import type { DueInvoice } from '@/core/sales/dues'
import type { IsoDay } from '@/core/values/days'
import type { ReportKit } from '@/features/reports/kit'

export const NAMELESS = 'بدون اسم'

/** The sales and returns of the period, of one customer when his id is given. */
export function tradeRows(kit: ReportKit, customerId?: RecordId): DueInvoice[] {
  return kit.rows().filter((row) => row.type !== 'quote' && kit.within(row.date) && isOf(row, customerId))
}

export function isOf(row: Pick<DueInvoice, 'customerId'>, customerId: RecordId | undefined): boolean {
  return customerId === undefined || row.customerId === customerId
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
