/*
 * Plays through the life of two products, kept and dropped, as lists of steps against a real test
 * business, and checks what stock, costs and accounts come to when bills, sales or counts change
 * around a merge. Most tests run one list in the order things really happened and another in which
 * the bill was right from the start, and expect the same end. Others expect the change to be
 * refused until the merge is undone. The helper called after opens a fresh business for a list, so
 * nothing passes from one run to the next but the mocked clock, which a test must set back itself
 * between runs if its steps moved it.
 */
import { deleteProducts } from '@/books/catalogue/deleteProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { closeBooks } from '@/books/frame/periodLock'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { deletePurchaseReturn, savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { adjustStock, saveCount } from '@/books/stock/adjustments'
import { deleteProduction } from '@/books/stock/deleteProduction'
import { saveProduction } from '@/books/stock/production'
import { putLateSoldCosts } from '@/books/stock/soldCosts'
import { purgeTrash } from '@/books/trash/purgeTrash'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { capabilitiesOf } from '@/core/team/capabilities'
import { addDays, DAY_MS, isoDay } from '@/core/values/days'
import { roundUnitCost } from '@/core/values/money'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { productNow } from '@/store/views/kept/products'
import { requireShopUid } from '@/store/writes/paths'
import { pointLateReferences } from './lateReferences'
import { mergeProducts } from './mergeProducts'
import { undoMergeOf } from './unmergeProducts'

/**
 * Taken before the mock is set, so that the mock reads the real clock and not itself.
 */
const clock = Date.now
/**
 * Grows with each reading of the clock, so that two records written in the same millisecond still
 * get different times and keep their order.
 */
let tick = 0
/**
 * Counts from the real now, not from the last call: passDays(2) and then passDays(3) is three days
 * ahead, not five, and passDays(0) comes back to today.
 */
const passDays = (days: number) =>
  jest.spyOn(Date, 'now').mockImplementation(() => clock() + days * DAY_MS + ++tick)

/** The form names whatever product has the goods by now. */
function buy(id: string, qty: number, unitCost: number, bill = `bill of ${id}`) {
  // Once dropped has been merged away, its bill names kept, but the bill id still comes from the
  // id passed in. So buy('dropped', …) after a merge saves over "bill of dropped", as a correction
  // of it, instead of adding a second bill. After an undo the same call names dropped again.
  const productId = productNow(id) ? id : 'kept'
  const items = [aPurchaseItem({ productId, qty, unitCost })]
  return savePurchase(aPurchase({ id: bill, date: isoDay(), items, goodsTotal: qty * unitCost }))
}

/**
 * For bills of another day than today. It names kept without looking, so it fits both before and
 * after a merge, but can't bill the dropped one.
 */
function buyEarlier(qty: number, unitCost: number, id: string) {
  const items = [aPurchaseItem({ productId: 'kept', qty, unitCost })]
  // A bill that is in the books keeps its day, even when the clock has moved since. Only a new one
  // is dated back, by 17 days from the mocked today.
  const date = storedRow('purchases', id)?.date ?? addDays(isoDay(), -17)
  return savePurchase(aPurchase({ id, date, items, goodsTotal: qty * unitCost }))
}

/**
 * The id is fixed so that deletePurchaseReturn('return') finds it. A second call within one run
 * would save over the first return.
 */
function sendBack(productId: string, qty: number, unitCost: number, date = isoDay()) {
  const items = [aPurchaseItem({ productId, qty, unitCost })]
  return savePurchaseReturn({ id: 'return', supplierId: 'supplier', date, items })
}

const sell = (productId: string, qty: number, date = isoDay()) => sellTogether({ [productId]: qty }, date)

/**
 * Puts all the goods on one invoice, with lines in the order of the keys. takeBack counts on that
 * order.
 */
function sellTogether(goods: Readonly<Record<string, number>>, date = isoDay()) {
  // The line carries the cost the product has at this moment, so a sale made after a mistyped bill
  // starts out with the wrong cost, and a later correction has to reach it.
  const items = Object.entries(goods).map(([productId, qty]) =>
    anInvoiceLine({ productId, qty, costAtSale: productNow(productId)?.costPrice }),
  )
  return saveInvoice(anInvoiceInput({ customerId: undefined, customerName: '', date, items }))
}

const sellBoth = async () => {
  await sell('kept', 5)
  await sell('dropped', 4)
}
const sellOneSale = () => sellTogether({ kept: 5, dropped: 4 })
/**
 * Brings back 2 of each line, so of 5 and 4 sold, 3 and 2 stay sold. It takes the first invoice in
 * the books, so the sale must be the only one by then.
 */
const takeBack = async () => {
  const invoiceId = getData().invoices?.[0]?.id ?? ''
  const allocations = [0, 1].map((lineIndex) => ({ invoiceId, lineIndex, qty: 2 }))
  await createCustomerReturn({ customerName: '' }, { allocations })
}
const deleteReturn = () => deleteInvoice(getData().invoices?.find(({ type }) => type === 'return')?.id ?? '')
/**
 * Restores whatever invoices are in the trash, so a list that uses it should have deleted nothing
 * but the return.
 */
const restoreReturn = async () => {
  await restoreTrash((await storedTrash()).filter(({ kind }) => kind === 'invoice'))
}
const sellMore = () => sell('kept', 3)
/**
 * Fits the case where 7 of the 10 dropped were sold and none of the kept are left: these 3 are all
 * there is, and they go back at what the corrected bill says.
 */
const returnRest = () => sendBack('kept', 3, 3_500)
/**
 * Ten times the right cost, under the same bill id that correct uses. correct therefore replaces
 * this bill, and where it comes first there was never a mistake.
 */
const mistype = () => buy('dropped', 10, 35_000)
const correct = () => buy('dropped', 10, 3_500)
const merge = () => mergeProducts('kept', 'dropped')
const undo = () => undoMergeOf('dropped')
const cutLine = () => setDatabaseLine({ state: 'unreachable' })
const restoreBill = async () => {
  await restoreTrash((await storedTrash()).filter(({ kind }) => kind === 'purchase'))
}

/**
 * Runs the steps one after the other and gives back the figures that two histories are compared
 * by. The business it opened stays open, so a test can go on working with it after the call.
 */
async function after(steps: readonly (() => Promise<unknown>)[]) {
  const none = { stock: 0, costPrice: 0 }
  // A new business for each call, in which nothing has stock or a cost. Bread is made of dropped,
  // one for one, so baking draws on the goods that get merged.
  await openTestBusiness({
    catalog: [
      aProduct({ id: 'kept', ...none }),
      aProduct({ id: 'dropped', ...none }),
      aProduct({ id: 'bread', ...none, recipe: aRecipe({ dropped: 1 }) }),
      aProduct({ id: 'other', ...none }),
    ],
    suppliers: [aSupplier({ id: 'supplier' })],
  })
  // The common start: 20 of kept worth 50,000. The amounts expected further down count these in.
  await buy('kept', 20, 2_500)
  for (const step of steps) await step()
  const products = ['kept', 'dropped'].map((id) => productNow(id))
  const balances = balancesOf(journalOfLedger(getData()))
  // A product that was merged away shows as undefined, so the comparison also tells whether the
  // two are one or two at the end. An account without entries is undefined as well, not 0.
  return {
    products: products.map((product) => product && [product.stock, product.costPrice]),
    account: balances.get(ACCOUNT.inventory),
    sold: balances.get('cogs'),
    costs: getData()
      .invoices?.map(({ items }) => items.map(({ costAtSale }) => costAtSale).join())
      .sort(),
  }
}

// Sets the clock back to today, since a test may have left it days ahead.
beforeEach(() => passDays(0))

// In live the bill is wrong at first and corrected around the merge; in right it was never wrong.
// For the case without a line, both end with 15 goods at 2,500 and 6 at 3,500, which is 21 goods
// worth 58,500, and with 5 × 2,500 + 4 × 3,500 = 26,500 as the cost of what was sold.
it.each([
  {
    what: 'all of whose goods were there',
    live: [() => sell('kept', 5), mistype, merge, correct],
    right: [() => sell('kept', 5), correct, merge],
  },
  {
    what: 'all of whose goods were there, and takes the merge back',
    live: [mistype, merge, correct, undo],
    right: [correct],
  },
  {
    what: 'some of whose goods were sold',
    live: [mistype, sellBoth, merge, sellMore, correct],
    right: [correct, sellBoth, merge, sellMore],
  },
  {
    what: 'some of whose goods were sold, without a line',
    live: [mistype, sellBoth, merge, cutLine, correct],
    right: [correct, sellBoth, merge],
  },
  {
    what: 'some of whose goods were sold, and takes the merge back',
    live: [mistype, sellBoth, merge, correct, undo],
    right: [correct, sellBoth],
  },
  {
    what: 'whose goods were first sold under the other name, and takes the merge back',
    live: [
      () => sell('dropped', 4),
      () => buy('kept', 10, 35_000, 'more'),
      merge,
      () => buy('kept', 10, 3_500, 'more'),
      undo,
    ],
    right: [() => sell('dropped', 4), () => buy('kept', 10, 3_500, 'more')],
  },
  {
    what: 'that had cost as much as the others, and some of whose goods were sold',
    live: [() => buy('dropped', 10, 2_500), sellBoth, merge, correct],
    right: [correct, sellBoth, merge],
  },
  {
    what: 'that had cost nearly as much as the others, and some of both were sold and came back together',
    live: [() => buy('dropped', 10, 2_700), sellOneSale, takeBack, merge, correct],
    right: [correct, sellOneSale, takeBack, merge],
  },
  {
    what: 'that had cost as much as the others, and some of both were sold and came back together',
    live: [() => buy('dropped', 10, 2_500), sellOneSale, takeBack, merge, correct],
    right: [correct, sellOneSale, takeBack, merge],
  },
  {
    what: 'some of whose goods had come back, which was in the trash then',
    live: [mistype, sellOneSale, takeBack, deleteReturn, merge, correct, restoreReturn],
    right: [correct, sellOneSale, takeBack, deleteReturn, merge, restoreReturn],
  },
  {
    what: 'some of whose goods had come back, which was in the trash until both were one',
    live: [mistype, sellOneSale, takeBack, deleteReturn, correct, merge, restoreReturn],
    right: [correct, sellOneSale, takeBack, deleteReturn, merge, restoreReturn],
  },
  {
    what: 'that was deleted and restored, and some of the other goods were sold',
    live: [
      mistype,
      () => sell('kept', 5),
      merge,
      () => deletePurchase('bill of dropped'),
      restoreBill,
      correct,
    ],
    right: [correct, () => sell('kept', 5), merge],
  },
  {
    what: 'typed at a tenth of its cost, and all of the goods are sold since',
    live: [
      () => sell('kept', 20),
      () => buy('dropped', 10, 350),
      () => sell('dropped', 7),
      merge,
      sellMore,
      correct,
    ],
    right: [() => sell('kept', 20), correct, () => sell('dropped', 7), merge, sellMore],
  },
  {
    what: 'typed at a tenth of its cost, and what was left of the goods has gone back',
    live: [
      () => sell('kept', 20),
      () => buy('dropped', 10, 350),
      () => sell('dropped', 7),
      merge,
      returnRest,
      correct,
    ],
    right: [() => sell('kept', 20), correct, () => sell('dropped', 7), merge, returnRest],
  },
  {
    what: 'some of whose goods were sold, once the merge is taken back',
    live: [mistype, sellBoth, merge, sellMore, undo, correct, merge],
    right: [correct, sellBoth, sellMore, merge],
  },
  {
    what: 'beside which others had gone back to their supplier',
    live: [
      () => buy('kept', 10, 35_000, 'more'),
      () => sendBack('kept', 3, 2_500),
      correct,
      merge,
      () => buy('kept', 10, 3_500, 'more'),
    ],
    right: [() => buy('kept', 10, 3_500, 'more'), () => sendBack('kept', 3, 2_500), correct, merge],
  },
  {
    what: 'where the other was an empty double',
    live: [() => sell('kept', 5), merge, () => buy('kept', 20, 4_000)],
    right: [() => buy('kept', 20, 4_000), () => sell('kept', 5), merge],
  },
  {
    what: 'where the other was an empty double, and takes the merge back',
    live: [() => sell('kept', 5), merge, sellMore, () => buy('kept', 20, 4_000), undo],
    right: [() => buy('kept', 20, 4_000), () => sell('kept', 5), sellMore],
  },
])('lets a merged product follow an earlier bill $what', async ({ live, right }) => {
  // Compares the costs on the sale lines, too, so a correction that only put the shelf right and
  // left old sales at the mistyped cost would fail here.
  expect(await after(live)).toEqual(await after(right))
})

// The change is made while the two are one, and undone merging must leave no trace: the expected
// run has the same change without any merge.
it.each([
  {
    what: 'a bill of the kept one is deleted',
    before: [() => buy('kept', 20, 50_000, 'mistyped')],
    change: () => deletePurchase('mistyped'),
  },
  {
    what: 'goods of the kept one did not go back to their supplier after all',
    before: [() => buy('kept', 20, 50_000, 'dear'), () => sendBack('kept', 10, 50_000)],
    change: () => deletePurchaseReturn('return'),
  },
  {
    what: 'a bill of the other is corrected, and both had cost the same',
    before: [() => buy('dropped', 10, 2_500)],
    change: correct,
  },
  {
    what: 'a bill is typed late, and some goods had been sold',
    before: [() => buy('dropped', 10, 2_500), sellBoth],
    // The late bill is dated before the sales, so it bears on goods that had been sold when both
    // were still apart.
    change: () => buyEarlier(10, 1_000, 'late'),
  },
  {
    what: 'more had been sold of both than there was, and a bill brings some of it',
    before: [() => buy('dropped', 2, 4_000), () => sell('kept', 24), () => sell('dropped', 4)],
    // Together they are short of 6, kept of 4 and dropped of 2, and the bill brings just 6. Parted
    // again, the whole bill belongs to kept, which then has 2, while dropped still lacks its 2.
    change: () => buy('kept', 6, 5_000, 'late'),
  },
])('parts two products as if they had never been merged where $what', async ({ before, change }) => {
  // The undo is left out on the right as well as the merge, so both runs end with two products.
  expect(await after([...before, merge, change, undo])).toEqual(await after([...before, change]))
})

it('leaves bread at the cost of its flour, which was billed later, when the merge is taken back', async () => {
  // All 20 are sold before the baking, so the 3 loaves use flour that isn't there yet. Their cost
  // can only come from the bill typed afterwards, and the undo must not take it from them again.
  await after([
    () => sell('kept', 20),
    merge,
    () => saveProduction({ productId: 'bread', qty: 3 }),
    () => buy('kept', 10, 7_000, 'late'),
    undo,
  ])
  expect(productNow('bread')?.costPrice).toBe(7_000)
})

/**
 * A cake takes half a flour2 and a quarter of a sugar2, so one production run draws on both pairs.
 * The usual 40 cakes need 20 flour2 and 10 sugar2.
 */
function openBakery() {
  const first = { stock: 40, costPrice: 4_000 }
  return openTestBusiness({
    catalog: [
      aProduct({ id: 'flour', ...first }),
      aProduct({ id: 'flour2', stock: 40, costPrice: 1_000 }),
      aProduct({ id: 'sugar', ...first }),
      aProduct({ id: 'sugar2', stock: 0, costPrice: 0 }),
      aProduct({ id: 'cake', stock: 0, costPrice: 0, recipe: aRecipe({ flour2: 0.5, sugar2: 0.25 }) }),
    ],
  })
}

/**
 * Has to run before the sugars are merged: once sugar2 is gone, buy would name kept, which the
 * bakery doesn't have.
 */
const buySugar = () => buy('sugar2', 40, 4_000)
const bake = (qty = 40) => saveProduction({ id: 'baking', productId: 'cake', qty })
/**
 * Closes the books up to today and then moves on a day, so that the steps after it fall in an open
 * period.
 */
const closeToday = async () => {
  await closeBooks(isoDay(), [])
  passDays(1)
}
const mergeFlours = () => mergeProducts('flour', 'flour2')
const mergeSugars = () => mergeProducts('sugar', 'sugar2')

// With the usual baking, 40 flour at 4,000 and 20 flour2 at 1,000 make 180,000 for 60, hence
// 3,000. Without it, all 40 flour2 are there, and 200,000 for 80 gives 2,500. Baking 100 cakes
// takes 50 flour2 of 40, so the merged flour gives up 10 of its own and the 30 left stay at 4,000.
it.each([
  { what: 'the flours are merged, too', steps: [buySugar, bake, mergeSugars, mergeFlours], flour: 3_000 },
  {
    what: 'the flours are parted again',
    steps: [buySugar, bake, mergeFlours, mergeSugars, () => undoMergeOf('flour2')],
    flour: 4_000,
  },
  { what: 'the bill of the sugar is typed after all', steps: [bake, mergeFlours, buySugar], flour: 3_000 },
  {
    what: 'the baking is deleted',
    steps: [buySugar, bake, mergeFlours, mergeSugars, () => deleteProduction('baking')],
    flour: 2_500,
  },
  {
    what: 'the merged flour takes over what was missing of one',
    steps: [buySugar, () => bake(100), mergeSugars, mergeFlours],
    flour: 4_000,
  },
  {
    what: 'the bill of the sugar comes after the closing',
    steps: [bake, mergeFlours, closeToday, buySugar],
    flour: 3_000,
  },
  {
    what: 'the merged flour takes over what was missing at the closing',
    steps: [buySugar, () => bake(100), closeToday, mergeSugars, mergeFlours],
    flour: 4_000,
  },
])('leaves the flour and the sugar of a cake each at its own cost once $what', async ({ steps, flour }) => {
  await openBakery()
  for (const step of steps) await step()
  // Late costs are put in before looking, because they must not shift worth between flour and
  // sugar either.
  await putLateSoldCosts()
  // Sugar comes in at 4,000 from both sides, so another figure means that some of the flour's cost
  // went to it.
  expect(['flour', 'sugar'].map((id) => productNow(id)?.costPrice)).toEqual([flour, 4_000])
  expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)).toBe(stockValue(getData().catalog))
})

it('leaves flour at its own cost where a cake is deleted whose sugar is counted no more, and has another cost', async () => {
  await openBakery()
  for (const step of [buySugar, bake, mergeFlours]) await step()
  // The cakes took sugar at 4,000, and now it has no stock and costs 5,000. Deleting the baking
  // brings back only flour, 20 at 1,000, and the difference on the sugar must not land on it.
  await saveProduct({ id: 'sugar2', name: 'سكر', trackStock: false, costPrice: 5_000 })
  await deleteProduction('baking')
  expect(productNow('flour')?.costPrice).toBe(2_500)
})

// The bill still names the dropped one when it comes out of the trash, after the merge. The last
// expectation skips pointLateReferences: an undo has to come out right whether or not that has
// run.
it('takes in a bill that was in the trash when the products became one, and gives it back', async () => {
  const away = [correct, () => deletePurchase('bill of dropped'), merge]
  expect(await after([...away, restoreBill, pointLateReferences])).toEqual(await after([correct, merge]))
  expect(await after([...away, restoreBill, pointLateReferences, undo])).toEqual(await after([correct]))
  expect(await after([...away, restoreBill, undo])).toEqual(await after([correct]))
})

it('leaves a bill in the trash that would change the cost of bread from before the merge, until that is taken back', async () => {
  // With both bills in the books, the 20 goods average 6,500 when the bread is baked. Bringing the
  // dear one back after the merge would therefore change bread made before it.
  const live = [
    correct,
    () => buy('dropped', 10, 9_500, 'dear'),
    () => saveProduction({ productId: 'bread', qty: 3 }),
  ]
  const away = [...live, () => deletePurchase('dear'), merge]
  // The restore doesn't fail, it simply changes nothing. Only after the undo does the bill come
  // back, and a new merge then ends as if it had never been away.
  expect(await after([...away, restoreBill])).toEqual(await after(away))
  expect(await after([...away, undo, restoreBill, merge])).toEqual(await after([...live, merge]))
})

it('takes in a sale that was in the trash then, also where the shelf was counted since', async () => {
  const { products, account } = await after([
    () => buy('dropped', 10, 2_500),
    () => sell('dropped', 4),
    () => deleteInvoice(getData().invoices?.[0]?.id ?? ''),
    merge,
    () => saveCount([{ productId: 'kept', counted: 29 }]),
    async () => restoreTrash((await storedTrash()).filter(({ kind }) => kind === 'invoice')),
  ])
  // There were 30, and 29 were counted while the sale was in the trash. The sale of 4 comes off
  // the count, 29 − 4 = 25, and isn't taken for something the count had already seen.
  expect([products[0], account]).toEqual([[25, 2_500], 25 * 2_500])
})

it('leaves nothing in the books where such a sale comes back once all of these goods are deleted', async () => {
  // The sale comes back for goods that exist no more, and its cost must not reopen their stock
  // account. No entry at all counts as 0 here.
  const { account = 0 } = await after([
    () => buy('dropped', 10, 2_500),
    () => sell('dropped', 4),
    () => deleteInvoice(getData().invoices?.[0]?.id ?? ''),
    merge,
    () => deleteProducts(['kept']),
    async () => restoreTrash((await storedTrash()).filter(({ kind }) => kind === 'invoice')),
  ])
  expect(account).toBe(0)
})

it.each(['kept', 'dropped'])(
  'leaves a sale of the %s one its cost when it comes back from the trash',
  async (id) => {
    // Ten are sold at 2,500 or at 7,500, depending on the product, while the merged goods have an
    // average in between. A restored sale that took the cost of today would lose its own.
    const steps = [() => buy('dropped', 20, 7_500), () => sell(id, 10), merge]
    const back = [
      () => deleteInvoice(getData().invoices?.[0]?.id ?? ''),
      async () => restoreTrash((await storedTrash()).filter(({ kind }) => kind === 'invoice')),
    ]
    expect(await after([...steps, ...back])).toEqual(await after(steps))
  },
)

it.each([
  { what: 'is deleted', change: () => deleteProduction('first') },
  {
    what: 'is typed late',
    // The clock stands at day 3 by then, so this run is dated day 1, one day before the merge on
    // day 2, though it is typed after it.
    change: () => saveProduction({ productId: 'bread', qty: 5, date: addDays(isoDay(), -2) }),
  },
])('has the worth of the shelf in the books where a production run from before $what', async ({ change }) => {
  const { account = 0 } = await after([
    correct,
    () => saveProduction({ id: 'first', productId: 'bread', qty: 4 }),
    async () => passDays(2),
    merge,
    async () => passDays(3),
    change,
  ])
  // An average is rounded.
  expect(Math.abs(stockValue(getData().catalog) - account)).toBeLessThan(30)
})

// The return was for 60,000, while the 20 kept were worth only 50,000. Taking it back must restore
// those 50,000 and leave the 35,000 of the other as they are.
it('brings back what goods had cost that had gone to their supplier for more than all were worth', async () => {
  const { products, account } = await after([
    correct,
    () => sendBack('kept', 10, 6_000),
    merge,
    () => deletePurchaseReturn('return'),
  ])
  // The books keep the full 85,000 for the 30 goods; only the cost of one is rounded.
  const worth = 20 * 2_500 + 10 * 3_500
  expect([products[0], account]).toEqual([[30, roundUnitCost(worth / 30, 30)], worth])
})

it('goes on with the loss on goods that had gone back to their supplier for less', async () => {
  // The supplier pays 20,000 for goods worth 50,000. The missing 30,000 are a loss, and the 20
  // goods at 2,500 that remain in the end must not carry it.
  const sendAllBack = () => sendBack('kept', 20, 1_000)
  const { account } = await after([
    () => buy('dropped', 10, 2_500),
    sendAllBack,
    merge,
    () => buy('kept', 10, 2_500, 'more'),
  ])
  expect(account).toBe(20 * 2_500)
})

// Both cases change the merged goods in a way that doesn't split evenly. Whatever the undo gives
// to each of the two, the account must match what is on the shelf, to the last unit.
it.each([
  {
    what: 'went back to their supplier for more than they had cost',
    // The 15 take 75,000 along, of 135,000 for all 30, so the other 15 are left with 60,000 and
    // not half of the worth.
    live: () => sendBack('kept', 15, 5_000),
  },
  {
    what: 'were sold in a month that is closed by now',
    // The sale is dated yesterday and that day is closed after it, so the undo meets a sale whose
    // period is shut.
    async live() {
      await sell('kept', 5, addDays(isoDay(), -1))
      await closeBooks(addDays(isoDay(), -1), [])
    },
  },
])('has the shelf in the books once a merge is undone after which goods $what', async ({ live }) => {
  const { account } = await after([() => buy('dropped', 10, 8_500), merge, live, undo])
  expect(account).toBe(stockValue(getData().catalog))
})

it('has forgotten a slip in an older sale that was put right at once', async () => {
  const { products, account } = await after([
    () => buy('dropped', 10, 3_500),
    () => sell('kept', 2),
    merge,
    () => buy('kept', 60, 3_000, 'more'),
    async () => {
      // The only sale in these books, made before the merge.
      const [first] = getData().invoices ?? []
      const edit = (qty: number) =>
        saveInvoice({
          ...anInvoiceInput(),
          ...first,
          items: first?.items.map((line) => ({ ...line, qty })) ?? [],
        })
      // For a moment 40 are sold, more than the 30 there were before the later bill, so the sale
      // reaches into goods of that bill. Back at 2, nothing of this may stay behind, and saving
      // the later bill again would bring it out.
      await edit(40)
      await edit(2)
      await buy('kept', 60, 3_000, 'more')
    },
  ])
  const [stock = 0, cost = 0] = products[0] ?? []
  // A rounded cost may differ by less than one for each piece, so the two amounts may lie less
  // than the stock apart.
  expect(Math.abs(stock * cost - (account ?? 0))).toBeLessThan(stock)
})

it('saves an earlier bill whose goods stay as they are, also where others had gone back to their supplier since', async () => {
  // The same bill is saved twice, before and after the merge, with no figure changed. The second
  // time must leave all costs as they are, though goods were sold and sent back around it.
  const bill = () => buy('kept', 23, 2_250, 'paid since')
  const steps = [
    () => buy('dropped', 8, 2_000),
    () => buy('kept', 4, 2_500, 'more'),
    () => sell('kept', 23),
    bill,
    () => sendBack('kept', 2, 2_500),
    merge,
  ]
  expect(await after([...steps, bill])).toEqual(await after(steps))
})

it('leaves an earlier bill alone that brought what was sold, while the merge can be taken back', async () => {
  const before = await after([mistype, sellBoth, merge])
  // Of the dropped, 4 were sold, so a bill of 3, or none, would no longer cover them. The message
  // tells the user to take the merge back.
  await expect(buy('dropped', 3, 3_500)).rejects.toThrow('تراجع عن الدمج')
  await expect(deletePurchase('bill of dropped')).rejects.toThrow('تراجع عن الدمج')
  // The same goods at the same cost.
  await mistype()
  // Saving the bill unchanged is let through and must end where the run without it did.
  expect(await after([mistype, sellBoth, merge, mistype])).toEqual(before)
})

// With all 30 sold, there is no shelf left to take up the difference between 35,000 and 3,500
// apiece.
it('leaves an earlier bill alone where nothing was left to merge, while the merge can be taken back', async () => {
  const sellAll = async () => {
    await sell('kept', 20)
    await sell('dropped', 10)
  }
  await after([mistype, sellAll, merge])
  await expect(correct()).rejects.toThrow('تراجع عن الدمج')
  // After the undo, the correction reaches the sale itself: 50,000 + 35,000 = 85,000 as the cost
  // of goods sold, and no stock account at all.
  expect(await after([mistype, sellAll, merge, undo, correct, merge])).toMatchObject({
    account: undefined,
    sold: 20 * 2_500 + 10 * 3_500,
  })
})

// The right bill makes 85,000 for 30 goods. Where 3 are gone or 3 came in uncosted at the common
// average, the worth is 27 or 33 thirtieths of it. Where 2 of the dropped went by hand, 2 × 3,500
// are missing, hence 78,000. Bread keeps what its flour cost, so baking leaves the whole 85,000.
it.each([
  {
    what: 'and the other was oversold in a month that is closed by now',
    before: [() => sell('dropped', 3), closeToday],
    bill: 'kept',
    worth: (27 * 85_000) / 30,
  },
  {
    what: 'and goods had gone by hand before they were billed',
    before: [() => adjustStock('dropped', -2)],
    bill: 'dropped',
    worth: 78_000,
  },
  {
    what: 'and bread had been baked of goods before they were billed',
    before: [() => saveProduction({ productId: 'bread', qty: 3 })],
    bill: 'dropped',
    worth: 85_000,
  },
  {
    what: 'and the merge has taken goods without a cost for as dear as these',
    before: [() => adjustStock('dropped', 3)],
    bill: 'kept',
    worth: (33 * 85_000) / 30,
  },
])(
  'leaves a mistyped bill alone $what, and has the right cost once the merge is undone and made again',
  async ({ before, bill, worth }) => {
    const type = (unitCost: number) => () => buy(bill, 10, unitCost, 'mistyped')
    const right = type(3_500)
    const mistyped = [...before, type(35_000), merge]
    await after(mistyped)
    await expect(right()).rejects.toThrow('تراجع عن الدمج')
    // A case may have closed the day and moved the clock on. The second run has to begin on the
    // same day as the first.
    passDays(0)
    const { account } = await after([...mistyped, undo, right, merge])
    // The worth of the shelf comes from unit costs and may have a fraction, so only that side is
    // rounded.
    expect([account, Math.round(stockValue(getData().catalog))]).toEqual([worth, worth])
  },
)

// left is what the dropped goods come to once the merge is undone, the bill changed and the merge
// made again; the 20 of kept are added in the expectation.
it.each([
  {
    what: 'at its cost',
    before: [() => buy('dropped', 2, 48_000), () => saveCount([{ productId: 'dropped', counted: 48 }])],
    // Quantity and cost had been swapped: 2 at 48,000 for 48 at 2,000. The count of 48 found the
    // other 46, and the corrected bill brings them again, so 94 are expected: what was counted
    // stays counted.
    change: () => buy('dropped', 48, 2_000),
    left: [48 + 46, 2_000],
  },
  {
    what: 'once all were sold',
    before: [mistype, () => sell('dropped', 10), () => saveCount([{ productId: 'dropped', counted: 2 }])],
    change: correct,
    left: [2, 3_500],
  },
  {
    what: 'beside them, and that was typed twice',
    before: [
      correct,
      () => sell('dropped', 10),
      () => buy('dropped', 10, 9_000, 'twice'),
      () => saveCount([{ productId: 'dropped', counted: 12 }]),
    ],
    // Without the second bill, the first one's 10 are all sold and only the 2 from the count
    // remain, now at the 3,500 of the first bill rather than 9,000.
    change: () => deletePurchase('twice'),
    left: [2, 3_500],
  },
])(
  'leaves an earlier bill alone whose goods a count had found $what, while the merge can be taken back',
  async ({ before, change, left: [qty = 0, cost = 0] }) => {
    await after([...before, merge])
    await expect(change()).rejects.toThrow('تراجع عن الدمج')
    // What he is told to do puts it right.
    const { products, account } = await after([...before, merge, undo, change, merge])
    // For the swapped bill this is 114 goods and 50,000 + 94 × 2,000 = 238,000.
    expect([products[0]?.[0], account]).toEqual([20 + qty, 20 * 2_500 + qty * cost])
  },
)

it.each([
  { what: 'the last', move: () => sell('dropped', 9), price: 3_500 },
  { what: 'some', move: () => buy('dropped', 10, 3_500, 'more'), price: 2_500 },
])(
  'leaves an earlier bill alone where $what went back at a price that told otherwise, while the merge can be taken back',
  async ({ move, price }) => {
    // The return price doesn't fit the cost in the books. In the first case 1 of 10 is left,
    // booked at 35,000, and goes back for 3,500, which leaves a difference that a correction would
    // have to undo.
    const leave = async () => {
      await move()
      await sendBack('dropped', 1, price)
    }
    await after([mistype, leave, merge])
    await expect(correct()).rejects.toThrow('تراجع عن الدمج')
    expect(await after([mistype, leave, merge, undo, correct, merge])).toEqual(
      await after([correct, leave, merge]),
    )
  },
)

it('takes a correction of a later bill, also where a sale since then is dated back', async () => {
  // Saves the same bill, first wrong and then right. The sale in between is dated three days back,
  // before any of the bills, and must not count as a reason to refuse.
  const buyMore = (unitCost: number) => buy('kept', 10, unitCost, 'more')
  await after([correct, merge, () => buyMore(35_000), () => sell('kept', 2, addDays(isoDay(), -3))])
  await expect(buyMore(3_500)).resolves.toBe('more')
})

const buyOther = () => buy('dropped', 10, 4_000)
const daysLater = async () => passDays(2)
const buyLate = (unitCost: number) => () => buyEarlier(10, unitCost, 'late')
/**
 * Falls between the late bill, 17 days back, and the other bills, so on its day only the goods of
 * the late bill were there to bake with.
 */
const bakeLate = () => saveProduction({ productId: 'bread', qty: 5, date: addDays(isoDay(), -9) })
/**
 * Dated a day before the merge where daysLater has run, though it is typed after it.
 */
const sendLateBack = () => sendBack('kept', 10, 2_500, addDays(isoDay(), -1))

it.each([
  {
    what: 'a bill that was typed since with an earlier day, some of which went back',
    before: [buyOther, () => sell('kept', 10), daysLater, merge],
    wrong: [buyLate(9_250), sendLateBack, buyLate(3_250)],
    right: [buyLate(3_250), sendLateBack],
  },
  {
    what: 'an older bill of which some went back since with an earlier day',
    before: [buyOther],
    wrong: [buyLate(9_000), daysLater, merge, sendLateBack, buyLate(4_000)],
    right: [buyLate(4_000), daysLater, merge, sendLateBack],
  },
  {
    what: 'a bill that was typed since with an earlier day, as was bread of its goods',
    before: [buyOther, daysLater, merge],
    wrong: [buyLate(9_000), bakeLate, buyLate(3_000)],
    right: [buyLate(3_000), bakeLate],
  },
])('takes a correction of $what', async ({ before, wrong, right }) => {
  // Checks the corrected books twice, as merged and after an undo. The clock is set back before
  // each new run, as the steps move it two days on.
  for (const end of [[], [undo]]) {
    const corrected = await after([...before, ...wrong, ...end])
    passDays(0)
    expect(corrected).toEqual(await after([...before, ...right, ...end]))
    passDays(0)
  }
})

// The dropped product must not be needed from the trash to follow a correction, nor may the time
// that has passed matter.
it.each([
  { when: 'weeks later', pass: async () => passDays(16) },
  {
    when: 'once the trash is empty',
    pass: async () => purgeTrash(await storedTrash(), capabilitiesOf('owner')),
  },
  {
    when: 'once another device has emptied the trash',
    // Deletes the rows straight from the database, so this device hasn't emptied the trash itself.
    pass: async () => {
      const gone = await storedTrash()
      await privilegedDb.transact((documents) => {
        for (const { id } of gone) documents.delete(`users/${requireShopUid()}/trash/${id}`)
      })
    },
  },
])('takes a correction $when', async ({ pass }) => {
  await after([mistype, sellBoth, merge])
  await pass()
  await expect(correct()).resolves.toBe('bill of dropped')
})

// Here the sales keep their cost and the whole difference goes to the shelf. The 21 goods left are
// worth 52,500; the bill rises from 25,000 to 46,000, which makes 73,500, or 21 × 3,500. Deleted,
// it leaves 27,500, or 11 × 2,500.
it.each([
  { what: 'corrected', change: () => buy('dropped', 10, 4_600), worth: 21 * 3_500 },
  { what: 'deleted', change: () => deletePurchase('bill of dropped'), worth: 11 * 2_500 },
])('lets a bill be $what once another unit was chosen, which makes the merge final', async (bill) => {
  const countInSacks = () =>
    saveProduct({ id: 'kept', name: 'kept', unit: 'شوال' }, undefined, { unitsInOne: 1 / 40 })
  const { account } = await after([
    () => buy('dropped', 10, 2_500),
    sellBoth,
    merge,
    countInSacks,
    bill.change,
  ])
  expect([account, stockValue(getData().catalog)]).toEqual([bill.worth, bill.worth])
  // Final also means that the undo is refused, with a message that the unit has changed.
  await expect(undo()).rejects.toThrow('تغيّرت وحدة')
})

// For the late bill, the 21 goods at 2,500 and the 10 at 1,000 make 62,500 for 31, about 2,016
// apiece. The 3 sold since the merge take that cost; the 9 sold before it stay at 2,500.
it.each([
  { what: 'a bill is typed late', change: () => buyEarlier(10, 1_000, 'late') },
  { what: 'an older bill is corrected', change: () => buyEarlier(20, 4_000, 'bill of kept') },
])(
  'lets goods that were sold since a merge follow their cost, and no others, where $what',
  async ({ change }) => {
    const { products, account, sold } = await after([
      () => buy('dropped', 10, 2_500),
      sellBoth,
      merge,
      sellMore,
      async () => passDays(16),
      change,
    ])
    const [stock = 0, cost = 0] = products[0] ?? []
    // An average is rounded.
    expect(Math.abs((account ?? 0) - stock * cost)).toBeLessThan(stock)
    expect(sold).toBe(Math.round(9 * 2_500 + 3 * cost))
  },
)

/**
 * Gives the product a recipe just for one run of 5 and takes it away again, so by the time of the
 * merge only the production itself ties the goods together.
 */
const makeOf = (id: string, made: Readonly<Record<string, number>>) => async () => {
  await saveProduct({ id, name: id, recipe: aRecipe(made) })
  await saveProduction({ productId: id, qty: 5 })
  await saveProduct({ id, name: id, recipe: undefined })
}

it.each([
  { what: 'one had been made of the other', before: [makeOf('kept', { dropped: 1 })] },
  {
    what: 'both had been sent back together',
    before: [
      () => {
        // Both goods on one return, so a single document belongs to the two products that become
        // one.
        const items = [
          aPurchaseItem({ productId: 'kept', qty: 20, unitCost: 2_000 }),
          aPurchaseItem({ productId: 'dropped', qty: 5, unitCost: 3_500 }),
        ]
        return savePurchaseReturn({ supplierId: 'supplier', date: isoDay(), items })
      },
    ],
  },
  {
    what: 'something had been made of both, and a third one was merged before',
    before: [
      () => buy('other', 20, 9_000),
      makeOf('bread', { kept: 1, dropped: 1 }),
      () => mergeProducts('kept', 'other'),
    ],
  },
])('finds nothing to mend after a merge when the app starts again, where $what', async ({ before }) => {
  // A cost typed by hand comes last, so that any recalculation by putLateSoldCosts would show as a
  // change.
  const typeCost = () => saveProduct({ id: 'kept', name: 'kept', costPrice: 3_000 })
  const live = [correct, ...before, merge, typeCost]
  expect(await after([...live, putLateSoldCosts])).toEqual(await after(live))
})
