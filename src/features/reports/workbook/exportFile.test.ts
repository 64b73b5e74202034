/*
 * Checks the export by reading back the workbook it really writes, not the sheets on their way
 * there. A shared helper runs the export on the sample shop, opens the bytes and hands each sheet
 * back as plain rows, and the tests compare these with what the books hold. Tests that need other
 * books or another role spread their changes over the shared context, which itself stays
 * untouched. The last test calls the export directly, because it expects the refusal that the
 * helper would throw.
 */
import { read, utils } from '@e965/xlsx'

import { aCustomer, anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { capabilitiesOf } from '@/core/team/capabilities'
import { aReportContext, SHOP, TODAY } from '@/features/reports/testing/shop'
import { canExport, exportFile, exportSheetsFor } from './exportFile'

// Plain Node loads no part of the app later.
jest.mock('@/platform/workbook', () => ({
  ...jest.requireActual('@/platform/workbook'),
  // Calls the real writer directly, so the bytes are a true workbook. Everything else in the
  // module stays as it is.
  sheetsToXlsx: async (sheets: unknown) =>
    jest.requireActual('@/platform/workbookWriter').writeWorkbook(sheets),
}))

/**
 * The ledger must be marked complete, or every export would end in the refusal that the last test
 * looks for.
 */
const context = { ...aReportContext(), ledger: { ...SHOP, isComplete: true } }

async function sheetsOf(given: Parameters<typeof exportFile>[0], asked = context) {
  const file = await exportFile(given, asked)
  // Throws the refusal as an error, so a test fails with its reason and not with missing bytes.
  if ('error' in file) throw new Error(file.error)
  const book = read(file.bytes)
  // `header: 1` gives each row as an array with the headings in row 0, and `defval: null` keeps
  // empty cells, so a column has the same index in every row. A name that is not in the book gives
  // no rows.
  const rows = (name: string): unknown[][] =>
    utils.sheet_to_json(book.Sheets[name] ?? {}, { header: 1, defval: null })
  return { built: file.built, names: book.SheetNames, rows }
}

it('writes the lists that are asked for, amounts as numbers, and dated rows of the window alone', async () => {
  const { built, names, rows } = await sheetsOf({ sheets: ['customers', 'invoices'], from: '2024-05-01' })
  expect(names).toEqual(['الزبائن', 'الفواتير'])
  expect(built.fileName).toBe(`الزبائن والفواتير - 2024-05-01 ${TODAY}.xlsx`)
  expect(rows('الزبائن')[0]?.slice(0, 2)).toEqual(['الزبون', 'الهاتف'])
  // toContain compares strictly, so an amount written as the text "15" would fail.
  expect(rows('الزبائن').find(([name]) => name === 'سالم')).toContain(15)
  const days = rows('الفواتير')
    .slice(1)
    .map(([day]) => day)
  expect(days.length).toBe(built.counts[1]?.rows)
  // ISO days sort as text in the order of the calendar, so comparing strings is enough.
  expect(days.every((day) => String(day) >= '2024-05-01')).toBe(true)
})

it('lists what is dated by day and then as it was entered, and everything else by name', async () => {
  // The number is the id and the hour goes into createdAt alone, so sales of one day differ only
  // in when they were entered.
  const sold = (id: string, date: string, hour: string) =>
    anInvoice({ id, number: id, date, createdAt: `${date}T${hour}:00:00.000Z` })
  const ledger = {
    ...context.ledger,
    customers: ['هدى', 'أحمد', 'سالم'].map((name) => aCustomer({ id: name, name })),
    invoices: [
      sold('10', '2024-05-03', '12'),
      sold('9', '2024-05-03', '08'),
      sold('R-1', '2024-05-01', '15'),
    ],
    payments: ['10', 'R-1'].map((invoiceId) => aPayment({ id: invoiceId, invoiceId, date: '2024-05-03' })),
  }
  const sheets = ['customers', 'invoices', 'payments']
  const { rows } = await sheetsOf({ sheets }, { ...context, ledger })
  const columnOf = (sheet: string, at: number) =>
    rows(sheet)
      .slice(1)
      .map((row) => row[at])
  expect(columnOf('الزبائن', 0)).toEqual(['أحمد', 'سالم', 'هدى'])
  // R-1 has the earlier day. 9 and 10 share a day and follow their hours, 08 before 12; ordered by
  // number as text, 10 would come before 9.
  expect(columnOf('الفواتير', 1)).toEqual(['R-1', '9', '10'])
  // What was paid with a purchase comes from another list.
  expect(columnOf('المقبوضات والمدفوعات', 0)).toEqual(['2024-04-02', '2024-05-03', '2024-05-03'])
})

it('calls a sale on account while any of it is owed, as what a quote became is', async () => {
  // Both are marked as cash and only one has a payment, so the difference in the result can come
  // only from what is still owed.
  const invoices = ['paid', 'owed'].map((id) => anInvoice({ id, number: id, paymentType: 'cash' }))
  const payments = [aPayment({ invoiceId: 'paid' })]
  const ledger = { ...context.ledger, invoices, payments }
  const { rows } = await sheetsOf({ sheets: ['invoices'] }, { ...context, ledger })
  const [columns = [], ...sales] = rows('الفواتير')
  // The terms are found by their heading, while the number is taken from the second column.
  const terms = sales.map((row) => [row[1], row[columns.indexOf('طريقة البيع')]])
  expect(Object.fromEntries(terms)).toEqual({ paid: 'نقدًا', owed: 'آجل' })
})

it('tells nobody what goods cost who may not see it, and leaves out the lists that are closed to him', async () => {
  const can = capabilitiesOf('cashier')
  // Two lists are asked for and one is closed to a cashier: the file is still made, with the open
  // one alone.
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
