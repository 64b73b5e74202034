/*
 * Drives the save, delete, count, merge and restore functions against a test business and checks
 * how goods begin to be counted with the first purchase that brings them. A test usually starts
 * from one product sold without a count, types sales and bills on chosen days, and then reads the
 * result back. It looks at three places that have to agree: the stock of the product, the cost
 * written on the sale lines, and the inventory balance of a journal derived from the stored data.
 * The steps are awaited one after another, since their order decides what a shelf has lost.
 */
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { undoMergeOf } from '@/books/catalogue/merge/unmergeProducts'
import { newProducts } from '@/books/catalogue/newProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import * as followUps from '@/books/frame/followUps'
import { closeBooks } from '@/books/frame/periodLock'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { applyCostToPastSales } from '@/books/sales/pastCosts'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { saveCount } from '@/books/stock/adjustments'
import { deleteProduction } from '@/books/stock/deleteProduction'
import { type FoundDifference, onFoundDifferences } from '@/books/stock/foundDifferences'
import { saveProduction } from '@/books/stock/production'
import { leaveAsFound, settleCounts } from '@/books/stock/settleCounts'
import { putLateSoldCosts } from '@/books/stock/soldCosts'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { newImportMark } from '@/core/records/marks'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { addDays, DAY_MS, isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deletePurchase } from './deletePurchase'
import { savePurchase } from './savePurchase'

const walkIn = { customerId: undefined, customerName: '' }

/**
 * Without costAtSale the sale is typed as one whose cost nobody knows, which lets a test see
 * whether a later bill fills it in. The result is the id under which the invoice is stored.
 */
const sell = (qty: number, date = isoDay(), costAtSale?: number) =>
  saveInvoice(
    anInvoiceInput({ ...walkIn, date, items: [anInvoiceLine({ productId: 'product', qty, costAtSale })] }),
  )

/**
 * Brings 100 pieces at 1,500, so 150,000 in all. Calling it twice with the same id edits one
 * purchase, while two ids make two bills and 200 pieces.
 */
const billOf = (date: string, id?: string) => ({
  ...aPurchase({ date, items: [aPurchaseItem({ qty: 100, unitCost: 1_500 })], total: 150_000 }),
  id,
  newProducts: newProducts([]),
})

/**
 * Products listed in uncounted are the ones firstBilled leaves out, so the bill is saved without
 * starting a count of them.
 */
const bill = (uncounted?: string[]) => savePurchase({ ...billOf(isoDay()), uncounted })

/**
 * Reads the first line alone, which is enough because the sales here have one line. It gives
 * undefined as long as the sale has no cost.
 */
const costOn = (saleId: string) => storedRow('invoices', saleId)?.items[0]?.costAtSale

/**
 * The journal is built anew from the data on each call, so this shows the state after the last
 * awaited step. An account without entries gives undefined, hence the "?? 0" where nothing may be
 * on the shelf.
 */
const inTheBooks = () => balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)

// As it was typed on a sale.
beforeEach(() => openTestBusiness({ catalog: [aProduct({ trackStock: false, stock: 0, costPrice: 0 })] }))
// Some tests replace Date.now or followUpsOf. Left in place, a moved clock or a silenced follow-up
// would reach the tests after them.
afterEach(() => jest.restoreAllMocks())

it('counts goods that were only typed on sales from their first bill on, less what was sold of them since', async () => {
  const earlier = await sell(20, addDays(isoDay(), -1))
  const sales = [await sell(30)]
  await bill()
  // 100 billed less the 30 of today. The 20 of yesterday were gone before the bill's day, so they
  // take nothing from it.
  expect(productNow()).toMatchObject({ trackStock: true, stock: 70, costPrice: 1_500 })
  sales.push(await sell(10))
  // The sale of today was typed before the bill and without a cost, yet it gets the bill's 1,500,
  // as it took from those goods. The one of yesterday stays without.
  expect([earlier, ...sales].map(costOn)).toEqual([undefined, 1_500, 1_500])
  expect(inTheBooks()).toBe(60 * 1_500)
  await expectStockToHold()
})

it.each([true, false])(
  'loses what the first count misses beyond those that were sold before the first bill, with their cost learnt first: %s',
  async (isLearntFirst) => {
    const spent = () => {
      const balances = balancesOf(journalOfLedger(getData()))
      return [ACCOUNT.cogs, ACCOUNT.inventoryLoss].map((account) => balances.get(account) ?? 0)
    }
    const learn = () => applyCostToPastSales('product', 1_500)
    await sell(20, addDays(isoDay(), -1))
    await bill()
    if (isLearntFirst) await learn()
    // The shelf should hold 100 and has 60, so 40 are missing. The 20 sold yesterday explain half
    // of them and become cost of goods sold; only the other 20 are a loss.
    await saveCount([{ productId: 'product', counted: 60 }])
    // Where the cost was learnt before the count, this is a repetition and must not charge the 20
    // a second time. Otherwise it is here that the sale learns it, and the figures have to come
    // out the same.
    await learn()
    expect(spent()).toEqual([20 * 1_500, 20 * 1_500])

    // Its goods were there by then.
    const foundAt = getData().stockMoves?.find(({ shelfCount }) => shelfCount)?.shelfCount?.at
    // With foundAt set to the time of the count, these 10 are taken as already on the shelf when
    // it was counted. The stock therefore stays at 60, and the missing grow from 40 to 50: 20 sold
    // and 30 lost.
    const items = [aPurchaseItem({ qty: 10, unitCost: 1_500, foundAt })]
    await savePurchase({
      ...aPurchase({ date: isoDay(), items, total: 15_000 }),
      newProducts: newProducts([]),
    })
    expect(productNow()?.stock).toBe(60)
    expect(spent()).toEqual([20 * 1_500, 30 * 1_500])
    expect(inTheBooks()).toBe(60 * 1_500)
  },
)

it.each([
  { truly: 1, lost: 24 },
  { truly: 15, lost: 10 },
  { truly: 25, lost: 0 },
])(
  'loses $lost of those where a sale from before that count turns out to be of $truly',
  async ({ truly, lost }) => {
    // Each reading of the clock is a millisecond later than the last, so that the sale, the count
    // and the edit have a clear order in time.
    let now = Date.now()
    jest.spyOn(Date, 'now').mockImplementation(() => ++now)

    // Editing a sale from before a count raises the question of what to do with the difference.
    // The listener gathers these, and leaveAsFound answers them below by keeping the counted
    // figure.
    const asked: FoundDifference[] = []
    const stop = onFoundDifferences((found) => {
      asked.push(...found)
    })
    // The fixed id makes the second call an edit of the first sale, not another one.
    const sellSince = (qty: number) => {
      const items = [anInvoiceLine({ productId: 'product', qty, costAtSale: 1_500 })]
      return saveInvoice(anInvoiceInput({ ...walkIn, id: 'since', date: isoDay(), items }))
    }
    await sell(20, addDays(isoDay(), -1))
    await bill()
    await sellSince(5)
    await saveCount([{ productId: 'product', counted: 55 }])
    await sellSince(truly)
    await leaveAsFound(asked)
    stop()
    expect(productNow()?.stock).toBe(55)
    // The count found 55, and 20 of the missing are the sale of yesterday. With truly at 1, the
    // shelf should have held 99, so 44 are missing and 24 lost; with 15 it is 85, 30 and 10; with
    // 25 it is 75, 20 and none.
    expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventoryLoss) ?? 0).toBe(lost * 1_500)
    expect(inTheBooks()).toBe(55 * 1_500)
  },
)

it('loses as many where another sale from before the first bill was typed after it, or some came back since', async () => {
  const yesterday = addDays(isoDay(), -1)
  const earlier = await sell(20, yesterday)
  await bill()
  // It bears the date of yesterday but is typed after the bill and with a cost, so it does take 10
  // from the shelf, unlike the earlier one.
  await sell(10, yesterday, 1_500)
  await createCustomerReturn(walkIn, { allocations: [{ invoiceId: earlier, lineIndex: 0, qty: 3 }] })
  expect(productNow()?.stock).toBe(100 - 10 + 3)
  // 66 are counted where 93 should be. Of the 27 missing, 20 still go to the sale from before the
  // bill, although 3 of its goods came back since, and 7 are lost.
  await saveCount([{ productId: 'product', counted: 93 - 20 - 7 }])
  expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventoryLoss)).toBe(7 * 1_500)
})

describe('the stock account is the worth of the shelf', () => {
  // The steps are named so that the table below can put them in different orders. Two of them lean
  // on what went before: "delete a sale" needs the invoice "earlier", saved ahead of the first
  // step, and "put it back" needs something in the trash.
  const steps = {
    sell: () => sell(20, isoDay(), productNow()?.costPrice),
    bill: () => bill(),
    count: () => saveCount([{ productId: 'product', counted: 45 }]),
    'type a quantity': () => saveProduct({ id: 'product', name: 'جزر', trackStock: true, stock: 50 }),
    'type a cost': () => saveProduct({ id: 'product', name: 'جزر', costPrice: 2_000 }),
    'tell the sales': () => applyCostToPastSales('product', productNow()?.costPrice ?? 0),
    'delete a sale': () => deleteInvoice('earlier'),
    'put it back': async () => restoreTrash(await storedTrash()),
  }

  // The sale of yesterday, which has no cost, was of other goods than the bill of today.
  it.each<{ does: (keyof typeof steps)[] }>([
    { does: ['bill', 'count', 'tell the sales', 'delete a sale', 'put it back'] },
    { does: ['bill', 'tell the sales', 'type a quantity', 'type a cost', 'count'] },
    { does: ['bill', 'delete a sale', 'put it back', 'type a cost', 'tell the sales', 'delete a sale'] },
    { does: ['type a quantity', 'sell', 'bill', 'tell the sales', 'count'] },
    { does: ['type a quantity', 'sell', 'bill', 'type a cost', 'tell the sales', 'delete a sale'] },
  ])('after each step: $does', async ({ does }) => {
    const items = [anInvoiceLine({ productId: 'product', qty: 20 })]
    await saveInvoice(anInvoiceInput({ ...walkIn, id: 'earlier', date: addDays(isoDay(), -1), items }))
    for (const step of does) {
      // What happens within one millisecond has no order.
      await new Promise((resolve) => setTimeout(resolve, 2))
      // The comparison comes after each step and not just at the end, so a failure shows at the
      // step that parted the books from the shelf.
      await steps[step]()
      // The average is rounded.
      expect(Math.abs(stockValue(getData().catalog) - (inTheBooks() ?? 0))).toBeLessThan(100)
    }
    await expectStockToHold()
  })
})

it.each([
  { what: 'a sale', isReturn: false },
  { what: 'a return', isReturn: true },
])('counts $what that lay in the trash when the first bill was typed', async ({ isReturn }) => {
  const saleId = await sell(30)
  const allocations = [{ invoiceId: saleId, lineIndex: 0, qty: 10 }]
  const returnId = isReturn && (await createCustomerReturn(walkIn, { allocations }))
  // returnId is false in the case of a sale, so the sale itself goes to the trash; otherwise only
  // its return does.
  await deleteInvoice(returnId || saleId)
  await bill()
  await restoreTrash(await storedTrash())
  // A sale of 30 put back leaves 70 of the 100. With a return, the sale had already taken its 30
  // when the bill was typed, and the 10 that come back from the trash make it 80.
  const left = isReturn ? 80 : 70
  expect(productNow()?.stock).toBe(left)
  expect(inTheBooks()).toBe(left * 1_500)
  await expectStockToHold()
})

it('has neither cost nor gain by a sale that had come back when the first bill was typed', async () => {
  const yesterday = addDays(isoDay(), -1)
  const saleId = await sell(10, yesterday)
  await createCustomerReturn(walkIn, { allocations: [{ invoiceId: saleId, lineIndex: 0, qty: 10 }] })
  // The bill is dated on the day of the sale, so both the sale and its return fall within the
  // count: 100 − 10 + 10. All 150,000 stay in the inventory account and nothing may be left over
  // in the others.
  await savePurchase(billOf(yesterday))
  const balances = balancesOf(journalOfLedger(getData()))
  const accounts = [ACCOUNT.inventory, ACCOUNT.cogs, ACCOUNT.inventoryLoss, ACCOUNT.openingEquity]
  expect(accounts.map((account) => balances.get(account) ?? 0)).toEqual([150_000, 0, 0, 0])
  await expectStockToHold()
})

it('has lost what a count misses after a closed month, also where one of the sales before it came back', async () => {
  const earlier = await sell(20, addDays(isoDay(), -1))
  await bill()
  // The clock moves on before the books are closed, so that the sale and the bill lie in the
  // closed time and the return and the count come after it.
  jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 3 * DAY_MS)
  await closeBooks(addDays(isoDay(), -1), [])
  await createCustomerReturn(walkIn, { allocations: [{ invoiceId: earlier, lineIndex: 0, qty: 1 }] })
  await putLateSoldCosts()
  // Date.now is still replaced here, so the day is added to the moved time, which makes four days
  // in all.
  jest.spyOn(Date, 'now').mockReturnValue(Date.now() + DAY_MS)
  await saveCount([{ productId: 'product', counted: 90 }])
  await putLateSoldCosts()
  expect([stockValue(getData().catalog), inTheBooks()]).toEqual([90 * 1_500, 90 * 1_500])
})

it('counts what dishes have taken that day', async () => {
  // Ten juices at 0.2 each take 2 of the 100, though the product itself stands on no sale line.
  // One juice then costs 0.2 × 1,500 = 300, which the sale made before the bill gets as well.
  await seed({ catalog: [aProduct({ id: 'juice', trackStock: false, recipe: aRecipe({ product: 0.2 }) })] })
  const items = [anInvoiceLine({ productId: 'juice', qty: 10 })]
  const saleId = await saveInvoice(anInvoiceInput({ date: isoDay(), items }))
  await bill()
  expect([productNow()?.stock, costOn(saleId)]).toEqual([98, 300])
  expect(inTheBooks()).toBe(98 * 1_500)
  await expectStockToHold()
})

it('counts what was baked of them that day, and lets the bread and its sales follow their cost', async () => {
  const yeast = aProduct({ id: 'yeast', stock: 100, costPrice: 1_000 })
  const recipe = aRecipe({ product: 0.5, yeast: 0.1 })
  await seed({ catalog: [yeast, aProduct({ id: 'bread', stock: 0, costPrice: 0, recipe })] })
  const bake = (date?: string) => saveProduction({ productId: 'bread', qty: 10, date })
  // Reads saleId, which is declared further down, so it must not be called before that sale is
  // saved.
  const figures = () => [productNow()?.stock, productNow('bread')?.costPrice, costOn(saleId)]
  // Those of yesterday were of other flour, and half of the bread is theirs.
  await bake(addDays(isoDay(), -1))
  const run = await bake()
  const items = [anInvoiceLine({ productId: 'bread', qty: 4, costAtSale: 100 })]
  const saleId = await saveInvoice(anInvoiceInput({ ...walkIn, date: isoDay(), items }))
  const purchaseId = await bill()
  // Only the baking of today takes from the bill: 10 × 0.5 = 5. Its loaves cost 750 for the
  // product and 100 for the yeast, those of yesterday just the 100 for yeast, and the average of
  // the two equal halves is 475. The sale typed at 100 follows.
  expect(figures()).toEqual([95, 475, 475])
  expect(inTheBooks()).toBe(stockValue(getData().catalog))

  await deletePurchase(purchaseId)
  // What was baked stays taken, so the stock goes below zero to 95 − 100 = −5. The bread and its
  // sale keep the cost they had.
  expect(figures()).toEqual([-5, 475, 475])
  expect(inTheBooks()).toBe(stockValue(getData().catalog))
  await restoreTrash(await storedTrash())
  expect(figures()).toEqual([95, 475, 475])
  // Gives back the 5 that this run took. The one of yesterday has nothing to give back, so the
  // shelf is at the full 100.
  await deleteProduction(run)
  expect(productNow()?.stock).toBe(100)
  await expectStockToHold()
})

it('knows how much was baked before the bread was counted in another unit, and made of more', async () => {
  await seed({
    catalog: [aProduct({ id: 'bread', stock: 0, costPrice: 0, recipe: aRecipe({ product: 0.5 }) })],
  })
  await saveProduction({ productId: 'bread', qty: 24 })
  // A loaf is now a twelfth of a unit: the 24 baked become 2, and 750 for a loaf becomes 9,000 for
  // a unit.
  await saveProduct({ id: 'bread', name: 'خبز', unit: 'كرتونة' }, undefined, { unitsInOne: 1 / 12 })
  // The new recipe must not reach back to the bread already baked. That took 24 × 0.5 = 12 and
  // leaves 88; at 9 for each of the 2 units it would have been 18.
  await saveProduct({ id: 'bread', name: 'خبز', recipe: aRecipe({ product: 9 }) })
  await bill()
  expect([productNow()?.stock, productNow('bread')]).toMatchObject([88, { stock: 2, costPrice: 9_000 }])
})

describe('once their only bill is taken back', () => {
  const figures = () => ['product', 'other'].map((id) => [productNow(id)?.trackStock, productNow(id)?.stock])

  // change takes the goods off the bill, left is what "other" should then be, and restore undoes
  // the change. In the second case both are edits of the same purchase.
  it.each([
    {
      what: 'is deleted',
      change: deletePurchase,
      left: [false, 0],
      restore: async () => restoreTrash(await storedTrash()),
    },
    {
      what: 'was of other goods',
      change: (id: string) =>
        savePurchase({
          ...billOf(isoDay(), id),
          items: [aPurchaseItem({ productId: 'other', qty: 100, unitCost: 1_500 })],
        }),
      left: [true, 100],
      restore: (id: string) => savePurchase(billOf(isoDay(), id)),
    },
  ])('goods are what they had been where it $what', async ({ change, left, restore }) => {
    await seed({ catalog: [aProduct({ id: 'other', trackStock: false, stock: 0, costPrice: 0 })] })
    const sales = [await sell(20)]
    const purchaseId = await bill()
    sales.push(await sell(10, isoDay(), 1_500))

    await change(purchaseId)
    expect(figures()).toEqual([[false, 0], left])
    // The second sale was typed with a cost of 1,500, but that came from the bill and goes with
    // it, just like the one the first sale had learnt.
    expect([productNow()?.costPrice, ...sales.map(costOn)]).toEqual([0, 0, 0])
    expect(inTheBooks() ?? 0).toBe(stockValue(getData().catalog))
    await expectStockToHold()

    await restore(purchaseId)
    expect(figures()).toEqual([
      [true, 70],
      [false, 0],
    ])
    expect(sales.map(costOn)).toEqual([1_500, 1_500])
    expect(inTheBooks()).toBe(70 * 1_500)
    await expectStockToHold()
  })

  it('goods are still counted where somebody has done so since', async () => {
    const purchaseId = await bill()
    // Four more than the bill brought. This count is somebody's own word, so deleting the bill
    // takes its 100 away but leaves the product tracked, with 4.
    await saveCount([{ productId: 'product', counted: 104 }])
    await deletePurchase(purchaseId)
    expect(productNow()).toMatchObject({ trackStock: true, stock: 4 })
    await expectStockToHold()
  })
})

describe('goods that were typed on sales under two names', () => {
  const uncounted = { trackStock: false, stock: 0, costPrice: 0 }
  const sellDouble = () =>
    saveInvoice(
      anInvoiceInput({ ...walkIn, date: isoDay(), items: [anInvoiceLine({ productId: 'double', qty: 40 })] }),
    )
  const billDouble = () =>
    savePurchase({
      ...billOf(isoDay()),
      items: [aPurchaseItem({ productId: 'double', qty: 100, unitCost: 1_500 })],
    })
  const merge = () => mergeProducts('product', 'double')
  const undo = () => undoMergeOf('double')

  // Runs after the outer beforeEach, so "double" joins the product already there, likewise
  // uncounted.
  beforeEach(() => seed({ catalog: [aProduct({ id: 'double', ...uncounted })] }))

  it.each([
    { what: 'after their first bill', live: [bill, merge] },
    { what: 'before it', live: [merge, bill] },
    {
      what: 'while its form was open, which names the one that is gone',
      live: [merge, billDouble],
      isOfDouble: true,
    },
    { what: 'before it, where the other was followed from the start', isFollowed: true, live: [merge, bill] },
  ])('have all left the shelf that became one $what', async ({ live, isFollowed, isOfDouble }) => {
    if (isFollowed) await saveProduct({ id: 'product', name: 'جزر', trackStock: true })
    await sell(30)
    await sellDouble()
    for (const step of live) await step()
    // One shelf now bears the sales of both names: 100 − 30 − 40 = 30, whichever of them the bill
    // was typed for.
    expect(productNow()).toMatchObject({ trackStock: true, stock: 30, costPrice: 1_500 })
    expect(inTheBooks()).toBe(30 * 1_500)
    await expectStockToHold()

    await undo()
    const apart = [productNow(), productNow('double')]
    const left = { trackStock: true, stock: isOfDouble ? 60 : 70, costPrice: 1_500 }
    // Once parted, the bill stays with the name it was typed for, less that name's own sales: 100
    // − 30 = 70, or 100 − 40 = 60 for "double". Reversing puts the billed one first; the other is
    // uncounted again.
    expect(isOfDouble ? apart.reverse() : apart).toMatchObject([left, uncounted])
    expect(inTheBooks()).toBe(left.stock * 1_500)
    await expectStockToHold()
  })

  it('stay uncounted where a bill of the others was opened before the merge was taken back', async () => {
    await sellDouble()
    const id = await bill()
    await mergeProducts('double', 'product')
    // This is the bill as a form would hold it while the two are merged. It is saved only after
    // they are parted, and its 100 must go to "product" without starting a count of "double".
    const opened = storedRow('purchases', id)
    await undoMergeOf('product')
    await savePurchase({ ...billOf(isoDay(), id), opened, items: opened?.items ?? [] })
    expect([productNow()?.stock, productNow('double')]).toMatchObject([100, uncounted])
  })
})

describe('a shelf begins with the oldest of its bills', () => {
  const daysAgo = (days: number) => addDays(isoDay(), -days)

  // Yesterday, 20 were sold and 5 baked.
  it.each([
    {
      what: 'the first is put right to an earlier day',
      typed: [
        { id: 'a', ago: 0 },
        { id: 'a', ago: 2 },
      ],
      left: 75,
    },
    {
      what: 'an older one is typed later',
      typed: [
        { id: 'a', ago: 0 },
        { id: 'b', ago: 2 },
      ],
      left: 175,
    },
    {
      what: 'the first is put right to a later day',
      typed: [
        { id: 'a', ago: 2 },
        { id: 'a', ago: 0 },
      ],
      left: 100,
    },
    {
      what: 'another stays where the first was',
      typed: [
        { id: 'a', ago: 2 },
        { id: 'b', ago: 2 },
        { id: 'a', ago: 0 },
      ],
      left: 175,
    },
  ])('where $what', async ({ typed, left }) => {
    await seed({
      catalog: [aProduct({ id: 'bread', stock: 0, costPrice: 0, recipe: aRecipe({ product: 0.5 }) })],
    })
    const saleId = await sell(20, daysAgo(1))
    await saveProduction({ productId: 'bread', qty: 10, date: daysAgo(1) })
    for (const { id, ago } of typed) await savePurchase(billOf(daysAgo(ago), id))
    // The 20 sold and the 10 × 0.5 = 5 baked yesterday make 25, so 75 and 175 mean that the shelf
    // had begun by then, and a plain 100 that it had not. Only in the first case do the sale and
    // the bread have a cost: 1,500 and 750.
    const isTaken = left % 100 > 0
    expect([productNow()?.stock, costOn(saleId) ?? 0, productNow('bread')?.costPrice]).toEqual(
      isTaken ? [left, 1_500, 750] : [left, 0, 0],
    )
    expect(inTheBooks()).toBe(stockValue(getData().catalog))
    await expectStockToHold()
  })

  it('where that is deleted, until it is put back', async () => {
    await seed({
      catalog: [aProduct({ id: 'bread', stock: 0, costPrice: 0, recipe: aRecipe({ product: 0.5 }) })],
    })
    const sales = [await sell(20, daysAgo(1)), await sell(10)]
    await saveProduction({ productId: 'bread', qty: 10, date: daysAgo(1) })
    await savePurchase(billOf(daysAgo(2), 'a'))
    await savePurchase(billOf(isoDay(), 'b'))
    const figures = () => [productNow()?.stock, ...sales.map(costOn), productNow('bread')?.costPrice]
    expect(figures()).toEqual([165, 1_500, 1_500, 750])

    await deletePurchase('a')
    // The shelf now begins with the bill of today, so 100 − 10 = 90. What was sold and baked
    // yesterday lies before it and loses its cost, while the sale of today keeps its own.
    expect(figures()).toEqual([90, 0, 1_500, 0])
    expect(inTheBooks()).toBe(stockValue(getData().catalog))
    await restoreTrash(await storedTrash())
    expect(figures()).toEqual([165, 1_500, 1_500, 750])
    expect(inTheBooks()).toBe(stockValue(getData().catalog))
    await expectStockToHold()
  })

  it('from the next start on, where the app was shut down right after an older one was saved', async () => {
    const saleId = await sell(20, daysAgo(1))
    await savePurchase(billOf(isoDay(), 'a'))
    // With no follow-ups the purchase is stored, but the work that comes after saving is not done,
    // as if the app had stopped there. The mock has to be gone before settleCounts, which is to
    // catch up: 200 − 20 = 180.
    const following = jest.spyOn(followUps, 'followUpsOf').mockReturnValue([])
    await savePurchase(billOf(daysAgo(2), 'b'))
    following.mockRestore()

    await settleCounts()
    expect([productNow()?.stock, costOn(saleId)]).toEqual([180, 1_500])
    expect(inTheBooks()).toBe(stockValue(getData().catalog))
    await expectStockToHold()
  })

  it('but not before somebody has counted it', async () => {
    await sell(20, daysAgo(1))
    await savePurchase(billOf(isoDay(), 'a'))
    await saveCount([{ productId: 'product', counted: 90 }])
    // The bill now lies before the sale, which would make it 100 − 20 = 80. The count has settled
    // what is there, so 90 stays.
    await savePurchase(billOf(daysAgo(2), 'a'))
    expect(productNow()?.stock).toBe(90)
    expect(inTheBooks()).toBe(90 * 1_500)
    await expectStockToHold()
  })

  it('also with papers from before it that were edited since', async () => {
    const listed = { imported: newImportMark('قائمة'), costPrice: 1_000 }
    // Opens another business in place of the one from beforeEach, since here the product has to
    // come from a price list with a cost of its own.
    await openTestBusiness({ catalog: [aProduct({ trackStock: false, stock: 0, ...listed })] })
    const saleId = await sell(20, daysAgo(1), 1_000)
    await savePurchase(billOf(isoDay(), 'a'))
    await deleteInvoice(saleId)
    // The bill moves to before the sale while that lies in the trash, so all 100 are there. Put
    // back, the sale has to take its 20 at the bill's 1,500, although it was typed at 1,000.
    await savePurchase(billOf(daysAgo(2), 'a'))
    expect(inTheBooks()).toBe(100 * 1_500)
    await restoreTrash(await storedTrash())
    expect([productNow()?.stock, inTheBooks()]).toEqual([80, 80 * 1_500])
    await expectStockToHold()
  })
})

it('leaves out what was sold while somebody had stopped counting', async () => {
  await bill()
  await saveProduct({ id: 'product', name: 'جزر', trackStock: false })
  await sell(20)
  await saveProduct({ id: 'product', name: 'جزر', trackStock: true })
  // Settling must not collect the 20 sold while tracking was off; otherwise this would end at 80.
  await settleCounts()
  expect(productNow()?.stock).toBe(100)
  await expectStockToHold()
})

it('counts devices by their numbers alone', async () => {
  await seed({ catalog: [aProduct({ trackStock: false, stock: 0, costPrice: 0, serialized: true })] })
  await sell(1)
  const entries = ['SN01', 'SN02'].map((serial) => ({ serial }))
  const items = [aPurchaseItem({ qty: 2, unitCost: 1_500 })]
  await savePurchase({
    ...aPurchase({ date: isoDay(), items }),
    newProducts: newProducts([]),
    received: [{ productId: 'product', entries }],
  })
  // The sale of one was typed without a number. numberedUncounted starts from the numbered units
  // in stock and not from the sales, so the two received make 2 and not 1.
  expect(productNow()?.stock).toBe(2)
})

it('tells what they cost where nobody is to count them', async () => {
  await sell(30)
  // The bill still teaches the product its cost, even though it is kept out of the count.
  await bill(['product'])
  expect(productNow()).toMatchObject({ trackStock: false, stock: 0, costPrice: 1_500 })
  await expectStockToHold()
})

describe('goods from a price list that says what they cost', () => {
  const listed = { imported: newImportMark('قائمة'), costPrice: 1_000 }

  beforeEach(() => openTestBusiness({ catalog: [aProduct({ trackStock: false, stock: 0, ...listed })] }))

  it('are counted from their first bill on, too', async () => {
    const sales = [await sell(20, addDays(isoDay(), -1), 1_000), await sell(30, isoDay(), 1_000)]
    await bill()
    expect(productNow()).toMatchObject({ trackStock: true, stock: 70, costPrice: 1_500 })
    // The sale of yesterday keeps the listed cost, as its goods were not from this bill. The one
    // of today took from the bill, so 1,500 replaces the 1,000 it was typed with.
    expect(sales.map(costOn)).toEqual([1_000, 1_500])
    await expectStockToHold()
    await saveProduct({ id: 'product', name: 'جزر', stock: 45 })
    expect(inTheBooks()).toBe(45 * 1_500)
    await expectStockToHold()
  })

  it('are counted from it on under both names where they were merged before, until they are parted', async () => {
    await seed({ catalog: [aProduct({ id: 'double', trackStock: false, stock: 0, ...listed })] })
    for (const date of [addDays(isoDay(), -1), isoDay()]) {
      const items = [anInvoiceLine({ productId: 'double', qty: 30, costAtSale: 1_000 })]
      await saveInvoice(anInvoiceInput({ ...walkIn, date, items }))
    }
    // Merging, parting and merging again checks that an undone merge leaves nothing behind that
    // would take the sales twice. Only the 30 of today count against the bill, which leaves 70.
    await mergeProducts('product', 'double')
    await undoMergeOf('double')
    await mergeProducts('product', 'double')
    await bill()
    expect([productNow()?.stock, inTheBooks()]).toEqual([70, 70 * 1_500])
    // The bill stays with "product", which has no sales of its own, so its stock is 100 again.
    // Both sales of "double" stand in the books at the listed 1,000 with no purchase behind them:
    // 150,000 − 60,000 = 90,000.
    await undoMergeOf('double')
    // Nothing has brought what was sold of the other.
    expect([productNow()?.stock, inTheBooks()]).toEqual([100, 100 * 1_500 - 60 * 1_000])
    await expectStockToHold()
  })

  it('stay uncounted once somebody has said so', async () => {
    await bill(['product'])
    // This bill does not name the product as uncounted, yet the refusal on the one before still
    // holds. Switching the tracking off by hand further down has to work the same way for the
    // third bill.
    await bill()
    expect(productNow()).toMatchObject({ trackStock: false, stock: 0, costPrice: 1_500 })
    await saveProduct({ id: 'product', name: 'جزر', trackStock: true, stock: 5 })
    await saveProduct({ id: 'product', name: 'جزر', trackStock: false })
    await bill()
    expect(productNow()?.trackStock).toBe(false)
    await expectStockToHold()
  })
})
