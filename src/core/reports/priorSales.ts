/** The sales from before the books began, laid under those of the books. They never touch profit. */
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { type PriorSale, priorNet, priorSpan } from '@/core/sales/priorSale'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type CostScope, GOODS_SCOPE } from './costCoverage'
import {
  bucketedSeries,
  bucketFor,
  dailySeries,
  type SeriesBucket,
  type SeriesPoint,
  startOfBucket,
} from './series'

export const PRIOR_SALES_LABEL = 'المبيعات المرحّلة'
/** Marks a figure or a series that includes them. */
export const PRIOR_SALES_TOGGLE = 'يشمل المبيعات المرحّلة'

export type PriorWindow = {
  /** Those that lie inside it whole. */
  readonly rows: readonly PriorSale[]
  readonly net: MoneyAmount
  /** How many of them have no known cost. */
  readonly uncosted: number
  /** How many others reach into it. They are not counted. */
  readonly partial: number
  /** Only where every one of them tells. */
  readonly invoices?: number
}

export function priorWindow(priorSales: Rows<PriorSale>, from: IsoDay | undefined, to: IsoDay): PriorWindow {
  const touching = (priorSales ?? NO_ROWS).filter((row) => {
    const span = priorSpan(row)
    return span.from <= to && (!from || span.to >= from)
  })
  const rows = touching.filter((row) => {
    const span = priorSpan(row)
    return span.to <= to && (!from || span.from >= from)
  })
  const tellsCount = rows.length > 0 && rows.every(({ invoices }) => invoices !== undefined)
  return {
    rows,
    net: sumOf(rows, priorNet),
    uncosted: rows.filter(({ cost }) => cost === undefined).length,
    partial: touching.length - rows.length,
    ...(tellsCount && { invoices: sumOf(rows, ({ invoices = 0 }) => invoices) }),
  }
}

/** Net sales over time. A month that is known only as a total makes the whole chart monthly. */
export function seriesWithPrior(
  invoices: Rows<InvoiceRecord>,
  priorSales: Rows<PriorSale>,
  from: IsoDay,
  to: IsoDay,
  decimals = 3,
  scope: CostScope = GOODS_SCOPE,
): { readonly bucket: SeriesBucket; readonly points: SeriesPoint[]; readonly added: MoneyAmount } {
  const { rows } = priorWindow(priorSales, from, to)
  const bucket = rows.some(({ period }) => period === 'month') ? 'month' : bucketFor(from, to)
  const points =
    bucket === 'day'
      ? dailySeries(invoices, from, to, decimals, scope)
      : bucketedSeries(invoices, from, to, bucket, decimals, scope)

  const places = new Map(points.map(({ date }, place) => [date, place]))
  let added = 0
  for (const row of rows) {
    const place = places.get(startOfBucket(bucket, row.date))
    const point = place === undefined ? undefined : points[place]
    if (place === undefined || !point) continue
    const net = priorNet(row)
    points[place] = { ...point, net: point.net + net }
    added += net
  }
  return { bucket, points, added }
}
