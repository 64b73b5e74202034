/*
 * Turns sheets of plain rows into the bytes of one xlsx file. Each sheet has its cells cleaned and
 * laid out first, since widths and number formats are then set on the result. It is appended under
 * a name checked against those already in the book, so of two equal titles the earlier keeps its
 * own.
 */
import { utils, type WorkSheet, write } from '@e965/xlsx'

import type { WorkbookCell, WorkbookSheet } from './workbook'

/** What the format allows. */
const LONGEST_NAME = 31
const LONGEST_TEXT = 32_767

export function writeWorkbook(sheets: readonly WorkbookSheet[]): Uint8Array<ArrayBuffer> {
  const book = utils.book_new()
  for (const { name, rows, widths, formats = [] } of sheets) {
    // Strings become text cells, so "=SUM(B1:B9)" is kept as typed and never calculated.
    const sheet = utils.aoa_to_sheet(rows.map((cells) => cells.map(writtenCell)))
    if (widths) sheet['!cols'] = widths.map((wch) => ({ wch }))
    formats.forEach((format, column) => {
      if (format) formatNumbers(sheet, format, column, rows.length)
    })
    utils.book_append_sheet(book, sheet, freeName(sheetName(name), book.SheetNames))
  }
  // The whole workbook says it: a sheet's own direction is not written.
  book.Workbook = { Views: [{ RTL: true }] }
  return new Uint8Array(write(book, { type: 'array', bookType: 'xlsx', compression: true }))
}

/**
 * Null, undefined, NaN and the infinities become empty text, so the cells after them keep their
 * columns.
 */
function writtenCell(cell: WorkbookCell): string | number {
  if (typeof cell === 'string') return cell.slice(0, LONGEST_TEXT)
  return typeof cell === 'number' && Number.isFinite(cell) ? cell : ''
}

/** The first row is the header, and keeps its own. */
function formatNumbers(sheet: WorkSheet, format: string, column: number, rowCount: number): void {
  for (let row = 1; row < rowCount; row += 1) {
    const cell = sheet[utils.encode_cell({ r: row, c: column })]
    // Text in a column of numbers is left without the format.
    if (cell?.t === 'n') cell.z = format
  }
}

const withoutBareEnds = (text: string) => text.replace(/^[\s']+|[\s']+$/g, '')

/** Spreadsheet programs refuse some characters, an apostrophe at either end, and one English word. */
function sheetName(title: string): string {
  const allowed = withoutBareEnds(title.replace(/[\\/?*[\]:]/g, ' '))
  // The ends are stripped again because the cut can lay bare a new space or apostrophe. A title
  // with nothing left becomes "Sheet1".
  const name = withoutBareEnds(allowed.slice(0, LONGEST_NAME)) || 'Sheet1'
  return name.toLowerCase() === 'history' ? `${name} 1` : name
}

function freeName(name: string, taken: readonly string[]): string {
  // Case is ignored, as spreadsheet programs do: "Sales" and "sales" would clash.
  const isTaken = (wanted: string) => taken.some((other) => other.toLowerCase() === wanted.toLowerCase())
  let free = name
  for (let count = 2; isTaken(free); count += 1) {
    const ending = ` (${count})`
    // Each try starts from the original name, so endings never pile up, and it is shortened first
    // to keep the whole within 31.
    free = name.slice(0, LONGEST_NAME - ending.length) + ending
  }
  return free
}
