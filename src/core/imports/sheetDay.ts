/** Days as sheets write them. */
import { cleanReference } from '@/core/records/fieldCleaners'
import type { IsoDay } from '@/core/values/days'

/** A time may follow, but no second day. */
const YEAR_FIRST = /^(\d{4})[/.-](\d{1,2})[/.-](\d{1,2})(?!.*\d{4}[/.-])/
const DAY_FIRST = /^(\d{1,2})[/.-](\d{1,2})[/.-](\d{4})([\s,،]+\d{1,2}:.*)?$/

/** Whether the month has so many days is for whoever saves it to say: he can name the line. */
export function parseSheetDay(cell: string): IsoDay | undefined {
  const text = cleanReference(cell) ?? ''
  const yearFirst = YEAR_FIRST.exec(text)
  const [year, month, day] = yearFirst?.slice(1) ?? DAY_FIRST.exec(text)?.slice(1, 4).reverse() ?? []
  if (!year || !month || !day) return undefined
  const exists = Number(month) >= 1 && Number(month) <= 12 && Number(day) >= 1 && Number(day) <= 31
  return exists ? [year, month.padStart(2, '0'), day.padStart(2, '0')].join('-') : undefined
}
