/*
 * Checks how a sheet is recognized before its rows are planned: where its headings start, what
 * each column feeds, which sheet of a workbook to take, and whether the list looks like another
 * kind. Most cases are tables of Arabic headings run through the pure functions of kinds.ts, with
 * no stored state. The later ones go full circle, feeding mapped headings and the templates into
 * the planners, so that the guesses, the labels and the planners are held to the same names.
 */
import { columnLetter } from '@/core/values/columnLetter'
import { planCustomerImport } from './customerPlan'
import { planInvoiceImport } from './invoicePlan'
import {
  autoMapping,
  belowTitle,
  IMPORT_KINDS,
  type ImportKind,
  isImportKind,
  kindFields,
  likelierKind,
  likeliestSheet,
  mappingReady,
  withMappedHeader,
} from './kinds'
import { planProductImport } from './productPlan'
import { importTemplate } from './templates'

/**
 * Turns the mapping from column places to fields into one from heading text to fields, which reads
 * better in a table. Columns that feed nothing are left out.
 */
const headings = (kind: ImportKind, header: readonly string[]) =>
  Object.fromEntries([...autoMapping(kind, header)].map(([column, field]) => [header[column], field]))

it.each<{ kind: ImportKind; header: string[]; fed: object }>([
  { kind: 'invoices', header: ['رقم الهاتف', 'الصنف'], fed: { 'رقم الهاتف': 'ref', الصنف: 'itemName' } },
  { kind: 'openings', header: ['الاسم', 'ملاحظات', 'عليه'], fed: { الاسم: 'name', عليه: 'owes' } },
  {
    kind: 'products',
    header: ['', 'الصنف', 'الاسم العلمي'],
    fed: { الصنف: 'name', 'الاسم العلمي': 'scientificName' },
  },
  {
    kind: 'products',
    header: ['الاسم العلمي للدواء', 'اسم الدواء', 'سعر الشراء (د.ل)'],
    fed: {
      'الاسم العلمي للدواء': 'scientificName',
      'اسم الدواء': 'name',
      'سعر الشراء (د.ل)': 'costPrice',
    },
  },
])('guesses the columns of $kind', ({ kind, header, fed }) => {
  // The comparison is exact, so a wrongly claimed column fails as an extra key. In the openings
  // case the notes column has to stay out, because that kind has no note field to look up.
  expect(headings(kind, header)).toEqual(fed)
})

// Where no heading is known, belowTitle falls back on filled cells. The price list title fills 1
// of 3 columns, and 1 > 1.5 fails; the headings fill 3, so the list starts there. In the
// single-column case 1 > 0.5 holds at row 0 and nothing is cut.
it.each<{ kind: ImportKind; above: string[][]; header: string[] }>([
  { kind: 'customers', above: [], header: ['الاسم', 'عليه'] },
  {
    kind: 'customers',
    above: [
      ['كشف الزبائن', ''],
      ['حتى', '2025-12-31'],
    ],
    header: ['العميل', 'عليه'],
  },
  { kind: 'products', above: [['الاسم التجاري: محل النور', '', '']], header: ['الصنف', 'السعر', 'الكمية'] },
  // No column of it is known, and the user will say what each holds.
  { kind: 'products', above: [['قائمة الأسعار', '', '']], header: ['السلعة', 'ثمنها', 'عددها'] },
  { kind: 'products', above: [], header: ['السلعة'] },
])('finds the headings $header of $kind', ({ kind, above, header }) => {
  // The row of values is as full as the headings. The search for a start takes the first row that
  // qualifies, so the headings win over the values.
  const list = [header, header.map(() => '5')]
  expect(belowTitle(kind, [...above, ...list])).toEqual(list)
})

/**
 * Customers and suppliers are read by the same column matcher, so these headings fit both and the
 * sheet's name has to decide.
 */
const PEOPLE = ['الزبون', 'الهاتف', 'الرصيد']
// Sheets named for the kind come first, then those named for no kind. A sheet of payments counts
// as named for something else, which leaves suppliers with nothing in the second case. A lone
// sheet is taken under a foreign name such as balances for customers, but not under the name of
// the opposite party.
it.each<{ kind: ImportKind; sheets: Readonly<Record<string, string[]>>; takes: string | undefined }>([
  { kind: 'suppliers', sheets: { الزبائن: PEOPLE, المورّدون: PEOPLE }, takes: 'المورّدون' },
  { kind: 'suppliers', sheets: { الزبائن: PEOPLE, 'المقبوضات والمدفوعات': PEOPLE }, takes: undefined },
  { kind: 'suppliers', sheets: { الزبائن: PEOPLE, غلاف: ['دفتر'], ورقة1: PEOPLE }, takes: 'ورقة1' },
  { kind: 'products', sheets: { غلاف: ['دفتر'], Products: ['السلعة', 'الثمن'] }, takes: 'Products' },
  { kind: 'openings', sheets: { الزبائن: PEOPLE, 'أرصدة أول المدة': PEOPLE }, takes: 'أرصدة أول المدة' },
  { kind: 'openings', sheets: { الأصناف: ['الصنف'], المورّدون: PEOPLE }, takes: 'المورّدون' },
  { kind: 'customers', sheets: { 'أرصدة 2025': PEOPLE }, takes: 'أرصدة 2025' },
  { kind: 'products', sheets: { 'أسعار الزبائن': ['الصنف'] }, takes: 'أسعار الزبائن' },
  { kind: 'suppliers', sheets: { الزبائن: PEOPLE }, takes: undefined },
])('takes the sheet $takes for $kind', ({ kind, sheets, takes }) => {
  // With one row in each sheet the fallback by length is a tie. The sort is stable, so a sheet
  // named for the kind stays ahead of a nameless cover even when its headings are unknown.
  const workbook = Object.entries(sheets).map(([name, header]) => ({ name, rows: [header] }))
  expect(likeliestSheet(kind, workbook)?.name).toBe(takes)
})

// Another kind has to know strictly more columns to be suggested. If the chosen kind can read the
// list at all, just a few rivals are tried: openings are compared with products alone, so the note
// column, which customers would also know, raises no doubt. A name column headed with the opposite
// party counts as not readable.
it.each<{ kind: ImportKind; header: string[]; name?: string; likelier: ImportKind | undefined }>([
  { kind: 'products', header: ['اسم الزبون', 'رقم الهاتف', 'عليه'], likelier: 'customers' },
  { kind: 'products', header: ['الاسم', 'الهاتف', 'الرصيد'], likelier: 'customers' },
  { kind: 'products', header: ['اسم المورد', 'الهاتف', 'له'], likelier: 'suppliers' },
  { kind: 'products', header: ['رقم الفاتورة', 'الزبون', 'المدفوع'], likelier: 'invoices' },
  { kind: 'products', header: ['المسمى', 'الاسم العلمي', 'الثمن'], likelier: undefined },
  // It could pass for sales as well, which have all of these and a number.
  { kind: 'products', header: ['رقم الصنف', 'اسم الصنف', 'السعر', 'التكلفة'], likelier: undefined },
  { kind: 'customers', header: ['الاسم', 'سعر البيع', 'الكمية'], likelier: 'products' },
  { kind: 'customers', header: ['المورد', 'الهاتف'], likelier: 'suppliers' },
  { kind: 'customers', header: ['الاسم', 'الهاتف'], name: 'الموردون', likelier: 'suppliers' },
  { kind: 'openings', header: ['الاسم', 'الهاتف', 'ملاحظة', 'عليه'], likelier: undefined },
])('takes $header for $likelier where $kind are read', ({ kind, header, name = '', likelier }) => {
  // The title row on top makes the case pass through the cutting of titles before any column is
  // counted.
  const rows = [['كشف حتى اليوم'], header, header.map(() => '5')]
  expect(likelierKind(kind, [{ name, rows }])).toBe(likelier)
})

it('doubts no file that was chosen for what it holds', () => {
  for (const { value } of IMPORT_KINDS) {
    const { name = '', rows = [] } = importTemplate(value) ?? {}
    // The kind stands in both arrays so that a failure tells which template was doubted. Cells
    // become text first, since templates hold numbers and sheets are read as strings.
    expect([value, likelierKind(value, [{ name, rows: rows.map((cells) => cells.map(String)) }])]).toEqual([
      value,
      undefined,
    ])
  }
})

it('goes on once the columns that a plan rests on are known', () => {
  const fed = (field: string) => new Map([[0, field]])
  // For invoices either the item or the customer name is enough.
  expect(mappingReady('invoices', fed('itemName'))).toBe(true)
  // The other kinds need a name; a phone alone identifies no row.
  expect(mappingReady('customers', fed('phone'))).toBe(false)
})

/** Whatever the user says of his columns, the plan must read them so. */
it.each(IMPORT_KINDS)('plans $value by the columns that the user has matched', ({ value: kind }) => {
  // One column for each field of the kind, in the order of its labels, so the mapping covers them
  // all.
  const fields = Object.keys(kindFields(kind))
  const mapping = new Map(fields.map((field, column) => [column, field]))
  // The headings are all the same meaningless word, so the planner can learn the columns from the
  // replaced header alone. The last argument says that the first row is a header and must be
  // dropped rather than planned as data.
  const sheet = withMappedHeader(
    [fields.map(() => 'عمود'), fields.map(() => '1')],
    mapping,
    kindFields(kind),
    true,
  )

  // Customers, suppliers and openings share one planner.
  const plan =
    kind === 'products'
      ? planProductImport(sheet, [])
      : kind === 'invoices'
        ? planInvoiceImport(sheet, { customers: [], products: [], invoices: [] })
        : planCustomerImport(sheet, [])
  // Compared as sets, because the plan may list its columns in another order.
  expect(new Set(plan.columns)).toEqual(new Set(fields))
})

it.each([
  { options: { wholesalePrice: true }, columns: 10, wholesale: [40.5, 5.9] },
  { options: { wholesalePrice: true, scientificName: true }, columns: 11, wholesale: [5.4, 16.2] },
])('adds a column of wholesale prices to the products: $wholesale', ({ options, columns, wholesale }) => {
  const [header = [], ...samples] = importTemplate('products', options)?.rows ?? []
  // If the heading were missing this would be -1, and the check of its left neighbour below would
  // fail on undefined.
  const at = header.indexOf('سعر الجملة')
  expect([header.length, header[at - 1]]).toEqual([columns, 'سعر البيع'])
  expect(samples.map((cells) => cells[at])).toEqual(wholesale)
})

it.each(IMPORT_KINDS)('reads its own template of $value without a problem', ({ value: kind }) => {
  const rows = (importTemplate(kind)?.rows ?? []).map((cells) => cells.map(String))
  if (kind === 'invoices') {
    // The lists of existing records are empty, so no row can match something already in the books.
    expect(planInvoiceImport(rows, { customers: [], products: [], invoices: [] })).toMatchObject({ added: 1 })
  } else {
    const plan = kind === 'products' ? planProductImport(rows, []) : planCustomerImport(rows, [])
    expect(plan).toMatchObject({ added: 2, problems: 0 })
  }
})

it('knows no other kind', () => {
  // kindFields answers an unknown kind with the fields of suppliers, so refusing one is left to
  // these two.
  expect([isImportKind('orders'), importTemplate('orders')]).toEqual([false, undefined])
})

// Places count from 0. There are 26 one-letter and 26 × 26 = 676 two-letter names, 702 together,
// so 701 is the last with two letters and 702 the first with three.
it.each([
  [0, 'A'],
  [25, 'Z'],
  [26, 'AA'],
  [701, 'ZZ'],
  [702, 'AAA'],
])('calls column %i %s', (index, letters) => {
  expect(columnLetter(index)).toBe(letters)
})
