/*
 * Plays histories of buying, selling, baking, site issues, returns, counts and closings against a
 * test business, and checks that goods which left before their bill was typed end up at that
 * bill's cost. The tables play fixed histories and compare the shelf's worth, the stock account
 * and the cost of sales in dinars; where books were closed in between, the difference has to be in
 * the inventory loss account instead. The last two tests draw random histories from the WORK
 * table. All of them share one clock that only moves forward, so the order in which steps are
 * awaited is the order that the records get.
 */
import fc from 'fast-check'

import { deleteProducts } from '@/books/catalogue/deleteProducts'
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { undoMergeOf } from '@/books/catalogue/merge/unmergeProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import * as followUps from '@/books/frame/followUps'
import { saveSettings } from '@/books/frame/settings'
import { saveSiteIssue } from '@/books/projects/siteIssues'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { applyCostToPastSales } from '@/books/sales/pastCosts'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { aProject } from '@/core/projects/testing/fixtures'
import { oldestFirst } from '@/core/records/record'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { addDays, DAY_MS, isoDay, laterDay } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { adjustStock, saveCount } from './adjustments'
import { saveProduction } from './production'
import { putLateSoldCosts } from './soldCosts'
import { expectStockToHold, productNow } from './testing/laws'

/** So much that what is rounded off an average can't be taken for a fault. */
const DINAR = 1_000_000

/**
 * Shared by all tests and never set back. Since each reading raises it, ids built from it stay
 * unique, and records keep the order in which they were written.
 */
let now = Date.now()

/**
 * Moves the clock only: nothing is saved, so the books stay as open or closed as they were.
 */
const nextDay = async () => {
  now += DAY_MS
}

/** Once a day is over, the books are closed through it, or through an earlier one. */
async function close(daysAgo = 1) {
  // The day has to pass first, as days are counted back from the new today: with the default of 1,
  // the day that was today until now gets closed, and with 2 the one before it.
  await nextDay()
  const { booksClosedThrough = '' } = getData().settings ?? {}
  // The later of the two days wins, so a random step such as closing through three days ago can't
  // open days that were closed already.
  await saveSettings({ booksClosedThrough: laterDay(booksClosedThrough, day(daysAgo)) })
}

const walkIn = { customerId: undefined, customerName: '' }

/**
 * Counts back from the clock's today, so a negative number gives a day to come: day(-30) is 30
 * days ahead, as the expiry days need.
 */
const day = (daysAgo: number) => addDays(isoDay(), -daysAgo)

/** Saved again by its id, it is corrected. */
function buy(
  qty: number,
  dinars: number,
  { daysAgo = 0, id = `bill-${++now}`, productId = 'flour', expiresAt = '', free = 0 } = {},
) {
  // The landed cost is set to the same amount, so no bill here has extra costs to spread over its
  // goods.
  const unitCost = dinars * DINAR
  const paid = aPurchaseItem({ productId, qty, unitCost, landedUnitCost: unitCost, expiresAt })
  // What is free is a second line of the same product at no cost. It leaves the total as it is but
  // lowers the average: 10 at 12 with 2 free make 120 / 12 = 10 each.
  const gift = { ...paid, qty: free, unitCost: 0, landedUnitCost: 0 }
  const items = free > 0 ? [paid, gift] : [paid]
  return savePurchase(aPurchase({ id, date: day(daysAgo), items, goodsTotal: qty * unitCost }))
}

/**
 * Gives no cost: what the goods cost is for the books to find, which is what the tests look at.
 */
function sell(productId: string, qty: number, daysAgo = 0) {
  const items = [anInvoiceLine({ productId, qty })]
  return saveInvoice(anInvoiceInput({ ...walkIn, date: day(daysAgo), items }))
}

/**
 * The journal is made anew from the current data at each call, so it shows what the last save
 * left. An account without entries counts as 0.
 */
const inBooks = (account: string) => balancesOf(journalOfLedger(getData())).get(account) ?? 0

/** In dinars. */
const figures = () => ({
  shelf: Math.round(stockValue(getData().catalog) / DINAR),
  stockAccount: Math.round(inBooks(ACCOUNT.inventory) / DINAR),
  sold: Math.round(inBooks(ACCOUNT.cogs) / DINAR),
})

// Flour starts with none on the shelf but a typed cost of 10, so what is sold before any bill is
// first booked at 10. The expected figures of the closed books build on that 10.
beforeEach(async () => {
  // What is written within one millisecond has no order.
  jest.spyOn(Date, 'now').mockImplementation(() => ++now)
  await openTestBusiness({
    catalog: [
      aProduct({ id: 'flour', stock: 0, costPrice: 10 * DINAR }),
      aProduct({ id: 'bread', stock: 0, costPrice: 0, recipe: aRecipe({ flour: 1 }) }),
    ],
    projects: [aProject({ id: 'villa' })],
  })
})

it.each([
  {
    what: 'all was sold before',
    // Booked at 100 × 10 at first, the sale has to go up to 100 × 13 once the bill is there.
    async play() {
      await sell('flour', 100)
      await buy(100, 13)
    },
    left: 0,
    sold: 1_300,
  },
  {
    what: 'some of it comes for free',
    // The 12 that came cost 120, so 10 each. The ten sold before and the one sold after take 11 ×
    // 10 = 110, and one is left at 10.
    async play() {
      await sell('flour', 10)
      await buy(10, 12, { free: 2 })
      await sell('flour', 1)
    },
    left: 10,
    sold: 110,
  },
  {
    what: 'what came for free is added to it later',
    // The first bill makes the sale cost 120. With 2 more for free the average falls from 12 to
    // 10, so the sale goes down to 100 and the two left are worth 20.
    async play() {
      await sell('flour', 10)
      await buy(10, 12, { id: 'bill' })
      await buy(10, 12, { id: 'bill', free: 2 })
      await putLateSoldCosts()
    },
    left: 20,
    sold: 100,
  },
  {
    what: 'more was sold than there was',
    // Of the 30 sold, 10 were there at 2 and 20 were missing. The second bill covers those 20 at
    // 4, and its other 80 are sold after it.
    async play() {
      await buy(10, 2)
      await sell('flour', 30)
      await buy(100, 4)
      await sell('flour', 80)
    },
    left: 0,
    sold: 10 * 2 + 100 * 4,
  },
  {
    what: 'a part of the sale had an expiry day',
    // Ten of the 15 come from the goods with an expiry day and keep their cost of 2. Only the five
    // that were missing take the 4 of the later bill.
    async play() {
      await buy(10, 2, { expiresAt: day(-30) })
      await sell('flour', 15)
      await buy(10, 4)
    },
    left: 5 * 4,
    sold: 10 * 2 + 5 * 4,
  },
  {
    what: 'several bills bring what was sold on the day before',
    // The bills fill what is missing in the order in which they are typed: 10 at 5, then 20 of the
    // next 30 at 8.
    async play() {
      await sell('flour', 30)
      await nextDay()
      await buy(10, 5)
      await buy(30, 8)
    },
    left: 10 * 8,
    sold: 10 * 5 + 20 * 8,
  },
  {
    what: 'the bill is corrected, deleted and restored',
    // The sale has to follow its bill each time, and the restored bill has to bring back the
    // corrected cost of 5, not the 50 typed first.
    async play() {
      await sell('flour', 30)
      await buy(40, 50, { id: 'bill' })
      await buy(40, 5, { id: 'bill' })
      await deletePurchase('bill')
      await restoreTrash(await storedTrash())
    },
    left: 10 * 5,
    sold: 30 * 5,
  },
  {
    what: 'bread was baked of it and sold',
    // The cost has to pass through the run: 20 flour at 3 make 20 bread at 3. Fifteen of these are
    // sold, so 5 bread and 30 flour stay on the shelf.
    async play() {
      await saveProduction({ productId: 'bread', qty: 20 })
      await sell('bread', 15)
      await buy(50, 3)
    },
    left: 5 * 3 + 30 * 3,
    sold: 15 * 3,
  },
  {
    what: 'it had gone to a site',
    // Forty came and 30 are at the site, so 10 are left at 5. What a site takes is no cost of
    // sales, hence the 0.
    async play() {
      await saveSiteIssue({ projectId: 'villa', direction: 'out', lines: [{ productId: 'flour', qty: 30 }] })
      await buy(40, 5)
    },
    left: 10 * 5,
    sold: 0,
  },
  {
    what: 'bread was baked after the bill had been deleted by mistake',
    // Baking only turns 20 flour into 20 bread, so flour and bread together stay worth the 200 of
    // the restored bill.
    async play() {
      await buy(100, 2, { id: 'bill' })
      await deletePurchase('bill')
      await saveProduction({ productId: 'bread', qty: 20 })
      await restoreTrash(await storedTrash())
    },
    left: 100 * 2,
    sold: 0,
  },
  {
    what: 'the bill turned out to be a mistake, and so did one of the sales',
    // Place 0 is the older sale, the one of 10. Without it and the first bill, 8 of the 10 bought
    // at 4 are sold and 2 are left.
    async play() {
      await buy(10, 2, { id: 'mistake' })
      await buy(10, 4)
      await sell('flour', 10)
      await sell('flour', 8)
      await deletePurchase('mistake')
      await deleteInvoice(saleAt(0)?.id ?? '')
    },
    left: 2 * 4,
    sold: 8 * 4,
  },
  {
    what: 'the sale was deleted by mistake, and comes back once some are there',
    // With 5 there and 12 sold again, the stock is -7. Goods that are missing count as negative
    // worth at the bill's cost, so shelf and sales still add up to the 5 × 3 paid.
    async play() {
      await sell('flour', 12)
      await deleteInvoice(saleAt(0)?.id ?? '')
      await buy(5, 3)
      await restoreTrash(await storedTrash())
    },
    left: -7 * 3,
    sold: 12 * 3,
  },
  {
    what: 'some were counted as missing and found again, and the bill was for fewer',
    // The counts take off 16 and put back 12, so 4 stay missing. Of the 7 on the corrected bill, 3
    // are left.
    async play() {
      await buy(20, 3, { id: 'bill' })
      await WORK.count({ qty: 4 })
      await WORK.count({ qty: 16 })
      await buy(7, 20, { id: 'bill' })
    },
    left: 3 * 20,
    sold: 0,
  },
  {
    what: 'another cost was typed while most were yet to come',
    // The bill covers 3 of the 17 at 10. The typed cost holds for the other 14 only until their
    // own bill comes, which then puts them at 14 and leaves the 3 as they are.
    async play() {
      await sell('flour', 17)
      await buy(3, 10)
      await WORK.typeCost({ dinars: 5 })
      expect(figures()).toEqual({ shelf: -14 * 5, stockAccount: -14 * 5, sold: 3 * 10 + 14 * 5 })
      await buy(20, 14)
    },
    left: 6 * 14,
    sold: 3 * 10 + 14 * 14,
  },
  {
    what: 'some came back before the others were counted in another unit, and some after',
    // The sale still counts in the old unit, of which each is 10 new ones. So (7 - 4 - 1) × 10 =
    // 20 are out: 7 take the 18 of the first bill and 13 the 8 of the second.
    async play() {
      await sell('flour', 7)
      await WORK.takeBack({ place: 0, qty: 4 })
      await saveProduct({ id: 'flour', name: 'دقيق', unit: 'علبة' }, undefined, { unitsInOne: 10 })
      await WORK.takeBack({ place: 0, qty: 1 })
      await buy(7, 18)
      await buy(20, 8)
    },
    left: 7 * 8,
    sold: 7 * 18 + 13 * 8,
  },
  {
    what: 'they had gone to a site, and came back beside those of the bill',
    // What went out came back, so only the 2 of the bill are left. The bill is dated to the day of
    // the issue, between the two moves in time, though it is typed after both.
    async play() {
      const goods = { projectId: 'villa', lines: [{ productId: 'flour', qty: 4 }] }
      await saveSiteIssue({ ...goods, direction: 'out', date: day(1) })
      await saveSiteIssue({ ...goods, direction: 'back' })
      await buy(2, 20, { daysAgo: 1 })
    },
    left: 2 * 20,
    sold: 0,
  },
  {
    what: 'more was taken off than a site had left, on the day on which they were typed',
    // After 1 went to the site, 4 were left, but 5 are taken off. So the stock is -1, and of the 3
    // on the bill 2 remain at 10.
    async play() {
      await saveProduct({ id: 'sand', name: 'رمل', trackStock: true, stock: 5 })
      const lines = [{ productId: 'sand', qty: 1 }]
      await saveSiteIssue({ projectId: 'villa', direction: 'out', lines })
      await adjustStock('sand', -5)
      await buy(3, 10, { productId: 'sand' })
    },
    left: 2 * 10,
    sold: 0,
  },
  {
    what: 'bread was baked of them before a merge that is taken back since',
    // Both bills are dated before the run, so flour averages (100 + 200) / 20 = 15. The 15 flour
    // and 5 bread are then worth 300, also once the merge is undone.
    async play() {
      await buy(10, 10, { daysAgo: 1 })
      await saveProduction({ productId: 'bread', qty: 5 })
      await seed({ catalog: [aProduct({ id: 'entered twice', stock: 0 })] })
      await mergeProducts('flour', 'entered twice')
      await buy(10, 20, { daysAgo: 1 })
      await undoMergeOf('entered twice')
    },
    left: 20 * 15,
    sold: 0,
  },
  {
    what: 'bread was baked of them, and they were deleted since',
    // The flour is used up, so the 78 of its bill have to reach the bread even though the flour is
    // no longer in the catalogue.
    async play() {
      await saveProduction({ productId: 'bread', qty: 6 })
      await deleteProducts(['flour'])
      await buy(6, 13)
    },
    left: 6 * 13,
    sold: 0,
  },
])('gives goods that left before their bill was typed its cost: $what', async ({ play, left, sold }) => {
  // Shelf and stock account come from different sources, the catalogue and the journal, so
  // comparing both with one number also shows that they agree.
  await play()
  expect(figures()).toEqual({ shelf: left, stockAccount: left, sold })
  await expectStockToHold()
})

it.each([
  {
    what: 'their bill is typed then',
    // The sale stays at the 50 it had when its day was closed, and the 5 × 4 that it lacked goes
    // to the loss account. With the 70 on the shelf this makes the 140 paid.
    async play() {
      await sell('flour', 5)
      await close()
      await buy(10, 14)
    },
    figures: { left: 5 * 14, sold: 5 * 10, late: 5 * 4 },
  },
  {
    what: 'it is corrected, deleted and restored',
    async play() {
      await sell('flour', 5)
      await close()
      await buy(10, 14, { id: 'bill' })
      await buy(10, 12, { id: 'bill' })
      await deletePurchase('bill')
      // Without the bill the sale is back at its typed cost of 10, so nothing may be left of the
      // late cost.
      expect(inBooks(ACCOUNT.inventoryLoss)).toBe(0)
      await restoreTrash(await storedTrash())
    },
    figures: { left: 5 * 12, sold: 5 * 10, late: 5 * 2 },
  },
  {
    what: 'they come with two bills, and the books are closed between them',
    // Each bill adds its own part: 10 goods that cost 2 more than booked, then the last 5 at 3
    // more. What the first one added stays when its day is closed too.
    async play() {
      await sell('flour', 15)
      await close()
      await buy(10, 12)
      await close()
      await buy(10, 13)
    },
    figures: { left: 5 * 13, sold: 15 * 10, late: 10 * 2 + 5 * 3 },
  },
  {
    what: 'most of them are yet to come',
    // All ten are put at 14, also the six that no bill has covered yet: -84 on the shelf, 100 sold
    // and 40 late make the 56 paid.
    async play() {
      await sell('flour', 10)
      await close()
      await buy(4, 14)
    },
    figures: { left: -6 * 14, sold: 10 * 10, late: 10 * 4 },
  },
  {
    what: 'the app was shut down right after their bill was saved',
    async play() {
      await sell('flour', 5)
      await close()
      // With no follow-ups to run, saving the bill leaves the late cost unbooked, so
      // putLateSoldCosts has to find it from the stored data alone.
      const following = jest.spyOn(followUps, 'followUpsOf').mockReturnValue([])
      await buy(10, 14)
      following.mockRestore()
      expect(inBooks(ACCOUNT.inventoryLoss)).toBe(0)
      await putLateSoldCosts()
    },
    figures: { left: 5 * 14, sold: 5 * 10, late: 5 * 4 },
  },
  {
    what: 'their sale had followed a bill that is corrected then',
    async play() {
      await sell('flour', 5)
      await nextDay()
      await buy(10, 14, { id: 'bill' })
      // Closes the day of the sale but not the day after it, on which the bill is dated. The sale
      // is closed at 14, so the corrected bill adds only 1 for each of the 5.
      await close(2)
      await buy(10, 15, { id: 'bill', daysAgo: 1 })
    },
    figures: { left: 5 * 15, sold: 5 * 14, late: 5 },
  },
  {
    what: 'they had gone to a site',
    async play() {
      // The 50 booked for the site are in none of these figures. Only the 4 that each of the goods
      // cost more is late.
      await saveSiteIssue({ projectId: 'villa', direction: 'out', lines: [{ productId: 'flour', qty: 5 }] })
      await close()
      await buy(10, 14)
    },
    figures: { left: 5 * 14, sold: 0, late: 5 * 4 },
  },
  {
    what: 'the books are opened again',
    async play() {
      await sell('flour', 5)
      await close()
      await buy(10, 14, { id: 'bill' })
      // Opening the books doesn't bring the sale back to life: it stays at 10, and the whole
      // difference to the corrected 15 remains late cost.
      await saveSettings({ booksClosedThrough: undefined })
      await buy(10, 15, { id: 'bill' })
    },
    figures: { left: 5 * 15, sold: 5 * 10, late: 5 * 5 },
  },
  {
    what: 'the books are opened again for a forgotten bill from before',
    async play() {
      await sell('flour', 5)
      await close()
      await buy(10, 14)
      await saveSettings({ booksClosedThrough: undefined })
      // Dated to the day of the sale, this bill comes before the one at 14, so it covers the five.
      // The late cost falls from 5 × 4 to 5 × 2, and all ten of the other bill are left.
      await buy(10, 12, { daysAgo: 1 })
    },
    figures: { left: 5 * 12 + 10 * 14, sold: 5 * 10, late: 5 * 2 },
  },
  {
    what: 'the books are opened again, and their sale gets the cost that it had lacked',
    async play() {
      await saveProduct({ id: 'sugar', name: 'سكر', trackStock: true, stock: 0, costPrice: 0 })
      await sell('sugar', 5)
      await close()
      await buy(20, 25, { productId: 'sugar' })
      // The sale was closed at no cost, so the full 125 are late. Once the sale itself takes that
      // cost, they have to leave the loss account, or they would count twice.
      expect(inBooks(ACCOUNT.inventoryLoss)).toBe(5 * 25 * DINAR)
      await saveSettings({ booksClosedThrough: undefined })
      await applyCostToPastSales('sugar', 25 * DINAR)
    },
    figures: { left: 15 * 25, sold: 5 * 25, late: 0 },
  },
  {
    what: 'some before their product was merged, and some after',
    // Five cost 4 more than booked. Of the ten sold later, five were there at 14, and the five
    // that were missing are booked at 14 too and turn out to cost 2 more.
    async play() {
      await sell('flour', 5)
      await close()
      await buy(10, 14)
      await seed({ catalog: [aProduct({ id: 'entered twice', stock: 0 })] })
      await mergeProducts('flour', 'entered twice')
      await sell('flour', 10)
      await close()
      await buy(10, 16)
    },
    figures: { left: 5 * 16, sold: 5 * 10 + 10 * 14, late: 5 * 4 + 5 * 2 },
  },
])(
  'books what goods cost that had left before the books were closed: $what',
  async ({ play, ...expected }) => {
    await play()
    const { left, sold, late } = expected.figures
    expect(figures()).toEqual({ shelf: left, stockAccount: left, sold })
    expect(inBooks(ACCOUNT.inventoryLoss)).toBe(late * DINAR)
    await expectStockToHold()
  },
)

// The sale takes the average when it is typed, (3 + 9) / 2 = 6, though only the goods at 3 are
// dated before it. The later bill leaves it at 600, and 100 × 6 + 100 × 12 stay on the shelf.
it('leaves a sale that is dated back at the cost it took, whatever is bought later', async () => {
  await buy(100, 3, { daysAgo: 2 })
  await buy(100, 9)
  await sell('flour', 100, 1)
  await buy(100, 12)
  expect(figures()).toEqual({ shelf: 1_800, stockAccount: 1_800, sold: 600 })
})

it('corrects a sale that another phone made without a line, and dated back to before the bill', async () => {
  await buy(10, 15, { daysAgo: 2, id: 'bill' })
  // Kept from before the sale, so that the business can be opened again as a phone that hasn't
  // heard of it.
  const known = getData()
  await sell('flour', 2, 5)
  const { invoices, stockMoves } = getData()
  const sold = stockMoves?.flatMap((move) => (move.invoiceId ? { ...move, offline: true as const } : []))
  await openTestBusiness({ ...known, settings: known.settings ?? {} })
  await buy(10, 10, { daysAgo: 2, id: 'bill' })
  // The sale arrives after the bill went from 15 to 10, with what it took under the old bill. It
  // has to end at 2 × 10.
  await seed({ invoices, stockMoves: sold })
  await putLateSoldCosts()
  expect(figures().sold).toBe(2 * 10)
})

it('corrects such a sale also where it has taken more than there was', async () => {
  const known = getData()
  await sell('flour', 5)
  const { invoices, stockMoves } = getData()
  const sold = stockMoves?.map((move) => ({ ...move, offline: true as const }))
  await openTestBusiness({ ...known, settings: known.settings ?? {} })
  await buy(4, 3)
  // Only 4 were bought, so the fifth is missing, but it has to take the bill's cost of 3 as well.
  await seed({ invoices, stockMoves: [...(getData().stockMoves ?? []), ...(sold ?? [])] })
  await putLateSoldCosts()
  expect(figures().sold).toBe(5 * 3)
})

/** One of the sales, by its number. */
function saleAt(place: number) {
  const sales = getData().invoices?.filter(({ type }) => type === 'sale') ?? []
  // Wraps around, so a random place fits however many sales there are: place 3 of 2 sales is the
  // second. Without sales the index is NaN and the result undefined, which callers have to handle.
  return sales.sort(oldestFirst)[place % sales.length]
}

/**
 * Steps for the random histories; some fixed ones call them as well. The last test draws from all
 * the keys, so a step added here joins it by itself.
 */
const WORK = {
  buy: ({ qty, dinars }: Step) => buy(qty, dinars),
  // Lets the quantity set the expiry day too: 5 goods expire in 5 days, so batches get different
  // days.
  buyDated: ({ qty, dinars }: Step) => buy(qty, dinars, { expiresAt: day(-qty) }),
  buyLate: ({ qty, dinars, daysAgo }: Step) => buy(qty, dinars, { daysAgo }),
  // Uses the id of the bill that both random tests save before their history starts.
  correctBill: ({ qty, dinars }: Step) => buy(qty, dinars, { id: 'first' }),
  deleteBill: () => deletePurchase('first'),
  restore: async () => restoreTrash(await storedTrash()),
  sell: ({ qty }: Step) => sell('flour', qty),
  sellBefore: ({ qty, daysAgo }: Step) => sell('flour', qty, daysAgo),
  editSale: async ({ place, qty }: Step) => {
    const sale = saleAt(place)
    const items = sale?.items.map((line) => ({ ...line, qty })) ?? []
    if (sale) await saveInvoice(anInvoiceInput({ ...walkIn, id: sale.id, date: sale.date, items }))
  },
  sellAnother: async ({ place, qty }: Step) => {
    const sale = saleAt(place)
    // Swaps the product of the sale, so a correction also has to give back the goods of one kind
    // and take those of the other.
    const productId = sale?.items[0]?.productId === 'flour' ? 'pizza' : 'flour'
    const items = [anInvoiceLine({ productId, qty })]
    if (sale) await saveInvoice(anInvoiceInput({ ...walkIn, id: sale.id, date: sale.date, items }))
  },
  deleteSale: ({ place }: Step) => deleteInvoice(saleAt(place)?.id ?? ''),
  takeBack: ({ place, qty }: Pick<Step, 'place' | 'qty'>) => {
    const allocations = [{ invoiceId: saleAt(place)?.id ?? '', lineIndex: 0, qty }]
    return createCustomerReturn(walkIn, { allocations })
  },
  count: ({ qty: counted }: Pick<Step, 'qty'>) => saveCount([{ productId: 'flour', counted }]),
  bake: ({ qty }: Step) => saveProduction({ productId: 'bread', qty }),
  bakeBefore: ({ qty, daysAgo }: Step) => saveProduction({ productId: 'bread', qty, date: day(daysAgo) }),
  bakePie: ({ qty }: Step) => saveProduction({ productId: 'pie', qty }),
  sellBread: ({ qty }: Step) => sell('bread', qty),
  sellPizza: ({ qty }: Step) => sell('pizza', qty),
  nextDay,
  close: ({ daysAgo }: Step) => close(daysAgo),
  typeCost: ({ dinars }: Pick<Step, 'dinars'>) =>
    saveProduct({ id: 'flour', name: 'دقيق', costPrice: dinars * DINAR }),
}

/**
 * Random steps may ask for what the books refuse, such as a change on a closed day. That is a
 * valid outcome, while any other error has to fail the test.
 */
function passRefusal(error: unknown): void {
  if (!(error instanceof LedgerRefusal)) throw error
}

/**
 * Carries all the numbers whatever the step is, and each step reads just those it needs. This
 * keeps histories plain data that fast-check can shrink.
 */
type Step = {
  readonly does: keyof typeof WORK
  readonly qty: number
  readonly dinars: number
  readonly daysAgo: number
  readonly place: number
}

/**
 * A name given twice is drawn twice as often.
 */
const stepOf = (...names: readonly Step['does'][]): fc.Arbitrary<Step> =>
  fc.record({
    does: fc.constantFrom(...names),
    qty: fc.integer({ min: 1, max: 20 }),
    dinars: fc.integer({ min: 1, max: 20 }),
    daysAgo: fc.integer({ min: 1, max: 3 }),
    place: fc.nat(3),
  })

/** An average is rounded each time that goods come in. */
function expectShelfInBooks() {
  // Allows less than a tenth of a dinar, far below the whole dinars that costs are typed in, so a
  // wrongly costed piece still shows.
  expect(Math.abs(stockValue(getData().catalog) - inBooks(ACCOUNT.inventory))).toBeLessThan(DINAR / 10)
}

it('has the worth of the shelf in the books after each save, also where goods are missing over several closings', () => {
  const step = stepOf('buy', 'buyLate', 'correctBill', 'deleteBill', 'sell', 'takeBack', 'close', 'close')
  return fc.assert(
    fc.asyncProperty(fc.array(step, { minLength: 3, maxLength: 16 }), async (history) => {
      // Opened here and not only before the test, since one test plays many histories and none may
      // start with the goods of another.
      await openTestBusiness({ catalog: [aProduct({ id: 'flour', stock: 0, costPrice: 10 * DINAR })] })
      await buy(20, 3, { id: 'first' })
      for (const typed of history) {
        const work: Promise<unknown> = WORK[typed.does](typed)
        // One step has to be over before the next begins, and the shelf is checked even after a
        // refusal, which must not leave half a change behind.
        await work.catch(passRefusal)
        expectShelfInBooks()
      }
    }),
    { numRuns: 40 },
  )
})

it('has the worth of the shelf in the books once all bills are there, whatever was typed late, edited, deleted, taken back or closed', () =>
  fc.assert(
    fc.asyncProperty(
      fc.array(stepOf(...(Object.keys(WORK) as Step['does'][])), { minLength: 3, maxLength: 16 }),
      fc.boolean(),
      async (history, isRestored) => {
        // Pie is baked of bread and bread of flour, so a late cost has to pass through two runs.
        // Pizza has no stock of its own.
        await openTestBusiness({
          catalog: [
            aProduct({ id: 'flour', stock: 0, costPrice: 10 * DINAR }),
            aProduct({ id: 'bread', stock: 0, costPrice: 0, recipe: aRecipe({ flour: 1 }) }),
            aProduct({ id: 'pie', stock: 0, costPrice: 0, recipe: aRecipe({ bread: 1 }) }),
            aProduct({ id: 'pizza', trackStock: false, costPrice: 0, recipe: aRecipe({ flour: 1 }) }),
          ],
        })
        // Goods that are counted before any bill are their owner's.
        await buy(1, 3, { daysAgo: 3 })
        await buy(20, 3, { id: 'first' })
        for (const typed of history) {
          const work: Promise<unknown> = WORK[typed.does](typed)
          await work.catch(passRefusal)
        }
        // Drawn at random, so histories end both with what was deleted last brought back and
        // without it.
        if (isRestored) await WORK.restore()
        for (const id of ['flour', 'bread', 'pie'])
          await buy(1 + Math.max(0, -(productNow(id)?.stock ?? 0)), 7, { productId: id })
        expectShelfInBooks()
        await expectStockToHold()
      },
    ),
    { numRuns: 60 },
  ))
