import { type CellObject, read, SSF } from '@e965/xlsx'

export type ReadSheet = {
  readonly name: string
  readonly rows: string[][]
  /** The number that the sheet itself shows beside each row. */
  readonly lines: number[]
}

export type ReadingOptions = {
  /** How dates are written, in place of their own formats. */
  readonly dateNF?: string
  readonly maxSheets?: number
}

/**
 * The texts of the cells as the user sees them, but no digit less than he typed. Fails on a damaged file. The text of a
 * page with tables will do as well.
 */
export function readWorkbook(
  file: Uint8Array | string,
  { dateNF, maxSheets }: ReadingOptions = {},
): ReadSheet[] {
  const book = read(file, {
    type: typeof file === 'string' ? 'string' : 'array',
    dense: true,
    cellNF: true,
    cellHTML: false,
    cellFormula: false,
    // What stands on a page is text, and "1,5" would be 15.
    raw: typeof file === 'string',
    sheets: sheetsUpTo(maxSheets),
  })
  const dates = { dateNF, date1904: book.Workbook?.WBProps?.date1904 === true }
  return book.SheetNames.slice(0, maxSheets).map((name) => {
    const cells: readonly (readonly CellObject[] | undefined)[] = book.Sheets[name]?.['!data'] ?? []
    const rows = Array.from(cells, (row) => Array.from(row ?? [], (cell) => textOf(cell, dates).trim()))
    const filled = rows.flatMap((row, at) => (row.some(Boolean) ? at : []))
    return { name, rows: filled.map((at) => rows[at] ?? []), lines: filled.map((at) => at + 1) }
  })
}

const sheetsUpTo = (count: number | undefined) =>
  count === undefined ? undefined : Array.from({ length: count }, (_, at) => at)

type DateOptions = { readonly dateNF: string | undefined; readonly date1904: boolean }

function textOf(cell: CellObject | undefined, { dateNF, date1904 }: DateOptions): string {
  if (!cell || cell.v === undefined) return ''
  const { t: type, v: value, w: shown = String(value), z: format } = cell
  if (type !== 'n' || typeof value !== 'number' || shown === String(value)) return shown
  // Below 1 it is a time of day.
  if (isDate(String(format ?? '')))
    return dateNF && value >= 1 ? SSF.format(dateNF, value, { date1904 }) : shown
  if (shown.includes('%')) return `${exact(value * 100)}%`
  return saysAll(shown, value) ? shown : exact(value)
}

/** There are few formats, and very many cells. */
const dateFormats = new Map<string, boolean>()

function isDate(format: string): boolean {
  const known = dateFormats.get(format) ?? Boolean(SSF.is_date(format))
  dateFormats.set(format, known)
  return known
}

/**
 * A barcode is shown as "6.281E+12", and a price of 12.345 as "12.3"; but "0912345678" has a digit more than its value. The
 * commas of a number go: those that are left were typed as text, and may stand before decimals.
 */
function saysAll(shown: string, value: number): boolean {
  return /^-?\d+(\.\d+)?$/.test(shown) && Number(shown) === value
}

/** Without the dust of binary fractions. */
const exact = (value: number) => String(Number(value.toPrecision(15)))
