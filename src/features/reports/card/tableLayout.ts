/** How wide the columns of a report's table are. */
import type { ReportColumn } from '@/core/reports/reportView'
import { sumOf } from '@/core/values/numbers'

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

/** Beside two amounts on a phone of 390 points: a list of debts shows what is owed before it is moved. */
const NAMES_SQUEEZED = 100

/** Kept free beside a table that scrolls, for the sign that it does. */
export const MORE_SIGN = 18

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
  if (needed <= room) return { stretching: names, widths }
  const namesSeen = namesBesideWholeFigures(columns, widths, names, room - MORE_SIGN)
  return { widths: widths.map((width, at) => (at === names ? namesSeen : width)) }
}

/**
 * Until it is moved, a scrolling table ends between two figures, for half an amount reads as another one: the names
 * make room for the figure at the edge, or push it out of sight.
 */
function namesBesideWholeFigures(
  columns: readonly ReportColumn[],
  widths: readonly number[],
  names: number,
  window: number,
): number {
  const ends = widths.map((_, at) => sumOf(widths.slice(0, at + 1), (width) => width))
  const cutAt = ends.findIndex((end) => end > window)
  const { [names]: width = 0, [cutAt]: cutWidth = 0 } = widths
  const cut = columns[cutAt]
  if (!cut || kindOf(cut) === 'text' || cutAt <= names) return width

  const missing = (ends[cutAt] ?? 0) - window
  return missing <= width - NAMES_SQUEEZED ? width - missing : width + cutWidth - missing
}
