/*
 * Feeds small written-out tables to the planner of product imports and checks what it would do
 * with them, before anything is written. The headings choose the columns, then a row is matched
 * against the given books and the rows above it, and its figures are kept, or dropped with an
 * issue that says why. The tests call the column mapping, the day parser and the whole planner
 * separately, so a failure shows which step moved. Amounts are expected in thousandths: a typed 12
 * is 12_000. The fixtures are shared between tests, so another name, barcode, stock or cost in one
 * of them shifts several expectations.
 */
import type { Product } from '@/core/catalogue/product'
import { aProduct } from '@/core/stock/testing/fixtures'
import type { ProductImportRow } from './plannedRows'
import { mapColumns, planProductImport } from './productPlan'
import { parseSheetDay } from './sheetDay'

/**
 * Its barcode is in Arabic digits while the sheets below type 628, so a match also proves that
 * digits are folded before barcodes are compared.
 */
const CEMENT = aProduct({ id: 'cement', name: 'إسمنت', barcode: '٦٢٨' })
/**
 * Having no barcode, it can be met by its name alone, and a row that brings one is a plain update.
 */
const SAND = aProduct({ id: 'sand', name: 'رمل', barcode: undefined })

/**
 * Cells are split at "|", so none may contain one, and a row may end before its last column.
 * Cement and sand are always in the books here: a row named "رمل" is an update, where an unknown
 * name is an addition.
 */
const plan = (header: string, rows: readonly string[], options?: { readonly onExisting: 'skip' }) =>
  planProductImport(
    [header, ...rows].map((row) => row.split('|')),
    [CEMENT, SAND],
    3,
    options,
  )

// With slashes or dots the day comes first, so ٧/٣/٢٠٢٥ is 7 March, and a time or an invisible
// direction mark does not matter. A year of two digits gives no day here, although the expiry
// column further down accepts one. A range holds two days and yields neither.
it.each([
  ['2025-3-7', '2025-03-07'],
  ['2025-03-07 10:45', '2025-03-07'],
  ['٧/٣/٢٠٢٥', '2025-03-07'],
  ['7.3.2025', '2025-03-07'],
  ['2025/03/07', '2025-03-07'],
  ['07/03/2025 10:45', '2025-03-07'],
  ['7\u200F/3\u200F/2025', '2025-03-07'],
  ['3/7/25', undefined],
  ['1/3/2025 - 31/3/2025', undefined],
  ['2025/3/1 - 2025/3/31', undefined],
  ['2025-13-01', undefined],
  ['قريبًا', undefined],
])('reads the day "%s" as %s', (cell, day) => {
  expect(parseSheetDay(cell)).toBe(day)
})

// An index of -1 means that no column was found. The heading for the scientific name contains the
// word for name, so a loose search for that word would take it for the name of the goods.
it('tells a column by its heading, and no column by a heading that is another field’s', () => {
  expect(mapColumns(['الاسم العلمي', 'الاسم', 'سعر البيع (د.ل)'])).toMatchObject({
    ...{ scientificName: 0, name: 1, salePrice: 2, costPrice: -1 },
  })
  expect(mapColumns(['الاسم العلمي']).name).toBe(-1)
  // Without sample rows, "رقم الصنف" is not trusted to hold barcodes. The two kinds of sale price
  // must also stay apart, although both headings contain the same words.
  expect(mapColumns(['رقم الصنف', 'الصنف', 'سعر شراء', 'سعر البيع بالجملة', 'سعر بيع'])).toMatchObject({
    ...{ barcode: -1, name: 1, costPrice: 2, wholesalePrice: 3, salePrice: 4 },
  })
  // "Code" serves as the barcode when nothing better is there. In the next header "Barcode" wins
  // over "Item Code" and "SKU", which stand before it, and "Unit Cost" is a cost, not a unit.
  expect(mapColumns(['Name', 'Description', 'Code'])).toMatchObject({ name: 0, barcode: 2 })
  expect(mapColumns(['Item Code', 'SKU', 'Barcode', 'Item Name', 'Unit Cost'])).toMatchObject({
    ...{ barcode: 2, name: 3, costPrice: 4, unit: -1 },
  })
})

// These headings say how much one pack holds. Read as stock, a pack of 24 would overwrite the
// quantity on the shelf with 24.
it.each(['الكمية في الكرتونة', 'Qty per carton', 'الكمية في العلبة', 'العدد بالعلبة', 'Quantity (ctn)'])(
  'takes "%s" for no stock',
  (heading) => {
    expect(mapColumns(['الصنف', heading]).stock).toBe(-1)
    // Refusing the first heading must not end the search: the real stock column behind it is still
    // found.
    expect(mapColumns(['الصنف', heading, 'الكمية في المخزن']).stock).toBe(2)
  },
)

// A carton's barcode, price and cost all stand in this header, and just the piece price is taken.
// The cost stays at -1 although no other cost column exists, since a missing cost does less harm
// than one many times too high.
it('takes the price of a piece, and not that of its carton', () => {
  const header = ['الصنف', 'باركود الكرتونة', 'سعر الكرتونة', 'سعر القطعة', 'سعر الشراء للكرتونة']
  expect(mapColumns(header)).toMatchObject({ barcode: -1, salePrice: 3, costPrice: -1 })
  // Here the words for piece and carton are examples in brackets, and the heading still names the
  // unit.
  expect(mapColumns(['الصنف', 'الوحدة (حبة/كرتونة)']).unit).toBe(1)
  expect(mapColumns(['الصنف', 'سعر العلبة', 'سعر الحبة']).salePrice).toBe(2)
  // The price of a box gives way to that of a piece, as in the line above, but is accepted when it
  // is the sole price in the sheet.
  expect(mapColumns(['الصنف', 'سعر العلبة']).salePrice).toBe(1)
})

// For such headings the cells decide along with the words. Part numbers and longer codes pass, and
// an empty cell among them does no harm, but a running count such as 1, 2, 1003 is refused.
it.each([
  { heading: 'رقم القطعة', numbers: ['90915-YZZE1', '04465-33471', ''], barcode: 0 },
  { heading: 'كود الصنف', numbers: ['1640021330', '90915'], barcode: 0 },
  { heading: 'Part No', numbers: ['90915-YZZE1'], barcode: 0 },
  // Another supplier's goods have them, too.
  { heading: 'رقم الصنف', numbers: ['1', '2', '1003'], barcode: -1 },
])('takes $numbers under "$heading" for barcodes: $barcode', ({ heading, numbers, barcode }) => {
  const rows = numbers.map((number) => [number, 'فلتر زيت'])
  expect(mapColumns([heading, 'اسم القطعة'], rows).barcode).toBe(barcode)
  // A column that is plainly headed as barcode wins in every case, even over one that would pass
  // by itself.
  expect(mapColumns([heading, 'اسم القطعة', 'الباركود'], rows).barcode).toBe(2)
})

// A foreign price stored as it stands would be wrong by the exchange rate, so the column is left
// unmapped and a later one in dinars is used instead.
it.each(['Price USD', 'السعر بالدولار', 'السعر ($)', 'سعر البيع يورو'])(
  'takes no dinars from "%s"',
  (heading) => {
    expect(mapColumns(['الاسم', heading])).toMatchObject({ salePrice: -1, costPrice: -1 })
    expect(mapColumns(['الاسم', heading, 'السعر د.ل']).salePrice).toBe(2)
  },
)

// A month without a day means its last day, so 2/2028 becomes 29 February in a leap year. Where
// day and month could be swapped, the other cells of the column settle it: beside 31/12/27 the
// text 3/7/27 is 3 July, beside 12/31/27 it is 7 March. 13/2027 has no such month and stays
// undefined.
it.each([
  {
    heading: 'تاريخ الصلاحية',
    cells: ['06/2027', '2027-06', '٦/٢٠٢٧', '06/27', 'Jun-27'],
    days: Array(5).fill('2027-06-30'),
  },
  {
    heading: 'انتهاء',
    cells: ['31/12/27', '3/7/27', '2/2028'],
    days: ['2027-12-31', '2027-07-03', '2028-02-29'],
  },
  {
    heading: 'الصلاحية',
    cells: ['12/31/27', '3/7/27', '13/2027'],
    days: ['2027-12-31', '2027-03-07', undefined],
  },
])('reads the expiry days $cells under "$heading"', ({ heading, cells, days }) => {
  // The index in the name makes the rows different goods, so none counts as a repeat of another.
  const rows = cells.map((cell, at) => `دواء ${at}|${cell}`)
  expect(plan(`الاسم|${heading}`, rows).rows.map(({ expiresAt }) => expiresAt)).toEqual(days)
})

// One bad cell costs just its own field, and the row is still added. "12,5" has a decimal comma,
// "(10)" is the bookkeeper's way to write minus ten, and 31 February is no day. The alert limit of
// 0 is left out without any issue.
it('reads what it can, and says what it could not', () => {
  const header = 'الاسم|سعر البيع|سعر الشراء|سعر الجملة|الكمية|حد التنبيه|تاريخ الانتهاء|التصنيف'
  const [row] = plan(header, ['حليب|12,5|13|(10)|كثير|0|31/2/2027|مواد  غذائية']).rows
  // The whole row is compared, so a dropped field that came back with a value would fail here, as
  // would issues in another order.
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
      { level: 'problem', text: 'تاريخ الانتهاء غير مفهوم («31/2/2027»)، تُرك كما هو' },
      { level: 'note', text: 'سعر البيع أقل من سعر الشراء' },
    ],
  })
})

// "25,000" is read as twenty-five thousand, 1250 times the cost of 20, whereas 25 beside 20 is an
// ordinary margin. A cost of 0 must raise no doubt, since any price is endlessly more than
// nothing.
it('doubts a price that is a hundred times the cost beside it', () => {
  const { rows } = plan('الاسم|سعر البيع|سعر الشراء', ['حليب|25,000|20', 'جبن|25|20', 'قهوة|5|0'])
  const doubt = { level: 'problem', text: 'سعر البيع أضعاف سعر الشراء: تأكد منه' }
  expect(rows.map(({ issues }) => issues)).toEqual([[doubt], undefined, undefined])
})

// The first row has the typographic minus sign and the others a hyphen, and both count as below
// zero. The second message is for new goods that are left with neither quantity nor limit: oil
// still brings a limit of 5, and sand is already in the books.
it('says which new goods their quantity below zero leaves uncounted', () => {
  const { rows } = plan('الاسم|الكمية|حد التنبيه', ['جبن|−3', 'زيت|-3|5', 'رمل|-3', 'جبس|0'])
  const [below, uncounted] = ['الكمية سالبة', 'يُضاف دون تتبّع كميته']
  const told = rows.map(({ issues = [] }) => issues.map(({ text }) => text))
  expect(told).toEqual([[below, uncounted], [below], [below], []])
})

it('leaves out a figure that is too large to be written, which would stop the whole file', () => {
  const { rows, problems } = plan('الاسم|سعر البيع|الكمية', ['حليب|6281001234567|6281001234567', 'جبن|5|2'])
  // This counts rows and not issues: the milk row has two of them and counts once.
  expect(problems).toBe(1)
  // The two fields are checked apart because a single negated match would pass as soon as one of
  // them was missing.
  expect(rows[0]).not.toMatchObject({ salePrice: expect.anything() })
  expect(rows[0]).not.toMatchObject({ stock: expect.anything() })
  expect(rows[0]?.issues?.map(({ text }) => text)).toEqual([
    'سعر البيع أكبر من أن يُكتب. الحد الأقصى 999,999,999. تُرك كما هو.',
    'الكمية أكبر من أن يُكتب. الحد الأقصى 9,999,999. تُرك كما هو.',
  ])
})

it('knows a product by its barcode, then by its name, in the books and in the file', () => {
  const rows = ['رمل أبيض|628', 'رمل|999', 'حصى 2|111', 'حصي ٢|', 'جبس|111', '|5']
  expect(
    plan('الصنف|الباركود', rows).rows.map(({ outcome, existingId, issues }) => [
      ...[outcome, existingId, issues?.at(-1)?.text],
    ]),
  ).toEqual([
    ['update', 'cement', 'الباركود نفسه عندك للصنف «إسمنت»: يصير اسمه «رمل أبيض»'],
    ['update', 'sand', undefined],
    ['add', undefined, undefined],
    ['update', undefined, 'مكرر في الملف، يُدمج مع السطر 4'],
    ['add', undefined, 'الباركود نفسه مستعمل لصنف آخر في السطر 4'],
    ['skip', undefined, undefined],
  ])
  // With this option a match is left untouched instead of updated.
  expect(plan('الصنف', ['رمل'], { onExisting: 'skip' }).rows).toMatchObject([{ outcome: 'skip' }])
})

// Merged names hold former names as well as former barcodes, so "777" finds the paper just as its
// old name does. The stored name and the barcode 555 stay, even against the 999 of the sheet.
// "حبوب" was merged into two products, and a name that points to both finds neither.
it('knows a product by the names of what was merged into it, and leaves it its own', () => {
  const merged = (...names: string[]) => ({ altNames: names, mergedNames: names })
  const books = [
    aProduct({ id: 'a4', name: 'ورق A4 رزمة', barcode: '555', ...merged('ورق ايه فور رزمة', '777') }),
    aProduct({ id: 'pills', name: 'كونكور', ...merged('حبوب') }),
    aProduct({ id: 'drops', name: 'قطرة', ...merged('حبوب') }),
  ]
  const rows = ['ورق إيه فور رزمة|999', 'ورق طباعة|777', 'حبوب|'].map((row) => row.split('|'))
  const its = { existingId: 'a4', name: 'ورق A4 رزمة', barcode: '555' }
  const called = { ...its, issues: [{ level: 'note', text: 'اسمه عندك «ورق A4 رزمة»' }] }
  const read = planProductImport([['الصنف', 'الباركود'], ...rows], books).rows
  expect(read).toMatchObject([called, its, { outcome: 'add', name: 'حبوب' }])
})

it('takes no price of a carton for that of a piece, once cartons of their own were merged into the pieces', () => {
  const names = ['كولا كرتونة', '777']
  // 777 is both a merged name and the code of a carton of 24. The row therefore finds the cola,
  // but its 60 is the price of 24 pieces and must not become that of one.
  const cola = aProduct({
    ...{ name: 'كولا', barcode: '555', altNames: names, mergedNames: names },
    packs: [{ unit: 'كرتونة', per: 24 }],
    packCodes: [{ unit: 'كرتونة', per: 24, barcode: '777' }],
  })
  const sheet = [
    ['الصنف', 'الباركود', 'سعر البيع'],
    ['كولا كرتونة', '777', '60'],
  ]
  const { rows } = planProductImport(sheet, [cola])
  expect(rows).toMatchObject([{ existingId: cola.id, name: 'كولا' }])
  expect(rows[0]).not.toHaveProperty('salePrice')
})

// Here the sheet lists the product under its own name as well, so the row "زيت" must be other
// goods, even where that name was once merged. Otherwise the 9 of the second row would replace the
// 12 of the first.
it.each([
  { why: 'a word that only helps to find it', names: { altNames: ['زيت'] } },
  { why: 'a name that it took over, beside its own', names: { altNames: ['زيت'], mergedNames: ['زيت'] } },
])("writes no other goods' price over a product for $why", ({ names }) => {
  const oil = aProduct({ id: 'oil', name: 'زيت زيتون', salePrice: 12_000, ...names })
  const sheet = [
    ['الصنف', 'سعر البيع'],
    ...[
      ['زيت زيتون', '12'],
      ['زيت', '9'],
    ],
  ]
  const { rows } = planProductImport(sheet, [oil])
  expect(rows).toMatchObject([
    { existingId: 'oil', salePrice: 12_000 },
    { outcome: 'add', name: 'زيت' },
  ])
})

/**
 * Two shirts share one barcode, while "0" and "لا يوجد" are fillers that got stored as barcodes.
 * Neither kind can identify goods without the name; tea alone has a barcode that does.
 */
const SHIRTS = [
  aProduct({ id: 'small', name: 'قميص صغير', barcode: '628' }),
  aProduct({ id: 'large', name: 'قميص كبير', barcode: '628' }),
  aProduct({ id: 'nail', name: 'مسمار', barcode: '0' }),
  aProduct({ id: 'screw', name: 'برغي', barcode: 'لا يوجد' }),
  aProduct({ id: 'tea', name: 'شاي', barcode: '777' }),
]

// An undefined id means that nothing stored was matched. A third shirt with 628 could be either of
// the two, so it is new, and "خابور" is not the nail because both have 0. The last case needs a
// look at the whole sheet before its first row is decided, since the row that claims the name
// "شاي" comes later.
it.each([
  { rows: ['قميص صغير|628', 'قميص كبير|628'], means: ['small', 'large'] },
  { rows: ['قميص وسط|628'], means: [undefined] },
  { rows: ['مسمار|0', 'برغي|0', 'خابور|0'], means: ['nail', 'screw', undefined] },
  { rows: ['مسمار|لا يوجد', 'برغي|-', 'خابور|لا يوجد'], means: ['nail', 'screw', undefined] },
  { rows: ['شاي أخضر|777'], means: ['tea'] },
  { rows: ['شاي أخضر|7 77'], means: ['tea'] },
  // Its own row tells that the other is no new name of it, wherever it stands.
  { rows: ['شاي أخضر|777', 'شاي|777'], means: [undefined, 'tea'] },
])('takes no two goods for one in $rows', ({ rows, means }) => {
  const sheet = [['الصنف', 'الباركود'], ...rows.map((row) => row.split('|'))]
  expect(planProductImport(sheet, SHIRTS).rows.map(({ existingId }) => existingId)).toEqual(means)
})

// Rows of one name with different barcodes are different goods, and the barcode is appended to the
// name of the new ones. If the books hold barcode 2, row 2 is the stored product and row 1 becomes
// "كارا 1". If they hold none, the first row takes the stored product, and its repeat further down
// finds it again. A single row with a new barcode is still the stored product, as nothing in the
// sheet contradicts it.
it.each<{ books: string; stored?: Partial<Product>; rows: string[]; plans: (string | undefined)[][] }>([
  { books: 'none of them', rows: ['كارا|1', 'كارا|2'], plans: [['كارا 1'], ['كارا 2']] },
  { books: 'none, and no row has a name', rows: ['|1', '|2'], plans: [[''], ['']] },
  { books: 'none, and one has no barcode', rows: ['كارا|', 'كارا|2'], plans: [['كارا'], ['كارا']] },
  {
    ...{ books: 'the last one', stored: { barcode: '2' }, rows: ['كارا|1', 'كارا|2'] },
    plans: [['كارا 1'], ['كارا', 'kara']],
  },
  {
    ...{ books: 'another one', stored: { barcode: '9' }, rows: ['كارا|1', 'كارا|2'] },
    plans: [['كارا 1'], ['كارا 2']],
  },
  {
    ...{ books: 'one without a barcode', stored: {}, rows: ['كارا|1', 'كارا|2', 'كارا|1'] },
    plans: [['كارا', 'kara'], ['كارا 2'], ['كارا', 'kara']],
  },
  {
    books: 'both merged into one',
    stored: { barcode: '1', altNames: ['2'], mergedNames: ['2'] },
    ...{
      rows: ['كارا|2', 'كارا|1'],
      plans: [
        ['كارا', 'kara'],
        ['كارا', 'kara'],
      ],
    },
  },
  {
    ...{ books: 'one that the list names alone', stored: { name: 'كارا 1', barcode: '1' }, rows: ['كارا|1'] },
    plans: [['كارا 1', 'kara']],
  },
  {
    ...{ books: 'one whose barcode is new', stored: { barcode: '1' }, rows: ['كارا|2'] },
    plans: [['كارا', 'kara']],
  },
])(
  'tells goods of one name apart by their barcodes where the books have $books',
  ({ stored, rows, plans }) => {
    const sheet = [['الصنف', 'الباركود'], ...rows.map((row) => row.split('|'))]
    // The undefined barcode stands before the spread so that a case can replace it. Without a
    // stored product the books are empty.
    const books = stored ? [aProduct({ id: 'kara', name: 'كارا', barcode: undefined, ...stored })] : []
    const planned = planProductImport(sheet, books).rows
    expect(planned.map(({ name, existingId }) => (existingId ? [name, existingId] : [name]))).toEqual(plans)
  },
)

// A box holds three strips, yet 30 boxes are not turned into 90 strips: quantity and price are
// dropped, and the category, which depends on no unit, is still taken.
it('takes no figure of a box for one of the strips in it', () => {
  const packs = [{ unit: 'علبة', per: 3 }]
  const books = [aProduct({ id: 'pills', name: 'كونكور', unit: 'شريط', salePrice: 13_000, packs })]
  const rowOf = (unit: string) =>
    planProductImport(
      [
        ['الصنف', 'الوحدة', 'الكمية', 'سعر البيع', 'التصنيف'],
        ['كونكور', unit, '30', '14', 'ضغط'],
      ],
      books,
    ).rows[0]
  const update = { line: 2, name: 'كونكور', category: 'ضغط', outcome: 'update', existingId: 'pills' }
  expect(rowOf('علبة')).toEqual({
    ...update,
    issues: [
      {
        level: 'problem',
        text: 'محفوظ عندك بـ«شريط»، والملف يعدّه بـ«علبة»: تُركت كميته وأسعاره كما هي',
      },
    ],
  })
  expect(rowOf('شريط')).toEqual({ ...update, unit: 'شريط', stock: 30, salePrice: 14_000 })
})

// The unit changes when the worth agrees: 37 cartons at 200 are 7400, and so are 740 pieces at 10,
// which makes 20 pieces to a carton. With 740 at 200 the worth is twenty times as much, and
// nothing is taken. 40 at 201 is close to the stored figures, so just the word for the unit
// changes and no unitsInOne is given. Stock of zero or below has no worth to compare.
it.each<{ sheet: string; row: string; stock?: number; takes: Partial<ProductImportRow> }>([
  { sheet: 'forgets the cost', row: 'حبة|740||15', takes: {} },
  { sheet: 'has the cost of a box', row: 'حبة|740|200|250', takes: {} },
  { sheet: 'has that of a box for the few pieces that are left', row: 'حبة|90|200|', takes: {} },
  { sheet: 'has it for what may be in a box', row: 'باكيت|740|200|', takes: {} },
  { sheet: 'finds sold-out goods', row: 'حبة|740||15', stock: 0, takes: {} },
  { sheet: 'finds oversold goods', row: 'حبة|740|10|15', stock: -2, takes: {} },
  {
    ...{ sheet: 'is a stocktake with another word', row: 'صندوق|40|201|' },
    takes: { unit: 'صندوق', stock: 40, costPrice: 201_000 },
  },
  {
    ...{ sheet: 'has the cost of a piece', row: 'حبة|740|10|15' },
    takes: { unit: 'حبة', stock: 740, costPrice: 10_000, salePrice: 15_000, unitsInOne: 20 },
  },
  { sheet: 'has the price of a piece alone', row: 'حبة|||0.5', takes: {} },
  { sheet: 'has another unit alone', row: 'صندوق|||', takes: {} },
  {
    ...{ sheet: 'has another word beside the old price', row: 'صندوق|||3' },
    takes: { unit: 'صندوق', salePrice: 3_000 },
  },
])('takes another unit only where the goods are worth the same: $sheet', ({ row, stock = 37, takes }) => {
  const mints = { id: 'mint', name: 'نعناع', unit: 'كرتونة', stock, costPrice: 200_000 }
  const sheet = ['الصنف|الوحدة|الكمية|سعر الشراء|سعر البيع', `نعناع|${row}`].map((cells) => cells.split('|'))
  const kept = `محفوظ عندك بـ«كرتونة»، والملف يعدّه بـ«${row.split('|')[0]}»: تُركت كميته وأسعاره كما هي. غيّر وحدته من صفحة الصنف`
  // A case that takes no unit must keep quantity and prices as stored and say so; one that takes
  // it must raise no issue.
  expect(planProductImport(sheet, [aProduct(mints)]).rows).toEqual([
    {
      ...{ line: 2, name: 'نعناع', outcome: 'update', existingId: 'mint', ...takes },
      ...('unit' in takes ? {} : { issues: [{ level: 'problem', text: kept }] }),
    },
  ])
})

/**
 * No unit is stored, so a list may name it for the first time. The 740 at 10 are worth 7400, the
 * sum against which the cases below are measured, and the box of 3 has a barcode of its own.
 */
const PILLS = aProduct({
  ...{ id: 'pills', name: 'كونكور', barcode: '111', stock: 740, costPrice: 10_000, salePrice: 12_000 },
  packs: [{ unit: 'علبة', per: 3, barcode: '333' }],
})
const KEPT = 'والملف يعدّه بـ'

// Cartons at 37 times 200 match the worth of 7400, so one stored piece is 37 / 740 = 0.05 of a
// carton; 14800 pieces at 0.5 match it too and give 20. A word such as "شريط" with a cost near the
// old one merely names the unit. The price of 240 is twenty times the stored 12 and is taken with
// a warning. Once a first row has counted in cartons, a later row in pieces loses its figures.
it.each<{ list: string; rows: string[]; takes: Partial<ProductImportRow>[]; tells: string | undefined }>([
  { list: 'the cost of a carton', rows: ['كونكور||كرتونة||200|'], takes: [{}], tells: KEPT },
  { list: 'as many cartons', rows: ['كونكور||كرتونة|37||'], takes: [{}], tells: KEPT },
  { list: 'a carton without any figure', rows: ['كونكور||كرتونة|||'], takes: [{}], tells: KEPT },
  {
    ...{ list: 'the measure in which they always came', rows: ['كونكور||كيلو|||'], tells: undefined },
    takes: [{ unit: 'كيلو' }],
  },
  {
    ...{ list: 'cartons of the same worth', rows: ['كونكور||كرتونة|37|200|'], tells: undefined },
    takes: [{ unit: 'كرتونة', stock: 37, costPrice: 200_000, unitsInOne: 0.05 }],
  },
  {
    ...{ list: 'the pieces of what had been cartons', rows: ['كونكور||حبة|14800|0.5|'], tells: undefined },
    takes: [{ unit: 'حبة', stock: 14_800, costPrice: 500, unitsInOne: 20 }],
  },
  {
    ...{ list: 'their first unit', rows: ['كونكور||شريط|90|11|13'], tells: undefined },
    takes: [{ unit: 'شريط', stock: 90, costPrice: 11_000, salePrice: 13_000 }],
  },
  { list: 'the barcode of the box', rows: ['كونكور|333||||36'], takes: [{}], tells: KEPT },
  {
    list: 'the barcode of the piece beside the box',
    rows: ['كونكور علبة|111|علبة|||36'],
    takes: [{}],
    tells: KEPT,
  },
  { list: 'the box as other goods', rows: ['كونكور علبة|333||||36'], takes: [{}], tells: KEPT },
  {
    ...{ list: 'another price beside the barcode of the box', rows: ['كونكور|333|حبة|||13'] },
    ...{ takes: [{ unit: 'حبة', salePrice: 13_000 }], tells: undefined },
  },
  {
    ...{ list: 'a price that may be that of a carton', rows: ['كونكور|||||240'] },
    ...{ takes: [{ salePrice: 240_000 }], tells: 'سعر البيع 240 بدل 12: تأكد منه' },
  },
  {
    ...{ list: 'a barcode without its last digits', rows: ['كونكور|6.281E+12||||13'] },
    ...{ takes: [{ salePrice: 13_000 }], tells: 'الباركود غير مفهوم («6.281E+12»)، تُرك كما هو' },
  },
  {
    ...{ list: 'cartons, and then loose pieces', rows: ['كونكور||كرتونة|37|200|', 'كونكور||حبة|5||9'] },
    takes: [{ unit: 'كرتونة', stock: 37, costPrice: 200_000, unitsInOne: 0.05 }, {}],
    tells: 'يعدّه سطر سابق بـ«كرتونة»، وهذا بـ«حبة»: تُركت كمية هذا السطر وأسعاره',
  },
])('knows what is meant of goods without a unit by a list that has $list', ({ rows, takes, tells }) => {
  const header = 'الصنف|الباركود|الوحدة|الكمية|سعر الشراء|سعر البيع'
  const sheet = [header, ...rows].map((row) => row.split('|'))
  const planned = planProductImport(sheet, [PILLS]).rows
  expect(planned.map(({ line: _line, issues: _issues, ...row }) => row)).toEqual(
    takes.map((taken) => ({ name: 'كونكور', outcome: 'update', existingId: 'pills', ...taken })),
  )
  const told = planned.at(-1)?.issues?.map(({ text }) => text)
  // Without an expected text this demands that the last row has no issues at all, and with one
  // that it has exactly one.
  expect(told).toEqual(tells && [expect.stringContaining(tells)])
})

// The second row is an update although the books lack the oil, because it repeats the first. Its 5
// pieces must not replace the 20 cartons.
it('adds new goods that come by the carton and by the piece in the unit of their first row', () => {
  const [, piece] = plan('الصنف|الوحدة|الكمية|سعر الشراء', ['زيت|كرتونة|20|60', 'زيت|حبة|5|']).rows
  expect(piece).toMatchObject({ outcome: 'update', name: 'زيت' })
  expect(piece).not.toHaveProperty('stock')
  expect(piece).not.toHaveProperty('unit')
})

// The word for a sum is not enough by itself: "Total Quartz" and "مجموعة مفاتيح" contain it or
// begin much like it, and are goods.
it('leaves out the sum under a list, and no goods that are called like one', () => {
  const rows = ['المجموع العام|9', 'إجمالي المخزون|9', 'Total Quartz|9', 'مجموعة مفاتيح|9']
  const outcomes = plan('الصنف|الكمية', rows).rows.map(({ outcome }) => outcome)
  expect(outcomes).toEqual(['skip', 'skip', 'add', 'add'])
})

it('names the lines of the sheet itself, and says which of two quantities is lost', () => {
  const rows = ['دواء|30', 'شاش|5', 'دواء|20', 'رمل|4', 'رمل|9', 'شاش|5'].map((row) => row.split('|'))
  const { rows: planned } = planProductImport([['الصنف', 'الكمية'], ...rows], [SAND], 3, {
    lines: [3, 4, 6, 9, 10, 11, 12],
  })
  expect(planned.map(({ line, issues = [] }) => [line, ...issues.map(({ text }) => text)])).toEqual([
    [4],
    [6],
    [9, 'الكمية: يبقى 20 من هذا السطر، ولا يُجمع معه 30 من سطر سابق', 'مكرر في الملف، يُدمج مع السطر 4'],
    [10],
    [11, 'الكمية: يبقى 9 من هذا السطر، ولا يُجمع معه 4 من سطر سابق'],
    [12, 'مكرر في الملف، يُدمج مع السطر 6'],
  ])
})
