/** Days as sheets write them. */
import { cleanReference } from '@/core/records/fieldCleaners'
import { formatDay, type IsoDay } from '@/core/values/days'
import { type ImportIssue, note } from './numberCell'

/** A time may follow, but no second day. */
const YEAR_FIRST = /^(\d{4})[/.-](\d{1,2})[/.-](\d{1,2})(?!.*\d{4}[/.-])/
const YEAR_LAST = /^(\d{1,2})[/.-](\d{1,2})[/.-](\d{4})([\s,،]+\d{1,2}:.*)?$/

/** Whether the month has so many days is for whoever saves it to say: he can name the line. */
export function parseSheetDay(cell: string, isMonthFirst = false): IsoDay | undefined {
  const text = cleanReference(cell) ?? ''
  const [, first, second, last] = YEAR_LAST.exec(text) ?? []
  const yearLast = isMonthFirst ? [last, first, second] : [last, second, first]
  const [year, month, day] = YEAR_FIRST.exec(text)?.slice(1) ?? yearLast
  if (!year || !month || !day) return undefined
  const exists = Number(month) >= 1 && Number(month) <= 12 && Number(day) >= 1 && Number(day) <= 31
  return exists ? [year, month.padStart(2, '0'), day.padStart(2, '0')].join('-') : undefined
}

/**
 * For the days of one column. Where "12/31/2026" shows that it has the month first, "3/7/2027" is in March. One slip
 * shows the same, so each day is told that would else be another.
 */
export function sheetDayReader(column: readonly string[]) {
  const count = (isMonthFirst: boolean) =>
    column.filter((cell) => cell && parseSheetDay(cell, isMonthFirst)).length
  const isMonthFirst = count(true) > count(false)
  return (cell: string, issues?: ImportIssue[]): IsoDay | undefined => {
    const day = parseSheetDay(cell, isMonthFirst)
    const dayFirst = isMonthFirst && parseSheetDay(cell)
    if (day && dayFirst && day !== dayFirst) {
      issues?.push(note(`قُرئ التاريخ شهرًا ثم يومًا: ${formatDay(day, 'long')}`))
    }
    return day
  }
}
