/*
 * Plays histories of a small bakery in which papers are typed late, deleted or typed anew, and
 * checks that costs end as if each had been right from the start. The first table compares the
 * shelf, the stock account and the cost of sales with figures worked out by hand. The second adds
 * sales of another phone, whose costs may follow only once the server is in reach again. The last
 * test lives through random histories twice, with their mistakes and without, and compares the
 * outcome. They share a clock that moves with every reading, and a counter for the ids of bills.
 */
import fc from 'fast-check'

import { saveProduct } from '@/books/catalogue/saveProduct'
import { deletePurchaseReturn, savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoice, anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe, aStockMove } from '@/core/stock/testing/fixtures'
import { addDays, DAY_MS, isoDay, isoTime } from '@/core/values/days'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import * as freshness from '@/store/live/freshness'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deleteProduction } from './deleteProduction'
import { saveProduction } from './production'
import { putLateSoldCosts } from './soldCosts'
import { expectStockToHold, productNow } from './testing/laws'
import { deleteWriteOff, writeOffStock } from './writeOffs'

/** So much that what is rounded off an average can't be taken for a fault. */
const DINAR = 1_000_000

const day = (daysAgo: number) => addDays(isoDay(), -daysAgo)

const walkIn = { customerId: undefined, customerName: '' }

/**
 * Never set back, so that no two bills share an id: saving under a known id would change the
 * earlier bill instead of adding one.
 */
let bills = 0

/**
 * Freight is spread over the quantity: 100 at 10 dinars with 200 of freight land at 12 each.
 */
function buy(qty: number, dinars: number, daysAgo = 0, freight = 0) {
  const unitCost = dinars * DINAR
  const landedUnitCost = unitCost + (freight * DINAR) / qty
  const items = [aPurchaseItem({ productId: 'flour', qty, unitCost, landedUnitCost })]
  const totals = { goodsTotal: qty * unitCost, extrasTotal: freight * DINAR }
  return savePurchase(aPurchase({ id: `bill-${++bills}`, date: day(daysAgo), items, ...totals }))
}

/**
 * The price is what the supplier gives back, which need not be what the goods cost on the shelf.
 */
function sendBack(qty: number, dinars: number, daysAgo = 0) {
  const items = [aPurchaseItem({ productId: 'flour', qty, unitCost: dinars * DINAR })]
  return savePurchaseReturn({ supplierId: 'supplier', date: day(daysAgo), items })
}

const sell = (productId: string, qty: number, id?: string) =>
  saveInvoice(anInvoiceInput({ ...walkIn, id, date: day(0), items: [anInvoiceLine({ productId, qty })] }))

const bake = (qty: number, daysAgo = 0) => saveProduction({ productId: 'cake', qty, date: day(daysAgo) })

const throwAway = (qty: number) => writeOffStock({ productId: 'flour', qty, kind: 'damaged' })

async function writeRecipe(flour: number) {
  const cake = productNow('cake')
  if (cake) await saveProduct({ ...cake, recipe: aRecipe({ flour }) })
}

/**
 * Worked out from the whole ledger at each call, so it is independent of the cost kept on the
 * product. An account without entries counts as zero.
 */
const inBooks = (account: string) => balancesOf(journalOfLedger(getData())).get(account) ?? 0

/** In dinars. */
const figures = () => ({
  shelf: Math.round(stockValue(getData().catalog) / DINAR),
  stockAccount: Math.round(inBooks(ACCOUNT.inventory) / DINAR),
  sold: Math.round(inBooks(ACCOUNT.cogs) / DINAR),
})

/**
 * Both products start without stock or cost, so whatever worth is found later comes from the
 * history played.
 */
const openBakery = () =>
  openTestBusiness({
    catalog: [
      aProduct({ id: 'flour', stock: 0, costPrice: 0 }),
      aProduct({ id: 'cake', stock: 0, costPrice: 0, recipe: aRecipe({ flour: 1 }) }),
    ],
    suppliers: [aSupplier({ id: 'supplier' })],
  })

let now = 0

beforeEach(async () => {
  // Begins at the real time for each test; a case may push it on by a whole day.
  now = Date.now()
  // What is written within one millisecond has no order.
  jest.spyOn(Date, 'now').mockImplementation(() => ++now)
  await openBakery()
})

it.each([
  {
    what: 'a write-off is deleted after a delivery',
    // At the sale 20 at 5 and 100 at 10 lie there, about 9.17 each. With the write-off gone it is
    // 200 for 1,500, so the sale must come down to 7.5.
    async play() {
      await buy(100, 5)
      const mistake = await throwAway(80)
      await buy(100, 10)
      await sell('flour', 20)
      await deleteWriteOff(mistake)
    },
    left: 180 * 7.5,
    sold: 20 * 7.5,
  },
  {
    what: 'a mistyped return to the supplier is typed anew after a sale',
    // Nothing of the mistyped 500 may stay behind: 100 less the 5 sent back leaves 95, all sold at
    // 50.
    async play() {
      await buy(100, 50)
      const mistake = await sendBack(5, 500)
      await sell('flour', 60)
      await deletePurchaseReturn(mistake)
      await sendBack(5, 50)
      await sell('flour', 35)
    },
    left: 0,
    sold: 95 * 50,
  },
  {
    what: 'a return to the supplier is typed a day late',
    // The goods sent back leave at their landed cost of 12, not at the 10 that the supplier gives
    // back: 1,200 - 720 - 240 leaves 240 for the last 20.
    async play() {
      await buy(100, 10, 1, 200)
      await sell('flour', 60)
      await sendBack(20, 10, 1)
    },
    left: 20 * 12,
    sold: 60 * 12,
  },
  {
    what: 'a run is typed a day late, after a delivery',
    // The run belongs to yesterday, when there was only flour at 3. Taken at today's average of
    // 4.5 the cakes would be too dear.
    async play() {
      await buy(100, 3, 1)
      await buy(100, 6)
      await bake(80, 1)
      await sell('cake', 80)
    },
    left: 20 * 3 + 100 * 6,
    sold: 80 * 3,
  },
  {
    what: 'a run is typed anew after a sale and a delivery',
    // The second run comes after both deliveries, so its flour costs 900 / 200 = 4.5, and the 40
    // cakes sold from the first run follow it. What is left is 140 flour and 20 cakes.
    async play() {
      await buy(100, 3)
      const mistake = await bake(80)
      await sell('cake', 40)
      await buy(100, 6)
      await deleteProduction(mistake)
      await bake(60)
    },
    left: 160 * 4.5,
    sold: 40 * 4.5,
  },
  {
    what: 'a run is typed anew by another recipe',
    // The first run made cakes of 5 flour, at 10 dinars each. The second takes 50 flour for 100
    // cakes, at 1 dinar each: 60 are sold and 40 left.
    async play() {
      await buy(1_000, 2)
      await writeRecipe(5)
      const mistake = await bake(100)
      await sell('cake', 60)
      await deleteProduction(mistake)
      await writeRecipe(0.5)
      await bake(100)
    },
    left: 950 * 2 + 40,
    sold: 60,
  },
  {
    what: 'a return to the supplier is deleted, and a run of that day was typed on the next',
    async play() {
      await buy(100, 5)
      const mistake = await sendBack(20, 1)
      // From here on, one day ago means the day of the delivery and of the return.
      now += DAY_MS
      await bake(50, 1)
      await sell('cake', 10)
      await deletePurchaseReturn(mistake)
    },
    left: 90 * 5,
    sold: 10 * 5,
  },
  {
    what: 'a cashier deletes a write-off after a delivery',
    async play() {
      await buy(100, 5)
      const mistake = await throwAway(80)
      await buy(100, 10)
      await continueAs('cashier')
      await deleteWriteOff(mistake)
    },
    left: 200 * 7.5,
    sold: 0,
  },
  {
    what: 'a cashier takes back what was sold before a dearer delivery',
    // The goods come back at the 5 they were sold for. At the average of 7.5 on the shelf by then,
    // they would bring 125 dinars too many.
    async play() {
      await buy(100, 5)
      await sell('flour', 50, 'sale')
      await buy(50, 10)
      await continueAs('cashier')
      await createCustomerReturn(walkIn, { allocations: [{ invoiceId: 'sale', lineIndex: 0, qty: 50 }] })
    },
    left: 100 * 5 + 50 * 10,
    sold: 0,
  },
  {
    what: 'a phone without a line has written its average over that of another',
    async play() {
      await buy(100, 5)
      await setDatabaseLine({ state: 'unreachable' })
      await buy(100, 20)
      await setDatabaseLine({ state: 'reachable' })
      const unitCost = 40 * DINAR
      const items = [aPurchaseItem({ productId: 'flour', qty: 100, unitCost })]
      const brought = { purchaseId: 'unseen', productId: 'flour', qty: 100, unitCost, date: day(0) }
      // Stands for what the other phone has written: its bill, its move and the joint stock of
      // 300. The cost in the row is still the one known here, without the 40, until
      // putLateSoldCosts takes up the unseen bill.
      await seed({
        purchases: [aPurchase({ id: 'unseen', date: day(0), items, goodsTotal: 100 * unitCost })],
        stockMoves: [aStockMove({ ...brought, reason: 'purchase', createdAt: isoTime() })],
        catalog: [{ ...aProduct(), ...productNow('flour'), stock: 300 }],
      })
      await putLateSoldCosts()
    },
    left: 100 * (5 + 20 + 40),
    sold: 0,
  },
])(
  'has the right cost on the shelf, in the books and in the sales once $what',
  async ({ play, left, sold }) => {
    await play()
    // Shelf and account must both meet the same figure: one is stock times cost in the catalogue,
    // the other comes from the journal.
    expect(figures()).toEqual({ shelf: left, stockAccount: left, sold })
    await expectStockToHold()
  },
)

it.each([
  {
    what: 'a write-off was deleted',
    async play() {
      const mistake = await throwAway(80)
      await buy(100, 10)
      return () => deleteWriteOff(mistake)
    },
    cost: 7.5,
  },
  {
    what: 'a return to the supplier was deleted',
    async play() {
      const mistake = await sendBack(50, 2)
      return () => deletePurchaseReturn(mistake)
    },
    cost: 5,
  },
  {
    what: 'a return to the supplier was typed late',
    // The return is dated before the second delivery, so it takes 50 at 5. There remain 50 at 5
    // and 150 at 10, or 1,750 / 200 = 8.75.
    async play() {
      await buy(150, 10)
      return () => sendBack(50, 3, 1)
    },
    cost: 8.75,
  },
])(
  "lets another phone's sales follow once the line is back, where $what without one",
  async ({ play, cost }) => {
    await buy(100, 5, 1)
    const change = await play()
    const costAtSale = productNow('flour')?.costPrice
    // Seeds the invoice and its move directly instead of calling saveInvoice, so that each sale
    // carries the cost the other phone knew at the time.
    const sellElsewhere = (id: string, offline?: true) => {
      const move = { id, invoiceId: id, productId: 'flour', qty: -1, date: day(0), createdAt: isoTime() }
      const items = [anInvoiceLine({ productId: 'flour', qty: 1, costAtSale })]
      return seed({
        invoices: [anInvoice({ id, date: day(0), items, customerId: undefined })],
        stockMoves: [aStockMove({ ...move, reason: 'sale', offline })],
      })
    }
    await sellElsewhere('before')
    jest.spyOn(freshness, 'isServerFresh').mockReturnValue(false)
    await change()
    await sellElsewhere('meanwhile', true)
    const costs = () => ['before', 'meanwhile'].map((id) => storedRow('invoices', id)?.items[0]?.costAtSale)
    // While the server's data is not fresh, the change must leave both sales as they were.
    expect(costs()).toEqual([costAtSale, costAtSale])

    jest.mocked(freshness.isServerFresh).mockReturnValue(true)
    await putLateSoldCosts()
    expect(costs()).toEqual([cost * DINAR, cost * DINAR])
  },
)

type Step = {
  readonly does: keyof typeof WORK
  readonly qty: number
  readonly dinars: number
  readonly daysAgo: number
  /** It is deleted after so many more steps. */
  readonly undoneAfter?: number
}

const WORK = {
  // A hundredfold, while other steps take 9 at most. The opening leaves 890 flour and 100 cakes,
  // so ten steps can't empty either shelf.
  buy: ({ qty, dinars, daysAgo }: Step) => buy(qty * 100, dinars, daysAgo),
  sendBack: ({ qty, dinars, daysAgo }: Step) => sendBack(qty, dinars, daysAgo),
  bake: ({ qty, daysAgo }: Step) => bake(qty, daysAgo),
  throwAway: ({ qty }: Step) => throwAway(qty),
  sellFlour: ({ qty }: Step) => sell('flour', qty),
  sellCakes: ({ qty }: Step) => sell('cake', qty),
  takeBack: async () => {
    // The first sale was of 10 and a history has at most ten steps, so there is always one left to
    // take back.
    const allocations = [{ invoiceId: 'first-sale', lineIndex: 0, qty: 1 }]
    await createCustomerReturn(walkIn, { allocations })
    return ''
  },
}

const UNDO = {
  sendBack: deletePurchaseReturn,
  bake: deleteProduction,
  throwAway: deleteWriteOff,
}

/**
 * The other kinds are written with today's date. Their daysAgo must be 0, or the sorting by day
 * would place them earlier than they happened.
 */
const LATE: readonly Step['does'][] = ['buy', 'sendBack', 'bake']

const step = fc
  .record({
    does: fc.constantFrom(...(Object.keys(WORK) as Step['does'][])),
    qty: fc.integer({ min: 1, max: 9 }),
    dinars: fc.integer({ min: 1, max: 20 }),
    daysAgo: fc.nat(2),
    undoneAfter: fc.option(fc.integer({ min: 1, max: 4 }), { nil: undefined }),
  })
  .map((typed): Step => {
    const { does, daysAgo, undoneAfter } = typed
    const isMistake = does in UNDO
    return {
      ...typed,
      daysAgo: LATE.includes(does) ? daysAgo : 0,
      undoneAfter: isMistake ? undoneAfter : undefined,
    }
  })

/** Gives the worth of what is left, and of what was sold and thrown away. */
async function live(history: readonly Step[]): Promise<readonly number[]> {
  await openBakery()
  // Older than the two days a step may be late, so that every late paper finds goods on the shelf.
  await buy(1_000, 3, 3)
  await bake(100, 3)
  await sell('flour', 10, 'first-sale')
  const mistakes: { readonly undo: () => Promise<unknown>; readonly at: number }[] = []
  for (const [at, typed] of history.entries()) {
    const { does, undoneAfter } = typed
    const id = await WORK[does](typed)
    if (undoneAfter) mistakes.push({ undo: () => UNDO[does as keyof typeof UNDO](id), at: at + undoneAfter })
    const isLast = at === history.length - 1
    // A mistake whose turn would come after the end is undone with the last step, so none outlives
    // the history.
    for (const mistake of mistakes) if (mistake.at === at || (isLast && mistake.at > at)) await mistake.undo()
    expect(Math.abs(stockValue(getData().catalog) - inBooks(ACCOUNT.inventory))).toBeLessThan(DINAR / 10)
  }
  // Read before the rest is sold, which empties the stock account. Whatever stayed on that account
  // afterwards would be a cost that no goods carry.
  const found = [ACCOUNT.inventory, ACCOUNT.cogs, ACCOUNT.inventoryLoss].map(inBooks)
  for (const id of ['flour', 'cake']) await sell(id, productNow(id)?.stock ?? 0)
  expect(Math.abs(inBooks(ACCOUNT.inventory))).toBeLessThan(DINAR / 10)
  await expectStockToHold()
  return found
}

it('leaves any history as if all had been typed in time, and no mistake made', () =>
  fc.assert(
    fc.asyncProperty(fc.array(step, { minLength: 3, maxLength: 10 }), async (history) => {
      const found = await live(history)
      // Leaves out what was deleted and puts the older days first. The sort is stable, so steps of
      // one day keep the order in which they were typed.
      const right = history.filter(({ undoneAfter }) => !undoneAfter).sort((a, b) => b.daysAgo - a.daysAgo)
      for (const [at, figure] of (await live(right)).entries())
        expect(Math.abs(figure - (found[at] ?? 0))).toBeLessThan(DINAR / 10)
    }),
    { numRuns: 30 },
  ))
