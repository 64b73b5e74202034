/*
 * These tests hold the worth of the shelf, quantity times cost in the catalogue, against the
 * balance of the inventory account in the journal, after costs were typed for a product at various
 * moments of its life. Small helpers type, sell, buy and send back one product, and share a mocked
 * clock that the tests push on by days. Most cases begin with goods of a known worth, write some
 * papers, let putLateSoldCosts finish, and compare both figures. Two properties do so with random
 * histories, one of them by living the same life twice, with and without a mistyped cost.
 */
import fc from 'fast-check'

import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { closeBooks, reopenBooks } from '@/books/frame/periodLock'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { deletePurchaseReturn, savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { applyCostToPastSales } from '@/books/sales/pastCosts'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { newId, oldestFirst } from '@/core/records/record'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoice, anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase, aPurchaseItem, aRecipe, aStockMove } from '@/core/stock/testing/fixtures'
import { addDays, DAY_MS, isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { beginFirstLoad, cancelFirstLoad } from '@/store/sync/progress'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { saveCount } from './adjustments'
import { saveProduction } from './production'
import { putLateSoldCosts } from './soldCosts'
import { expectStockToHold, productNow } from './testing/laws'

/** So much that what is rounded off an average can't be taken for a fault. */
const DINAR = 1_000_000

const productId = 'product'
const walkIn = { customerId: undefined, customerName: '' }

/**
 * It is not set back between tests or random runs: time only goes on from wherever the last one
 * left it.
 */
let now = Date.now()

// Each look at the clock is 3 ms after the last, so that records written one after another have
// distinct times and an order that can be relied on.
beforeEach(() => jest.spyOn(Date, 'now').mockImplementation(() => (now += 3)))
afterEach(() => jest.restoreAllMocks())

const stock = () => productNow()?.stock ?? 0
const day = (daysAgo: number) => addDays(isoDay(), -daysAgo)
const type = (fields: object, said = {}) =>
  saveProduct({ id: productId, name: 'أرز', ...fields }, undefined, said)

/**
 * The line carries the cost that the product has at this moment, as a till would send it. Tests
 * give an id where they look at the sale again.
 */
function sell(qty: number, { daysAgo = 0, id = newId() } = {}) {
  const items = [anInvoiceLine({ productId, qty, costAtSale: productNow()?.costPrice })]
  return saveInvoice(anInvoiceInput({ ...walkIn, id, date: day(daysAgo), items }))
}

/** Saved again by its id, it is corrected. */
function buy(qty: number, dinars: number, { daysAgo = 0, id = newId() } = {}) {
  const items = [aPurchaseItem({ qty, unitCost: dinars * DINAR })]
  // A corrected bill keeps its stored date, and `daysAgo` counts for a new one only.
  const date = storedRow('purchases', id)?.date ?? day(daysAgo)
  return savePurchase(aPurchase({ id, date, items, goodsTotal: qty * dinars * DINAR, createdAt: undefined }))
}

function sendBack(qty: number, dinars: number) {
  const items = [aPurchaseItem({ qty, unitCost: dinars * DINAR })]
  return savePurchaseReturn({ id: newId(), date: isoDay(), supplierId: 'supplier', items })
}

/** In dinars: what the shelf holds at its cost, and what the journal says that it does. */
function shelfAndBooks(): readonly [number, number] {
  // An account without entries has no balance at all, which counts as 0 here.
  const { [ACCOUNT.inventory]: books = 0 } = Object.fromEntries(balancesOf(journalOfLedger(getData())))
  return [stockValue(getData().catalog) / DINAR, books / DINAR]
}

/** A product that has been there for some days. */
async function begin(qty: number, dinars: number): Promise<void> {
  // Some tests call this again midway to start over with the same product id.
  await openTestBusiness({ suppliers: [aSupplier({ id: 'supplier' })] })
  await type({ trackStock: true, stock: qty, costPrice: dinars * DINAR })
  // Five days on, whatever follows falls after the day on which the goods were first typed, so
  // that another cost is no longer one of the first day.
  now += 5 * DAY_MS
}

/**
 * One shape for all kinds of work: each takes the fields it needs and leaves the others alone.
 */
type Step = {
  readonly qty: number
  readonly dinars: number
  readonly daysAgo: number
  readonly place: number
}

/**
 * The sale at that place, counted from the oldest, or undefined where there are fewer. Sorting
 * changes an array in place, but here it is the new one that the filter made.
 */
const saleAt = (place: number) =>
  getData()
    .invoices?.filter(({ type: kind }) => kind === 'sale')
    .sort(oldestFirst)[place]

/**
 * The random histories choose from these by key, so whatever is added here is tried by the first
 * property as well.
 */
const WORK = {
  typeCost: ({ dinars }: Step) => type({ costPrice: dinars * DINAR }),
  typeCostAsMistyped: ({ dinars }: Step) => type({ costPrice: dinars * DINAR }, { isCostMistyped: true }),
  typeQuantity: ({ qty }: Step) => type({ stock: qty }),
  typeBoth: ({ qty, dinars }: Step) => type({ stock: qty, costPrice: dinars * DINAR }),
  typePrice: ({ dinars }: Step) => type({ salePrice: dinars * DINAR }),
  count: ({ qty }: Step) => saveCount([{ productId, counted: qty }]),
  // No more is sold than is there. Being async, it gives a promise even where the check says
  // false, and the caller can attach its `catch` to it.
  sell: async ({ qty }: Step) => stock() >= qty && sell(qty),
  sellLate: async ({ qty, daysAgo }: Step) => stock() >= qty && sell(qty, { daysAgo }),
  editSale: async ({ qty, place }: Step) => {
    const sale = saleAt(place)
    const [line] = sale?.items ?? []
    // The old quantity goes back before the new one leaves: with 2 in stock and 5 on the line, up
    // to 7 can be sold.
    if (sale && line && stock() + line.qty >= qty) await saveInvoice({ ...sale, items: [{ ...line, qty }] })
  },
  deleteSale: ({ place }: Step) => deleteInvoice(saleAt(place)?.id ?? ''),
  takeBack: async ({ place }: Step) => {
    const allocations = [{ invoiceId: saleAt(place)?.id ?? '', lineIndex: 0, qty: 1 }]
    await createCustomerReturn(walkIn, { allocations })
  },
  buy: ({ qty, dinars }: Step) => buy(qty, dinars),
  buyLate: ({ qty, dinars, daysAgo }: Step) => buy(qty, dinars, { daysAgo }),
  editBill: async ({ qty, dinars, place }: Step) => {
    const bill = getData().purchases?.[place]
    // The old goods of the bill leave and the new ones come: with 4 in stock, a bill of 10 can
    // become one of 6, but not of 5. Of the bill that is passed on, `buy` takes only the id.
    if (bill && stock() + qty >= (bill.items[0]?.qty ?? 0)) await buy(qty, dinars, bill)
  },
  deleteBill: async ({ place }: Step) => {
    const bill = getData().purchases?.[place]
    // A bill goes only while as many as it brought are still in stock, or the shelf would be
    // overdrawn.
    if (bill && stock() >= (bill.items[0]?.qty ?? 0)) await deletePurchase(bill.id)
  },
  sendBack: async ({ qty, dinars }: Step) => stock() >= qty && sendBack(qty, dinars),
  keep: async ({ place }: Step) => {
    const sent = getData().purchaseReturns?.[place]
    if (sent) await deletePurchaseReturn(sent.id)
  },
}

/**
 * A history may ask for what the books refuse, and simply goes on without it. Any other error
 * still fails the test.
 */
function passRefusal(error: unknown): void {
  if (!(error instanceof LedgerRefusal)) throw error
}

it('has the worth of the shelf in the books, whatever cost is typed and whatever becomes of papers from before', () => {
  // Places are 0 or 1, so that short histories often hit a sale or a bill that exists, and hit the
  // same one again.
  const step = fc.record({
    does: fc.constantFrom(...(Object.keys(WORK) as (keyof typeof WORK)[])),
    qty: fc.integer({ min: 1, max: 15 }),
    dinars: fc.integer({ min: 1, max: 20 }),
    daysAgo: fc.integer({ min: 1, max: 3 }),
    place: fc.nat(1),
  })
  // Either 20 goods at 10, or none yet but a cost of 9 that is already typed.
  const beginnings = fc.constantFrom([20, 10] as const, [0, 9] as const)
  return fc.assert(
    fc.asyncProperty(
      beginnings,
      fc.array(step, { minLength: 3, maxLength: 8 }),
      async (beginning, history) => {
        await begin(beginning[0], beginning[1])
        for (const { does, ...how } of history) {
          const work: Promise<unknown> = WORK[does](how)
          await work.catch(passRefusal)
        }
        await putLateSoldCosts()
        const [shelf, books] = shelfAndBooks()
        // A tenth of a dinar is 100,000 of the smallest units: room for rounded averages, but far
        // less than one unit of goods at the lowest cost of 1.
        expect(Math.abs(shelf - books)).toBeLessThan(0.1)
        await expectStockToHold()
      },
    ),
    { numRuns: 100 },
  )
})

// All begin with 10 at 5, worth 50. The bill adds 80, the return takes 30, and the typed cost
// makes it 10 at 8.
it.each([
  { what: 'a bill', write: () => buy(10, 8), worth: 130 },
  { what: 'a return', write: () => sendBack(5, 6), worth: 20 },
  { what: 'a typed cost', write: () => type({ costPrice: 8 * DINAR }), worth: 80 },
])('has the worth of $what that was written before the moves had arrived', async ({ write, worth }) => {
  await begin(10, 5)
  // The write has to fall between this and the cancelling below, or it would find the moves there
  // and take the usual way.
  beginFirstLoad(['stockMoves'])
  await write()
  cancelFirstLoad()
  await putLateSoldCosts()
  expect(shelfAndBooks()).toEqual([worth, worth])
})

/**
 * Two ways to say that nothing is there, which must come to the same.
 */
const looks = {
  typed: () => type({ stock: 0 }),
  counted: () => saveCount([{ productId, counted: 0 }]),
}

it.each(Object.entries(looks))(
  'leaves no worth on an empty shelf that was overdrawn until it was %s',
  async (_, look) => {
    await begin(0, 0)
    await sell(12)
    // 12 were sold and 10 came, so 2 are missing. At a cost of 10 they would leave -20 behind,
    // unless saying that the shelf is empty clears their worth too.
    await buy(10, 10)
    await look()
    expect(shelfAndBooks()).toEqual([0, 0])

    // The only bill that told what the goods had cost is gone, but not what their sale has taken.
    await begin(0, 0)
    await buy(10, 10, { id: 'bill' })
    await sell(10)
    await deletePurchase('bill')
    expect(shelfAndBooks()).toEqual([-100, -100])
    await look()
    expect(shelfAndBooks()).toEqual([0, 0])
    // New goods start from nothing: any remainder of the -100 would show in these 100.
    await buy(10, 10)
    expect(shelfAndBooks()).toEqual([100, 100])
  },
)

it('enters a new price on its own day', async () => {
  await begin(100, 10)
  await sell(10, { id: 'sale' })
  // Read anew at each call, it gives the balances from entries before today. The first reading has
  // to be taken before the new cost is typed.
  const before = () => balancesOf(journalOfLedger(getData()).filter(({ date }) => date < isoDay()))
  const earlier = before()
  await type({ costPrice: 12 * DINAR })
  expect(before()).toEqual(earlier)
  // The 90 that are left are worth 12 each. Once the sale is deleted, its 10 come back at the new
  // cost too, which makes 1,200.
  expect(shelfAndBooks()).toEqual([1_080, 1_080])
  await deleteInvoice('sale')
  expect(shelfAndBooks()).toEqual([1_200, 1_200])
})

it('leaves what was sold at its cost where only more goods had been typed on the day of a new price', async () => {
  await begin(20, 10)
  // The 3 more came at the old cost of 10, so they don't make 14 a correction: the sale stays at
  // 10, and the 13 that are left are worth 182.
  await type({ stock: 23 })
  await sell(10, { id: 'sale' })
  await type({ costPrice: 14 * DINAR })
  expect(storedRow('invoices', 'sale')?.items[0]?.costAtSale).toBe(10 * DINAR)
  expect(shelfAndBooks()).toEqual([182, 182])
})

it('stays once the product is no longer counted, though an old paper of it is saved again', async () => {
  await begin(20, 10)
  // The average is now 12, from 200 and 160 over 30 goods. Saving the bill again below must not
  // bring that back over the typed 13.
  await buy(10, 16, { id: 'bill' })
  await type({ trackStock: false })
  await type({ costPrice: 13 * DINAR })
  await buy(10, 16, { id: 'bill' })
  expect(productNow(productId)?.costPrice).toBe(13 * DINAR)
})

it('lets what was sold before any had come take another cost at once, and then that of the bill', async () => {
  await begin(0, 9)
  await sell(5, { id: 'sale' })
  const soldAt = () => (storedRow('invoices', 'sale')?.items[0]?.costAtSale ?? 0) / DINAR
  // 5 are missing, so the typed cost reaches both their sale and the shelf: -5 at 12 is -60. The
  // bill then settles it at 7 for all, and leaves 15 worth 105.
  await type({ costPrice: 12 * DINAR })
  expect([soldAt(), ...shelfAndBooks()]).toEqual([12, -60, -60])
  await buy(20, 7)
  expect([soldAt(), ...shelfAndBooks()]).toEqual([7, 105, 105])
})

it.each([0, 3])(
  'counts once, typed twice after more were sold than the %i that came without one',
  async (qty) => {
    // Without `begin`, no days pass and no cost is typed with the goods, so both costs below are
    // typed soon after them.
    await openTestBusiness({})
    await type({ trackStock: true, stock: qty })
    await sell(8)
    await type({ costPrice: 10 * DINAR })
    await type({ costPrice: 12 * DINAR })
    // The second cost replaces the first and isn't added to it: with 3 goods, 5 are missing at 12,
    // which is -60.
    const worth = 12 * (qty - 8)
    expect(shelfAndBooks()).toEqual([worth, worth])
  },
)

// Without its bill, the product stands at -6. A cost typed alone is that of the missing goods,
// until a new bill tells another. Typed with the 6, it stays. Typed after them, it is a new price,
// and what is gone keeps its 2.
it.each([
  { typed: 'it', how: [{ costPrice: 3 * DINAR }], cost: 3, costBilled: 5 },
  { typed: 'it with their quantity', how: [{ stock: 6, costPrice: 3 * DINAR }], cost: 3, costBilled: 3 },
  { typed: 'their quantity first', how: [{ stock: 6 }, { costPrice: 3 * DINAR }], cost: 2, costBilled: 5 },
])(
  'counts once in what was sold and baked of goods whose only bill is gone, where somebody types $typed',
  async ({ how, cost, costBilled }) => {
    const salt = [aPurchaseItem({ productId: 'salt', qty: 10, unitCost: 2 * DINAR })]
    // The bill is lost by being deleted, or by being saved again with salt in place of these
    // goods. Both must end in the same figures.
    for (const loseBill of [
      () => deletePurchase('bill'),
      () => savePurchase(aPurchase({ id: 'bill', date: isoDay(), items: salt, goodsTotal: 20 * DINAR })),
    ]) {
      await begin(0, 0)
      await saveProduct({ id: 'salt', name: 'ملح', trackStock: true })
      await saveProduct({ id: 'bread', name: 'خبز', recipe: aRecipe({ [productId]: 1 }) })
      await buy(10, 2, { id: 'bill' })
      await sell(2, { id: 'sale' })
      await saveProduction({ productId: 'bread', qty: 4 })
      await loseBill()
      // The cost of the sale, that of the bread, and what the shelf and the books differ by, which
      // has to be 0.
      const costsNow = () => {
        const costs = [storedRow('invoices', 'sale')?.items[0]?.costAtSale, productNow('bread')?.costPrice]
        const [shelf, books] = shelfAndBooks()
        return [...costs.map((each = 0) => each / DINAR), shelf - books]
      }
      for (const fields of how) await type(fields)
      expect(costsNow()).toEqual([cost, cost, 0])
      await buy(10, 5)
      expect(costsNow()).toEqual([costBilled, costBilled, 0])
    }
  },
)

describe('goods that were sold without a cost, once the books are closed over them', () => {
  const typeCost = () => type({ costPrice: 7 * DINAR })
  const nextDay = () => (now += DAY_MS)
  // The clock goes on first, and the books are closed up to the day before: what was written until
  // then is in the closed period, and what follows is not.
  async function close(): Promise<void> {
    nextDay()
    await closeBooks(day(1), [])
    await putLateSoldCosts()
  }
  const takeBack = async () => {
    const allocations = [{ invoiceId: 'sale', lineIndex: 0, qty: 1 }]
    await createCustomerReturn(walkIn, { allocations })
  }
  async function bake(): Promise<void> {
    await saveProduct({ id: 'bread', name: 'خبز', recipe: aRecipe({ [productId]: 1 }) })
    await saveProduction({ productId: 'bread', qty: 1 })
  }

  // What the goods have cost as an expense, be it as sold or as lost.
  const spent = () => {
    const balances = balancesOf(journalOfLedger(getData()))
    return [ACCOUNT.cogs, ACCOUNT.inventoryLoss].map((id) => balances.get(id) ?? 0)
  }

  // Of 6 goods 4 are sold, which leaves 2, or 3 where one comes back. Baking takes one off the
  // shelf but puts a bread of the same cost there, so the worth stays.
  it.each([
    { what: 'a cost is typed before that', steps: [typeCost, close], left: 2 },
    { what: 'one is typed after it', steps: [close, typeCost], left: 2 },
    { what: 'some are baked before one is typed', steps: [close, bake, typeCost], left: 2 },
    { what: 'the next month is closed as well', steps: [typeCost, close, close], left: 2 },
    { what: 'one comes back before that', steps: [typeCost, takeBack, close], left: 3 },
    { what: 'one comes back after it', steps: [typeCost, close, takeBack], left: 3 },
  ])('are neither in stock nor an expense: $what', async ({ steps, left }) => {
    await begin(6, 0)
    await sell(4, { id: 'sale' })
    for (const step of steps) await step()
    expect(shelfAndBooks()).toEqual([left * 7, left * 7])
    expect(spent()).toEqual([0, 0])
    await expectStockToHold()

    // With the books open again, the past sale may take its cost after all. What is left on the
    // shelf must not change its worth by that.
    await reopenBooks()
    await applyCostToPastSales(productId, 7 * DINAR)
    expect(shelfAndBooks()).toEqual([left * 7, left * 7])
    await expectStockToHold()
  })

  it('leave the books once where their product turns out to be another after that', async () => {
    await begin(6, 7)
    await saveProduct({ id: 'double', name: 'شاي جديد' })
    // The other product is not tracked and its sale has no cost. Only the merge makes it one of
    // these goods, when its day is already closed: 6 less 1 leaves 5.
    const items = [anInvoiceLine({ productId: 'double', qty: 1, costAtSale: undefined })]
    await saveInvoice(anInvoiceInput({ ...walkIn, date: isoDay(), items }))
    await close()
    await mergeProducts(productId, 'double')
    await putLateSoldCosts()
    expect(shelfAndBooks()).toEqual([5 * 7, 5 * 7])
  })

  it.each([
    { what: 'before', steps: ['merge', 'close'] },
    { what: 'after', steps: ['close', 'merge'] },
  ])('leave the books once where others are merged with them $what', async ({ steps }) => {
    await begin(6, 0)
    await sell(4, { id: 'sale' })
    await typeCost()
    // 2 are left of the first 6, and 3 come with the other product at the same cost: 5 at 7, in
    // whichever order merging and closing happen.
    await saveProduct({ id: 'double', name: 'شاي جديد', trackStock: true, stock: 3, costPrice: 7 * DINAR })
    for (const step of steps) {
      if (step === 'close') await close()
      else await mergeProducts(productId, 'double')
      await putLateSoldCosts()
      nextDay()
    }
    expect(shelfAndBooks()).toEqual([5 * 7, 5 * 7])
  })

  it('leave the books once where their sale comes in late, from a phone that had no line', async () => {
    await begin(6, 0)
    await typeCost()
    // Taken before the books are closed, so that the sale bears a day inside the closed period
    // though it only arrives afterwards.
    const sold = { date: isoDay(), createdAt: isoTime() }
    await close()
    const items = [anInvoiceLine({ productId, qty: 4, costAtSale: undefined })]
    // The rows are put there directly, sale and move together, as saving the invoice here would be
    // another path than arriving from elsewhere.
    await seed({
      invoices: [anInvoice({ ...sold, id: 'late', items })],
      stockMoves: [aStockMove({ ...sold, qty: -4, reason: 'sale', invoiceId: 'late', offline: true })],
    })
    await putLateSoldCosts()
    const [, books] = shelfAndBooks()
    expect([books, ...spent()]).toEqual([2 * 7, 0, 0])
  })
})

describe('a cost that was mistyped for goods that were there, and is put right later', () => {
  const SINCE = [
    'sell',
    'sellLate',
    'editSale',
    'deleteSale',
    'takeBack',
    'buy',
    'count',
    'typeQuantity',
  ] as const

  type Life = {
    /** All goods came with their product, or some by a bill. */
    readonly isBilled: boolean
    readonly steps: readonly (Step & { readonly does: (typeof SINCE)[number] })[]
    /** Typed before the first steps, one each. */
    readonly typed: readonly number[]
    /** The right one, unless it is what the goods had cost before. */
    readonly price: number | undefined
  }

  // Lives through one history and returns the balance of each account, with the product's cost
  // beside them, so that two lives can be compared key by key.
  async function live({ isBilled, steps, typed, price }: Life): Promise<Readonly<Record<string, number>>> {
    await begin(20, 10)
    if (isBilled) await buy(20, 13)
    await sell(3)
    // The costs are typed a day after this sale, so a late sale, dated one day back, falls before
    // them.
    now += DAY_MS
    // Read before the steps, which may move the average. With a bill it is 11.5: 200 and 260 over
    // 40 goods.
    const costPrice = price ? price * DINAR : productNow()?.costPrice
    for (const [at, { does, ...how }] of steps.entries()) {
      const dinars = typed[at]
      // The first cost is typed before the first step, the second before the second. Where there
      // is only one step, the second is never typed.
      if (dinars) await type({ costPrice: dinars * DINAR })
      const work: Promise<unknown> = WORK[does](how)
      await work.catch(passRefusal)
    }
    now += DAY_MS
    // Where the average has come to the right one by chance, it stands in the form already, and nobody types it.
    fc.pre(typed[0] === price || productNow()?.costPrice !== costPrice)
    // The life that had the right cost from the start has nothing to correct: its first typed cost
    // equals the price, or both are undefined.
    if (typed[0] !== price) await type({ costPrice }, { isCostMistyped: true })
    const balances = Object.fromEntries(balancesOf(journalOfLedger(getData())))
    return { ...balances, cost: productNow()?.costPrice ?? 0 }
  }

  it('leaves the books as they were, had the right one stood there', () => {
    // It comes first in each life, so that some goods are always sold at the mistyped 115.
    const sold = { does: 'sell', qty: 2, dinars: 1, daysAgo: 0, place: 0 } as const
    const step = fc.record({
      does: fc.constantFrom(...SINCE),
      qty: fc.integer({ min: 1, max: 9 }),
      dinars: fc.integer({ min: 1, max: 20 }),
      daysAgo: fc.constant(1),
      place: fc.nat(1),
    })
    const lives = fc.record({
      isBilled: fc.boolean(),
      steps: fc.array(step, { maxLength: 5 }).map((others) => [sold, ...others]),
      typed: fc.constantFrom([115], [115, 15]),
      price: fc.constantFrom(undefined, 12),
    })
    return fc.assert(
      fc.asyncProperty(lives, async (life) => {
        // The same steps, but with the right cost typed at the first, or none where the old one
        // was right.
        const right = await live({ ...life, typed: life.price ? [life.price] : [] })
        const putRight = await live(life)
        // Averages are rounded on their way.
        const isOff = (key: string) => Math.abs((right[key] ?? 0) - (putRight[key] ?? 0)) > 100
        // Keys of both lives are looked at, so an account that only one of them has counts as 0 in
        // the other. A failure names the accounts that are off.
        expect(Object.keys({ ...right, ...putRight }).filter(isOff)).toEqual([])
      }),
      { numRuns: 50 },
    )
  })
})
