/** The sales of one day or month before the books began here. They serve comparisons and post nothing. */
import type { RecordId, StoredRecord } from '@/core/records/record'
import { type IsoDay, monthEnd, monthOf } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

/** The id is "d-" and the day, or "m-" and the month, so a later import of a period replaces the earlier. */
export type PriorSale = StoredRecord & {
  readonly period: 'day' | 'month'
  /** For a month, its first day. */
  readonly date: IsoDay
  readonly sales: MoneyAmount
  readonly returns?: MoneyAmount
  /** Present only where the cost of the whole period is known. */
  readonly cost?: MoneyAmount
  /** How many documents made up the sales. */
  readonly invoices?: number
  /** Where the totals came from, a file's name for one. */
  readonly source?: string
}

export type PriorPeriod = Pick<PriorSale, 'period' | 'date'>

export type PriorFigures = PriorPeriod & Pick<PriorSale, 'sales' | 'returns' | 'cost' | 'invoices'>

export function priorSaleId(period: PriorSale['period'], date: IsoDay): RecordId {
  return period === 'month' ? `m-${monthOf(date)}` : `d-${date}`
}

export function priorNet({ sales, returns = 0 }: Pick<PriorSale, 'sales' | 'returns'>): MoneyAmount {
  return sales - returns
}

/** Nothing where the cost is unknown. */
export function priorProfit(record: PriorFigures): MoneyAmount | undefined {
  return record.cost === undefined ? undefined : priorNet(record) - record.cost
}

/** The days that it covers, both included. */
export function priorSpan({ period, date }: PriorPeriod): { readonly from: IsoDay; readonly to: IsoDay } {
  return { from: date, to: period === 'month' ? monthEnd(date) : date }
}

/** The days that they cover together. */
export function priorRange(
  priorSales: readonly PriorPeriod[],
): { readonly from: IsoDay; readonly to: IsoDay } | undefined {
  const spans = priorSales.map(priorSpan)
  const [from] = spans.map((span) => span.from).sort()
  const to = spans
    .map((span) => span.to)
    .sort()
    .at(-1)
  return from && to ? { from, to } : undefined
}
