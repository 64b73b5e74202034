/** Tables as text files that a spreadsheet program opens. */

export type CsvCell = string | number | undefined

const BYTE_ORDER_MARK = '\uFEFF'
const MAY_BE_A_FORMULA = /^[=+\-@\t\r]/
const DECIMAL_NUMBER = /^-?\d+(\.\d+)?$/

/** A typed text that would run as a formula gets an apostrophe, which makes it a text again. */
function escapeCell(cell: CsvCell): string {
  const text = String(cell ?? '')
  const safe = MAY_BE_A_FORMULA.test(text) && !DECIMAL_NUMBER.test(text) ? `'${text}` : text
  return /[",\r\n]/.test(safe) ? `"${safe.replaceAll('"', '""')}"` : safe
}

/** The whole file. Without the mark at its beginning, spreadsheet programs misread the Arabic. */
export function toCsv(header: readonly CsvCell[], rows: readonly (readonly CsvCell[])[]): string {
  return BYTE_ORDER_MARK + [header, ...rows].map((cells) => cells.map(escapeCell).join(',')).join('\r\n')
}
