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
    { t: 'n', v: 0.125, z: '0%' },
    { t: 'n', v: 46_387, z: 'd/m/yy' },
    { t: 'n', v: 0.1 + 0.2, f: 'A1+B1' },
    { t: 's', v: ' ١٢٫٥ ' },
  ])
  const rows = await parseSheet(aBook({ ورقة: sheet }), 'x', { dateNF: 'yyyy-mm-dd' })
  expect(rows[1]).toEqual([
    '6281000000017',
    '12.345',
    '0912345678',
    '1234.5',
    '12.5%',
    '2026-12-31',
    '0.3',
    '١٢٫٥',
  ])
})

it.each(['xlsx', 'biff8', 'ods'] as const)(
  'reads the filled sheets and rows of a workbook: %s',
  async (type) => {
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

it('reads text files as they are, and fails on a damaged workbook', async () => {
  const bytes = new TextEncoder().encode('\uFEFFالاسم;السعر\nأرز;5')
  expect(await parseWorkbook(bytes, 'أصناف.csv')).toEqual([
    {
      name: '',
      rows: [
        ['الاسم', 'السعر'],
        ['أرز', '5'],
      ],
    },
  ])
  expect(await parseWorkbook(new Uint8Array(), 'a.csv')).toEqual([{ name: '', rows: [] }])
  await expect(parseWorkbook(aBook({ a: utils.aoa_to_sheet([['x']]) }).slice(0, 200))).rejects.toThrow()
  expect([' دفتر.XLSX ', 'a.csv', 'xls'].map(isWorkbookName)).toEqual([true, false, false])
})
