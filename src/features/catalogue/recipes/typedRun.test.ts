/*
 * Plays out sales, returns, runs, merges and deletions on a test business and checks how
 * `recordRun` shares flour between what was sold to order and what goes on the shelf. While cake
 * has no stock of its own, a sale takes its flour at once, so a run that covers those sales may
 * take flour for the rest alone. The helpers write through the app's own save and delete
 * functions, and the checks read the stored state back. The steps of a case share that state, so
 * their order decides the result.
 */
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { saveCount } from '@/books/stock/adjustments'
import { deleteProduction } from '@/books/stock/deleteProduction'
import { foundBy } from '@/books/stock/foundDifferences'
import { leaveAsFound } from '@/books/stock/settleCounts'
import { tellSoldLate } from '@/books/stock/soldOfRuns'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { blankRun, recordRun, type TypedRun } from './typedRun'

/**
 * Days are counted from today, since `recordRun` takes a run without a date as one of today.
 */
const yesterday = addDays(isoDay(), -1)

/**
 * Selling again under the same id replaces the sale: `sell(2)` and then `sell(3)` leave 3 sold,
 * not 5. The id follows from the day unless one is given, so a second sale on one day needs an id
 * of its own, such as 'next' or 'double'.
 */
const sell = (qty: number, date = isoDay(), id = `sale ${date}`, productId = 'cake') => {
  // The cost is read when the step runs, so a sale after a change of recipe or unit carries the
  // cost that holds by then.
  const items = [anInvoiceLine({ productId, qty, costAtSale: productNow(productId)?.costPrice })]
  return saveInvoice(anInvoiceInput({ id, customerId: undefined, customerName: '', date, items }))
}
/**
 * Finds its sale by the id that `sell` derives from the day, and takes from its one line, at index
 * 0. That is why the trays that come back are sold with an `undefined` id, which falls to that
 * default.
 */
const takeBack = (qty: number, date = isoDay()) =>
  createCustomerReturn(
    { customerName: '' },
    { allocations: [{ invoiceId: `sale ${date}`, lineIndex: 0, qty }] },
  )
/**
 * Each call gets a new id from `blankRun`, so two calls are two runs. `run` is spread last and can
 * set the id, the day or the answers. Without answers `recordRun` goes by `likelyAnswer`: after 3
 * sold, a run of 10 counts as covering them, as 10 is at least 3.
 */
const make = (qty: number, run: Partial<TypedRun> = {}) =>
  recordRun('cake', { ...blankRun(), qty: String(qty), ...run })
/**
 * The fixed id lets a later step delete these trays and make them anew. Each takes 2 cakes, so 2
 * trays made before a run of 10 leave 6 cakes on the shelf.
 */
const makeTrays = (qty: number) => recordRun('tray', { ...blankRun(), id: 'trays', qty: String(qty) })
const makeFirst = (qty: number) => make(qty, { id: 'first' })

/**
 * Changes what trays are made of from now on. Trays sold earlier keep what they took: 2 sold while
 * a tray held 2 cakes still count as 4 cakes after the recipe turns to flour, and a run of 10
 * leaves 6.
 */
const makeTraysOf = (quantities: Readonly<Record<string, number>>) =>
  saveProduct({ id: 'tray', name: 'صينية', recipe: aRecipe(quantities) })

/**
 * From here on a cake is 8 slices, and so is each one sold before. Of 3 sold with 1 come back, 2
 * are left, which are 16 slices, so a run of 80 leaves 64. Those 80 are 10 cakes, and flour ends
 * at 90 as it would without the change.
 */
const countInSlices = () =>
  saveProduct({ id: 'cake', name: 'كعك', unit: 'شريحة' }, undefined, { unitsInOne: 8 })

/**
 * Brings back what lies in the trash at that moment, in one go. A deleted run does not return with
 * it: a sale of 4 restored after its run was deleted takes 4 flour, which leaves 96 and no cakes.
 */
const restore = async () => restoreTrash(await storedTrash())

/**
 * Puts a run right by deleting it and typing another under a new id. After 3 sold and 10 made, the
 * deletion frees the 3 to be told of again, so 12 made anew leave 9 cakes and 88 flour. Typing the
 * second run before the first is deleted is a case of its own in the table.
 */
async function makeAnew(qty: number) {
  await deleteProduction('first')
  await make(qty)
}

beforeEach(async () => {
  // Each reading of the clock is a millisecond later than the last, so records written in quick
  // succession still get times in the order of the steps. It is set before the business opens, so
  // that what is stored from the start follows the same clock.
  let now = Date.now()
  jest.spyOn(Date, 'now').mockImplementation(() => ++now)
  // Cake and tray start without stock of their own, so a sale goes through the recipes down to
  // flour: a cake takes 1, and a tray takes 2 cakes and thus 2 flour. The costs agree with this,
  // at 3,000 for a cake and 6,000 for a tray.
  await openTestBusiness({
    catalog: [
      aProduct({ id: 'flour', stock: 100, costPrice: 3_000 }),
      aProduct({
        id: 'cake',
        name: 'كعك',
        trackStock: false,
        stock: 0,
        costPrice: 3_000,
        recipe: aRecipe({ flour: 1 }),
      }),
      aProduct({ id: 'tray', trackStock: false, stock: 0, costPrice: 6_000, recipe: aRecipe({ cake: 2 }) }),
    ],
  })
})
// Gives the real `Date.now` back, so that the next test starts counting from the actual time.
afterEach(() => jest.restoreAllMocks())

/**
 * A function and not a promise, so nothing starts until the loop calls it. What it looks up, such
 * as the id of a return, is then read from the state that the earlier steps left.
 */
type Step = () => Promise<unknown>

// `cake` and `flour` are the stocks after the last step, from 0 and 100 at the start. Take the
// batches: 20 sold to order leave 80 flour. The first 8 are said to be among them, so none stay
// and no flour is taken. The next 8 go the same way without an answer, as a run has told of these
// sales already. Of the last 8 only 4 were sold, so 4 cakes stay and take 4 flour, which leaves
// 76.
it.each<{ when: string; steps: readonly Step[]; cake: number; flour: number }>([
  { when: 'some are sold', steps: [() => sell(3), () => make(10)], cake: 7, flour: 90 },
  { when: 'all are sold', steps: [() => sell(10), () => make(10)], cake: 0, flour: 90 },
  {
    when: 'those that are sold were others',
    steps: [() => sell(3), () => make(10, { includesSold: false })],
    cake: 10,
    flour: 87,
  },
  {
    when: 'more are sold than it made, and they were others',
    steps: [() => sell(12), () => make(10, { includesSold: false }), () => make(5)],
    cake: 15,
    flour: 73,
  },
  {
    when: 'the sold ones are typed batch by batch',
    steps: [() => sell(20), () => make(8, { includesSold: true }), () => make(8), () => make(8)],
    cake: 4,
    flour: 76,
  },
  {
    when: 'one came back to be sold again',
    steps: [() => sell(3), () => takeBack(1), () => make(10)],
    cake: 8,
    flour: 90,
  },
  {
    when: 'it is typed a day late',
    steps: [() => sell(4, yesterday), () => sell(2), () => make(10, { date: yesterday })],
    cake: 4,
    flour: 90,
  },
  {
    when: 'some had been sold on the day before, and made by then',
    steps: [() => sell(4, yesterday), () => sell(2), () => make(10, { includesDayBefore: false })],
    cake: 8,
    flour: 86,
  },
  {
    when: 'it is for orders of the day before, too',
    steps: [() => sell(4, yesterday), () => sell(2), () => make(10, { includesDayBefore: true })],
    cake: 4,
    flour: 90,
  },
  {
    when: 'it is for orders of the day before, but of none before that',
    steps: [
      () => sell(9, addDays(yesterday, -1)),
      () => sell(4, yesterday),
      () => make(6, { includesDayBefore: true }),
    ],
    cake: 2,
    flour: 85,
  },
  {
    when: 'all orders of the day before were made on that day, but those of its evening',
    steps: [
      () => sell(4, yesterday),
      () => make(4, { date: yesterday }),
      () => sell(3, yesterday, 'evening'),
      () => make(5, { includesDayBefore: true }),
    ],
    cake: 2,
    flour: 91,
  },
  {
    when: 'orders of the day before are made batch by batch',
    steps: [() => sell(10, yesterday), () => make(6, { includesDayBefore: true }), () => make(6)],
    cake: 2,
    flour: 88,
  },
  {
    when: 'it is for orders of the day before, and the batch before it was all sold on its day',
    steps: [
      () => sell(4, yesterday),
      () => sell(6),
      () => make(5, { includesSold: true }),
      () => make(10, { includesDayBefore: true }),
      () => sell(5, yesterday),
      () => deleteInvoice(`sale ${isoDay()}`),
    ],
    cake: 10,
    flour: 85,
  },
  {
    when: 'it was for orders of the day before that are put right, come back, are deleted and brought back',
    steps: [
      () => sell(4, yesterday),
      () => sell(3, yesterday, 'other'),
      () => make(10, { includesDayBefore: true }),
      () => sell(5, yesterday),
      () => takeBack(1, yesterday),
      () => deleteInvoice('other'),
      restore,
    ],
    cake: 3,
    flour: 90,
  },
  {
    when: 'it was for orders of the day before, is typed twice, and the first is deleted',
    steps: [
      () => sell(4, yesterday),
      () => make(10, { id: 'first', includesDayBefore: true }),
      () => make(10),
      () => deleteProduction('first'),
    ],
    cake: 6,
    flour: 90,
  },
  {
    when: 'others are made on the same day',
    steps: [() => sell(3), () => make(10), () => make(5)],
    cake: 12,
    flour: 85,
  },
  {
    when: 'it is typed anew',
    steps: [() => sell(3), () => makeFirst(10), () => makeAnew(12)],
    cake: 9,
    flour: 88,
  },
  {
    when: 'it is typed anew after a sale from its shelf',
    steps: [() => sell(3), () => makeFirst(10), () => sell(2, isoDay(), 'next'), () => makeAnew(12)],
    cake: 7,
    flour: 88,
  },
  {
    when: 'all were sold, and more are made',
    steps: [() => sell(10), () => make(10), () => sell(4, isoDay(), 'next'), () => make(10)],
    cake: 6,
    flour: 80,
  },
  {
    when: 'all were sold, and it is typed anew',
    steps: [() => sell(10), () => makeFirst(10), () => makeAnew(12)],
    cake: 2,
    flour: 88,
  },
  {
    when: 'each of two days is typed in the evening',
    steps: [() => sell(5, yesterday), () => sell(6), () => make(8, { date: yesterday }), () => make(8)],
    cake: 5,
    flour: 84,
  },
  {
    when: 'the day before is typed after it',
    steps: [
      () => sell(5, yesterday),
      () => sell(6),
      () => make(8, { includesDayBefore: false }),
      () => make(8, { date: yesterday }),
    ],
    cake: 5,
    flour: 84,
  },
  {
    when: 'more are sold than it made, and those of the day before are typed after it',
    steps: [() => sell(5), () => make(4, { includesSold: false }), () => make(8, { date: yesterday })],
    cake: 7,
    flour: 88,
  },
  {
    when: 'those that are sold were others, and more are made',
    steps: [() => sell(3), () => make(10, { includesSold: false }), () => make(5)],
    cake: 15,
    flour: 82,
  },
  {
    when: 'it is typed anew after another',
    steps: [() => sell(3), () => makeFirst(10), () => make(5), () => makeAnew(12)],
    cake: 14,
    flour: 83,
  },
  {
    when: 'it is typed twice, and the one that told of them is deleted',
    steps: [() => sell(3), () => makeFirst(10), () => make(10), () => deleteProduction('first')],
    cake: 7,
    flour: 90,
  },
  {
    when: 'all were sold, it is typed twice, one is deleted and the sale put right',
    steps: [
      () => sell(10),
      () => makeFirst(10),
      () => make(10),
      () => deleteProduction('first'),
      () => sell(8),
    ],
    cake: 2,
    flour: 90,
  },
  {
    when: 'some are sold in a dish',
    steps: [() => sell(2, isoDay(), 'dish', 'tray'), () => make(10), () => sell(1, isoDay(), 'next', 'tray')],
    cake: 4,
    flour: 90,
  },
  {
    when: 'some are in trays that were made before it',
    steps: [() => makeTrays(2), () => make(10)],
    cake: 6,
    flour: 90,
  },
  {
    when: 'the trays that were made before it are of an earlier one',
    steps: [() => make(2), () => makeTrays(2), () => make(10)],
    cake: 8,
    flour: 88,
  },
  {
    when: 'the trays that had taken some are deleted and made anew',
    steps: [() => makeTrays(2), () => make(10), () => deleteProduction('trays'), () => makeTrays(3)],
    cake: 4,
    flour: 90,
  },
  {
    when: 'some are in trays that were sold, made and put right',
    steps: [
      () => sell(1, isoDay(), 'dish', 'tray'),
      () => makeTrays(3),
      () => make(10),
      () => sell(2, isoDay(), 'dish', 'tray'),
    ],
    cake: 4,
    flour: 90,
  },
  {
    when: 'they are in trays of now, but not in those that were sold and made before it',
    steps: [
      () => makeTraysOf({ flour: 3 }),
      () => sell(2, isoDay(), 'dish', 'tray'),
      () => makeTrays(3),
      () => makeTraysOf({ cake: 2 }),
      () => make(10),
    ],
    cake: 10,
    flour: 81,
  },
  {
    when: 'they are in trays of now, but not in those that were sold since, nor in one more of these',
    steps: [
      () => make(10),
      () => makeTraysOf({ flour: 3 }),
      () => sell(2, isoDay(), 'dish', 'tray'),
      () => makeTraysOf({ cake: 2 }),
      () => sell(3, isoDay(), 'dish', 'tray'),
    ],
    cake: 10,
    flour: 81,
  },
  {
    when: 'they were in trays that are made of flour by now',
    steps: [() => sell(2, isoDay(), 'dish', 'tray'), () => makeTraysOf({ flour: 3 }), () => make(10)],
    cake: 6,
    flour: 90,
  },
  {
    when: 'one comes back that was sold before they were counted by the slice',
    steps: [() => sell(3), countInSlices, () => takeBack(1), () => make(80)],
    cake: 64,
    flour: 90,
  },
  {
    when: 'a tray comes back that was sold before they were counted by the slice',
    steps: [() => sell(2, isoDay(), undefined, 'tray'), countInSlices, () => takeBack(1), () => make(80)],
    cake: 64,
    flour: 90,
  },
  {
    when: 'trays are put on a sale from before they were counted by the slice',
    steps: [() => sell(1), countInSlices, () => sell(2, isoDay(), undefined, 'tray'), () => make(80)],
    cake: 48,
    flour: 90,
  },
  {
    when: 'the sale is typed anew',
    steps: [() => sell(3), () => make(10), () => deleteInvoice(`sale ${isoDay()}`), () => sell(3)],
    cake: 7,
    flour: 90,
  },
  {
    when: 'the sale is deleted and brought back',
    steps: [() => sell(3), () => make(10), () => deleteInvoice(`sale ${isoDay()}`), restore],
    cake: 7,
    flour: 90,
  },
  {
    when: 'the sale is put right',
    steps: [() => sell(2), () => make(10), () => sell(3)],
    cake: 7,
    flour: 90,
  },
  {
    when: 'all turn out to be sold',
    steps: [() => sell(2), () => make(10), () => sell(10)],
    cake: 0,
    flour: 90,
  },
  {
    when: 'all seemed to be sold until the sale is put right',
    steps: [() => sell(2), () => make(10), () => sell(12), () => sell(3)],
    cake: 7,
    flour: 90,
  },
  {
    when: 'all seemed to be sold until a doubled sale is deleted',
    steps: [
      () => sell(3),
      () => sell(3, isoDay(), 'double'),
      () => make(5, { includesSold: true }),
      () => deleteInvoice('double'),
    ],
    cake: 2,
    flour: 95,
  },
  {
    when: 'a doubled sale is deleted once the shelves are counted',
    steps: [
      () => sell(3),
      () => sell(3, isoDay(), 'double'),
      () => make(10),
      () =>
        saveCount([
          { productId: 'cake', counted: 7 },
          { productId: 'flour', counted: 90 },
        ]),
      async () => leaveAsFound(await foundBy(() => deleteInvoice('double'))),
    ],
    cake: 7,
    flour: 90,
  },
  {
    when: 'a sale is restored whose run is gone',
    steps: [
      () => makeFirst(10),
      () => sell(4),
      () => deleteInvoice(`sale ${isoDay()}`),
      () => deleteProduction('first'),
      restore,
    ],
    cake: 0,
    flour: 96,
  },
  {
    when: 'a sale, its return and a tray are restored before it is typed anew',
    steps: [
      () => makeFirst(10),
      () => sell(4),
      () => takeBack(1),
      () => sell(1, isoDay(), 'of tray', 'tray'),
      () => deleteInvoice(getData().invoices?.find(({ type }) => type === 'return')?.id ?? ''),
      () => deleteInvoice(`sale ${isoDay()}`),
      () => deleteInvoice('of tray'),
      () => deleteProduction('first'),
      restore,
      () => make(10),
    ],
    cake: 5,
    flour: 90,
  },
  {
    when: 'one comes back later',
    steps: [() => sell(3), () => make(10), () => takeBack(1)],
    cake: 8,
    flour: 90,
  },
  {
    when: 'its quantity is followed since',
    steps: [() => sell(3), () => saveProduct({ id: 'cake', name: 'كعك', trackStock: true }), () => make(10)],
    cake: 7,
    flour: 90,
  },
  {
    when: 'some stood there and were counted',
    steps: [
      () => sell(3),
      () => saveProduct({ id: 'cake', name: 'كعك', trackStock: true, stock: 7 }),
      () => make(5),
    ],
    cake: 12,
    flour: 92,
  },
])('takes the ingredients of a first run once where $when', async ({ steps, cake, flour }) => {
  for (const step of steps) {
    await step()
    // The app does so by itself, and finds nothing: no other phone has sold any.
    await tellSoldLate()
  }
  // With 3 sold and 10 made, 3 flour went with the sale and 7 with the run, which gives 7 and 90.
  // A run that took flour for the sold ones again would end at 87.
  expect([productNow('cake')?.stock, productNow('flour')?.stock]).toEqual([cake, flour])
  // The ledger must come to the same worth as the shelves. `toBe` lets no remainder of rounding
  // pass.
  expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)).toBe(stockValue(getData().catalog))
  await expectStockToHold()
})

// Both directions of the merge, since the sales to order may hang on the product that stays or on
// the one that goes.
it.each([
  ['cake', 'double'],
  ['double', 'cake'],
] as const)(
  'asks at the next run what was sold to order under another name, where %s stays',
  async (keepId, dropId) => {
    // It has the same recipe as cake but no run of its own, so its 3 sold take flour: 90 after the
    // run of cake becomes 87.
    await saveProduct({ id: 'double', name: 'كعكة', recipe: aRecipe({ flour: 1 }) })
    await make(10)
    await sell(3, isoDay(), 'sale', 'double')
    await mergeProducts(keepId, dropId)
    await tellSoldLate()
    // The merge alone takes nothing off the shelf. The 3 wait for the next run to tell of them.
    expect(productNow(keepId)?.stock).toBe(10)
    await recordRun(keepId, { ...blankRun(), qty: '10' })
    // The second 10 cover the 3 sold, as 10 is at least 3, so 7 are added to the 10 on the shelf
    // and 7 flour are taken from 87.
    expect([productNow(keepId)?.stock, productNow('flour')?.stock]).toEqual([17, 80])
  },
)

// None were sold today, so the whole run is left over and could have been for the 4 of yesterday.
// `isUnanswered` then holds until `includesDayBefore` is given.
it('asks once a day whether a run was for orders of the day before', async () => {
  await sell(4, yesterday)
  await expect(make(6)).rejects.toThrow('قل أولًا هل هذه الكمية مما بيع أو استُعمل من قبل.')
  await make(6, { includesDayBefore: false })
  // Passes without an answer, because the run before it has settled the question for this day.
  // Flour shows that the refused run took nothing: 100 less 4, 6 and 5 is 85.
  await make(5)
  expect([productNow('cake')?.stock, productNow('flour')?.stock]).toEqual([11, 85])
})

// A quantity of 0 is never unanswered, so the refusal is about the quantity and not the question
// of what was sold, although 0 is fewer than the 3 sold.
it('refuses a run of none, also where some were sold before', async () => {
  await sell(3)
  await expect(make(0, { note: 'للغد' })).rejects.toThrow('الكمية يجب أن تكون أكثر من صفر.')
  await make(10)
  // The refused run has not told of the 3 sold, so they still come off this one.
  expect(productNow('cake')?.stock).toBe(7)
})
