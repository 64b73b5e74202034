/*
 * Runs purchase bills through the ledger and checks what they leave behind: stock, average cost,
 * batches, numbered devices, site issues, supplier entries and the costs written on sales. A test
 * business is opened before each test, and the steps of a test share its state, writing with the
 * real save and delete functions and reading back with getData and storedRow. Bills are built with
 * the same default id, so saving a second one edits the first unless the test passes another id.
 * Expected costs follow a moving average: 10 bags held at 2,000 and 10 bought at 4,000 make 20 at
 * 3,000. Where goods moved, expectStockToHold often closes the test as a general check beside the
 * exact figures.
 */
import { newProducts } from '@/books/catalogue/newProducts'
import { laterMoment, saveProduct } from '@/books/catalogue/saveProduct'
import { deleteSupplier } from '@/books/parties/suppliers'
import { deleteProject } from '@/books/projects/projects'
import { saveSiteIssue } from '@/books/projects/siteIssues'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice, restoreInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { adjustStock, saveCount } from '@/books/stock/adjustments'
import { liveBatchesNow } from '@/books/stock/batches'
import { deleteUnit } from '@/books/stock/serialUnits'
import { putLateSoldCosts } from '@/books/stock/soldCosts'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { writeOffStock } from '@/books/stock/writeOffs'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { qtyOfPacks } from '@/core/catalogue/packs'
import { ACCOUNT } from '@/core/money/chart'
import { anExpense } from '@/core/money/testing/fixtures'
import { aProject } from '@/core/projects/testing/fixtures'
import type { MistypedCost, Purchase, PurchaseItem } from '@/core/purchases/purchase'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoice, anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { movesNow } from '@/core/stock/recounts'
import { movesGoods, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import {
  aProduct,
  aPurchase,
  aPurchaseItem,
  aRecipe,
  aSerialUnit,
  aStockMove,
} from '@/core/stock/testing/fixtures'
import type { TrashItem } from '@/core/trash/trashItem'
import { addDays, DAY_MS, type IsoDay, type IsoTime, isoDay, isoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import * as freshness from '@/store/live/freshness'
import { getData, storedRow } from '@/store/state/snapshot'
import { beginFirstLoad, cancelFirstLoad } from '@/store/sync/progress'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deletePurchase } from './deletePurchase'
import { setPurchaseDelivery } from './delivery'
import { savePurchaseReturn } from './purchaseReturns'
import { type PurchaseInput, savePurchase } from './savePurchase'

/**
 * A line that carries this day gets a batch of its own. Tests that need a batch to draw from, or
 * an expiry day on the product, add it, and the others leave it out.
 */
const expiresAt = '2030-01-01'

/**
 * Ten at 4,000 is chosen to go with the ten at 2,000 that the business opens with, so that the
 * average comes out at 3,000. Tests that change the price often pass landedUnitCost along with
 * unitCost, so that the two agree.
 */
const tenBags = (fields: Partial<PurchaseItem> = {}) => aPurchaseItem({ qty: 10, unitCost: 4_000, ...fields })

/**
 * The goods total is worked out from the lines, so a test that changes a quantity or a price keeps
 * a consistent bill. The fields are spread last and win over it. The serial is left out because
 * saving gives the bill its number.
 */
function aBill(items: readonly PurchaseItem[] = [tenBags()], fields: Partial<Purchase> = {}): Purchase {
  const goodsTotal = sumOf(items, ({ qty, unitCost }) => qty * unitCost)
  return aPurchase({ serial: undefined, items, goodsTotal, ...fields })
}

/**
 * Reads the stored row anew at each call. A result that was kept from before an edit is the older
 * state, which the tests of outdated forms use on purpose.
 */
const saved = () => storedRow('purchases', 'purchase')

// The opening ten bags have a cost but no stock move, which is why tests can expect stockMoves to
// hold the moves of their bills alone. The service is untracked and lets tests check that such
// lines leave the stock untouched.
beforeEach(() =>
  openTestBusiness({
    catalog: [
      aProduct({ stock: 10, costPrice: 2_000 }),
      aProduct({ id: 'service', trackStock: false, stock: 0 }),
    ],
    suppliers: [aSupplier({ id: 'supplier' })],
    projects: [aProject({ id: 'villa', name: 'الفيلا' })],
  }),
)

// Some tests begin a first load and leave it unfinished to see what is refused meanwhile. Ending
// it here keeps that waiting state out of the next test.
afterEach(cancelFirstLoad)

// The sale of 1 May leaves 9 bags at 2,000. With ten at 40,000 the average is 418,000 / 19 =
// 22,000, and after the correction 58,000 / 19, about 3,053. The two later sales follow it, the
// one from before the bill stays at 2,000, and the one saved as written keeps its 9,000.
it('corrects what its goods cost in the sales since then, except where the cost was typed', async () => {
  const sell = (date: string, costAtSale?: number) => {
    const items = [anInvoiceLine({ productId: 'product', qty: 1, costAtSale })]
    return saveInvoice(anInvoiceInput({ date, items, asWritten: costAtSale !== undefined }))
  }
  const bill = (unitCost: number) =>
    aBill([tenBags({ unitCost, landedUnitCost: unitCost })], { date: '2024-05-02' })
  const before = await sell('2024-05-01')
  await savePurchase(bill(40_000))
  const mistaken = productNow()?.costPrice
  const sales = [await sell('2024-05-03'), await sell('2024-05-05'), await sell('2024-05-05', 9_000)]

  await savePurchase(bill(4_000))
  const corrected = productNow()?.costPrice
  expect(corrected).toBeLessThan(mistaken ?? 0)
  const costs = [before, ...sales].map((id) => storedRow('invoices', id)?.items[0]?.costAtSale)
  expect(costs).toEqual([2_000, corrected, corrected, 9_000])
  await expectStockToHold()
})

type Step = { readonly does: 'sell' | 'buy'; readonly qty: number; readonly daysAgo: number }

// The steps stand in the order of typing, while daysAgo gives the day they belong to. Quantities
// differ within a case because the ids are made from them: two sales of the same quantity would
// overwrite each other.
it.each<{ what: string; held: number; typed: readonly Step[] }>([
  {
    what: 'sold',
    held: 120,
    typed: [
      { does: 'sell', qty: 100, daysAgo: 0 },
      { does: 'buy', qty: 72, daysAgo: 2 },
    ],
  },
  {
    what: 'sold before anybody had typed where they came from',
    held: 0,
    typed: [
      { does: 'sell', qty: 50, daysAgo: 0 },
      { does: 'buy', qty: 72, daysAgo: 2 },
    ],
  },
  {
    what: 'sold in a week that was typed at its end',
    held: 120,
    typed: [
      { does: 'sell', qty: 10, daysAgo: 6 },
      { does: 'sell', qty: 30, daysAgo: 3 },
      { does: 'sell', qty: 50, daysAgo: 0 },
      { does: 'buy', qty: 40, daysAgo: 2 },
      { does: 'buy', qty: 72, daysAgo: 4 },
    ],
  },
])('leaves goods that were $what as if their bills had not been typed late', async ({ held, typed }) => {
  // Opens its own business, so that the two orders of typing start from the same shelf. A sale
  // takes the cost known when it is typed: in the first case 3,500, though the 72 bags at 7,200
  // from two days before make it (120 × 3,500 + 72 × 7,200) / 192 = 4,887.5. The late bill has to
  // bring the sale to that figure. The price of 100 × qty gives bills of different size different
  // costs.
  const figuresAfter = async (steps: readonly Step[]) => {
    await openTestBusiness({ catalog: [aProduct({ stock: held, costPrice: held && 3_500 })] })
    for (const { does, qty, daysAgo } of steps) {
      const date = addDays(isoDay(), -daysAgo)
      const costAtSale = productNow()?.costPrice
      const items = [anInvoiceLine({ productId: 'product', qty, costAtSale })]
      if (does === 'sell') await saveInvoice(anInvoiceInput({ id: `sold-${qty}`, date, items }))
      else await savePurchase(aBill([tenBags({ qty, unitCost: 100 * qty })], { id: `bought-${qty}`, date }))
    }
    await expectStockToHold()
    const sold = getData().invoices?.map(({ items }) => items[0]?.costAtSale)
    return { sold, costPrice: productNow()?.costPrice, balances: balancesOf(journalOfLedger(getData())) }
  }
  // Sorts a copy from the oldest day to the newest, which is the order in which nothing is late.
  // Comparing the two runs checks sale costs, product cost and ledger balances without spelling
  // out figures that would have to be kept in step.
  const inTime = [...typed].sort((a, b) => b.daysAgo - a.daysAgo)
  expect(await figuresAfter(typed)).toEqual(await figuresAfter(inTime))
})

// The sale and its return are kept as they were before the late bill, like forms left open on a
// screen. The bill of the day before brings the average to 3,000. Saving the old copies afterwards
// must neither be refused nor write their old costs back, so the two lines of the sale and the one
// of the return end at 3,000, even the line that was changed from 9,000 to 8,000 in the old copy.
it('lets a sale and its return be saved that were open when it was typed late, at what their goods had cost', async () => {
  const date = isoDay()
  const items = [2_000, 9_000].map((costAtSale) =>
    anInvoiceLine({ productId: 'product', qty: 3, costAtSale }),
  )
  const invoiceId = await saveInvoice(anInvoiceInput({ date, items, asWritten: true }))
  const allocations = [{ invoiceId, lineIndex: 0, qty: 1 }]
  await createCustomerReturn({ customerId: 'customer-1', customerName: 'سالم' }, { allocations })
  const opened = getData().invoices ?? []
  await savePurchase(aBill([tenBags()], { date: addDays(date, -1) }))
  for (const invoice of opened) {
    const typed = invoice.items.map((line) =>
      line.costAtSale === 9_000 ? { ...line, costAtSale: 8_000 } : line,
    )
    await saveInvoice({ ...invoice, items: typed, opened: { invoice, paid: 0 } })
  }
  const costs = getData().invoices?.flatMap((invoice) => invoice.items.map(({ costAtSale }) => costAtSale))
  expect(costs?.sort()).toEqual([3_000, 3_000, 3_000])
  await expectStockToHold()
})

// Ten at 2,000 and ten at 40,000 average 21,000, which the sale takes. Deleting the bill brings
// the sale down to 2,000, and restoring it from the trash brings back exactly 21,000, so the two
// operations have to undo each other on the sale as well.
it('leaves the sales since then as if it had never been, when it is deleted, and takes them back with it', async () => {
  const bill = aBill([tenBags({ unitCost: 40_000, landedUnitCost: 40_000 })])
  await savePurchase(bill)
  const costAtSale = productNow()?.costPrice
  const line = anInvoiceLine({ productId: 'product', qty: 1, costAtSale })
  const sale = await saveInvoice(anInvoiceInput({ date: bill.date, items: [line] }))
  const costNow = () => storedRow('invoices', sale)?.items[0]?.costAtSale

  await deletePurchase(bill.id)
  expect(costNow()).toBe(2_000)
  await restoreTrash(await storedTrash())
  expect(costNow()).toBe(costAtSale)
  await expectStockToHold()
})

// The supplier is taken out of the bill before it is typed anew, so the second one differs in id
// and in supplier. The average is 2,500 and 15 bags are sold, more than the ten that remain
// without the bill. The sale must still end at 2,500, with stock and cost as before, so the new
// bill has to fill the place of the deleted one.
it('leaves the sales since then as they were, when it is deleted and typed anew for another supplier', async () => {
  const { supplierId, ...bill } = aBill([tenBags({ unitCost: 3_000, landedUnitCost: 3_000 })])
  await savePurchase({ ...bill, supplierId })
  const costAtSale = productNow()?.costPrice
  const line = anInvoiceLine({ productId: 'product', qty: 15, costAtSale })
  const sale = await saveInvoice(anInvoiceInput({ date: bill.date, items: [line] }))
  const before = productNow()

  await deletePurchase(bill.id)
  await savePurchase({ ...bill, id: 'anew' })
  expect(storedRow('invoices', sale)?.items[0]?.costAtSale).toBe(costAtSale)
  expect(productNow()).toMatchObject({ stock: before?.stock, costPrice: before?.costPrice })
})

// Two boxes of 5 are 10 pieces at 4,000; once a box holds 20 they are 40 at 1,000, and the bill's
// money stays 40,000. The growth of 30 is the difference between 40 and 10. The sale is made while
// the bill is deleted, and typing it anew gives (20,000 + 40,000) / 50 = 1,200, with 10 + 40 - 5 =
// 45 pieces left.
it('costs what was sold meanwhile, when it is typed anew after its boxes turned out to hold more', async () => {
  const boxes = (per: number) => [{ unit: 'علبة', per }]
  const resize = (per: number, growth?: number) =>
    saveProduct({ id: 'product', name: 'أرز', packs: boxes(per) }, undefined, { growth }).then(laterMoment)
  const bill = (per: number) => {
    const cost = { unitCost: 20_000 / per, landedUnitCost: 20_000 / per }
    return aBill([tenBags({ qty: 2 * per, packUnit: 'علبة', packQty: 2, ...cost })], { date: isoDay() })
  }
  await resize(5)
  await savePurchase(bill(5))
  await laterMoment()
  await resize(20, 30)
  await deletePurchase('purchase')
  const line = anInvoiceLine({ productId: 'product', qty: 5, costAtSale: productNow()?.costPrice })
  const sale = await saveInvoice(anInvoiceInput({ date: isoDay(), items: [line] }))
  await savePurchase({ ...bill(20), id: 'anew' })
  const average = (10 * 2_000 + 40 * 1_000) / 50
  expect(storedRow('invoices', sale)?.items[0]?.costAtSale).toBe(average)
  expect(productNow()).toMatchObject({ stock: 45, costPrice: average })
  await expectStockToHold()
})

// Once the wrong bill is gone, 10 at 2,000 and 10 at 3,000 remain, so the sale costs 2,500. The
// later bill has the same day and the same goods, but must not be taken for the deleted one typed
// anew: counted into the sale it would give 100,000 / 30, about 3,333.
it.each([
  { of: 'a bill that was typed twice', wrong: 3_000 },
  { of: 'a wrong bill beside the right one', wrong: 30_000 },
])(
  'leaves the sales since then as they were also where only $of was deleted, and more is bought',
  async ({ wrong }) => {
    const bill = (unitCost: number) =>
      aBill([tenBags({ unitCost, landedUnitCost: unitCost })], { date: isoDay() })
    await savePurchase({ ...bill(wrong), id: 'wrong' })
    await savePurchase(bill(3_000))
    await deletePurchase('wrong')
    const costAtSale = productNow()?.costPrice
    const line = anInvoiceLine({ productId: 'product', qty: 10, costAtSale })
    const sale = await saveInvoice(anInvoiceInput({ date: isoDay(), items: [line] }))
    await savePurchase({ ...bill(5_000), id: 'more', supplierId: 'other' })
    expect(storedRow('invoices', sale)?.items[0]?.costAtSale).toBe(costAtSale)
    await expectStockToHold()
  },
)

// Without the bill only 10 bags cover a sale of 15, so 5 are sold short. When the goods come back
// under the next day, those 5 cost 3,000 and the other 10 stay at 2,000: 35,000 / 15, rounded to
// 2,333. The call of putLateSoldCosts before that settles the sale as if no bill would follow.
it('tells sales what those goods had cost that they took short, when it is typed anew for another day', async () => {
  const bill = aBill([tenBags({ unitCost: 3_000, landedUnitCost: 3_000 })])
  await savePurchase(bill)
  const costAtSale = productNow()?.costPrice
  const line = anInvoiceLine({ productId: 'product', qty: 15, costAtSale })
  const sale = await saveInvoice(anInvoiceInput({ date: bill.date, items: [line] }))
  await deletePurchase(bill.id)
  await putLateSoldCosts()
  await savePurchase({ ...bill, id: 'next', date: addDays(bill.date, 1) })
  const right = Math.round((10 * 2_000 + 5 * 3_000) / 15)
  expect(storedRow('invoices', sale)?.items[0]?.costAtSale).toBe(right)
})

// Differs from the case before in that the single bag sold is covered by the shelf. Nothing was
// taken short, so the bill of the next day has nothing to tell the sale, which keeps its 2,000.
it('is a delivery of its own when it comes a day after another of the same goods was deleted', async () => {
  const bill = aBill([tenBags({ unitCost: 3_000, landedUnitCost: 3_000 })])
  await savePurchase(bill)
  await deletePurchase(bill.id)
  const costAtSale = productNow()?.costPrice
  const line = anInvoiceLine({ productId: 'product', qty: 1, costAtSale })
  const date = addDays(bill.date, 1)
  const sale = await saveInvoice(anInvoiceInput({ date, items: [line] }))
  await savePurchase({ ...bill, id: 'next', date })
  expect(storedRow('invoices', sale)?.items[0]?.costAtSale).toBe(costAtSale)
})

describe('what was counted, typed or written off before its bill is corrected', () => {
  const bill = (unitCost: number) => savePurchase(aBill([tenBags({ unitCost, expiresAt })]))
  const count = (counted: number) => saveCount([{ productId: 'product', counted }])
  // Reads the value of the goods twice, once from the products and once from the journal, together
  // with the loss account. Comparing shelf with inventory shows whether a correction reached both
  // sides; a change that reprices the moves but not the product, or the reverse, makes them part.
  const books = () => {
    const balances = balancesOf(journalOfLedger(getData()))
    const [inventory = 0, lost = 0] = [ACCOUNT.inventory, ACCOUNT.inventoryLoss].map((id) => balances.get(id))
    return { shelf: stockValue(getData().catalog), inventory, lost }
  }

  // In each case left and lost add up to the ten bags of the bill, after going through a count, a
  // hand adjustment or a write-off. Where two counts follow each other the last decides: 12 and
  // then 9 is one bag lost, not a gain of two and a loss of three at different costs.
  it.each([
    { what: 'missing', work: () => count(8), left: 8, lost: 2 },
    { what: 'missing at first', work: () => count(8).then(() => count(10)), left: 10, lost: 0 },
    { what: 'too many at first', work: () => count(12).then(() => count(9)), left: 9, lost: 1 },
    { what: 'taken out by hand', work: () => adjustStock('product', -3), left: 7, lost: 3 },
    {
      what: 'broken, of one batch',
      // The batch gets its id when the bill is saved, so it has to be looked up when the work
      // runs; read while the table is built, it would not exist yet.
      work: () => {
        const batchId = getData().batches?.[0]?.id
        return writeOffStock({ productId: 'product', batchId, qty: 2, kind: 'damaged' })
      },
      left: 8,
      lost: 2,
    },
  ])('goes at the right cost, and back to the first: $what', async ({ work, left, lost }) => {
    // With nothing on the shelf beforehand, the bill is the one source of the goods, and each
    // figure is a plain product of quantity and cost. For a count of 8 at 100,000 that is 800,000
    // on the shelf and 200,000 lost.
    await seed({ catalog: [aProduct({ stock: 0, costPrice: 0 })] })
    await bill(1_000_000)
    await work()
    // Goes down, through a cost of zero and back to the first price. At zero the share of each
    // move can no longer be derived from its value, so the return to 1,000,000 shows that
    // quantities, and not amounts, carry the correction.
    for (const cost of [1_000_000, 100_000, 33_333, 0, 1_000_000]) {
      await bill(cost)
      expect(books()).toEqual({ shelf: left * cost, inventory: left * cost, lost: lost * cost })
    }
    await deletePurchase('purchase')
    await restoreTrash(await storedTrash())
    expect(books()).toMatchObject({ inventory: left * 1_000_000, lost: lost * 1_000_000 })
  })

  // The sale lies before the second bill but is edited after it. The shelf then holds 10 - 3 + 10
  // = 17, and the count of 12 takes 5 away. After the correction the average is 107,000 / 17,
  // which is not a whole number, so shelf and ledger are compared with a small tolerance instead
  // of exactly.
  it('follows its bill, though a sale from before was edited meanwhile', async () => {
    await seed({ catalog: [aProduct({ stock: 0, costPrice: 0 })] })
    const buy = (id: string, date: IsoDay, unitCost: number) =>
      savePurchase({ ...aBill([tenBags({ unitCost })], { date }), id })
    const sell = (qty: number) => {
      const items = [anInvoiceLine({ productId: 'product', qty, costAtSale: 1_000 })]
      return saveInvoice(anInvoiceInput({ id: 'sale', date: '2024-05-02', items }))
    }
    await buy('first', '2024-05-01', 1_000)
    await sell(2)
    await buy('next', '2024-05-03', 100_000)
    await sell(3)
    await count(12)
    await buy('next', '2024-05-03', 10_000)
    const { shelf, inventory } = books()
    expect(Math.abs(shelf - inventory)).toBeLessThan(20)
  })

  it('keeps a cost that was typed with the goods', async () => {
    // Nobody counts a shelf and types its goods within one millisecond.
    const clock = Date.now
    // The original clock was kept in a variable first, since calling Date.now inside its own
    // replacement would never end. Each reading is one millisecond further ahead, which gives the
    // bill, the count and the typed cost a clear order.
    let tick = 0
    jest.spyOn(Date, 'now').mockImplementation(() => clock() + ++tick)
    await seed({ catalog: [aProduct({ stock: 0, costPrice: 0 })] })
    await bill(1_000_000)
    await count(0)
    await saveProduct({ id: 'product', name: 'أرز', costPrice: 70_000, stock: 5 })
    await bill(100_000)
    // The five bags typed by hand stay at 70,000, or 350,000. The count had taken out the ten of
    // the bill, now worth 1,000,000, and the five that were typed in come back through the same
    // loss account, which leaves 650,000.
    expect(books()).toEqual({ shelf: 350_000, inventory: 350_000, lost: 1_000_000 - 350_000 })
  })
})

it('leaves the dishes sold since then as if it had been right from the start', async () => {
  const costsAfter = async (...bills: readonly number[]) => {
    await openTestBusiness({
      catalog: [
        aProduct({ id: 'coffee', stock: 0, costPrice: 0 }),
        aProduct({ id: 'milk', costPrice: 4_000 }),
        aProduct({
          id: 'foam',
          trackStock: false,
          recipe: aRecipe({ milk: 0.5, coffee: 0.25 }, { extra: 30 }),
        }),
        aProduct({ id: 'cup', trackStock: false, recipe: aRecipe({ coffee: 0.5, foam: 1 }, { extra: 250 }) }),
      ],
    })
    const cup = anInvoiceLine({ productId: 'cup', qty: 2 })
    const beans = anInvoiceLine({ productId: 'coffee', addOn: true })
    let sale = ''
    for (const unitCost of bills) {
      const bought = tenBags({ productId: 'coffee', unitCost, landedUnitCost: unitCost })
      await savePurchase(aBill([bought], { date: '2024-05-02' }))
      const items = [cup, { ...cup, omit: ['milk'] }, { ...beans, costAtSale: unitCost }, cup]
      // Assigns once, so the sale is made after the first bill and not repeated after the second.
      // In the run with two bills it is thus written at the wrong price of 400,000, and the second
      // bill has to correct it, recipe included.
      sale ||= await saveInvoice(anInvoiceInput({ date: '2024-05-03', items }))
    }
    await expectStockToHold()
    return storedRow('invoices', sale)?.items.map(({ costAtSale, recipe }) => ({ costAtSale, recipe }))
  }
  const right = await costsAfter(40_000)
  expect(right?.map(({ costAtSale }) => costAtSale)).toEqual([32_280, 30_280, 40_000, 32_280])
  expect(await costsAfter(400_000, 40_000)).toEqual(right)
})

// The two cases make the stock grow and shrink: five boxes go from 100 pieces to 120, or from 200
// down to 115. A rule that holds in one direction alone would fail here.
describe.each([
  { goods: 'boxes that hold more than was said', before: 20, after: 24 },
  { goods: 'boxes that hold fewer', before: 40, after: 23 },
])('five $goods', ({ before, after }) => {
  const packOf = (per: number) => ({ unit: 'علبة', per })
  // The box costs 46,000 whatever it holds, so five boxes are worth 230,000 and the price of a
  // piece follows from the size. The batch id is read from the stored bill, so that saving again
  // keeps the same batch, and foundAt says that a count had already found these goods.
  const buyBoxes = (per: number, fields: Partial<PurchaseInput> = {}, foundAt?: IsoTime) => {
    const unitCost = 46_000 / per
    const { batchId } = saved()?.items[0] ?? {}
    const boxes = { qty: 5 * per, packUnit: 'علبة', packQty: 5 }
    const item = { ...boxes, unitCost, landedUnitCost: unitCost, expiresAt, batchId, foundAt }
    return savePurchase({ ...aBill([aPurchaseItem(item)], { createdAt: undefined }), ...fields })
  }
  // Growth is what the stock gains by the new size, not the new stock: 100 × 24 / 20 - 100 = 20,
  // and 200 × 23 / 40 - 200 = -85. The stock is read before saving, because the formula needs the
  // pieces as they were counted until then.
  const resize = async () => {
    await laterMoment()
    const product = { id: 'product', name: 'أرز', packs: [packOf(after)] }
    const stock = productNow()?.stock ?? 0
    await saveProduct(product, undefined, { growth: (stock * after) / before - stock })
  }

  beforeEach(() =>
    seed({ catalog: [aProduct({ unit: 'حبة', stock: 0, costPrice: 0, packs: [packOf(before)] })] }),
  )

  // The product is resized first, and the bill then saved with the new size, the old one and the
  // new one again. If the bill applied the resizing a second time, 120 would become 144; if the
  // old size won, it would fall back to 100. The value stays at 230,000 throughout.
  it('are counted anew once, though they are put right on the product and then on their bill', async () => {
    await buyBoxes(before)
    await resize()
    for (const per of [after, before, after]) {
      await buyBoxes(per)
      expect(productNow()).toMatchObject({ stock: 5 * after })
      expect(liveBatchesNow('product')).toMatchObject([{ left: 5 * after }])
      expect(stockValue(getData().catalog)).toBe(230_000)
      await expectStockToHold()
    }
    // Makes the box the unit of the product, so that 120 pieces at 1/24 are 5 boxes. The moves
    // that count now are summed, which shows that the history was converted as well and not just
    // the stock on the product.
    await saveProduct({ id: 'product', name: 'أرز', unit: 'علبة' }, undefined, { unitsInOne: 1 / after })
    const { stockMoves } = getData()
    expect(sumOf(movesNow(movesOfProduct('product', stockMoves), stockMoves), ({ qty }) => qty)).toBe(5)
    await deletePurchase('purchase')
    expect(productNow()?.stock).toBe(0)
  })

  // The count had found the 100 or 200 pieces before their bill was typed. Its time is passed with
  // the bill, which then tells where those goods came from instead of adding them again; otherwise
  // the shelf would hold twice as many.
  it('are as many as they were where somebody had counted them before their bill came', async () => {
    await saveCount([{ productId: 'product', counted: 5 * before }])
    const foundAt = getData().stockMoves?.[0]?.shelfCount?.at
    await buyBoxes(before, {}, foundAt)
    await resize()
    await buyBoxes(after, {}, foundAt)
    expect(productNow()?.stock).toBe(5 * after)
    await expectStockToHold()
  })

  // Two bills brought boxes, one for the shelf and one that passed through to the site. Saving the
  // site bill with the new size changes what went to the site, while the boxes on the shelf,
  // already resized on the product, must not grow again.
  it('leave those alone that stood there when their bill had sent them to a site', async () => {
    const toSite = { id: 'site', projectId: 'villa', delivery: 'site' } as const
    await buyBoxes(before)
    await buyBoxes(before, toSite)
    await resize()
    await buyBoxes(after, toSite)
    expect(productNow()?.stock).toBe(5 * after)
    await expectStockToHold()
  })
})

describe('a sale that comes in after the correction', () => {
  const bags = (cost: number) => tenBags({ unitCost: cost, landedUnitCost: cost })
  const bill = (cost: number) => aBill([bags(cost)], { date: '2024-05-02' })
  // Places an invoice and its move straight into the books, without saveInvoice, as if another
  // phone had sent them. The move is marked as made offline unless the fields say otherwise. The
  // date is read from the merged move so that both rows agree, and the id counts the invoices
  // there are, which keeps several late sales apart.
  const cameIn = async (costAtSale: number, fields: Partial<StockMove> = {}) => {
    const move = { date: '2024-05-03', offline: true, createdAt: isoTime(), ...fields } as const
    const { date } = move
    const id = `late-${getData().invoices?.length}`
    const items = [anInvoiceLine({ productId: 'product', costAtSale })]
    await seed({
      invoices: [anInvoice({ id, date, items, customerId: undefined })],
      stockMoves: [aStockMove({ id, invoiceId: id, qty: -1, reason: 'sale', ...move })],
    })
    return id
  }
  const costIn = (id: string) => storedRow('invoices', id)?.items[0]?.costAtSale

  // The bill passes through prices that give averages of 21,000, 3,500 and 3,000, so a phone may
  // have known any of these. The offline sales are corrected whatever cost they carry, even 9,000;
  // the one without the mark carries 21,000, which the first price had produced. For the last, (19
  // - 4) × 3,053 + 10 × 3,500 is 80,795, over 25 bags 3,231.8. A sale in a closed period keeps its
  // cost.
  it('takes what its goods cost on its day, whatever its phone had known', async () => {
    for (const cost of [40_000, 5_000, 4_000]) await savePurchase(bill(cost))
    await savePurchase({ ...bill(3_500), id: 'next', date: '2024-05-20' })
    const late = [
      await cameIn(21_000, { date: '2024-05-01' }),
      await cameIn(21_000),
      await cameIn(3_500),
      await cameIn(9_000),
      await cameIn(21_000, { offline: undefined }),
      await cameIn(21_000, { date: '2024-05-21' }),
    ]
    await putLateSoldCosts()
    // 9 bags at 2 and 10 at 4 dinars, then 15 of those and 10 at 3.5.
    expect(late.map(costIn)).toEqual([2_000, 3_053, 3_053, 3_053, 3_053, 3_231.8])

    await seed({ settings: { booksClosedThrough: '2024-05-03' } })
    const closed = await cameIn(21_000)
    await putLateSoldCosts()
    expect(costIn(closed)).toBe(21_000)
  })

  // The sale is in the trash while the bill is corrected, so the correction cannot reach it there.
  // Restoring it has to look up the cost anew: 60,000 / 20 = 3,000 in place of the stored 21,000.
  it('takes it also when it comes back from the trash', async () => {
    await savePurchase(bill(40_000))
    const sold = await cameIn(21_000, { offline: undefined })
    const deletion = await deleteInvoice(sold)
    await savePurchase(bill(4_000))
    if (deletion) await restoreInvoice(deletion)
    expect(costIn(sold)).toBe(3_000)
  })

  // Here the return of the customer is the row in the trash when the bill arrives. The goods then
  // go back to the supplier, and the bill is saved again unchanged. Neither step may lose the
  // correction, so the restored return has to agree with its sale at 3,000.
  it('takes it with what came back of it, though the bill was saved again once its goods had been sent back', async () => {
    const nobody = { customerId: undefined, customerName: '' }
    const items = [anInvoiceLine({ productId: 'product', qty: 2 })]
    const sold = await saveInvoice(anInvoiceInput({ date: '2024-05-03', items, ...nobody }))
    const allocations = [{ invoiceId: sold, lineIndex: 0, qty: 1 }]
    await createCustomerReturn(nobody, { allocations })
    const backId = getData().invoices?.find(({ type }) => type === 'return')?.id ?? ''
    const deletion = await deleteInvoice(backId)
    await savePurchase(bill(4_000))
    await savePurchaseReturn({ date: isoDay(), supplierId: 'supplier', items: [bags(4_000)] })
    await savePurchase({ ...bill(4_000), note: 'وصلت كاملة' })
    if (deletion) await restoreInvoice(deletion)
    expect([sold, backId].map(costIn)).toEqual([3_000, 3_000])
  })

  // The shelf starts empty, so no older goods soften the cost and the sale has to take the full
  // 4,000 of the new bill, though that has another id than the bill it was sold from.
  it('takes what a bill says that is typed in the place of a deleted one', async () => {
    await seed({ catalog: [aProduct({ id: 'product', stock: 0, costPrice: 0 })] })
    await savePurchase(bill(40_000))
    const sold = await cameIn(40_000, { offline: undefined })
    await deletePurchase('purchase')
    await savePurchase({ ...bill(4_000), id: 'anew' })
    await putLateSoldCosts()
    expect(costIn(sold)).toBe(4_000)
  })

  it('takes what its goods cost without that purchase, when it was deleted', async () => {
    await savePurchase(bill(40_000))
    await deletePurchase('purchase')
    const late = await cameIn(21_000)
    await putLateSoldCosts()
    expect(costIn(late)).toBe(2_000)
  })

  // While the server counts as not fresh, the deletion goes through but leaves the sale at 21,000.
  // Once the mocks are lifted, putLateSoldCosts does the part that was put off and brings it to
  // 2,000.
  it('follows a purchase that was deleted without a line once the line is back', async () => {
    await savePurchase(bill(40_000))
    const sold = await cameIn(21_000, { offline: undefined })
    jest.spyOn(freshness, 'isServerFresh').mockReturnValue(false)
    await deletePurchase('purchase')
    expect(costIn(sold)).toBe(21_000)
    jest.restoreAllMocks()
    await putLateSoldCosts()
    expect(costIn(sold)).toBe(2_000)
  })

  // The correction waits on the bill in soldCosts: one entry serves the three sales. The older
  // form has an entry for each invoice and is put in by hand, since saving no longer writes it.
  // Both have to be applied, and the field has to be gone afterwards, or the same correction would
  // be waiting again.
  it.each([
    { how: 'with one entry for any number of them' },
    { how: 'with the entry of each that an older version had written', isOlder: true },
  ])('lets a purchase corrected without a line tell its sales later, $how', async ({ isOlder }) => {
    await savePurchase(bill(40_000))
    const sold = []
    for (const _ of [1, 2, 3]) sold.push(await cameIn(21_000, { offline: undefined }))
    jest.spyOn(freshness, 'isServerFresh').mockReturnValue(false)
    await savePurchase(bill(4_000))
    jest.restoreAllMocks()
    expect(saved()?.soldCosts).toHaveLength(1)
    const soldCosts = sold.map((invoiceId) => ({ invoiceId, productId: 'product', from: 21_000, to: 3_000 }))
    if (isOlder) await seed({ purchases: [aPurchase({ ...saved(), soldCosts })] })
    expect(sold.map(costIn)).toEqual([21_000, 21_000, 21_000])
    await putLateSoldCosts()
    expect(sold.map(costIn)).toEqual([3_000, 3_000, 3_000])
    expect(saved()).not.toHaveProperty('soldCosts')
  })

  // The first dish costs what its recipe says, 0.5 × 21,000 + 250 = 10,750, so it follows its
  // ingredient to 0.5 × 3,000 + 250 = 1,750. The second was sold at 9,000, which the recipe does
  // not explain, and is therefore left alone.
  it.each([
    { what: 'a dish that was sold without a line', fields: { offline: true as const } },
    { what: 'any dish, after a correction without a line', fields: { note: 'قهوة' } },
  ])('corrects $what by its ingredient, unless its cost is not that of its recipe', async ({ fields }) => {
    for (const cost of [40_000, 4_000]) await savePurchase(bill(cost))
    const recipe = { uses: [{ productId: 'product', qty: 0.5, cost: 21_000 }], absorbed: 250 }
    const items = [10_750, 9_000].map((costAtSale) => anInvoiceLine({ productId: 'cup', costAtSale, recipe }))
    const move = { invoiceId: 'dishes', qty: -1, reason: 'sale', date: '2024-05-03', ...fields } as const
    await seed({
      invoices: [anInvoice({ id: 'dishes', date: '2024-05-03', items })],
      stockMoves: [aStockMove(move)],
    })
    await putLateSoldCosts()
    const costs = storedRow('invoices', 'dishes')?.items.map(({ costAtSale }) => costAtSale)
    expect(costs).toEqual([1_750, 9_000])
  })

  // The typed cost holds from the day of typing onwards: the sale of today gets 9,000, and the one
  // of 3 May gets the average of its own day, 3,000, although it carried 9,000 itself.
  it('takes the cost that was typed for the product, once that was typed', async () => {
    await savePurchase(bill(40_000))
    await saveProduct({ id: 'product', name: 'أرز', costPrice: 9_000 })
    await savePurchase(bill(4_000))
    const late = [await cameIn(21_000, { date: isoDay() }), await cameIn(9_000)]
    await putLateSoldCosts()
    expect(late.map(costIn)).toEqual([9_000, 3_000])
  })

  // The two mistaken costs lie on either side of the limit, 61 and 59 days back, and differ by the
  // number of days so that each sale matches exactly one. The older sale keeps its 21,061, the
  // other goes to 3,000. Saving the bill again drops the expired entry but must not renew the date
  // of the recent one, or the waiting would never end.
  it('is awaited for 60 days, however often the bill is saved meanwhile', async () => {
    const [old, recent] = [61, 59].map((days) => ({
      productId: 'product',
      cost: 21_000 + days,
      correctedAt: isoTime(Date.now() - days * DAY_MS),
    })) as [MistypedCost, MistypedCost]
    await savePurchase(bill(4_000))
    await seed({ purchases: [{ ...bill(4_000), mistypedCosts: [old, recent] }] })
    const late = [
      await cameIn(old.cost, { createdAt: old.correctedAt }),
      await cameIn(recent.cost, { createdAt: recent.correctedAt }),
    ]
    await putLateSoldCosts()
    expect(late.map(costIn)).toEqual([old.cost, 3_000])
    await savePurchase({ ...bill(4_000), note: 'وصلت كاملة' })
    expect(saved()?.mistypedCosts).toEqual([recent])
  })
})

// The ten on the shelf have no cost of their own. Averaged in as zero they would send the new
// goods out at 2,000; instead the bill's 4,000 counts for them too. The second save edits the same
// bill, and the site follows it to 5,000.
it('sends goods to a site at the cost that it tells of those on the shelf as well', async () => {
  await openTestBusiness({ catalog: [aProduct({ stock: 10, costPrice: 0 })], projects: [aProject()] })
  await savePurchase({ ...aBill([tenBags()], { projectId: aProject().id }), delivery: 'site' })
  expect(getData().siteIssues).toMatchObject([{ lines: [{ qty: 10, unitCost: 4_000 }] }])
  await savePurchase(aBill([tenBags({ unitCost: 5_000, landedUnitCost: 5_000 })]))
  expect(getData().siteIssues).toMatchObject([{ lines: [{ qty: 10, unitCost: 5_000 }] }])
  await expectStockToHold()
})

// The refusal comes before anything is written, so neither the bill nor a move may be left behind
// by the failed save.
it('waits for the products, without which its goods would never reach the shelf', async () => {
  beginFirstLoad(['catalog'])
  await expect(savePurchase(aBill())).rejects.toThrow('لم تكتمل قراءة الأصناف')
  expect(getData()).toMatchObject({ purchases: [], stockMoves: [] })
})

// Four of the ten bags are back in the store, so the bill can shrink to four but not to three, and
// it can be neither deleted nor moved. At four the site holds none of them net, and the shelf has
// its first 10 and the 4 that came back.
it('stays as it is while a part of what it sent to a site is back in the store', async () => {
  const bill = (qty: number) => aBill([tenBags({ qty })], { projectId: 'villa' })
  await savePurchase({ ...bill(10), delivery: 'site' })
  await saveSiteIssue({ projectId: 'villa', direction: 'back', lines: [{ productId: 'product', qty: 4 }] })

  const cameBack = 'رجع من هذا الوارد جزء من الموقع للمخزن'
  await expect(deletePurchase('purchase')).rejects.toThrow(cameBack)
  await expect(setPurchaseDelivery('purchase', 'villa', 'store')).rejects.toThrow(cameBack)
  await expect(savePurchase(bill(3))).rejects.toThrow(cameBack)
  await savePurchase(bill(4))
  expect(productNow()?.stock).toBe(14)
  await expectStockToHold()
})

// Five pieces of a bag of 24 make a fraction that no decimal writes out in full, and two equal
// lines add it up twice. The deletion must not mistake a rounding remainder for goods that are
// still out.
it('is deleted with all that it sent to a site, single pieces of a bag as well', async () => {
  const pieces = tenBags({ qty: qtyOfPacks(5, { per: 1 / 24 }) })
  await savePurchase({ ...aBill([pieces, pieces], { projectId: 'villa' }), delivery: 'site' })
  await deletePurchase('purchase')
  expect(getData()).toMatchObject({ purchases: [], siteIssues: [] })
})

describe('a purchase for the store', () => {
  // The line with no quantity and the untracked service make no move, and the service gets no
  // batch despite its expiry day. The edit gives (10 × 2,000 + 30 × 4,000) / 40 = 3,500, not a sum
  // of both versions. The typed serial 77 is ignored, since a bill keeps the number it was given.
  it('brings stock in at its cost; an edit replaces that, and a deletion takes it back', async () => {
    await savePurchase(aBill([tenBags(), tenBags({ qty: 0 }), tenBags({ productId: 'service', expiresAt })]))
    expect(productNow()).toMatchObject({ stock: 20, costPrice: 3_000 })
    expect(getData()).toMatchObject({ stockMoves: [{ qty: 10, purchaseId: 'purchase' }], batches: [] })

    await savePurchase(aBill([tenBags({ qty: 30 })], { serial: 77 }))
    expect(productNow()).toMatchObject({ stock: 40, costPrice: 3_500 })
    expect(saved()?.serial).toBe(1)
    await expectStockToHold()

    await deletePurchase('purchase')
    expect(productNow()).toMatchObject({ stock: 10, costPrice: 2_000 })
    expect(getData()).toMatchObject({ purchases: [], trail: [{ docId: 'purchase' }] })
    expect(getData().stockMoves?.filter(movesGoods)).toEqual([])
  })

  // Bill, sale and second bill share a day: 20 bags come to be, 20 go, and ten at 9,000 remain. If
  // saving again moved the first bill or the sale to the end of the day, bags at 4,000 would mix
  // into that average.
  it('keeps its place in the day, so that what is opened and saved again leaves the average cost alone', async () => {
    const sale = anInvoiceInput({
      id: 'sale',
      date: aPurchase().date,
      items: [anInvoiceLine({ productId: 'product', qty: 20 })],
    })
    await savePurchase(aBill())
    await saveInvoice(sale)
    await savePurchase(aBill([tenBags({ unitCost: 9_000 })], { id: 'later' }))
    expect(productNow()).toMatchObject({ stock: 10, costPrice: 9_000 })

    await saveInvoice(sale)
    await savePurchase(aBill())
    expect(productNow()).toMatchObject({ stock: 10, costPrice: 9_000 })
  })

  // Both calls start before either has finished. The second has to see what the first wrote, so
  // that one serial is used, the goods come in once and the trail gets one entry.
  it('counts once when a double tap saves or deletes it twice', async () => {
    await Promise.all([savePurchase(aBill()), savePurchase(aBill())])
    expect([productNow()?.stock, saved()?.serial]).toEqual([20, 1])
    await Promise.all([deletePurchase('purchase'), deletePurchase('purchase')])
    expect([productNow()?.stock, getData().trail?.length]).toEqual([10, 1])
  })

  it.each([{ role: 'accountant' }, { role: 'cashier', grants: { seeCost: true } }] as const)(
    'may be entered and deleted by an $role who sees costs',
    async ({ role, ...row }) => {
      await continueAs(role, row)
      await savePurchase(aBill([tenBags({ expiresAt })]))
      expect(productNow()).toMatchObject({ stock: 20, costPrice: 3_000, expiresAt })
      await deletePurchase('purchase')
      expect(productNow()).toMatchObject({ stock: 10, costPrice: 2_000 })
      expect(productNow()).not.toHaveProperty('expiresAt')
    },
  )

  // The second save names no bank account and keeps the stored one because the method is still
  // bank; under cheque it is dropped. The reference is trimmed, and its Arabic digits are stored
  // as 12.
  it('keeps its reference, and its bank account for as long as the method stays', async () => {
    await savePurchase(aBill(undefined, { method: 'bank', bankAccountId: 'wahda', supplierRef: ' ١٢ ' }))
    await savePurchase(aBill(undefined, { method: 'bank' }))
    expect(saved()).toMatchObject({ bankAccountId: 'wahda', supplierRef: '12' })
    await savePurchase(aBill(undefined, { method: 'cheque' }))
    expect(saved()).not.toHaveProperty('bankAccountId')
  })

  // The new date in June is open, but the stored bill lies in the closed period. Both days have to
  // be checked, or an edit could take a bill out of closed books.
  it('cannot be moved out of a closed period, nor deleted from it', async () => {
    await savePurchase(aBill())
    await seed({ settings: { booksClosedThrough: '2024-05-01' } })
    await expect(savePurchase(aBill(undefined, { date: '2024-06-01' }))).rejects.toThrow('الدفاتر مقفلة')
    await expect(deletePurchase('purchase')).rejects.toThrow('الدفاتر مقفلة')
  })

  // A new bill replaces nothing and can be taken at once. An edit or a deletion has to take back
  // the former moves, which are not known before they have arrived.
  it('is not edited or deleted before its moves have arrived, though a new one is taken', async () => {
    beginFirstLoad(['stockMoves'])
    await savePurchase(aBill())
    await expect(savePurchase(aBill())).rejects.toThrow('لم تكتمل قراءة حركات المخزون بعد')
    await expect(deletePurchase('purchase')).rejects.toThrow('لم تكتمل قراءة حركات المخزون بعد')
    expect(productNow()?.stock).toBe(20)
  })

  // The supplier was paid 8,000 dollars at 6, or 48,000, for a bill that counts them at 5, or
  // 40,000. The 8,000 between is the exchange entry. When the bill passes to another supplier the
  // payment no longer settles it, so the entry has to go.
  it("settles its supplier's payments in dollars again, also when it passes to another supplier", async () => {
    const paid = { supplierId: 'supplier', currency: 'USD', rate: 6, amountForeign: 8_000, amount: 48_000 }
    await seed({ expenses: [anExpense({ ...paid, date: '2024-06-01' })] })
    const inDollars = aBill(undefined, { currency: 'USD', rate: 5, owedForeign: 8_000 })

    await savePurchase(inDollars)
    expect(getData().entries).toMatchObject([{ kind: 'fx', partyId: 'supplier', amount: 8_000 }])
    await savePurchase({ ...inDollars, supplierId: 'another' })
    expect(getData().entries).toEqual([])
  })

  // The first bill owes 8,000 dollars and 12,000 are paid, which leaves 4,000 ahead at a rate of
  // 5, or 20,000. The next bill takes them at 4, or 16,000, and the difference of 4,000 is booked
  // under that bill.
  it('makes an exchange difference with what an earlier bill had paid ahead for it', async () => {
    const inDollars = { currency: 'USD', owedForeign: 8_000 }
    await savePurchase(aBill(undefined, { ...inDollars, rate: 5, paid: 60_000, paidForeign: 12_000 }))
    const cheaper = [tenBags({ unitCost: 3_200 })]
    await savePurchase(aBill(cheaper, { ...inDollars, rate: 4, id: 'next', date: '2024-06-01' }))
    expect(getData().entries).toMatchObject([{ kind: 'fx', batchId: 'next', amount: 4_000 }])
  })

  // A sold piece is still named by its invoice, and removing it would leave the sale pointing at
  // nothing. Only the piece that no sale names goes with the bill.
  it('takes its numbered pieces along, except those that a sale names', async () => {
    await savePurchase(aBill())
    await seed({
      serialUnits: ['sold', 'shelved'].map((id) => aSerialUnit({ id, purchaseId: 'purchase' })),
      invoices: [anInvoice({ items: [anInvoiceLine({ units: [{ id: 'sold', serial: 'SN1001' }] })] })],
    })
    await deletePurchase('purchase')
    expect(getData().serialUnits).toMatchObject([{ id: 'sold' }])
  })
})

describe('a purchase of numbered devices', () => {
  const phones = (qty: number, fields: Partial<Purchase> = {}) =>
    aBill([tenBags({ productId: 'phone', name: 'هاتف', qty })], fields)
  const numbered = (...serials: string[]) => [
    { productId: 'phone', entries: serials.map((serial) => ({ id: serial, serial })) },
  ]

  beforeEach(() => seed({ catalog: [aProduct({ id: 'phone', name: 'هاتف', serialized: true, stock: 0 })] }))

  // Two numbers for one device refuse the whole save, so neither the bill nor a number remains.
  // The pieces take their day of receipt from the bill.
  it('is written with their numbers or not at all, and once', async () => {
    await expect(savePurchase({ ...phones(1), received: numbered('SN01', 'SN02') })).rejects.toThrow('بقي 1')
    expect(getData()).toMatchObject({ purchases: [], serialUnits: [] })

    const bill = { ...phones(2), received: numbered('SN01', 'SN02') }
    await Promise.all([savePurchase(bill), savePurchase(bill)])
    expect(productNow('phone')?.stock).toBe(2)
    expect(getData().serialUnits).toMatchObject([
      { serial: 'SN01', purchaseId: 'purchase' },
      { serial: 'SN02', receivedOn: '2024-05-01' },
    ])
  })

  // Fewer numbers than devices are accepted, so three with two numbers can be saved. The quantity
  // may later come down to two, the number of registered pieces, but not below.
  it('keeps as many pieces as have numbers', async () => {
    await savePurchase({ ...phones(3), received: numbered('SN01', 'SN02') })
    await expect(savePurchase(phones(1))).rejects.toThrow('«هاتف» (2)، فلا تقل كميته عن ذلك.')
    await savePurchase(phones(2))
    expect(productNow('phone')?.stock).toBe(2)
  })

  // The phone was untracked when its first bill came, so that bill moved no stock. In one case a
  // new bill brings one more beside the numbered piece that is there, in the other the old bill is
  // saved with its second number. Both end at 2, and the ledger has to take in the earlier pieces
  // at the same value as the shelf.
  it.each([
    { what: 'with a new purchase', id: 'new', qty: 1 },
    { what: 'with those of the purchase that had brought it', id: 'old', qty: 2 },
  ])('begin to be counted $what, together with those that are there', async ({ id, qty }) => {
    const name = 'هاتف'
    await openTestBusiness({
      catalog: [aProduct({ id: 'phone', name, trackStock: false, stock: 0, costPrice: 3_000 })],
    })
    await savePurchase(phones(2, { id: 'old', date: isoDay() }))
    await saveProduct({ id: 'phone', name, serialized: true })
    await seed({ serialUnits: [aSerialUnit({ productId: 'phone', purchaseId: 'old', serial: 'SN01' })] })
    const received = numbered('SN02')
    await savePurchase({
      ...phones(qty, { id, date: isoDay() }),
      received,
      newProducts: newProducts([]),
    })
    expect(productNow('phone')).toMatchObject({ trackStock: true, stock: 2 })
    const books = balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)
    expect(books).toBe(stockValue(getData().catalog))
    await expectStockToHold()
  })
})

describe('a deleted purchase', () => {
  const received = [{ productId: 'phone', entries: [{ id: 'unit', serial: 'SN01' }] }]

  /** What the user sees of the books, without the stamps of whoever wrote last. */
  const shown = () => {
    const { purchases, stockMoves, batches, serialUnits, siteIssues, entries, suppliers, trail } = getData()
    const books = { purchases, stockMoves, batches, serialUnits, siteIssues, entries, suppliers, trail }
    const stamps = /^(updated|createdBy)/
    // The trip through JSON also drops undefined fields, so a row that lacks a field equals one
    // that holds it as undefined after coming back from the trash.
    return JSON.parse(JSON.stringify(books, (field, value) => (stamps.test(field) ? undefined : value)))
  }

  beforeEach(async () => {
    await seed({ catalog: [aProduct({ id: 'phone', name: 'هاتف', serialized: true, stock: 0 })] })
    const items = [tenBags({ expiresAt, batchCode: 'B7' }), tenBags({ productId: 'phone', qty: 2 })]
    await savePurchase({ ...aBill(items, { projectId: 'villa' }), received, delivery: 'site' })
  })

  // The amount in the trash is 10 × 4,000 + 2 × 4,000 = 48,000. The whole picture is compared with
  // the one taken before the deletion, so ids, batches and the site issue must return as they were
  // and not be made anew.
  it('comes back from the trash with its batches, its devices, its way to the site and its cost', async () => {
    const [before, product] = [shown(), productNow()]
    await deletePurchase('purchase')
    expect(getData()).toMatchObject({ purchases: [], batches: [], serialUnits: [], siteIssues: [] })

    const [item] = await storedTrash()
    expect(item).toMatchObject({ kind: 'purchase', label: 'فاتورة شراء #1', amount: 48_000 })
    expect((await restoreTrash([item as TrashItem])).refused).toEqual([])
    expect(shown()).toEqual(before)
    expect(productNow()).toMatchObject({ stock: product?.stock, costPrice: product?.costPrice })
    expect(await storedTrash()).toEqual([])
    await expectStockToHold()
  })

  // The serial was registered again under another bill, and restoring the old one would have it
  // twice, so the item is refused and stays in the trash. After that piece is deleted the same
  // item can be restored, and it recreates the supplier it needs.
  it('stays in the trash once its devices were entered anew, and opens the account of a supplier who is gone', async () => {
    await deletePurchase('purchase')
    await deleteSupplier('supplier')
    const phone = tenBags({ productId: 'phone', qty: 1 })
    const again = [{ productId: 'phone', entries: [{ id: 'again', serial: 'SN01' }] }]
    await savePurchase({ ...aBill([phone], { id: 'another', supplierId: undefined }), received: again })
    expect((await restoreTrash(await storedTrash())).refused).toMatchObject([
      { message: 'الرقم SN01 مسجّل من قبل على «هاتف».' },
    ])

    await deleteUnit('again')
    await restoreTrash(await storedTrash())
    expect(storedRow('suppliers', 'supplier')).toBeDefined()
    expect(getData().serialUnits).toMatchObject([{ id: 'unit' }])
  })
})

// The form passes along the row it was opened with, and the save compares that with the stored
// one. An outdated row is refused, the current one goes through, and a bill deleted meanwhile is
// reported as gone instead of being created again.
describe('a form that was opened before another device', () => {
  it('changed the purchase, or deleted it, does not overwrite that', async () => {
    await savePurchase(aBill())
    const opened = saved()
    await savePurchase(aBill([tenBags({ qty: 12 })]))
    await expect(savePurchase({ ...aBill(), opened })).rejects.toThrow('تغيّر هذا المستند في مكان آخر')
    await savePurchase({ ...aBill(), opened: saved() })
    expect(productNow()?.stock).toBe(20)

    const last = saved()
    await deletePurchase('purchase')
    await expect(savePurchase({ ...aBill(), opened: last })).rejects.toThrow('غير موجودة')
    expect(productNow()?.stock).toBe(10)
  })
})

// Saving the same bill twice must not open two accounts. The flag for a new supplier is an
// instruction to the save and is not stored on the bill.
it('opens the account of a new supplier', async () => {
  const bill = { ...aBill(undefined, { supplierId: 'new', supplierName: 'شركة إزمير' }), isNewSupplier: true }
  await savePurchase(bill)
  await savePurchase(bill)
  expect(storedRow('suppliers', 'new')?.name).toBe('شركة إزمير')
  expect(getData().suppliers).toHaveLength(2)
  expect(saved()).not.toHaveProperty('isNewSupplier')

  // Typed again while the list was still loading, he looks new.
  await savePurchase({ ...bill, id: 'second', supplierId: 'newer' })
  // The name matches a stored supplier, so the bill goes to his account, and the new id that was
  // typed is given up.
  expect(getData().suppliers).toHaveLength(2)
  expect(storedRow('purchases', 'second')?.supplierId).toBe('new')
})

describe('its batches', () => {
  let batchId: string | undefined

  beforeEach(async () => {
    await savePurchase(aBill([tenBags({ batchCode: ' B7 ', expiresAt })]))
    batchId = saved()?.items[0]?.batchId
  })

  // The edit passes the batch id, which keeps the batch while its day changes; the code goes
  // because the line no longer has one. Without a day and a code the batch is removed, and the
  // product loses its expiry day with it.
  it('keep their ids through an edit, and go when the line has no day or code', async () => {
    await savePurchase(aBill([tenBags({ batchId, expiresAt: '2031-01-01' })]))
    expect(getData().batches).toMatchObject([{ id: batchId, unitCost: 4_000, expiresAt: '2031-01-01' }])
    expect(getData().batches?.[0]).not.toHaveProperty('code')
    expect(productNow()?.expiresAt).toBe('2031-01-01')

    await savePurchase(aBill([tenBags({ batchId })]))
    expect(getData().batches).toEqual([])
    expect(productNow()).not.toHaveProperty('expiresAt')
  })

  // Two of the batch were written off, so it belongs to the history of its product. A line that
  // switches to tea has to get another batch, and the old one outlives even the deletion of the
  // bill.
  it('stay with their product once something was drawn from them', async () => {
    await seed({ catalog: [aProduct({ id: 'tea', stock: 0 })] })
    await writeOffStock({ productId: 'product', batchId, qty: 2, kind: 'damaged' })
    await savePurchase(aBill([tenBags({ productId: 'tea', batchId, expiresAt })]))
    expect(saved()?.items[0]?.batchId).not.toBe(batchId)

    await deletePurchase('purchase')
    expect(getData().batches).toMatchObject([{ id: batchId, productId: 'product' }])
    await expectStockToHold()
  })

  // The ten written off have to be found again by code and day, because the new lines carry no
  // batch id. Two lines of the same batch bring 12, of which 2 are left, while the shelf holds 10
  // + 12 - 10 = 12. If the write-off were forgotten, the batch would show 12.
  it.each([
    { what: 'bill is deleted and typed anew', remove: () => deletePurchase('purchase'), id: 'again' },
    { what: 'line is typed anew', remove: () => undefined, id: 'purchase' },
  ])('lack what was thrown away of them also once their $what', async ({ remove, id }) => {
    // Some had come for free.
    const lines = [tenBags({ batchCode: 'B7', expiresAt }), tenBags({ batchCode: 'B7', expiresAt, qty: 2 })]
    await writeOffStock({ productId: 'product', batchId, qty: 10, kind: 'expired' })
    await remove()
    await savePurchase(aBill(lines, { id }))
    expect(liveBatchesNow('product')).toMatchObject([{ left: 2 }])
    expect(productNow()?.stock).toBe(10 + 2)
    await expectStockToHold()
  })
})

describe('a purchase for a site', () => {
  const freeLine = aPurchaseItem({ productId: undefined, name: 'رمل', qty: 1, unitCost: 500 })

  beforeEach(() =>
    savePurchase({ ...aBill([tenBags(), freeLine], { projectId: 'villa' }), delivery: 'site' }),
  )

  // The bags come in and go out again at the average of 3,000, not at their own 4,000, so the
  // shelf keeps 10 at 3,000. The free line has no product and reaches the site as an amount. Where
  // the goods went is told by the site issue, since the bill stores no delivery; an edit to 30
  // resends them at 140,000 / 40 = 3,500.
  it('passes through the stock, and stays on the site through an edit', async () => {
    expect(getData().siteIssues).toMatchObject([{ lines: [{ qty: 10, unitCost: 3_000 }, { amount: 500 }] }])
    expect(getData().stockMoves).toContainEqual(
      expect.objectContaining({ qty: -10, unitCost: 3_000, note: 'صرف لمشروع الفيلا' }),
    )
    expect(productNow()).toMatchObject({ stock: 10, costPrice: 3_000 })
    expect(saved()).not.toHaveProperty('delivery')

    await savePurchase(aBill([tenBags({ qty: 30 })]))
    expect(getData().siteIssues).toMatchObject([
      { projectId: 'villa', lines: [{ qty: 30, unitCost: 3_500 }] },
    ])
    expect(productNow()?.stock).toBe(10)
    await expectStockToHold()

    await deletePurchase('purchase')
    expect(getData()).toMatchObject({ siteIssues: [], stockMoves: [] })
    expect(productNow()).toMatchObject({ stock: 10, costPrice: 2_000 })
  })

  // After the project is gone a bill saved without a project stays on its site, as the form can no
  // longer name it. Once it has gone to another project, saving without one takes the goods into
  // the store, which makes 10 + 10 = 20.
  it('stays on the site of a project that was deleted, and may still go to another', async () => {
    await deleteProject('villa')
    await savePurchase(aBill([tenBags({ qty: 30 })], { projectId: undefined }))
    expect(getData().siteIssues).toMatchObject([{ projectId: 'villa', lines: [{ qty: 30 }] }])
    expect(productNow()?.stock).toBe(10)

    await savePurchase(aBill([tenBags()], { projectId: 'tower' }))
    expect(getData().siteIssues).toMatchObject([{ projectId: 'tower', lines: [{ qty: 10 }] }])
    await savePurchase(aBill([tenBags()], { projectId: undefined }))
    expect([getData().siteIssues, productNow()?.stock]).toEqual([[], 20])
    await expectStockToHold()
  })

  // The average is taken again on the way back: 20,000 + 100,000 + 40,000 over 40 bags is 4,000.
  // The ten go to the site at that and not at their former 3,000, and the 30 that stay are worth
  // 120,000.
  it('goes there again from the trash at what the goods on the shelf have come to cost since', async () => {
    await deletePurchase('purchase')
    await savePurchase(aBill([tenBags({ qty: 20, unitCost: 5_000 })], { id: 'other', date: '2024-04-30' }))
    await restoreTrash(await storedTrash())
    expect(getData().stockMoves).toContainEqual(expect.objectContaining({ qty: -10, unitCost: 4_000 }))
    expect(stockValue(getData().catalog)).toBe(30 * 4_000)
    await expectStockToHold()
  })

  // A bill that belongs to a project but lies in the store carries toStore, which is what keeps an
  // ordinary save from sending the goods to the site. Without a project the mark has no meaning
  // and is removed.
  it('can be taken into the store, out of the project, and to the site again', async () => {
    await setPurchaseDelivery('purchase', 'villa', 'store')
    await savePurchase(aBill())
    expect(saved()).toMatchObject({ projectId: 'villa', toStore: true })
    expect([productNow()?.stock, getData().siteIssues]).toEqual([20, []])

    await setPurchaseDelivery('purchase', undefined, 'store')
    expect([saved()?.projectId, saved()?.toStore]).toEqual([undefined, undefined])

    await setPurchaseDelivery('purchase', 'villa', 'site')
    expect(productNow()).toMatchObject({ stock: 10, costPrice: 3_000 })
    await expectStockToHold()
  })

  // The bill is first reduced to its free line, so there are no stock moves whose date could stop
  // the change. The closed period has to be checked on the bill itself.
  it('stays where it is in a closed period, even when no stock moved with it', async () => {
    await savePurchase(aBill([freeLine]))
    await seed({ settings: { booksClosedThrough: '2024-05-01' } })
    await expect(setPurchaseDelivery('purchase', 'villa', 'store')).rejects.toThrow('الدفاتر مقفلة')
  })
})
