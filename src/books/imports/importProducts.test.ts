/*
 * Runs product imports against a test business and checks what is then stored: products, stock
 * moves, batches, settings and the balances of the journal. Some tests hand planned rows straight
 * to the import, while others let `planProductImport` read a sheet first, which also covers how
 * plan and import fit together. Where something happens between the two, the rows are planned
 * first and the stock, the unit or the open shop is changed before the import is run or awaited.
 * Several tests write the same rows twice, because a repeated import must not count goods again.
 */
import { newProducts } from '@/books/catalogue/newProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { savePurchase } from '@/books/purchases/savePurchase'
import { liveBatchesNow } from '@/books/stock/batches'
import { writeOffStock } from '@/books/stock/writeOffs'
import { nextMoment } from '@/books/testing/nextMoment'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { planProductImport } from '@/core/imports/productPlan'
import { goodsNow } from '@/core/imports/statedGoods'
import { ACCOUNT } from '@/core/money/chart'
import { newImportMark } from '@/core/records/marks'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aBatch, aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { hasModule } from '@/core/trade/modules'
import { isoDay } from '@/core/values/days'
import { switchShop } from '@/store/session/switching'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { importProducts } from './importProducts'

const rice = aProduct({
  id: 'rice',
  name: 'أرز',
  barcode: '123',
  unit: 'كيس',
  lowStockAt: 2,
  trackStock: true,
  stock: 5,
})

// Each test starts with rice as the only product, five in stock. A test that needs other goods or
// settings opens another business over this one.
beforeEach(() => openTestBusiness({ catalog: [rice] }))

// The row has no `existingId` and spells the name with a plain alif and a leading space, so only
// the folded name can lead to rice. Stock is stated as a total: 12 against the stored 5 is written
// as a move of 7.
it('updates a product found by its folded name, and moves its stock by the difference', async () => {
  await continueAs('cashier')
  const counts = await importProducts(
    [{ outcome: 'update', name: ' ارز', salePrice: 9_000, stock: 12 }],
    undefined,
    { mark: newImportMark() },
  )

  expect(counts).toMatchObject({ added: 0, updated: 1 })
  expect(getData().catalog).toMatchObject([
    {
      id: 'rice',
      salePrice: 9_000,
      costPrice: rice.costPrice,
      barcode: '123',
      unit: 'كيس',
      lowStockAt: 2,
      stock: 12,
    },
  ])
  // The import was given a mark, but a product that was there before must not pass for one that
  // the import added.
  expect(storedRow('catalog', 'rice')).not.toHaveProperty('imported')
  expect(getData().stockMoves).toMatchObject([{ qty: 7, reason: 'adjust', note: 'من ملف الأصناف' }])
})

// Five rows, one of them skipped, leave four to count. The two rows for oil become one product:
// the first counts as added, the second as updated. Renaming rice frees its old name, so the last
// row finds nobody under it and adds a second product. That makes two added and two updated.
it('marks what it adds, merges a repeated row into it, and follows a renaming', async () => {
  const mark = newImportMark('أصناف')
  const progress = jest.fn()
  const counts = await importProducts(
    [
      { outcome: 'add', name: 'زيت', stock: 3 },
      { outcome: 'skip', name: 'ملح' },
      { outcome: 'update', name: 'زيت', salePrice: 7_000 },
      { outcome: 'update', existingId: 'rice', name: 'أرز مبخر' },
      { outcome: 'add', name: 'أرز' },
    ],
    progress,
    { mark },
  )

  expect(counts).toMatchObject({ added: 2, updated: 2 })
  expect(progress.mock.calls).toEqual([1, 2, 3, 4].map((done) => [done, 4]))
  expect(getData().catalog?.find(({ name }) => name === 'زيت')).toMatchObject({
    stock: 3,
    salePrice: 7_000,
    imported: mark,
  })
  expect(storedRow('catalog', 'rice')?.name).toBe('أرز مبخر')
  // The opening stock of a new product is no move, and the row that renames rice states no stock.
  expect(getData().stockMoves).toEqual([])
})

it('keeps each colour and size of a frame with its barcode and pieces, however often its list is imported', async () => {
  const header = ['الصنف', 'اللون', 'المقاس', 'الباركود', 'الكمية']
  const [black, white, large] = [
    ['كارا 220', 'أسود', '52', '6281', '4'],
    ['كارا 220', 'أبيض', '52', '6282', '3'],
    ['كارا 220', 'أبيض', '54', '6283', '2'],
  ]
  // The sheet is planned against the catalogue as it stands at each call, so a second import meets
  // the frames that the first one stored.
  const importFrames = (...rows: string[][]) =>
    importProducts(planProductImport([header, ...rows], getData().catalog).rows)
  const frames = () => getData().catalog?.map(({ name, barcode, stock }) => [name, barcode, stock])

  expect(await importFrames(black, white, large)).toMatchObject({ added: 3, updated: 0 })
  const stored = frames()
  expect(stored).toEqual(
    expect.arrayContaining([
      ['كارا 220 أسود، مقاس 52', '6281', 4],
      ['كارا 220 أبيض، مقاس 52', '6282', 3],
      ['كارا 220 أبيض، مقاس 54', '6283', 2],
    ]),
  )
  expect(await importFrames(large, white, black)).toMatchObject({ added: 0, updated: 3 })
  expect(await importFrames(white)).toMatchObject({ added: 0, updated: 1 })
  // The same names, barcodes and pieces must come back in the same order, although the lists came
  // in another order and one held a single frame.
  expect(frames()).toEqual(stored)
})

it('keeps the expiry days of a list in a shop that kept none, also beside what is bought later', async () => {
  await openTestBusiness({ settings: { businessType: 'retail' }, catalog: [], suppliers: [aSupplier()] })
  const [listed, bought] = ['2099-12-31', '2099-06-30']
  await importProducts([{ outcome: 'add', name: 'حليب', stock: 4, costPrice: 1_000, expiresAt: listed }])
  const productId = getData().catalog?.[0]?.id ?? ''
  const item = aPurchaseItem({ productId, qty: 6, expiresAt: bought })
  await savePurchase(aPurchase({ date: isoDay(), items: [item], goodsTotal: 12_000 }))

  // The batch that expires first comes first, although it was bought after the listed one was
  // imported. Both keep their own quantity, 6 and 4.
  const held = liveBatchesNow(productId).map(({ batch, left }) => [batch.expiresAt, left])
  expect(held).toEqual([
    [bought, 6],
    [listed, 4],
  ])
  expect(hasModule(getData().settings, 'batches')).toBe(true)
})

// A cashier's import leaves the module off and still goes through. The batch is written all the
// same, with its day and its opening quantity of 4.
it('leaves the settings to those who may change them, and has the days ready for when the owner keeps such', async () => {
  await continueAs('cashier')
  await importProducts([{ outcome: 'add', name: 'حليب', stock: 4, expiresAt: '2099-12-31' }])
  expect(hasModule(getData().settings, 'batches')).toBe(false)
  expect(getData().batches).toMatchObject([{ expiresAt: '2099-12-31', opening: 4 }])
})

it('leaves goods the expiry day of their batches, and promises no other', async () => {
  const [soon, later] = ['2099-05-01', '2099-06-01']
  await openTestBusiness({
    settings: { businessType: 'pharmacy' },
    catalog: [{ ...rice, expiresAt: soon }],
    batches: [
      aBatch({ id: 'soon', productId: 'rice', opening: 2, expiresAt: soon }),
      aBatch({ id: 'later', productId: 'rice', opening: 3, expiresAt: later }),
    ],
  })
  const sheet = [
    ['الاسم', 'سعر البيع', 'تاريخ الانتهاء'],
    ['أرز', '4', '2024-01-31'],
  ]
  const goods = { goodsNow: goodsNow(getData()), quantitiesOf: 'before', costsOf: 'bills' } as const
  // Rice already has batches with days of their own, so the plan turns the sheet's date into an
  // issue and leaves `expiresAt` off the row.
  const { rows } = planProductImport(sheet, getData().catalog, 3, { goods })
  expect(rows).toMatchObject([{ issues: [{ text: expect.stringContaining('31/01/2024') }] }])
  expect(rows[0]).not.toHaveProperty('expiresAt')

  // The batches may have come after the plan.
  await importProducts(rows.map((row) => ({ ...row, expiresAt: '2024-01-31' })))
  // The date was put back on the row by hand, and the import itself has to ignore it. The price of
  // the same row is still written: 4 in the sheet is stored as 4_000.
  expect(storedRow('catalog', 'rice')).toMatchObject({ salePrice: 4_000, expiresAt: soon })
})

// The row past the limit is the last one, and the two before it could be written. All rows are
// checked before the first write, so neither the new oil nor the new price of rice may be found
// afterwards.
it('writes nothing where one price is past the limit, and names its product', async () => {
  const run = importProducts([
    { outcome: 'add', name: 'زيت' },
    { outcome: 'update', existingId: 'rice', name: 'أرز', salePrice: 9_000 },
    { outcome: 'add', name: 'ملح', salePrice: 10 ** 15 },
  ])
  await expect(run).rejects.toThrow(/^«ملح»: سعر البيع أكبر/)
  expect(getData().catalog).toEqual([rice])
})

// For a new product a stated 0 means that its goods are counted and have run out, which differs
// from no statement at all. A warning level is enough by itself to have the stock followed.
it.each([
  { row: 'says nothing of stock', stated: {}, trackStock: false },
  { row: 'states none', stated: { stock: 0 }, trackStock: true },
  { row: 'says only at what level to warn', stated: { lowStockAt: 1 }, trackStock: true },
  { row: 'states some', stated: { stock: 4 }, trackStock: true },
])('decides on tracking a new product where the row $row', async ({ stated, trackStock }) => {
  await importProducts([{ outcome: 'add', name: 'زيت', ...stated }])

  expect(getData().catalog?.find(({ name }) => name === 'زيت')?.trackStock).toBe(trackStock)
})

// The setting is switched on by the first row with a wholesale price, and the result says so only
// in that run. The first call is compared with `toEqual`, so a list without such prices may not
// even bring the key along.
it('turns wholesale prices on with the first list that states some, and says so once', async () => {
  const priced = { outcome: 'add', name: 'زيت', salePrice: 9_000 } as const
  const wholesale = () => getData().settings?.wholesalePrices
  expect(await importProducts([priced])).toEqual({ added: 1, updated: 0, categories: 0 })
  expect(wholesale()).toBeUndefined()
  expect(await importProducts([{ ...priced, wholesalePrice: 8_000 }])).toMatchObject({
    wholesalePrices: true,
  })
  expect(wholesale()).toBe(true)
  expect(await importProducts([{ ...priced, wholesalePrice: 7_000 }])).not.toHaveProperty('wholesalePrices')
})

// For a stored product that nobody follows, 0 or less would not start tracking, but rice is
// followed already and stays so. From 5 in stock, the move is -5 for a list that says 0 and -8 for
// one that says -3.
it.each([0, -3])('goes on following goods of which a list says that there are %d', async (stock) => {
  const mark = newImportMark()
  await importProducts([{ outcome: 'update', existingId: 'rice', name: 'أرز', stock }], undefined, { mark })

  expect(storedRow('catalog', 'rice')).toMatchObject({ trackStock: true, stock })
  expect(getData().stockMoves).toMatchObject([{ productId: 'rice', qty: stock - 5 }])
})

// A negative quantity is not taken over for goods that nobody follows. If -3 were kept as a
// starting point, a first delivery of 8 would leave 5 on the shelf. Each way to begin must end at
// 8, worth 8 × 11_000 = 88_000 in the books.
describe('goods that nobody follows, and that a list has below zero', () => {
  const [name, costPrice] = ['قطن أطفال', 11_000]
  const items = (productId: string) => [aPurchaseItem({ productId, qty: 8, unitCost: costPrice })]
  const bill = (id: string) => aPurchase({ items: items(id), goodsTotal: 8 * costPrice })

  it.each([
    {
      begins: 'with a bill',
      follow: (id: string) => savePurchase({ ...bill(id), newProducts: newProducts([]) }),
    },
    {
      begins: 'with a typed quantity',
      follow: (id: string) => saveProduct({ id, name, trackStock: true, stock: 8 }),
    },
    {
      begins: 'with another list',
      follow: () => importProducts([{ outcome: 'update', name, stock: 8 }]),
    },
  ])('have none missing once their shelf begins $begins', async ({ follow }) => {
    const mark = newImportMark()
    const listed = { name, costPrice, stock: -3 }
    const stored = aProduct({ ...listed, trackStock: false, costAnchor: undefined, imported: mark })
    // As they are left now, and as they used to be.
    for (const catalog of [[], [stored]]) {
      await openTestBusiness({ catalog })
      // The first round adds the goods by the import. In the second they are already stored with
      // -3, and the skipped row leaves them so, which means that `follow` has to cope with the old
      // quantity itself.
      const outcome = catalog.length > 0 ? 'skip' : 'add'
      await importProducts([{ ...listed, outcome }], undefined, { mark })
      await follow(getData().catalog?.[0]?.id ?? '')

      expect(getData().catalog).toMatchObject([{ trackStock: true, stock: 8 }])
      const inBooks = balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)
      expect(inBooks).toBe(8 * costPrice)
    }
  })
})

// The carton holds 20 pieces, as 200_000 for a carton against 10_000 for a piece shows. Prices
// that the row leaves out are divided by that: 250_000 becomes 12_500 and 240_000 becomes 12_000.
// A stated price of 15 wins over the division, and two missing pieces do not change the 20. A
// carton under another word costs the same 200_000, so its prices stay.
it.each([
  {
    ...{ list: 'by the piece', row: ['حبة', '740', '10', ''] },
    becomes: { unit: 'حبة', stock: 740, costPrice: 10_000, salePrice: 12_500, wholesalePrice: 12_000 },
  },
  {
    ...{ list: 'by the piece, with its price', row: ['حبة', '740', '10', '15'] },
    becomes: { unit: 'حبة', stock: 740, costPrice: 10_000, salePrice: 15_000, wholesalePrice: 12_000 },
  },
  {
    ...{ list: 'by the piece, and two are missing', row: ['حبة', '738', '10', ''] },
    becomes: { unit: 'حبة', stock: 738, costPrice: 10_000, salePrice: 12_500, wholesalePrice: 12_000 },
  },
  {
    ...{ list: 'under another word for its carton', row: ['صندوق', '40', '200', ''] },
    becomes: { unit: 'صندوق', stock: 40, costPrice: 200_000, salePrice: 250_000, wholesalePrice: 240_000 },
  },
])('leaves goods at their own prices where a list counts them $list', async ({ row, becomes }) => {
  const prices = { costPrice: 200_000, salePrice: 250_000, wholesalePrice: 240_000 }
  const oil = aProduct({ id: 'oil', name: 'زيت', unit: 'كرتونة', stock: 37, ...prices })
  await openTestBusiness({ catalog: [oil] })
  const sheet = [
    ['الصنف', 'الوحدة', 'الكمية', 'سعر الشراء', 'سعر البيع'],
    ['زيت', ...row],
  ]
  await importProducts(planProductImport(sheet, [oil]).rows)

  expect(storedRow('catalog', 'oil')).toMatchObject(becomes)
  const inBooks = balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)
  // The value in the books must follow the new count and the new cost together, as in 740 × 10_000
  // = 7_400_000.
  expect(inBooks).toBe(becomes.stock * becomes.costPrice)
})

// Each of these rows needs one write, so the first batch holds 400 of the 900. `shouldStop` is
// asked before each batch: it says no at first, and yes once progress has been reported. The 401
// products are those 400 and rice.
it('stops between two batches when asked, and makes each category once', async () => {
  // The two spellings of the category differ in the last letter and a trailing space. They fold to
  // the same key, so one category is made for both.
  const rows = Array.from({ length: 900 }, (_, at) => ({
    outcome: 'add' as const,
    name: `صنف ${at}`,
    category: at % 2 ? 'مواد غذائية' : 'مواد غذائيه ',
  }))
  let done = 0
  const counts = await importProducts(rows, (now) => (done = now), { shouldStop: () => done > 0 })

  expect(counts).toEqual({ added: 400, updated: 0, categories: 1 })
  expect(getData().catalog).toHaveLength(401)
  expect(new Set(getData().catalog?.map(({ categoryId }) => categoryId)).size).toBe(2)
})

it('goes on in no other business than the one in which it began', async () => {
  const run = importProducts([
    { outcome: 'add', name: 'زيت', category: 'أغذية' },
    { outcome: 'add', name: 'صابون', category: 'منظفات' },
  ])
  // The import has run up to its first wait by now and so belongs to the shop in which it was
  // called. The switch comes before it can write its first category.
  switchShop('another')
  await expect(run).rejects.toThrow(/^فُتح نشاط آخر/)
})

// The plan reads 37 cartons as 740 pieces, 20 to a carton. Two cartons are written off before the
// import, which makes 40 pieces, and 740 - 40 leaves 700.
it('takes off what was sold while he looked through a list in another unit', async () => {
  const oil = aProduct({ id: 'oil', name: 'زيت', unit: 'كرتونة', stock: 37, costPrice: 200_000 })
  await openTestBusiness({ catalog: [oil] })
  const sheet = [
    ['الصنف', 'الوحدة', 'الكمية', 'سعر الشراء'],
    ['زيت', 'حبة', '740', '10'],
  ]
  const goods = { goodsNow: goodsNow(getData()), quantitiesOf: 'today', costsOf: 'bills' } as const
  const { rows } = planProductImport(sheet, [oil], 3, { goods })
  await writeOffStock({ productId: 'oil', qty: 2, kind: 'damaged' })
  await importProducts(rows)
  expect(storedRow('catalog', 'oil')).toMatchObject({ unit: 'حبة', stock: 700, costPrice: 10_000 })
})

// Five boxes of 40 had been entered as five pieces at 46_000. The list says 200 pieces at 1_150,
// which are the same goods at the same value: 5 × 46_000 = 200 × 1_150 = 230_000.
it.each(['حبة', ''])(
  'finds no goods where a list counts the pieces of boxes that were entered as such, under the unit "%s"',
  async (unit) => {
    const packs = [{ unit: 'علبة', per: 40 }]
    const cans = aProduct({ id: 'cans', name: 'تونة', unit: 'حبة', stock: 5, costPrice: 46_000, packs })
    await openTestBusiness({ catalog: [cans] })
    const sheet = [
      ['الصنف', 'الوحدة', 'الكمية', 'سعر الشراء'],
      ['تونة', unit, '200', '1.15'],
    ]
    const goods = { goodsNow: goodsNow(getData()), quantitiesOf: 'before', costsOf: 'bills' } as const
    const { rows } = planProductImport(sheet, [cans], 3, { goods })
    expect(rows[0]).not.toHaveProperty('issues')
    for (const _press of ['once', 'again']) {
      await importProducts(rows)
      expect(storedRow('catalog', 'cans')).toMatchObject({ stock: 200, costPrice: 1_150, salePrice: 3_000 })
      const books = balancesOf(journalOfLedger(getData()))
      // Stock and opening equity must be the only accounts with a balance. Any further one would
      // mean that the recount was booked as goods found or lost.
      expect([...books]).toEqual([
        [ACCOUNT.inventory, 230_000],
        [ACCOUNT.openingEquity, -230_000],
      ])
    }
  },
)

describe('a list that counts five cartons by the piece', () => {
  const cups = { id: 'cups', name: 'أكواب' }
  const cartons = aProduct({ ...cups, unit: 'كرتونة', stock: 5, costPrice: 42_000, salePrice: 60_000 })
  // Twelve to a carton: 5 × 12 = 60, 42_000 / 12 = 3_500 and 60_000 / 12 = 5_000.
  const inPieces = { unit: 'حبة', stock: 60, costPrice: 3_500, salePrice: 5_000 }
  const sheet = [
    ['الصنف', 'الوحدة', 'الكمية', 'سعر الشراء'],
    ['أكواب', 'حبة', '60', '3.5'],
  ]
  // The rows are planned while the goods are still stored in cartons. Whatever a test does
  // afterwards makes this plan older than the stock it is written to.
  const read = async () => {
    await openTestBusiness({ catalog: [cartons] })
    const goods = { goodsNow: goodsNow(getData()), quantitiesOf: 'today', costsOf: 'bills' } as const
    return planProductImport(sheet, [cartons], 3, { goods }).rows
  }

  it('counts no others where another phone has changed the unit meanwhile', async () => {
    const rows = await read()
    await saveProduct({ ...cups, unit: 'حبة', salePrice: 5_000 }, undefined, { unitsInOne: 12 })
    // The goods are in pieces by now, while the rows still say that a carton is to be split.
    // Splitting again would turn 60 into 720.
    await importProducts(rows)
    expect(storedRow('catalog', 'cups')).toMatchObject(inPieces)
  })

  it('loses none where it is written once more', async () => {
    const rows = await read()
    for (const _press of ['once', 'again']) {
      await importProducts(rows)
      expect(storedRow('catalog', 'cups')).toMatchObject(inPieces)
    }
    expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventoryLoss) ?? 0).toBe(0)
  })

  const asPieces = () =>
    saveProduct({ ...cups, unit: 'حبة', salePrice: 5_000 }, undefined, { unitsInOne: 12 })
  // `countAnew` is handed the planned rows in both cases, but `asPieces` ignores them and saves
  // the product directly.
  it.each([
    { by: 'another phone', countAnew: asPieces },
    { by: 'an earlier press', countAnew: importProducts },
  ])('takes off what was sold before and after $by had counted them so', async ({ countAnew }) => {
    const rows = await read()
    await writeOffStock({ productId: 'cups', qty: 1, kind: 'damaged' })
    await nextMoment()
    await countAnew(rows)
    await writeOffStock({ productId: 'cups', qty: 3, kind: 'damaged' })
    await importProducts(rows)
    // The one sold before the recount was a carton and takes off 12, while the three sold after it
    // were pieces. That leaves 45.
    expect(storedRow('catalog', 'cups')).toMatchObject({ ...inPieces, stock: 60 - 12 - 3 })
  })
})

// The nine cups in stock were boxes of 12, and the list counts 108 pieces. The recipe's quantity
// of 1 must not be multiplied along with the stock, or a coffee would use up a whole box.
it('takes one cup for a coffee, also once a list tells its boxes from pieces', async () => {
  const boxes = { unit: 'حبة', stock: 9, costPrice: 42_000, packs: [{ unit: 'علبة', per: 12 }] }
  const lines = [{ productId: 'cups', qty: 1 }]
  const coffee = aProduct({ id: 'coffee', name: 'قهوة', trackStock: false, recipe: { lines } })
  await openTestBusiness({ catalog: [aProduct({ id: 'cups', name: 'أكواب', ...boxes }), coffee] })
  const sheet = [
    ['الصنف', 'الكمية', 'سعر الشراء'],
    ['أكواب', '108', '3.5'],
  ]
  await importProducts(planProductImport(sheet, getData().catalog).rows)
  expect(storedRow('catalog', 'cups')?.stock).toBe(108)
  expect(storedRow('catalog', 'coffee')?.recipe).toMatchObject({ lines })
})

// Nine boxes at 60_000 become 108 pieces at 5_000, and the barcode 622 goes to the box unless the
// sheet gives it to the piece or the box has one already. A price of 50_000 comes to 4_167 a
// piece, and twelve of those make 50_004, so the box keeps 50_000 as a price of its own. Where
// 5_000 was stored before, it is taken for the price of a piece and not divided.
describe('a list that tells boxes, entered as pieces, from those', () => {
  const box = { unit: 'علبة', per: 12 }
  const [priced, coded] = [{ salePrice: 5_000 }, { barcode: '622' }]
  it.each([
    { what: 'states no price', is: { ...priced, packs: [{ ...box, ...coded }] } },
    { what: 'states that of a piece', price: '5', is: { ...priced, packs: [{ ...box, ...coded }] } },
    {
      what: 'states the barcode of a piece',
      code: '700',
      is: { ...priced, barcode: '700', packs: [{ ...box, ...coded }] },
    },
    { what: 'states the barcode there is', code: '622', is: { ...priced, ...coded, packs: [box] } },
    {
      what: 'finds another barcode on the box',
      was: { packs: [{ ...box, barcode: '800' }] },
      is: { ...priced, ...coded, packs: [{ ...box, barcode: '800' }] },
    },
    {
      what: 'finds a price that its pieces do not come to',
      was: { salePrice: 50_000 },
      is: { salePrice: 4_167, packs: [{ ...box, ...coded, price: 50_000 }] },
    },
    { what: 'finds pieces priced', was: priced, is: { ...priced, ...coded, packs: [box] } },
  ])('leaves the price and the barcode on what they were for: it $what', async ({ was, price, code, is }) => {
    const boxes = { unit: 'حبة', stock: 9, costPrice: 42_000, salePrice: 60_000, ...coded, packs: [box] }
    await openTestBusiness({ catalog: [aProduct({ id: 'cups', name: 'أكواب', ...boxes, ...was })] })
    const sheet = [
      ['الصنف', 'الكمية', 'سعر الشراء', 'سعر البيع', 'الباركود'],
      ['أكواب', '108', '3.5', price ?? '', code ?? ''],
    ]
    const { rows } = planProductImport(sheet, getData().catalog)
    // On the second press the price and the barcode have already been moved, and must not be
    // divided or handed on again.
    for (const _press of ['once', 'again']) {
      await importProducts(rows)
      const { stock, salePrice, barcode, packs } = storedRow('catalog', 'cups') ?? {}
      // `toEqual` treats an undefined field like an absent one, so the cases whose `is` names no
      // barcode expect the piece to have none.
      expect({ stock, salePrice, barcode, packs }).toEqual({ stock: 108, ...is })
    }
  })
})
