/** Goods whose stock is kept only since some day: what was sold and bought before it is in their first count. */
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { newProducts } from '@/books/catalogue/newProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { applyCostToPastSales } from '@/books/sales/pastCosts'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { aProject } from '@/core/projects/testing/fixtures'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { saveCount } from './adjustments'
import { deleteProduction } from './deleteProduction'
import { saveProduction } from './production'
import { expectStockToHold, productNow } from './testing/laws'
import { writeOffStock } from './writeOffs'

/**
 * The fixed id makes the second save an edit of the same sale.
 */
const sale = { id: 'sale', items: [anInvoiceLine({ productId: 'product', qty: 2 })] }

/**
 * It starts at the real time and only rises, from one test to the next as well, so every reading
 * is later than the one before.
 */
let now = Date.now()
// What is written within one millisecond has no order.
beforeEach(() => jest.spyOn(Date, 'now').mockImplementation(() => ++now))

beforeEach(() =>
  openTestBusiness({
    catalog: [
      aProduct({ trackStock: false, stock: 0 }),
      aProduct({ id: 'flour', stock: 50 }),
      aProduct({ id: 'bread', stock: 10, recipe: aRecipe({ flour: 1 }) }),
    ],
    suppliers: [aSupplier({ id: 'supplier' })],
    projects: [aProject({ id: 'villa' })],
  }),
)

it.each([
  { what: 'a sale', save: (note?: string) => saveInvoice(anInvoiceInput({ ...sale, notes: note })) },
  { what: 'a purchase', save: (note?: string) => savePurchase(aPurchase({ supplierRef: note })) },
  {
    what: 'a purchase sent to a site',
    save: (note?: string) =>
      savePurchase({ ...aPurchase({ supplierRef: note, projectId: 'villa' }), delivery: 'site' }),
  },
])('does not count $what from before when it is edited', async ({ save }) => {
  await save()
  await saveProduct({ id: 'product', name: 'أرز', trackStock: true, stock: 10 })
  await save('12')
  // The papers named these goods before anybody followed them, so the first count has them in it.
  // If the edited sale moved its 2 now, 8 would be left.
  expect(productNow()?.stock).toBe(10)
  await expectStockToHold()
})

it.each([
  { what: 'adds to what was left on the shelf', sold: 2, left: 8 },
  { what: 'adds to goods that no move tells of', sold: 0, left: 10 },
  { what: 'begins anew where more was sold than there was', sold: 12, left: 0 },
])('$what, when production begins to track again what was made to order', async ({ sold, left }) => {
  const sell = async (qty: number) => {
    // Read at the time of each sale, because the cost of bread may change once it is made to
    // order.
    const costAtSale = productNow('bread')?.costPrice
    await saveInvoice(anInvoiceInput({ items: [anInvoiceLine({ productId: 'bread', qty, costAtSale })] }))
  }
  const inBooks = () => balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)
  // Without a sale, no move tells of the 10 with which bread began, which is a case of its own.
  if (sold > 0) await sell(sold)
  await saveProduct({ id: 'bread', name: 'خبز', trackStock: false })
  await sell(1)
  const run = await saveProduction({ productId: 'bread', qty: 5 })
  // The shelf goes on from 8, 10 or 0, as 12 sold of 10 leave no debt for the new run to fill.
  // Flour loses 1 for the loaf made to order and 5 for the run.
  expect([productNow('bread')?.stock, productNow('flour')?.stock]).toEqual([left + 5, 50 - 1 - 5])
  expect(inBooks()).toBe(stockValue(getData().catalog))
  await expectStockToHold()

  // A run only turns flour into bread of the same worth, so deleting it must leave the inventory
  // account as it was.
  const before = inBooks()
  await deleteProduction(run)
  expect([productNow('bread')?.stock, inBooks()]).toEqual([left, before])
})

const cake = { id: 'cake', name: 'كعك' }
const madeOfFlour = { ...cake, trackStock: false, recipe: aRecipe({ flour: 1 }) }

it.each([
  {
    when: 'production begins to track it again',
    left: madeOfFlour,
    // These four are worth the flour in them, not the 5,000 of those that were sold.
    follow: () => saveProduction({ productId: 'cake', qty: 4 }),
  },
  {
    when: 'none are typed of what was made to order since',
    left: madeOfFlour,
    follow: () => saveProduct({ ...cake, trackStock: true, stock: 0 }),
  },
  {
    when: 'some are typed at another cost',
    left: { ...cake, trackStock: false, costPrice: 6_000 },
    // The 6,000 was typed while the cake was not followed, so it is the cost at which these 20
    // come in.
    follow: () => saveProduct({ ...cake, trackStock: true, stock: 20 }),
  },
])('what had come with its product, and was sold, keeps its cost when $when', async ({ left, follow }) => {
  await saveProduct({ ...cake, trackStock: true, stock: 10, costPrice: 5_000 })
  // All 10 are sold at their own cost, so the account holds nothing of cake when it is followed
  // again.
  const items = [anInvoiceLine({ productId: 'cake', qty: 10, costAtSale: 5_000 })]
  await saveInvoice(anInvoiceInput({ items }))
  await saveProduct(left)
  await follow()
  const inBooks = balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)
  // If the 10 that were sold took the new cost of 6,000 while their sale stayed at 5,000, 10,000
  // would be left in the books with no goods behind it.
  expect(inBooks).toBe(stockValue(getData().catalog))
})

const oil = { id: 'oil', name: 'زيت' }
const costOil = (costPrice: number) => saveProduct({ ...oil, costPrice })
/**
 * The sale is written without a cost, as nobody knows one for oil yet. It learns it later, if at
 * all.
 */
const sellOil = (qty: number) =>
  saveInvoice(anInvoiceInput({ items: [anInvoiceLine({ productId: 'oil', qty, costAtSale: 0 })] }))
const useOil = () => writeOffStock({ productId: 'oil', qty: 5, kind: 'damaged' })

it.each([
  {
    what: 'was sold and partly came back, as both papers learnt',
    go: async () => {
      // Of 7 sold 2 come back, so 5 at 2,000 remain spent. The return points to the first line of
      // that sale.
      const allocations = [{ invoiceId: await sellOil(7), lineIndex: 0, qty: 2 }]
      await createCustomerReturn({ customerId: 'customer-1', customerName: 'سالم' }, { allocations })
    },
    learn: async () => {
      await costOil(2_000)
      await applyCostToPastSales('oil', 2_000)
    },
    spent: [10_000, 0],
  },
  {
    what: 'was sold, and had learnt another cost before',
    go: () => sellOil(5),
    // Past sales are told only the 1,000. The 5 must still end up costing 2,000 each, like what is
    // left on the shelf.
    learn: async () => {
      await costOil(1_000)
      await applyCostToPastSales('oil', 1_000)
      await costOil(2_000)
    },
    spent: [10_000, 0],
  },
  { what: 'was written off', go: useOil, learn: () => costOil(2_000), spent: [0, 10_000] },
  {
    what: 'was written off, and a bill told the cost',
    go: useOil,
    // Here nobody types a cost: the bill comes while oil is not followed, and the 5 written off
    // take its price.
    learn: () => {
      const items = [aPurchaseItem({ productId: 'oil', qty: 10, unitCost: 2_000 })]
      return savePurchase(aPurchase({ date: isoDay(), items, goodsTotal: 20_000 }))
    },
    spent: [0, 10_000],
  },
  {
    what: 'was missing, and nothing is left',
    // All 20 are gone, which makes a loss of 40,000 once the cost is known.
    go: () => saveProduct({ ...oil, stock: 0 }),
    learn: () => costOil(2_000),
    spent: [0, 40_000],
  },
])('costs what $what like the rest that is followed again', async ({ go, learn, spent }) => {
  // What is booked for first goods depends on whether opening figures are written down, so each
  // case runs without them and with figures of zero. The business is opened anew each time, so
  // that nothing is left of the first round.
  for (const opening of [undefined, { date: isoDay(), cash: 0, bank: 0, stock: 0 }]) {
    await openTestBusiness({ settings: { opening }, suppliers: [aSupplier({ id: 'supplier' })] })
    await saveProduct({ ...oil, trackStock: true })
    await saveCount([{ productId: 'oil', counted: 20 }])
    await go()
    await saveProduct({ ...oil, trackStock: false })
    await learn()
    // The quantity is typed just as it stands, so nothing is found or lost by it and only the cost
    // is new.
    await saveProduct({ ...oil, trackStock: true, stock: productNow('oil')?.stock })
    const balances = balancesOf(journalOfLedger(getData()))
    expect(balances.get(ACCOUNT.inventory) ?? 0).toBe(stockValue(getData().catalog))
    // In the order of `spent`: the cost of what was sold, then what was lost.
    expect([ACCOUNT.cogs, ACCOUNT.inventoryLoss].map((each) => balances.get(each) ?? 0)).toEqual(spent)
  }
})

it.each([
  { what: 'a sale from meanwhile', go: () => sellOil(5), spent: 10_000 },
  { what: 'a cake from meanwhile', go: () => saveProduction({ productId: 'cake', qty: 5 }), spent: 0 },
  {
    what: 'all that went meanwhile, by a first bill,',
    // One bill has to settle both: the 5 sold are spent, while the 5 baked go on as part of the
    // cakes.
    go: async () => {
      await sellOil(5)
      await saveProduction({ productId: 'cake', qty: 5 })
    },
    bill: aPurchase({ items: [aPurchaseItem({ productId: 'oil', unitCost: 2_000 })] }),
    spent: 10_000,
  },
])('holds what was found on the shelf again when $what learns its cost', async ({ go, bill, spent }) => {
  await saveProduct({ ...oil, trackStock: true })
  await saveCount([{ productId: 'oil', counted: 20 }])
  await saveProduct({ ...cake, trackStock: true, recipe: aRecipe({ oil: 1 }) })
  await saveProduct({ ...oil, trackStock: false })
  await go()
  // Again 20, although 5 or 10 went during the pause. The shelf is taken as it is found, and what
  // went meanwhile must not be taken off it later.
  await saveProduct({ ...oil, trackStock: true, stock: 20 })
  await (bill ? savePurchase({ ...bill, date: isoDay() }) : costOil(2_000))
  await applyCostToPastSales('oil', 2_000)
  const balances = balancesOf(journalOfLedger(getData()))
  expect(balances.get(ACCOUNT.inventory)).toBe(stockValue(getData().catalog))
  // Only the 5 sold count here, 10,000 at 2,000 each. Oil that was baked stays in the inventory
  // with the cakes, which nobody has bought yet.
  expect(balances.get(ACCOUNT.cogs) ?? 0).toBe(spent)
})

it('costs what was sold beyond the shelf what the rest does that is followed again', async () => {
  await saveProduct({ ...oil, trackStock: true, costPrice: 1_000 })
  // Nothing was ever counted, so this takes the shelf to -5.
  await sellOil(5)
  await saveProduct({ ...oil, trackStock: false })
  await costOil(2_000)
  // The same -5 is typed again, so what differs is the cost, 2,000 instead of the 1,000 at which
  // they were sold short.
  await saveProduct({ ...oil, trackStock: true, stock: -5 })
  const balances = balancesOf(journalOfLedger(getData()))
  expect(balances.get(ACCOUNT.inventory)).toBe(stockValue(getData().catalog))
})

it('keeps the cost that was typed with the first count, also after some of it is baked', async () => {
  // Sets the cost to zero first, so that the 3,000 can have come only with the first count.
  await saveProduct({ id: 'product', name: 'دقيق', costPrice: 0 })
  await saveProduct({ id: 'product', name: 'دقيق', trackStock: true, stock: 50, costPrice: 3_000 })
  await saveProduct({ id: 'bread', name: 'خبز', recipe: aRecipe({ product: 0.5 }) })
  // At half a unit for each loaf, 20 loaves take 10 of the 50.
  await saveProduction({ productId: 'bread', qty: 20 })
  expect(productNow()).toMatchObject({ stock: 40, costPrice: 3_000 })
  await expectStockToHold()
})

it.each([
  { what: 'typed', count: () => saveProduct({ id: 'product', name: 'أرز', stock: 10 }) },
  { what: 'counted', count: () => saveCount([{ productId: 'product', counted: 10 }]) },
])('takes the cost that is typed after the first quantity was $what into the average', async ({ count }) => {
  await saveProduct({ id: 'product', name: 'أرز', trackStock: true, costPrice: 0 })
  await count()
  // The 10 are on the shelf without a cost by now, and this has to reach them as well.
  await saveProduct({ id: 'product', name: 'أرز', costPrice: 2_000 })
  await savePurchase(aPurchase({ date: isoDay(), items: [aPurchaseItem({ qty: 10, unitCost: 4_000 })] }))
  // 10 at 2,000 and 10 at 4,000 average 3,000. Had the first 10 stayed at nothing, it would be
  // 2,000.
  expect(productNow()).toMatchObject({ stock: 20, costPrice: 3_000 })
})

it.each([
  { what: 'typed', count: () => saveProduct({ id: 'kept', name: 'فراولة', stock: 70 }) },
  { what: 'counted', count: () => saveCount([{ productId: 'kept', counted: 70 }]) },
])(
  'loses what a merged product had sold uncounted, and only once, when the shelf is $what',
  async ({ count }) => {
    const typed = aProduct({ id: 'typed', trackStock: false, stock: 0, costPrice: 0 })
    await openTestBusiness({
      catalog: [aProduct({ id: 'kept', name: 'فراولة', stock: 0, costPrice: 0 }), typed],
      suppliers: [aSupplier({ id: 'supplier' })],
    })
    const items = [aPurchaseItem({ productId: 'kept', qty: 100, unitCost: 5_000 })]
    await savePurchase(aPurchase({ date: isoDay(), items, goodsTotal: 500_000 }))
    await saveInvoice(
      anInvoiceInput({ items: [anInvoiceLine({ productId: 'typed', qty: 30, costAtSale: 0 })] }),
    )
    await mergeProducts('kept', 'typed')
    const inBooks = () => balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)
    // The merged product had no shelf, so its sale of 30 has taken nothing from the 100 at 5,000
    // so far.
    expect(inBooks()).toBe(500_000)
    await count()
    // The count finds 30 fewer, and 30 at 5,000 are 150,000.
    expect(inBooks()).toBe(350_000)
    await applyCostToPastSales('kept', 5_000)
    // The 30 sold now learn their cost. Were that taken from the inventory on top of what the
    // count took, 200,000 would be left.
    expect(inBooks()).toBe(350_000)
  },
)

describe('an ingredient', () => {
  const buy = () => {
    const items = [aPurchaseItem({ qty: 20, unitCost: 10_000 })]
    const bill = aPurchase({ date: isoDay(), items, goodsTotal: 200_000 })
    return savePurchase({ ...bill, newProducts: newProducts([]) })
  }
  // It sells 5 without a cost, on another day if one is given, so that a case can put the sale
  // before the bill.
  const sell = (productId: string, date = isoDay()) =>
    saveInvoice(anInvoiceInput({ date, items: [anInvoiceLine({ productId, qty: 5, costAtSale: 0 })] }))
  const learn = () => applyCostToPastSales('product', 10_000)
  // The 20 bought less the 5 sold, so the count finds nothing missing.
  const count = () => saveCount([{ productId: 'product', counted: 15 }])
  const inBooks = () => {
    const balances = balancesOf(journalOfLedger(getData()))
    return [ACCOUNT.inventory, ACCOUNT.cogs, ACCOUNT.inventoryLoss].map((each) => balances.get(each) ?? 0)
  }
  const open = (costPrice: number) =>
    openTestBusiness({
      catalog: [
        aProduct({ name: 'عسل', trackStock: false, stock: 0, costPrice }),
        aProduct({ id: 'typed', name: 'عسل طبيعي', trackStock: false, stock: 0, costPrice: 0 }),
        aProduct({ id: 'dish', trackStock: false, stock: 0, recipe: aRecipe({ product: 1 }) }),
      ],
      suppliers: [aSupplier({ id: 'supplier' })],
    })

  // The cases hold much the same steps in different orders, because the result must not depend on
  // which paper is written first.
  it.each([
    {
      what: 'on the day before its first bill',
      live: [() => sell('product', addDays(isoDay(), -1)), buy, learn, count],
    },
    {
      what: 'before its first bill, and counted before it learns its cost',
      live: [() => sell('product', addDays(isoDay(), -1)), buy, count, learn],
    },
    {
      what: 'in dishes before its first bill',
      live: [() => sell('dish', addDays(isoDay(), -1)), buy, learn, count],
    },
    {
      what: 'under another name',
      live: [buy, () => sell('typed'), () => mergeProducts('product', 'typed'), learn, count],
    },
    {
      what: 'under another name before anybody counted either',
      live: [() => sell('typed'), () => mergeProducts('product', 'typed'), buy, learn, count],
    },
  ])('that was sold without a cost $what is sold once, and not lost as well', async ({ live }) => {
    await open(0)
    // One after the other, as each step works on the books that the one before it has left.
    for (const step of live) await step()
    expect(productNow()).toMatchObject({ stock: 15, costPrice: 10_000 })
    // Of the 200,000 paid, 15 at 10,000 are on the shelf and 5 are sold. If the count took those 5
    // for missing, they would show up in the loss as well.
    expect(inBooks()).toEqual([150_000, 50_000, 0])
  })

  it('stays worth what was counted first when its bill from before is deleted', async () => {
    // The cost is known from the start here, so the goods do not depend on the bill for it.
    await open(10_000)
    await buy()
    await saveProduct({ id: 'product', name: 'عسل', trackStock: true, stock: 20 })
    await deletePurchase(getData().purchases?.[0]?.id ?? '')
    // The first count stands on its own: 20 at 10,000 remain, and deleting the earlier bill is
    // neither a sale nor a loss.
    expect([productNow()?.stock, ...inBooks()]).toEqual([20, 200_000, 0, 0])
  })
})
