/** Papers from before a stock count that are corrected after it, once the count has shown that they were wrong. */
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { undoMergeOf } from '@/books/catalogue/merge/unmergeProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { saveClaim } from '@/books/projects/claims'
import { saveSiteIssue } from '@/books/projects/siteIssues'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { type PurchaseDelivery, setPurchaseDelivery } from '@/books/purchases/delivery'
import { deletePurchaseReturn, savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import { convertQuote } from '@/books/sales/copyInvoice'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { voidSale } from '@/books/sales/voidSale'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { nextMoment } from '@/books/testing/nextMoment'
import { sellAtTill } from '@/books/till/sellAtTill'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { aProject } from '@/core/projects/testing/fixtures'
import { stockValue } from '@/core/reports/stockFigures'
import type { InvoiceLine } from '@/core/sales/invoice'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { foundBefore } from '@/core/stock/foundGoods'
import { aBatch, aProduct, aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { EMPTY_CART } from '@/core/till/cart'
import { addProduct } from '@/core/till/cartLines'
import { addDays, DAY_MS, type IsoTime, isoDay, isoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { batchesLeftNow } from '@/store/views/kept/batches'
import { momentNow, saveCount } from './adjustments'
import { deleteProduction } from './deleteProduction'
import { type FoundDifference, onFoundDifferences } from './foundDifferences'
import { saveProduction } from './production'
import { leaveAsFound } from './settleCounts'
import { writeOffExpired, writeOffStock } from './writeOffs'

const productId = 'rice'
/**
 * Papers get this day unless a test says otherwise, so that they are older than a count made
 * today.
 */
const yesterday = addDays(isoDay(), -1)
/**
 * Rice has one cost nearly throughout, which lets `standing` turn an amount in the accounts back
 * into a number of units.
 */
const COST = 100

/** Nobody types two saves in one millisecond. */

const GOODS: Partial<InvoiceLine> = { productId, costAtSale: COST }

/**
 * The default id makes a second call correct the first sale instead of adding another. An empty
 * `sold` leaves a line that names no product, and such a line moves nothing on the shelf.
 */
const sell = (qty: number, date = yesterday, id = 'sale', sold = GOODS) =>
  saveInvoice(
    anInvoiceInput({
      id,
      customerId: undefined,
      customerName: '',
      date,
      items: [anInvoiceLine({ ...sold, qty })],
    }),
  )

/**
 * Like `sell`, this replaces the bill of the same id. `foundAt` is the time of the count that had
 * already found these goods; without it the bill brings them in as new ones.
 */
const buy = (qty: number, foundAt?: IsoTime, date = yesterday) =>
  savePurchase(
    aPurchase({
      id: 'bill',
      date,
      items: [aPurchaseItem({ productId, qty, unitCost: COST, foundAt })],
      goodsTotal: qty * COST,
      createdAt: undefined,
    }),
  )

/** Their bill asks whether they had been counted. */
function buyCounted(qty: number) {
  // `foundBefore` looks for an earlier count that could have included this quantity, and its time
  // goes onto the line. Where it finds none, this is a plain `buy`.
  const product = productNow(productId)
  const bill = { id: 'bill', date: yesterday }
  return buy(qty, product && foundBefore(bill, { product, qty }, getData().stockMoves, isoDay())?.at)
}

const count = (counted: number) => saveCount([{ productId, counted }])

const restore = async () => restoreTrash(await storedTrash())

/**
 * Takes the first return among the invoices, so it suits tests that hold one return at a time.
 * Without a return it gives an empty id.
 */
const returnId = () => getData().invoices?.find(({ type }) => type === 'return')?.id ?? ''

/**
 * Steps are looked up by name, so that the tables can hold whole histories as plain data. The
 * runner passes a quantity to each of them, and the deletions ignore it.
 */
const STEPS = {
  sell,
  // The id stays `sale`, so after a sale of yesterday this moves that same sale to today.
  sellToday: (qty: number) => sell(qty, isoDay()),
  sellByName: (qty: number) => sell(qty, yesterday, 'sale', {}),
  sellByNameToday: (qty: number) => sell(qty, isoDay(), 'sale', {}),
  buy: (qty: number) => buy(qty),
  buyToday: (qty: number) => buy(qty, undefined, isoDay()),
  buyCounted,
  count,
  restore,
  unsell: () => deleteInvoice('sale'),
  // A second sale under its own id, which stays when `sale` is corrected or deleted.
  sellOther: (qty: number) => sell(qty, yesterday, 'other'),
  unsellOther: () => deleteInvoice('other'),
  unbuy: () => deletePurchase('bill'),
  // Gives the quantity through the product's form and not through a count. The tables expect such
  // a quantity to be treated as a look at the shelf as well.
  type: (stock: number) =>
    saveProduct({ id: productId, name: 'أرز', trackStock: true, stock, costPrice: COST }),
  // Changes the unit, with `unitsInOne` new units in an old one: 20 on the shelf become 10 with
  // 0.5, and 10 become 100 with 10. What the goods are worth stays the same.
  recount: (unitsInOne: number) =>
    saveProduct({ id: productId, name: 'أرز', unit: `وحدة ${unitsInOne}` }, undefined, { unitsInOne }),
}

type Step = readonly [keyof typeof STEPS, number?]

/**
 * Gives the shelf of one product, and beside it what counts have found in all, in units at `COST`:
 * more than the books had is positive, less is negative. Counting 15 where the books have 20 gives
 * [15, -5]. The second number comes from an account of the whole business, so it includes the
 * differences of other products.
 */
function standing(id = productId) {
  const balances = balancesOf(journalOfLedger(getData()))
  // Checked at each call, so a step that moves goods without their worth fails here, even where
  // the number of goods is right.
  expect(balances.get(ACCOUNT.inventory)).toBe(stockValue(getData().catalog))
  // Subtracting from 0 avoids a negative zero, which `toEqual` would tell apart from 0.
  return [productNow(id)?.stock, 0 - (balances.get(ACCOUNT.inventoryLoss) ?? 0) / COST]
}

/**
 * Waits after each step, so that the next one is written at a later time. Which paper is older
 * than which count is decided by such times.
 */
async function inTurn(...steps: readonly (() => Promise<unknown>)[]): Promise<void> {
  for (const step of steps) {
    await step()
    await nextMoment()
  }
}

/**
 * Holds the latest report of differences that nobody has answered yet. A new report replaces it
 * and is not added to it.
 */
let asked: readonly FoundDifference[] = []

/** He only puts the paper right, and no goods have moved. */
async function saysSo(): Promise<void> {
  const found = asked
  // Emptied before the answer is given, so that a report made while the answer is being saved is
  // not wiped out afterwards.
  asked = []
  // Does nothing where nothing was asked, which lets a test call it after each step without
  // knowing whether there was a question.
  if (found.length > 0) await leaveAsFound(found)
}

beforeEach(() => {
  asked = []
  onFoundDifferences((found) => {
    asked = found
  })
  // Each test starts with 20 at a cost of 100, on which the figures below are built unless a test
  // opens another business.
  return openTestBusiness({
    catalog: [aProduct({ id: productId, stock: 20, costPrice: COST, costAnchor: { qty: 20, cost: COST } })],
  })
})

// `leaves` has one pair from `standing` for each step, read after his answer. In the first case 10
// are sold and 20 counted, so the count has found 10 too many. Deleting the sale would make the
// shelf 30; his answer takes it back to 20, and the count has found nothing any more: [20, 0].
// Restoring the sale brings the difference of 10 back.
it.each<{ what: string; steps: readonly Step[]; leaves: readonly (readonly [number, number])[] }>([
  {
    what: 'a sale typed twice',
    steps: [['sell', 10], ['count', 20], ['unsell'], ['restore'], ['unsell']],
    leaves: [
      [10, 0],
      [20, 10],
      [20, 0],
      [20, 10],
      [20, 0],
    ],
  },
  {
    what: 'a bill typed twice',
    steps: [['buy', 10], ['count', 20], ['unbuy'], ['restore']],
    leaves: [
      [30, 0],
      [20, -10],
      [20, 0],
      [20, -10],
    ],
  },
  {
    what: 'a quantity',
    steps: [['buy', 10], ['count', 28], ['buy', 8], ['buy', 9], ['unbuy'], ['restore']],
    leaves: [
      [30, 0],
      [28, -2],
      [28, 0],
      [28, -1],
      [28, 8],
      [28, -1],
    ],
  },
  {
    what: 'a forgotten sale',
    steps: [['count', 15], ['sell', 5], ['sell', 4], ['unsell'], ['restore']],
    leaves: [
      [15, -5],
      [15, 0],
      [15, -1],
      [15, -5],
      [15, -1],
    ],
  },
  {
    what: 'a late sale whose typed line gets its product',
    steps: [['count', 15], ['sellByName', 5], ['sell', 5], ['sell', 4], ['unsell'], ['restore']],
    leaves: [
      [15, -5],
      [15, -5],
      [15, 0],
      [15, -1],
      [15, -5],
      [15, -1],
    ],
  },
  {
    what: 'a sale of today whose typed line gets its product',
    steps: [
      ['sellByNameToday', 2],
      ['count', 18],
      ['sellToday', 2],
      ['sellToday', 1],
      ['unsell'],
      ['restore'],
    ],
    leaves: [
      [20, 0],
      [18, -2],
      [18, 0],
      [18, -1],
      [18, -2],
      [18, -1],
    ],
  },
  {
    what: 'a forgotten sale, and then a forgotten bill',
    steps: [
      ['count', 15],
      ['sell', 12],
      ['buyCounted', 7],
    ],
    leaves: [
      [15, -5],
      [15, 7],
      [15, 0],
    ],
  },
  {
    what: 'a forgotten bill, and then a forgotten sale',
    steps: [
      ['count', 15],
      ['buyCounted', 7],
      ['sell', 12],
    ],
    leaves: [
      [15, -5],
      [15, -12],
      [15, 0],
    ],
  },
  {
    what: 'a bill deleted by mistake',
    steps: [['buy', 10], ['unbuy'], ['count', 30], ['restore']],
    leaves: [
      [30, 0],
      [20, 0],
      [30, 10],
      [30, 0],
    ],
  },
  {
    what: 'a bill that he types again',
    steps: [['buy', 10], ['count', 27.8], ['unbuy'], ['buyCounted', 8]],
    leaves: [
      [30, 0],
      [27.8, -2.2],
      [27.8, 7.8],
      [27.8, -0.2],
    ],
  },
  {
    what: 'a sale, with the quantity typed since',
    steps: [['sell', 10], ['type', 20], ['unsell'], ['restore']],
    leaves: [
      [10, 0],
      [20, 10],
      [20, 0],
      [20, 10],
    ],
  },
  {
    what: 'a bill, with the quantity typed since',
    steps: [['buy', 10], ['type', 20], ['unbuy'], ['restore']],
    leaves: [
      [30, 0],
      [20, -10],
      [20, 0],
      [20, -10],
    ],
  },
  {
    what: 'a sale, with other units since its count',
    steps: [
      ['sell', 10],
      ['count', 20],
      ['recount', 0.5],
      ['unsell'],
      ['restore'],
      ['recount', 10],
      ['unsell'],
    ],
    leaves: [
      [10, 0],
      [20, 10],
      [10, 10],
      [10, 0],
      [10, 10],
      [100, 10],
      [100, 0],
    ],
  },
  {
    what: 'a quantity, with another unit since its count',
    steps: [
      ['sell', 10],
      ['count', 20],
      ['recount', 0.5],
      ['sell', 2],
    ],
    leaves: [
      [10, 0],
      [20, 10],
      [10, 10],
      [10, 2],
    ],
  },
  {
    what: 'a sale typed twice that had hidden a theft from the count',
    steps: [['sell', 10], ['count', 10], ['unsell'], ['restore']],
    leaves: [
      [10, 0],
      [10, 0],
      [10, -10],
      [10, 0],
    ],
  },
  {
    what: 'a sale of one that he types anew today after a count that agreed',
    steps: [['sellToday', 1], ['count', 19], ['unsell'], ['sellToday', 1]],
    leaves: [
      [19, 0],
      [19, 0],
      [19, -1],
      [19, 0],
    ],
  },
  {
    what: 'a sale typed too small, and then one typed twice that had hidden it from the count',
    steps: [['sell', 3], ['sellOther', 2], ['count', 15], ['sell', 5], ['unsellOther']],
    leaves: [
      [17, 0],
      [15, 0],
      [15, 0],
      [13, 0],
      [15, 0],
    ],
  },
  {
    what: 'a sale typed twice, once he has typed a bill of the day of the count anew',
    steps: [['sellOther', 2], ['buyToday', 10], ['count', 28], ['unbuy'], ['buyToday', 10], ['unsellOther']],
    leaves: [
      [18, 0],
      [28, 0],
      [28, 0],
      [18, 0],
      [28, 0],
      [28, -2],
    ],
  },
  {
    what: 'a sale that he types anew after a count that agreed, and deletes in another unit',
    steps: [['sell', 4], ['count', 16], ['sellOther', 4], ['recount', 10], ['unsell']],
    leaves: [
      [16, 0],
      [16, 0],
      [12, 0],
      [120, 0],
      [160, 0],
    ],
  },
  {
    what: 'a bill that he types anew after a count that agreed',
    steps: [['buy', 10], ['count', 30], ['unbuy'], ['buyCounted', 10]],
    leaves: [
      [30, 0],
      [30, 0],
      [20, 0],
      [30, 0],
    ],
  },
])('leaves the shelf as it was found where he corrects $what', async ({ steps, leaves }) => {
  const seen = []
  for (const [does, qty = 0] of steps) {
    await STEPS[does](qty)
    // The answer comes before the wait, so that the next step is written later than the answer
    // too.
    await saysSo()
    await nextMoment()
    seen.push(standing())
  }
  // Compared as a whole at the end, so that a failure shows the full course and not just the step
  // that went wrong.
  expect(seen).toEqual(leaves)
  await expectStockToHold()
})

it('asks nothing of a return that he types anew after a count that agreed', async () => {
  const bringBack = () =>
    createCustomerReturn(
      { customerName: '' },
      { date: yesterday, allocations: [{ invoiceId: 'sale', lineIndex: 0, qty: 4 }] },
    )
  await sell(10)
  await bringBack()
  // The books have 20 - 10 + 4 = 14, so this count agrees and leaves no difference that could
  // explain a missing return.
  await count(14)
  await nextMoment()
  await deleteInvoice(returnId())
  await bringBack()
  // Nothing is answered in between. The return has the same goods and day as the deleted one, so
  // the shelf has to come back to 14 by itself.
  expect(asked).toEqual([])
  expect(standing()).toEqual([14, 0])
})

it('lets a bill tell what the first goods had cost, and not what a count that agreed has found', async () => {
  // Neither the price nor the anchor knows a cost, so these 20 are goods whose bill may still
  // come.
  const uncosted = { costPrice: 0, costAnchor: { qty: 20, cost: 0 }, createdAt: isoTime() }
  await seed({ catalog: [aProduct({ id: productId, stock: 20, ...uncosted })] })
  await sell(2)
  await count(18)
  const goods = { product: productNow(productId) ?? aProduct(), qty: 12 }
  const bill = { id: 'bill', date: isoDay() }
  // The count of 18 agreed with 20 - 2 and found nothing. The answer is therefore about the 20
  // that the product began with, neither the 18 counted nor the 12 on the bill.
  expect(foundBefore(bill, goods, getData().stockMoves, isoDay())).toMatchObject({ qty: 20 })
})

it('finds nothing of a late bill among first goods that were put right to none', async () => {
  const id = await saveProduct({ name: 'زيت', trackStock: true, stock: 3, costPrice: COST })
  await nextMoment()
  // `isMistyped` says that the 3 were a slip and had not been there. No first goods are left among
  // which the 7 of a late bill could have been.
  await saveProduct({ id, name: 'زيت', stock: 0 }, '', { isMistyped: true })
  const goods = { product: productNow(id) ?? aProduct(), qty: 7 }
  const bill = { id: 'bill', date: yesterday }
  expect(foundBefore(bill, goods, getData().stockMoves, isoDay())).toBeUndefined()
})

describe('where the count of a shelf that is weighed has found next to nothing', () => {
  beforeEach(async () => {
    await sell(3)
    await nextMoment()
    // The books have 17, so the count finds 0.2 missing. That is far less than the sale of 3, and
    // the tests below must not depend on the difference being as large as the paper.
    await count(16.8)
    await nextMoment()
  })

  it('asks of a sale whose quantity was mistyped', async () => {
    await sell(2.5)
    // Half a unit less was sold, which would raise the shelf to 17.3. Once he says that nothing
    // moved, it is 16.8 again, and the count has missed 0.2 + 0.5 = 0.7.
    expect(asked).toMatchObject([{ productId, gain: 0.5 }])
    await saysSo()
    expect(standing()).toEqual([16.8, -0.7])
    await expectStockToHold()
  })

  it('asks of a sale that is deleted, but not where it comes back', async () => {
    await deleteInvoice('sale')
    // This question is left without an answer, so the 3 really go back: 16.8 + 3 = 19.8.
    expect(asked).toMatchObject([{ productId, gain: 3 }])
    expect(standing()).toEqual([19.8, -0.2])
    // Cleared by hand and not through `saysSo`, since an answer would put the shelf back before
    // the sale is restored.
    asked = []
    await restore()
    expect(asked).toEqual([])
    expect(standing()).toEqual([16.8, -0.2])
    await expectStockToHold()
  })

  it.each([
    { what: 'the same', qty: 3, date: yesterday, loss: -0.2 },
    { what: 'another quantity', qty: 2.5, date: yesterday, loss: -0.7 },
    { what: 'another day', qty: 3, date: addDays(yesterday, -1), loss: -0.2 },
  ])(
    'leaves what he counted where a sale is deleted and typed again with $what',
    async ({ qty, date, loss }) => {
      await deleteInvoice('sale')
      await saysSo()
      await nextMoment()
      // The new id makes this another sale for the books. After the deletion the count has missed
      // 3.2; a sale of 2.5 explains that much of it and leaves 0.7, a sale of 3 leaves 0.2.
      await sell(qty, date, 'again')
      await saysSo()
      expect(standing()).toEqual([16.8, loss])
      await expectStockToHold()
    },
  )

  it('leaves both shelves as he counted them where one product replaces the other on a sale', async () => {
    await seed({ catalog: [aProduct({ id: 'tea', stock: 20, costPrice: COST })] })
    await saveCount([{ productId: 'tea', counted: 19.9 }])
    await nextMoment()
    // The same sale now names tea. Rice would rise to 19.8 and tea fall to 16.9, so one answer has
    // to settle two shelves in opposite directions.
    await sell(3, yesterday, 'sale', { ...GOODS, productId: 'tea' })
    await saysSo()
    expect([productId, 'tea'].map((id) => productNow(id)?.stock)).toEqual([16.8, 19.9])
    await expectStockToHold()
  })
})

describe('where a product began without a quantity, and its first count has found 7', () => {
  const back = () =>
    createCustomerReturn({ customerName: '' }, { allocations: [{ invoiceId: 'sale', lineIndex: 0, qty: 2 }] })

  // `gain` is by how much the write alone moves the shelf after the count. From 3 to 72 sold is 69
  // fewer, a restored sale takes its 3 again, and a deleted return takes back its 2.
  it.each([
    { what: 'turns out to have been of cartons', before: () => sell(3), write: () => sell(72), gain: -69 },
    {
      what: 'comes back from the trash',
      before: async () => {
        await sell(3)
        await deleteInvoice('sale')
      },
      write: restore,
      gain: -3,
    },
    {
      what: 'was not returned after all',
      before: async () => {
        await sell(3)
        await back()
      },
      write: () => deleteInvoice(returnId()),
      gain: -2,
    },
  ])('asks what is there where an older sale $what', async ({ before, write, gain }) => {
    // Opened anew with nothing on the shelf, so older sales bring it below zero before the count
    // of 7.
    await openTestBusiness({ catalog: [aProduct({ id: productId, stock: 0, costPrice: COST })] })
    await before()
    await nextMoment()
    await count(7)
    await nextMoment()
    await write()
    expect(asked).toMatchObject([{ productId, gain }])
    await saysSo()
    // Whatever the older sale turns out to be, 7 were seen there, and his answer has to lead back
    // to them.
    expect(productNow(productId)?.stock).toBe(7)
    await expectStockToHold()
  })
})

// The same three papers in different orders. The count of 43 follows a sale of 10 from an empty
// shelf, and deleting that sale must not add its 10 to what was counted.
it.each<{ bill: string; steps: readonly Step[] }>([
  { bill: 'was there', steps: [['count', 43], ['buyToday', 96], ['unsell']] },
  { bill: 'is of an earlier day', steps: [['count', 43], ['buy', 96], ['unsell']] },
  { bill: 'comes later', steps: [['count', 43], ['unsell'], ['buyToday', 96]] },
])(
  'has the worth of a shelf in the books where a sale from before its first count is deleted, and its first bill $bill',
  async ({ steps }) => {
    // No cost is known until the bill comes, so the worth of the 43 depends on how the bill and
    // the deleted sale are taken together.
    await openTestBusiness({ catalog: [aProduct({ id: productId, stock: 0, costPrice: 0 })] })
    await sell(10, yesterday, 'sale', { productId })
    for (const [does, qty = 0] of steps) {
      await nextMoment()
      await STEPS[does](qty)
      await saysSo()
    }
    // The difference is left aside here. The worth that the title speaks of is checked inside
    // `standing`, which compares the account with the value of the shelf.
    const [shelf] = standing()
    expect(shelf).toBe(43 + 96)
    await expectStockToHold()
  },
)

/**
 * The moves of counts that have found a difference. A count that agreed has a quantity of 0 and is
 * left out.
 */
const differencesFound = () =>
  getData().stockMoves?.filter(({ shelfCount, qty }) => shelfCount && qty !== 0) ?? []

it.each([
  { what: 'sale', write: (qty: number) => sell(qty), remove: () => deleteInvoice('sale') },
  { what: 'bill', write: buyCounted, remove: () => deletePurchase('bill') },
])(
  'leaves a shortage what it was where a $what from before two looks at the shelf is deleted and typed anew',
  async ({ write, remove }) => {
    await write(10)
    // Read once the paper is written: 10 after the sale, 30 after the bill. Both looks are set
    // from it, so that the second finds 5 fewer than the first in either case.
    const { stock = 0 } = { ...productNow(productId) }
    const looks = [() => STEPS.type(stock + 20), () => count(stock + 15)]
    // The paper is deleted and typed again after both looks. For the sale the shelf is typed as 30
    // and counted as 25 before that.
    for (const step of [...looks, remove, () => write(10)]) {
      await nextMoment()
      await step()
      await saysSo()
    }
    // The length of the list is compared too, so the shortage of 5 must be the one difference
    // left, with nothing remaining of the deletion or the new paper.
    expect(differencesFound()).toMatchObject([{ qty: -5 }])
    await expectStockToHold()
  },
)

it.each([
  { what: 'a bill', write: buyCounted, came: 'فاتورتها' },
  { what: 'a sale', write: (qty: number) => sell(qty), came: 'حركات أقدم' },
])('says of goods in a typed quantity that $what has told of them since', async ({ write, came }) => {
  await STEPS.type(30)
  await nextMoment()
  await write(10)
  await saysSo()
  // The note says that the goods were counted in a quantity he typed, and ends with what came
  // afterwards: their bill, or older moves.
  expect(differencesFound()).toMatchObject([{ note: `حُسبت في كمية كتبتها، ثم وصلت ${came}` }])
})

it('moves the goods until he says that they have not', async () => {
  await sell(10)
  await nextMoment()
  await count(8)
  await nextMoment()
  await sell(13)
  // Until he answers, the correction from 10 to 13 takes 3 more off the 8 counted.
  expect(standing()).toEqual([5, -2])
  expect(asked).toMatchObject([{ productId, gain: -3 }])
  await saysSo()
  // Now the 3 are given back to the shelf and to the count: -2 + 3 = 1, so it has found one more
  // than the books would have had.
  expect(standing()).toEqual([8, 1])
})

it('asks again of whatever changes on a sale whose goods had been found', async () => {
  await count(15)
  await nextMoment()
  await sell(5)
  // His answer explains the 5 that the count had missed. It is about a sale of 5, and the next
  // change needs an answer of its own.
  await saysSo()
  await nextMoment()
  await sell(8)
  // The three more that were sold leave the shelf, as he has not answered again: 15 - 3 = 12.
  // Deleting the sale then gives back the full 8.
  expect(standing()).toEqual([12, 0])
  await deleteInvoice('sale')
  expect(standing()).toEqual([20, 0])
  await restore()
  expect(standing()).toEqual([12, 0])
  await expectStockToHold()
})

// `write` adds a late paper and `undo` takes it away again. The return is booked against the sale
// `older`, so that it has something to come back from.
it.each<{ what: string; write: () => Promise<unknown>; undo: () => Promise<unknown> }>([
  {
    what: 'production run is deleted',
    write: () => saveProduction({ id: 'run', productId: 'bread', qty: 5, date: yesterday }),
    undo: () => deleteProduction('run'),
  },
  { what: 'sale is deleted', write: () => sell(5), undo: () => deleteInvoice('sale') },
  { what: 'sale is cancelled', write: () => sell(5), undo: () => voidSale('sale', 'مكررة') },
  { what: 'bill is deleted', write: () => buy(5), undo: () => deletePurchase('bill') },
  {
    what: 'return is deleted',
    write: () =>
      createCustomerReturn(
        { customerName: '' },
        { date: yesterday, allocations: [{ invoiceId: 'older', lineIndex: 0, qty: 2 }] },
      ),
    undo: () => deleteInvoice(returnId()),
  },
])('goes back to what he had counted, and asks nothing, where a late $what', async ({ write, undo }) => {
  const bread = { id: 'bread', stock: 10, costPrice: 50, costAnchor: { qty: 10, cost: 50 } }
  await seed({ catalog: [aProduct({ ...bread, recipe: aRecipe({ [productId]: 0.5 }) })] })
  await sell(3, yesterday, 'older')
  await nextMoment()
  // Both shelves get a small difference, 0.5 of rice and 1 of bread, so that the undoing has to
  // keep differences that have nothing to do with the paper.
  await saveCount([
    { productId, counted: 16.5 },
    { productId: 'bread', counted: 9 },
  ])
  await nextMoment()
  await write()
  await nextMoment()
  // What the late paper asks is thrown away without an answer, so its goods do move. The deletion
  // then has to reverse just that, and may not ask by itself.
  asked = []
  await undo()
  expect(asked).toEqual([])
  expect([productId, 'bread'].map((id) => productNow(id)?.stock)).toEqual([16.5, 9])
  await expectStockToHold()
})

it('asks of a sale of today where a form tells of what the count had missed', async () => {
  await count(15)
  await nextMoment()
  const today = isoDay()
  const { lines } = addProduct([], aProduct({ id: productId }), 5)
  // Sold at the till for exactly the 5 that the count has missed, and still no question: such a
  // sale is made there and then, not remembered later in a form.
  await sellAtTill({ cart: { ...EMPTY_CART, lines, customerName: 'سالم' }, tenders: [], taxRate: 0 })
  // Eleven are more than the 5 that are missing, and nothing is asked of them either. The shelf is
  // 15 - 5 - 11 = -1.
  await sell(11, today, 'next')
  expect(asked).toEqual([])
  // These 4.9 could be among the missing 5. After his answer the shelf stays at -1, and 0.1
  // remains unexplained.
  await sell(4.9, today, 'forgotten')
  await saysSo()
  expect(standing()).toEqual([-1, -0.1])
  // With 0.1 left to explain, a further sale of 5 is an ordinary one, so he is not asked.
  await sell(5, today, 'last')
  expect(asked).toEqual([])
  await expectStockToHold()
})

// `counted` already contains what `write` tells later. Of 20, 10 were sold: 4 that came back make
// 14, a cancelled sale makes 20, 3 expired ones leave 7. Among those thrown away another 0.1 is
// gone.
it.each([
  {
    what: 'came back',
    counted: 14,
    write: () =>
      createCustomerReturn(
        { customerName: '' },
        { allocations: [{ invoiceId: 'sale', lineIndex: 0, qty: 4 }] },
      ),
  },
  { what: 'was sold by mistake', counted: 20, write: () => voidSale('sale', 'مكررة') },
  {
    what: 'was thrown away',
    counted: 7.9,
    write: () => writeOffStock({ productId, qty: 2, kind: 'damaged' }),
  },
  {
    what: 'had expired',
    counted: 7,
    write: async () => {
      // The batch is added after the count, so it is its writing off, and not the batch, that has
      // to be matched with what was missing.
      await seed({ batches: [aBatch({ productId, opening: 3, expiresAt: yesterday })] })
      await writeOffExpired()
    },
  },
  {
    what: 'was ordered, and handed over,',
    counted: 6,
    write: () => convertQuote('offer'),
  },
])(
  'leaves the shelf as it was counted yesterday where he writes today what $what before',
  async ({ counted, write }) => {
    await sell(10)
    const items = [anInvoiceLine({ ...GOODS, qty: 4 })]
    await saveInvoice(anInvoiceInput({ id: 'offer', type: 'quote', items, date: isoDay() }))
    await nextMoment()
    // The count stands for yesterday, though it is saved today. What he writes afterwards bears
    // today's date and still tells of goods moved before it.
    await saveCount([{ productId, counted }], yesterday)
    await nextMoment()
    await write()
    await saysSo()
    expect(productNow(productId)?.stock).toBe(counted)
    await expectStockToHold()
  },
)

// Here the numbers would fit: 6 are missing or too many, and the paper is about 4. It was written
// after the count, though, so its goods can't explain what the count found.
it.each([
  {
    what: 'of the goods of an offer',
    counted: 14,
    type: 'quote' as const,
    write: () => convertQuote('paper'),
  },
  {
    what: 'of what comes back of a sale',
    counted: 26,
    type: 'sale' as const,
    write: () =>
      createCustomerReturn(
        { customerName: '' },
        { allocations: [{ invoiceId: 'paper', lineIndex: 0, qty: 4 }] },
      ),
  },
])('asks nothing $what that was written after the count', async ({ counted, type, write }) => {
  await saveCount([{ productId, counted }], yesterday)
  await nextMoment()
  const items = [anInvoiceLine({ ...GOODS, qty: 4 })]
  const walkIn = { customerId: undefined, customerName: '' }
  await saveInvoice(anInvoiceInput({ ...walkIn, id: 'paper', type, items, date: isoDay() }))
  // Drops what saving the paper itself may have asked, since this test is about the step that
  // follows it.
  asked = []
  await nextMoment()
  await write()
  expect(asked).toEqual([])
})

it('asks nothing of a count that was made while what has expired since was still good', async () => {
  const batch = { productId, opening: 3, expiresAt: yesterday }
  await seed({ batches: [aBatch(batch), aBatch({ ...batch, id: 'other' })] })
  const moment = { at: isoTime(Date.now() - 2 * DAY_MS), seen: {} }
  // The count is dated two days ago and finds 6 fewer, just as many as the two batches of 3 hold.
  // They expired a day later, so the fitting number must not lead to a question.
  await saveCount([{ productId, counted: 14, moment }], addDays(isoDay(), -2))
  await nextMoment()
  await writeOffExpired()
  expect(asked).toEqual([])
})

describe('with the goods of a project', () => {
  const project = aProject()
  const items = [aPurchaseItem({ productId, qty: 10, unitCost: COST })]
  const bill = aPurchase({ id: 'bill', projectId: project.id, items, goodsTotal: 10 * COST })
  // The id stays the same, so a second call edits the bill and can turn a delivery to the store
  // into one to the site.
  const buyFor = (delivery: PurchaseDelivery, date = isoDay()) => savePurchase({ ...bill, date, delivery })

  beforeEach(() => seed({ projects: [project] }))

  // Four ways to say that the 10 on the bill had left for the project. After buying them the books
  // have 30 and the count says 20, so each of them explains the whole difference and leaves none.
  it.each([
    {
      what: 'a claim is written',
      write: () => saveClaim(anInvoiceInput({ items: [anInvoiceLine({ ...GOODS, qty: 10 })] }), { project }),
    },
    {
      what: 'their sending is written',
      write: () =>
        saveSiteIssue({ projectId: project.id, direction: 'out', lines: [{ productId, qty: 10 }] }),
    },
    {
      what: 'their bill turns out to have gone to the site',
      write: () => setPurchaseDelivery('bill', project.id, 'site'),
    },
    { what: 'their bill is edited, and sends them to the site', write: () => buyFor('site') },
  ])('leaves the shelf as it was counted today where $what after it', async ({ write }) => {
    await buyFor('store')
    await nextMoment()
    await count(20)
    await nextMoment()
    await write()
    await saysSo()
    expect(standing()).toEqual([20, 0])
    await expectStockToHold()
  })

  it('asks nothing where a late bill has sent them straight to the site', async () => {
    await count(19)
    await nextMoment()
    // These goods don't pass over the shelf at all. The count keeps its shortage of 1, and there
    // is nothing to ask.
    await buyFor('site', yesterday)
    expect(asked).toEqual([])
    expect(standing()).toEqual([19, -1])
  })
})

it('asks of a sale of today for those of its goods alone that were counted since yesterday', async () => {
  await seed({ catalog: [aProduct({ id: 'tea', stock: 20, costPrice: COST })] })
  const moment = { at: isoTime(Date.now() - DAY_MS), seen: {} }
  // The moment is a day back, so the tea was counted before the sale of today was made, and its 5
  // are taken from the 19.
  await saveCount([{ productId: 'tea', counted: 19, moment }], yesterday)
  await count(15)
  await nextMoment()
  const items = [productId, 'tea'].map((id) => anInvoiceLine({ ...GOODS, productId: id, qty: 5 }))
  await saveInvoice(anInvoiceInput({ items, date: isoDay() }))
  await saysSo()
  // Rice was counted today and missed 5, so his answer keeps it at 15. Both products are on one
  // sale, and the answer must not reach the tea.
  expect([productId, 'tea'].map((id) => productNow(id)?.stock)).toEqual([15, 14])
  await expectStockToHold()
})

it('leaves the shelves as they were counted where a production run of today is recorded after it', async () => {
  const made = { stock: 5, costPrice: 125, costAnchor: { qty: 5, cost: 125 } }
  await seed({ catalog: [aProduct({ ...made, id: 'roasted', recipe: aRecipe({ [productId]: 1.25 }) })] })
  // Rice is short by 10.2 and roasted goods are over by 7.9, nearly what a run of 8 takes and
  // makes: 8 × 1.25 = 10 and 8.
  await saveCount([
    { productId, counted: 9.8 },
    { productId: 'roasted', counted: 12.9 },
  ])
  await nextMoment()
  const stocks = () => [productId, 'roasted'].map((id) => productNow(id)?.stock)
  await saveProduction({ productId: 'roasted', qty: 8 })
  // Without an answer the run moves both shelves: 9.8 - 10 and 12.9 + 8.
  expect(stocks()).toEqual([-0.2, 20.9])
  await saysSo()
  expect(stocks()).toEqual([9.8, 12.9])
  await expectStockToHold()
  await saveProduction({ productId: 'roasted', qty: 4 })
  // The first run has explained the differences but for 0.2 and 0.1. This one is therefore new
  // work: it takes 5 of rice and makes 4, with no question.
  expect(asked).toEqual([])
  expect(stocks()).toEqual([4.8, 16.9])
})

describe('with bread of which a run is written on the day on which its quantity was typed', () => {
  const bake = (qty: number) => saveProduction({ productId: 'bread', qty })
  const type = (stock: number, id = 'bread') => saveProduct({ id, name: 'خبز', stock })
  // Without a quantity the bread begins unknown, and the first number he types is what he saw on
  // the shelf. With one, that number has come with the product.
  const begin = (stock?: number) =>
    saveProduct({ id: 'bread', name: 'خبز', trackStock: true, stock, recipe: aRecipe({ [productId]: 0.5 }) })
  const stocks = () => [productId, 'bread'].map((id) => productNow(id)?.stock)

  // `gains` lists what was asked during the whole history, in order. The rice left is 16 by
  // default: 20 less the 4 that go into 8 loaves. In the case of the slip, 80 loaves were booked
  // and 8 typed, so deleting that run asks for -80 before the right one asks for 8.
  it.each<{
    what: string
    live: readonly (() => Promise<unknown>)[]
    gains: readonly number[]
    leavesRice?: number
  }>([
    {
      what: 'a few of them were gone by then',
      live: [() => begin(), () => bake(0.4), () => type(8), () => bake(8)],
      gains: [8],
    },
    { what: 'it had come with its product', live: [() => begin(8), () => bake(8)], gains: [8] },
    {
      what: 'another run was deleted as mistyped',
      live: [
        () => begin(),
        () => saveProduction({ id: 'slip', productId: 'bread', qty: 80 }),
        () => type(8),
        () => deleteProduction('slip'),
        () => bake(8),
      ],
      gains: [-80, 8],
    },
    {
      what: 'what went into it was weighed before',
      live: [() => begin(), () => type(17, productId), () => type(8), () => bake(8)],
      gains: [8],
      leavesRice: 13,
    },
    {
      what: 'what it has left was weighed as well',
      live: [() => begin(), () => type(16, productId), () => type(8), () => bake(8)],
      gains: [-4, 8],
    },
    {
      what: 'they were of two runs',
      live: [() => begin(), () => type(8), () => bake(3), () => bake(5)],
      gains: [3, 5],
    },
    {
      what: 'he had typed those of an earlier run before',
      live: [() => begin(), () => type(5), () => bake(5), () => type(8), () => bake(3)],
      gains: [5, 3],
    },
  ])('leaves as many as he typed, at their cost, where $what', async ({ live, gains, leavesRice = 16 }) => {
    const gained: number[] = []
    for (const step of live) {
      await step()
      // Collected before the answer empties the list, so a step without a question adds nothing.
      gained.push(...asked.map(({ gain }) => gain))
      await saysSo()
      await nextMoment()
    }
    expect(gained).toEqual(gains)
    // The loaves he typed had no cost of their own at first. They take that of the run: half a
    // unit of rice, 50.
    expect(productNow('bread')).toMatchObject({ stock: 8, costPrice: COST / 2 })
    // Compared to the nearest whole, because in the first case another 0.2 of rice has gone into
    // the run of 0.4.
    expect(productNow(productId)?.stock).toBeCloseTo(leavesRice, 0)
    // What the owner had brought in was rice alone.
    expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.openingEquity)).toBe(-20 * COST)
    await expectStockToHold()
  })

  // Here the run is added to what is there, or starts from nothing. With 30 typed and 8 baked
  // there are 38, and with 17 of rice weighed and 4 used there are 13.
  it.each<{ what: string; live: readonly (() => Promise<unknown>)[]; leaves: readonly number[] }>([
    { what: 'he had typed others', live: [() => begin(3)], leaves: [16, 11] },
    { what: 'it had come with more than a run makes', live: [() => begin(30)], leaves: [16, 38] },
    {
      what: 'only what went into it was weighed',
      live: [() => begin(), () => type(17, productId)],
      leaves: [13, 8],
    },
    { what: 'he has taken that back', live: [() => begin(), () => type(8), () => type(0)], leaves: [16, 8] },
  ])('asks nothing where $what', async ({ live, leaves }) => {
    // Nobody answers during the history, so a question from an earlier step would still be in the
    // list at the end.
    for (const step of [...live, () => bake(8)]) {
      await step()
      await nextMoment()
    }
    expect(asked).toEqual([])
    expect(stocks()).toEqual(leaves)
  })
})

it('asks of what he has sent back today, and typed the quantity of what stayed before', async () => {
  await seed({ suppliers: [aSupplier()] })
  // Five fewer than the books have. The return of 5 below explains them, so his answer leaves 15
  // and no difference.
  await STEPS.type(15)
  await nextMoment()
  const items = [{ productId, name: 'أرز', qty: 5, unitCost: COST }]
  await savePurchaseReturn({ date: isoDay(), supplierId: aSupplier().id, items })
  await saysSo()
  expect(standing()).toEqual([15, 0])
  await expectStockToHold()
})

describe('goods that had gone back to their supplier before a count, and are not there any more', () => {
  // Writes a line for each quantity, so 5 and 3 are two lines of one return. The fixed id lets a
  // test delete it by name.
  const sendBack = (qtys: readonly number[], date = yesterday, batchId?: string) =>
    savePurchaseReturn({
      id: 'back',
      date,
      supplierId: aSupplier().id,
      items: qtys.map((qty) => ({ productId, name: 'أرز', qty, unitCost: COST, batchId })),
    })

  beforeEach(() =>
    seed({ suppliers: [aSupplier()], catalog: [aProduct({ id: 'other', stock: 1, costPrice: COST })] }),
  )

  // These returns are dated before the count, which has missed at least as many. In the second
  // half of a history the shelf may be lower than what goes back: after counting 12 and selling 10
  // there are 2, and 8 had gone back.
  it.each<{
    what: string
    steps: readonly Step[]
    back: readonly number[]
    batchId?: string
    leaves: number
  }>([
    { what: 'all', steps: [['count', 0]], back: [20], leaves: 0 },
    { what: 'all, and their quantity was typed', steps: [['type', 0]], back: [20], leaves: 0 },
    {
      what: 'some, and others were sold since',
      steps: [
        ['count', 12],
        ['sellToday', 10],
      ],
      back: [5, 3],
      leaves: 2,
    },
    { what: 'most of a batch', steps: [['count', 5]], back: [15], batchId: 'batch', leaves: 5 },
  ])('leave the shelf as it was found: $what', async ({ steps, back, batchId, leaves }) => {
    // The batch holds all 20, so what had gone back must be taken from the batch as well, down to
    // the 5 that were counted.
    if (batchId) await seed({ batches: [aBatch({ id: batchId, productId, opening: 20 })] })
    for (const [step, qty = 0] of steps) {
      await nextMoment()
      await STEPS[step](qty)
    }
    await nextMoment()
    asked = []
    await sendBack(back, yesterday, batchId)
    // Without these goods the shelf would fall below zero, so the return is matched with the
    // shortage at once, and he is not asked.
    expect(asked).toEqual([])
    expect(standing()).toEqual([leaves, 0])
    if (batchId) expect(batchesLeftNow().get(batchId)).toBe(leaves)
    await expectStockToHold()

    await nextMoment()
    await deletePurchaseReturn('back')
    await saysSo()
    // Deleting the return would bring its goods to the shelf. He says that they are not there, so
    // the shortage which it had explained is back in full, as with 5 + 3 = 8.
    expect(standing()).toEqual([leaves, 0 - sumOf(back, (qty) => qty)])
    await expectStockToHold()
  })

  // Counting 2 misses 18, which is fewer than the 19 to go back. In the second case the goods were
  // seen again by a later count, and in the third they would have to be there today.
  it.each<{ what: string; steps: readonly Step[]; qty: number; date?: string }>([
    { what: 'more than the count has missed', steps: [['count', 2]], qty: 19 },
    {
      what: 'what a later count has found again',
      steps: [
        ['count', 0],
        ['count', 20],
        ['sellToday', 20],
      ],
      qty: 20,
    },
    { what: 'what goes back today', steps: [['count', 0]], qty: 20, date: isoDay() },
  ])('are refused where they are $what', async ({ steps, qty, date }) => {
    for (const [step, counted = 0] of steps) {
      await nextMoment()
      await STEPS[step](counted)
    }
    await nextMoment()
    // The refusal says that the quantity is greater than the stock.
    await expect(sendBack([qty], date)).rejects.toThrow('أكبر من المخزون')
  })

  it.each([undefined, 'batch'])(
    'go back today once he has done what the refusal says (%s)',
    async (batchId) => {
      if (batchId) await seed({ batches: [aBatch({ id: batchId, productId, opening: 20 })] })
      await count(5)
      await nextMoment()
      // The message tells him to add the goods to the product's quantity first, and the next step
      // does just that.
      await expect(sendBack([15], isoDay(), batchId)).rejects.toThrow('فأضفها أولًا إلى كمية الصنف')
      await STEPS.type(5 + 15)
      await nextMoment()
      // What was added is of no batch.
      await sendBack([15], isoDay())
      // The count had missed 15, the typed 20 finds them again, and the return takes them away: 5
      // are left and no difference.
      expect(standing()).toEqual([5, 0])
      await expectStockToHold()
    },
  )
})

it.each([
  { sold: 0, counted: 100, date: isoDay() },
  { sold: 0, counted: 100, date: yesterday },
  { sold: 24, counted: 76, date: yesterday },
  // A few are gone.
  { sold: 24, counted: 70, date: yesterday },
])(
  'gives new goods the cost of their first run where $sold had been sold by then, and $counted counted',
  async ({ sold, counted, date }) => {
    await seed({
      catalog: [aProduct({ id: 'bread', stock: 0, costPrice: 0, recipe: aRecipe({ [productId]: 0.1 }) })],
    })
    // Sold before there is a run, at a cost of 0, and from an empty shelf. The run has to supply
    // their cost afterwards.
    if (sold > 0) await sell(sold, date, 'sale', { productId: 'bread', costAtSale: 0 })
    await nextMoment()
    // Whoever counts several shelves approves them together, later.
    const moment = momentNow(getData().stockMoves)
    await nextMoment()
    // `goodsThen` is what the books had when he counted: -24 after 24 were sold. Subtracting from
    // 0 keeps it from being a negative zero where none were sold.
    await saveCount([{ productId: 'bread', counted, goodsThen: 0 - sold, moment }], date)
    await nextMoment()
    await sell(2, date, 'later', { productId: 'bread', costAtSale: 0 })
    await nextMoment()
    await saveProduction({ productId: 'bread', qty: 100, date })
    await saysSo()
    const { stock, costPrice } = { ...productNow('bread') }
    // The run of 100 must not be added to what was counted, so just the 2 sold later are missing.
    // A loaf takes 0.1 of rice, which costs 10.
    expect([stock, costPrice]).toEqual([counted - 2, expect.closeTo(10, 4)])
    expect(standing()).toEqual([10, 0])
    // The 24 sold before the count and the 2 after it were entered at no cost, and now bear the 10
    // of the run: 260 in all.
    expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.cogs)).toBe((sold + 2) * 10)
    await expectStockToHold()
  },
)

it('asks of a sale that he typed today, and dates back before a count that had missed it', async () => {
  await saveCount([{ productId, counted: 15.9 }], yesterday)
  await nextMoment()
  await sell(4, isoDay())
  // A sale of today can't have been missed by a count of yesterday, so its 4 leave the shelf and
  // the shortage of 4.1 stays.
  expect(standing()).toEqual([11.9, -4.1])
  await nextMoment()
  await sell(4, yesterday)
  await saysSo()
  // Dated back, the same sale explains 4 of the 4.1.
  expect(standing()).toEqual([15.9, -0.1])
  // Nobody has found on the shelf what was only sold a day later.
  const tomorrow = Date.now() + 86_400_000
  // Adding the running time keeps the mocked clock moving, so saves on that next day still have
  // times that follow one another.
  jest.spyOn(Date, 'now').mockImplementation(() => Math.floor(tomorrow + performance.now()))
  // `isoDay()` now gives the next day, while `yesterday` keeps the day from which the tests
  // started. With the later date the sale no longer explains the count, and the shelf falls again.
  await sell(4, isoDay())
  expect(standing()).toEqual([11.9, -4.1])
  await expectStockToHold()
})

it('asks of a sale that is cancelled on the day of the count that had found it', async () => {
  await count(15)
  await nextMoment()
  await sell(5, isoDay())
  await saysSo()
  await nextMoment()
  await voidSale('sale', 'مكررة')
  // The sale was matched with the count when he answered. Cancelling it would put 5 on the shelf
  // that he had not seen there, so he has to be asked once more.
  expect(asked).toMatchObject([{ productId, gain: 5 }])
  await saysSo()
  expect(standing()).toEqual([15, -5])
  await expectStockToHold()
})

it('asks again of a sale that the count had found, once he puts it back on the day of that', async () => {
  await count(10)
  await nextMoment()
  await sell(9)
  await saysSo()
  expect(standing()).toEqual([10, -1])
  await nextMoment()
  await sell(8, isoDay())
  expect(asked).toMatchObject([{ productId, gain: -8 }])
  // With its new date the sale no longer explains the 9, so the full shortage of 10 is back, and
  // its 8 are taken from the 10 counted.
  expect(standing()).toEqual([2, -10])
  await saysSo()
  // His second answer matches the 8 with the count, which leaves 2 of the 10 unexplained.
  expect(standing()).toEqual([10, -2])
  await expectStockToHold()
})

it('lets stand what he has said of a sale that he puts back on the day on which its goods were typed first', async () => {
  const tea = { productId: 'tea', costAtSale: COST }
  await saveProduct({ id: 'tea', name: 'شاي', trackStock: true, stock: 40, costPrice: COST })
  await nextMoment()
  await sell(4, yesterday, 'sale', tea)
  await saysSo()
  await nextMoment()
  await sell(4, isoDay(), 'sale', tea)
  // The earlier answer still holds after the change of date, so there is neither a question nor a
  // move: the shelf keeps the 40 he typed.
  expect(asked).toEqual([])
  expect(standing('tea')[0]).toBe(40)
  await expectStockToHold()
})

it.each([
  { typed: 10, made: 8, date: isoDay() },
  { typed: 10, made: 8, date: yesterday },
  // So many are missing that he is asked at the deletion as well.
  { typed: 30, made: 10, date: isoDay() },
])(
  'leaves the shelves as they were counted where a run of $typed is deleted and typed again as $made',
  async ({ typed, made, date }) => {
    const bread = { id: 'bread', stock: 5, costPrice: 50, costAnchor: { qty: 5, cost: 50 } }
    await seed({ catalog: [aProduct({ ...bread, recipe: aRecipe({ [productId]: 0.5 }) })] })
    const run = await saveProduction({ productId: 'bread', qty: typed, date })
    await nextMoment()
    // A few are gone from both shelves.
    const found = [20 - made / 2 - 0.2, 5 + made - 2]
    await saveCount([productId, 'bread'].map((id, at) => ({ productId: id, counted: found[at] ?? 0 })))
    const stocks = () => [productId, 'bread'].map((id) => productNow(id)?.stock)
    await nextMoment()
    // Taking the run away and typing it again gives it another id, so the count has to be matched
    // with the new run by its goods.
    await deleteProduction(run)
    await saysSo()
    await nextMoment()
    await saveProduction({ productId: 'bread', qty: made, date })
    await saysSo()
    expect(stocks()).toEqual(found)
    await nextMoment()
    await saveProduction({ productId: 'bread', qty: 4 })
    // What is left of the differences belongs to goods that are gone, and a later run of 4 may not
    // be taken for an explanation.
    expect(asked).toEqual([])
    await expectStockToHold()
  },
)

it.each([
  { what: 'a slip of today is put right', began: isoDay() },
  { what: 'a slip of yesterday is put right', began: yesterday, isMistyped: true },
  { what: 'a list is imported', began: yesterday, imported: { batch: 'list', at: isoTime() } },
])(
  'asks nothing of a sale of today where $what: nobody has counted',
  async ({ began, imported, isMistyped }) => {
    const [rice] = getData().catalog ?? []
    // Keeps the product as it is and changes just the day on which it was created, on which it
    // depends whether a new quantity is a slip or a look at the shelf.
    await seed({ catalog: [aProduct({ ...rice, createdAt: isoTime(Date.parse(began)) })] })
    await saveProduct({ id: productId, name: 'أرز', stock: 15, imported }, undefined, { isMistyped })
    await nextMoment()
    await sell(5, isoDay())
    expect(asked).toEqual([])
    // The typed 15 is a corrected starting quantity. The sale therefore simply takes its 5 from
    // it.
    expect(productNow(productId)?.stock).toBe(10)
  },
)

it('asks nothing of a sale whose goods are counted in another unit since: nobody has looked at them again', async () => {
  await openTestBusiness()
  await STEPS.type(20)
  await nextMoment()
  await sell(10, isoDay())
  const dozens = { id: productId, name: 'أرز', trackStock: true, stock: 10, costPrice: COST }
  const pieces = { ...dozens, unit: 'قطعة', stock: 120, costPrice: COST / 12 }
  // The form sends 120 with the new unit, but that is 10 dozens written as pieces. It must not
  // pass for a new look at the shelf.
  await saveProduct(pieces, undefined, { unitsInOne: 12 })
  await nextMoment()
  await deleteInvoice('sale')
  expect(asked).toEqual([])
  // The sale had taken 10 dozens, so its deletion brings back 120 pieces: 120 + 120.
  expect(productNow(productId)?.stock).toBe(240)
})

it.each([12, 0.1])(
  'asks of a forgotten sale also where one of its goods is %d of another unit since its count',
  async (unitsInOne) => {
    await count(15)
    await nextMoment()
    await STEPS.recount(unitsInOne)
    await nextMoment()
    const [stock = 0, loss] = standing()
    // The shelf is in the new unit, 180 or 1.5, while the loss is an amount of money and still
    // stands for 5 of the old units.
    expect([stock, loss]).toEqual([15 * unitsInOne, -5])
    // The sale is typed in the new unit too: 60 with 12 pieces in one, 0.5 with a tenth. The
    // question has to be in that unit as well.
    await sell(5 * unitsInOne)
    expect(asked).toMatchObject([{ productId, gain: -5 * unitsInOne }])
    await saysSo()
    expect(standing()).toEqual([stock, 0])
    await expectStockToHold()
  },
)

describe.each([10, 0.05])('with goods of which one is %d of another unit since their papers', (units) => {
  // The quantity is that of the old paper. Its 4 are 40 on the shelf after a change by 10, and 0.2
  // after one by 0.05.
  const bringBack = (date?: string) =>
    createCustomerReturn(
      { customerName: '' },
      { id: 'back', date, allocations: [{ invoiceId: 'sale', lineIndex: 0, qty: 4 }] },
    )
  const sendBack = () =>
    savePurchaseReturn({
      id: 'sent',
      date: isoDay(),
      supplierId: aSupplier().id,
      items: [{ productId, name: 'أرز', qty: 2, unitCost: COST }],
    })

  // `gain` is in the unit of the papers and is multiplied by the test. `before` runs ahead of the
  // change of unit and `since` after it, as it matters on which side of the change a paper was
  // written.
  it.each<{
    what: string
    gain: number
    write: () => Promise<unknown>
    before?: () => Promise<unknown>
    since?: readonly (() => Promise<unknown>)[]
  }>([
    { what: 'some come back', gain: 4, write: () => bringBack() },
    { what: 'some had come back yesterday', gain: 4, write: () => bringBack(yesterday) },
    {
      what: 'what had come back is restored',
      gain: 4,
      since: [() => bringBack(), () => deleteInvoice('back')],
      write: restore,
    },
    { what: 'their sale is cancelled', gain: 10, write: () => voidSale('sale', 'مكررة') },
    { what: 'their sale is deleted', gain: 10, write: () => deleteInvoice('sale') },
    { what: 'their bill is restored', gain: 10, since: [() => deletePurchase('bill')], write: restore },
    {
      what: 'what had gone back to the supplier is deleted',
      gain: 2,
      before: sendBack,
      write: () => deletePurchaseReturn('sent'),
    },
    {
      what: 'their bill turns out to have gone to a site',
      gain: -10,
      write: () => setPurchaseDelivery('bill', aProject().id, 'site'),
    },
  ])('asks in that unit where $what', async ({ gain, write, before, since = [] }) => {
    await seed({ projects: [aProject()], suppliers: [aSupplier()] })
    await sell(10)
    await buy(10)
    await before?.()
    for (const step of [() => STEPS.recount(units), ...since]) {
      await nextMoment()
      await step()
    }
    await nextMoment()
    const { stock = 0 } = { ...productNow(productId) }
    // Counted as if the paper were already in the books. With 10 new units in one and 4 coming
    // back, the shelf has 200 and he counts 240.
    const found = stock + gain * units
    await count(found)
    await nextMoment()
    asked = []
    await write()
    expect(asked).toMatchObject([{ productId, gain: gain * units }])
    // Not answered yet, so the goods are there twice, once from the count and once from the paper:
    // 280 in that example.
    expect(productNow(productId)?.stock).toBeCloseTo(found + gain * units, 6)
    await saysSo()
    expect(standing()).toEqual([expect.closeTo(found, 6), 0])
    // A unit costs 10 or 2,000 after the change. The comparison allows for the small errors of
    // dividing.
    expect(productNow(productId)?.costPrice).toBeCloseTo(COST / units, 6)
    await expectStockToHold()
  })

  it('leaves the shelf as it was counted where a sale that the count had found is deleted', async () => {
    await count(15)
    await nextMoment()
    await sell(5)
    await saysSo()
    await nextMoment()
    await STEPS.recount(units)
    await nextMoment()
    // The answer to the first question was given in the old unit. Deleting and restoring the sale
    // must turn it into the new one in both directions.
    for (const step of [() => deleteInvoice('sale'), restore]) {
      await step()
      await saysSo()
      expect(standing()[0]).toBeCloseTo(15 * units, 6)
      expect(productNow(productId)?.costPrice).toBeCloseTo(COST / units, 6)
    }
    await expectStockToHold()
  })

  it.each([
    { what: 'bill', write: buyCounted, remove: () => deletePurchase('bill') },
    { what: 'sale', write: (qty: number) => sell(qty), remove: () => deleteInvoice('sale') },
  ])(
    'leaves the shelf as it was counted since where a $what that an older count had found is put right',
    async ({ write, remove }) => {
      await count(15)
      await nextMoment()
      await write(5)
      await saysSo()
      await nextMoment()
      await STEPS.recount(units)
      await nextMoment()
      // Two more than the older count amounts to, so the newer one has a difference of its own,
      // and the steps below must lead back to this figure and not to the older.
      const found = 15 * units + 2
      await count(found)
      // The corrected quantity is in the old or new paper's own terms, and the paper then goes,
      // returns and goes again. None of this may reopen the shelf that was counted last.
      for (const step of [() => write(4), remove, restore, remove]) {
        await nextMoment()
        await step()
        await saysSo()
        expect(standing()[0]).toBeCloseTo(found, 6)
      }
      await expectStockToHold()
    },
  )
})

it('asks of a box that comes back for all that it turned out to hold', async () => {
  const box = { unit: 'علبة', per: 5 }
  await saveProduct({ id: productId, name: 'أرز', packs: [box] })
  await sell(10, yesterday, 'sale', { ...GOODS, packUnit: box.unit, packQty: 2 })
  await nextMoment()
  // Ten pieces are left, which are 2 boxes. With 8 in each and not 5 they are 16, and `growth`
  // carries these 6.
  await saveProduct({ id: productId, name: 'أرز', packs: [{ ...box, per: 8 }] }, '', {
    growth: 6,
    countedAs: box.unit,
  })
  await nextMoment()
  // The books have 16, so the count finds 8 more: the one box that had already come back.
  await count(24)
  await nextMoment()
  await createCustomerReturn(
    { customerName: '' },
    { allocations: [{ invoiceId: 'sale', lineIndex: 0, qty: 5 }] },
  )
  expect(asked).toMatchObject([{ productId, gain: 8 }])
  await saysSo()
  // The 5 on the sale are one box, which counts as 8 by now. Its cost is unchanged and spread over
  // more pieces: 500 / 8 = 62.5.
  expect(productNow(productId)).toMatchObject({ stock: 24, costPrice: (COST * 5) / 8 })
  await expectStockToHold()
})

it('leaves the shelf as it was typed where another product was merged into it since', async () => {
  await seed({ catalog: [aProduct({ id: 'tea', stock: 5, costPrice: COST })] })
  await sell(10)
  await nextMoment()
  await STEPS.type(8)
  await nextMoment()
  await mergeProducts(productId, 'tea')
  await nextMoment()
  await sell(12)
  // After the merge the shelf has 8 + 5 = 13. The sale grows from 10 to 12, which takes 2 more,
  // the very 2 that were missing when he typed 8.
  expect(standing()).toEqual([11, -2])
  await saysSo()
  expect(standing()).toEqual([13, 0])
  await expectStockToHold()
})

it.each([
  { when: 'is put right', keepId: productId, apart: false },
  { when: 'is put right once they are parted, and merged again', keepId: productId, apart: true },
  { when: 'that was merged into the other is put right', keepId: 'tea', apart: false },
  { when: 'that was merged into the other is put right once they are parted', keepId: 'tea', apart: true },
])(
  'leaves merged goods as they were counted where a mistyped bill of one $when',
  async ({ keepId, apart }) => {
    await seed({ catalog: [aProduct({ id: 'tea', stock: 5, costPrice: COST })] })
    // Rice is once the product that stays and once the one that goes into tea, so the count may
    // lie on the other product than the bill.
    const dropId = keepId === 'tea' ? productId : 'tea'
    const merge = () => mergeProducts(keepId, dropId)
    await inTurn(
      () => buy(120),
      () => sell(3),
      merge,
      () => saveCount([{ productId: keepId, counted: 34 }]),
      ...(apart ? [() => undoMergeOf(dropId)] : []),
      () => buy(12),
      saysSo,
    )
    if (apart) {
      // Apart, the tea has its own 5 and the rice 20 + 12 - 3 = 29, so the bill has to be settled
      // with the part of the count that belongs to rice.
      expect([productNow('tea')?.stock, productNow(productId)?.stock]).toEqual([5, 29])
      await merge()
    }
    expect(standing(keepId)).toEqual([34, 0])
    await expectStockToHold()
  },
)

it.each([
  { typed: 280, really: 28 },
  { typed: 28, really: 280 },
])(
  'keeps parted goods as each was counted anew, once $typed on a bill are put right',
  async ({ typed, really }) => {
    await seed({ catalog: [aProduct({ id: 'tea', stock: 330, costPrice: COST })] })
    await inTurn(
      () => buy(typed),
      () => mergeProducts('tea', productId),
      () => saveCount([{ productId: 'tea', counted: 350 + really }]),
      () => undoMergeOf(productId),
      () =>
        saveCount([
          { productId: 'tea', counted: 330 },
          { productId, counted: 20 + really },
        ]),
      () => buy(really),
      saysSo,
    )
    // The difference is compared once, since the account behind it covers both products. The last
    // counts were made apart, and they decide, not the common one before them.
    expect([standing('tea')[0], standing()]).toEqual([330, [20 + really, 0]])
    await expectStockToHold()
  },
)

it('does so without parting them where less was billed than sold, and the other had many', async () => {
  await seed({ catalog: [aProduct({ id: 'tea', stock: 330, costPrice: COST })] })
  await inTurn(
    () => sell(53),
    () => buy(280),
    () => mergeProducts('tea', productId),
    () => saveCount([{ productId: 'tea', counted: 325 }]),
    () => buy(28),
    saysSo,
  )
  expect(standing('tea')).toEqual([325, 0])
  await expectStockToHold()
})

it('asks of a forgotten sale on the first day after a closing', async () => {
  await saveCount([{ productId, counted: 15 }], addDays(yesterday, -2))
  // The count lies in the closed days. The sale is dated on the first open day, and his answer has
  // to explain that count without a change before it.
  await seed({ settings: { booksClosedThrough: addDays(yesterday, -1) } })
  await nextMoment()
  await sell(5)
  await saysSo()
  expect(standing()).toEqual([15, 0])
  await nextMoment()
  // Saving the same sale again needs no new answer, as nothing about it has changed.
  await sell(5)
  expect(standing()).toEqual([15, 0])
  await expectStockToHold()
})

it('leaves a closed month as it is, though its last count was typed on the day after', async () => {
  await sell(10, isoDay())
  await nextMoment()
  await saveCount([{ productId, counted: 20 }], yesterday)
  await seed({ settings: { booksClosedThrough: yesterday } })
  // Days are text of year, month and day, so comparing them as text puts them in order.
  const closed = () => balancesOf(journalOfLedger(getData()).filter(({ date }) => date <= yesterday))
  const before = closed()
  await nextMoment()
  await deleteInvoice('sale')
  await saysSo()
  // The sale had made the count find 10 too many. With the sale gone and his answer given, that is
  // settled in the open days, while the balances through yesterday stay as they were.
  expect(standing()).toEqual([20, 0])
  expect(closed()).toEqual(before)
  await expectStockToHold()
})
