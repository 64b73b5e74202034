import { autoMapping } from '@/core/imports/kinds'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { parseWorkbook } from './file/parseWorkbook'
import { FIRST_CHOICES, planFile } from './plannedFile'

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
  const rows = owed.map((cell, at) => [`زبون ${at}`, '"38,40"', cell])
  const lines = [['الاسم', 'ملاحظة', 'عليه'], ...rows].map((row) => row.join(parted))
  const [sheet = { name: '', rows: [] }] = await parseWorkbook(lines.join('\n'))
  const mapping = autoMapping('customers', sheet.rows[0] ?? [])
  const { plan } = await planFile('customers', sheet, mapping, FIRST_CHOICES)
  expect(plan).toMatchObject({ rows: read.map((amount) => ({ note: '38,40', opening: amount * 1000 })) })
})
