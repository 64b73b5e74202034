/** Days as sheets write them. */
import type { IsoDay } from '@/core/values/days'
import { toLatinDigits } from '@/core/values/typedNumbers'

/** A time may follow. */
const YEAR_FIRST = /^(\d{4})-(\d{1,2})-(\d{1,2})/
const DAY_FIRST = /^(\d{1,2})[/.-](\d{1,2})[/.-](\d{4})$/

/** Whether the month has so many days is for whoever saves it to say: he can name the line. */
export function parseSheetDay(cell: string): IsoDay | undefined {
  const text = toLatinDigits(cell).trim()
  const yearFirst = YEAR_FIRST.exec(text)
  const [year, month, day] = yearFirst?.slice(1) ?? DAY_FIRST.exec(text)?.slice(1).reverse() ?? []
  if (!year || !month || !day) return undefined
  const exists = Number(month) >= 1 && Number(month) <= 12 && Number(day) >= 1 && Number(day) <= 31
  return exists ? [year, month.padStart(2, '0'), day.padStart(2, '0')].join('-') : undefined
}
