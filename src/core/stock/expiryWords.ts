/** Expiry days and batches in words. */

import { inPacks } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { counted, NOUNS } from '@/core/values/counted'
import { type DateFormat, daysInMonth, formatDay, type IsoDay } from '@/core/values/days'
import { isExpired, type StockBatch } from './batches'
import type { ExpiryTotals } from './expiry'

/** The business's date format, or the caller's own way of writing a day. */
export type DayWriter = DateFormat | ((day: IsoDay) => string)

export function expiryWords(daysLeft: number): string {
  if (daysLeft === -1) return 'انتهى أمس'
  if (daysLeft === 0) return 'ينتهي اليوم'
  if (daysLeft === 1) return 'ينتهي غدًا'
  return daysLeft < 0 ? `انتهى منذ ${someDays(-daysLeft)}` : `ينتهي بعد ${someDays(daysLeft)}`
}

function someDays(days: number): string {
  if (days === 2) return 'يومين'
  return `${days} ${days <= 10 ? 'أيام' : 'يومًا'}`
}

/** A month's last day is written as the month alone, the way it is printed on the box. */
export function expiryDate(day: IsoDay, writer: DayWriter = 'dmy-slash'): string {
  const [year, month, dayOfMonth] = day.split('-').map(Number)
  const endsMonth = year && month && dayOfMonth === daysInMonth(year, month)
  if (typeof writer === 'function') return endsMonth ? formatMonth(day, 'dmy-slash') : writer(day)
  return endsMonth ? formatMonth(day, writer) : formatDay(day, writer)
}

/** The day's text without the day of the month, which has two digits at a month's end. */
function formatMonth(lastDay: IsoDay, format: DateFormat): string {
  const text = formatDay(lastDay, format)
  return format === 'ymd-dash' ? text.slice(0, -3) : text.slice(3)
}

export const ALL_EXPIRED = 'كل الموجود منتهي الصلاحية'

export function batchName(batch: Pick<StockBatch, 'expiresAt'>, writer?: DayWriter, today?: IsoDay): string {
  if (!batch.expiresAt) return 'بدون تاريخ انتهاء'
  return `${isExpired(batch, today) ? 'انتهى في' : 'ينتهي في'} ${expiryDate(batch.expiresAt, writer)}`
}

export function batchRow(
  batch: Pick<StockBatch, 'expiresAt'>,
  left: number,
  product: Pick<Product, 'unit' | 'packs'>,
  writer?: DayWriter,
  today?: IsoDay,
): string {
  return `${batchName(batch, writer, today)} · ${inPacks(left, product)}`
}

/** How many products have expired and how many soon will, for the head of a page. Empty when none has. */
export function expiryCounts({ expired, soon }: Pick<ExpiryTotals, 'expired' | 'soon'>): string {
  const parts = [
    expired > 0 && `منتهي الصلاحية: ${counted(expired, NOUNS.product)}`,
    soon > 0 && `قارب على الانتهاء: ${counted(soon, NOUNS.product)}`,
  ]
  return parts.filter(Boolean).join(' · ')
}
