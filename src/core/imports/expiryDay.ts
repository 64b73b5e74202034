/** Expiry days as lists copy them from the boxes. */
import { cleanReference } from '@/core/records/fieldCleaners'
import { monthEnd } from '@/core/values/days'
import { parsePeriodCell } from './migration/priorPeriod'
import { sheetDayReader } from './sheetDay'

const SHORT_YEAR = /^((\d{1,2}|\p{L}+)[/.-]){1,2}(?=\d\d$)/u

/** For the days of one column. */
export function expiryDayReader(column: readonly string[]): ReturnType<typeof sheetDayReader> {
  const dayIn = sheetDayReader(column.map(inFull))
  return (cell, issues) => dayIn(inFull(cell), issues)
}

/** "31/12/27" with its century. What expires in "06/2027" is good until the end of June. */
function inFull(cell: string): string {
  if (!cell) return cell
  const text = (cleanReference(cell) ?? '').replace(SHORT_YEAR, (before) => `${before}20`)
  const named = parsePeriodCell(text)
  return named?.period === 'month' ? monthEnd(named.date) : text
}
