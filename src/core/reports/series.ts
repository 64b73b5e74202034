/** Net sales and known profit over time, for charts. A day, week or month without sales is a point too. */

import { onAccount } from '@/core/parties/balances'
import { groupBy, type Rows } from '@/core/records/lists'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { addDays, addMonths, daysBetween, type IsoDay, startOfMonth, startOfWeek } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type CostScope, costCoverage, GOODS_SCOPE } from './costCoverage'

/** `date` is the first day of the bucket. `net` includes tax; `profit` leaves uncosted sales out. */
export type SeriesPoint = { readonly date: IsoDay; readonly net: MoneyAmount; readonly profit: MoneyAmount }

export type SeriesBucket = 'day' | 'week' | 'month'

type Calendar = { startOf(day: IsoDay): IsoDay; after(start: IsoDay): IsoDay }

const CALENDARS: Readonly<Record<SeriesBucket, Calendar>> = {
  day: { startOf: (day) => day, after: (day) => addDays(day, 1) },
  week: { startOf: startOfWeek, after: (start) => addDays(start, 7) },
  month: { startOf: startOfMonth, after: (start) => addMonths(start, 1) },
}

/** The first day of the bucket in which the day lies. */
export function startOfBucket(bucket: SeriesBucket, day: IsoDay): IsoDay {
  return CALENDARS[bucket].startOf(day)
}

const DAILY_UP_TO = 92
const WEEKLY_UP_TO = 366

/** Always has the bucket of the first day. */
export function bucketedSeries(
  documents: Rows<InvoiceRecord>,
  from: IsoDay,
  to: IsoDay,
  bucket: SeriesBucket,
  decimals: number,
  scope: CostScope = GOODS_SCOPE,
): SeriesPoint[] {
  const { startOf, after } = CALENDARS[bucket]
  const buckets = groupBy(documents, ({ date }) => startOf(date))
  const last = startOf(to)
  const points: SeriesPoint[] = []
  for (let date = startOf(from); ; date = after(date)) {
    const within = buckets.get(date)
    const net = sumOf(within, ({ type, total }) => onAccount(type, total))
    points.push({ date, net, profit: costCoverage(within, decimals, scope).profit })
    // Written so that a bound which is no day ends the walk as well.
    if (!(daysBetween(date, last) > 0)) return points
  }
}

export function dailySeries(
  documents: Rows<InvoiceRecord>,
  from: IsoDay,
  to: IsoDay,
  decimals = 3,
  scope?: CostScope,
): SeriesPoint[] {
  return from > to ? [] : bucketedSeries(documents, from, to, 'day', decimals, scope)
}

export function monthlySeries(
  documents: Rows<InvoiceRecord>,
  from: IsoDay,
  to: IsoDay,
  decimals: number,
  scope?: CostScope,
): SeriesPoint[] {
  return bucketedSeries(documents, from, to, 'month', decimals, scope)
}

/** The finest bucket whose points still fit a chart. */
export function bucketFor(from: IsoDay, to: IsoDay): SeriesBucket {
  const days = daysBetween(from, to) + 1
  if (days <= DAILY_UP_TO) return 'day'
  return days <= WEEKLY_UP_TO ? 'week' : 'month'
}

export function seriesFor(
  documents: Rows<InvoiceRecord>,
  from: IsoDay,
  to: IsoDay,
  decimals: number,
  scope?: CostScope,
): { bucket: SeriesBucket; points: SeriesPoint[] } {
  const bucket = bucketFor(from, to)
  return { bucket, points: from > to ? [] : bucketedSeries(documents, from, to, bucket, decimals, scope) }
}
