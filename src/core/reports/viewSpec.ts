/** A report that nobody wrote: the assistant describes it as figures taken over one table of records. */
import type { IsoDay } from '@/core/values/days'

export const DATASET_IDS = [
  'sales_lines',
  'invoices',
  'payments',
  'expenses',
  'purchases',
  'purchase_lines',
  'products',
  'customers',
  'suppliers',
  'stock_moves',
  'cheques',
  'payroll',
] as const

export const FILTER_OPS = ['eq', 'ne', 'gt', 'gte', 'lt', 'lte', 'contains', 'in'] as const

export const BUCKETS = ['none', 'day', 'week', 'month', 'weekday', 'hour'] as const

export const AGGS = ['sum', 'count', 'avg', 'min', 'max', 'count_distinct', 'formula'] as const

export const SHOWS = ['table', 'bars', 'figures'] as const

export const INPUT_KINDS = ['number', 'percent', 'money'] as const

/** What a request may have lacked that the assistant could not serve. */
export const GAP_KINDS = [
  'missing_data',
  'missing_action',
  'missing_report',
  'unclear_request',
  'other',
] as const

export const VIEW_LIMITS = {
  title: 80,
  label: 40,
  filters: 6,
  groups: 2,
  measures: 6,
  inputs: 3,
  rows: 50,
  formula: 200,
  saved: 50,
  facts: 20,
  gap: 200,
  published: 30,
  sharedFacts: 10,
  description: 160,
} as const

export type DatasetId = (typeof DATASET_IDS)[number]
export type FilterOp = (typeof FILTER_OPS)[number]
export type Bucket = (typeof BUCKETS)[number]
export type Agg = (typeof AGGS)[number]

export type ViewFilter = {
  readonly field: string
  readonly op: FilterOp
  /** Null asks for rows without a value. Money is in units, not in thousandths. */
  readonly value: string | null
  /** For "in" alone. */
  readonly values: readonly string[] | null
}

/** A day is always put into some bucket, anything else never. */
export type ViewGrouping = { readonly field: string; readonly bucket: Bucket }

export type ViewMeasure = {
  readonly id: string
  readonly label: string
  readonly agg: Agg
  /** Null counts rows, or belongs to a formula. */
  readonly field: string | null
  readonly formula: string | null
}

/** A number that the user may turn on the finished view, such as a rise of prices. Money is in units. */
export type ViewInput = {
  readonly id: string
  readonly label: string
  readonly kind: (typeof INPUT_KINDS)[number]
  readonly value: number
}

export type ViewSpec = {
  readonly title: string
  readonly dataset: DatasetId
  readonly period: string | null
  readonly from: IsoDay | null
  readonly to: IsoDay | null
  readonly filters: readonly ViewFilter[]
  readonly group_by: readonly ViewGrouping[]
  readonly measures: readonly ViewMeasure[]
  readonly sort: { readonly by: string | null; readonly dir: 'asc' | 'desc' | null }
  readonly limit: number | null
  readonly show: (typeof SHOWS)[number]
  readonly inputs: readonly ViewInput[]
}

export type MeasureKind = 'number' | 'money' | 'percent' | 'date'
