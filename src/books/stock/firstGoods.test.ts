/*
 * Runs the bookkeeping commands against a test business and checks that the goods are worth the
 * same on the shelves, in the inventory account and in the profit figure. Most tests do the same:
 * steps type, buy, sell, count or correct products, then goods() rebuilds the journal from the
 * whole stored state and the result is compared with figures worked out by hand. Goods come in as
 * the owner's, as a paid purchase or as a surplus, and only the last of these may show as profit.
 * State lives in the store that openTestBusiness() starts afresh, and in a mocked Date.now that
 * passDays() moves. Order counts: records need different moments to be sorted, so nextMoment()
 * stands between steps that depend on each other.
 */
import { deleteProduct, deleteProducts, undoDeleteProducts } from '@/books/catalogue/deleteProducts'
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { deleteExpense } from '@/books/expenses/deleteExpense'
import { saveExpense, setExpenseStockPurchase } from '@/books/expenses/saveExpense'
import { closeBooks } from '@/books/frame/periodLock'
import { saveSettings } from '@/books/frame/settings'
import { importProducts } from '@/books/imports/importProducts'
import { finishMoveImport, moveImportOptions } from '@/books/imports/migration/moveImport'
import { setMigrationStart } from '@/books/imports/migration/startOfBooks'
import { undoImport } from '@/books/imports/undoImport'
import { deleteEntry } from '@/books/parties/deleteEntry'
import { addSupplierBill } from '@/books/parties/entries'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice, restoreInvoice } from '@/books/sales/deleteInvoice'
import { applyCostToPastSales } from '@/books/sales/pastCosts'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { voidSale } from '@/books/sales/voidSale'
import { putLateSoldCosts } from '@/books/stock/soldCosts'
import { nextMoment } from '@/books/testing/nextMoment'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { bookVanShortfall, saveVanLoad } from '@/books/wholesale/vanLoads'
import { goodsEntered } from '@/core/accounting/firstGoods'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balanceSheet } from '@/core/accounting/statements/balanceSheet'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { aProject } from '@/core/projects/testing/fixtures'
import type { Purchase } from '@/core/purchases/purchase'
import { newImportMark } from '@/core/records/marks'
import { newId, withoutAbsent } from '@/core/records/record'
import { stockValue } from '@/core/reports/stockFigures'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { addDays, DAY_MS, isoDay, isoTime } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { productsNow } from '@/store/views/kept/products'
import { adjustStock, saveCount } from './adjustments'
import { deleteProduction } from './deleteProduction'
import { saveProduction } from './production'
import { deleteWriteOff, writeOffStock } from './writeOffs'

/**
 * Stock is zero here because open() puts each test's own figure in its place. The date lies well
 * before any day the tests write on, so nothing they enter falls before the start of the books.
 */
const OPENING = { date: '2024-01-01', cash: 50_000, bank: 0, stock: 0 }

/**
 * Writes the opening figure down. Until this is called the settings hold no opening at all, which
 * the tests treat as a case of its own and not as an opening of zero.
 */
const open = (stock: number) => saveSettings({ opening: { ...OPENING, stock } })

/**
 * The default cost of 2,000 is what makes the sums below easy to follow: five pieces are 10,000.
 * It resolves to the new product's id.
 */
const typed = (name: string, stock: number, costPrice = 2_000) =>
  saveProduct({ name, trackStock: true, stock, costPrice })

/**
 * Every sale is at 3,000 in cash, so each piece earns 3,000 less its cost: 1,000 at the default.
 * The cost is handed in by the caller and not looked up, which lets a test sell at a cost that is
 * wrong or not known yet. A costAtSale of undefined falls back to 2,000, one of 0 does not.
 */
function sell(productId: string, qty: number, costAtSale = 2_000, date = isoDay()) {
  const items = [{ productId, name: 'صنف', qty, unitPrice: 3_000, costAtSale }]
  const discount = { mode: 'amount', value: 0 } as const
  return saveInvoice({
    type: 'sale',
    date,
    customerName: '',
    items,
    discount,
    paymentType: 'cash',
  })
}

/** The goods, as the shelves have them and as the books do, and what the books take for profit. */
function goods() {
  // The journal is built anew from all stored records on each call, so a correction to an old
  // record shows at once in the figures. Settings may be absent in a fresh business, hence the
  // empty object.
  const journal = journalOfLedger({ ...getData(), settings: getData().settings ?? {} })
  const sheet = balanceSheet(journal)
  // Checked on every look, so a step that posts only one side of an entry fails here even in a
  // test that compares nothing but the shelves.
  expect(sheet.balanced).toBe(true)
  return {
    shelves: stockValue(productsNow(getData())),
    books: balancesOf(journal).get(ACCOUNT.inventory) ?? 0,
    profit: sheet.retainedEarnings,
  }
}

/**
 * The landed cost equals the unit cost and the bill is paid in full, so a purchase only turns cash
 * into goods and leaves the profit as it was. The wait at the end puts whatever follows at a later
 * moment than the bill.
 */
const buy = async (productId: string, qty: number, unitCost = 2_000, date = isoDay()) => {
  const item = aPurchaseItem({ productId, qty, unitCost, landedUnitCost: unitCost })
  const paid = qty * unitCost
  const now = { date, createdAt: isoTime() }
  const bill = aPurchase({ id: newId(), ...now, items: [item], goodsTotal: paid, total: paid, paid })
  const id = await savePurchase(bill)
  await nextMoment()
  return id
}

/** As the till does: at what they cost by now. */
const sellNow = (productId: string, qty: number) =>
  sell(productId, qty, getData().catalog?.find(({ id }) => id === productId)?.costPrice)

/**
 * Kept before any mock is set. passDays() counts from this real clock, so its days do not add up:
 * passDays(1) and then passDays(2) ends two days from now, not three. Calling Date.now inside the
 * mock instead would call the mock itself without end.
 */
const clock = Date.now

/** The clock goes on from there. */
const passDays = (days: number) => jest.spyOn(Date, 'now').mockImplementation(() => clock() + days * DAY_MS)

/**
 * Shelves and books at the same value, which is the usual outcome. A profit left undefined by a
 * table row becomes 0 through the default.
 */
const agreed = (value: number, profit = 0) => ({ shelves: value, books: value, profit })

// Five of rice at 2,000 come to exactly the opening 10,000, so nothing of the opening figure is
// left over to cover a later product. Tests that need another beginning call openTestBusiness()
// again.
beforeEach(async () => {
  await openTestBusiness()
  await typed('أرز', 5)
  await open(10_000)
})

// Brings the real clock back, since a mocked day would otherwise carry over into the next test.
afterEach(() => jest.restoreAllMocks())

it('enters what comes with a later product as the goods of the owner, whichever way it comes', async () => {
  expect(goods()).toEqual(agreed(10_000))
  // Three at 2,000 are 6,000, and the profit stays 0: what a new product brings is the owner's
  // capital, not income. The import below does the same with 4 at 1,000 and 2 at 500, together
  // 5,000.
  await typed('زيت', 3)
  expect(goods()).toEqual(agreed(16_000))
  await importProducts([
    { outcome: 'add', name: 'شاش', costPrice: 1_000, stock: 4 },
    { outcome: 'add', name: 'قطن', costPrice: 500, stock: 2 },
  ])
  expect(goods()).toEqual(agreed(21_000))

  // Added in passing, on a sale or a purchase, and counted later.
  const quick = await saveProduct({ name: 'شاي', salePrice: 3_000, costPrice: 1_000 })
  await saveProduct({ id: quick, name: 'شاي', trackStock: true, stock: 6 })
  expect(goods()).toEqual(agreed(27_000))
  const bought = await saveProduct({ name: 'سكر', trackStock: true })
  const item = aPurchaseItem({ productId: bought, qty: 2, unitCost: 1_000, landedUnitCost: 1_000 })
  await savePurchase(aPurchase({ items: [item], goodsTotal: 2_000, total: 2_000, paid: 2_000 }))
  expect(goods()).toEqual(agreed(29_000))
  // The bill has brought two, so typing three finds one more than the books know of. That one is a
  // surplus: 1,000 more in goods and 1,000 in profit.
  await saveProduct({ id: bought, name: 'سكر', stock: 3 })
  expect(goods()).toEqual(agreed(30_000, 1_000))
})

it('counts nothing twice, whether the goods are named before the opening figure, after it or in between', async () => {
  await openTestBusiness()
  await open(10_000)
  // The opening figure was there first and names 10,000. Three of rice explain 6,000 of it, so the
  // books do not move and 4,000 stay unnamed. The oil is worth 8,000, of which those 4,000 are
  // covered, and the books rise by just the other 4,000.
  await typed('أرز', 3)
  expect(goods()).toMatchObject({ books: 10_000 })
  await typed('زيت', 4)
  expect(goods()).toEqual(agreed(14_000))

  await openTestBusiness()
  const unstocked = await typed('أرز', 0)
  await saveProduct({ id: unstocked, name: 'أرز', stock: 5 })
  expect(goods()).toEqual(agreed(10_000))
  // Writing down what the product already says changes nothing. Only the oil that comes after it,
  // 2,000, lies beyond the opening figure.
  await open(10_000)
  expect(goods()).toEqual(agreed(10_000))
  await typed('زيت', 1)
  expect([goods(), goodsEntered(getData()).beyond]).toEqual([agreed(12_000), 2_000])
})

it('follows a cost that is corrected, also where some of the goods are sold', async () => {
  const [rice] = getData().catalog ?? []
  const id = rice?.id ?? ''
  await saveProduct({ id, name: 'أرز', costPrice: 2_500 })
  expect(goods()).toEqual(agreed(12_500))
  await sell(id, 2, 2_500)
  expect(goods()).toEqual(agreed(7_500, 1_000))
  // The two that were sold take the new cost too: they now earn 2 × (3,000 - 2,000) = 2,000 where
  // it was 1,000, and the three left are worth 6,000. The first five are revalued as a whole, so
  // no gain or loss arises from the correction itself.
  await saveProduct({ id, name: 'أرز', costPrice: 2_000 })
  expect(goods()).toEqual(agreed(6_000, 2_000))
  await typed('زيت', 1)
  expect(goods()).toEqual(agreed(8_000, 2_000))

  // A product without a cost is worth nothing on either side. Once 100 is typed its four pieces
  // add 400 to both, again without profit.
  const free = await saveProduct({ name: 'ملح', trackStock: true, stock: 4 })
  await saveProduct({ id: free, name: 'ملح', costPrice: 100 })
  expect(goods()).toEqual(agreed(8_400, 2_000))
})

// Fifteen of tea start at a cost of 0 and four are sold at 0 before each case. When the cost is
// learnt, the shelf is simply pieces times cost, but the books must also value what has already
// left, or they would keep or lose goods that nobody has.
describe('goods whose cost is typed once some of them have gone', () => {
  const tea = { id: 'tea', name: 'شاي', trackStock: true }
  // The third argument carries the flag for a cost that was a typing mistake, as opposed to a new
  // price from today on. On the same day the cases correct a cost without it, on a later day with
  // it.
  const cost = (costPrice: number, isCostMistyped = false) =>
    saveProduct({ ...tea, costPrice }, undefined, { isCostMistyped })
  const lose = () => writeOffStock({ productId: 'tea', qty: 2, kind: 'damaged' })
  const walkIn = { customerId: undefined, customerName: '' }
  const giveBack = (invoiceId: string, qty: number) =>
    createCustomerReturn(walkIn, { allocations: [{ invoiceId, lineIndex: 0, qty }] })
  const madeOfTea = { name: 'شاي بالنعناع', recipe: aRecipe({ tea: 2 }) }

  it.each([
    {
      what: 'where it was mistyped, and put right on the same day',
      live: async () => {
        await cost(70_000)
        await cost(7_000)
      },
      left: 11 * 7_000,
    },
    {
      what: 'where it was mistyped, and put right on another day',
      live: async () => {
        await cost(70_000)
        passDays(1)
        await cost(7_000, true)
      },
      left: 11 * 7_000,
    },
    {
      what: 'where others were thrown away, and the sale is deleted later',
      // Of fifteen, two are thrown away and the four sold come back with the deleted sale, which
      // leaves 13. The sale has learnt its cost before it is deleted, so it must give back the
      // same value that it took.
      live: async (sale: string) => {
        await lose()
        await cost(7_000)
        await applyCostToPastSales('tea', 7_000)
        await deleteInvoice(sale)
      },
      left: 13 * 7_000,
    },
    {
      what: 'where others were thrown away, and that is taken back',
      live: async () => {
        const id = await lose()
        await cost(7_000)
        await deleteWriteOff(id)
      },
      left: 11 * 7_000,
    },
    {
      what: 'where all were sold, and some come back before and after it',
      // The other eleven are sold as well, so the shelf is empty when the first piece comes back.
      // One return is made while the cost is unknown and one after it was typed twice, and all
      // three pieces must end at 7,000.
      live: async (sale: string) => {
        await sell('tea', 11, 0)
        await giveBack(sale, 1)
        await cost(9_000)
        await cost(7_000)
        await giveBack(sale, 2)
        expect(getData().catalog).toContainEqual(expect.objectContaining({ id: 'tea', costPrice: 7_000 }))
      },
      left: 3 * 7_000,
    },
    {
      what: 'where some come back, and a bill of the day before is typed after that',
      // The bill is dated on the day of the sale but typed after the return of a day later. The
      // count is 15 - 4 + 2 + 12 = 25, and the bill's 7,000 is the first cost that the tea is
      // told.
      live: async (sale: string) => {
        const soldOn = isoDay()
        passDays(1)
        await giveBack(sale, 2)
        await buy('tea', 12, 7_000, soldOn)
      },
      left: 25 * 7_000,
    },
    {
      what: 'where others were merged into them before their sale learnt it, which is deleted later',
      // The five of rice and the eleven of tea that are left share 10,000, which is 625 a piece
      // over 16, and the sale learns that. With the sale deleted there are 20 pieces, and the
      // expected total of 40,000 is 2,000 for each.
      live: async (sale: string) => {
        await mergeProducts('tea', getData().catalog?.[0]?.id ?? '')
        await applyCostToPastSales('tea', 625)
        await deleteInvoice(sale)
      },
      left: 15 * 2_000,
    },
    {
      what: 'where dishes have taken them, and one comes back',
      // Each dish takes two of tea, so three dishes leave 15 - 4 - 6 = 5, and the one that is
      // returned gives two back. The return is of a dish, yet it is the tea on the shelf that
      // grows.
      live: async () => {
        const dish = await sell(await saveProduct(madeOfTea), 3, 0)
        await cost(7_000)
        await giveBack(dish, 1)
      },
      left: 7 * 7_000,
    },
    {
      what: 'where dishes have taken them before a bill told a cost, and are deleted later',
      // Here the cost comes from a bill and not from typing. Nine are bought and the six in the
      // dishes return with the deleted sale: 15 - 4 - 6 + 9 + 6 = 20.
      live: async () => {
        const dish = await sell(await saveProduct(madeOfTea), 3, 0)
        await buy('tea', 9, 7_000)
        await applyCostToPastSales('tea', 7_000)
        await deleteInvoice(dish)
      },
      left: 20 * 7_000,
    },
    {
      what: 'where others were made of them, and sold in part',
      // Five of tea are left, and two of the three products made hold two each. A cost typed for
      // the ingredient has to reach what was made of it, both on the shelf and where one was sold.
      live: async () => {
        const productId = await saveProduct({ ...madeOfTea, trackStock: true, stock: 0 })
        await saveProduction({ productId, qty: 3 })
        await sell(productId, 1, 0)
        await cost(7_000)
      },
      left: (5 + 4) * 7_000,
    },
  ])('are worth the same on the shelf and in the books $what', async ({ live, left }) => {
    await saveProduct({ ...tea, stock: 15, costPrice: 0 })
    await live(await sell('tea', 4, 0))
    // Every case ends with the sales told the final cost, so none is left at 0. A case that has
    // told them already must not be changed by hearing it twice.
    await applyCostToPastSales('tea', 7_000)
    expect(goods()).toMatchObject({ shelves: 10_000 + left, books: 10_000 + left })
  })

  // Two are thrown away while they cost nothing, so the profit is read after that and before the
  // cost is known. Once 7,000 is typed the loss of 14,000 appears. In a closed month that loss may
  // not be posted any more: the books then take in the 13 that are left and the profit stays as it
  // was.
  it.each([
    { what: 'typed', costs: [7_000], loss: 14_000 },
    { what: 'typed, and put right', costs: [70_000, 7_000], loss: 14_000 },
    { what: 'typed after their month was closed', costs: [7_000], isClosed: true, loss: 0 },
  ])('are a loss where thrown away, once their cost is $what', async ({ costs, isClosed, loss }) => {
    await saveProduct({ ...tea, stock: 15, costPrice: 0 })
    passDays(1)
    await lose()
    const { profit } = goods()
    const lostOn = isoDay()
    passDays(2)
    if (isClosed) await closeBooks(lostOn, [])
    // Only the costs after the first are marked as corrections. The first is not a mistake that is
    // put right but the first thing anybody says about the cost.
    for (const [at, costPrice] of costs.entries()) await cost(costPrice, at > 0)
    const worth = 10_000 + 13 * 7_000
    expect(goods()).toEqual({ shelves: worth, books: worth, profit: profit - loss })
  })

  const count = (counted: number) => saveCount([{ productId: 'tea', counted }])
  // Setting the quantity to 13 can mean two things: two are gone, or fifteen was never true. The
  // flag tells them apart on a later day. On the first day the flag is not needed, and the
  // difference is no loss either way.
  const retype = (isMistyped: boolean) => saveProduct({ ...tea, stock: 13 }, undefined, { isMistyped })

  // A count is taken at its word even on the first day, so its two missing pieces are a loss of
  // 14,000. Typing the same 13 on that day merely puts the first quantity right and costs nothing.
  it.each([
    { what: 'a count has missed some of them', day: 1, live: () => count(13), profit: -14_000 },
    { what: 'one has on their first day', day: 0, live: () => count(13), profit: -14_000 },
    {
      what: 'one had missed too many, and the next finds them',
      day: 1,
      live: async () => {
        await count(12)
        await nextMoment()
        await count(13)
      },
      profit: -14_000,
    },
    { what: 'there are fewer on another day', day: 1, live: () => retype(false), profit: -14_000 },
    { what: 'they had been mistyped', day: 1, live: () => retype(true), profit: 0 },
    { what: 'they are put right on their first day', day: 0, live: () => retype(false), profit: 0 },
  ])('come to the same as if it had been typed before that: $what', async ({ day, live, profit }) => {
    // The same story runs three times: with the cost known from the start, typed later, and typed
    // wrongly before it is typed right. All must end in the same figures, so the time at which a
    // cost is learnt has no effect on the result.
    for (const [known, ...typedLater] of [[7_000], [0, 7_000], [0, 70_000, 7_000]]) {
      // The loop runs within a single test, where afterEach does not help, so the clock has to be
      // put back by hand before each new business.
      jest.restoreAllMocks()
      await openTestBusiness()
      await open(0)
      await saveProduct({ ...tea, stock: 15, costPrice: known })
      await nextMoment()
      passDays(day)
      await live()
      for (const [at, costPrice] of typedLater.entries()) {
        await nextMoment()
        await cost(costPrice, at > 0)
      }
      expect(goods()).toEqual(agreed(13 * 7_000, profit))
    }
  })
})

// With an opening figure written down, deleting its only product is a loss of 10,000. Undoing the
// deletion takes both the goods and the loss back, also where another product of the same name has
// come in between.
it('loses the goods of a deleted product once, and has them again with it', async () => {
  const rice = getData().catalog?.[0]?.id ?? ''
  const deleted = await deleteProducts([rice])
  expect(goods()).toEqual(agreed(0, -10_000))
  const again = await typed('أرز', 5)
  expect(goods()).toEqual(agreed(10_000, -10_000))
  await undoDeleteProducts(deleted)
  expect(goods()).toEqual(agreed(20_000))
  // Typed by mistake, and never moved: it goes as if it had not been there.
  await deleteProduct(again)
  expect(goods()).toEqual(agreed(10_000))

  await openTestBusiness()
  // No opening figure has been written here and the product never moved, so it leaves nothing
  // behind: no goods and, unlike at the top, no loss.
  const mistaken = await typed('أرز', 5)
  await deleteProducts([mistaken])
  expect(goods()).toEqual(agreed(0))
})

it('begins with what the products say, until somebody writes it down', async () => {
  await openTestBusiness()
  const rice = await typed('أرز', 5)
  const oil = await typed('زيت', 0)
  // The first quantity of the oil comes from a count and not from typing. It is treated alike:
  // four at 2,000 join the 10,000 of rice as goods that were there at the start.
  await saveCount([{ productId: oil, counted: 4 }])
  expect(getData().settings?.opening).toBeUndefined()
  expect(goods()).toEqual(agreed(18_000))

  await sell(rice, 2)
  // Three of rice at 2,500 and the oil at 8,000 make 15,500, and the two sold earn 500 each.
  // Deleting the rice now does lose 7,500, since it has been sold from: 1,000 - 7,500 = -6,500.
  await saveProduct({ id: rice, name: 'أرز', costPrice: 2_500 })
  expect(goods()).toEqual(agreed(15_500, 1_000))
  const deleted = await deleteProducts([rice])
  expect(goods()).toEqual(agreed(8_000, -6_500))
  await undoDeleteProducts(deleted)
  expect(goods()).toEqual(agreed(15_500, 1_000))

  await closeBooks(isoDay(), [])
  await expect(typed('سكر', 1)).rejects.toThrow('مقفلة')
  // Closing fixes what had been derived until then. The figure is that of the first quantities at
  // the corrected cost, 5 × 2,500 + 4 × 2,000 = 20,500, and not the 15,500 that are left after the
  // sale.
  expect(getData().settings?.opening?.stock).toBe(20_500)
  expect(goods()).toEqual(agreed(15_500, 1_000))
})

// An expense can buy stock without naming products. What is typed afterwards uses that amount up
// first, and only the rest is the owner's. Of 12,000 the rice takes 10,000, so the oil at 6,000
// finds 2,000 and adds 4,000.
it('takes goods that were bought by their amount alone for those that are typed after them', async () => {
  await openTestBusiness()
  const day = isoDay()
  const bought = { categoryId: '', amount: 12_000, date: day, method: 'cash', stockPurchase: true } as const
  await saveExpense(bought)
  await typed('أرز', 5)
  expect(goods().books).toBe(12_000)
  await typed('زيت', 3)
  expect(goods()).toEqual(agreed(16_000))
  // The 4,000 that the owner had brought is now written down, which changes nothing by itself. The
  // next 12,000 work as before: sugar takes 10,000, and of the 4,000 of tea only 2,000 are new, so
  // 28,000 become 30,000.
  await open(4_000)
  await saveExpense(bought)
  await typed('سكر', 5)
  expect(goods().books).toBe(28_000)
  await typed('شاي', 2)
  expect(goods()).toEqual(agreed(30_000))
})

// Here the goods go into products that exist already, where a higher quantity would normally be a
// surplus. Naming the purchase in boughtBy says that they are the ones it paid for, so profit
// arises only for what goes beyond its amount.
describe('goods that were bought by their amount alone, and typed in by hand later', () => {
  const idOf = (name: string) => getData().catalog?.find((product) => product.name === name)?.id ?? ''
  // The id is fixed, so a second call does not add an expense but changes the first, with a new
  // amount or a new day.
  const spend = (amount: number) =>
    saveExpense({
      id: 'bought',
      categoryId: '',
      amount,
      date: isoDay(),
      method: 'cash',
      stockPurchase: true,
    })
  const bill = (amount: number, id = 'bought') =>
    addSupplierBill('ali', amount, isoDay(), '', { stockPurchase: true }, undefined, { givenId: id })
  // An absent cost is left out of the save altogether, so that raising a quantity cannot wipe the
  // cost the product has. Without boughtBy the save says nothing about where the goods came from.
  const raise = (stock: number, name = 'أرز', boughtBy?: string, costPrice?: number) =>
    saveProduct(withoutAbsent({ id: idOf(name), name, stock, costPrice }), undefined, { boughtBy })
  const raiseBought = (stock: number, name?: string, costPrice?: number) =>
    raise(stock, name, 'bought', costPrice)

  // Five of rice and five of oil are there, at 2 each.
  beforeEach(async () => {
    // Sets up the supplier that the bills name, and 20,000 of the owner's goods. The clock then
    // moves on, so that what follows is not taken for a correction of the first quantities on
    // their own day.
    await seed({ suppliers: [aSupplier({ id: 'ali' })] })
    await typed('زيت', 5)
    passDays(1)
  })

  // In each row worth is what lies on the shelves, and untyped is what has been paid for but not
  // yet entered, which the books hold beyond them. Example of sharing: four of rice and three of
  // oil are 14,000 against 12,000 paid, so 2,000 are a surplus.
  it.each([
    { what: 'are no profit', live: [() => spend(12_000), () => raiseBought(11)], worth: 32_000, profit: 0 },
    {
      what: 'are no profit where a supplier has billed them',
      live: [() => bill(12_000), () => raiseBought(11)],
      worth: 32_000,
      profit: 0,
    },
    {
      what: 'are a surplus as far as they are worth more',
      live: [() => spend(12_000), () => raiseBought(13)],
      worth: 36_000,
      profit: 4_000,
    },
    {
      what: 'share what was paid for them',
      live: [() => spend(12_000), () => raiseBought(9), () => raiseBought(8, 'زيت')],
      worth: 34_000,
      profit: 2_000,
    },
    {
      what: 'come to no profit and no loss once a mistyped quantity is put right, and all are typed in',
      live: [
        () => spend(80_000),
        () => raiseBought(305),
        async () => passDays(2),
        () => raise(35),
        () => raiseBought(15, 'زيت'),
      ],
      worth: 100_000,
      profit: 0,
    },
    {
      what: 'are as if they had been typed right at once, when that is corrected',
      live: [() => spend(80_000), () => raiseBought(305), async () => passDays(2), () => raiseBought(35)],
      worth: 80_000,
      // What is not typed in yet stands in the books beside the shelves.
      untyped: 20_000,
      profit: 0,
    },
    {
      what: 'are their owner’s once their purchase is deleted',
      live: [() => spend(12_000), () => raiseBought(11), () => deleteExpense('bought')],
      worth: 32_000,
      profit: 0,
    },
    {
      what: 'are those of the bill that is typed in the place of a deleted one',
      live: [
        () => bill(120_000),
        () => raiseBought(11),
        () => deleteEntry('bought'),
        () => bill(12_000, 'anew'),
      ],
      worth: 32_000,
      profit: 0,
    },
    {
      what: 'are their owner’s once their purchase turns out to be a cost',
      live: [() => spend(12_000), () => raiseBought(11), () => setExpenseStockPurchase('bought', false)],
      worth: 32_000,
      profit: -12_000,
    },
    {
      what: 'are those of the bill that an expense turns out to have paid',
      live: [
        () => spend(12_000),
        () => raiseBought(11),
        () =>
          saveExpense({ id: 'bought', amount: 12_000, date: isoDay(), method: 'cash', supplierId: 'ali' }),
        () => bill(12_000, 'anew'),
      ],
      worth: 32_000,
      profit: 0,
    },
    {
      what: 'leave a new product what it had taken for its own, once a mistyped quantity is put right',
      live: [() => spend(12_000), () => typed('شاي', 2), () => raiseBought(305), () => raiseBought(9)],
      worth: 32_000,
      profit: 0,
    },
    {
      what: 'leave it that also where their cost was mistyped',
      live: [
        () => spend(12_000),
        () => typed('شاي', 6),
        () => raiseBought(10, 'أرز', 20_000),
        () => saveProduct({ id: idOf('أرز'), name: 'أرز', costPrice: 2_000 }),
      ],
      worth: 42_000,
      profit: 0,
    },
    {
      what: 'are no loss where their cost, and then their quantity, is put right',
      live: [
        () => spend(12_000),
        () => raiseBought(65, 'أرز', 1_000),
        () => raise(65, 'أرز', undefined, 2_000),
        () => raiseBought(11),
      ],
      worth: 32_000,
      untyped: 12_000,
      profit: 0,
    },
    {
      what: 'follow the amount of their purchase',
      live: [() => spend(1_200), () => raiseBought(11), () => spend(10_000)],
      worth: 32_000,
      profit: 2_000,
    },
    {
      what: 'leave nothing for what the others are worth more at a price of the same save',
      live: [() => spend(18_000), () => raiseBought(11, 'أرز', 3_000)],
      worth: 43_000,
      profit: 0,
    },
    {
      what: 'leave nothing for what an earlier product had brought along',
      live: [() => spend(12_000), () => typed('شاي', 2), () => raiseBought(11)],
      worth: 36_000,
      profit: 0,
    },
    {
      what: 'leave nothing for what a later product brings along',
      live: [() => spend(12_000), () => raiseBought(11), () => typed('شاي', 5)],
      worth: 42_000,
      profit: 0,
    },
  ])('$what', async ({ live, worth, profit, untyped = 0 }) => {
    // Later steps lean on the order of the earlier ones, for example which product used the
    // purchase first, so each gets a moment of its own.
    for (const step of live) {
      await step()
      await nextMoment()
    }
    expect(goods()).toEqual({ shelves: worth, books: worth + untyped, profit })
  })

  describe('at a cost that is put right later', () => {
    const teaNow = () => productsNow(getData())?.find(({ name }) => name === 'شاي')?.stock ?? 0
    const sellTea = (qty: number, cost: number) => sell(idOf('شاي'), qty, cost)
    // Corrects the cost at the quantity that is there now. It has to read that quantity first,
    // since a sale or a return in the same case may have changed it, and any other number would be
    // a change of stock as well.
    const cost = (costPrice: number) => raise(teaNow(), 'شاي', undefined, costPrice)
    const bought = (costPrice: number, stock = 6) => raiseBought(stock, 'شاي', costPrice)

    // All tea is sold, and 12 are paid for more. The rice and oil are worth 20.
    beforeEach(async () => {
      await typed('شاي', 1, 1_000)
      await sellTea(1, 1_000)
      passDays(2)
      await spend(12_000)
    })

    // The amount paid is fixed, so a higher cost uses up more of it. Six at 1,000 leave 6,000
    // untyped, and at 2,000 they use all 12,000. Only once the purchase is used up does a higher
    // cost add to the owner's goods, as with 2,500, where six are worth 15,000. None of this is
    // profit.
    it.each([
      {
        what: 'are paid for where it was too low',
        live: [() => bought(1_000), () => cost(2_000)],
        worth: 12_000,
      },
      {
        what: 'are no profit where it was too high',
        live: [() => bought(3_000), () => cost(2_000)],
        worth: 12_000,
      },
      {
        what: 'are what they were once a correction is taken back',
        live: [() => bought(1_000), () => cost(3_000), () => cost(1_000)],
        worth: 6_000,
        untyped: 6_000,
      },
      {
        what: 'are paid for where their quantity is put right with it',
        live: [() => bought(100, 60), () => bought(1_000)],
        worth: 6_000,
        untyped: 6_000,
      },
      {
        what: 'are paid for where the same save puts their quantity right',
        live: [() => bought(1_000, 12), () => bought(2_000)],
        worth: 12_000,
      },
      {
        what: 'leave a new product what it had taken, where both are put right in one save',
        live: [() => typed('سكر', 4), () => bought(3_000), () => bought(2_000, 2)],
        worth: 12_000,
      },
      {
        what: 'are paid for where some are sold',
        live: [() => bought(1_000), () => sellTea(2, 1_000), () => cost(2_000)],
        worth: 8_000,
        profit: 2_000,
      },
      {
        what: 'leave others a surplus, which is worth more, too',
        live: [() => bought(1_000), () => raise(8, 'شاي'), () => cost(2_000)],
        worth: 16_000,
        profit: 4_000,
      },
      {
        what: 'are worth more to their owner where nothing is left of their purchase',
        live: [() => bought(2_000), () => cost(3_000), () => cost(2_500)],
        worth: 15_000,
      },
      {
        what: 'have a new price the next day',
        live: [() => bought(2_000), async () => passDays(3), () => cost(1_500)],
        worth: 9_000,
      },
      {
        what: 'are no profit where they come to what was paid some days later',
        live: [() => bought(3_000), async () => passDays(4), () => cost(2_000)],
        worth: 12_000,
      },
      {
        what: 'leave nothing for what an earlier product had brought along',
        live: [() => typed('سكر', 2), () => bought(1_000), () => cost(2_000)],
        worth: 16_000,
      },
      {
        what: 'are their owner’s once their purchase is deleted',
        live: [() => bought(1_000), () => cost(2_000), () => deleteExpense('bought')],
        worth: 12_000,
      },
    ])('$what', async ({ live, worth, untyped = 0, profit = 0 }) => {
      for (const step of live) {
        await step()
        await nextMoment()
      }
      const shelves = 20_000 + worth
      expect(goods()).toEqual({ shelves, books: shelves + untyped, profit: 2_000 + profit })
    })

    it('are paid for once where two phones put it right', async () => {
      // Replaces the 12,000 by an amount so large that it cannot run out. A correction counted
      // twice would then show in the books and not be hidden by the limit.
      await spend(100_000)
      await bought(1_000)
      // The state before the correction is what the second phone knows. Both phones correct the
      // cost on their own, and the stock moves of the first are then added to those of the second.
      const unseen = getData()
      await cost(2_000)
      const { stockMoves } = getData()
      await openTestBusiness({ ...unseen, settings: unseen.settings ?? {} })
      await cost(2_000)
      await seed({ stockMoves })
      // Settles the moves that met only when the phones did. The result is 20,000 of the owner and
      // the 100,000 paid, so the rise from 1,000 to 2,000 has been taken from the purchase once.
      await putLateSoldCosts()
      expect(goods()).toEqual({ shelves: 32_000, books: 120_000, profit: 2_000 })
    })
  })

  it('keep a closed period as it was, also where their purchase was moved out of it', async () => {
    await spend(12_000)
    await raiseBought(11)
    const raisedOn = isoDay()
    passDays(3)
    // The same expense saved again moves to today, out of the days that are about to be closed.
    // The goods typed against it stay behind in them, so deleting the purchase or lowering its
    // amount would change a closed profit and is refused.
    await spend(12_000)
    await closeBooks(raisedOn, [])
    await expect(deleteExpense('bought')).rejects.toThrow()
    await expect(spend(1_000)).rejects.toThrow()
  })

  // The counterpart to the cases above: without boughtBy the six of rice are an ordinary surplus.
  // The books then hold both the 12,000 paid and the 12,000 found, and the profit is 12,000 too
  // high for what is on the shelves.
  it('count twice where nobody says so', async () => {
    await spend(12_000)
    await raise(11)
    expect(goods()).toEqual({ shelves: 32_000, books: 44_000, profit: 12_000 })
  })
})

it.each([
  { first: 5, later: 20 },
  { first: 20, later: 5 },
])('values all that is there once its cost is typed, though $first had become $later', async (stock) => {
  // There is no cost when the quantity changes a day later, so that change is worth nothing at
  // first. Typing 2,000 values both parts: from 5 to 20 is a surplus of 30,000, from 20 to 5 a
  // loss of 30,000, and the shelf has the later quantity either way.
  await typed('شاي', stock.first, 0)
  const tea = getData().catalog?.find(({ name }) => name === 'شاي')?.id ?? ''
  const before = goods()
  passDays(1)
  await saveProduct({ id: tea, name: 'شاي', stock: stock.later })
  await saveProduct({ id: tea, name: 'شاي', costPrice: 2_000 })
  const worth = before.books + stock.later * 2_000
  expect(goods()).toEqual(agreed(worth, before.profit + (stock.later - stock.first) * 2_000))
})

it('follows a cost that is typed over that of a purchase, now and after the next one', async () => {
  const rice = getData().catalog?.[0]?.id ?? ''
  // What happens within one millisecond has no order.
  const buy = async (id: string, unitCost: number) => {
    await nextMoment()
    const item = aPurchaseItem({ productId: rice, qty: 5, unitCost, landedUnitCost: unitCost })
    const paid = 5 * unitCost
    const now = () => ({ date: isoDay(), createdAt: isoTime() })
    return savePurchase(aPurchase({ id, ...now(), items: [item], goodsTotal: paid, total: paid, paid }))
  }
  await buy('first', 3_000)
  expect(goods()).toEqual(agreed(25_000))
  await nextMoment()
  // Ten pieces at an average of 2,500 are set to 4,000. The rise of 15,000 is no profit. It shows
  // up only when they are sold: five at 3,000 lose 1,000 each.
  await saveProduct({ id: rice, name: 'أرز', costPrice: 4_000 })
  expect(goods()).toEqual(agreed(40_000))
  await sell(rice, 5, 4_000)
  expect(goods()).toEqual(agreed(20_000, -5_000))
  await buy('second', 2_000)
  expect(goods()).toEqual(agreed(30_000, -5_000))
  passDays(1)
  // Cost and quantity change in one save, and only the quantity counts as a loss. The ten are
  // first revalued from 3,000 to 2,000 without effect on the profit, then three are missing at
  // 2,000: -5,000 - 6,000 = -11,000.
  await saveProduct({ id: rice, name: 'أرز', costPrice: 2_000, stock: 7 })
  expect(goods()).toEqual(agreed(14_000, -11_000))
})

// Ten of tea at 2,000 and ten billed by mistake at 40,000 give an average of 21,000. Someone types
// the true cost before the bill is mended, and whatever then happens to the bill or to older sales
// must not push that cost away again or be counted on top of it.
describe('a cost that was typed beside a mistyped bill', () => {
  const name = 'شاي'
  // Read when the tests are set up, with the real clock. It is yesterday only for what follows a
  // passDays(1), so the first steps of a case happen on this very day.
  const yesterday = isoDay()
  const teaId = () => getData().catalog?.[0]?.id ?? ''
  const retype = (costPrice: number) => saveProduct({ id: teaId(), name, costPrice })
  // The id is fixed unless fields gives another, so calling it again corrects the same bill. Saved
  // with the id "older" it becomes a second bill of that day.
  const bill = (unitCost: number, fields: Partial<Purchase> = {}) => {
    const item = aPurchaseItem({ productId: teaId(), qty: 10, unitCost, landedUnitCost: unitCost })
    const paid = 10 * unitCost
    const totals = { goodsTotal: paid, total: paid, paid }
    return savePurchase(aPurchase({ id: 'bill', date: yesterday, items: [item], ...totals, ...fields }))
  }
  const sellYesterday = (costAtSale: number) => sell(teaId(), 5, costAtSale, yesterday)
  const restore = async () => {
    await deletePurchase('bill')
    await restoreTrash(await storedTrash())
  }

  beforeEach(async () => {
    await openTestBusiness()
    await typed(name, 10)
    await bill(40_000)
  })

  // The typed 3,000 holds for all pieces that are left, whatever the bill says now. It must also
  // not stick for good: a newer typed cost and a newer bill still count, the latter by averaging
  // 2,500 and 4,500 over equal quantities, which is left × 7,000 in all.
  it.each([
    { what: 'is corrected', mend: () => bill(4_000), left: 20 },
    { what: 'is corrected in part', mend: () => bill(30_000), left: 20 },
    { what: 'is deleted', mend: () => deletePurchase('bill'), left: 10 },
    { what: 'is deleted and put back', mend: restore, left: 20 },
    { what: 'is joined by an older one', mend: () => bill(6_000, { id: 'older' }), left: 30 },
  ])('stands when that $what', async ({ mend, left }) => {
    passDays(1)
    await retype(3_000)
    expect(goods()).toEqual(agreed(60_000))
    await mend()
    expect(goods()).toEqual(agreed(left * 3_000))
    await retype(2_500)
    expect(goods()).toEqual(agreed(left * 2_500))
    await buy(teaId(), left, 4_500)
    expect(goods()).toEqual(agreed(left * 7_000))
  })

  it('stands beside sales from before it, whenever they are entered', async () => {
    // Sold at the average of the mistyped bill. A second sale of that day is entered after the
    // correction at 3,000, so both kinds of cost stand before the typed one, and the ten pieces
    // left must still come to 30,000.
    await sellYesterday(21_000)
    passDays(1)
    await retype(3_000)
    await sellYesterday(3_000)
    await bill(5_000)
    expect(goods()).toMatchObject({ shelves: 30_000, books: 30_000 })
  })

  it('stands when a sale from before it is edited, here or on a phone that had not heard of it', async () => {
    const id = await sellYesterday(21_000)
    passDays(1)
    await retype(3_000)
    // Keeps the moves of the typed cost as they are before the edit, to play the phone that did
    // not know of it.
    const typedAlone = getData().stockMoves?.filter(({ typedCost }) => typedCost)
    const items = [{ productId: teaId(), name, qty: 2, unitPrice: 3_000, costAtSale: 21_000 }]
    await saveInvoice(anInvoiceInput({ id, date: yesterday, items }))
    expect(goods()).toMatchObject({ shelves: 54_000, books: 54_000 })
    // The old moves still allow for five sold at 21,000 while the sale now has two. The three that
    // came back are each valued 18,000 too high, which is the 54,000 that the books have too much
    // until putLateSoldCosts() settles it.
    await seed({ stockMoves: typedAlone })
    expect(goods()).toMatchObject({ shelves: 54_000, books: 108_000 })
    await putLateSoldCosts()
    expect(goods()).toMatchObject({ shelves: 54_000, books: 54_000 })
  })

  it('stands when an older sale is deleted, and put back', async () => {
    const id = await sellYesterday(21_000)
    passDays(1)
    await retype(3_000)
    const deleted = await deleteInvoice(id)
    expect(goods()).toMatchObject({ shelves: 60_000, books: 60_000 })
    if (deleted) await restoreInvoice(deleted)
    expect(goods()).toMatchObject({ shelves: 45_000, books: 45_000 })
  })

  it('stands when an older sale is given another day, or more goods', async () => {
    const repair = { name: 'تصليح', qty: 1, unitPrice: 3_000 }
    const id = await saveInvoice(anInvoiceInput({ date: yesterday, items: [repair] }))
    const earlier = await sellYesterday(21_000)
    passDays(2)
    await retype(3_000)
    const productId = teaId()
    const tea = (qty: number, costAtSale: number) => ({ productId, name, qty, unitPrice: 3_000, costAtSale })
    await saveInvoice(anInvoiceInput({ id, date: yesterday, items: [repair, tea(1, 3_000)] }))
    await saveInvoice(anInvoiceInput({ id: earlier, date: isoDay(), items: [tea(5, 21_000)] }))
    // The first look changes nothing and the second settles late costs. Both must find the same,
    // which shows that the edits were settled when they were saved and that settling again does no
    // harm. 14 pieces are left: 20 less the one and the five.
    for (const look of [async () => {}, putLateSoldCosts]) {
      await look()
      expect(goods()).toMatchObject({ shelves: 42_000, books: 42_000 })
    }
  })

  it('stands when it comes from a phone that had not heard of the correction', async () => {
    passDays(1)
    await retype(3_000)
    const unseen = getData().stockMoves?.filter(({ typedCost }) => typedCost)
    await bill(4_000)
    await seed({ stockMoves: unseen })
    // The bill has fallen by 36,000 a piece, 360,000 for ten, while the typed cost still takes off
    // what the old bill had put on. So the books stand at 60,000 - 360,000 until the moves are
    // settled.
    expect(goods()).toMatchObject({ shelves: 60_000, books: -300_000 })
    await putLateSoldCosts()
    expect(goods()).toEqual(agreed(60_000))
  })

  it('stands in a product that takes over another', async () => {
    passDays(1)
    await retype(3_000)
    // Twenty at 3,000 and ten at 6,000 are 60,000 each. The later correction of the bill belongs
    // to the first product's past, before its typed cost, and must not reach the merged value.
    await mergeProducts(teaId(), await typed('شاي أخضر', 10, 6_000))
    expect(goods()).toEqual(agreed(120_000))
    await bill(4_000)
    expect(goods()).toEqual(agreed(120_000))
  })
})

// Goods imported as part of the move count as what the books begin with, and an ordinary import
// afterwards adds the owner's goods. Undoing the later one by its batch takes back its 6,000 and
// leaves the first import as it is.
it('leaves what a move from an older system brings to the opening figure, and takes it back with an import', async () => {
  await openTestBusiness()
  await setMigrationStart('2024-01-01')
  const { mark } = await moveImportOptions('أصناف.xlsx')
  await importProducts([{ outcome: 'add', name: 'أرز', costPrice: 2_000, stock: 5 }], undefined, { mark })
  await finishMoveImport('products')
  expect(goods()).toEqual(agreed(10_000))

  const later = newImportMark('أخرى.xlsx')
  await importProducts([{ outcome: 'add', name: 'زيت', costPrice: 2_000, stock: 3 }], undefined, {
    mark: later,
  })
  expect(goods()).toEqual(agreed(16_000))
  await undoImport(later.batch, 'أخرى.xlsx')
  expect(goods()).toEqual(agreed(10_000))
})

it('keeps the goods of two products that become one', async () => {
  const rice = getData().catalog?.[0]?.id ?? ''
  const other = await typed('أرز مصري', 5, 3_000)
  expect(goods()).toEqual(agreed(25_000))
  // The two values are added up, 10,000 and 15,000, and are neither revalued at one of the costs
  // nor booked as a gain. The oil typed afterwards checks that the merge has left nothing over
  // that a new product could use up.
  await mergeProducts(rice, other)
  expect(goods()).toEqual(agreed(25_000))
  await typed('زيت', 1)
  expect(goods()).toEqual(agreed(27_000))

  await openTestBusiness()
  const [typedOne, counted] = [await typed('أرز', 5), await typed('رز', 0, 3_000)]
  // The second product gets its goods from a first count, so the merge joins two ways of coming
  // into the books. Both have to survive it.
  await saveCount([{ productId: counted, counted: 5 }])
  await mergeProducts(typedOne, counted)
  expect(goods()).toEqual(agreed(25_000))
})

it('finds no surplus at the first look at a shelf, and one at the next', async () => {
  const soap = await typed('صابون', 0)
  // The sale and its voiding come to nothing, but they are moves of the soap. They must not make
  // the count after them look like a second one, which would turn the three pieces into a profit
  // of 6,000.
  await voidSale(await sell(soap, 2), 'خطأ')
  await saveCount([{ productId: soap, counted: 3 }])
  expect(goods()).toEqual(agreed(16_000))
  await saveCount([{ productId: soap, counted: 2 }])
  expect(goods()).toEqual(agreed(14_000, -2_000))
  // The number here is a change and not a new quantity: two become four. The 4,000 gained turn the
  // loss of 2,000 into a profit of 2,000.
  await adjustStock(soap, 2)
  expect(goods()).toEqual(agreed(18_000, 2_000))
})

it('takes no goods into a closed period', async () => {
  // Closed far into the future, so today is certainly within the period. Goods would need an entry
  // there and are refused, whereas a product without any quantity needs none. The length of 2 also
  // shows that the refused oil was not kept.
  await saveSettings({ booksClosedThrough: '2999-01-01' })
  await expect(typed('زيت', 3)).rejects.toThrow('مقفلة')
  await typed('زيت', 0)
  expect(getData().catalog).toHaveLength(2)
})

describe('packs that are named once their product is there', () => {
  const type = async (fields: object, isMistyped = false) => {
    await saveProduct({ id: 'pills', name: 'أقراص', ...fields }, '', { isMistyped })
    await nextMoment()
  }
  /** What was counted by the box until then is counted by the pill. */
  const namePacks = async (per: number, fields: object = {}) => {
    // With one piece to a pack there is nothing to convert, so the fields are saved plainly and
    // give the result to compare with. With 40, countedBy says that earlier figures were in boxes,
    // so one box sold before this stands for 40 pills after it.
    const box = { unit: 'علبة', per }
    if (per === 1) return type(fields)
    await saveProduct({ id: 'pills', name: 'أقراص', packs: [box], ...fields }, '', { countedBy: box })
    await nextMoment()
  }
  const sellBox = async (costAtSale: number) => {
    const sale = await sell('pills', 1, costAtSale)
    await nextMoment()
    return sale
  }
  const giveBack = (invoiceId: string) =>
    createCustomerReturn({ customerName: '' }, { allocations: [{ invoiceId, lineIndex: 0, qty: 1 }] })

  // Quantities are written times per and costs divided by it, so five boxes at 40,000 and 200
  // pills at 1,000 are both 200,000. Each row states one worth for both runs, and a figure that
  // was left in boxes after the change would be out by a factor of 40.
  it.each([
    {
      what: 'together with the first quantity and its cost',
      begun: {},
      live: (per: number) => namePacks(per, { stock: 5 * per, costPrice: 40_000 / per }),
      worth: 200_000,
    },
    {
      what: 'before a first quantity and another cost, where one had been sold and came back',
      begun: { costPrice: 40_000 },
      live: async (per: number) => {
        await giveBack(await sellBox(40_000))
        await namePacks(per)
        await type({ stock: 5 * per, costPrice: 60_000 / per })
      },
      worth: 300_000,
    },
    {
      what: 'before a sale is deleted, and the shelf is counted for the first time',
      begun: { costPrice: 40_000 },
      live: async (per: number) => {
        const sale = await sellBox(40_000)
        await namePacks(per)
        await deleteInvoice(sale)
        await saveCount([{ productId: 'pills', counted: 5 * per }])
      },
      worth: 200_000,
    },
    {
      what: 'before the first quantity is put right, on the same day and on the next',
      begun: { stock: 8, costPrice: 40_000 },
      live: async (per: number) => {
        await namePacks(per)
        await type({ stock: 6 * per })
        passDays(1)
        await type({ stock: 5 * per }, true)
      },
      worth: 200_000,
    },
    {
      what: 'before the first cost is put right, which a sale follows',
      begun: { stock: 5, costPrice: 40_000 },
      // One of five boxes was sold at 40,000 before the packs were named. The cost is then
      // corrected to 60,000 a box, which must reach that sale too: four boxes are 240,000, and the
      // sale at 3,000 earns 3,000 - 60,000.
      live: async (per: number) => {
        await sellBox(40_000)
        await namePacks(per)
        await type({ costPrice: 60_000 / per })
      },
      worth: 240_000,
      profit: 3_000 - 60_000,
    },
    {
      what: 'before a mistyped quantity is put right together with the first cost',
      begun: { stock: 8 },
      live: async (per: number) => {
        await namePacks(per)
        passDays(1)
        await type({ stock: 5 * per, costPrice: 40_000 / per }, true)
      },
      worth: 200_000,
    },
    {
      what: 'before a mistyped quantity is put right, and the first cost is typed after that',
      begun: { stock: 8 },
      live: async (per: number) => {
        await namePacks(per)
        passDays(1)
        await type({ stock: 5 * per }, true)
        await type({ costPrice: 40_000 / per })
      },
      worth: 200_000,
    },
    {
      what: 'before some are missing, and the first cost is typed after that',
      begun: { stock: 8 },
      // Without the flag on a later day, the fall from 8 to 5 means that three boxes are gone.
      // Nothing is lost while there is no cost. Once it is typed the loss is 3 × 40,000, the same
      // whether counted in boxes or pills.
      live: async (per: number) => {
        await namePacks(per)
        passDays(1)
        await type({ stock: 5 * per })
        await type({ costPrice: 40_000 / per })
      },
      worth: 200_000,
      profit: -120_000,
    },
    {
      what: 'before it turns out that there had never been any',
      begun: { stock: 8, costPrice: 40_000 },
      live: async (per: number) => {
        await namePacks(per)
        passDays(1)
        await type({ stock: 0 }, true)
      },
      worth: 0,
    },
    {
      what: 'before the first quantity of goods that had been sold, and their cost is put right after it',
      begun: { costPrice: 60_000 },
      live: async (per: number) => {
        await sellBox(60_000)
        await namePacks(per)
        await type({ stock: 5 * per })
        await type({ costPrice: 40_000 / per })
      },
      worth: 200_000,
      profit: 3_000 - 40_000,
    },
  ])('leave the books as they are without them: $what', async ({ begun, live, worth, profit }) => {
    // Run with an opening figure of zero and with none written, since the first goods reach the
    // books in different ways, and in each of these by the piece and by packs of 40.
    for (const opening of [true, false]) {
      for (const per of [1, 40]) {
        jest.restoreAllMocks()
        await openTestBusiness()
        if (opening) await open(0)
        await type({ trackStock: true, ...begun })
        await live(per)
        expect(goods()).toEqual(agreed(worth, profit))
      }
    }
  })
})

describe('a first quantity that was mistyped', () => {
  const retype = (id: string, stock: number) => saveProduct({ id, name: 'أرز', stock })

  it.each([
    { when: 'nowhere' },
    { when: 'before it', before: 0 },
    { when: 'before it, with goods that no product has named', before: 4_000 },
    { when: 'after it', after: 600_000 },
  ])('is no loss and no profit, with opening figures written $when', async ({ before, after }) => {
    await openTestBusiness()
    // Compared with undefined because an opening figure of 0 is a case of its own and has to be
    // written.
    if (before !== undefined) await open(before)
    const rice = await typed('أرز', 300)
    if (after) await open(after)
    // On the first day the quantity may go down and up again without a trace in the profit: 300, 3
    // and 30 are all just the first quantity. From the next day on, one piece fewer is a loss of
    // 2,000.
    await retype(rice, 3)
    expect(goods()).toEqual(agreed(6_000))
    await retype(rice, 30)
    expect(goods()).toEqual(agreed(60_000))
    passDays(1)
    await retype(rice, 29)
    expect(goods()).toEqual(agreed(58_000, -2_000))
  })

  it('is put right after the first sale too, and on later days a difference is a loss or a surplus', async () => {
    const oil = await typed('زيت', 100)
    await sell(oil, 1)
    // 99 should be left and 9 are typed, so the 90 too many had never been there. The profit stays
    // the 1,000 of the sale. A day later the same kind of edit counts: two fewer cost 4,000, and
    // two more bring 4,000.
    await retype(oil, 9)
    expect(goods()).toEqual(agreed(28_000, 1_000))
    passDays(1)
    await retype(oil, 7)
    expect(goods()).toEqual(agreed(24_000, -3_000))
    passDays(2)
    await retype(oil, 9)
    expect(goods()).toEqual(agreed(28_000, 1_000))
  })

  it.each([{ opening: true }, { opening: false }])(
    'goes at its own cost, and leaves a purchase that of its goods (opening figures: $opening)',
    async ({ opening }) => {
      await openTestBusiness()
      if (opening) await open(0)
      const rice = await typed('أرز', 30)
      await buy(rice, 10, 4_000)
      // The twenty that go are taken out at their own 2,000 and not at the average of 2,500. That
      // leaves ten at 2,000 and the bill's ten at 4,000, together 60,000. At the average, part of
      // the bill's cost would have vanished with them.
      await retype(rice, 20)
      expect(goods()).toEqual(agreed(60_000))
    },
  )

  it.each([
    { what: 'ten times too large', first: 200 },
    { what: 'so small that more was sold than there was', first: 2 },
  ])('changes what was sold beside a dearer bill as well, where it was $what', async ({ first }) => {
    for (const opening of [true, false]) {
      await openTestBusiness()
      if (opening) await open(0)
      const rice = await typed('أرز', first)
      await buy(rice, 10, 3_500)
      // The cost of this sale rests on the wrong first quantity. With 200 typed the average is far
      // too near 2,000, and with 2 more is sold than was there. After the correction the sale must
      // have cost 2,500 a piece as well, so 25 of them earn 500 each.
      await sellNow(rice, 25)
      // There had been 20, and each of the 30 has cost 2,500.
      await retype(rice, 5)
      expect(goods()).toEqual(agreed(5 * 2_500, 25 * 500))
    }
  })

  it.each([
    { what: 'before an older bill is typed', order: [10, 'bill', 'sale'] },
    { what: 'after it', order: ['bill', 10, 'sale'] },
    { what: 'after a sale, too', order: ['bill', 'sale', 10] },
    { what: 'twice', order: [200, 'bill', 'sale', 10] },
  ] as const)(
    'leaves others their cost where its product had begun without any: put right $what',
    async ({ order }) => {
      const oil = await saveProduct({ name: 'زيت', costPrice: 2_000 })
      // Remembers which first quantity is in force, because the steps correct the first quantity
      // while typing means giving today's. With 180 typed, ten billed and four sold there are 186,
      // and to make the first one 10 the number typed is 186 + 10 - 180 = 16.
      let first = 180
      await saveProduct({ id: oil, name: 'زيت', trackStock: true, stock: first })
      for (const step of order) {
        await nextMoment()
        if (step === 'bill') await buy(oil, 10, 3_000, addDays(isoDay(), -1))
        else if (step === 'sale') await sellNow(oil, 4)
        else {
          const { stock = 0 } = getData().catalog?.find(({ id }) => id === oil) ?? {}
          await retype(oil, stock + step - first)
          first = step
        }
      }
      // Whatever the order, ten at 2,000 and ten billed at 3,000 average 2,500. Four of them were
      // sold, earning 500 each, and 16 are left.
      expect(goods()).toEqual(agreed(10_000 + 16 * 2_500, 4 * 500))
    },
  )

  it('goes and comes at the cost of their bill where the first goods had none and are sold out', async () => {
    await openTestBusiness()
    const rice = await typed('أرز', 10, 0)
    await sell(rice, 10, 0)
    await buy(rice, 4, 2_000)
    // The first ten cost nothing and are gone, so there is no cost of their own to use. Two more
    // or two fewer then go by the 2,000 of the bill: 12,000 and 4,000.
    for (const stock of [6, 2]) {
      await retype(rice, stock)
      expect(goods()).toMatchObject({ shelves: stock * 2_000, books: stock * 2_000 })
    }
  })

  it.each([
    { typedSince: 60, billed: 10, price: 24_000 },
    { typedSince: 40, billed: 10, price: 24_000 },
    { typedSince: 30, billed: 10, price: 24_000 },
    { typedSince: 5, billed: 5, price: 1_500 },
  ])(
    'costs what it did once a bill of $billed at $price is put right or deleted, though $typedSince were typed in between',
    async ({ typedSince, billed, price }) => {
      for (const opening of [true, false]) {
        await openTestBusiness()
        if (opening) await open(0)
        const rice = await typed('أرز', 40)
        const billId = await buy(rice, billed, price)
        await retype(rice, typedSince)
        const [bill] = getData().purchases ?? []
        const items = [
          aPurchaseItem({ productId: rice, qty: billed, unitCost: 2_000, landedUnitCost: 2_000 }),
        ]
        const paid = billed * 2_000
        // The bill is brought down to the 2,000 of the rice, saved again at its first price and
        // then deleted. Nothing of the high price may stay behind: after the deletion just what
        // was typed less what was billed is left, at 2,000. With 5 typed and 5 billed that is
        // nothing at all.
        if (bill) await savePurchase({ ...bill, items, goodsTotal: paid, total: paid, paid })
        expect(goods()).toEqual(agreed(typedSince * 2_000))
        if (bill) await savePurchase(bill)
        await deletePurchase(billId)
        expect(goods()).toEqual(agreed((typedSince - billed) * 2_000))
      }
    },
  )

  it.each([
    { what: 'fewer', stock: 20 },
    { what: 'more', stock: 40 },
  ])(
    'leaves the shelf and the books agreed where there are $what, and a bill is corrected',
    async ({ stock }) => {
      const sugar = await typed('سكر', 20)
      await buy(sugar, 10, 5_000)
      await saveProduct({ id: sugar, name: 'سكر', stock })
      passDays(1)
      const [bill] = getData().purchases ?? []
      const items = bill?.items.map((line) => ({ ...line, unitCost: 8_000, landedUnitCost: 8_000 }))
      // Only the agreement of the two sides is checked, not the amount, since the correction comes
      // a day after the quantity was changed and the dearer bill spreads over a stock that is no
      // longer what it brought.
      if (bill && items)
        await savePurchase({ ...bill, items, goodsTotal: 80_000, total: 80_000, paid: 80_000 })
      const { shelves, books } = goods()
      expect(shelves).toBe(books)
    },
  )

  it('leaves the books again where goods were bought by their amount alone since', async () => {
    const oil = await typed('زيت', 300)
    const bought = { categoryId: '', amount: 50_000, date: isoDay(), method: 'cash' } as const
    await saveExpense({ ...bought, stockPurchase: true })
    // The 540,000 of mistyped oil leave the books, but the 50,000 spent since is money for goods
    // not yet named and must not be used to make up for them: 10,000 + 60,000 + 50,000 = 120,000.
    await retype(oil, 30)
    expect(goods()).toMatchObject({ books: 120_000, profit: 0 })
  })

  it('leaves the opening figures as well, where these hold more than the products say', async () => {
    await openTestBusiness()
    const rice = await typed('أرز', 300)
    await open(605_000)
    // The written figure was 5,000 above the 600,000 of rice. The correction takes off just the
    // 540,000 of the rice, so those 5,000 stay in the books beside the shelves.
    await retype(rice, 30)
    expect(goods()).toMatchObject({ shelves: 60_000, books: 65_000, profit: 0 })
  })

  it('is neither what a van is short of, nor what a count has taken and typing gives back', async () => {
    const oil = await typed('زيت', 10)
    const van = { repUid: 'ali', repName: 'علي', date: isoDay() }
    await saveVanLoad({ ...van, load: { [oil]: 5 }, back: { [oil]: 3 } })
    const row = { productId: oil, name: 'زيت', loaded: 5, sold: 0, expected: 5, back: 3, diff: -2 }
    // The van brings back three of five with none sold, so two are lost on the first day of the
    // oil. That is a real loss of 4,000 although typing on that day would be a mere correction.
    await bookVanShortfall({ ...van, rows: [row] })
    expect(goods()).toEqual(agreed(26_000, -4_000))
    await saveCount([{ productId: oil, counted: 1 }])
    // The count took seven away as a loss, and typing 8 on the same day gives those seven back.
    // Profit and goods return to where the van left them, so the first quantity itself was not
    // touched by it.
    await retype(oil, 8)
    expect(goods()).toEqual(agreed(26_000, -4_000))
  })

  it.each([{ opening: true }, { opening: false }])(
    'leaves the books again for an ingredient that was bought unseen (opening figures: $opening)',
    async ({ opening }) => {
      await openTestBusiness()
      if (opening) await open(0)
      const rice = await saveProduct({ name: 'أرز', costPrice: 2_000 })
      const dish = await saveProduct({ name: 'كبسة', recipe: aRecipe({ [rice]: 1 }) })
      await buy(rice, 50)
      // Fifty were bought before anyone followed the quantity. The 300 typed now include them, so
      // 500,000 are new and the books stand at 600,000. The dish takes one of rice, which is why
      // 29 is what a first quantity of 30 would have left.
      await saveProduct({ id: rice, name: 'أرز', trackStock: true, stock: 300 })
      expect(goods()).toEqual(agreed(600_000))
      await sell(dish, 1)
      await retype(rice, 29)
      expect(goods()).toEqual(agreed(58_000, 1_000))
      passDays(1)
      await retype(rice, 28)
      expect(goods()).toEqual(agreed(56_000, -1_000))
    },
  )
})

// Compares two histories: one in which a wrong number is typed and later put right with the flag,
// and one in which the right number was typed at once. The helpers return functions and run
// nothing themselves, because a step may need the product's id, which exists only after the step
// before it.
describe('a quantity that was mistyped, and is put right on another day', () => {
  const name = 'قماش'
  const idOf = () => getData().catalog?.find((product) => product.name === name)?.id ?? ''
  const first = (stock: number) => () => typed(name, stock)
  const bill = (qty: number, cost?: number) => () => buy(idOf(), qty, cost)
  const rebill = (qty: number, cost: number) => async () => {
    const [stored] = getData().purchases ?? []
    const items = [aPurchaseItem({ productId: idOf(), qty, unitCost: cost, landedUnitCost: cost })]
    const [goodsTotal, total, paid] = [qty * cost, qty * cost, qty * cost]
    if (stored) await savePurchase({ ...stored, items, goodsTotal, total, paid })
  }
  const sold = (qty: number, cost?: number) => () => sell(idOf(), qty, cost)
  const soldNow = (qty: number) => () => sellNow(idOf(), qty)
  const raise = (stock: number) => () => saveProduct({ id: idOf(), name, stock })
  const counted = (stock: number) => () => saveCount([{ productId: idOf(), counted: stock }])
  const reprice = (costPrice: number) => () => saveProduct({ id: idOf(), name, costPrice })
  // From here on ten pieces stand for one, so quantities that later steps type are ten times as
  // large. A first quantity of 20 instead of 2 then shows as 180 pieces more.
  const inPieces = () => saveProduct({ id: idOf(), name, unit: 'قطعة' }, '', { unitsInOne: 10 })
  const mergeDouble = async () => mergeProducts(idOf(), await typed(`${name} 2`, 10))
  const spendOnTea = async () => {
    const bought = { categoryId: '', amount: 10_000, date: isoDay(), method: 'cash' } as const
    await saveExpense({ ...bought, stockPurchase: true })
    await typed('شاي', 5)
  }
  const putRight = (stock: number, fields?: { costPrice: number }) => () =>
    saveProduct({ id: idOf(), name, stock, ...fields }, '', { isMistyped: true })
  /** All on one day. */
  const inTurn =
    (...steps: readonly (() => Promise<unknown>)[]) =>
    async () => {
      for (const step of steps) {
        await step()
        await nextMoment()
      }
    }
  // Ten sheets at 18, where 72 metres at 2.5 were meant.
  const sheets = () => typed(name, 10, 18_000)
  const metres = () => typed(name, 72, 2_500)
  const inMetres = (stock: number) => () =>
    saveProduct({ id: idOf(), name, stock, costPrice: 2_500 }, '', {
      isMistyped: true,
      isCostMistyped: true,
    })

  // Each step is taken a day after the one before it.
  it.each([
    { what: 'a first quantity', live: [first(21), putRight(12)], right: [first(12)] },
    {
      what: 'one whose cost was mistyped, too',
      live: [first(21), putRight(12, { costPrice: 2_500 })],
      right: [() => typed(name, 12, 2_500)],
    },
    {
      what: 'one that is corrected twice',
      live: [first(21), putRight(12), putRight(11)],
      right: [first(11)],
    },
    { what: 'one that was too small', live: [first(12), putRight(21)], right: [first(21)] },
    {
      what: 'one that was lowered without a word, and typed again to take that back',
      live: [first(40), raise(30), raise(40), raise(30), raise(40), putRight(30)],
      right: [first(30)],
    },
    {
      what: 'one that a count had lowered, until it was typed again',
      live: [first(40), counted(30), raise(40), putRight(30)],
      right: [first(30)],
    },
    {
      what: 'one that was lowered and typed again on the day on which it is put right',
      live: [first(40), sold(2), inTurn(raise(28), raise(38), putRight(28))],
      right: [first(30), sold(2)],
    },
    {
      what: 'that of another unit, with its cost',
      live: [sheets, sold(3, 18_000), inMetres(69)],
      right: [metres, sold(3, 2_500)],
    },
    {
      what: 'that of another unit, where more was sold than had been typed',
      live: [sheets, sold(12, 18_000), inMetres(60)],
      right: [metres, sold(12, 2_500)],
    },
    {
      what: 'that of another unit, where a bill has brought more since',
      live: [sheets, sold(3, 18_000), bill(20, 2_600), inMetres(89)],
      right: [metres, sold(3, 2_500), bill(20, 2_600)],
    },
    {
      what: 'a first quantity that a bill has brought',
      live: [first(6), bill(6), putRight(6)],
      right: [first(0), bill(6)],
    },
    {
      what: 'one that the bill has brought at another cost',
      live: [first(6), bill(6, 2_500), putRight(6)],
      right: [first(0), bill(6, 2_500)],
    },
    {
      what: 'one whose bill is corrected later',
      live: [first(6), bill(6), putRight(6), rebill(6, 2_600)],
      right: [first(0), bill(6), rebill(6, 2_600)],
    },
    {
      what: 'one that had got another price before the bill',
      live: [first(60), reprice(20_000), bill(6, 20_000), putRight(12)],
      right: [first(6), reprice(20_000), bill(6, 20_000)],
    },
    {
      what: 'one that was too large beside a dearer bill, with all that was sold since',
      live: [first(200), bill(10, 3_500), soldNow(15), bill(5, 4_000), soldNow(4), putRight(16)],
      right: [first(20), bill(10, 3_500), soldNow(15), bill(5, 4_000), soldNow(4)],
    },
    {
      what: 'one that was too small beside a dearer bill, with what seemed to be missing',
      live: [first(2), bill(10, 3_500), soldNow(15), putRight(15)],
      right: [first(20), bill(10, 3_500), soldNow(15)],
    },
    {
      what: 'one that is counted in another unit by then, beside a dearer bill',
      live: [first(2), bill(5, 3_500), inPieces, soldNow(10), putRight(240)],
      right: [first(20), bill(5, 3_500), inPieces, soldNow(10)],
    },
    {
      what: 'one whose product was merged with its double before a dearer bill',
      live: [first(200), mergeDouble, bill(10, 3_500), soldNow(4), putRight(36)],
      right: [first(20), mergeDouble, bill(10, 3_500), soldNow(4)],
    },
    {
      what: 'one of which some were sold before the bill',
      live: [first(6), sold(2), bill(6), putRight(4)],
      right: [first(0), sold(2), bill(6)],
    },
    {
      what: 'one beside a new product of the same day, which an expense has bought',
      live: [first(6), bill(6, 2_500), () => putRight(6)().then(spendOnTea)],
      right: [first(0), bill(6, 2_500), spendOnTea],
    },
    {
      what: 'a surplus',
      live: [first(5), raise(305), putRight(35)],
      right: [first(5), raise(35)],
    },
    {
      what: 'a surplus that a bill has brought',
      live: [first(5), raise(11), bill(6), putRight(11)],
      right: [first(5), bill(6)],
    },
  ])('is as if it had been typed right: $what', async ({ live, right }) => {
    for (const isOpen of [true, false]) {
      const ends = []
      for (const steps of [live, right]) {
        await openTestBusiness()
        await typed('أرز', 5)
        if (isOpen) await open(10_000)
        for (const [day, step] of steps.entries()) {
          passDays(day)
          await step()
        }
        // Only the last state of each history is compared, since the steps differ in number and in
        // day. Shelves and books must also agree with each other, or two equally wrong ends would
        // pass.
        ends.push(goods())
      }
      expect(ends[0]).toEqual(ends[1])
      expect(ends[0]?.shelves).toBe(ends[0]?.books)
    }
  })

  it.each([
    { what: 'nothing is left', left: 0, cost: 2_500 },
    { what: 'what is left came cheaply', left: 2, cost: 200 },
  ])('takes no more from the books than from the shelf where $what', async ({ left, cost }) => {
    await first(6)()
    passDays(1)
    // Six at 2,000 were typed by mistake and go out again. In the cheap case the average over
    // twelve is (12,000 + 1,200) / 12 = 1,100, so the eight on the shelf are worth 8,800, less
    // than the 12,000 those six came in at. The books may not fall below the shelf by the
    // difference.
    await bill(6, cost)()
    await sold(6 - left)()
    await putRight(left)()
    const { shelves, books } = goods()
    expect(shelves).toBe(books)
  })

  it.each([{ isClosed: true }, { isClosed: false }])(
    'leaves a closed period as it was (closed by then: $isClosed), also where the first cost is put right after it',
    async ({ isClosed }) => {
      await first(190)()
      await bill(10, 4_000)()
      await soldNow(25)()
      // The day of the sale is the one that is closed. The correction comes before the closing in
      // one run and after it in the other, and a later correction of the cost must leave that
      // day's profit alone in both.
      const soldOn = isoDay()
      passDays(1)
      if (!isClosed) await putRight(5)()
      const { profit } = goods()
      await closeBooks(soldOn, [])
      if (isClosed) await putRight(5)()
      await saveProduct({ id: idOf(), name, costPrice: 2_300 }, '', { isCostMistyped: true })
      await putLateSoldCosts()
      const { shelves, books, profit: profitSince } = goods()
      expect(profitSince).toBe(profit)
      // The right costs do not divide evenly: 20 at 2,000 and 10 at 4,000 are 80,000 over 30
      // pieces. So the two sides are asked to agree closely and not to the last unit.
      expect(Math.abs(shelves - books)).toBeLessThan(25)
    },
  )

  it('takes a surplus back on its own day, unless that is closed', async () => {
    // Gathers the days of the moves that take stock away. This shows on which day a correction was
    // booked, which the totals of goods() cannot tell.
    const loweredOn = () =>
      (getData().stockMoves ?? []).flatMap(({ qty, date }) => (qty < 0 ? date : [])).sort()
    await first(5)()
    passDays(1)
    await raise(305)()
    const raisedOn = isoDay()
    // Lowering it without the flag stands on the day on which it was typed. The correction with
    // the flag goes back to the day of the surplus instead, hence one date of each.
    passDays(2)
    // He had lowered it without a word, and typed it again.
    await inTurn(raise(35), raise(305), putRight(35), raise(305))()
    const raisedAgain = isoDay()
    expect(loweredOn()).toEqual([raisedOn, raisedAgain])
    passDays(3)
    await inTurn(putRight(35), raise(305))()
    const closed = isoDay()
    await closeBooks(closed, [])
    passDays(4)
    // The surplus being taken back was typed on a day that is closed by now, so the correction
    // cannot go there and is dated today.
    await putRight(35)()
    expect(loweredOn()).toEqual([raisedOn, raisedAgain, raisedAgain, isoDay()])
  })

  // The flag has its limits. After eight days, or where 22 are missing although only 21 were ever
  // typed, the whole difference is a loss at 2,000 a piece in spite of it.
  it.each([
    { what: 'more than a week later', day: 8, stock: 25, loss: 2_000 },
    { what: 'where more are missing than were typed', day: 1, stock: 4, loss: 44_000 },
  ])('is a loss $what', async ({ day, stock, loss }) => {
    await first(21)()
    await bill(5)()
    passDays(day)
    await putRight(stock)()
    expect(goods().profit).toBe(-loss)
  })
})

// While nobody follows the quantity, bills still put goods into the books and sales take them out.
// The first quantity therefore meets a value that is already there: it has to be compared with
// that and not added to it.
describe('goods that were bought before anybody followed their quantity', () => {
  const name = 'سكر'
  // Without a stock the save only switches the following on and names no quantity, which leaves
  // the first number to a count.
  const follow = (id: string, stock?: number) => saveProduct({ id, name, trackStock: true, stock })
  const retype = async (id: string, stock: number) => {
    await follow(id, 10 * stock)
    await follow(id, stock)
  }
  const overlook = async (id: string, stock: number) => {
    await follow(id, 0)
    await follow(id, stock)
  }
  const count = async (id: string, counted: number) => {
    await follow(id)
    await saveCount([{ productId: id, counted }])
  }

  it.each([
    { what: 'typed', first: follow, opening: true },
    { what: 'counted', first: count, opening: true },
    { what: 'mistyped and put right', first: retype, opening: true },
    { what: 'typed as none and put right', first: overlook, opening: true },
    { what: 'mistyped and put right, before the opening figures are', first: retype, opening: false },
    { what: 'typed, before the opening figures are', first: follow, opening: false },
    { what: 'counted, before the opening figures are', first: count, opening: false },
  ])('are in the books already when their first quantity is $what', async ({ first, opening }) => {
    if (!opening) {
      await openTestBusiness()
      await typed('أرز', 5)
    }
    const sugar = await saveProduct({ name, costPrice: 2_000 })
    // Fifty bought and twenty sold leave 60,000 in the books before any quantity is typed. The
    // thirty that are then named are those same goods, so the total is 70,000 with the rice, and
    // the profit is just that of the sales.
    await buy(sugar, 50)
    await sell(sugar, 20)
    await first(sugar, 30)
    expect(goods()).toEqual(agreed(70_000, 20_000))
    // What is found from now on is a surplus, and a later product brings its own goods.
    await saveCount([{ productId: sugar, counted: 31 }])
    await typed('زيت', 1)
    expect(goods()).toEqual(agreed(74_000, 22_000))
    await deleteProducts([sugar])
    expect(goods()).toEqual(agreed(12_000, -40_000))
  })

  it.each([
    { what: 'fewer', found: 28, value: 66_000 },
    { what: 'more', found: 33, value: 76_000 },
  ])("are the owner's where there are $what than the books tell", async ({ found, value }) => {
    const sugar = await saveProduct({ name, costPrice: 2_000 })
    await buy(sugar, 50)
    await sell(sugar, 20)
    // The books expect thirty. Two fewer or three more at the first look say that the owner had
    // used or brought some, so the goods move by 4,000 or 6,000 and the profit stays at the 20,000
    // of the sales.
    await follow(sugar, found)
    expect(goods()).toEqual(agreed(value, 20_000))
  })

  it.each([
    { what: 'more', bought: 10, left: 13 },
    { what: 'fewer', bought: 0, left: 3 },
    { what: 'just as many', bought: 10, left: 4 },
  ])('are not counted twice where they were followed once, and are $what now', async ({ bought, left }) => {
    const sugar = await typed(name, 5)
    await sell(sugar, 1)
    await saveProduct({ id: sugar, name, trackStock: false })
    expect(goods().books).toBe(18_000)
    if (bought) await buy(sugar, bought)
    await sell(sugar, 1)
    // The second beginning is compared with what the books have kept since the first one, bought
    // and sold included. Whatever is found, even 4 where 13 were due, only sets the value of the
    // goods, and the profit stays that of the two sales.
    await follow(sugar, left)
    expect(goods()).toEqual(agreed(10_000 + left * 2_000, 2_000))
  })

  describe('and were used in', () => {
    const bake = (productId: string, date?: string) => saveProduction({ productId, qty: 5, date })
    const madeOf = (id: string) => saveProduct({ name: 'حلوى', recipe: aRecipe({ [id]: 1 }) })
    const usedIn = async (use: (made: string, sugar: string) => Promise<string>) => {
      const sugar = await saveProduct({ name, costPrice: 2_000 })
      const made = await madeOf(sugar)
      passDays(1)
      await buy(sugar, 20)
      return { sugar, made, paper: await use(made, sugar) }
    }
    const expectSameWorth = () => {
      const { shelves, books } = goods()
      expect(shelves).toBe(books)
    }
    const typedAnew = async (run: string, made: string) => {
      // The day has to be read before the run is deleted, as it is found through the stock move
      // that the run made. The new run is then put on the same day.
      const date = getData().stockMoves?.find(({ productionId }) => productionId === run)?.date
      await deleteProduction(run)
      await bake(made, date)
    }
    const bakeOfMerged = async (_: string, sugar: string) => {
      const white = await saveProduct({ name: 'سكر أبيض', costPrice: 2_000 })
      // The run uses a second sugar that is merged away afterwards, so its record speaks of a
      // product that no longer stands by itself. Its use must still be counted for the sugar that
      // took it over.
      const run = await bake(await madeOf(white))
      await mergeProducts(sugar, white)
      return run
    }
    const bakeBeforeNewPrice = async (made: string, sugar: string) => {
      const run = await bake(made)
      await buy(sugar, 5, 2_500)
      return run
    }
    const sellBeforeRun = async (productId: string) => {
      const sale = await sell(productId, 2)
      await saveProduction({ productId, qty: 5, soldBefore: { qty: 2 } })
      return sale
    }

    it.each([
      { what: 'a dish', use: (dish: string) => sell(dish, 5), later: deleteInvoice },
      { what: 'a dish that a production run has told of', use: sellBeforeRun, later: deleteInvoice },
      { what: 'a production run', use: bake, later: deleteProduction },
      { what: 'a production run that is typed anew', use: bake, later: typedAnew },
      {
        what: 'a production run before their price changed',
        use: bakeBeforeNewPrice,
        later: deleteProduction,
      },
      { what: 'a production run, under another name', use: bakeOfMerged, later: deleteProduction },
    ])('$what, are worth what is counted of them, also once that is taken back', async ({ use, later }) => {
      const { sugar, made, paper } = await usedIn(use)
      await nextMoment()
      // Twenty were bought and the runs or most of the dishes used five, so 14 is not quite what
      // the books would tell. Taking the use back two days later returns goods from before the
      // first quantity, and both sides have to rise alike.
      await follow(sugar, 14)
      expectSameWorth()
      passDays(2)
      await later(paper, made)
      expectSameWorth()
    })

    it.each([
      { what: 'dishes', use: (dish: string) => sell(dish, 5) },
      { what: 'production runs', use: bake },
    ])('$what that older books tell nothing of, pass for what the books have', async ({ use }) => {
      const { sugar } = await usedIn(use)
      const { invoices = [], stockMoves = [] } = getData()
      const unnamed = { recipe: { uses: [], absorbed: 0 } }
      // Rewrites the stored records to the form they have when nothing tells which untracked
      // ingredients were used: the sold lines name no uses and the moves lose their note of it.
      // The books then still hold the five that are gone, and typing 15 has to settle that.
      await seed({
        invoices: invoices.map((sale) => ({
          ...sale,
          items: sale.items.map((line) => ({ ...line, ...unnamed })),
        })),
        stockMoves: stockMoves.map(({ uncounted: _, ...move }) => move),
      })
      await follow(sugar, 15)
      expectSameWorth()
    })
  })

  it('count for nothing where they went back to their supplier or straight to a site', async () => {
    await seed({ suppliers: [aSupplier({ id: 'supplier' })], projects: [aProject({ id: 'villa' })] })
    const sugar = await saveProduct({ name, costPrice: 2_000 })
    await buy(sugar, 10)
    const items = [{ productId: sugar, name, qty: 2, unitCost: 2_000 }]
    await savePurchaseReturn({ supplierId: 'supplier', date: isoDay(), items })
    const sentOn = aPurchase({ id: 'sent', projectId: 'villa', items: [aPurchaseItem({ productId: sugar })] })
    // Delivered straight to the site, these goods never reach the shelf. Together with the two
    // sent back, they must not count as sugar that the books have: of ten bought, eight are there,
    // worth 16,000.
    await savePurchase({ ...sentOn, delivery: 'site' })
    await follow(sugar, 8)
    expect(goods()).toEqual(agreed(26_000, -10_000))
  })

  it('leave nothing behind with a deleted product that was sold before any of it was written down', async () => {
    const sugar = await saveProduct({ name, costPrice: 2_000 })
    await sell(sugar, 20)
    // Twenty were sold that no bill had brought, so the books were 40,000 short. The thirty typed
    // now fill that gap as well and add 60,000 on top, all of it the owner's.
    await follow(sugar, 30)
    expect(goods()).toEqual(agreed(70_000, 20_000))
    await deleteProducts([sugar])
    await saveExpense({
      categoryId: '',
      amount: 12_000,
      date: isoDay(),
      method: 'cash',
      stockPurchase: true,
    })
    // The 12,000 of oil are just what the expense has paid. They use it up in full and the total
    // is 22,000, which would differ if the deleted sugar had left something open on either side.
    await typed('زيت', 6)
    expect(goods()).toEqual(agreed(22_000, -40_000))
  })

  it.each([
    { what: 'with their first quantity', costPrice: 2_000 },
    { what: 'after it', costPrice: 0 },
  ])(
    'are worth what is left of them once their cost is typed $what, and their sales learn it',
    async ({ costPrice }) => {
      const sugar = await saveProduct({ name, costPrice: 0 })
      await buy(sugar, 50)
      await sell(sugar, 20, 0)
      await nextMoment()
      await saveProduct({ id: sugar, name, trackStock: true, stock: 30, costPrice })
      await nextMoment()
      await saveProduct({ id: sugar, name, costPrice: 2_000 })
      // The twenty were sold at a cost of 0, so the profit is not checked yet. The goods are
      // already right, 10,000 and 30 × 2,000, and when the sales learn their cost afterwards only
      // the profit may move, to 20,000.
      expect(goods()).toMatchObject({ shelves: 70_000, books: 70_000 })
      await applyCostToPastSales(sugar, 2_000)
      expect(goods()).toEqual(agreed(70_000, 20_000))
    },
  )

  it('keep what they cost when they are followed again', async () => {
    await openTestBusiness()
    const sugar = await typed(name, 5)
    await buy(sugar, 5, 3_000)
    await saveProduct({ id: sugar, name, trackStock: false })
    expect(goods().books).toBe(25_000)
    // Followed again without a quantity, the product goes on from the ten it had. They keep their
    // average of 2,500 and are not valued at the last bill's 3,000 or at the first cost, so ten
    // more at 2,500 give 50,000.
    await follow(sugar)
    expect(goods()).toEqual(agreed(25_000))
    await buy(sugar, 10, 2_500)
    expect(goods()).toEqual(agreed(50_000))
  })
})
