/*
 * Sends small lists down the same path as a chosen file: parseWorkbook reads them, autoMapping
 * matches the first row to fields, and planFile plans the rows with FIRST_CHOICES. The cases turn
 * on cells that can be read in two ways, commas as decimals or thousands and days with the month
 * or the day first, where the other cells settle which is meant. Each test opens a test business
 * before planning, because planFile takes its books from the store and first calls
 * refuseUntilLoaded.
 */
import { type CellObject, utils, write } from '@e965/xlsx'

import { autoMapping, type ImportKind } from '@/core/imports/kinds'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { parseWorkbook } from './file/parseWorkbook'
import { FIRST_CHOICES, linesOf, planFile } from './plannedFile'

const planned = (kind: ImportKind, lines: readonly string[]) => plannedOf(kind, lines.join('\n'))

/**
 * Plans the first sheet alone, and a file that gives no sheet is planned as an empty one. Text and
 * workbook bytes go in under the same name, so the name can't tell parseWorkbook which it has.
 */
async function plannedOf(kind: ImportKind, file: string | Uint8Array) {
  const [sheet = { name: '', rows: [] }] = await parseWorkbook(file, 'قائمة.xls')
  return planFile(kind, sheet, autoMapping(kind, sheet.rows[0] ?? []), FIRST_CHOICES)
}

// One telling cell decides for its column: '1250,500' has four digits before the comma, so it
// can't be grouped thousands, and '85,250' below it becomes 85.25. Beside '12.5' the point is the
// decimal mark, so '85,500' is 85,500.
it.each([
  { what: 'whole amounts', parted: '\t', owed: ['1,250', '12'], read: [1_250, 12] },
  { what: 'words beside them', parted: '\t', owed: ['1250,500 عليه', '85,250 عليه'], read: [1_250.5, 85.25] },
  { what: 'quotes around them', parted: ',', owed: ['"1250,500"', '"500,000"'], read: [1_250.5, 500] },
  { what: 'points in thousands', parted: '\t', owed: ['ل.د 85,500', '1.250,500-'], read: [85.5, -1_250.5] },
  { what: 'decimals of nothing', parted: '\t', owed: ['85,500', '0,000'], read: [85.5, 0] },
  { what: 'semicolons alone', parted: ';', owed: ['٢٥٠,٠٠٠ د.ل', '85,500'], read: [250, 85.5] },
  { what: 'points before decimals', parted: ';', owed: ['85,500', '12.5'], read: [85_500, 12.5] },
  {
    what: 'commas in thousands',
    parted: ';',
    owed: ['85,500', '1,250.5', '2,5'],
    read: [85_500, 1_250.5, 2.5],
  },
])('tells what commas mean in a list of debts with $what', async ({ parted, owed, read }) => {
  await openTestBusiness({ customers: [] })
  // The quoted note must come out as '38,40' however the amounts are read. Where commas part the
  // cells, its quotes also keep it in one piece.
  const rows = owed.map((cell, at) => [`زبون ${at}`, '"38,40"', cell])
  const lines = [['الاسم', 'ملاحظة', 'عليه'], ...rows].map((row) => row.join(parted))
  const { plan } = await planned('customers', lines)
  expect(plan).toMatchObject({ rows: read.map((amount) => ({ note: '38,40', opening: amount * 1000 })) })
})

/**
 * A true number whose format shows a comma. Its value has none, so it must stay 35,500 even in a
 * column where the text '35,500' means 35.5.
 */
const GROUPED_35500: CellObject = { t: 'n', v: 35_500, z: '#,##0' }

const COLUMNS: readonly (readonly (string | CellObject)[])[] = [
  ['الاسم', 'سعر البيع', 'سعر الشراء', 'سعر الجملة', 'الكمية'],
  ['جبن', '35,500', '35,500', '35,500', '35,500'],
  ['زيت', '1,5', '12', '1,250,500', GROUPED_35500],
  ['ملح', GROUPED_35500, '12.5', '1,5', '0,75'],
]

// Prices are kept in thousandths and stock is not. '1,5' makes the sale price '35,500' 35.5, kept
// as 35_500, while '12.5' in the cost column makes the same text 35_500_000. Two commas in
// '1,250,500' can only group, yet '1,5' in that column is still 1.5.
it('tells what commas mean in each column of a workbook, whose numbers have none', async () => {
  await openTestBusiness({ catalog: [] })
  const book = utils.book_new(utils.aoa_to_sheet(COLUMNS.map((row) => [...row])))
  const { plan } = await plannedOf('products', new Uint8Array(write(book, { type: 'array' })))
  expect(plan).toMatchObject({
    rows: [
      { salePrice: 35_500, costPrice: 35_500_000, wholesalePrice: 35_500_000, stock: 35.5 },
      { salePrice: 1_500, costPrice: 12_000, wholesalePrice: 1_250_500_000, stock: 35_500 },
      { salePrice: 35_500_000, costPrice: 12_500, wholesalePrice: 1_500, stock: 0.75 },
    ],
  })
})

// '6,250' and '14,125' fit both readings, so the quantities can't settle it alone. '12,5' among
// the prices can only be a decimal, and the quantities follow it.
it('reads a column whose commas may mean either as the others of its workbook', async () => {
  await openTestBusiness({ catalog: [] })
  const cells = [
    ['الاسم', 'سعر البيع', 'الكمية'],
    ['طماطم', '12,5', '6,250'],
    ['خيار', '8', '14,125'],
  ]
  const book = utils.book_new(utils.aoa_to_sheet(cells))
  const { plan } = await plannedOf('products', new Uint8Array(write(book, { type: 'array' })))
  expect(plan).toMatchObject({ rows: [{ salePrice: 12_500, stock: 6.25 }, { stock: 14.125 }] })
})

// A number above 12 can't be a month, so '12/31/2026' turns '3/7/2027' into 7 March. With no such
// sign, or with signs both ways, the day comes first, and '12/31/2026' is then left without a
// date.
it.each([
  { shown: 'the month first', cells: ['3/7/2027', '', '12/31/2026'], days: ['2027-03-07', '', '2026-12-31'] },
  { shown: 'the day first', cells: ['3/7/2027', '31/12/2026'], days: ['2027-07-03', '2026-12-31'] },
  { shown: 'nothing', cells: ['3/7/2027', '2026-12-31'], days: ['2027-07-03', '2026-12-31'] },
  { shown: 'both', cells: ['3/7/2027', '31/12/2026', '12/31/2026'], days: ['2027-07-03', '2026-12-31', ''] },
])('reads a column of days that shows $shown', async ({ cells, days }) => {
  await openTestBusiness({ catalog: [], customers: [], invoices: [] })
  const goods = await planned('products', [
    'الاسم,الصلاحية',
    ...cells.map((cell, at) => `دواء ${at},${cell}`),
  ])
  const sales = await planned('invoices', [
    'رقم الفاتورة,التاريخ',
    ...cells.map((cell, at) => `${at + 1},${cell}`),
  ])
  const read = [goods, sales].map((file) =>
    linesOf(file).map((line) => ('date' in line ? line.date : 'expiresAt' in line && line.expiresAt) || ''),
  )
  expect(read).toEqual([days, days])
})

it('marks each day that one slip among the others may have turned round', async () => {
  await openTestBusiness({ catalog: [] })
  const days = ['1/6/2027', '7/7/2027', '2027-06-01', '1/15/2027']
  const goods = await planned('products', ['الاسم,الصلاحية', ...days.map((day, at) => `دواء ${at},${day}`)])
  // A line without notes must have no `issues` key at all, since an undefined one would not equal
  // false.
  const told = linesOf(goods).map((line) => 'issues' in line && line.issues)
  // '1/15/2027' puts the month first, so '1/6/2027' is read as 6 January and could also have been
  // 1 June. The others can't be turned: 7/7 is the same both ways, an ISO day has a fixed order,
  // and there is no month 15.
  const turned = { level: 'note', text: 'قُرئ التاريخ شهرًا ثم يومًا: 6 يناير 2027' }
  expect(told).toEqual([[turned], false, false, false])
})
