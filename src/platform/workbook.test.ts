/*
 * Checks the writer by reading its bytes back, so that cell types, formats, sheet names and
 * direction are judged as they stand in the finished file. The money formats are compared directly
 * as text.
 */
import { read, utils } from '@e965/xlsx'

import { moneyFormat, type WorkbookSheet } from './workbook'
import { writeWorkbook } from './workbookWriter'

const writtenNames = (...names: string[]) => {
  const sheets = names.map((name): WorkbookSheet => ({ name, rows: [['x']] }))
  return read(writeWorkbook(sheets)).SheetNames
}

it('writes text as text, numbers in the format of their column, and opens right to left', () => {
  const rows = [
    ['البيان', 'المبلغ'],
    ['=SUM(B1:B9)', 12.5],
    ['x'.repeat(40_000), Number.POSITIVE_INFINITY],
    [null, 'بلا'],
  ]
  const bytes = writeWorkbook([
    { name: 'دفتر', rows, widths: [30, 12], formats: [undefined, moneyFormat(2)] },
  ])
  // `cellNF` has the reader keep each number's format in `z`, which the check of B2 needs.
  const book = read(bytes, { cellNF: true, cellFormula: true })
  const sheet = book.Sheets.دفتر ?? {}
  expect(book.Workbook?.Views?.[0]?.RTL).toBe(true)
  expect(sheet.A2).toMatchObject({ t: 's', v: '=SUM(B1:B9)' })
  expect(sheet.A2).not.toHaveProperty('f')
  expect(sheet.B2).toMatchObject({ t: 'n', v: 12.5, z: '#,##0.00' })
  expect(utils.sheet_to_json<string[]>(sheet, { header: 1 })[2]?.[0]).toHaveLength(32_767)
  // Infinity is written as empty text; a missing cell would pass as well.
  expect(sheet.B3?.v ?? '').toBe('')
})

// In the third case the cut at 31 leaves an apostrophe at the end, which goes too, so 30 letters
// remain. In the last, " (2)" takes 4 of the 31 places and leaves 27.
it.each([
  { titles: ['a/b:c', '  ', "'2024'", 'history'], names: ['a b c', 'Sheet1', '2024', 'history 1'] },
  { titles: ['Sales', 'sales', 'SALES'], names: ['Sales', 'sales (2)', 'SALES (3)'] },
  { titles: [`${'x'.repeat(30)}'y`], names: ['x'.repeat(30)] },
  { titles: ['x'.repeat(40), 'x'.repeat(40)], names: ['x'.repeat(31), `${'x'.repeat(27)} (2)`] },
])('names the sheets $names', ({ titles, names }) => {
  expect(writtenNames(...titles)).toEqual(names)
})

// 2.5 rounds up to 3 places; -1 and NaN both end at none.
it.each([
  [0, '#,##0'],
  [2.5, '#,##0.000'],
  [-1, '#,##0'],
  [Number.NaN, '#,##0'],
])('formats money with %p decimals as %s', (decimals, format) => {
  expect(moneyFormat(decimals)).toBe(format)
})
