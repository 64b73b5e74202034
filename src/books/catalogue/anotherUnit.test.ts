/*
 * Checks what saving a product does when its goods are counted by another unit: stock, cost,
 * batches, recipes, packs, barcodes and price lists must turn into the new unit while the books
 * keep their worth. A test opens a business, runs saves, sales, purchases or returns through the
 * real functions, and then compares the shelf with the balances of the journal made from the same
 * data. Most numbers go back to nine cartons at 42,000, which are 108 pieces at 3,500 and worth
 * 378,000 either way. Several tests run one story twice and ask for the same end.
 */
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { newProducts } from '@/books/catalogue/newProducts'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { applyCostToPastSales } from '@/books/sales/pastCosts'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { settleCounts } from '@/books/stock/settleCounts'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { goodsOfOpening } from '@/core/accounting/firstGoods'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { anExpense } from '@/core/money/testing/fixtures'
import { productFile } from '@/core/reports/productFile'
import { aCustomer, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { piecesNow } from '@/core/stock/piecesNow'
import { aBatch, aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { DAY_MS, isoDay, isoTime } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { batchesNow } from '@/store/views/kept/batches'
import { laterMoment, saveProduct } from './saveProduct'

const cups = { id: 'product', name: 'أكواب' }
/**
 * The base of most cases: 9 × 42,000 = 378,000, and with twelve in a carton 108 pieces at 3,500.
 * Whoever changes one of these numbers has to work out the expected ones below again.
 */
const cartons = aProduct({ stock: 9, costPrice: 42_000, unit: 'كرتونة' })
const daysAgo = (days: number) => isoTime(Date.now() - days * DAY_MS)
/**
 * Old enough that a smaller count is booked as a loss. On goods of today it could pass for a
 * correction of what was first entered.
 */
const tenDaysOld = { ...cartons, createdAt: daysAgo(10) }

/**
 * Worked out anew from the whole ledger at each call. An account that nothing was booked to may be
 * missing, hence the "?? 0" where nothing is expected.
 */
const balances = () => Object.fromEntries(balancesOf(journalOfLedger(getData())))

/** Nothing happens twice in one moment. */
const clock = Date.now
/**
 * Never set back between tests, so that the steps added to the clock only grow.
 */
let tick = 0
beforeEach(() => {
  // Calls the real function, which was taken before the spy was set: a plain Date.now() in here
  // would call the mock without end. Every reading adds ten milliseconds more than the one before.
  jest.spyOn(Date, 'now').mockImplementation(() => clock() + 10 * ++tick)
})
afterEach(() => jest.restoreAllMocks())

/**
 * What is typed beside the new unit is meant in pieces. Of 108 pieces 105 are left, and the three
 * are lost at the cost typed with them: 3 × 3,500 = 10,500, 3 × 3,510 = 10,530, 3 × 4,000 =
 * 12,000. A field left undefined is one that the user did not touch.
 */
const typings = [
  { typed: 'nothing else', stock: undefined, costPrice: undefined, loss: 0 },
  { typed: 'that three have broken', stock: 105, costPrice: 3_500, loss: 10_500 },
  { typed: 'the quantity, and forgets the cost', stock: 108, costPrice: undefined, loss: 0 },
  { typed: 'a cost without its last digits', stock: 105, costPrice: 3_510, loss: 10_530 },
  { typed: 'another cost', stock: 105, costPrice: 4_000, loss: 12_000 },
]

it.each(typings)(
  'loses only what has broken of cartons counted by the piece, typed with $typed',
  async (typing) => {
    // The defaults serve the expectation only. The save below gets the undefined fields as they
    // are, and has to find 108 and 3,500 by itself from the twelve in a carton.
    const { stock = 108, costPrice = 3_500, loss } = typing
    await openTestBusiness({ catalog: [tenDaysOld] })
    await saveProduct({ ...cups, unit: 'حبة', ...typing }, undefined, { unitsInOne: 12 })
    expect(productNow()).toMatchObject({ unit: 'حبة', stock, costPrice })
    expect(balances().inventoryLoss ?? 0).toBe(loss)
    await expectStockToHold()
  },
)

// No unitsInOne is given here, so the two costs have to tell it: 75,000 / 3,000 = 25 kilos in a
// sack, and ten sacks are 250. With 248 typed, 2 × 3,000 is lost; with 252 the same amount is
// gained, which shows as a negative loss.
it.each([
  { found: 'two kilos too few', stock: 248, loss: 6_000 },
  { found: 'two kilos too many', stock: 252, loss: -6_000 },
])('books $found where only their cost tells how many a sack held', async ({ stock, loss }) => {
  await openTestBusiness({ catalog: [{ ...tenDaysOld, unit: 'شوال', stock: 10, costPrice: 75_000 }] })
  await saveProduct({ ...cups, unit: 'كيلو', stock, costPrice: 3_000 })
  expect(balances()).toMatchObject({ inventory: stock * 3_000, inventoryLoss: loss })
  await expectStockToHold()
})

// The unit hardly changes, or not at all, but the nine were boxes. Stock and cost, typed by hand,
// fit the pack of twelve: 9 × 12 = 108 and 42,000 / 12 = 3,500. So it is no find of 99 pieces, and
// the worth stays at 378,000 with no gain or loss.
it.each([
  { was: undefined, unit: 'حبة' },
  { was: undefined, unit: '' },
  { was: 'حبة', unit: 'حبة' },
])('counts the pieces of boxes that were entered as such: "$was", and now "$unit"', async ({ was, unit }) => {
  const packs = [{ unit: 'علبة', per: 12 }]
  await openTestBusiness({ catalog: [{ ...tenDaysOld, unit: was, packs }] })
  await saveProduct({ ...cups, unit, stock: 108, costPrice: 3_500 })
  expect(productNow()).toMatchObject({ stock: 108, costPrice: 3_500, salePrice: cartons.salePrice, packs })
  expect(balances()).toEqual({ inventory: 378_000, openingEquity: -378_000 })
  await expectStockToHold()
})

/**
 * Holds the same nine cartons at the same cost as the product above, so that goods from a bill can
 * be measured against goods that were simply entered.
 */
const bill = aPurchase({
  id: 'bill',
  date: isoDay(),
  goodsTotal: 378_000,
  total: 378_000,
  items: [aPurchaseItem({ qty: 9, unitCost: 42_000, landedUnitCost: 42_000 })],
})

// The same typing can mean different things by where the goods came from: a correction on the
// first day, a loss later, a change beside a bill, or first goods where there were none. One save
// must choose the same meaning as two.
describe.each([
  { goods: 'from today', product: { ...cartons, createdAt: daysAgo(0) }, bills: [] },
  { goods: 'from an earlier day', product: tenDaysOld, bills: [] },
  { goods: 'from a purchase', product: { ...cartons, stock: 0, costPrice: 0 }, bills: [bill] },
  { goods: 'that never were there', product: { ...tenDaysOld, stock: 0 }, bills: [] },
])('$goods', ({ product, bills }) => {
  const open = async () => {
    // The opening names 378,000 of goods, the worth of the nine cartons. The expense is money
    // already spent on goods, which the case with boughtBy points to as the source of what was
    // added.
    await openTestBusiness({
      settings: { opening: { date: isoDay(), cash: 0, bank: 0, stock: 378_000 } },
      catalog: [product],
      expenses: [anExpense({ id: 'goods', amount: 500_000, date: isoDay(), stockPurchase: true })],
    })
    // Saved through the real function instead of laid into the data, so that stock and cost reach
    // the empty product by way of the bill.
    for (const each of bills) await savePurchase(each)
  }
  // The cost anchor and the goods of the opening are compared too, since two ways may show the
  // same stock and cost and still differ in what later saves would start from.
  const books = () => ({
    shelf: [productNow()?.stock, productNow()?.costPrice, productNow()?.costAnchor],
    balances: balances(),
    opening: goodsOfOpening(getData()),
  })

  // The added case goes up instead of down: 110 pieces are two more than 108, and boughtBy says
  // which expense paid for them.
  it.each([...typings, { typed: 'more that were bought', stock: 110, costPrice: 4_000, boughtBy: 'goods' }])(
    'come to the same as if $typed was typed after the unit',
    async ({ stock, costPrice, ...goods }) => {
      const boughtBy = 'boughtBy' in goods ? goods.boughtBy : undefined
      await open()
      await saveProduct({ ...cups, unit: 'حبة', stock, costPrice }, undefined, { unitsInOne: 12, boughtBy })
      // Has to be read before the business is opened again, which puts fresh data in the place of
      // these.
      const atOnce = books()
      await expectStockToHold()
      await open()
      await saveProduct({ ...cups, unit: 'حبة' }, undefined, { unitsInOne: 12 })
      await saveProduct({ ...cups, stock, costPrice }, undefined, { boughtBy })
      expect(atOnce).toEqual(books())
    },
  )
})

// In the slip, the cost of a piece was typed for a carton: 3,500 instead of 42,000. In two cases
// the quantity is wrong as well, 200 instead of 20. Sales, a bill and a loss follow before it is
// noticed, and putting it right has to reach back through all of them.
it.each([
  { slip: 'quantity and cost', stock: 200, when: 'together with the unit', isAtOnce: true },
  { slip: 'quantity and cost', stock: 200, when: 'after the unit', isAtOnce: false },
  { slip: 'the cost', stock: 20, when: 'after the unit', isAtOnce: false },
])(
  'comes to the same as if all had been typed right, once a slip in $slip is put right $when',
  async ({ stock, isAtOnce }) => {
    // Moves the clock ahead by whole days and keeps the small steps, so that what follows in one
    // run still lies later. Going back to day 0 happens only where a new business is opened.
    const passDays = (days: number) =>
      jest.spyOn(Date, 'now').mockImplementation(() => clock() + days * DAY_MS + 10 * ++tick)
    const sell = (qty: number) => {
      // Takes the cost that the product shows at that moment. In the run with the slip this is a
      // wrong one, so the books of the sale have to be put right too.
      const line = anInvoiceLine({ productId: 'product', qty, costAtSale: productNow()?.costPrice })
      return saveInvoice(anInvoiceInput({ date: isoDay(), items: [line] }))
    }
    const ends = []
    // The first run types everything right and gives the measure for the second.
    for (const isWrong of [false, true]) {
      passDays(0)
      await openTestBusiness()
      const goods = isWrong ? { stock, costPrice: 3_500 } : { stock: 20, costPrice: 42_000 }
      await saveProduct({ ...cups, unit: 'كرتونة', trackStock: true, ...goods })
      const items = [aPurchaseItem({ qty: 9, unitCost: 48_000, landedUnitCost: 48_000 })]
      await savePurchase({ ...bill, goodsTotal: 432_000, total: 432_000, items })
      // After the bill there are nine more, so typing seven more says that two are gone. The loss
      // is two cartons in both runs, though the numbers typed are 27 and 207.
      await saveProduct({ ...cups, stock: goods.stock + 7 })
      await sell(3)
      passDays(2)
      // The true count on that day: 20 + 9 − 2 − 3 = 24 cartons, which are 288 pieces. In the
      // right run this is false, and spreading it adds nothing.
      const right = isWrong && { stock: 288, costPrice: 3_500 }
      const said = { isMistyped: isWrong, isCostMistyped: isWrong }
      await saveProduct({ ...cups, unit: 'حبة', ...(isAtOnce && right) }, undefined, {
        unitsInOne: 12,
        ...said,
      })
      await sell(36)
      passDays(3)
      // The 36 pieces sold since are off the count: 288 − 36 = 252.
      if (!isAtOnce && right) await saveProduct({ ...cups, ...right, stock: 252 }, undefined, said)
      ends.push([productNow()?.stock, productNow()?.costPrice, balances()])
      await expectStockToHold()
    }
    expect(ends[1]).toEqual(ends[0])
  },
)

// The cartons were right, so there is no slip that 105 could correct. Even with isMistyped the
// three pieces are lost at 3,500 each, and 105 × 3,500 = 367,500 remains.
it('loses pieces at their own cost, also where somebody takes them for mistyped with the cartons', async () => {
  await openTestBusiness({ catalog: [{ ...cartons, createdAt: daysAgo(3) }] })
  await saveProduct({ ...cups, unit: 'حبة' }, undefined, { unitsInOne: 12 })
  await saveProduct({ ...cups, stock: 105 }, undefined, { isMistyped: true })
  expect(productNow()).toMatchObject({ stock: 105, costPrice: 3_500 })
  expect(balances().inventory).toBe(367_500)
})

// Nine of ten cartons are left, or 108 pieces, and 105 are found. Deleting the sale brings back a
// carton of the old unit, so 12 pieces and not one: 105 + 12 = 117. The batch changes its cost
// along with the product, from 42,000 to 3,500.
it('takes a carton that was sold before for as many pieces, and shares the others out on their days', async () => {
  const soon = aBatch({ id: 'soon', opening: 10, expiresAt: '2099-01-01', unitCost: 42_000 })
  await openTestBusiness({ catalog: [{ ...tenDaysOld, stock: 10 }], batches: [soon] })
  const sold = anInvoiceLine({ productId: 'product', qty: 1, costAtSale: 42_000 })
  await saveInvoice(anInvoiceInput({ id: 'sale', items: [sold] }))
  await saveProduct({ ...cups, unit: 'حبة', stock: 105 }, undefined, { unitsInOne: 12 })
  await deleteInvoice('sale')
  expect(productNow()?.stock).toBe(117)
  expect(batchesNow().map(({ batch }) => batch.unitCost)).toEqual([3_500])
  await expectStockToHold()
})

// The other way round: the goods were pieces without a named unit, and 60 / 12 = 5 cartons. The
// batch has to shrink with them, or the days would hold more than the shelf.
it('shares cartons out on their days where the goods had no unit before', async () => {
  const soon = aBatch({ id: 'soon', opening: 60, expiresAt: '2099-01-01' })
  await openTestBusiness({
    catalog: [{ ...tenDaysOld, unit: undefined, stock: 60, costPrice: 0 }],
    batches: [soon],
  })
  await saveProduct({ ...cups, unit: 'كرتونة' }, undefined, { unitsInOne: 1 / 12 })
  expect(productNow()?.stock).toBe(5)
  expect(batchesNow()).toMatchObject([{ left: 5 }])
  await expectStockToHold()
})

// One carton is sold from a shelf of one or of none, which leaves 0 or −1. The 105 found are
// counted from there, at 42,000 / 12, although no carton is left to carry that cost. The deleted
// sale gives back 12 in both cases.
it.each([
  { left: 'nothing', stock: 1 },
  { left: 'less than nothing', stock: 0 },
])(
  'counts $left of sold cartons by the piece, and what is found then at the cost of one',
  async ({ stock }) => {
    await openTestBusiness({ catalog: [{ ...tenDaysOld, stock }] })
    const sold = anInvoiceLine({ productId: 'product', qty: 1, costAtSale: 42_000 })
    await saveInvoice(anInvoiceInput({ id: 'sale', items: [sold] }))
    await saveProduct({ ...cups, unit: 'حبة', stock: 105 }, undefined, { unitsInOne: 12 })
    expect(productNow()).toMatchObject({ stock: 105, costPrice: 3_500 })
    expect(balances().inventory).toBe(367_500)
    await deleteInvoice('sale')
    expect(productNow()).toMatchObject({ stock: 117, costPrice: 3_500 })
    await expectStockToHold()
  },
)

// With no carton ever on the shelf, 105 pieces are no gain but the first goods, set against the
// opening equity. Typing 100 after that corrects these first goods, so both sides fall to 350,000
// and nothing is lost.
it('takes pieces for the first goods of a product that never had a carton', async () => {
  await openTestBusiness({ catalog: [{ ...tenDaysOld, stock: 0 }] })
  await saveProduct({ ...cups, unit: 'حبة', stock: 105 }, undefined, { unitsInOne: 12 })
  expect(balances()).toEqual({ inventory: 367_500, openingEquity: -367_500 })
  await saveProduct({ ...cups, stock: 100 })
  expect(balances()).toEqual({ inventory: 350_000, openingEquity: -350_000 })
  await expectStockToHold()
})

// The cost typed while nothing was there holds for the first ten pieces. Ten more at 3,000 make
// (40,000 + 30,000) / 20 = 3,500.
it('shares a cost that was typed over an empty shelf with what is bought after the first pieces', async () => {
  await openTestBusiness({ catalog: [{ ...tenDaysOld, stock: 0 }] })
  await saveProduct({ ...cups, unit: 'حبة', costPrice: 4_000 }, undefined, { unitsInOne: 12 })
  await saveProduct({ ...cups, stock: 10 })
  const items = [aPurchaseItem({ qty: 10, unitCost: 3_000, landedUnitCost: 3_000 })]
  await savePurchase({ ...bill, goodsTotal: 30_000, total: 30_000, items })
  expect(productNow()).toMatchObject({ stock: 20, costPrice: 3_500 })
})

// The deleted bill takes its cartons with it, so the ten pieces are first goods again: 10 × 3,500
// = 35,000 against the opening equity.
it('takes pieces for the first goods also where the cartons had come with a bill that was deleted', async () => {
  await openTestBusiness({ catalog: [{ ...tenDaysOld, stock: 0 }] })
  await savePurchase(bill)
  await saveProduct({ ...cups, unit: 'حبة' }, undefined, { unitsInOne: 12 })
  await deletePurchase('bill')
  await saveProduct({ ...cups, stock: 10 })
  expect(balances()).toEqual({ inventory: 35_000, openingEquity: -35_000 })
})

// Eight pieces to a tray. What is left untyped is turned: the limit 2 × 8 = 16, the yield 5 × 8 =
// 40, the extra cost 800 / 8 = 100, and the day covers 5 × 8 = 40 pieces. What is typed already
// counts in pieces and is taken as it stands, or it would be multiplied twice.
it('takes what is typed with the unit for that of the new one: a limit, a recipe, and a day for all goods', async () => {
  const dough = { lines: [{ productId: 'flour', qty: 4 }], yields: 5, extra: 800 }
  const trays = { ...tenDaysOld, unit: 'صينية', stock: 5, lowStockAt: 2, recipe: dough }
  const open = () =>
    openTestBusiness({
      settings: { modules: ['stock', 'batches'] },
      catalog: [trays, aProduct({ id: 'flour' })],
      batches: [],
    })
  const inPieces = { ...cups, unit: 'حبة', expiresAt: '2099-01-01' }
  await open()
  await saveProduct(inPieces, undefined, { unitsInOne: 8 })
  expect(productNow()).toMatchObject({ lowStockAt: 16, recipe: { yields: 40, extra: 100 } })
  expect(batchesNow()).toMatchObject([{ left: 40 }])
  await open()
  const typed = { stock: 50, lowStockAt: 2, recipe: { ...dough, yields: 5 } }
  await saveProduct({ ...inPieces, ...typed }, undefined, { unitsInOne: 8 })
  expect(productNow()).toMatchObject(typed)
  expect(batchesNow()).toMatchObject([{ left: 50 }])
})

// A factor below one makes the unit larger: 108 / 12 = 9, and 3,500 × 12 = 42,000. A factor of one
// is a new name for the same thing, and must leave no stock move behind.
it.each([
  { unit: 'كرتونة', unitsInOne: 1 / 12, stock: 9, costPrice: 42_000, was: 'smaller' },
  { unit: 'فنجان', unitsInOne: 1, stock: 108, costPrice: 3_500, was: 'only called something else' },
])('counts by $unit what was $was', async ({ unit, unitsInOne, stock, costPrice }) => {
  const pieces = { ...tenDaysOld, unit: 'حبة', stock: 108, costPrice: 3_500 }
  await openTestBusiness({ catalog: [pieces] })
  await saveProduct({ ...cups, unit }, undefined, { unitsInOne })
  expect(productNow()).toMatchObject({ unit, stock, costPrice })
  expect(getData().stockMoves).toHaveLength(unitsInOne === 1 ? 0 : 1)
  await expectStockToHold()
})

// 100 / 12 shows as 8.333, and 8.333 × 12 would give only 99.996. The way back must therefore not
// start from the rounded quantity. The same goes for the limit, and for the recipe that takes one
// piece.
it('finds each piece again once a wrong unit is put right', async () => {
  const recipe = { lines: [{ productId: 'product', qty: 1 }] }
  const pieces = { ...tenDaysOld, unit: 'حبة', stock: 100, costPrice: 3_500, lowStockAt: 10 }
  await openTestBusiness({ catalog: [pieces, aProduct({ id: 'set', trackStock: false, recipe })] })
  await saveProduct({ ...cups, unit: 'كرتونة' }, undefined, { unitsInOne: 1 / 12 })
  expect(productNow()).toMatchObject({ stock: 8.333, costPrice: 42_000 })
  await saveProduct({ ...cups, unit: 'حبة' }, undefined, { unitsInOne: 12 })
  expect(productNow()).toMatchObject({ stock: 100, costPrice: 3_500, lowStockAt: 10 })
  expect(productNow('set')).toMatchObject({ recipe })
  await expectStockToHold()
})

// 10 − 0.0735 = 9.9265 rolls, which are 992.65 metres. A quantity cut to three places before the
// change would miss this by some centimetres.
it('finds each centimetre again of which a roll has lost some', async () => {
  const roll = { ...tenDaysOld, unit: 'لفة', stock: 10, costAnchor: { qty: 10, cost: 42_000 } }
  await openTestBusiness({ catalog: [roll] })
  await saveInvoice(anInvoiceInput({ items: [anInvoiceLine({ productId: 'product', qty: 0.0735 })] }))
  await laterMoment()
  await saveProduct({ ...cups, unit: 'متر' }, undefined, { unitsInOne: 100 })
  expect(productNow()?.stock).toBe(992.65)
  await expectStockToHold()
})

// The recipes were written while the product counted boxes under the name of pieces. A whole 1 was
// meant as one cup and stays, but half of something can only be half a box: 0.5 × 12 = 6. Both
// ways of telling the boxes apart have to read them alike.
it.each([
  { said: 'by the answer that boxes were counted', countedBy: { unit: 'علبة', per: 12 }, typed: {} },
  { said: 'by hand', countedBy: undefined, typed: { stock: 108, costPrice: 3_500 } },
])('takes one cup for a coffee, and half a box, once boxes are told from pieces $said', async (told) => {
  const packs = [{ unit: 'علبة', per: 12 }]
  const coffee = (id: string, qty: number) =>
    aProduct({ id, trackStock: false, recipe: { lines: [{ productId: 'product', qty }] } })
  await openTestBusiness({
    catalog: [{ ...tenDaysOld, unit: 'حبة' }, coffee('cup', 1), coffee('party', 0.5)],
  })
  await saveProduct({ ...cups, unit: 'حبة', packs, ...told.typed }, undefined, { countedBy: told.countedBy })
  expect(productNow()).toMatchObject({ stock: 108, costPrice: 3_500 })
  const taken = ['cup', 'party'].map((id) => productNow(id)?.recipe?.lines[0]?.qty)
  expect(taken).toEqual([1, 6])
})

// The expected pair is the code of the piece, then that of the box. The product's code was scanned
// from the boxes counted so far, so it moves to a box that has none. A box with its own code keeps
// it, and the old one stays on the piece.
it.each([
  { code: 'none', own: {}, becomes: [undefined, '200'] },
  { code: 'another', own: { barcode: '300' }, becomes: ['200', '300'] },
])(
  'keeps the barcode of boxes on the box, or on the piece where the box has $code',
  async ({ own, becomes }) => {
    await openTestBusiness({ catalog: [{ ...tenDaysOld, unit: 'حبة', barcode: '200' }] })
    const packs = [{ unit: 'علبة', per: 12, ...own }]
    await saveProduct({ ...cups, unit: 'حبة', packs }, undefined, { countedBy: { unit: 'علبة', per: 12 } })
    expect([productNow()?.barcode, productNow()?.packs?.[0]?.barcode]).toEqual(becomes)
  },
)

// A roll holds 160 square metres, so a banner takes 1.15 / 160 = 0.0071875 of it. Rounded like a
// stock quantity, that would be 0.007 and a hundred banners would use too little. As it is they
// take 115 metres, and 320 − 115 = 205 are left.
it('takes as much of a roll for each banner as it took by the metre, also once it is counted by the metre again', async () => {
  const recipe = { lines: [{ productId: 'product', qty: 1.15 }] }
  const metres = { ...tenDaysOld, unit: 'متر مربع', stock: 320, costPrice: 10_000 }
  await openTestBusiness({ catalog: [metres, aProduct({ id: 'banner', trackStock: false, recipe })] })
  await saveProduct({ ...cups, unit: 'لفة' }, undefined, { unitsInOne: 1 / 160 })
  const banner = () => storedRow('catalog', 'banner')
  expect(banner()?.recipe?.lines).toMatchObject([{ qty: 0.0071875 }])
  const sold = anInvoiceLine({ productId: 'banner', qty: 100 })
  await saveInvoice(anInvoiceInput({ id: 'sale', items: [sold] }))
  await saveProduct({ ...cups, unit: 'متر مربع' }, undefined, { unitsInOne: 160 })
  expect(banner()).toMatchObject({ recipe })
  expect(productNow()?.stock).toBe(205)
  await expectStockToHold()
})

// The 30 are the first goods that anybody counts, and are pieces already: 30 × 3,500 = 105,000.
// The carton lives on as a pack of twelve with the barcode it had, and the recipe's half a carton
// becomes six pieces.
it('counts goods by the piece also where nobody follows their quantity, and begins to follow that in one save', async () => {
  const recipe = { lines: [{ productId: 'product', qty: 0.5 }] }
  const set = aProduct({ id: 'set', trackStock: false, recipe })
  const untracked = { ...tenDaysOld, stock: 0, trackStock: false, barcode: '200' }
  await openTestBusiness({ catalog: [untracked, set] })
  const typed = { ...cups, unit: 'حبة', trackStock: true, stock: 30 }
  await saveProduct(typed, undefined, { unitsInOne: 12 })
  const packs = [{ unit: 'كرتونة', per: 12, barcode: '200' }]
  expect(productNow()).toMatchObject({ stock: 30, costPrice: 3_500, packs })
  expect(productNow('set')?.recipe?.lines).toMatchObject([{ qty: 6 }])
  expect(balances()).toEqual({ inventory: 105_000, openingEquity: -105_000 })
  await expectStockToHold()
})

describe('pieces that were sold by the carton before anybody counted them', () => {
  // The quantity 1 means the unit in use at that moment: a carton before countPieces, a single
  // piece after it. The cost is 0, as nobody has told one yet.
  const sellOne = (id: string) => {
    const items = [anInvoiceLine({ productId: 'product', qty: 1, costAtSale: 0 })]
    return saveInvoice(anInvoiceInput({ id, date: isoDay(), items }))
  }
  const takeBack = (invoiceId: string) =>
    createCustomerReturn(
      { customerId: 'customer-1', customerName: 'سالم' },
      { allocations: [{ invoiceId, lineIndex: 0, qty: 1 }] },
    )
  const countPieces = (typed = {}) =>
    saveProduct({ ...cups, unit: 'حبة', ...typed }, undefined, { unitsInOne: 12 })
  const buyPieces = (id: string) => {
    const items = [aPurchaseItem({ qty: 108, unitCost: 3_500, landedUnitCost: 3_500 })]
    return savePurchase({ ...bill, id, items, newProducts: newProducts([]) })
  }
  beforeEach(() =>
    openTestBusiness({
      catalog: [{ ...tenDaysOld, trackStock: false, stock: 0, costPrice: 0 }],
      customers: [aCustomer()],
    }),
  )

  it('leave the shelf that begins with their first bill, and are uncounted again without it', async () => {
    await sellOne('sale')
    await countPieces()
    // The bill brings 108 pieces, of which the carton sold before takes 12, so 96 stay. That gives
    // 12 × 3,500 = 42,000 as cost of sales and 96 × 3,500 on the shelf. The second round shows
    // that deleting the first bill left nothing that would change the same result.
    for (const id of ['first', 'second']) {
      await buyPieces(id)
      expect(productNow()).toMatchObject({ trackStock: true, stock: 96, costPrice: 3_500 })
      expect(balances()).toMatchObject({ cogs: 42_000, inventory: 336_000 })
      await expectStockToHold()
      await deletePurchase(id)
      expect(productNow()).toMatchObject({ trackStock: false, stock: 0, costPrice: 0 })
      expect(balances().cogs ?? 0).toBe(0)
    }
  })

  it('are whole cartons where one comes back, before they are counted or after, and where a sale leaves the trash', async () => {
    for (const id of ['first', 'second', 'third', 'deleted']) await sellOne(id)
    await deleteInvoice('deleted')
    await countPieces()
    await takeBack('first')
    // Three cartons are sold and not deleted, 36 pieces. The quantity sold is shown less what came
    // back: 36 − 12 = 24.
    expect(productFile('product', getData(), isoDay())).toMatchObject({ qtySold: 24, qtyReturned: 12 })
    await buyPieces('bill')
    // 108 − 24 = 84. The next return adds a carton's 12 pieces, and the sale from the trash takes
    // 12 again, though both were written as one. In the end two cartons remain sold: 24 × 3,500 =
    // 84,000.
    expect(productNow()?.stock).toBe(84)
    await takeBack('second')
    expect(productNow()?.stock).toBe(96)
    await restoreTrash(await storedTrash())
    expect(productNow()).toMatchObject({ stock: 84, costPrice: 3_500 })
    expect(balances()).toMatchObject({ cogs: 84_000, inventory: 294_000 })
    await expectStockToHold()
  })

  it('have the cost of a carton that is told later, and come back as one, also once they are one with others', async () => {
    await sellOne('sale')
    await countPieces({ costPrice: 3_500 })
    await applyCostToPastSales('product', 3_500)
    expect(balances().cogs).toBe(42_000)
    // Sold after the change, so this is a single piece and adds only 3,500 to the 42,000 of the
    // carton.
    await sellOne('pieces')
    await saveProduct({
      id: 'double',
      name: 'كوب',
      unit: 'حبة',
      trackStock: true,
      stock: 24,
      costPrice: 3_500,
    })
    // The merged product has to keep knowing that the old sale was a carton. It is the first one
    // named that remains, and one carton taken back brings its 24 to 36.
    await mergeProducts('double', 'product')
    await applyCostToPastSales('double', 3_500)
    expect(balances().cogs).toBe(45_500)
    await takeBack('sale')
    await settleCounts()
    expect(productNow('double')?.stock).toBe(36)
    await expectStockToHold()
  })
})

// Five boxes were entered as five pieces, and one was sold. Typing 48 at 3,500 by hand says what
// they were: 4 × 12 pieces. The old sale must then count as twelve pieces, and a new cost of 4,000
// reaches it as well: 12 × 4,000 = 48,000.
it('takes a box for as many pieces on papers and lists from before, where it was entered as one and put right by hand', async () => {
  const boxes = { ...cartons, unit: 'حبة', stock: 5, packs: [{ unit: 'كرتونة', per: 12 }], barcode: '200' }
  const list = (id: string, price: number) =>
    ({ id, name: id, kind: 'group', prices: { product: price } }) as const
  await openTestBusiness({
    catalog: [{ ...boxes, createdAt: daysAgo(0), salePrice: 60_000 }],
    priceLists: [list('of boxes', 54_000), list('of pieces', 4_600)],
  })
  const sold = anInvoiceLine({ productId: 'product', qty: 1, costAtSale: 42_000 })
  await saveInvoice(anInvoiceInput({ id: 'sale', date: isoDay(), items: [sold] }))
  await saveProduct({ ...cups, stock: 48, costPrice: 3_500, salePrice: 5_000 })
  expect(balances()).toMatchObject({ cogs: 42_000, inventory: 168_000 })
  expect(piecesNow({ invoiceId: 'sale', lineIndex: 0 }, getData())).toMatchObject({
    each: 12,
    pack: 'كرتونة',
  })
  await saveProduct({ ...cups, costPrice: 4_000 })
  expect(balances()).toMatchObject({ cogs: 48_000, inventory: 192_000 })
  await deleteInvoice('sale')
  const { packs, barcode } = boxes
  expect(productNow()).toMatchObject({ stock: 60, costPrice: 4_000, salePrice: 5_000, packs, barcode })
  // The first list held the price of a box, 54,000 / 12 = 4,500. The second, at 4,600, was that of
  // a piece already, and dividing it too would ruin it.
  const prices = getData().priceLists?.map((each) => each.prices?.product)
  expect(prices).toEqual([4_500, 4_600])
  await expectStockToHold()
})

describe('packs that turn out to hold more', () => {
  // Growing from 3 to 4.5 makes each pack half as large again, so the shelf grows by half of what
  // it holds: 9 becomes 13.5. The money paid stays the same, and the cost of one falls.
  const packOf = (per: number) => ({ unit: 'صندوق', per })
  const resize = () =>
    saveProduct({ ...cups, packs: [packOf(4.5)] }, undefined, { growth: (productNow()?.stock ?? 0) / 2 })
  const shelf = () => [productNow()?.stock, productNow()?.costPrice, balances().inventory ?? 0]

  it.each([
    { goods: 'counted', trackStock: true },
    { goods: 'uncounted', trackStock: false },
  ])('leave the shelf with the only bill of $goods goods, and come back with it', async ({ trackStock }) => {
    const packs = [packOf(3)]
    await openTestBusiness({ catalog: [{ ...tenDaysOld, trackStock, stock: 0, costPrice: 0, packs }] })
    const items = bill.items.map((item) => ({ ...item, packUnit: 'صندوق', packQty: 3 }))
    await savePurchase({ ...bill, items, newProducts: newProducts([]) })
    await resize()
    // What the shelf has grown by since is a part of them.
    await saveProduct({ ...cups, unit: 'حبة' }, undefined, { unitsInOne: 10 })
    // 13.5 × 10 = 135 pieces, and 378,000 / 135 = 2,800 each. The growth belongs to the bill, so
    // deleting it must leave nothing behind, and restoring it must bring back 135 and not the 90
    // that the paper alone would give.
    expect(shelf()).toEqual([135, 2_800, 378_000])
    await deletePurchase('bill')
    expect(shelf()).toEqual([0, 0, 0])
    await restoreTrash(await storedTrash())
    expect(shelf()).toEqual([135, 2_800, 378_000])
    await expectStockToHold()
  })

  // With no new cost the nine cartons' worth is shared by 13.5, which makes 28,000 each. Where
  // 30,000 is typed, it holds for the grown quantity: 13.5 × 30,000 = 405,000. A pause in counting
  // must change neither quantity nor worth.
  it.each([
    { typed: 'nothing, and nobody counts them for a while', costs: [42_000], isPaused: true, worth: 378_000 },
    { typed: 'their first cost late', costs: [0, 30_000], isPaused: false, worth: 405_000 },
    { typed: 'it again while nobody counts them', costs: [42_000, 30_000], isPaused: true, worth: 405_000 },
    { typed: 'another on their first day', costs: [42_000, 30_000], days: 0, worth: 405_000 },
  ])('are worth in the books what the shelf says: $typed', async ({ costs, isPaused, days = 10, worth }) => {
    const [first = 0, costPrice] = costs
    await openTestBusiness({ catalog: [{ ...cartons, createdAt: daysAgo(days), costPrice: first }] })
    await resize()
    if (isPaused) await saveProduct({ ...cups, trackStock: false })
    await saveProduct({ ...cups, costPrice, trackStock: true })
    expect(shelf()).toEqual([13.5, worth / 13.5, worth])
    await expectStockToHold()
  })
})

// The books are closed through today, so a count of 8 instead of 9 is refused. The new name would
// need no stock move, but it belongs to the same save and must not be stored without the rest.
it('writes nothing of another unit where the quantity beside it is refused', async () => {
  await openTestBusiness({ catalog: [tenDaysOld], settings: { booksClosedThrough: isoDay() } })
  const input = { ...cups, unit: 'علبة', stock: 8 }
  await expect(saveProduct(input, undefined, { unitsInOne: 1 })).rejects.toThrow()
  expect(productNow()).toEqual(expect.objectContaining({ unit: 'كرتونة', stock: 9 }))
})
