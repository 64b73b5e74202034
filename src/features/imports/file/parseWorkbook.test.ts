/*
 * Checks the spreadsheet parser against workbooks built in memory, so no sample files are needed.
 * The helpers make a book in a given format, place raw cells under a heading row, and encode text
 * in an old Arabic code page. The cases cover cell formatting, skipped blank rows, line numbers,
 * plain text, damage, and text files that bear a workbook's name.
 */
import { type CellObject, utils, type WorkSheet, write } from '@e965/xlsx'

import { isWorkbookName, parseSheet, parseWorkbook } from './parseWorkbook'

/** As the spreadsheet programs of old and new write it. */
function aBook(
  sheets: Record<string, WorkSheet>,
  bookType: 'xlsx' | 'xls' | 'biff8' | 'ods' = 'xlsx',
): Uint8Array {
  const book = utils.book_new()
  for (const [name, sheet] of Object.entries(sheets)) utils.book_append_sheet(book, sheet, name)
  return new Uint8Array(write(book, { type: 'array', bookType: bookType as 'xlsx' }))
}

const cells = (given: readonly CellObject[]) => {
  // The blank second row is needed: it stretches the sheet's range over the cells set below, and
  // writing a cell directly does not extend that range.
  const sheet = utils.aoa_to_sheet([given.map(() => 'عنوان'), given.map(() => '')])
  given.forEach((cell, column) => {
    sheet[utils.encode_cell({ r: 1, c: column })] = cell
  })
  return sheet
}

it('reads every cell as it is seen, without losing a digit of it', async () => {
  const sheet = cells([
    { t: 'n', v: 6_281_000_000_017 },
    { t: 'n', v: 12.345, z: '0.0' },
    { t: 'n', v: 912_345_678, z: '0000000000' },
    { t: 'n', v: 1_234.5, z: '#,##0.00 "د.ل"' },
    { t: 'n', v: 35_500, z: '#,##0' },
    { t: 'n', v: 0.125, z: '0%' },
    { t: 'n', v: 46_387, z: 'd/m/yy' },
    { t: 'n', v: 0.1 + 0.2, f: 'A1+B1' },
    { t: 's', v: ' ١٢٫٥ ' },
  ])
  const rows = await parseSheet(aBook({ ورقة: sheet }), 'x', { dateNF: 'yyyy-mm-dd' })
  // Number formats count only in part: 12.345 keeps the digits that 0.0 would hide, and separators
  // and currency go, but the leading zero of 0912345678 and the percent sign stay. The date
  // follows dateNF instead of its own format, and text is trimmed with its Arabic digits
  // untouched.
  expect(rows[1]).toEqual([
    '6281000000017',
    '12.345',
    '0912345678',
    '1234.5',
    '35500',
    '12.5%',
    '2026-12-31',
    '0.3',
    '١٢٫٥',
  ])
})

it.each(['xlsx', 'biff8', 'ods'] as const)(
  'reads the filled sheets and rows of a workbook: %s',
  async (type) => {
    // One sheet holds only an empty and a blank cell, so it must vanish whole; the other has an
    // empty row in its middle.
    const sheets = {
      فارغة: utils.aoa_to_sheet([['', ' ']]),
      أصناف: utils.aoa_to_sheet([['الاسم', 'السعر'], [], ['أرز', 5]]),
    }
    const read = [
      {
        name: 'أصناف',
        rows: [
          ['الاسم', 'السعر'],
          ['أرز', '5'],
        ],
      },
    ]
    expect(await parseWorkbook(aBook(sheets, type))).toEqual(read)
  },
)

it.each(['xlsx', 'biff8', 'ods', 'csv'] as const)(
  'tells where a row stands in the sheet that the user looks at: %s',
  async (type) => {
    const rows = [['جرد'], [], ['الاسم', 'السعر'], [], [], ['أرز', 5]]
    const file = type === 'csv' ? rows.join('\r\n') : aBook({ ورقة: utils.aoa_to_sheet(rows) }, type)
    const [sheet] = await parseWorkbook(file, `جرد.${type}`, { withLines: true })
    expect([sheet?.rows.length, sheet?.lines]).toEqual([3, [1, 3, 6]])
  },
)

it('reads text files as they are, and fails on a damaged workbook', async () => {
  // The byte order mark must not end up in the first heading, and the semicolon must be recognised
  // as the delimiter.
  const bytes = new TextEncoder().encode('\uFEFFالاسم;السعر\nأرز;5')
  expect(await parseWorkbook(bytes, 'أصناف.csv')).toEqual([
    {
      name: '',
      delimiter: ';',
      rows: [
        ['الاسم', 'السعر'],
        ['أرز', '5'],
      ],
    },
  ])
  expect(await parseWorkbook(new Uint8Array(), 'a.csv')).toEqual([{ name: '', rows: [], delimiter: ',' }])
  // No name is given here: the first 200 bytes still carry the zip signature, which alone sends
  // them to the workbook reader.
  await expect(parseWorkbook(aBook({ a: utils.aoa_to_sheet([['x']]) }).slice(0, 200))).rejects.toThrow()
  // Case and outer spaces are ignored, but the dot is required, so a bare xls is no workbook name.
  expect([' دفتر.XLSX ', 'a.csv', 'xls'].map(isWorkbookName)).toEqual([true, false, false])
})

it.each([
  {
    what: 'a page',
    text: (row: string[]) => `<tr><td>${row.join('</td><td>')}</td></tr>`,
    around: ['<table>', '</table>'],
  },
  { what: 'a list of text', text: (row: string[]) => `${row.join('\t')}\r\n`, around: ['', ''] },
])('reads $what that an older program has named a workbook', async ({ text, around }) => {
  const rows = [
    ['الاسم', 'الهاتف', 'عليه', 'منذ'],
    ['سالم', '0912345678', '1,250.500', '3/7/2026'],
  ]
  const [before = '', after = ''] = around
  const file = before + rows.map(text).join('') + after
  // The same content once in UTF-8 and once in Windows-1256; both must give equal rows.
  for (const bytes of [new TextEncoder().encode(file), inWindowsLetters(file)]) {
    // Amount, phone and day come back exactly as written, even though dateNF is set.
    expect(await parseSheet(bytes, 'زبائن.xls', { dateNF: 'yyyy-mm-dd' })).toEqual(rows)
  }
})

function inWindowsLetters(text: string): Uint8Array {
  const decoder = new TextDecoder('windows-1256')
  // Decodes each of the 256 byte values alone, so a letter's index in this list is its byte.
  const letters = Array.from({ length: 256 }, (_, byte) => decoder.decode(Uint8Array.of(byte)))
  return Uint8Array.from(text, (letter) => letters.indexOf(letter))
}
