/** How wide the columns of a report's table are. */
import type { ReportColumn, ReportSection } from '@/core/reports/reportView'
import { sumOf } from '@/core/values/numbers'
import { figureWidth } from '@/ui/text/figureSize'

export type TableLayout = {
  /** The column that takes what the others leave. None in a table that is wider than its place, and scrolls. */
  readonly stretching?: number
  readonly widths: readonly number[]
}

type Kind = NonNullable<ReportColumn['kind']>

/** The sizes of the letters, and what a cell keeps free on each side of them. */
export const CELL = { size: 13, labelSize: 11.5, beside: 6 }

/** What a letter of a heading takes: a word alone may be wider than words are on average. */
const LABEL_LETTER = 6.5

/** At most. */
const WIDTHS: Readonly<Record<Kind, number>> = { text: 120, money: 104, number: 68, percent: 68, date: 92 }

/** Of the column with the names. */
const NAMES_SCROLLING = 150
const NAMES_AT_LEAST = 110

/** Beside two amounts on a phone of 390 points: a list of debts shows what is owed before it is moved. */
const NAMES_SQUEEZED = 100

/** Kept free beside a table that scrolls, for the sign that it does. */
export const MORE_SIGN = 18

export const kindOf = ({ kind = 'text' }: ReportColumn): Kind => kind

type Table = Pick<ReportSection, 'columns' | 'rows' | 'total'>

export function tableLayout(table: Table, room: number): TableLayout {
  const { columns } = table
  const firstText = columns.findIndex((column) => kindOf(column) === 'text')
  const names = Math.max(firstText, 0)
  const hasNames = firstText >= 0
  const fits = (widths: readonly number[], namesAtLeast: number) =>
    sumOf(widths, (width) => width) - (hasNames ? NAMES_SCROLLING - namesAtLeast : 0) <= room

  const widest = columns.map((column, at) =>
    hasNames && at === names ? NAMES_SCROLLING : WIDTHS[kindOf(column)],
  )
  if (fits(widest, NAMES_AT_LEAST)) return { stretching: names, widths: widest }
  // A short figure leaves its room to the next one, which would stand past the edge.
  const widths = widest.map((width, at) => (at === names ? width : Math.min(width, neededBy(table, at))))
  if (fits(widths, NAMES_SQUEEZED)) return { stretching: names, widths }
  const namesSeen = namesBesideWholeFigures(columns, widths, names, room - MORE_SIGN)
  return { widths: widths.map((width, at) => (at === names ? namesSeen : width)) }
}

/** What stands in a column needs a line, and its label two. */
function neededBy({ columns, rows, total }: Table, at: number): number {
  const texts = [...rows, ...(total ? [total] : [])].map(({ cells }) =>
    figureWidth(cells[at] ?? '', CELL.size),
  )
  const words = columns[at]?.label.split(' ') ?? []
  const lineOf = (from: number, to?: number) => LABEL_LETTER * words.slice(from, to).join(' ').length
  const label = Math.min(...words.map((_, last) => Math.max(lineOf(0, last + 1), lineOf(last + 1))))
  return Math.ceil(Math.max(label, ...texts)) + 2 * CELL.beside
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
