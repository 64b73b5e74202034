/*
 * Checks that a merge of two products can be taken back after sales, bills, counts, typed costs,
 * batches or devices have changed the shared shelf. Most tests open a business with a hundred of
 * each product, merge `dropped` into `kept`, run some steps and undo the merge. They then read
 * stock and cost through `shelves`, which also holds the inventory account against the value of
 * the goods. The clock is mocked, because the day and order of the records decide which goods a
 * typed cost or count applies to.
 */
import { saveProduct } from '@/books/catalogue/saveProduct'
import * as followUps from '@/books/frame/followUps'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { applyCostToPastSales } from '@/books/sales/pastCosts'
import { runDueRecurring } from '@/books/sales/runDueRecurring'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { saveBatch } from '@/books/stock/batches'
import { saveProduction } from '@/books/stock/production'
import { putLateSoldCosts } from '@/books/stock/soldCosts'
import { expectStockToHold } from '@/books/stock/testing/laws'
import { writeOffExpired, writeOffStock } from '@/books/stock/writeOffs'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { aRecurringInvoice } from '@/core/expenses/testing/fixtures'
import { ACCOUNT } from '@/core/money/chart'
import type { InvoiceLine } from '@/core/sales/invoice'
import { aCustomer, anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { mergePreview } from '@/core/stock/merge/mergePlan'
import {
  aBatch,
  aProduct,
  aPurchase,
  aPurchaseItem,
  aRecipe,
  aSerialUnit,
} from '@/core/stock/testing/fixtures'
import { addDays, DAY_MS, isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { productNow } from '@/store/views/kept/products'
import { mergeProducts } from './mergeProducts'
import { undoMergeOf } from './unmergeProducts'

/**
 * Taken before the spy is set, so that the mock asks the real clock and not itself.
 */
const clock = Date.now
let tick = 0
/**
 * Each reading of the clock adds another 10 ms, so records made one after the other never share a
 * time. The tick is not set back, which keeps steps after `passDays(0)` later than the opening
 * goods although they fall on the same day.
 */
const passDays = (days: number) =>
  jest.spyOn(Date, 'now').mockImplementation(() => clock() + days * DAY_MS + 10 * ++tick)

type Goods = { readonly isBought?: boolean; readonly hasOpening?: boolean }

/** A hundred of each, on the day before all else. */
async function open({ isBought, hasOpening }: Goods, costs: Readonly<Record<string, number>>) {
  // Opens on day zero and ends on the next day, so what a test does afterwards is dated after the
  // first goods unless it calls `passDays(0)` again.
  passDays(0)
  const opening = { date: '2024-01-01', cash: 0, bank: 0, stock: 0 }
  await openTestBusiness(hasOpening ? { settings: { opening } } : {})
  for (const [id, costPrice] of Object.entries(costs)) {
    // Bought goods start from an empty shelf and get their hundred from the bill alone. Typing the
    // stock as well would give two hundred.
    await saveProduct({ id, name: id, trackStock: true, stock: isBought ? 0 : 100, costPrice })
    if (!isBought) continue
    const items = [aPurchaseItem({ productId: id, qty: 100, unitCost: costPrice })]
    await savePurchase(aPurchase({ id: `bill of ${id}`, date: isoDay(), items, goodsTotal: 100 * costPrice }))
  }
  passDays(1)
}

/**
 * Like the helpers below, this gives a function and does nothing yet: the tables are built before
 * any business is open, and the steps run later in their order.
 */
const type = (fields: { readonly costPrice?: number; readonly stock?: number }) => () =>
  saveProduct({ id: 'kept', name: 'kept', ...fields })
const writeOff = (qty: number) => () => writeOffStock({ productId: 'kept', qty, kind: 'damaged' })
/**
 * The cost is read when the step runs, so the sale carries the cost of that moment, such as the
 * merged 3,500.
 */
const sell = (qty: number) => () => {
  const items = [anInvoiceLine({ productId: 'kept', qty, costAtSale: productNow('kept')?.costPrice })]
  return saveInvoice(anInvoiceInput({ date: isoDay(), items }))
}

/**
 * After `open` this is the day of the first goods. After `passDays(0)` it is the day before them.
 */
const buyYesterday = (qty: number, unitCost: number) => () => {
  const items = [aPurchaseItem({ productId: 'kept', qty, unitCost })]
  return savePurchase(aPurchase({ date: addDays(isoDay(), -1), items, goodsTotal: qty * unitCost }))
}
const merge = () => mergeProducts('kept', 'dropped')

/** Stock and cost of each product, while the books have them at what they are worth. */
async function shelves() {
  // A product that has been merged away is left out, so one merge leaves one row fewer. The rows
  // stay in the order kept, dropped, third.
  const products = ['kept', 'dropped', 'third'].flatMap((id) => productNow(id) ?? [])
  const worth = sumOf(products, ({ stock, costPrice }) => stock * costPrice)
  // A function, because the journal has to be made anew after the late costs are written.
  const inBooks = () => balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory) ?? 0
  expect(inBooks()).toBe(worth)
  await putLateSoldCosts()
  // Held against the worth from before: telling sales their late cost must not move the value of
  // what is on the shelf.
  expect(inBooks()).toBe(worth)
  await expectStockToHold()
  return products.map(({ stock, costPrice }) => [stock, costPrice])
}

it('lets a later run tell sales the cost of their own goods, where the app was closed right after', async () => {
  await open({}, { kept: 2_000, dropped: 5_000 })
  await merge()
  await sell(10)()
  // A hundred at 2,000 and a hundred at 5,000 average 3,500, which is what the sale was given as
  // its cost.
  expect(productNow('kept')?.costPrice).toBe(3_500)
  // Drops the follow-ups of the next write, the undo, as if the app had closed before they ran.
  // The sale then still has 3,500 until `putLateSoldCosts` gives it the 2,000 of the product it
  // went back to.
  jest.spyOn(followUps, 'followUpsOf').mockReturnValueOnce([])
  await undoMergeOf('dropped')
  await putLateSoldCosts()
  expect(getData().invoices?.[0]?.items).toMatchObject([{ costAtSale: 2_000 }])
  await shelves()
})

describe.each([
  { goods: 'that came with their product' },
  { goods: 'beside written opening figures', hasOpening: true },
  { goods: 'from bills', isBought: true },
])('parts goods $goods', (goods) => {
  // The dropped product gets its hundred at 5,000 back in each case, and the kept one bears every
  // change since. With 180 counted of 200, twenty are missing and 80 stay. In the last case 200
  // less 20, 10 and 10 leaves 160, so 60 stay.
  it.each([
    { since: 'a cost was typed', steps: [type({ costPrice: 3_000 })], kept: [100, 3_000] },
    { since: 'goods were written off', steps: [writeOff(20)], kept: [80, 2_000] },
    { since: 'fewer were counted', steps: [type({ stock: 180 })], kept: [80, 2_000] },
    { since: 'more were found', steps: [type({ stock: 220 })], kept: [120, 2_000] },
    {
      since: 'some were sold before and after a cost was typed',
      steps: [sell(20), type({ costPrice: 3_000 }), sell(10), writeOff(10)],
      kept: [60, 3_000],
    },
  ])('after $since', async ({ steps, kept }) => {
    await open(goods, { kept: 2_000, dropped: 5_000 })
    await mergeProducts('kept', 'dropped')
    for (const step of steps) await step()
    await undoMergeOf('dropped')
    expect(await shelves()).toEqual([kept, [100, 5_000]])
  })

  // Here the goods, the sale and the merge share one day, so only the time within it tells their
  // order. After 50 were sold, 150 are left: typing 130 takes 20 from the kept 50, and typing 170
  // adds 20. In the last case the late bill joins the kept goods alone: 200 at 2,000 and 100 at
  // 5,000 make 300 at 3,000.
  it.each([
    { what: 'fewer were typed', steps: [sell(50), merge, type({ stock: 130 })], kept: [30, 2_000] },
    { what: 'more were typed', steps: [sell(50), merge, type({ stock: 170 })], kept: [70, 2_000] },
    {
      what: 'a bill is typed late, and more of the kept one had been typed',
      steps: [type({ stock: 200 }), merge, buyYesterday(100, 5_000)],
      kept: [300, 3_000],
    },
  ])('on their first day, where $what', async ({ steps, kept }) => {
    await open(goods, { kept: 2_000, dropped: 5_000 })
    passDays(0)
    for (const step of steps) await step()
    await undoMergeOf('dropped')
    expect(await shelves()).toEqual([kept, [100, 5_000]])
  })

  // One save sets both count and cost. The count differs from 200 by twenty, which falls on the
  // kept product, and so does the typed 3,000: the dropped one returns at its own 5,000.
  it.each([220, 180])('after %i were typed at another cost on their first day', async (stock) => {
    await open(goods, { kept: 2_000, dropped: 5_000 })
    passDays(0)
    await mergeProducts('kept', 'dropped')
    await type({ stock, costPrice: 3_000 })()
    expect(await shelves()).toEqual([[stock, 3_000]])
    await undoMergeOf('dropped')
    expect(await shelves()).toEqual([
      [stock - 100, 3_000],
      [100, 5_000],
    ])
  })

  it('of three products, one after the other', async () => {
    await open(goods, { kept: 2_000, dropped: 5_000, third: 11_000 })
    await mergeProducts('kept', 'dropped')
    await mergeProducts('kept', 'third')
    await undoMergeOf('third')
    // Only the third is out again, so the shelf still holds the first two: 200 at the average of
    // 2,000 and 5,000.
    expect((await shelves())[0]).toEqual([200, 3_500])
    await undoMergeOf('dropped')
    expect(await shelves()).toEqual([
      [100, 2_000],
      [100, 5_000],
      [100, 11_000],
    ])
  })
})

describe("knows an older paper's goods from those for which a cost was typed before the merge", () => {
  const costs = { kept: 2_000, dropped: 5_000 }
  // The fixed id makes a second call replace the first sale. A product with quantity 0 gets no
  // line.
  const saveSale = (kept: number, dropped: number) => {
    const items = Object.entries({ kept, dropped }).flatMap(([productId, qty]) =>
      qty > 0 ? anInvoiceLine({ productId, qty, costAtSale: costs[productId as keyof typeof costs] }) : [],
    )
    return saveInvoice(anInvoiceInput({ id: 'sale', date: isoDay(), items }))
  }
  const deleteSale = () => deleteInvoice('sale')
  const billLate = () => {
    const items = [aPurchaseItem({ productId: 'kept', qty: 100, unitCost: 2_000 })]
    return savePurchase(aPurchase({ date: addDays(isoDay(), -1), items, goodsTotal: 200_000 }))
  }

  // The 3,000 typed before the merge belongs to the kept goods only, so what comes back from a
  // sale returns at 3,000 or 5,000 by its product, and equal parts average 4,000. The late bill is
  // dated before the typing, so its hundred count at 3,000 too: 200 at 3,000 and 50 at 5,000 make
  // 250 at 3,400.
  it.each([
    { what: 'a sale of these is deleted', sold: [50, 0], change: deleteSale, all: [200, 4_000] },
    { what: 'a sale of the others is deleted', sold: [0, 50], change: deleteSale, all: [200, 4_000] },
    { what: 'a sale of both is deleted', sold: [50, 50], change: deleteSale, all: [200, 4_000] },
    { what: 'less was sold of both', sold: [50, 50], change: () => saveSale(20, 20), all: [160, 4_000] },
    { what: 'a bill is typed late', sold: [0, 50], change: billLate, all: [250, 3_400] },
  ] as const)('when $what', async ({ sold: [kept, dropped], change, all }) => {
    await open({}, costs)
    await saveSale(kept, dropped)
    await type({ costPrice: 3_000 })()
    await mergeProducts('kept', 'dropped')
    await change()
    expect(await shelves()).toEqual([all])
  })

  // With an empty shelf there is no average left to start from, only the typed 3,000. The sale
  // then shrinks from 50 and 100 to 0 and 50, which returns 50 of each: at 3,000 and 5,000 that is
  // 100 at 4,000. The sale still names the dropped product after the merge, and its goods count on
  // the shared shelf.
  it('also when all had been sold by then', async () => {
    await open({}, costs)
    await saveSale(50, 100)
    await type({ costPrice: 3_000 })()
    await sell(50)()
    await mergeProducts('kept', 'dropped')
    expect(await shelves()).toEqual([[0, 3_000]])
    await saveSale(0, 50)
    expect(await shelves()).toEqual([[100, 4_000]])
  })
})

// The 50 were sold at cost 0, before 2,000 was typed. The merged shelf has 50 at 2,000 and 100 at
// 5,000, so 4,000 on average, but the sale must get 2,000 although 4,000 is what gets passed in.
it('gives what was sold before its cost was known the cost of its own product, also after the merge', async () => {
  await open({}, { kept: 0, dropped: 5_000 })
  await sell(50)()
  await type({ costPrice: 2_000 })()
  await mergeProducts('kept', 'dropped')
  await applyCostToPastSales('kept', 4_000)
  expect(getData().invoices?.[0]?.items[0]?.costAtSale).toBe(2_000)
  expect(await shelves()).toEqual([[150, 4_000]])
})

// Saving under the id that `open` gave the bill corrects it instead of adding another. Its dearer
// goods would raise the average, but the 4,000 was typed later for the whole shelf and stands.
it('keeps a cost that was typed for the goods of both when an older bill of one is corrected', async () => {
  await open({ isBought: true }, { kept: 2_000, dropped: 2_000 })
  await mergeProducts('kept', 'dropped')
  await type({ costPrice: 4_000 })()
  const items = [aPurchaseItem({ productId: 'dropped', qty: 100, unitCost: 3_000 })]
  const date = addDays(isoDay(), -1)
  await savePurchase(aPurchase({ id: 'bill of dropped', date, items, goodsTotal: 300_000 }))
  expect(await shelves()).toEqual([[200, 4_000]])
})

it('leaves both the cost that was typed since where neither had any', async () => {
  await open({ hasOpening: true }, { kept: 0, dropped: 0 })
  await mergeProducts('kept', 'dropped')
  await type({ costPrice: 2_000 })()
  await undoMergeOf('dropped')
  expect(await shelves()).toEqual([
    [100, 2_000],
    [100, 2_000],
  ])
})

// Cost 0 means not known here, so it must not pull the average down to 1,000. Taken apart, each
// product has its own cost again, 0 included. The dropped one gets its full hundred back, so
// writing off 150 of 200 leaves the kept one at -50.
it.each([
  { costs: { kept: 0, dropped: 2_000 }, since: sell(10), left: 190, apart: 90 },
  { costs: { kept: 2_000, dropped: 0 }, since: sell(10), left: 190, apart: 90 },
  { costs: { kept: 0, dropped: 2_000 }, hasOpening: true, since: writeOff(150), left: 50, apart: -50 },
  { costs: { kept: 0, dropped: 2_000 }, since: type({ stock: 220 }), left: 220, apart: 120 },
])(
  'takes goods without a cost for as dear as the others while they are one: $costs, then $left',
  async ({ costs, hasOpening, since, left, apart }) => {
    await open({ hasOpening }, costs)
    // Still on the day on which they were typed.
    passDays(0)
    expect(mergePreview(getData(), 'kept', 'dropped')).toMatchObject({ costAfter: 2_000 })
    await merge()
    expect(await shelves()).toEqual([[200, 2_000]])
    await since()
    expect(await shelves()).toEqual([[left, 2_000]])
    await undoMergeOf('dropped')
    expect(await shelves()).toEqual([
      [apart, costs.kept],
      [100, costs.dropped],
    ])
  },
)

// A product made to order has no shelf of its own, so the whole merged shelf is the dropped
// product's and returns to it with all changes. The kept one goes back to 0 at 7,000, the cost of
// its one measure of `third`.
describe('parts ready-made goods from what is made to order with all that came to their shelf and left it:', () => {
  const makeToOrder = () =>
    saveProduct({ id: 'kept', name: 'kept', trackStock: false, recipe: aRecipe({ third: 1 }) })
  const make = () => saveProduction({ productId: 'kept', qty: 100 })
  // `oil` is what is left of `third`, and only production uses it up. Making 100 takes all of it:
  // 100 at 14,000 and 100 at 7,000 average 10,500, and 180 are left after the sale. The late bill
  // averages 14,000 and 16,000 to 15,000.
  it.each([
    { what: 'some were sold', steps: [sell(20)], ready: [80, 14_000] },
    { what: 'a bill was typed late', steps: [sell(20), buyYesterday(100, 16_000)], ready: [180, 15_000] },
    {
      what: 'a cost was typed',
      steps: [sell(20), type({ costPrice: 16_000 }), sell(10)],
      ready: [70, 16_000],
    },
    { what: 'fewer were counted', steps: [type({ stock: 90 }), writeOff(10)], ready: [80, 14_000] },
    { what: 'more were made', steps: [make, sell(20)], ready: [180, 10_500], oil: 0 },
  ])('$what', async ({ steps, ready, oil = 100 }) => {
    await open({}, { dropped: 14_000, third: 7_000 })
    await makeToOrder()
    await merge()
    for (const step of steps) await step()
    await undoMergeOf('dropped')
    expect(await shelves()).toEqual([[0, 7_000], ready, [oil, 7_000]])
  })

  it('some were bought, and nothing had asked for their cost before the merge', async () => {
    await open({}, { third: 7_000 })
    // Put straight into the store instead of through `saveProduct`, so the product comes without
    // what a save would have written beside it. Its 100 at 3,000 and the bill's 100 at 5,000 must
    // still average 4,000.
    await seed({ catalog: [aProduct({ id: 'dropped', stock: 100, costPrice: 3_000 })] })
    for (const step of [makeToOrder, merge, buyYesterday(100, 5_000)]) await step()
    await undoMergeOf('dropped')
    expect(await shelves()).toEqual([
      [0, 7_000],
      [200, 4_000],
      [100, 7_000],
    ])
  })

  // The kept one's own hundred at 10,000 is sold out before the merge, so that cost must not mix
  // into the 14,000 of the goods that are left.
  it('the other had been ready-made too, at another cost, until all were sold', async () => {
    await open({}, { kept: 10_000, dropped: 14_000, third: 7_000 })
    for (const step of [sell(100), makeToOrder, merge]) await step()
    const oil = [100, 7_000]
    expect(await shelves()).toEqual([[100, 14_000], oil])
    await sell(20)()
    await undoMergeOf('dropped')
    expect(await shelves()).toEqual([[0, 7_000], [80, 14_000], oil])
  })
})

describe('where nobody had counted one of the two', () => {
  // A walk-in sale under a fixed id, by which the customer return below finds its line.
  const sellOther = (qty: number) => {
    const items = [anInvoiceLine({ productId: 'dropped', qty, costAtSale: productNow('dropped')?.costPrice })]
    const walkIn = { customerId: undefined, customerName: '' }
    return saveInvoice(anInvoiceInput({ ...walkIn, id: 'sale', date: isoDay(), items }))
  }

  it('gives the goods back without what was sold since under a name that had only been typed on sales', async () => {
    await open({}, { dropped: 2_000 })
    await saveProduct({ id: 'kept', name: 'kept' })
    await merge()
    await sell(20)()
    await undoMergeOf('dropped')
    expect(await shelves()).toEqual([
      [0, 0],
      [80, 2_000],
    ])
  })

  // The five sold under the uncounted name come off the shared shelf, and one returns: 100 less 5
  // plus 1 is 96. Apart again, sale and return both belong to the product that nobody counts, so
  // the other has its full hundred whichever of the two stayed.
  it.each([
    ['kept', 'dropped'],
    ['dropped', 'kept'],
  ] as const)('leaves none on the shelf that came back of the other: %s stays', async (keepId, dropId) => {
    await open({}, { kept: 2_000 })
    await saveProduct({ id: 'dropped', name: 'dropped', costPrice: 2_000 })
    await sellOther(5)
    await mergeProducts(keepId, dropId)
    const allocations = [{ invoiceId: 'sale', lineIndex: 0, qty: 1 }]
    await createCustomerReturn({ customerName: '' }, { allocations })
    expect(productNow(keepId)?.stock).toBe(96)
    await undoMergeOf(dropId)
    expect(productNow('kept')?.stock).toBe(100)
    await expectStockToHold()
  })

  it.each([
    ['kept', 'dropped'],
    ['dropped', 'kept'],
  ] as const)(
    'has the goods of its bill that comes back from the trash: %s stays',
    async (keepId, dropId) => {
      await open({}, { kept: 2_000 })
      await saveProduct({ id: 'dropped', name: 'dropped', costPrice: 2_000 })
      const items = [aPurchaseItem({ productId: 'dropped', qty: 20, unitCost: 2_000 })]
      await savePurchase(aPurchase({ id: 'bill', date: isoDay(), items, goodsTotal: 40_000 }))
      await deletePurchase('bill')
      await mergeProducts(keepId, dropId)
      // The bill was in the trash during the merge and still names the dropped product. Restored,
      // its 20 join the shared shelf, and the undo must take them off the kept one again.
      await restoreTrash((await storedTrash()).filter(({ kind }) => kind === 'purchase'))
      expect(await shelves()).toEqual([[120, 2_000]])
      await undoMergeOf(dropId)
      expect(productNow('kept')?.stock).toBe(100)
      expect(productNow('dropped')?.trackStock).toBe(false)
    },
  )

  // The cost rises from 4,000 to 6,000 after the sale. Neither the merge nor its undo may rewrite
  // the sale with the later cost.
  it.each([
    ['kept', 'dropped'],
    ['dropped', 'kept'],
  ] as const)(
    'leaves a sale what its goods had cost that are dearer by now: %s stays',
    async (keepId, dropId) => {
      await open({}, { kept: 2_000 })
      await saveProduct({ id: 'dropped', name: 'dropped', costPrice: 4_000 })
      await sellOther(5)
      await saveProduct({ id: 'dropped', name: 'dropped', costPrice: 6_000 })
      await mergeProducts(keepId, dropId)
      await undoMergeOf(dropId)
      expect(productNow('dropped')).toMatchObject({ trackStock: false, costPrice: 6_000 })
      expect(getData().invoices).toMatchObject([{ items: [{ costAtSale: 4_000 }] }])
    },
  )

  it.each([
    ['kept', 'dropped'],
    ['dropped', 'kept'],
  ] as const)('has in the books what was counted once, and sold: %s stays', async (keepId, dropId) => {
    await open({}, { dropped: 2_000 })
    await sellOther(100)
    await saveProduct({ id: 'dropped', name: 'dropped', trackStock: false })
    await saveProduct({ id: 'kept', name: 'kept', costPrice: 3_000 })
    await mergeProducts(keepId, dropId)
    // The number of rows matters little here: `shelves` itself checks that the inventory account
    // agrees with the goods, both merged and apart.
    expect(await shelves()).toHaveLength(1)
    await undoMergeOf(dropId)
    expect(await shelves()).toHaveLength(2)
  })

  // While they are one, the sale made after counting had stopped counts too: 200 less 20, 5 and 10
  // is 165. Apart, the kept one is uncounted again and stays at 100 less 20 and 5. The second
  // round shows that the undo leaves nothing behind that would change the next merge.
  it.each([
    ['kept', 'dropped'],
    ['dropped', 'kept'],
  ] as const)(
    'has all that moved while somebody did, also once they are merged again: %s stays',
    async (keepId, dropId) => {
      await open({ isBought: true }, { kept: 2_000, dropped: 2_000 })
      await sell(20)()
      await writeOff(5)()
      await saveProduct({ id: 'kept', name: 'kept', trackStock: false })
      await sell(10)()
      for (const _ of ['at first', 'again']) {
        await mergeProducts(keepId, dropId)
        expect(await shelves()).toEqual([[165, 2_000]])
        await undoMergeOf(dropId)
        expect(productNow('kept')).toMatchObject({ trackStock: false, stock: 75 })
      }
    },
  )
})

// The second hundred may be the same goods entered twice, so a count of 100 or 110 out of 200
// books no loss unless he says that goods are missing. That costs 100 times 2,000. Below the first
// hundred all that is missing counts, 110 times 2,000 for a count of 90, and ten above both are a
// gain of 20,000.
it.each([
  { what: 'what had been there before it', stock: 100, loss: 0 },
  { what: 'the same, and says that some are missing', stock: 100, isMistyped: false, loss: 200_000 },
  { what: 'some more, and says that it had been mistyped', stock: 110, isMistyped: true, loss: 0 },
  { what: 'fewer than had been there before it', stock: 90, loss: 220_000 },
  { what: 'more than both', stock: 210, loss: -20_000 },
])(
  'takes the goods of a double for those that were there already, where he types $what',
  async ({ stock, isMistyped, loss }) => {
    await open({ isBought: true }, { kept: 2_000 })
    passDays(20)
    await saveProduct({ id: 'dropped', name: 'dropped', trackStock: true, stock: 100, costPrice: 2_000 })
    await merge()
    await saveProduct({ id: 'kept', name: 'kept', stock }, undefined, { isMistyped })
    expect(await shelves()).toEqual([[stock, 2_000]])
    expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventoryLoss) ?? 0).toBe(loss)
  },
)

it('shows the earliest day of the batches that each product has', async () => {
  await openTestBusiness({
    catalog: [
      aProduct({ id: 'kept', expiresAt: '2026-11-20' }),
      aProduct({ id: 'dropped', expiresAt: '2026-11-05' }),
    ],
    batches: [
      aBatch({ id: 'soon', productId: 'dropped', opening: 4, expiresAt: '2026-11-05' }),
      aBatch({ id: 'later', productId: 'dropped', opening: 6, expiresAt: '2026-11-25' }),
    ],
  })
  const days = () => ['kept', 'dropped'].map((id) => productNow(id)?.expiresAt)
  await mergeProducts('kept', 'dropped')
  expect(days()).toEqual(['2026-11-05', undefined])
  await writeOffStock({ productId: 'kept', qty: 4, kind: 'expired', batchId: 'soon' })
  await undoMergeOf('dropped')
  // The write-off used up all four of the batch `soon`, so the dropped product shows the day of
  // `later`. The kept one has no batches and gets back the day it had before.
  expect(days()).toEqual(['2026-11-20', '2026-11-25'])
})

describe('gives back what names goods of the other product since', () => {
  const sellFrom = (item: Partial<InvoiceLine>) => () => {
    const items = [anInvoiceLine({ productId: 'kept', costAtSale: productNow('kept')?.costPrice, ...item })]
    return saveInvoice(anInvoiceInput({ date: isoDay(), items }))
  }

  // The kept product's batch lasts until 2099, so the batch with the earlier day is the one taken,
  // even where the sale names none. For the sale that day must still lie ahead, while the
  // write-off of expired goods needs one that has passed. The hundred gone are then the dropped
  // product's, not the kept one's.
  it.each([
    {
      how: 'written off',
      take: () => writeOffStock({ productId: 'kept', qty: 100, kind: 'expired', batchId: 'old' }),
    },
    { how: 'written off as expired', take: () => writeOffExpired() },
    { how: 'sold', take: sellFrom({ qty: 100 }), until: '2098-01-01' },
  ])('where its batch was $how', async ({ take, until = '2020-01-01' }) => {
    await open({}, { kept: 2_000, dropped: 5_000 })
    await saveBatch({ id: 'new', productId: 'kept', opening: 100, expiresAt: '2099-01-01' })
    await saveBatch({ id: 'old', productId: 'dropped', opening: 100, expiresAt: until })
    await mergeProducts('kept', 'dropped')
    await take()
    await undoMergeOf('dropped')
    expect(await shelves()).toEqual([
      [100, 2_000],
      [0, 5_000],
    ])
  })

  const device = { id: 'phone', serial: '3567' }
  const sendBack = async () => {
    await seed({ suppliers: [aSupplier()] })
    const items = [{ productId: 'kept', name: 'هاتف', qty: 1, unitCost: 5_000, units: [device] }]
    await savePurchaseReturn({ supplierId: 'supplier-1', date: isoDay(), items })
  }
  const sellByItself = async () => {
    await runDueRecurring(isoDay())
  }

  // The steps name the kept product and a device that came from the other one, and the undo must
  // follow the device: the dropped product is one short and the kept one keeps its hundred. The
  // schedule names no device, only the dropped product on its line from before the merge.
  it.each([
    { how: 'sold', take: sellFrom({ qty: 1, units: [device] }) },
    {
      how: 'written off',
      take: () => writeOffStock({ productId: 'kept', qty: 1, kind: 'damaged', units: [device] }),
    },
    { how: 'sent back', take: sendBack },
    { how: 'sold by its own schedule', take: sellByItself },
  ])('where its device was $how', async ({ take }) => {
    await open({}, { kept: 2_000, dropped: 5_000 })
    const lines = [{ productId: 'dropped', name: 'هاتف', qty: 1, unitPrice: 9_000 }]
    // The schedule is due on the mocked today, so `runDueRecurring` makes its sale at once, after
    // the merge.
    await seed({
      customers: [aCustomer()],
      serialUnits: [aSerialUnit({ ...device, productId: 'dropped' })],
      recurring: [aRecurringInvoice({ nextRunOn: isoDay(), lines })],
    })
    await mergeProducts('kept', 'dropped')
    await take()
    await undoMergeOf('dropped')
    expect(await shelves()).toEqual([
      [100, 2_000],
      [99, 5_000],
    ])
    // Searching the whole text finds the name however deep it sits in the lines of a return.
    expect(JSON.stringify(getData().purchaseReturns)).not.toContain('"productId":"kept"')
    expect(getData().serialUnits).toMatchObject([{ productId: 'dropped' }])
    // The mark of the merge has to go as well, or the device would still count as one that came
    // from another product.
    expect(getData().serialUnits?.[0]).not.toHaveProperty('mergedFrom')
  })
})
