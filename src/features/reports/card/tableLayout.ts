/** How wide the columns of a report's table are. */
import type { ReportColumn } from '@/core/reports/reportView'

export type TableLayout = {
  /** The column that takes what the others leave. None in a table that is wider than its place, and scrolls. */
  readonly stretching?: number
  readonly widths: readonly number[]
}

type Kind = NonNullable<ReportColumn['kind']>

const WIDTHS: Readonly<Record<Kind, number>> = { text: 120, money: 104, number: 68, percent: 68, date: 92 }

/** Of the column with the names. */
const NAMES_SCROLLING = 150
const NAMES_AT_LEAST = 110

export const kindOf = ({ kind = 'text' }: ReportColumn): Kind => kind

export function tableLayout(columns: readonly ReportColumn[], room: number): TableLayout {
  const names = Math.max(
    columns.findIndex((column) => kindOf(column) === 'text'),
    0,
  )
  const widths = columns.map((column, at) =>
    at === names && kindOf(column) === 'text' ? NAMES_SCROLLING : WIDTHS[kindOf(column)],
  )
  const namesWidth =
    columns[names] && kindOf(columns[names]) === 'text' ? NAMES_AT_LEAST : (widths[names] ?? 0)
  const needed = widths.reduce((sum, width, at) => sum + (at === names ? namesWidth : width), 0)
  return needed <= room ? { stretching: names, widths } : { widths }
}
