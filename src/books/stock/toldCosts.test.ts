/*
 * Plays out short histories of bills, sales, returns, counts, merges and closings against a test
 * business, and checks what goods without a cost learn from the first bill that names one. A
 * history is a list of functions that run one after another, with a pause in between where the
 * order of saves matters. After them, and often after each single step, the worth of the shelf is
 * compared with the balance of the inventory account, two figures that are reached by different
 * ways. Helpers that save under a fixed id correct the earlier record when they are called again.
 * Tables of cases cover the known histories, and a property test at the end makes up random ones.
 */
import fc from 'fast-check'

import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { undoMergeOf } from '@/books/catalogue/merge/unmergeProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { closeBooks, reopenBooks } from '@/books/frame/periodLock'
import { saveSettings } from '@/books/frame/settings'
import { saveSiteIssue } from '@/books/projects/siteIssues'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { applyCostToPastSales } from '@/books/sales/pastCosts'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { nextMoment } from '@/books/testing/nextMoment'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { aProject } from '@/core/projects/testing/fixtures'
import { newId } from '@/core/records/record'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { addDays, DAY_MS, isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { adjustStock, saveCount } from './adjustments'
import { saveProduction } from './production'
import { putLateSoldCosts } from './soldCosts'
import { expectStockToHold, productNow } from './testing/laws'
import { writeOffStock } from './writeOffs'

/**
 * This is also the default id of productNow, so calls to that without an argument read this
 * product.
 */
const productId = 'product'
const tea = { id: productId, name: 'شاي' }

/** Nobody types two saves in one millisecond. */

function sell(id: string, qty = 10, cost = productNow()?.costPrice) {
  // A cost of 0 becomes undefined, so the line is sold as one whose cost nobody knows. Callers
  // pass 0 to force this once the product has a cost: leaving the argument out, or passing
  // undefined, would take the product's present cost instead.
  const items = [anInvoiceLine({ productId, qty, costAtSale: cost || undefined })]
  const walkIn = { customerId: undefined, customerName: '' }
  return saveInvoice(anInvoiceInput({ ...walkIn, id, date: isoDay(), items }))
}

/**
 * Ten pieces come with any such bill. Saving again under the same id corrects the stored bill, its
 * price and its day included, so a history that needs two bills must name the second one.
 */
function buy(unitCost: number, id = 'bill', date = isoDay()) {
  const items = [aPurchaseItem({ qty: 10, unitCost })]
  return savePurchase(aPurchase({ id, date, items, goodsTotal: 10 * unitCost }))
}

async function takeBack(saleId = '', qty = 1) {
  const sale = storedRow('invoices', saleId)
  if (sale) await createCustomerReturn(sale, { allocations: [{ invoiceId: saleId, lineIndex: 0, qty }] })
}

/**
 * Reads 0 both for a sale without a cost and for a sale that does not exist, so a table can expect
 * 0 for a sale that its history never makes.
 */
const costOn = (saleId: string) => storedRow('invoices', saleId)?.items[0]?.costAtSale ?? 0

/**
 * First what the catalogue says that the goods are worth, then what the journal has booked for
 * them. The journal is made anew from the ledger at each call, so neither figure is taken from the
 * other.
 */
function shelfAndBooks() {
  const balances = balancesOf(journalOfLedger(getData()))
  return [stockValue(getData().catalog), balances.get(ACCOUNT.inventory) ?? 0] as const
}

// Some tests move the clock by mocking Date.now. Without this the next test would begin on their
// later day.
afterEach(() => jest.restoreAllMocks())

/**
 * Left out, costPrice stays undefined: the goods are there, but what they cost is unknown. The
 * project is there for the steps that send goods to a site.
 */
const begin = async (costPrice?: number, stock = 50) => {
  await openTestBusiness({ projects: [aProject({ id: 'villa' })] })
  await saveProduct({ ...tea, salePrice: 8_000, trackStock: true, stock, costPrice })
}

const sendToSite = (qty: number, date = isoDay()) =>
  saveSiteIssue({ projectId: 'villa', direction: 'out', date, lines: [{ productId, qty }] })

/**
 * Needs beginCake first, as the recipe is stored with the cake. One piece of the product goes into
 * one cake, so qty is also the number of pieces taken.
 */
const bake = (qty: number, date?: string) => saveProduction({ productId: 'cake', qty, date })

/**
 * The keys serve as the titles of the cases. The bill with a wrong day and the corrected one share
 * the id of the plain bill and replace it, while those of yesterday and of another price stand
 * beside it.
 */
const steps = {
  'sell before': () => sell('before'),
  // The cost is read when the step runs, not when this table is built, so the same step sells at
  // whatever the steps before it have taught the product.
  sell: () => sell('sale'),
  'take some back': () => takeBack('before', 4),
  bill: () => buy(6_000),
  'bill with a wrong day': () => buy(5_000, 'bill', addDays(isoDay(), -1)),
  'bill of yesterday': () => buy(5_000, 'late', addDays(isoDay(), -1)),
  'bill of another price': () => buy(12_000, 'another'),
  'correct the bill': () => buy(7_000),
  'delete the bill': () => deletePurchase('bill'),
  'put it back': async () => restoreTrash(await storedTrash()),
  'send some': () => sendToSite(2),
  'send some before the bill': () => sendToSite(2, addDays(isoDay(), -2)),
  'tell past sales': () => applyCostToPastSales(productId, productNow()?.costPrice ?? 0),
  'type 4': () => saveProduct({ ...tea, costPrice: 4_000 }),
  'say that it was 4': () => saveProduct({ ...tea, costPrice: 4_000 }, undefined, { isCostMistyped: true }),
}

describe('a shelf that was entered without a cost', () => {
  // Here cost is what the product ends with, sold what the later sale carries and before what the
  // earlier one does. A bill of an earlier day counts as the first even if it is typed last: with
  // 6,000 today and 5,000 yesterday, the 50 learn 5,000, and (60 × 5,000 + 10 × 6,000) / 70 gives
  // 5,143.
  it.each<{ does: (keyof typeof steps)[]; cost: number; sold: number; before?: number }>([
    { does: ['bill', 'sell'], cost: 6_000, sold: 6_000 },
    { does: ['sell before', 'bill', 'sell'], cost: 6_000, sold: 6_000 },
    { does: ['sell before', 'bill', 'sell', 'tell past sales'], cost: 6_000, sold: 6_000, before: 6_000 },
    { does: ['sell before', 'bill', 'take some back', 'sell'], cost: 6_000, sold: 6_000 },
    { does: ['sell before', 'take some back', 'bill', 'sell'], cost: 6_000, sold: 6_000 },
    { does: ['sell before', 'take some back', 'bill with a wrong day', 'bill'], cost: 6_000, sold: 0 },
    { does: ['sell before', 'bill', 'take some back', 'correct the bill', 'sell'], cost: 7_000, sold: 7_000 },
    { does: ['bill', 'sell', 'correct the bill'], cost: 7_000, sold: 7_000 },
    { does: ['bill', 'sell', 'delete the bill'], cost: 0, sold: 0 },
    { does: ['bill', 'sell', 'delete the bill', 'put it back'], cost: 6_000, sold: 6_000 },
    { does: ['bill', 'bill of another price', 'delete the bill'], cost: 12_000, sold: 0 },
    { does: ['bill', 'bill of yesterday', 'sell'], cost: 5_143, sold: 5_143 },
    { does: ['bill', 'send some before the bill', 'sell'], cost: 6_000, sold: 6_000 },
    { does: ['send some', 'bill with a wrong day', 'delete the bill'], cost: 0, sold: 0 },
    { does: ['bill', 'sell', 'type 4', 'delete the bill'], cost: 4_000, sold: 0 },
    // 50 at 4 and 10 at 6.
    { does: ['bill', 'sell', 'say that it was 4'], cost: 4_333, sold: 4_333 },
    { does: ['bill', 'sell', 'say that it was 4', 'delete the bill'], cost: 4_000, sold: 4_000 },
    {
      does: [
        'sell before',
        'bill',
        'bill of another price',
        'take some back',
        'say that it was 4',
        'correct the bill',
      ],
      cost: 4_000,
      sold: 0,
    },
  ])('learns it from its first bill: $does', async ({ does, cost, sold, before = 0 }) => {
    await begin()
    for (const step of does) {
      await nextMoment()
      await steps[step]()
      const [shelf, books] = shelfAndBooks()
      // Checked after each step, so that a gap which a later step closes again is still found.
      // Some room is left because an average such as 360,000 / 70 does not come out even.
      expect(Math.abs(shelf - books)).toBeLessThan(100)
    }
    expect(
      [productNow()?.costPrice, costOn('sale'), costOn('before')].map((each) => Math.round(each ?? 0)),
    ).toEqual([cost, sold, before])
    await expectStockToHold()
  })

  // The number in had says how many of the first goods the books must count as owned at the
  // beginning. With 48 and then 3 sold of 50, the second sale takes the last 2 and 1 that is
  // missing. It learns 6,000 for its 3, so 2 × 6,000 are opening goods, while the 48 stay without
  // a cost.
  it.each<{ what: string; live: (() => unknown)[]; sold: number[]; had: number }>([
    { what: 'at once', live: [() => sell('one', 51), () => buy(6_000)], sold: [6_000, 0], had: 50 },
    {
      what: 'by the second of two sales',
      live: [() => sell('one', 48), () => sell('two', 3), () => buy(6_000)],
      sold: [0, 6_000],
      had: 2,
    },
    {
      what: 'and some come back',
      live: [() => sell('one', 55), () => takeBack('one', 4), () => buy(6_000)],
      sold: [6_000, 0],
      had: 50,
    },
    {
      what: 'as it turns out after the bill',
      live: [() => sell('one', 45), () => sell('two', 5), () => buy(6_000), () => sell('one', 46, 0)],
      sold: [0, 6_000],
      had: 4,
    },
    {
      what: 'and the bill is typed anew at another price',
      live: [
        () => sell('one', 51),
        () => buy(60_000),
        () => deletePurchase('bill'),
        () => buy(6_000, 'next'),
      ],
      sold: [6_000, 0],
      had: 50,
    },
  ])('gives one cost to all that a sale took beyond it: $what', async ({ live, sold, had }) => {
    await begin()
    for (const step of live) {
      await nextMoment()
      await step()
    }
    expect([costOn('one'), costOn('two')]).toEqual(sold)
    const [shelf, books] = shelfAndBooks()
    expect(books).toBe(shelf)
    const balances = balancesOf(journalOfLedger(getData()))
    // Equity stands on the credit side, hence the minus, while inventory is positive.
    expect(balances.get(ACCOUNT.openingEquity)).toBe(-had * 6_000)
    // What the missing pieces cost belongs to the sale that took them. It must not turn up as a
    // loss of stock.
    expect(balances.get(ACCOUNT.inventoryLoss) ?? 0).toBe(0)
    await expectStockToHold()
  })

  it('is worth as much as if its cost had been typed before the bill', async () => {
    const figures = []
    // The first turn leaves the cost unknown, the second types what the bill will say. Both must
    // end with 50 pieces at 6,000 and a sale at the same cost.
    for (const costPrice of [undefined, 6_000]) {
      await begin(costPrice)
      await buy(6_000)
      await nextMoment()
      await sell('sale')
      figures.push([productNow()?.costPrice, costOn('sale'), ...shelfAndBooks()])
    }
    expect(figures[0]).toEqual(figures[1])
  })
})

// A shelf of 20 unless stock says otherwise, and left is what remains of it with the bills. A sale
// of 20 that is saved again as 13 leaves 20 - 13 + 10 = 17. It passes a cost of 0, since the
// default would by then hand it the 4,000 that the bill has told.
it.each([
  {
    what: 'come back once their month is closed',
    live: [
      () => sell('sale', 12),
      () => buy(4_000),
      async () => jest.spyOn(Date, 'now').mockReturnValue(Date.now() + DAY_MS),
      () => closeBooks(addDays(isoDay(), -1), []),
      () => takeBack('sale', 12),
    ],
    left: 30,
  },
  {
    what: 'come back before the first of two bills is deleted',
    live: [
      () => buy(4_000),
      () => sell('sale', 12),
      () => buy(4_000, 'next'),
      () => takeBack('sale', 12),
      () => deletePurchase('bill'),
    ],
    left: 30,
  },
  {
    what: 'had been sold out by a sale that is deleted',
    live: [() => sell('sale', 12), () => sell('other', 8), () => buy(4_000), () => deleteInvoice('sale')],
    left: 22,
  },
  {
    what: 'had been sold out by a sale of fewer',
    live: [() => sell('sale', 20), () => buy(4_000), () => sell('sale', 13, 0)],
    left: 17,
  },
  {
    what: 'were found beside those of a bill that is deleted',
    stock: 0,
    live: [
      () => buy(4_000),
      () => saveCount([{ productId, counted: 11 }]),
      () => buy(4_000, 'next'),
      () => deletePurchase('bill'),
    ],
    left: 11,
  },
  {
    what: 'had been sold before they came, and come back from the trash',
    stock: 0,
    live: [
      () => sell('sale', 5),
      () => takeBack('sale', 5),
      () => deleteInvoice(getData().invoices?.find(({ type }) => type === 'return')?.id ?? ''),
      () => buy(4_000),
      async () => restoreTrash(await storedTrash()),
    ],
    left: 10,
  },
])('is told of first goods that $what', async ({ live, left, stock = 20 }) => {
  await begin(undefined, stock)
  for (const step of live) {
    await nextMoment()
    await step()
  }
  expect([productNow()?.stock, productNow()?.costPrice]).toEqual([left, 4_000])
  // No room for rounding here: the bills in these cases have one price, so any average of them is
  // that price too, as 30 × 4,000 = 120,000.
  expect(shelfAndBooks()).toEqual([left * 4_000, left * 4_000])
  await expectStockToHold()
})

/**
 * A bill over 0 tells a cost, namely that the goods were free. This differs from a shelf whose
 * cost is unknown, which still waits for a bill that names a price.
 */
const getFree = (date = isoDay()) => buy(0, 'free', date)
const nextDay = async () => {
  // The argument is worked out while the spy still passes calls on to the real clock, so it holds
  // today's time plus one day. Date.now then gives that one value until it is mocked again or
  // restored.
  jest.spyOn(Date, 'now').mockReturnValue(Date.now() + DAY_MS)
}
/**
 * Goods that came before nextDay now lie in the closed period, while today stays open for the bill
 * that follows.
 */
const closeYesterday = () => closeBooks(addDays(isoDay(), -1), [])

// Costs are written as worth by pieces, in thousands. Five without a cost, 10 free and 10 at 6
// make 90 / 25: the five learn 6 and the free ones stay at 0. Where the day that told the five is
// closed before the correction, they keep 6 and only the bill moves to 7, so 30 + 70 = 100 / 25.
it.each([
  { what: 'before any that were paid for', live: [getFree, () => buy(6_000)], cost: 60 / 20 },
  {
    what: 'for the day before these',
    live: [() => buy(6_000), () => getFree(addDays(isoDay(), -1))],
    cost: 60 / 20,
  },
  { what: 'beside 5 without a cost', first: 5, live: [getFree, () => buy(6_000)], cost: 90 / 25 },
  {
    what: 'beside 5 without a cost, in a month that is closed',
    first: 5,
    live: [getFree, nextDay, closeYesterday, () => buy(6_000)],
    cost: 90 / 25,
  },
  {
    what: 'beside 5 whose cost was told of a day that is closed before their bill is corrected',
    first: 5,
    live: [getFree, nextDay, () => buy(6_000), closeYesterday, () => buy(7_000)],
    cost: 100 / 25,
  },
  {
    what: 'and of which 4 were sold, and 2 come back',
    live: [getFree, () => sell('sale', 4), () => buy(6_000), () => takeBack('sale', 2)],
    cost: 60 / 18,
  },
  {
    what: 'and that become one with 10 others',
    live: [
      getFree,
      () => saveProduct({ id: 'other', name: 'شاي 2', trackStock: true, stock: 10, costPrice: 6_000 }),
      () => mergeProducts(productId, 'other'),
    ],
    cost: 60 / 20,
  },
])('takes nothing for goods that a bill has brought for nothing $what', async ({ first = 0, live, cost }) => {
  await begin(undefined, first)
  for (const step of live) {
    await nextMoment()
    await step()
  }
  // A precision of -1 lets the cost be off by less than 5, as 60 / 18 has no end.
  expect(productNow()?.costPrice).toBeCloseTo(1_000 * cost, -1)
  const [shelf, books] = shelfAndBooks()
  expect(Math.abs(shelf - books)).toBeLessThan(20)
  await expectStockToHold()
})

it('is told of the goods of two merged products, and once they are parted, of those that the bill has joined', async () => {
  await begin()
  await saveProduct({ id: 'mint', name: 'شاي بالنعناع', trackStock: true, stock: 30 })
  await mergeProducts(productId, 'mint')
  await buy(2_000)
  // 50 and 30 that were merged, and 10 from the bill, at 2,000 apiece.
  expect([productNow()?.costPrice, ...shelfAndBooks()]).toEqual([2_000, 180_000, 180_000])
  await undoMergeOf('mint')
  // The bill was one for the first product, so its 60 pieces keep 2,000. The 30 that go back have
  // no bill of their own and lose the cost again.
  expect([productNow('mint')?.costPrice, ...shelfAndBooks()]).toEqual([0, 120_000, 120_000])
})

it.each<{ does: (keyof typeof steps | 'merge' | 'part')[] }>([
  { does: ['merge', 'bill', 'part'] },
  { does: ['merge', 'sell before', 'bill', 'sell', 'part'] },
  { does: ['sell before', 'merge', 'bill', 'part', 'take some back'] },
  { does: ['merge', 'bill', 'send some', 'part'] },
  { does: ['merge', 'bill', 'bill of yesterday', 'part'] },
  { does: ['merge', 'bill', 'part', 'correct the bill', 'sell'] },
  { does: ['merge', 'bill', 'part', 'delete the bill', 'put it back'] },
  { does: ['bill', 'merge', 'correct the bill', 'part'] },
  { does: ['merge', 'type 4', 'bill', 'part'] },
])('learns it as if another product had never been merged into it: $does', async ({ does }) => {
  const figures = []
  // The first turn leaves out merging and parting but runs the other steps in the same order, and
  // so gives the figures that the second turn must match.
  for (const isMerged of [false, true]) {
    await begin()
    await saveProduct({ id: 'other', name: 'شاي 2', trackStock: true, stock: 20, costPrice: 1_000 })
    const merges = { merge: () => mergeProducts(productId, 'other'), part: () => undoMergeOf('other') }
    for (const step of does) {
      await nextMoment()
      if (step !== 'merge' && step !== 'part') await steps[step]()
      else if (isMerged) await merges[step]()
    }
    await expectStockToHold()
    const shelves = [productNow(), productNow('other')].map((product) => [product?.stock, product?.costPrice])
    figures.push([shelves, costOn('sale'), costOn('before'), shelfAndBooks()])
  }
  expect(figures[1]).toEqual(figures[0])
})

it('follows the price of its first bill also once it is merged with others', async () => {
  const figures = []
  for (const prices of [[7_000], [6_000, 7_000]]) {
    // With one price the bill is saved twice at 7,000, with two it is corrected from 6,000. Both
    // turns thus save it before and after the merge, and differ in nothing but the first price.
    const [price = 0, corrected = price] = prices
    await begin()
    await saveProduct({ id: 'other', name: 'شاي 2', trackStock: true, stock: 20, costPrice: 1_000 })
    await buy(price)
    await mergeProducts(productId, 'other')
    await buy(corrected)
    figures.push([productNow()?.costPrice, ...shelfAndBooks()])
  }
  expect(figures[1]).toEqual(figures[0])
  expect(figures[0]?.slice(1)).toEqual([60 * 7_000 + 20 * 1_000, 60 * 7_000 + 20 * 1_000])
})

const type = (stock: number) => () => saveProduct({ ...tea, stock })
const billYesterday = (unitCost = 6_000) => buy(unitCost, 'bill', addDays(isoDay(), -1))

// Here left counts the first goods without those of the bill. Where 12 is typed while the bill's
// 10 are already on the shelf, 2 remain as first goods.
it.each([
  { what: 'was corrected to fewer', first: 10, live: [type(2), billYesterday], left: 2 },
  { what: 'was corrected to more', first: 2, live: [type(10), billYesterday], left: 10 },
  { what: 'was typed after it', first: 0, live: [type(5), billYesterday], left: 5 },
  { what: 'is corrected beside that bill', first: 10, live: [billYesterday, type(12)], left: 2 },
  {
    what: 'turns out the next day to have been mistyped',
    first: 10,
    live: [
      billYesterday,
      async () => jest.spyOn(Date, 'now').mockReturnValue(Date.now() + DAY_MS),
      () => saveProduct({ ...tea, stock: 12 }, undefined, { isMistyped: true }),
    ],
    left: 2,
  },
])('costs what a bill of an earlier day tells, where its quantity $what', async ({ first, live, left }) => {
  const standing = () => [productNow()?.costPrice, ...shelfAndBooks()]
  const worth = (stock: number, cost: number) => [cost, stock * cost, stock * cost]
  await begin(undefined, first)
  for (const step of live) {
    await nextMoment()
    await step()
  }
  expect(standing()).toEqual(worth(left + 10, 6_000))
  // The same bill is corrected, and the first goods must move with it: 2 left and 10 bought go
  // from 72,000 to 84,000. Once it is deleted, they are without a cost again and worth 0.
  await billYesterday(7_000)
  expect(standing()).toEqual(worth(left + 10, 7_000))
  await deletePurchase('bill')
  expect(standing()).toEqual(worth(left, 0))
  await expectStockToHold()
})

const typeAt = (stock: number, costPrice: number) => () => saveProduct({ ...tea, stock, costPrice })

// A typed cost ends the tie to the first bill. After 25 were typed at 4,000, deleting the bill
// takes its 10 away, but the 15 that stay keep 4,000 and are worth 60,000.
it.each([
  { what: 'is corrected', live: [typeAt(12, 3_000), () => buy(6_000)], worth: [12, 3_000] },
  { what: 'is deleted', live: [typeAt(25, 4_000), () => deletePurchase('bill')], worth: [15, 4_000] },
  {
    what: 'is saved again',
    live: [typeAt(30, 4_000), typeAt(40, 4_000), () => buy(5_000)],
    worth: [40, 4_000],
  },
])(
  'costs what somebody has typed since, also where more or fewer were typed and its first bill $what',
  async ({ live, worth: [stock = 0, cost = 0] }) => {
    await begin(undefined, 20)
    for (const step of [() => buy(5_000), ...live]) {
      await nextMoment()
      await step()
    }
    expect([productNow()?.stock, productNow()?.costPrice]).toEqual([stock, cost])
    expect(shelfAndBooks()).toEqual([stock * cost, stock * cost])
    await expectStockToHold()
  },
)

const beginCake = () =>
  saveProduct({ id: 'cake', name: 'كعك', trackStock: true, stock: 0, recipe: aRecipe({ [productId]: 1 }) })

// Three were there before the bill.
it.each([
  { what: 'were written off', go: () => writeOffStock({ productId, qty: 8, kind: 'damaged' }) },
  { what: 'were sent to a site', go: () => sendToSite(8) },
  { what: 'were baked', go: () => bake(8) },
  { what: 'were sold', go: () => sell('sale', 8) },
])('costs what it had while it is missing, where some $what and the only bill is deleted', async ({ go }) => {
  await begin(undefined, 3)
  await beginCake()
  await buy(6_000)
  await nextMoment()
  await go()
  // With 3 at first, 10 bought and 8 gone, deleting the bill leaves 5 missing. The next bill
  // brings the stock back to 5. Shelf and books must agree in both states, also below zero.
  for (const change of [() => deletePurchase('bill'), () => buy(7_000, 'another')]) {
    await change()
    const [shelf, books] = shelfAndBooks()
    expect(shelf).toBe(books)
  }
})

it('has lost nothing by a count from before its only bill, where that is deleted once the missing ones are found', async () => {
  await begin(undefined, 3)
  // The stock goes from 3 to -1, to 9 with the bill, to 10 by the count, and to 0 once the bill is
  // deleted.
  for (const step of [
    () => adjustStock(productId, -4),
    () => buy(6_000),
    () => saveCount([{ productId, counted: 10 }]),
    () => deletePurchase('bill'),
  ]) {
    await nextMoment()
    await step()
    const [shelf, books] = shelfAndBooks()
    expect(books).toBe(shelf)
  }
  await expectStockToHold()
})

it('is worth what the books have, and stays so, where some had been baked and some came back before its bill is saved again', async () => {
  await begin()
  await beginCake()
  for (const step of [
    () => bake(1),
    () => sell('sale'),
    () => takeBack('sale'),
    () => buy(6_000),
    () => buy(6_000),
  ]) {
    await nextMoment()
    await step()
    const [shelf, books] = shelfAndBooks()
    expect(books).toBe(shelf)
  }
  const { stockMoves } = getData()
  await putLateSoldCosts()
  // Compares the list itself and not its content, so a further run that put an equal list in its
  // place would fail too. Nothing may be left for it to write.
  expect(getData().stockMoves).toBe(stockMoves)
})

it('costs as much in what is baked of it for the day before that bill', async () => {
  await begin()
  await beginCake()
  await buy(6_000)
  await bake(5, addDays(isoDay(), -1))
  expect(productNow('cake')?.costPrice).toBe(6_000)
  // The 55 that remain and the 5 that were baked are worth 6,000 each, although the baking is
  // dated before the bill that told the cost.
  expect(shelfAndBooks()).toEqual([360_000, 360_000])
})

it('is what somebody had written down of the goods with which his books began', async () => {
  await begin()
  // The sum that is typed here equals 50 × 6,000, so the first bill fits it. When the bill falls
  // to 5,000, the shelf follows to 60 × 5,000, but the books keep the typed 300,000 and add 50,000
  // for the bill.
  await saveSettings({ opening: { date: isoDay(), cash: 0, bank: 0, stock: 300_000 } })
  await buy(6_000)
  expect(shelfAndBooks()).toEqual([360_000, 360_000])
  await buy(5_000)
  expect(shelfAndBooks()).toEqual([300_000, 350_000])
})

it('follows its first bill also once the days before that are closed', async () => {
  await begin()
  jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 3 * DAY_MS)
  await buy(6_000)
  await closeBooks(addDays(isoDay(), -1), [])
  await buy(5_000)
  // All 60 stand at 5,000, so also the 50 whose day was closed have followed the correction.
  expect(shelfAndBooks()).toEqual([300_000, 300_000])
})

it.each([
  { closed: 'once', ago: [2] },
  { closed: 'twice', ago: [9, 2] },
])(
  'is unknown again without its first bill, also where the books were closed $closed with it and opened again',
  async ({ ago }) => {
    await begin()
    await buy(6_000, 'bill', addDays(isoDay(), -11))
    for (const days of ago) await closeBooks(addDays(isoDay(), -days), [])
    // Closing has written the 50 down at 6,000 as opening stock, without the bill's own 10. After
    // reopening, that sum must not outlive the bill: once it is deleted, nothing tells a cost and
    // both figures fall to 0.
    expect(getData().settings?.opening?.stock).toBe(300_000)
    await reopenBooks()
    expect(shelfAndBooks()).toEqual([360_000, 360_000])
    await deletePurchase('bill')
    expect(shelfAndBooks()).toEqual([0, 0])
  },
)

it('has the worth of such a shelf in the books through any history, and a bill that comes back changes nothing', () => {
  // The operations share two small numbers and read them in their own way. For a bill, place picks
  // one of two ids and much gives both price and day: 4 means 4,000 and yesterday. A second bill
  // at the same place therefore corrects the first.
  const work = {
    bill: (place: number, much: number) => buy(much * 1_000, `bill-${place}`, addDays(isoDay(), -(much % 3))),
    free: (place: number, much: number) => buy(0, `free-${place}`, addDays(isoDay(), -(much % 3))),
    deleteFree: (place: number) => deletePurchase(`free-${place}`),
    deleteBill: (place: number) => deletePurchase(`bill-${place}`),
    restoreBills: async () => restoreTrash(await storedTrash()),
    sell: (_: number, qty: number) => sell(newId(), qty),
    takeBack: (place: number) =>
      takeBack(getData().invoices?.filter(({ type }) => type === 'sale')[place]?.id),
    count: (place: number, much: number) =>
      saveCount([{ productId, counted: (productNow()?.stock ?? 0) + (place ? much : -much) }]),
    recount: (place: number, much: number) =>
      saveProduct({ ...tea, unit: `وحدة ${place}${much}` }, undefined, { unitsInOne: place ? 2 : 0.5 }),
  }
  const step = fc.record({
    does: fc.constantFrom(...Object.values(work)),
    place: fc.nat(1),
    much: fc.integer({ min: 1, max: 6 }),
  })
  const figures = () => [
    productNow()?.stock,
    Math.round(productNow()?.costPrice ?? 0),
    ...(getData().invoices ?? []).map(({ id }) => Math.round(costOn(id))),
  ]
  // The promise has to be returned, or the test would end before the histories have run.
  return fc.assert(
    fc.asyncProperty(
      fc.array(step, { minLength: 2, maxLength: 8 }),
      fc.constantFrom(undefined, 3_000),
      async (history, costPrice) => {
        await begin(costPrice)
        for (const { does, place, much } of history) {
          await nextMoment()
          await does(place, much)
          const [shelf, books] = shelfAndBooks()
          // An average is rounded each time that goods come in.
          expect(Math.abs(shelf - books)).toBeLessThan(600)
        }
        // What the history itself deleted is put back before the figures are taken, so that the
        // comparison turns on this one bill. Deleting and restoring it must then leave the stock,
        // its cost and the costs on the invoices as they were.
        for (const id of ['bill-0', 'bill-1']) {
          if (!storedRow('purchases', id)) continue
          await restoreTrash(await storedTrash())
          const before = figures()
          await nextMoment()
          await deletePurchase(id)
          await nextMoment()
          await restoreTrash(await storedTrash())
          expect(figures()).toEqual(before)
        }
        await expectStockToHold()
      },
    ),
    { numRuns: 30 },
  )
})
