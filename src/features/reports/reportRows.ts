/** A finished report as the rows of one sheet, one part under the other. Its amounts can be summed there. */
import { MAX_VIEW_ROWS } from '@/core/reports/reportKinds'
import type { ReportColumn, ReportRow, ReportView } from '@/core/reports/reportView'
import { clockOf, type DateFormat, formatDay, isoDay } from '@/core/values/days'

type Cell = string | number

const STEP = ' '.repeat(4)

const WRITTEN_NUMBER = /^-?\d+(,\d{3})*(\.\d+)?$/

export function reportRows(view: ReportView, format?: DateFormat): Cell[][] {
  const { title, period, asOf, headline = [], sections, notes = [], truncated } = view
  const allNotes = truncated ? [...notes, `يعرض هذا التقرير أول ${MAX_VIEW_ROWS} صف.`] : notes
  return [
    [title],
    [period],
    [asOfText(asOf, format)],
    ...group(headline.map(({ label, value, delta }) => [label, figure(value), ...(delta ? [delta] : [])])),
    ...sections.flatMap(({ title: heading, columns, rows, total }) =>
      group([
        ...(heading ? [[heading]] : []),
        columns.map(({ label }) => label),
        ...[...rows, ...(total ? [total] : [])].map((row) => cellsOf(row, columns)),
      ]),
    ),
    ...group(allNotes.map((note) => [note])),
  ]
}

/** An empty row sets it apart from what stands above. */
const group = (rows: Cell[][]) => (rows.length > 0 ? [[], ...rows] : [])

function cellsOf({ cells, indent = 0 }: ReportRow, columns: readonly ReportColumn[]): Cell[] {
  return cells.map((text, place) => {
    const { kind } = columns[place] ?? {}
    if (kind === 'money' || kind === 'number') return figure(text)
    return place === 0 ? STEP.repeat(indent) + text : text
  })
}

/** A figure with a word beside it stays a text. */
const figure = (text: string): Cell => (WRITTEN_NUMBER.test(text) ? Number(text.replaceAll(',', '')) : text)

/** When the figures were read. The day is said unless it is today. */
export function asOfText(instant: number, format?: DateFormat): string {
  if (Number.isNaN(new Date(instant).getTime())) return 'حسب الدفتر'
  const day = isoDay(instant)
  const time = `الساعة ${clockOf(instant)}`
  return day === isoDay() ? `حسب الدفتر ${time}` : `حسب الدفتر يوم ${formatDay(day, format)} ${time}`
}
