/*
 * Checks which cost goods have when nobody counts their stock, and how a bill that is corrected,
 * deleted, restored or typed anew changes what was already sold or baked from them. Most tests are
 * a list of steps on a small catalogue, where bills and sales are dated in days before today and
 * the order of typing differs from the order of dates. Both orders matter: the date decides which
 * bill is the newest, and the moment of typing which one a sale could have taken its cost from. At
 * the end the costs on products, sales and dishes are compared with what the right bill would have
 * given.
 */
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { saveCount } from '@/books/stock/adjustments'
import { saveProduction } from '@/books/stock/production'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { costBakedLate } from '@/books/stock/uncountedGoods'
import { nextMoment } from '@/books/testing/nextMoment'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import type { InvoiceLine } from '@/core/sales/invoice'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deletePurchase } from './deletePurchase'
import { savePurchase } from './savePurchase'

/**
 * Dates move with today, because the age of a sale or a bill decides whether its cost is still put
 * right.
 */
const daysAgo = (days: number) => addDays(isoDay(), -days)

/**
 * The total fits 100 pieces of one product, so a unit cost of 2,000 makes 200,000. Fields in more
 * replace these, and the total is not worked out again for other items.
 */
const bill = (id: string, date: string, unitCost: number, more = {}) =>
  savePurchase({
    ...aPurchase({ id, date, goodsTotal: 100 * unitCost, items: [aPurchaseItem({ qty: 100, unitCost })] }),
    ...more,
  })

/**
 * Saving under the same id again corrects the bill, so a second call of older or newer is a
 * correction and not another purchase.
 */
const older = (cost: number) => bill('older', daysAgo(9), cost)
const newer = (cost: number, more = {}) => bill('newer', daysAgo(5), cost, more)
/**
 * Types a cost by hand, which counts until a bill tells a cost after it.
 */
const type = (costPrice: number) => saveProduct({ id: 'product', name: 'مياه', costPrice })

/**
 * The tray is a dish of 6 pieces of the product, so its cost starts at 6 x 1,000 = 6,000. Neither
 * is counted.
 */
const open = () =>
  openTestBusiness({
    catalog: [
      aProduct({ trackStock: false, stock: 0, costPrice: 1_000 }),
      aProduct({
        id: 'tray',
        trackStock: false,
        stock: 0,
        costPrice: 6_000,
        recipe: aRecipe({ product: 6 }),
      }),
    ],
  })

beforeEach(open)

// The cost follows the paid bill with the latest date, unless one was typed by hand since. With
// 2,000 nine days ago and 3,000 five days ago it is 3,000, and deleting the newer bill leads back
// to 2,000. Where no bill is left, the 1,000 from before comes back. In the last case 36,000 for a
// unit of 12 bottles gives 3,000 a bottle.
it.each<{ what: string; steps: (() => Promise<unknown>)[]; cost: number }>([
  { what: 'of the newest bill', steps: [() => older(2_000), () => newer(3_000)], cost: 3_000 },
  {
    what: 'of no older one',
    steps: [() => newer(3_000), () => older(2_000), () => older(1_500)],
    cost: 3_000,
  },
  { what: 'of a bill that is put right', steps: [() => newer(40_000), () => newer(4_000)], cost: 4_000 },
  { what: 'that was typed since', steps: [() => newer(3_000), () => type(2_500)], cost: 2_500 },
  {
    what: 'that was typed since, also once a note is written on the bill',
    steps: [() => newer(3_000), () => type(2_500), () => newer(3_000, { note: 'باب خلفي' })],
    cost: 2_500,
  },
  {
    what: 'of the next bill after that, though its price is the old one',
    steps: [() => older(3_000), () => type(30_000), () => newer(3_000)],
    cost: 3_000,
  },
  {
    what: 'of the one before, where the newest is deleted',
    steps: [() => older(2_000), () => newer(3_000), () => deletePurchase('newer')],
    cost: 2_000,
  },
  {
    what: 'of the newest that is put back',
    steps: [
      () => older(2_000),
      () => newer(3_000),
      () => deletePurchase('newer'),
      async () => restoreTrash(await storedTrash()),
    ],
    cost: 3_000,
  },
  {
    what: 'that was typed before their only bill, once that is deleted',
    steps: [() => newer(3_000), () => newer(40_000), () => deletePurchase('newer')],
    cost: 1_000,
  },
  {
    what: 'that was typed since the newest bill, also once that is deleted',
    steps: [() => older(2_000), () => newer(3_000), () => type(2_500), () => deletePurchase('newer')],
    cost: 2_500,
  },
  {
    what: 'of a line that their bill lacked at first',
    steps: [
      () => newer(3_000, { items: [aPurchaseItem({ productId: 'others', unitCost: 500 })] }),
      () => newer(3_000),
    ],
    cost: 3_000,
  },
  { what: 'of the last that was paid for', steps: [() => older(2_000), () => newer(0)], cost: 2_000 },
  {
    what: 'of one, where that is told for another unit',
    steps: [
      () => older(24_000),
      () => saveProduct({ id: 'product', name: 'مياه', unit: 'قنينة' }, undefined, { unitsInOne: 12 }),
      () => type(1),
      () => older(36_000),
    ],
    cost: 3_000,
  },
])('goods that nobody counts have the cost $what, and so do dishes', async ({ steps, cost }) => {
  // One after the other, since each step relies on what the one before it stored.
  for (const step of steps) await step()
  expect(productNow()).toMatchObject({ trackStock: false, stock: 0, costPrice: cost })
  // The quantity is read from the recipe and not written as 6, so the check also holds where
  // another unit was chosen for the product.
  const { qty = 0 } = productNow('tray')?.recipe?.lines[0] ?? {}
  expect(productNow('tray')?.costPrice).toBe(qty * cost)
})

it('puts right what was sold since at the mistyped cost, but no older sale', async () => {
  const sell = (date: string) =>
    saveInvoice(
      anInvoiceInput({ date, items: [anInvoiceLine({ productId: 'product', costAtSale: 40_000 })] }),
    )
  await newer(40_000)
  // The bill is five days old, so the sale of six days ago comes before it and keeps its 40,000,
  // while the two later ones follow the correction.
  const sales = [await sell(daysAgo(6)), await sell(daysAgo(4)), await sell(isoDay())]
  await newer(4_000)
  expect(sales.map((id) => storedRow('invoices', id)?.items[0]?.costAtSale)).toEqual([40_000, 4_000, 4_000])
})

it('puts right what was sold since a mistyped bill, though another of an earlier day is typed since', async () => {
  await older(40_000)
  const items = [anInvoiceLine({ productId: 'product', costAtSale: 40_000 })]
  // At this moment the bill of nine days ago is the only one, so the sale has its cost from there.
  const sale = await saveInvoice(anInvoiceInput({ date: daysAgo(4), items }))
  // Lets the clock move on, so that the next bills are clearly typed after the sale.
  await nextMoment()
  await bill('newest', daysAgo(1), 3_000)
  // By its date this bill lies between the older one and the sale, but it was typed after the sale
  // and did not give it its cost.
  await newer(3_000)
  await older(4_000)
  // The sale follows the bill it was costed by, and so becomes 4,000 and not 3,000.
  expect(storedRow('invoices', sale)?.items[0]?.costAtSale).toBe(4_000)
})

it('puts right what was sold on the day of a mistyped bill that is typed anew, and deleted then', async () => {
  await older(2_000)
  await newer(40_000)
  const items = [anInvoiceLine({ productId: 'product', costAtSale: 40_000 })]
  const sale = await saveInvoice(anInvoiceInput({ date: daysAgo(5), items }))
  await nextMoment()
  // The replacement is there before the mistyped bill goes, and has the same date. The sale passes
  // to it at 4,000 and does not fall back to the 2,000 of the older bill.
  await bill('again', daysAgo(5), 4_000)
  await deletePurchase('newer')
  expect(storedRow('invoices', sale)?.items[0]?.costAtSale).toBe(4_000)
})

/**
 * From here on the stock of the product is counted; without a stock in more, no quantity is given.
 */
const follow = (more = {}) => saveProduct({ id: 'product', name: 'مياه', trackStock: true, ...more })
const count = (counted: number) => saveCount([{ productId: 'product', counted }])
const sellTray = (date: string) => {
  // Sells at the cost the tray has at that moment, as a till would, so a wrong bill carries over
  // into the sale.
  const items = [anInvoiceLine({ productId: 'tray', qty: 1, costAtSale: productNow('tray')?.costPrice })]
  return saveInvoice(anInvoiceInput({ date, items }))
}

it('costs what the bill of goods that are counted since says, however often that is put right', async () => {
  await newer(4_000)
  await follow({ stock: 100 })
  // The second round goes back to the first cost, so a correction that works just once, or that
  // compares with the first price alone, would fail.
  for (const cost of [5_000, 4_000]) {
    await nextMoment()
    await newer(cost)
    expect(productNow('product')?.costPrice).toBe(cost)
    // A changed cost must leave quantity and value of the stock in agreement.
    await expectStockToHold()
  }
})

it.each<{ since: string; steps: (() => Promise<unknown>)[] }>([
  { since: 'with a quantity', steps: [() => follow({ stock: 90 })] },
  { since: 'without one, and sold', steps: [follow] },
  { since: 'without one, and counted', steps: [follow, () => count(90)] },
  { since: 'and bought again', steps: [() => follow({ stock: 90 }), () => bill('next', isoDay(), 5_000)] },
  { since: 'with a cost of their own', steps: [() => follow({ stock: 90, costPrice: 3_500 })] },
  { since: 'and have another cost by now', steps: [() => follow({ stock: 90 }), () => type(3_500)] },
])(
  'a slip on the bill of goods that are counted since, $since, is as if it had never been',
  async ({ steps }) => {
    // Each reading of the clock gives a later millisecond, so no two steps share a moment and
    // their order is never in doubt.
    let now = Date.now()
    jest.spyOn(Date, 'now').mockImplementation(() => ++now)
    // Plays the same story from a fresh business, once with the slip of 40,000 and once with 4,000
    // from the start. Both end by saving the bill at 4,000.
    const endOf = async (typed: number) => {
      await open()
      await newer(typed)
      // One tray is sold before the product is counted and one after it, as the two take their
      // cost in different ways.
      const sales = [await sellTray(daysAgo(4))]
      for (const step of steps) await step()
      sales.push(await sellTray(isoDay()))
      await newer(4_000)
      await expectStockToHold()
      const costs = sales.map((id) => storedRow('invoices', id)?.items[0]?.costAtSale)
      const products = ['product', 'tray'].map((id) => productNow(id)?.costPrice)
      // The balances of the journal are compared as well, since a slip could vanish from the
      // products and sales and still remain in the accounts.
      return { costs, products, balances: balancesOf(journalOfLedger(getData())) }
    }
    // No figures are written down for the cases; the run without a slip is the measure for the one
    // with it.
    expect(await endOf(40_000)).toEqual(await endOf(4_000))
  },
)

/**
 * Baking uses the product three days after the bill of newer and turns the tray into goods with a
 * stock of 2.
 */
const bake = () => saveProduction({ productId: 'tray', qty: 2, date: daysAgo(2) })

// The bill of five days ago is what the baking of two days ago drew on, even if a dearer one has
// come today, or if it was typed only after the baking. Once it says 4,000, a tray costs 6 x 4,000
// = 24,000. Choosing bottles as the unit must not change that, since the recipe still takes the
// same goods.
it.each<{ bill: string; steps: (() => Promise<unknown>)[] }>([
  { bill: 'put right', steps: [() => newer(40_000), bake, () => newer(4_000)] },
  {
    bill: 'put right after a dearer one',
    steps: [() => newer(40_000), bake, () => bill('next', isoDay(), 60_000), () => newer(4_000)],
  },
  {
    bill: 'put right, where it was the first to tell a cost, and the next came on that day',
    steps: [
      () => type(0),
      bake,
      () => newer(40_000),
      () => bill('next', isoDay(), 3_000),
      () => newer(4_000),
    ],
  },
  {
    bill: 'deleted and typed anew',
    steps: [() => newer(40_000), bake, () => deletePurchase('newer'), () => bill('again', daysAgo(5), 4_000)],
  },
  {
    bill: 'put right, and another unit was chosen since',
    steps: [
      () => newer(40_000),
      bake,
      () => saveProduct({ id: 'product', name: 'مياه', unit: 'قنينة' }, undefined, { unitsInOne: 12 }),
      () => newer(4_000),
    ],
  },
])('what was baked on an earlier day has the cost of its bill once that is $bill', async ({ steps }) => {
  for (const step of steps) await step()
  expect(productNow('tray')).toMatchObject({ stock: 2, costPrice: 6 * 4_000 })
})

// The opposite of the cases above: neither a bill dated after the baking nor a merge says anything
// new about the goods that were used.
it.each<{ event: string; steps: (() => Promise<unknown>)[] }>([
  {
    event: 'the next bill comes, and is put right',
    steps: [() => bill('next', isoDay(), 40_000), () => bill('next', isoDay(), 5_000)],
  },
  {
    event: 'another product of its bill is merged into it',
    steps: [() => mergeProducts('product', 'other')],
  },
])('leaves what was baked at its cost when $event', async ({ steps }) => {
  await saveProduct({ id: 'other', name: 'مياه فوارة' })
  // Both products are on one bill at different costs, so the merge could wrongly draw the 9,000
  // into the trays.
  const items = [aPurchaseItem({ unitCost: 4_000 }), aPurchaseItem({ productId: 'other', unitCost: 9_000 })]
  await newer(4_000, { items })
  await bake()
  for (const step of steps) await step()
  // The late costing is run by hand before the check, and it too must leave the 24,000 alone.
  await costBakedLate()
  expect(productNow('tray')).toMatchObject({ stock: 2, costPrice: 6 * 4_000 })
})

// Both bills carry the same wrong 40,000, so the cost on a sale does not reveal which bill it came
// from; the dates have to.
it('puts right what was sold after each of several bills with one slip, whichever is put right first', async () => {
  const told = [older, newer]
  const sales: string[] = []
  for (const [at, tell] of told.entries()) {
    await tell(40_000)
    const items = [anInvoiceLine({ productId: 'product', costAtSale: 40_000 })]
    // The sales lie seven and two days back, so the first follows the bill of nine days ago and
    // the second that of five days ago.
    sales.push(await saveInvoice(anInvoiceInput({ date: daysAgo([7, 2][at] ?? 0), items })))
  }
  const [sourceId] = sales
  // The return names the first line of the first sale as its source, and therefore has to keep the
  // cost of that sale and not of the newest bill.
  const back = [anInvoiceLine({ productId: 'product', costAtSale: 40_000, sourceId, sourceLine: 0 })]
  sales.push(await saveInvoice(anInvoiceInput({ type: 'return', items: back })))
  const costs = () => sales.map((id) => storedRow('invoices', id)?.items[0]?.costAtSale)
  await older(4_000)
  // The second sale stays at 40,000 until its own bill is put right.
  expect(costs()).toEqual([4_000, 40_000, 4_000])
  await newer(4_000)
  expect(costs()).toEqual([4_000, 4_000, 4_000])
})

it('puts right what was sold before a merge, though the other product had a later bill', async () => {
  await saveProduct({ id: 'other', name: 'مياه فوارة' })
  await older(40_000)
  await newer(9_000, { items: [aPurchaseItem({ productId: 'other', unitCost: 9_000 })] })
  const items = [anInvoiceLine({ productId: 'product', costAtSale: 40_000 })]
  const sale = await saveInvoice(anInvoiceInput({ date: daysAgo(2), items }))
  // After the merge the product also has the bill of 9,000, whose date is nearer to the sale. The
  // goods sold were still those of the older bill, so its correction has to reach them.
  await mergeProducts('product', 'other')
  await older(4_000)
  expect(storedRow('invoices', sale)?.items[0]?.costAtSale).toBe(4_000)
})

it('leaves what was sold until then at its cost where a bill turns out to be of a later day', async () => {
  await older(2_000)
  await newer(3_000)
  const items = [anInvoiceLine({ productId: 'product', costAtSale: 3_000 })]
  const sales: string[] = []
  for (const days of [4, 0]) sales.push(await saveInvoice(anInvoiceInput({ date: daysAgo(days), items })))
  // The older bill moves from nine days ago to yesterday and becomes the newest. Today's sale now
  // comes after it and takes 2,000; the one of four days ago still follows the bill of 3,000.
  await bill('older', daysAgo(1), 2_000)
  expect(sales.map((id) => storedRow('invoices', id)?.items[0]?.costAtSale)).toEqual([3_000, 2_000])
})

/**
 * Rewrites the stored sales so that their recipes name the cups alone, as in sales that recorded
 * just the counted ingredients. A correction then has to find the uncounted product in some other
 * way than from these uses.
 */
function nameOnlyCups() {
  const named = (line: InvoiceLine) => {
    const uses = line.recipe?.uses.filter(({ productId }) => productId === 'cup') ?? []
    // A line without a recipe passes through unchanged.
    return line.recipe ? { ...line, recipe: { ...line.recipe, uses } } : line
  }
  const sales = getData().invoices ?? []
  return seed({ invoices: sales.map((sale) => ({ ...sale, items: sale.items.map(named) })) })
}

it('leaves an older sale at its cost where its bill is deleted and put back after the next one', async () => {
  await older(2_000)
  const items = [anInvoiceLine({ productId: 'product', costAtSale: 2_000 })]
  const sale = await saveInvoice(anInvoiceInput({ date: daysAgo(7), items }))
  // The next bill is there when the older one goes, so the sale could be drawn to its 3,000. The
  // restore must leave it with 2,000.
  await newer(3_000)
  await deletePurchase('older')
  await restoreTrash(await storedTrash())
  expect(storedRow('invoices', sale)?.items[0]?.costAtSale).toBe(2_000)
})

// The slip is 45,000 in place of 4,500. Where the bill is put back as it was, the 45,000 is right
// again.
it.each<{ bill: string; steps: (() => Promise<unknown>)[]; cost: number }>([
  { bill: 'corrected', steps: [() => newer(4_500)], cost: 4_500 },
  {
    bill: 'deleted and typed anew',
    steps: [() => deletePurchase('newer'), () => bill('again', daysAgo(5), 4_500)],
    cost: 4_500,
  },
  {
    bill: 'deleted and put back',
    steps: [() => deletePurchase('newer'), async () => restoreTrash(await storedTrash())],
    cost: 45_000,
  },
  {
    bill: 'corrected, and the sale still named only ingredients that are counted',
    steps: [nameOnlyCups, () => newer(4_500)],
    cost: 4_500,
  },
  {
    bill: 'corrected, and another unit was chosen since',
    steps: [
      () => saveProduct({ id: 'product', name: 'مياه', unit: 'قنينة' }, undefined, { unitsInOne: 12 }),
      () => newer(4_500),
    ],
    cost: 4_500,
  },
])('goods, and dishes of them, were sold at the cost of their bill once that is $bill', async (row) => {
  await saveProduct({ id: 'cup', name: 'كأس', costPrice: 250, trackStock: true, stock: 100 })
  // A juice takes half a unit of the product, one cup and 100 of other costs.
  await saveProduct({ id: 'juice', name: 'عصير', recipe: aRecipe({ product: 0.5, cup: 1 }, { extra: 100 }) })
  await newer(45_000)
  const items = ['product', 'juice'].map((productId) => anInvoiceLine({ productId, costAtSale: 45_000 }))
  const sale = await saveInvoice(anInvoiceInput({ date: isoDay(), items }))
  // The next cups cost more.
  const cups = [aPurchaseItem({ productId: 'cup', qty: 100, unitCost: 450 })]
  await savePurchase(aPurchase({ id: 'cups', date: isoDay(), items: cups }))
  for (const step of row.steps) await step()
  const costs = storedRow('invoices', sale)?.items.map(({ costAtSale }) => costAtSale)
  // At 4,500 the juice costs 2,250 + 250 + 100 = 2,600. The cup counts at the 250 it cost when
  // sold, not at the 450 of the later purchase, so a correction of one ingredient may not renew
  // the others.
  expect(costs).toEqual([row.cost, row.cost / 2 + 250 + 100])
})

// A next of 0 means that there is no second bill.
it.each([{ next: 0 }, { next: 500 }])(
  'gives old sales their cost again where the first bill to tell it is deleted and put back, and the next says $next',
  async ({ next }) => {
    await saveProduct({ id: 'vanilla', name: 'فانيليا' })
    const told = (unitCost: number) => ({ items: [aPurchaseItem({ productId: 'vanilla', unitCost })] })
    // The 0 is merely the cost for the default item, which told replaces with vanilla at 300.
    await bill('first', daysAgo(50), 0, told(300))
    const items = [anInvoiceLine({ productId: 'vanilla', costAtSale: 300 })]
    const sale = await saveInvoice(anInvoiceInput({ date: daysAgo(40), items }))
    if (next) await bill('next', daysAgo(20), 0, told(next))
    const costNow = () => storedRow('invoices', sale)?.items[0]?.costAtSale
    await deletePurchase('first')
    // With its bill gone the sale takes the cost of the next one, though that came 20 days later,
    // or 0 where nobody knows a cost.
    expect(costNow()).toBe(next)
    await restoreTrash(await storedTrash())
    // The restored bill is the first again and wins over the 500.
    expect(costNow()).toBe(300)
  },
)

describe('what was sold before anybody knew its cost', () => {
  // One bill of today brings milk at its usual cost and vanilla at the given one. The same id
  // corrects it, another id adds a bill.
  const told = (unitCost: number, id = 'first') => {
    const items = [aPurchaseItem({ productId: 'milk' }), aPurchaseItem({ productId: 'vanilla', unitCost })]
    return savePurchase(aPurchase({ id, date: isoDay(), items }))
  }
  // A function, so that the trash is read when the step runs and not while the table is built.
  const putBack = async () => restoreTrash(await storedTrash())

  // The sales come before any cost is known, and the first bill that tells one fills it in. A gift
  // at 0 tells none, and a dearer bill after the first changes nothing. Cases without a cost
  // expect 300.
  it.each<{ bill: string; steps: (() => Promise<unknown>)[]; cost?: number }>([
    { bill: 'is typed', steps: [() => told(300)] },
    {
      bill: 'is typed, though some had come for free long before',
      steps: [
        () => bill('gift', daysAgo(60), 0, { items: [aPurchaseItem({ productId: 'vanilla', unitCost: 0 })] }),
        () => told(300),
      ],
    },
    { bill: 'brought only others at first', steps: [() => bill('first', isoDay(), 2_000), () => told(300)] },
    { bill: 'is corrected', steps: [() => told(3_000), () => told(300)] },
    {
      bill: 'is corrected after the product itself',
      steps: [
        () => told(3_000),
        () => saveProduct({ id: 'vanilla', name: 'فانيليا', costPrice: 300 }),
        () => told(300),
      ],
    },
    {
      bill: 'is deleted, and nobody knows it again',
      steps: [() => told(300), () => deletePurchase('first')],
      cost: 0,
    },
    {
      bill: 'is deleted, put back and corrected',
      steps: [() => told(3_000), () => deletePurchase('first'), putBack, () => told(300)],
    },
    {
      bill: 'is deleted and typed anew',
      steps: [() => told(3_000), () => deletePurchase('first'), () => told(300, 'anew')],
    },
    { bill: 'is followed by a dearer one', steps: [() => told(300), () => told(500, 'next')] },
    {
      bill: 'is corrected after the next one',
      steps: [() => told(3_000), () => told(500, 'next'), () => told(300)],
    },
    {
      bill: 'is deleted after the next one',
      steps: [() => told(3_000), () => told(300, 'next'), () => deletePurchase('first')],
    },
  ])(
    'has that of its first bill, if that is not too long ago, once the bill $bill',
    async ({ steps, cost = 300 }) => {
      // Milk is counted and vanilla is not, so the shake mixes both ways of costing in one line.
      await saveProduct({ id: 'milk', name: 'حليب', trackStock: true, stock: 0 })
      await saveProduct({ id: 'vanilla', name: 'فانيليا' })
      await saveProduct({ id: 'shake', name: 'ميلك شيك', recipe: aRecipe({ milk: 1, vanilla: 2 }) })
      // The cost is left undefined, which differs from a known cost of 0.
      const items = ['vanilla', 'shake'].map((productId) =>
        anInvoiceLine({ productId, costAtSale: undefined }),
      )
      const sell = (date: string) => saveInvoice(anInvoiceInput({ date, items }))
      // One sale lies 40 days back, beyond the reach of the bill for uncounted goods; the other is
      // of the same day as the bill.
      const sales = [await sell(daysAgo(40)), await sell(isoDay())]
      for (const step of steps) await step()
      const costs = sales.map((id) => storedRow('invoices', id)?.items.map(({ costAtSale }) => costAtSale))
      // The old vanilla stays without a cost, and the old shake has the 2,000 for its milk alone.
      // Today's shake adds two vanillas: 2,000 + 2 x 300 = 2,600.
      expect(costs).toEqual([
        [undefined, 2_000],
        [cost, 2_000 + 2 * cost],
      ])
      // Checks only whether a cost is known at all, because after a second bill the product may
      // stand at 500 while the sale keeps 300.
      expect(productNow('vanilla')?.costPrice === 0).toBe(cost === 0)
    },
  )
})
