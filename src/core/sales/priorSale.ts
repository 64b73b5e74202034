/** The sales of one day or month before the books began here. They serve comparisons and post nothing. */
import type { StoredRecord } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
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
