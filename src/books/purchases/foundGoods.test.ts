/** Bills that are typed after somebody has counted the shelf, or written what was on it, with their goods there. */
import fc from 'fast-check'

import { deleteProducts } from '@/books/catalogue/deleteProducts'
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { undoMergeOf } from '@/books/catalogue/merge/unmergeProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import * as followUps from '@/books/frame/followUps'
import { closeBooks } from '@/books/frame/periodLock'
import { saveSiteIssue } from '@/books/projects/siteIssues'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { applyCostToPastSales } from '@/books/sales/pastCosts'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { momentNow, saveCount } from '@/books/stock/adjustments'
import { saveProduction } from '@/books/stock/production'
import { settleCounts } from '@/books/stock/settleCounts'
import { putLateSoldCosts } from '@/books/stock/soldCosts'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { nextMoment } from '@/books/testing/nextMoment'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { aProject } from '@/core/projects/testing/fixtures'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { foundBefore } from '@/core/stock/foundGoods'
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { addDays, DAY_MS, type IsoTime, isoDay, isoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deletePurchase } from './deletePurchase'
import { savePurchase } from './savePurchase'

/**
 * The product nearly every case plays with. bill, typed, counted and standing all act on this one
 * id.
 */
const productId = 'erasers'
/**
 * Two days ago, the default day of a bill. Goods that a case types or counts today are therefore
 * later than such a bill, which is what makes it a late one.
 */
const date = addDays(isoDay(), -2)
const COST = 150

/**
 * For seeding a product that is already there. Its anchor agrees with its stock and cost, 60 at
 * 150, so whatever a case counts beyond 60 is a surplus over goods with a known cost.
 */
const known = aProduct({ id: productId, stock: 60, costPrice: COST, costAnchor: { qty: 60, cost: COST } })

/**
 * The same 60 with a cost of 0, which stands for a cost that nobody has told. They were created
 * three days before date, so a bill of date is later than its goods here.
 */
const uncosted = {
  ...known,
  costPrice: 0,
  costAnchor: { qty: 60, cost: 0 },
  createdAt: isoTime(Date.parse(addDays(date, -3))),
}

/**
 * Chooses another unit and keeps the worth of the shelf: the stock is multiplied and the cost
 * divided by the same factor. With 10, a shelf of 160 at 150 becomes 1,600 at 15, both worth
 * 24,000. It reads the product as it stands, so saves before it must have been awaited.
 */
async function countAnew(unitsInOne: number): Promise<void> {
  const { name = '', unit = '', stock = 0, costPrice = 0 } = { ...productNow(productId) }
  const shelf = { stock: stock * unitsInOne, costPrice: costPrice / unitsInOne }
  // The unit gets one more asterisk each time, so repeated calls keep changing its name.
  // unitsInOne goes along beside the product, since the new figures alone could also be an
  // ordinary correction of the quantity.
  await saveProduct({ id: productId, name, unit: `${unit}*`, trackStock: true, ...shelf }, undefined, {
    unitsInOne,
  })
  await nextMoment()
}

const countByTheDozen = () => countAnew(12)

/** Nobody types two saves in one millisecond. */

async function sell(qty: number): Promise<void> {
  // The line carries the cost that the product has at this moment, which may still be 0 or wrong.
  // Cases that type a bill afterwards rely on that, as they check how the sold goods get the cost
  // of the bill.
  const items = [anInvoiceLine({ productId, qty, costAtSale: productNow(productId)?.costPrice })]
  await saveInvoice(anInvoiceInput({ customerId: undefined, customerName: '', date: isoDay(), items }))
  await nextMoment()
}

/**
 * Saves the form of the product: the first call creates it, and later calls overwrite its
 * quantity. Leaving out the cost means COST, whereas a 0 is kept as 0 and means that nobody knows
 * it.
 */
const typed = async (stock: number, costPrice?: number) => {
  await saveProduct({ id: productId, name: 'ممحاة', trackStock: true, stock, costPrice: costPrice ?? COST })
  await nextMoment()
}

/**
 * A count without a moment or a day of its own, unlike the two helpers below, which tell when the
 * shelf was looked at.
 */
const counted = async (stock: number) => {
  await saveCount([{ productId, counted: stock }])
  await nextMoment()
}

/** Whoever counts a whole shop approves it later. */
const countedAndApproved = async (stock: number) => {
  // The moment is read before the pause, so the count speaks of a time earlier than its saving.
  // goodsThen has to be the stock of that same moment, because the difference is what the count
  // has found.
  const moment = momentNow(getData().stockMoves)
  await nextMoment()
  await saveCount([{ productId, counted: stock, goodsThen: productNow(productId)?.stock ?? 0, moment }])
  await nextMoment()
}

/** A product without a quantity, whose first one a count tells. */
const countedFirst = async (stock: number, costPrice?: number) => {
  // A stock of 0 first, so that the product exists without goods and the count brings its first
  // quantity. Such goods are what he began with and no surplus.
  await typed(0, costPrice)
  const moment = momentNow(getData().stockMoves)
  // Whoever counts a whole shop approves it later.
  await nextMoment()
  await saveCount([{ productId, counted: stock, goodsThen: 0, moment }])
  await nextMoment()
}

/** What the form of a bill asks of its goods. */
function askedOf(qty: number, id = 'next', day = date, createdAt?: IsoTime) {
  const product = productNow(productId)
  // What a stored bill of this id has said of its goods goes along, so that a bill being edited is
  // asked about together with its own earlier answer. A new id has no row, and foundAt stays
  // undefined.
  const foundAt = storedRow('purchases', id)?.items[0]?.foundAt
  const goods = product && { product, qty, foundAt }
  // Undefined where the product is missing or there is nothing to ask. Otherwise the answer tells
  // how many goods could be those of the bill, since which day, and whether that is likely. The
  // day on which the books are closed is not passed here, as it is in bill.
  return goods && foundBefore({ id, date: day, createdAt }, goods, getData().stockMoves, isoDay())
}

/**
 * Types a bill of one line, or edits the stored one with the same id. Calling it twice with
 * another quantity, price or answer is thus a correction and no second bill. It does not wait for
 * the next moment by itself, so cases that need a later one await it after the call.
 */
async function bill(
  qty: number,
  wasThere = true,
  { id = 'bill', unitCost = COST, day = date, product: billedId = productId } = {},
): Promise<void> {
  const { createdAt, items: [stored] = [] } = { ...storedRow('purchases', id) }
  // The product on the stored line comes before the one that was passed. After a merge, the line
  // of an edited bill may name another product than the case started with.
  const product = productNow(stored?.productId ?? billedId)
  const { foundAt } = { ...stored }
  const { stockMoves, settings } = getData()
  const goods = product && { product, qty, foundAt }
  const found =
    goods &&
    foundBefore({ id, date: day, createdAt }, goods, stockMoves, isoDay(), settings?.booksClosedThrough)
  // Some goods stay found whatever the answer is: where isForGood is set, wasThere = false does
  // not turn the line into newly brought goods.
  const isFound = wasThere || found?.isForGood
  // Where nothing was found, foundAt stays undefined even with wasThere, and the bill brings its
  // goods like any other. A shelf at -2 that gets such a bill of 5 ends at 3.
  const item = aPurchaseItem({
    productId: product?.id,
    qty,
    unitCost,
    foundAt: isFound ? found?.at : undefined,
  })
  await savePurchase(
    aPurchase({ id, date: day, items: [item], goodsTotal: qty * unitCost, createdAt: undefined }),
  )
}

/**
 * Puts two independent figures side by side: shelf is worked out from the catalogue, account from
 * the journal of the whole ledger. They agree only if each change of stock was also booked. stock
 * is of the one product, while shelf and account cover the whole catalogue, which matters in the
 * cases with a second product.
 */
function standing() {
  const balances = balancesOf(journalOfLedger(getData()))
  const { stock = 0 } = { ...productNow(productId) }
  const [shelf, account] = [stockValue(getData().catalog), balances.get(ACCOUNT.inventory) ?? 0]
  // A gain stands as a negative balance on the loss account, so the sign is turned. It is
  // subtracted from 0, as a plain minus would make -0 of an empty account, and toEqual tells that
  // from 0.
  return { stock, shelf, account, surplus: 0 - (balances.get(ACCOUNT.inventoryLoss) ?? 0) }
}

/**
 * The expected figures where everything costs COST. The surplus is given in goods and compared in
 * money: worthOf(160, 100) expects 24,000 on the shelf and in the account, and 15,000 as surplus.
 */
const worthOf = (stock: number, surplus: number) => {
  const worth = stock * COST
  return { stock, shelf: worth, account: worth, surplus: surplus * COST }
}

beforeEach(() => openTestBusiness())

// Cases put the clock forward or silence the follow-ups by spies. Left in place, these would reach
// into the cases after them.
afterEach(() => jest.restoreAllMocks())

describe.each([
  { since: 'in their unit', units: 1 },
  { since: 'in a smaller one since', units: 12 },
  { since: 'in a larger one since', units: 0.1 },
])('goods that are counted $since', ({ units }) => {
  // Turns the stock back into the first unit, so that the same expectations serve all three units.
  // The worth needs no turning, as a change of unit leaves it alone.
  const shelf = () => ({ ...standing(), stock: standing().stock / units })
  // The same goods in the unit of now: 100 at 150 are typed as 1,200 at 12.5 where the unit is a
  // twelfth of the old one.
  const billed = (qty: number, wasThere = true) => bill(qty * units, wasThere, { unitCost: COST / units })

  // The surplus is what came on top of a known quantity, 160 - 60 = 100. Where the 160 are the
  // first quantity of the product, they are what he began with, and the surplus is 0.
  it.each([
    { what: 'counted', surplus: 100, look: () => typed(60).then(() => counted(160)) },
    { what: 'typed over fewer', surplus: 100, look: () => seed({ catalog: [known] }).then(() => typed(160)) },
    { what: 'typed with its product', surplus: 0, look: () => typed(160) },
    { what: 'first counted', surplus: 0, look: () => countedFirst(160) },
  ])('leave a shelf as it was $what, and undo just that', async ({ surplus, look }) => {
    await look()
    if (units !== 1) await countAnew(units)
    await nextMoment()
    expect(shelf()).toEqual(worthOf(160, surplus))
    // The bill explains the 100 that were found: the surplus goes away, and the shelf does not
    // move.
    await billed(100)
    expect(shelf()).toEqual(worthOf(160, 0))
    // The same bill with ten fewer leaves ten unexplained. A shelf that had no surplus to begin
    // with still shows 0, hence the && in the expectation.
    await billed(90)
    expect(shelf()).toEqual(worthOf(160, surplus && 10))
    // Now the goods are said to have come on top: 160 + 90 = 250, and the whole surplus of 100 is
    // back.
    await billed(90, false)
    expect(shelf()).toEqual(worthOf(250, surplus))
    // Found once more and then deleted. The shelf has to stay at 160, because the bill had not
    // raised it, and only the surplus returns.
    await billed(100)
    await deletePurchase('bill')
    expect(shelf()).toEqual(worthOf(160, surplus))
    await restoreTrash(await storedTrash())
    expect(shelf()).toEqual(worthOf(160, 0))
    await expectStockToHold()
  })
})

// Each box takes two erasers, so its cost hangs on theirs. Twenty at 450 among forty at 150 make
// an average of 250, and deleting the bill takes them back to 150, which the boxes must follow.
it('lets what was baked follow a restored bill at a later run, where the app was closed right after', async () => {
  await typed(60)
  await bill(20, true, { unitCost: 3 * COST })
  await saveProduct({ id: 'box', name: 'علبة', trackStock: true, recipe: { lines: [{ productId, qty: 2 }] } })
  await saveProduction({ productId: 'box', qty: 5 })
  const before = productNow('box')?.costPrice
  await deletePurchase('bill')
  expect(productNow('box')?.costPrice).not.toBe(before)
  // For one save no follow-ups are run, as if the app had been closed before them. settleCounts
  // alone then has to bring the boxes back to their former cost.
  jest.spyOn(followUps, 'followUpsOf').mockReturnValueOnce([])
  await restoreTrash(await storedTrash())
  await settleCounts()
  expect(productNow('box')?.costPrice).toBe(before)
  const { shelf, account } = standing()
  expect(account).toBe(shelf)
})

describe.each([0, 80])('goods that were typed at a cost of %i', (cost) => {
  // Where nobody had told what the others cost, the bill does.
  const others = cost || 100

  it.each([
    { what: 'with their product', look: () => typed(60, cost) },
    { what: 'after it', look: () => typed(0, cost).then(() => typed(60, cost)) },
    { what: 'with the first count', look: () => countedFirst(60, cost) },
  ])('have that of their bill where they came $what', async ({ look }) => {
    // Sixty goods with one cost for each of them, and no surplus, since they are the first
    // quantity of their product.
    const worth = (each: number) => ({ stock: 60, shelf: 60 * each, account: 60 * each, surplus: 0 })
    await look()
    await bill(60, true, { unitCost: 100 })
    expect(standing()).toEqual(worth(100))
    // Half of the goods get the cost of the bill, and the others keep theirs. With 80 typed this
    // gives (80 + 100) / 2 = 90. With no cost typed the bill tells it for all, which gives 100.
    await bill(30, true, { unitCost: 100 })
    expect(standing()).toEqual(worth((others + 100) / 2))
    // Some of them had been sold before anybody typed what was left.
    for (const unitCost of [100, 130]) {
      // The bill is of 80 and the shelf holds 60. The shelf stays at 60, and as the bill covers
      // all of it, its unit cost is that of every one left. The second round corrects the price of
      // the same bill.
      await bill(80, true, { unitCost })
      expect(standing()).toEqual(worth(unitCost))
    }
    // The typed cost must come back exactly, also where it was 0. Restoring then brings the last
    // price, 130, and not the first one.
    await deletePurchase('bill')
    expect(standing()).toEqual(worth(cost))
    await restoreTrash(await storedTrash())
    expect(standing()).toEqual(worth(130))
    await expectStockToHold()
  })
})

it.each([
  {
    what: 'only a few are left of all that two bills have brought',
    leaves: { stock: 2, cost: 3_333, surplus: 0 },
    async play() {
      // The two bills brought 501 goods for 3,000 + 1,667,000 = 1,670,000, about 3,333 each. The
      // cost follows all that was brought, though no more than two are left on the shelf.
      await typed(2, 4_000)
      await bill(1, true, { unitCost: 3_000 })
      await bill(500, true, { id: 'next', unitCost: 3_334 })
    },
  },
  {
    what: 'another bill is deleted that had been there when the goods of this one were found',
    leaves: { stock: 3, cost: 1_600, surplus: 0 },
    async play() {
      // The 20 of the other bill leave together with their cost of 2,200. What remains are the
      // three that the bill of 100 covers, at its 1,600.
      await typed(3, 1_800)
      await bill(20, false, { id: 'other', unitCost: 2_200 })
      await bill(100, true, { unitCost: 1_600 })
      await deletePurchase('other')
    },
  },
  {
    what: 'goods that were typed at another cost come on top of a late bill',
    leaves: { stock: 100, cost: 120, surplus: 0 },
    async play() {
      // Sixty at 80 and forty new ones at 180 are 4,800 + 7,200 = 12,000, or 120 for each of the
      // hundred.
      await typed(0, 80)
      await typed(60, 80)
      await bill(40, false, { unitCost: 180 })
    },
  },
  {
    what: 'they were left alone for a while, and cost less by then than a late bill tells',
    leaves: { stock: 36, cost: 200, surplus: 0 },
    async play() {
      await seed({ catalog: [{ ...known, createdAt: uncosted.createdAt }] })
      await sell(36)
      // While tracking is off nobody keeps the quantity, and the 36 typed afterwards start with a
      // cost of 200. The bill of 800 is from before that and must not reach them.
      await saveProduct({ id: productId, name: 'ممحاة', trackStock: false })
      await typed(36, 200)
      await bill(24, true, { unitCost: 800 })
    },
  },
  {
    what: 'more were sold than there had been, and a dearer late bill is of some of them',
    leaves: { stock: 1, cost: COST, surplus: 0 },
    async play() {
      // After the sale the stock is at -9, and typing 1 sets it above zero again. The 400 of the
      // bill must not land on the one that is left, which keeps 150.
      await typed(0)
      await sell(9)
      await typed(1)
      await bill(6, true, { unitCost: 400 })
    },
  },
  {
    what: 'they were counted before any cost was known, and the bill is of some',
    leaves: { stock: 60, cost: COST, surplus: 0 },
    async play() {
      await typed(0, 0)
      await counted(60)
      await bill(40)
    },
  },
  {
    what: 'two bills are of goods that were typed one after the other',
    leaves: { stock: 60, cost: COST, surplus: 0 },
    async play() {
      await typed(40)
      await typed(60)
      await bill(40, true, { id: 'first' })
      await bill(20, true, { id: 'next' })
    },
  },
  {
    what: 'the first count of a product had found fewer than its bill has brought',
    leaves: { stock: 40, cost: 100, surplus: 0 },
    async play() {
      // The bill of 60 does not raise a shelf on which the first count had found 40. As it covers
      // all of them, 100 takes the place of the typed 80.
      await countedFirst(40, 80)
      await bill(60, true, { unitCost: 100 })
    },
  },
  {
    what: 'a bill of the day of the first count has brought some',
    leaves: { stock: 60, cost: 125, surplus: 0 },
    async play() {
      await countedFirst(60, 150)
      await bill(30, true, { unitCost: 100, day: isoDay() })
    },
  },
  {
    what: 'a bill of the day of a count has brought more than there was',
    leaves: { stock: 150, cost: 125, surplus: -250 },
    async play() {
      // The books have 100 at 200 and 300 at 100, which is 400 goods for 50,000, or 125 each. The
      // count found 150 of them, so 250 are missing at 125.
      await typed(100, 200)
      await counted(150)
      await bill(300, true, { unitCost: 100, day: isoDay() })
    },
  },
  {
    what: 'more is missing than came with the product, and the cost of a bill is put right',
    leaves: { stock: 40, cost: 100, surplus: -40 },
    async play() {
      // Twenty at 100 and sixty at 500 average 400, and typing 40 loses half of the 80. Once the
      // bill says 100, all 80 had cost 100, so the 40 missing have to be booked anew at 100 too.
      await typed(20, 100)
      await bill(60, false, { unitCost: 500 })
      await typed(40, 400)
      await bill(60, false, { unitCost: 100 })
    },
  },
  {
    what: 'the goods of a bill turn out not to have been there, and were counted since',
    leaves: { stock: 24, cost: 300, surplus: -48 },
    async play() {
      // In the end the 48 typed are 24 at 300 and 24 still at 400, and the second bill brings 24
      // more at 200. That is 21,600 for 72 goods, or 300 each. The count of 24 then lacks 48 of
      // them.
      await typed(12, 400)
      await typed(48, 400)
      await bill(24, true, { id: 'first', unitCost: 300 })
      await bill(36, true, { id: 'next', unitCost: 200 })
      await counted(24)
      await bill(24, false, { id: 'next', unitCost: 200 })
    },
  },
  {
    what: 'a bill in another unit brings more than came with the product',
    leaves: { stock: 1_600, cost: 10, surplus: 0 },
    async play() {
      await typed(160)
      await countAnew(10)
      await bill(2_000, true, { unitCost: 10 })
    },
  },
  {
    what: 'a bill in another unit brings more than a count had found',
    leaves: { stock: 1_600, cost: 12, surplus: -1_150 },
    async play() {
      // The 600 at 15 and the 2,400 billed at 10 are worth 33,000 together. The shelf keeps 1,600
      // at the rounded cost of 12, which is 19,200, and the remaining 13,800 is the loss. The
      // expected -1,150 is this money divided by 12 and no number of goods.
      await typed(60)
      await counted(160)
      await countAnew(10)
      await bill(2_400, true, { unitCost: 10, day: isoDay() })
    },
  },
  {
    what: 'all are counted in another unit after such a bill, and more come',
    leaves: { stock: 2_000, cost: 12.5, surplus: -2_500 },
    async play() {
      // The bill leaves 150 at 125 with 250 missing, and in the new unit that is 1,500 at 12.5
      // with 2,500 missing. The next bill adds 500 at the same cost, so the cost and the loss both
      // stay as they are.
      await typed(100, 200)
      await counted(150)
      await bill(300, true, { unitCost: 100, day: isoDay() })
      await countAnew(10)
      await bill(500, false, { id: 'next', unitCost: 12.5, day: isoDay() })
    },
  },
  {
    what: 'most were sold before another unit was chosen, and their bill tells another cost',
    leaves: { stock: 400, cost: 10, surplus: 0 },
    async play() {
      await typed(100, 200)
      await sell(60)
      await countAnew(10)
      await bill(1_000, true, { unitCost: 10 })
    },
  },
  {
    what: 'all were sold and others bought before another unit was chosen',
    leaves: { stock: 1_000, cost: 8, surplus: 0 },
    async play() {
      // The hundred that the late bill is of were all sold before the others came. Its cost
      // belongs to what was sold, and the thousand on the shelf keep the 8 of their own bill.
      await typed(100, 200)
      await sell(100)
      await bill(100, false, { id: 'next', unitCost: 80, day: isoDay() })
      await countAnew(10)
      await bill(1_000, true, { unitCost: 10 })
    },
  },
  {
    what: 'they were merged with others before another unit was chosen',
    leaves: { stock: 200, cost: 15, surplus: 0 },
    async play() {
      await typed(0, 200)
      await typed(10, 200)
      // The other ten also cost 200, so the merged shelf is 20 at 200, or 200 at 20 in the new
      // unit. The bill covers the hundred that were there first: (100 × 20 + 100 × 10) / 200 = 15.
      await saveProduct({ ...twin, costPrice: 200 })
      await mergeProducts(productId, twin.id)
      await countAnew(10)
      await bill(100, true, { unitCost: 10 })
    },
  },
  {
    what: 'only a bill in another unit tells what they had cost',
    leaves: { stock: 1_000, cost: 10, surplus: 0 },
    async play() {
      await typed(100, 0)
      await countAnew(10)
      await bill(1_000, true, { unitCost: 10 })
    },
  },
  {
    what: 'only a bill in another unit tells what they had cost, which is of a later day',
    leaves: { stock: 600, cost: 10, surplus: 0 },
    async play() {
      // These goods are older than the day of the bill. With a known cost that would speak against
      // it, but here the bill is the only source of a cost, so the 600 are taken to be its goods.
      await seed({ catalog: [uncosted] })
      await countAnew(10)
      await bill(600, true, { unitCost: 10 })
    },
  },
  {
    what: 'the first bill of goods without a cost gets a later day once another has come',
    leaves: { stock: 70, cost: COST, surplus: 0 },
    async play() {
      await seed({ catalog: [uncosted] })
      await bill(60, true, { day: addDays(date, -5) })
      await bill(10, false, { id: 'next' })
      await bill(60)
    },
  },
  {
    what: 'the bill that has told what they cost comes back from the trash in another unit',
    leaves: { stock: 600, cost: COST / 10, surplus: 0 },
    async play() {
      // The bill goes to the trash after the change of unit and still says 60 at 150. Restored, it
      // has to tell 600 goods a cost of 15.
      await seed({ catalog: [uncosted] })
      await bill(60, true)
      await countAnew(10)
      await deletePurchase('bill')
      await nextMoment()
      await restoreBill()
    },
  },
  {
    what: 'the bill that has told what they cost is deleted, and one of fewer typed',
    leaves: { stock: 15, cost: 300, surplus: 5 },
    async play() {
      await typed(10, 0)
      await counted(15)
      await bill(20, true, { unitCost: 100, day: isoDay() })
      // Without its bill nobody knows a cost any more, so the fifteen are worth 0 in the catalogue
      // and in the books. The next bill covers the first ten, and the five that the count had
      // found stay a surplus, now at 300.
      await deletePurchase('bill')
      expect(standing()).toEqual({ stock: 15, shelf: 0, account: 0, surplus: 0 })
      await bill(10, true, { id: 'next', unitCost: 300, day: isoDay() })
    },
  },
  {
    what: 'the bill that has told what they cost is deleted, and they were counted as missing with its own',
    leaves: { stock: -2, cost: 300, surplus: -2 },
    async play() {
      await typed(10, 0)
      await counted(11)
      await bill(2, false, { unitCost: 300 })
      // The count takes everything off, also the two that the bill had brought. Deleting the bill
      // takes these two away again, so the stock ends at -2, and the cost of 300 is kept to value
      // it.
      await counted(0)
      await deletePurchase('bill')
    },
  },
  {
    what: 'another bill in another unit is of goods whose cost the first has told',
    leaves: { stock: 1_000, cost: 13, surplus: 0 },
    async play() {
      await typed(100, 0)
      // The first bill tells its 100 for all hundred goods, also for the fifty it did not bring.
      // In the new unit they are 1,000 at 10, of which the next bill covers 300 at 20: (7,000 +
      // 6,000) / 1,000 = 13.
      await bill(50, true, { id: 'first', unitCost: 100 })
      await countAnew(10)
      await bill(300, true, { unitCost: 20 })
    },
  },
  {
    what: 'a first count had found more than their bill brings, which only came in another unit',
    leaves: { stock: 1_000, cost: 10, surplus: 0 },
    async play() {
      await countedFirst(100, 0)
      await countAnew(10)
      await bill(600, true, { unitCost: 10 })
    },
  },
  {
    what: 'some had gone to a site before their bill was typed',
    leaves: { stock: 150, cost: 150, surplus: 0 },
    async play() {
      await seed({ projects: [aProject({ id: 'villa' })] })
      await typed(100, 200)
      await counted(200)
      // Fifty leave before the cost is settled. The bill makes the average (100 × 200 + 100 × 100)
      // / 200 = 150, and it holds for what went to the site as well as for the 150 left.
      await saveSiteIssue({ projectId: 'villa', direction: 'out', lines: [{ productId, qty: 50 }] })
      await bill(100, true, { unitCost: 100, day: isoDay() })
    },
  },
  {
    what: 'two bills are from before the first count, and another from before the second',
    leaves: { stock: 12, cost: COST, surplus: 0 },
    async play() {
      // Each bill lies before the count that holds its goods: 2 + 2 make up the 4 counted three
      // days ago, and 8 more the 12 counted yesterday. Nothing is left unexplained, and no surplus
      // remains.
      const day = (ago: number) => addDays(isoDay(), -ago)
      await typed(0, 0)
      for (const [stock, ago] of [
        [4, 3],
        [12, 1],
      ] as const) {
        await saveCount([{ productId, counted: stock }], day(ago))
        await nextMoment()
      }
      await bill(2, true, { id: 'first', day: day(5) })
      await bill(2, true, { id: 'second', day: day(4) })
      await bill(8, true, { id: 'third', day: day(2) })
    },
  },
])('has the worth of the shelf in the books where $what', async ({ play, leaves }) => {
  const { stock, cost, surplus } = leaves
  await play()
  // The account is compared apart from the rest, since it may differ by rounding, while the stock,
  // the shelf and the surplus have to be exact.
  const { account, ...others } = standing()
  expect(others).toEqual({ stock, shelf: stock * cost, surplus: surplus * cost })
  // Both are rounded.
  expect(Math.abs(account - stock * cost)).toBeLessThan(2)
  await expectStockToHold()
})

it.each([
  {
    what: 'some were sold before the first count',
    // Eight were sold from an empty shelf and 52 counted afterwards, together the 60 of the bill.
    // So nothing counts as goods he began with, and the eight are an expense at the cost of the
    // bill.
    look: () =>
      typed(0, 0)
        .then(() => sell(8))
        .then(() => counted(52)),
    billed: 60,
    leaves: { shelf: 52 * COST, expense: 8 * COST, first: 0 },
  },
  {
    what: 'all were sold before the first count',
    look: () =>
      typed(0, 0)
        .then(() => sell(3))
        .then(() => counted(0)),
    billed: 3,
    leaves: { shelf: 0, expense: 3 * COST, first: 0 },
  },
  {
    what: 'the second count had found them, and nobody knew a cost',
    // The bill explains the 60 that the second count had found. The first ten remain what he began
    // with, though they take their cost from the bill as well.
    look: () =>
      countedFirst(10, 0)
        .then(() => counted(70))
        .then(() => sell(10)),
    billed: 60,
    leaves: { shelf: 60 * COST, expense: 10 * COST, first: 10 * COST },
  },
  {
    what: 'others were there at half of their cost',
    // Sixty at 150 and sixty at 300 average 225. The 80 left are worth 18,000 and the 40 sold cost
    // 9,000, which together is the 9,000 he began with and the 18,000 of the bill.
    look: () =>
      seed({ catalog: [known] })
        .then(() => counted(120))
        .then(() => sell(40)),
    billed: 60,
    unitCost: 2 * COST,
    leaves: { shelf: 80 * 1.5 * COST, expense: 40 * 1.5 * COST, first: 60 * COST },
  },
])('tells the same of goods where $what, also once the month is closed', async (given) => {
  const { look, billed, unitCost = COST, leaves } = given
  // The costs of sales and the losses are added up, because a correction may be booked as either,
  // and only their sum has to be the same in an open and in a closed month.
  const figures = () => {
    const balances = balancesOf(journalOfLedger(getData()))
    const of = (account: string) => balances.get(account) ?? 0
    const expense = of(ACCOUNT.cogs) + of(ACCOUNT.inventoryLoss)
    return { shelf: of(ACCOUNT.inventory), expense, first: 0 - of(ACCOUNT.openingEquity) }
  }
  // The real clock is kept aside, as the spy below would call itself if it asked Date.now.
  const now = Date.now
  for (const isClosed of [false, true]) {
    await openTestBusiness()
    await look()
    if (isClosed) {
      // The clock moves on a day, so that the day of the sales is yesterday and can be closed. The
      // bill is then dated today, since its usual day lies in the closed time.
      jest.spyOn(Date, 'now').mockImplementation(() => now() + DAY_MS)
      await closeBooks(addDays(isoDay(), -1), [])
    }
    const before = figures()
    await bill(billed, true, { unitCost, day: isClosed ? isoDay() : date })
    expect(figures()).toEqual(leaves)
    await deletePurchase('bill')
    expect(figures()).toEqual(before)
    await restoreBill()
    expect(figures()).toEqual(leaves)
    expect(standing().shelf).toBe(leaves.shelf)
    await expectStockToHold()
  }
})

describe.each([true, false])('a late bill, whose goods were there: %s', (wasThere) => {
  it.each([
    { when: 'before another unit was chosen', before: 1, after: 10 },
    { when: 'in another unit, which was changed back', before: 10, after: 0.1 },
  ])('tells its cost to what was sold $when', async ({ before, after }) => {
    // Plays one story with the unit changed before the sale, after it, or both, and returns
    // balances in money. Quantities and costs are scaled against each other, so the bill is worth
    // 10,000 in any unit and the results can be compared directly.
    const goodsIn = async (unitsBefore: number, unitsAfter: number) => {
      await openTestBusiness()
      await typed(100, 200)
      if (unitsBefore !== 1) await countAnew(unitsBefore)
      await sell(60 * unitsBefore)
      if (unitsAfter !== 1) await countAnew(unitsAfter)
      const units = unitsBefore * unitsAfter
      await bill(100 * units, wasThere, { unitCost: 100 / units })
      const balances = balancesOf(journalOfLedger(getData()))
      return [ACCOUNT.inventory, ACCOUNT.cogs, ACCOUNT.inventoryLoss].map((account) => balances.get(account))
    }
    // The story without any change of unit is the measure. In the second case 10 × 0.1 leads back
    // to the first unit, and the figures must still be the same.
    const always = await goodsIn(1, 1)
    expect(await goodsIn(before, after)).toEqual(always)
  })
})

it.each([
  { what: 'others had brought all that was there', look: () => typed(10), bills: [10, 5], stock: 10 },
  {
    what: 'others had brought all that was counted',
    look: () => countedFirst(10),
    bills: [10, 5],
    stock: 10,
  },
  { what: 'most had been sold by then', look: () => typed(100), bills: [250], stock: 100 },
  {
    what: 'it was typed bit by bit',
    look: () => typed(60).then(() => typed(100)),
    bills: [144],
    stock: 100,
  },
  {
    what: 'more were typed on the next day',
    async look() {
      // These sixty came a day after the bill, and forty more were typed today. The bill of 144
      // takes the sixty as its own, while the forty stay a surplus.
      await seed({ catalog: [{ ...known, createdAt: isoTime(Date.parse(addDays(date, 1))) }] })
      await typed(100)
    },
    bills: [144],
    stock: 100,
    surplus: 40,
  },
])(
  'takes a bill from before the first quantity to be in it where $what',
  async ({ look, bills, stock, surplus = 0 }) => {
    await look()
    // Later bills count as likely too, even when earlier ones have already brought as many as
    // there are: 10 and then 5 for a shelf of 10. Each is saved under its own id, and the shelf
    // must not move.
    for (const [place, qty] of bills.entries()) {
      expect(askedOf(qty)).toMatchObject({ isLikely: true })
      await bill(qty, true, { id: `bill-${place}` })
      expect(standing()).toEqual(worthOf(stock, surplus))
    }
    await expectStockToHold()
  },
)

it('asks of no more goods than were found, and of none that were counted with their bill in the books', async () => {
  await typed(60)
  await counted(160)
  // Asks with a quantity of 1, because the interest is in the answer's own qty: how many found
  // goods no bill has claimed yet.
  const left = (id: string, day = date) => askedOf(1, id, day)?.qty
  expect(left('next', isoDay())).toBe(100)
  expect(left('next', addDays(isoDay(), 1))).toBeUndefined()
  // Seventy of the hundred found are claimed, and thirty are left for the next. Once that one has
  // them too, there is nothing more to ask.
  await bill(70)
  expect(left('next', isoDay())).toBe(30)
  await bill(30, true, { id: 'next' })
  await counted(155)
  expect(left('third', isoDay())).toBeUndefined()
  // The shelf stays at the 155 last counted. Of the hundred found, thirty still have their bill
  // and five were missing at the last count, which leaves a surplus of 65.
  await deletePurchase('bill')
  expect(standing()).toEqual(worthOf(155, 65))
})

it.each([
  { what: 'they were typed with their product', began: date, countedOn: undefined, asked: date },
  { what: 'a count found some missing', began: addDays(date, -1), countedOn: date, asked: date },
  { what: 'they were typed, and counted since', began: date, countedOn: isoDay(), asked: isoDay() },
])('asks of the goods of a late bill from the day on which $what', async ({ began, countedOn, asked }) => {
  await seed({ catalog: [{ ...known, createdAt: isoTime(Date.parse(began)) }] })
  if (countedOn) await saveCount([{ productId, counted: 55 }], countedOn)
  await nextMoment()
  expect(askedOf(20)).toMatchObject({ date: asked, isLikely: false })
  // Typed on its own day, it has mostly brought others.
  expect(askedOf(20, 'next', date, isoTime(Date.parse(date) + 1))).toBeUndefined()
  const { stock } = standing()
  await bill(20)
  expect(standing()).toMatchObject({ stock })
  await expectStockToHold()
})

it.each([0, 1, 5])(
  'asks of the first bill of goods that were typed without a cost %i days before',
  async (ago) => {
    const createdAt = isoTime(Date.now() - ago * DAY_MS - 1)
    const unknown = { ...known, costPrice: 0, costAnchor: { qty: 60, cost: 0 }, createdAt }
    await seed({ catalog: [{ ...known, createdAt }] })
    // With a cost, only a bill of just as many on the same day is likely to be theirs.
    expect(askedOf(60, 'next', isoDay())?.isLikely).toBe(ago === 0 ? true : undefined)
    // Where a cost is known, fifty for a shelf of sixty say nothing. Without a cost the same bill
    // is asked about below, though not as a likely one.
    expect(askedOf(50, 'next', isoDay())).toBeUndefined()
    await seed({ catalog: [unknown] })
    expect(askedOf(60, 'next', isoDay())).toMatchObject({ isLikely: true })
    expect(askedOf(50, 'next', isoDay())).toMatchObject({ isLikely: false })
    const firstDay = addDays(isoDay(), -ago)
    // The one bill is changed three times here. Found, the shelf stays at 60. Brought on top, it
    // is 120. Found again with 120 at 300, it is 60 once more, worth 18,000.
    await bill(60, true, { day: firstDay })
    expect(standing()).toEqual(worthOf(60, 0))
    await bill(60, false, { day: firstDay })
    expect(standing()).toEqual(worthOf(120, 0))
    // He puts right all that he had typed there.
    await bill(120, true, { day: isoDay(), unitCost: 2 * COST })
    expect(standing()).toMatchObject({ stock: 60, shelf: 120 * COST, account: 120 * COST })
    expect(askedOf(60, 'next', isoDay())).toBeUndefined()
    await bill(60, false, { id: 'next', day: firstDay })
    const { stock, shelf, account } = standing()
    expect([stock, account]).toEqual([120, shelf])
    await expectStockToHold()
  },
)

it.each([
  { wasThere: true, stock: 60 },
  { wasThere: false, stock: 120 },
])(
  'leaves it to him whether goods with a cost were on their bill of the same day: $wasThere',
  async (given) => {
    const { wasThere, stock } = given
    await typed(60)
    await bill(60, wasThere, { day: isoDay() })
    expect(standing()).toEqual(worthOf(stock, 0))
    expect(askedOf(60, 'bill', isoDay(), storedRow('purchases', 'bill')?.createdAt)).toBeDefined()
    // Once they have their bill, the next is of others.
    expect(askedOf(60, 'next', isoDay()) === undefined).toBe(wasThere)
    // Both answers have to carry the new price into the books. The averages differ, 300 for 60
    // goods or 225 for 120, so the stock is compared with its number and the account with the
    // shelf.
    await bill(60, wasThere, { day: isoDay(), unitCost: 2 * COST })
    const { stock: left, shelf, account } = standing()
    expect([left, account]).toEqual([stock, shelf])
    await deletePurchase('bill')
    expect(standing()).toEqual(worthOf(60, 0))
    await expectStockToHold()
  },
)

it.each([
  { what: 'raised by hand', ago: 0, look: typed },
  { what: 'raised by hand', ago: 1, look: typed },
  { what: 'raised by hand', ago: 5, look: typed },
  { what: 'found by a count', ago: 1, look: countedAndApproved },
  { what: 'found by a count', ago: 5, look: counted },
])('takes a bill to be of the goods that were $what $ago days before', async ({ ago, look }) => {
  // The bill is dated after the raise, on a day that for most cases is still to come.
  const day = addDays(isoDay(), ago)
  await seed({ catalog: [known] })
  await look(160)
  // Of the 160 forty are sold before the bill, so the later figures are of 120. The surplus of 100
  // still counts those sold.
  await sell(40)
  expect(askedOf(100, 'next', day)).toMatchObject({ isLikely: true })
  await bill(100, false, { day })
  expect(standing()).toEqual(worthOf(220, 100))
  await bill(100, true, { day })
  expect(standing()).toEqual(worthOf(120, 0))
  // Also what was sold by then had cost what the bill tells.
  await bill(100, true, { day, unitCost: 2 * COST })
  // All 160 share one average, sixty at 150 and a hundred at 300, which is 243.75. The 120 left
  // are therefore worth 29,250.
  const worth = (120 * (60 * COST + 100 * 2 * COST)) / 160
  expect(standing()).toEqual({ stock: 120, shelf: worth, account: worth, surplus: 0 })
  await deletePurchase('bill')
  expect(standing()).toEqual(worthOf(120, 100))
  await expectStockToHold()
})

it.each([
  { what: 'brings another quantity', qty: 39 },
  { what: 'comes more than a month later', later: 32 },
  { what: 'follows another', since: () => bill(5, false, { day: isoDay() }) },
  { what: 'comes once the raise was taken back', since: () => typed(60) },
  { what: 'comes after a shortage that was found again', first: () => counted(20), raised: 60 },
])('asks nothing after a raise of a bill that $what', async ({ qty = 40, later = 1, ...play }) => {
  await seed({ catalog: [known] })
  await play.first?.()
  await typed(play.raised ?? 100)
  await play.since?.()
  expect(askedOf(qty, 'next', addDays(isoDay(), later))).toBeUndefined()
})

it.each([
  { what: 'one was gone by then', found: 28, bills: [29], isSame: [false], surplus: -1 },
  { what: 'two bills have brought them', found: 24, bills: [12, 12], isSame: [false, true] },
  { what: 'others came in between', found: 11, others: 45, bills: [11] },
])('asks whether a bill of today is of what a count had found before where $what', async (given) => {
  // In isSame, false stands for an answer without isLikely: the expectation turns it into
  // undefined. Of the 24 found, the first bill of 12 gets no such hint, while the second matches
  // the 12 that are left.
  const { found, others = 0, bills, isSame = [true], surplus = 0 } = given
  await seed({ catalog: [known] })
  await saveCount([{ productId, counted: 60 + found }], date)
  await nextMoment()
  const day = isoDay()
  if (others) await bill(others, false, { id: 'others', day })
  for (const [place, qty] of bills.entries()) {
    const id = `bill-${place}`
    // Of about as many, only he knows.
    expect(askedOf(qty, id, day)).toMatchObject({ date, isLikely: isSame[place] || undefined })
    await bill(qty, true, { id, day })
  }
  // The shelf is what was counted and what the others brought, whatever the bills say. A bill of
  // 29 for 28 found therefore leaves one missing, not one more on the shelf.
  expect(standing()).toEqual(worthOf(60 + found + others, surplus))
  await expectStockToHold()
})

it('asks no second time of as many after a count that had found some of another cause', async () => {
  await seed({ catalog: [known] })
  await counted(84)
  const day = addDays(isoDay(), 1)
  const isAsked = (qty: number, later = 0) => askedOf(qty, 'next', addDays(day, later)) !== undefined
  // Twenty-four were found. Twenty may be among them, forty cannot, and a week later twenty are no
  // longer asked about.
  expect([isAsked(20), isAsked(40), isAsked(20, 7)]).toEqual([true, false, false])
  // The three answers of isLikely: true for exactly as many, undefined for about as many, false
  // for clearly fewer.
  expect([24, 20, 10].map((qty) => askedOf(qty, 'next', day)?.isLikely)).toEqual([true, undefined, false])
  // He says that these twenty were others. That also settles a bill of ten, while one of exactly
  // 24 is still worth a question.
  await bill(20, false, { day })
  // Just as many are more likely to be those.
  expect([isAsked(20), isAsked(10), isAsked(24)]).toEqual([false, false, true])
})

it.each([0, 0.1])(
  'takes goods to be of their first bill that were sold before it, down to the last %d',
  async (left) => {
    await openTestBusiness({ catalog: [aProduct({ id: productId, stock: 0, costPrice: 0 })] })
    // The 8.4 sold come first, and what is left is counted after them. That adds up to 8.4 or 8.5
    // for a bill of 8.6, so goods already sold have to be counted in, and a small difference must
    // not matter.
    await saveInvoice(anInvoiceInput({ date, items: [anInvoiceLine({ productId, qty: 8.4 })] }))
    await nextMoment()
    await saveCount([{ productId, counted: left }], date)
    const product = productNow(productId)
    const found =
      product && foundBefore({ id: 'bill', date }, { product, qty: 8.6 }, getData().stockMoves, isoDay())
    expect(found?.isLikely).toBe(true)
  },
)

it('takes a bill to be of what a count had found also where the month was closed since', async () => {
  await seed({ catalog: [known] })
  await saveCount([{ productId, counted: 160 }], date)
  await nextMoment()
  await seed({ settings: { booksClosedThrough: date } })
  const day = addDays(date, 1)
  const goods = { product: productNow(productId) ?? known, qty: 100 }
  // foundBefore is called directly here, as askedOf does not tell it through which day the books
  // are closed. The count lies on that last closed day and the bill on the day after it.
  const asked = foundBefore({ id: 'bill', date: day }, goods, getData().stockMoves, isoDay(), date)
  expect(asked).toMatchObject({ date, isLikely: true })
  await bill(100, true, { day })
  expect(standing()).toEqual(worthOf(160, 0))
})

it('takes a bill to be of what a count had found on its day, not of as many that were there before', async () => {
  await seed({ catalog: [uncosted] })
  // Sixty were there from the beginning and sixty more were found, so a bill of sixty fits both.
  // The answer has to name the day of the count, which is that of the bill, and not the earlier
  // one.
  await saveCount([{ productId, counted: 120 }], date)
  await nextMoment()
  expect(askedOf(60)).toMatchObject({ date, isLikely: true })
})

it('goes on telling the day on which goods were found once their bill is saved', async () => {
  await seed({ catalog: [uncosted] })
  const asked = askedOf(60, 'bill', isoDay())
  await bill(60, true, { day: isoDay() })
  expect(asked?.date).toBe(addDays(date, -3))
  // Asked again under the id of the saved bill, its own stored answer goes along. Without that the
  // goods would look claimed already, and their first day would be lost from the form.
  expect(askedOf(60, 'bill', isoDay())).toMatchObject({ date: asked?.date, isLikely: true })
})

it('leaves the shelf as it was typed where the first of two bills is deleted, and comes back', async () => {
  await typed(60, 0)
  await bill(40, true, { id: 'first', day: addDays(date, -1) })
  await bill(10)
  // Without the first bill the other one still tells 150, so the sixty keep their cost through the
  // deletion and the restoring.
  for (const step of [() => deletePurchase('first'), restoreBill]) {
    await step()
    await nextMoment()
    expect(standing()).toEqual(worthOf(60, 0))
  }
  await expectStockToHold()
})

it.each([60, 50])(
  'takes a bill for new goods where %i of 60 are sold that were typed without a cost',
  async (sold) => {
    await typed(60, 0)
    await sell(sold)
    expect(askedOf(60, 'next', isoDay())).toMatchObject({ isLikely: false })
  },
)

it('leaves it to him whether the bills of the day of the first count were in it', async () => {
  await countedFirst(60)
  for (const id of ['bill', 'next']) {
    expect(askedOf(30, id, isoDay())).toMatchObject({ isLikely: false })
    await bill(30, true, { id, day: isoDay() })
  }
  // The two bills already make up the sixty of the first count, yet the third is asked about as
  // well. More than was left on the shelf may have come before the count.
  expect(askedOf(30, 'third', isoDay())).toMatchObject({ isLikely: false })
})

it.each([20, 60])('leaves a surplus to the bill that came after the first %i', async (first) => {
  const anchor = { qty: first, cost: COST }
  const createdAt = isoTime(Date.parse(date))
  await seed({ catalog: [{ ...known, stock: first, costAnchor: anchor, createdAt }] })
  await counted(first + 40)
  // The first bill is from the day before the goods were created and belongs to the first
  // quantity. If it used up the forty that the count had found, the bill of today would have
  // nothing to explain.
  for (const [id, day] of [
    ['bill', addDays(date, -1)],
    ['next', isoDay()],
  ] as const) {
    expect(askedOf(40, id, day)).toMatchObject({ isLikely: true })
    await bill(40, true, { id, day })
  }
  expect(standing()).toEqual(worthOf(first + 40, 0))
  await expectStockToHold()
})

it('asks of a late bill also where another has brought all that a count had found', async () => {
  await seed({ catalog: [known] })
  expect(askedOf(20)).toBeUndefined()
  await counted(80)
  await bill(20)
  // The twenty found are claimed, so a bill of today brings others. One from before the count may
  // still be of the other sixty and is asked about, only not as likely.
  expect(askedOf(20, 'next', isoDay())).toBeUndefined()
  expect(askedOf(20)).toMatchObject({ isLikely: false })
  await bill(20, true, { id: 'next' })
  expect(standing().stock).toBe(80)
  await expectStockToHold()
})

/**
 * The balances from all entries up to date, the day through which the cases below close the books.
 * They are compared before and after each play with later bills, so a correction booked into the
 * closed time shows.
 */
const untilClosing = () => balancesOf(journalOfLedger(getData()).filter((entry) => entry.date <= date))

it('lets a forgotten bill from before a closing find its goods, and leaves the closed month as it is', async () => {
  await typed(60)
  await saveCount([{ productId, counted: 160 }], date)
  await nextMoment()
  await seed({ settings: { booksClosedThrough: date } })
  const day = addDays(date, 1)
  const before = untilClosing()
  for (const [qty, surplus] of [
    [100, 0],
    [90, 10],
  ] as const) {
    await bill(qty, true, { day })
    expect(standing()).toEqual(worthOf(160, surplus))
  }
  await bill(90, false, { day })
  expect(standing()).toEqual(worthOf(250, 100))
  await bill(100, true, { day })
  // Ten more than the 160 are typed, and these ten are the surplus from here on.
  await typed(170)
  // The same bill is saved with the books closed and again with them opened, and neither save may
  // move the shelf or the surplus.
  for (const booksClosedThrough of [date, undefined]) {
    await seed({ settings: { booksClosedThrough } })
    await bill(100, true, { day })
    expect(standing()).toEqual(worthOf(170, 10))
  }
  // The hundred of the bill become a surplus again beside the ten typed later, which makes 110.
  await deletePurchase('bill')
  expect(standing()).toEqual(worthOf(170, 110))
  expect(untilClosing()).toEqual(before)
  await expectStockToHold()
})

it.each([0, 60])(
  'leaves each closed month as it is where a count has found a bill in it, and another since: %i typed first',
  async (first) => {
    await typed(first)
    await saveCount([{ productId, counted: 160 }], date)
    await nextMoment()
    const day = addDays(date, 1)
    const closed = () => balancesOf(journalOfLedger(getData()).filter((entry) => entry.date <= day))
    // One bill falls into each stretch: this one before the first closing, the next between the
    // two, and the last after both. With 130 of the 160 billed, the last must not shift what the
    // second closing has fixed.
    await bill(40)
    await seed({ settings: { booksClosedThrough: date } })
    await bill(40, true, { id: 'next', day })
    await seed({ settings: { booksClosedThrough: day } })
    const before = closed()
    await bill(50, true, { id: 'last', day: addDays(day, 1) })
    expect(standing().stock).toBe(160)
    expect(closed()).toEqual(before)
    await expectStockToHold()
  },
)

it('leaves a closed month as it is where its first count has found one bill before the closing and one after', async () => {
  await typed(0)
  await saveCount([{ productId, counted: 160 }], date)
  await nextMoment()
  await bill(100)
  await seed({ settings: { booksClosedThrough: date } })
  const before = untilClosing()
  const next = { id: 'next', day: addDays(date, 1) }
  // With 100 before the closing, the second bill of 80 goes beyond the 160 counted. That must book
  // no shortage, and the shelf stays at 160 throughout.
  for (const step of [() => bill(40, true, next), () => bill(80, true, next), () => deletePurchase('next')]) {
    await step()
    expect(standing()).toEqual(worthOf(160, 0))
    expect(untilClosing()).toEqual(before)
  }
  await expectStockToHold()
})

/** Through yesterday, or only the day passes. */
async function nextDay(isClosed: boolean): Promise<void> {
  // The offset is a plain number, worked out before the spy is set. The mocked clock thus goes on
  // ticking with performance.now, which waiting for the next moment needs, and a second call adds
  // one more day to the first.
  const tomorrow = Date.now() + DAY_MS - performance.now()
  jest.spyOn(Date, 'now').mockImplementation(() => Math.floor(tomorrow + performance.now()))
  if (isClosed) await closeBooks(addDays(isoDay(), -1), [])
}

async function takeBack(qty: number): Promise<void> {
  // Takes the goods from the first line of the first invoice in the store, so a case has to have
  // sold something before it calls this.
  const [{ id: invoiceId = '' } = {}] = getData().invoices ?? []
  const allocations = [{ invoiceId, lineIndex: 0, qty }]
  await createCustomerReturn({ customerId: undefined, customerName: '' }, { allocations })
  await nextMoment()
}

const billToday = (qty: number, unitCost = COST) => bill(qty, true, { unitCost, day: isoDay() })

describe.each([false, true])('goods without a cost, where the books are closed meanwhile: %s', (isClosed) => {
  it.each([
    {
      what: 'sold of what came with their product',
      async play() {
        // All figures of these cases are in goods, as money is divided by COST: of the six billed
        // four are left and two spent, and nothing was there without a bill.
        await typed(6, 0)
        await sell(2)
        await nextDay(isClosed)
        await billToday(6)
      },
      leaves: { stock: 4, spent: 2, had: 0 },
    },
    {
      what: 'sold before and after, and one comes back',
      async play() {
        await typed(6, 0)
        await sell(2)
        await nextDay(isClosed)
        await sell(1)
        await nextDay(false)
        await billToday(6, 2 * COST)
        // Three were sold and one comes back while the bill still has the wrong price. The
        // correction after it has to reach the sold and the returned alike, so that two are spent
        // at 150.
        await takeBack(1)
        await billToday(6)
      },
      leaves: { stock: 4, spent: 2, had: 0 },
    },
    {
      what: 'raised by hand, and some sold',
      async play() {
        await typed(10, 0)
        await nextDay(false)
        // Four come on top of the first ten, and the bill is of these four. The ten remain what he
        // began with, at the cost of the bill, and 10 + 4 is again the 12 left and the 2 sold.
        await typed(14, 0)
        await sell(2)
        await nextDay(isClosed)
        await billToday(4)
      },
      leaves: { stock: 12, spent: 2, had: 10 },
    },
    {
      what: 'sold before any had been typed, and one comes back',
      async play() {
        await typed(0, 0)
        await sell(2)
        await nextDay(isClosed)
        // There is nothing on the shelf to be found, only two sold too many. The bill brings its
        // five: -2 + 5 = 3, and the one taken back makes four.
        await billToday(5)
        await takeBack(1)
      },
      leaves: { stock: 4, spent: 1, had: 0 },
    },
    {
      what: 'billed before the closing at a wrong price',
      async play() {
        await typed(6, 0)
        await sell(2)
        await nextDay(false)
        await billToday(6, 2 * COST)
        if (isClosed) await closeBooks(addDays(isoDay(), -1), [])
        // The price is put right after the day of the sale was closed with the wrong one in it.
        // The total spent must come out the same as if the books had stayed open.
        await billToday(6)
      },
      leaves: { stock: 4, spent: 2, had: 0 },
    },
  ])(
    'are an expense once they are gone, and no less of what he began with: $what',
    async ({ play, leaves }) => {
      await play()
      const balances = balancesOf(journalOfLedger(getData()))
      const worth = (...accounts: string[]) => sumOf(accounts, (id) => balances.get(id) ?? 0) / COST
      const { stock, shelf, account } = standing()
      expect([shelf, account]).toEqual([stock * COST, stock * COST])
      const spent = worth(ACCOUNT.cogs, ACCOUNT.inventoryLoss)
      expect({ stock, spent, had: 0 - worth(ACCOUNT.openingEquity) }).toEqual(leaves)
      await expectStockToHold()
    },
  )
})

describe('closed sales that have followed the first bill of their goods', () => {
  const accounts = () => Object.fromEntries(balancesOf(journalOfLedger(getData())))
  const closeYesterday = () => closeBooks(addDays(isoDay(), -1), [])

  it('have its cost taken back while it is gone, or was of other goods', async () => {
    await typed(6, 0)
    await sell(2)
    await nextDay(false)
    await billToday(6)
    await closeYesterday()
    // Everything in the books with the bill in place, account by account. Each way back to the
    // bill further down has to reach exactly these figures.
    const [billed, before] = [standing(), accounts()]
    const leaves = { stock: 4, shelf: 0, account: 0 }
    await deletePurchase('bill')
    expect(standing()).toMatchObject(leaves)
    await restoreBill()
    expect([standing(), accounts()]).toEqual([billed, before])
    // If the six came on top, the shelf is 4 + 6 = 10, all at 150. The other answer afterwards has
    // to undo this without a trace.
    await bill(6, false, { day: isoDay() })
    expect(standing()).toMatchObject({ stock: 10, shelf: 10 * COST, account: 10 * COST })
    await billToday(6)
    expect([standing(), accounts()]).toEqual([billed, before])
    // The app is shut down right after.
    jest.spyOn(followUps, 'followUpsOf').mockReturnValueOnce([])
    await deletePurchase('bill')
    // The deletion ran without its follow-ups. These two runs have to catch up on it, first the
    // counts and then the costs of what was sold.
    await settleCounts()
    await putLateSoldCosts()
    expect(standing()).toMatchObject(leaves)
    await nextMoment()
    await bill(6, true, { id: 'again', day: isoDay() })
    expect([standing(), accounts()]).toEqual([billed, before])
    await deleteProducts([productId])
    // The product is gone by now, and taking its bill away must still leave nothing on the
    // inventory account.
    await deletePurchase('again')
    expect(standing()).toMatchObject({ shelf: 0, account: 0 })
    await expectStockToHold()
  })

  it.each(['bill', 'next'])(
    'keep a cost that somebody had typed on one, where this is deleted: %s',
    async (id) => {
      await typed(6, 0)
      await sell(1)
      // Somebody tells 100 for the one sale so far. That cost is his own and no bill's, so it has
      // to outlast the deletion: the account stays at -100, and the sales without a cost add
      // nothing to it.
      await applyCostToPastSales(productId, 100)
      await sell(1)
      await nextDay(false)
      await bill(6, id === 'bill', { id, day: isoDay() })
      await closeYesterday()
      await deletePurchase(id)
      for (const step of [putLateSoldCosts, () => sell(1)]) {
        await step()
        expect(standing()).toMatchObject({ shelf: 0, account: -100 })
      }
    },
  )
})

/**
 * Takes the bills out of the trash and leaves all else in it, such as products that a case has
 * deleted.
 */
const restoreBill = async () => restoreTrash((await storedTrash()).filter(({ kind }) => kind === 'purchase'))

/**
 * Another product to merge with, under the same name and with a cost of its own. Cases overwrite
 * its stock or cost where they need others.
 */
const twin = { id: 'rubbers', name: 'ممحاة', trackStock: true, stock: 10, costPrice: COST }

describe.each([
  { what: 'counted', look: () => typed(60).then(() => counted(160)) },
  { what: 'typed with its product', look: () => typed(160) },
])('a shelf that was $what', ({ look }) => {
  it.each([
    { since: 'is counted in another unit', change: countByTheDozen },
    { since: 'took over another', change: () => mergeProducts(productId, twin.id), part: twin.id },
    { since: 'was taken over by another', change: () => mergeProducts(twin.id, productId), part: productId },
  ])('stays as it is where it $since, whatever becomes of the bill', async ({ change, part }) => {
    await look()
    await saveProduct(twin)
    await bill(100)
    // The worth of both products: 160 and 10 at 150 are 25,500. It has to survive the change and
    // all that happens to the bill after it.
    const worth = standing().shelf
    await change()
    await nextMoment()
    const shelves = () => getData().catalog?.map(({ id, stock }) => [id, stock])
    const before = shelves()
    // The bill dates from before the change, so it goes on being typed in its old unit and for its
    // old product, and the shelves must not follow its quantity.
    for (const step of [() => bill(90), () => deletePurchase('bill'), restoreBill]) {
      await step()
      await nextMoment()
      expect(shelves()).toEqual(before)
      expect(standing()).toMatchObject({ shelf: worth, account: worth })
    }
    // A merge is taken back here. After a change of unit the old bill is instead typed in the new
    // unit, 1,200 at 12.5, and has to be refused.
    if (part) await undoMergeOf(part)
    else await expect(bill(1_200, true, { unitCost: COST / 12 })).rejects.toThrow('بالوحدة القديمة')
    await deletePurchase('bill')
    expect(standing()).toMatchObject({ shelf: worth, account: worth })
    await expectStockToHold()
  })
})

describe.each([
  { how: 'typed', look: typed },
  { how: 'counted', look: countedFirst },
])('goods that were first $how, and merged since', ({ look }) => {
  // Ten billed at 80 are 800 in each case. The others add five at their own 40, or five at the 70
  // of the first goods where they had no cost: 800 + 350 = 1,150.
  it.each([
    { others: 'that were never there', worth: 800 },
    { others: 'that were never there, and stay', keep: twin.id, worth: 800 },
    { others: 'that cost less', stock: 5, cost: 40, worth: 1_000 },
    { others: 'without a cost', stock: 5, first: 70, worth: 1_150 },
  ])('are asked of beside others $others', async ({ keep, stock = 0, cost = 0, first = 0, worth }) => {
    await look(10, first)
    await saveProduct({ ...twin, stock, costPrice: cost })
    const shelves = () => getData().catalog?.map((product) => [product.id, product.stock])
    const apart = shelves()
    const drop = keep ? productId : twin.id
    await mergeProducts(keep ?? productId, drop)
    await nextMoment()
    const day = first ? date : isoDay()
    const said = (wasThere: boolean) => bill(10, wasThere, { unitCost: 80, day, product: keep })
    // The answer goes back and forth on the merged product. Only the ten of the bill may come and
    // go, and the second yes has to give the same worth as the first.
    for (const [wasThere, left] of [
      [true, 10 + stock],
      [false, 20 + stock],
      [true, 10 + stock],
    ] as const) {
      await said(wasThere)
      const [merged] = getData().catalog ?? []
      expect(merged?.stock).toBe(left)
      if (wasThere) expect(standing()).toMatchObject({ shelf: worth, account: worth, surplus: 0 })
    }
    // Taking the merge back has to give each product the stock it had before, though the bill was
    // typed in between.
    await undoMergeOf(drop)
    expect(shelves()).toEqual(apart)
    const { shelf, account } = standing()
    expect(account).toBe(shelf)
    await expectStockToHold()
  })
})

describe('an old bill of goods that were partly sold, and merged, before it was typed', () => {
  // Plays the steps in a new business of their own, so that two orders of the same steps can be
  // compared by their closing figures.
  async function figuresAfter(steps: readonly (() => Promise<unknown>)[]) {
    await openTestBusiness()
    for (const step of steps) {
      await step()
      await nextMoment()
    }
    const balances = balancesOf(journalOfLedger(getData()))
    const worth = (...accounts: string[]) => sumOf(accounts, (id) => balances.get(id) ?? 0)
    return {
      shelf: stockValue(getData().catalog),
      account: worth(ACCOUNT.inventory),
      had: 0 - worth(ACCOUNT.openingEquity),
      // What had been sold by the merge keeps its cost, and what that lacks is booked beside it.
      spent: worth(ACCOUNT.cogs, ACCOUNT.inventoryLoss),
    }
  }

  it.each([
    { what: 'as dear as the others' },
    { what: 'as dear as the others, which stay', keep: twin.id },
    { what: 'cheaper than the others', others: 500 },
    { what: 'typed without a cost', cost: 0 },
    { what: 'typed after their product', isLater: true, others: 500 },
  ])('has the worth that it has before the merge where they were $what', async (given) => {
    const { keep = productId, cost: costPrice = 180, others = 180, isLater } = given
    const drop = keep === productId ? twin.id : productId
    const first = { id: productId, name: 'ممحاة', trackStock: true, stock: 1_000, costPrice }
    const begin = [
      ...(isLater ? [() => saveProduct({ ...first, stock: 0 })] : []),
      () => saveProduct(first),
      () => sell(500),
      () => saveProduct({ ...twin, stock: 250, costPrice: others }),
    ]
    const merge = () => mergeProducts(keep, drop)
    const late = (product = productId, unitCost = 240) => bill(1_000, true, { unitCost, product })
    // Of the thousand billed at 240 five hundred are left and five hundred sold, 120,000 each. The
    // 250 others keep their own cost and are all that he began with, 45,000 at a cost of 180.
    const shelf = 500 * 240 + 250 * others
    const right = { shelf, account: shelf, had: 250 * others, spent: 500 * 240 }
    expect(await figuresAfter([...begin, late, merge])).toEqual(right)
    // The bill comes after the merge, first at a wrong price and then at the right one. Both have
    // to lead to the figures of a bill that was typed before the merge.
    const merged = [...begin, merge, () => late(keep, 300), () => late(keep)]
    expect(await figuresAfter(merged)).toEqual(right)
    await expectStockToHold()
    if (keep === productId) expect(await figuresAfter([...merged, () => undoMergeOf(drop)])).toEqual(right)
    // Deleting the late bill has to leave the books as if it had never been typed, with the merge
    // still in place.
    const unbilled = await figuresAfter([...begin, merge])
    expect(await figuresAfter([...merged, () => deletePurchase('bill')])).toEqual(unbilled)
  })
})

it('tells also what a count had found of goods without a cost, once their merge is taken back', async () => {
  await typed(10, 0)
  await counted(15)
  await saveProduct({ ...twin, stock: 5, costPrice: 40 })
  await mergeProducts(productId, twin.id)
  await nextMoment()
  await bill(1, false, { unitCost: 80 })
  await undoMergeOf(twin.id)
  // The new one at 80 tells the cost of the ten typed and the five found as well, so 16 × 80 =
  // 1,280. The other product gets its five at 40 back.
  const worth = 16 * 80 + 5 * 40
  expect(standing()).toMatchObject({ stock: 16, shelf: worth, account: worth })
  await expectStockToHold()
})

it.each([
  { what: 'came with their product', look: () => typed(160) },
  { what: 'the first count had found', look: () => countedFirst(160) },
])('finds goods that $what also where they are counted in another unit since', async ({ look }) => {
  await look()
  await bill(40)
  // The unit is changed twice, so the second round is in units of a 144th. What is still unclaimed
  // carries over: 160 - 40 = 120 in the first round and 110 in the second, in old units.
  for (const units of [12, 144]) {
    await countByTheDozen()
    await nextMoment()
    const before = standing()
    expect(askedOf(600)).toMatchObject({
      qty: (units === 12 ? 120 : 110) * units,
      date: isoDay(),
      isLikely: true,
    })
    // The bill is given in old units and typed in those of now, under an id of its own for each
    // round.
    const next = (dozens: number, wasThere = true) =>
      bill(dozens * units, wasThere, { id: `${units}`, unitCost: COST / units })
    for (const step of [() => next(50), () => next(10), () => deletePurchase(`${units}`), restoreBill]) {
      await step()
      await nextMoment()
      expect(standing()).toEqual(before)
    }
    expect(askedOf(600)?.qty).toBe((units === 12 ? 110 : 100) * units)
    // Said to be new, the ten raise the shelf. The last call takes that back and claims them,
    // which is why the next round starts with ten fewer.
    await next(10, false)
    expect(standing().stock).toBe(before.stock + 10 * units)
    await next(10)
  }
  await expectStockToHold()
})

/**
 * The steps of a random history. place picks one of two bills, so found and late often edit the
 * same one and turn its answer around. much sets the quantity and the price together: 3 means 30
 * goods at 150. For a count, place tells whether goods are missing or found.
 */
const WORK = {
  count: (place: number, much: number) => counted(standing().stock + (place ? -much : much * 10)),
  found: (place: number, much: number) => bill(much * 10, true, { id: `bill-${place}`, unitCost: much * 50 }),
  late: (place: number, much: number) => bill(much * 10, false, { id: `bill-${place}`, unitCost: much * 50 }),
  delete: (place: number) => deletePurchase(`bill-${place}`),
  restore: restoreBill,
  unit: countByTheDozen,
  sell: (_: number, qty: number) => sell(qty),
}

it('has the worth of the shelf in the books through any history', () => {
  const step = fc.record({
    does: fc.constantFrom(...(Object.keys(WORK) as (keyof typeof WORK)[])),
    place: fc.nat(1),
    much: fc.integer({ min: 1, max: 6 }),
  })
  const wasFound = (id: string) => storedRow('purchases', id)?.items[0]?.foundAt !== undefined
  return fc.assert(
    fc.asyncProperty(
      fc.boolean(),
      fc.array(step, { minLength: 3, maxLength: 10 }),
      async (isCounted, history) => {
        await openTestBusiness()
        await (isCounted ? countedFirst(60) : typed(60))
        for (const { does, place, much } of history) {
          const id = `bill-${place}`
          const before = standing().stock
          // Both facts must be read before the step, as it may rewrite or remove the bill. A bill
          // that had brought its goods takes them off the shelf when it turns into a found one, so
          // the stock may change then.
          const wasLate = storedRow('purchases', id) !== undefined && !wasFound(id)
          const isUndone = does === 'delete' && wasFound(id)
          // A refusal is a fair answer to a senseless step, and the history goes on. Any other
          // error fails the run.
          await WORK[does](place, much).catch((error) => {
            if (!(error instanceof LedgerRefusal)) throw error
          })
          await nextMoment()
          const { stock, shelf, account } = standing()
          // The rule behind all these cases: saving or deleting a bill whose goods were there
          // leaves the stock alone.
          if (isUndone || (does === 'found' && wasFound(id) && !wasLate)) expect(stock).toBe(before)
          // An average is rounded each time that goods come in.
          expect(Math.abs(shelf - account)).toBeLessThan(5 * (history.length + 2))
        }
        await expectStockToHold()
      },
    ),
    { numRuns: 30 },
  )
})

it('leaves the others their cost where all were counted in another unit before their bill', async () => {
  // Sixty at 1,800 become 720 at 150 in the new unit, and eighty more are typed on top. The bill
  // tells its 450 for 400 of them, and the other 400 must keep 150, which makes 240,000.
  await typed(60, 12 * COST)
  await countByTheDozen()
  await nextMoment()
  await typed(800)
  await bill(400, true, { unitCost: 3 * COST })
  const worth = 400 * COST + 400 * 3 * COST
  expect(standing()).toMatchObject({ stock: 800, shelf: worth, account: worth })
})
