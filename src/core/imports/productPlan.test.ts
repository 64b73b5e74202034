import { aProduct } from '@/core/stock/testing/fixtures'
import { mapColumns, planProductImport } from './productPlan'
import { parseSheetDay } from './sheetDay'

const CEMENT = aProduct({ id: 'cement', name: 'إسمنت', barcode: '٦٢٨' })
const SAND = aProduct({ id: 'sand', name: 'رمل', barcode: undefined })

const plan = (header: string, rows: readonly string[], options?: { readonly onExisting: 'skip' }) =>
  planProductImport(
    [header, ...rows].map((row) => row.split('|')),
    [CEMENT, SAND],
    3,
    options,
  )

it.each([
  ['2025-3-7', '2025-03-07'],
  ['2025-03-07 10:45', '2025-03-07'],
  ['٧/٣/٢٠٢٥', '2025-03-07'],
  ['7.3.2025', '2025-03-07'],
  ['3/7/25', undefined],
  ['2025-13-01', undefined],
  ['قريبًا', undefined],
])('reads the day "%s" as %s', (cell, day) => {
  expect(parseSheetDay(cell)).toBe(day)
})

it('tells a column by its heading, and no column by a heading that is another field’s', () => {
  expect(mapColumns(['الاسم العلمي', 'الاسم', 'سعر البيع (د.ل)'])).toMatchObject({
    ...{ scientificName: 0, name: 1, salePrice: 2, costPrice: -1 },
  })
  expect(mapColumns(['الاسم العلمي']).name).toBe(-1)
})

it('reads what it can, and says what it could not', () => {
  const header = 'الاسم|سعر البيع|سعر الشراء|سعر الجملة|الكمية|حد التنبيه|تاريخ الانتهاء|التصنيف'
  const [row] = plan(header, ['حليب|12,5|13|(10)|كثير|0|غدًا|مواد  غذائية']).rows
  expect(row).toEqual({
    ...{
      line: 2,
      name: 'حليب',
      salePrice: 12_500,
      costPrice: 13_000,
      category: 'مواد غذائية',
      outcome: 'add',
    },
    issues: [
      { level: 'problem', text: 'سعر الجملة سالب' },
      { level: 'problem', text: 'الكمية غير مفهوم («كثير»)، تُرك كما هو' },
      { level: 'problem', text: 'تاريخ الانتهاء غير مفهوم («غدًا»)، تُرك كما هو' },
      { level: 'note', text: 'سعر البيع أقل من سعر الشراء' },
    ],
  })
})

it('knows a product by its barcode, then by its name, in the books and in the file', () => {
  const rows = ['رمل أبيض|628', 'رمل|999', 'حصى|111', 'حصي|', 'جبس|111', '|5']
  expect(
    plan('الصنف|الباركود', rows).rows.map(({ outcome, existingId, issues }) => [
      ...[outcome, existingId, issues?.[0]?.text],
    ]),
  ).toEqual([
    ['update', 'cement', undefined],
    ['update', 'sand', undefined],
    ['add', undefined, undefined],
    ['update', undefined, 'مكرر في الملف، يُدمج مع السطر 4'],
    ['add', undefined, 'الباركود نفسه مستعمل لصنف آخر في السطر 4'],
    ['skip', undefined, undefined],
  ])
  expect(plan('الصنف', ['رمل'], { onExisting: 'skip' }).rows).toMatchObject([{ outcome: 'skip' }])
})
