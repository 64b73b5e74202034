/*
 * Checks how a column is named or guessed from its headings, and how planImport turns a sent sheet
 * or typed lines into a plan. The tests of plans share SHEET and one small context, so each
 * outcome follows from a single stored product, supplier, customer and category. Plans are kept by
 * the row arrays themselves, so a test that needs other books has to copy the context instead of
 * altering it.
 */
import { aCustomer, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { type ImportContext, linksOf, planImport, previewOf, type SentSheetSource } from './importPlans'
import { columnIndex, letterIndex, namesHeading, sheetMapping } from './sheetColumns'

// Letters count in base 26 with A as 1, less one at the end: AZ is 26 + 26 - 1 = 51, ZZ is 26 * 26
// + 26 - 1 = 701. Four letters are no column.
it.each([
  ['A', 0],
  [' az ', 51],
  ['ZZ', 701],
  ['AAA', 702],
  ['AAAA', -1],
  ['A1', -1],
  ['', -1],
])('reads "%s" as the letter of column %d', (text, index) => expect(letterIndex(text)).toBe(index))

// Of five columns the last is E, so F finds nothing. "SKU" reads as letters far beyond that and is
// not looked up as a heading, although there is one.
it.each([
  ['B', 1],
  ['B=السعر', 1],
  ['F', -1],
  ['السّعر', 2],
  ['الكمية', -1],
  ['SKU', -1],
])('finds the column "%s"', (spec, index) => {
  expect(columnIndex(spec, ['الاسم', 'SKU', 'السعر'], 5)).toBe(index)
})

it('guesses a mapping from the headings, of the kind that is asked for', () => {
  const header = ['الصنف', 'النوع', 'السعر', 'الشركة', 'الرصيد']
  expect(sheetMapping(header, 'products')).toMatchObject({
    name: 'A',
    category: 'B',
    sale_price: 'C',
    supplier: 'D',
    qty: 'E',
    phone: undefined,
    opening: undefined,
  })
  // The same heading for a balance is a quantity among goods and an opening debt among customers.
  expect(sheetMapping(['الاسم', 'النوع', 'الرصيد'], 'customers')).toMatchObject({
    name: 'A',
    opening: 'C',
    category: undefined,
    qty: undefined,
  })
  expect([namesHeading(header, 'products'), namesHeading(['أرز', '5'], 'products')]).toEqual([0, -1])
})

/**
 * The key `constructor` is no field, but every object inherits it. It must not reach the columns
 * of the plan.
 */
const SHEET: SentSheetSource = {
  kind: 'sheet',
  fileId: 'file',
  fileName: 'قائمة.xlsx',
  sheet: 1,
  headerRow: 3,
  columns: { name: 0, costPrice: 1, supplier: 2, constructor: 3 },
}

const context: ImportContext = {
  ledger: {
    catalog: [aProduct({ id: 'rice', name: 'أرز' })],
    suppliers: [aSupplier({ name: 'شركة الواحة' })],
    customers: [aCustomer({ name: 'سالم' })],
    categories: [{ id: 'grain', kind: 'product', name: 'حبوب جافة' }],
  },
  files: [
    {
      id: 'file',
      sheets: [
        {
          rows: [
            ['قائمة الأسعار'],
            [],
            ['اسم', 'السعر', 'من'],
            ['أرز', '2,5', ' شركة  الواحة '],
            ['زيت', '35,500', undefined],
            ['زيت', 6, 'مصنع'],
          ],
        },
      ],
    },
  ],
}

// Amounts are in thousandths: "2,5" is 2.5 and gives 2_500, "35,500" is 35.5 and gives 35_500.
it('reads a sheet by the mapping that it was given, and counts lines as the sheet does', () => {
  const plan = planImport({ target: 'products', source: SHEET }, context)
  expect(plan).toMatchObject({
    recognised: true,
    columns: ['name', 'costPrice', 'supplier'],
    added: 1,
    updated: 2,
    rows: [
      { line: 4, name: 'أرز', existingId: 'rice', costPrice: 2_500, supplier: 'شركة الواحة' },
      { line: 5, name: 'زيت', costPrice: 35_500 },
      { line: 6, issues: [{ text: 'مكرر في الملف، يُدمج مع السطر 5' }] },
    ],
  })
  if ('missing' in plan) throw new Error('missing')
  expect(previewOf(plan, 1)).toEqual([{ line: 4, outcome: 'update', name: 'أرز', cost: 2_500 }])
  expect(linksOf(plan.rows, context).suppliers).toEqual([
    { name: 'شركة الواحة', id: 'supplier-1' },
    { name: 'مصنع' },
  ])
  const headless = { ...SHEET, headerRow: null }
  expect(planImport({ target: 'customers', source: headless }, context)).toMatchObject({
    rows: [
      { line: 1, name: 'قائمة الأسعار' },
      { line: 2 },
      { line: 3 },
      { line: 4 },
      { line: 5 },
      { line: 6 },
    ],
  })
})

it('keeps the plan while sheet and books stay as they are', () => {
  const request = { target: 'products', source: SHEET } as const
  const plan = planImport(request, context)
  expect(planImport({ target: 'products', source: { ...SHEET } }, { ...context })).toBe(plan)
  // A copy with the same goods is enough for a new plan, since the lists are compared by identity.
  const ledger = { ...context.ledger, catalog: [...(context.ledger.catalog ?? [])] }
  expect(planImport(request, { ...context, ledger })).not.toBe(plan)
  expect(planImport(request, { ...context, files: [] })).toEqual({ missing: true })
})

it('plans typed lines, and leaves alone what a line does not state', () => {
  const lines = [
    { name: 'أرز', price: 3_250, category: 'حبوب جافه' },
    { name: 'زيت', qty: 4, category: 'حبوب جافة' },
    { name: '' },
  ]
  const plan = planImport({ target: 'products', source: { kind: 'lines', lines } }, context)
  if ('missing' in plan) throw new Error('missing')
  expect(plan.columns).toEqual(['name', 'salePrice', 'stock', 'category'])
  expect(plan.rows).toEqual([
    { line: 1, name: 'أرز', salePrice: 3_250, category: 'حبوب جافه', outcome: 'update', existingId: 'rice' },
    { line: 2, name: 'زيت', stock: 4, category: 'حبوب جافة', outcome: 'add' },
    { line: 3, name: '', outcome: 'skip', reason: 'بدون اسم' },
  ])
  // Both spellings fold into one category, which goes by the first.
  expect(linksOf(plan.rows, context).categories).toEqual([{ name: 'حبوب جافه', id: 'grain' }])
})
