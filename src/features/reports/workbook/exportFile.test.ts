import { read, utils } from '@e965/xlsx'

import { capabilitiesOf } from '@/core/team/capabilities'
import { aReportContext, SHOP, TODAY } from '@/features/reports/testing/shop'
import { canExport, exportFile, exportSheetsFor } from './exportFile'

// Plain Node loads no part of the app later.
jest.mock('@/platform/workbook', () => ({
  ...jest.requireActual('@/platform/workbook'),
  sheetsToXlsx: async (sheets: unknown) =>
    jest.requireActual('@/platform/workbookWriter').writeWorkbook(sheets),
}))

const context = { ...aReportContext(), ledger: { ...SHOP, isComplete: true } }

async function sheetsOf(given: Parameters<typeof exportFile>[0], asked = context) {
  const file = await exportFile(given, asked)
  if ('error' in file) throw new Error(file.error)
  const book = read(file.bytes)
  const rows = (name: string): unknown[][] =>
    utils.sheet_to_json(book.Sheets[name] ?? {}, { header: 1, defval: null })
  return { built: file.built, names: book.SheetNames, rows }
}

it('writes the lists that are asked for, amounts as numbers, and dated rows of the window alone', async () => {
  const { built, names, rows } = await sheetsOf({ sheets: ['customers', 'invoices'], from: '2024-05-01' })
  expect(names).toEqual(['الزبائن', 'الفواتير'])
  expect(built.fileName).toBe(`الزبائن والفواتير - 2024-05-01 ${TODAY}.xlsx`)
  expect(rows('الزبائن')[0]?.slice(0, 2)).toEqual(['الزبون', 'الهاتف'])
  expect(rows('الزبائن').find(([name]) => name === 'سالم')).toContain(15)
  const days = rows('الفواتير')
    .slice(1)
    .map(([day]) => day)
  expect(days.length).toBe(built.counts[1]?.rows)
  expect(days.every((day) => String(day) >= '2024-05-01')).toBe(true)
})

it('tells nobody what goods cost who may not see it, and leaves out the lists that are closed to him', async () => {
  const can = capabilitiesOf('cashier')
  const { names, rows } = await sheetsOf({ sheets: ['products', 'suppliers'] }, { ...context, can })
  expect(names).toEqual(['الأصناف'])
  expect(rows('الأصناف')[0]).not.toContain('التكلفة')
  expect(rows('الأصناف')[0]).not.toContain('قيمة المخزون')
  expect(exportSheetsFor(can).map(({ id }) => id)).not.toContain('expenses')
  expect(canExport(capabilitiesOf('engineer'))).toBe(false)
})

it('refuses while the books are still loading: half a list would pass for the whole', async () => {
  const ledger = { ...SHOP, isComplete: false }
  expect(await exportFile({ sheets: ['products'] }, { ...context, ledger })).toHaveProperty('error')
})
