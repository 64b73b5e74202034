/*
 * Types a wrong first cost (later also a wrong quantity) for goods, lets sales, returns, runs and
 * bills happen to them, puts the figure right, and expects the books to stand as if it had been
 * right from the start. The property tests replay one random list of steps in two test businesses
 * and compare their balances; the tests with fixed numbers spell out single cases. The steps hand
 * record ids to one another through lists shared by the module, so those must be emptied whenever
 * a new business is opened. Time is a mocked `Date.now` that moves with each reading and is set
 * forward between the steps and the correction.
 */
import fc from 'fast-check'
import { saveProduct } from '@/books/catalogue/saveProduct'
import * as arrival from '@/books/frame/arrival'
import { importProducts } from '@/books/imports/importProducts'
import { saveSiteIssue } from '@/books/projects/siteIssues'
import { savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice, restoreInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { aProject } from '@/core/projects/testing/fixtures'
import { newId } from '@/core/records/record'
import { stockValue } from '@/core/reports/stockFigures'
import type { InvoiceLine } from '@/core/sales/invoice'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import type { DeletedInvoice } from '@/core/trash/trashItem'
import { DAY_MS, isoDay } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import * as device from '@/store/base/thisDevice'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { productsNow } from '@/store/views/kept/products'
import { saveCount } from './adjustments'
import { saveProduction } from './production'
import { putLateSoldCosts } from './soldCosts'
import { productNow } from './testing/laws'
import { writeOffStock } from './writeOffs'

/**
 * Taken before any spy is set: the mocked clocks call this one, and would call themselves without
 * end if they read `Date.now`.
 */
const clock = Date.now

afterEach(() => jest.restoreAllMocks())

/**
 * `sales` grows at its end: `giveBack` looks at the newest, `unsell` takes the oldest. `deleted`
 * grows at its front, so that it can be restored from the last deletion backwards.
 */
let sales: string[] = []
let returned: string[] = []
let deleted: DeletedInvoice[] = []
const walkIn = { customerId: undefined, customerName: '' }

/**
 * The line takes the cost that the product shows at this moment, so a mistyped cost gets into the
 * sale as it would at the till. The price is fixed, which keeps the revenue equal in both lives.
 * `cost` is spread last and wins over the cost read here.
 */
const sell = async (productId: string, qty: number, cost: Partial<InvoiceLine> = {}) => {
  const costAtSale = productNow(productId)?.costPrice
  const items = [anInvoiceLine({ productId, qty, unitPrice: 9_000, costAtSale, ...cost })]
  const sale = anInvoiceInput({ customerId: undefined, customerName: '', date: isoDay(), items })
  sales.push(await saveInvoice(sale))
}

/**
 * A step depends on its quantity and on the state it finds, never on chance, so one list can be
 * replayed against a right and a mistyped cost.
 */
const STEPS = {
  sellFlour: (qty: number) => sell('flour', qty),
  sellBread: (qty: number) => sell('bread', qty),
  sellDish: (qty: number) => {
    // A dish carries the cost of its three pieces of flour and also names them in its recipe. At
    // 20,000 for flour the line says 60,000, and once 2,000 is typed it has to say 6,000.
    const cost = productNow('flour')?.costPrice ?? 0
    return sell('dish', qty, {
      costAtSale: 3 * cost,
      recipe: { uses: [{ productId: 'flour', qty: 3, cost }], absorbed: 0 },
    })
  },
  // The supplier gives the cost shown at this moment, mistyped or not. Two lives therefore differ
  // in what he owes, which is why `asAgreed` exists.
  sendBack: (qty: number) => {
    const unitCost = productNow('flour')?.costPrice ?? 0
    const items = [{ productId: 'flour', name: 'دقيق', qty, unitCost }]
    return savePurchaseReturn({ date: isoDay(), supplierId: 'mill', items })
  },
  // Ten pieces for each one asked, at 3,000: a quantity of 2 brings 20 pieces for 60,000. The
  // total has to change along with the items.
  buy: (qty: number) => {
    const items = [aPurchaseItem({ productId: 'flour', qty: 10 * qty, unitCost: 3_000 })]
    return savePurchase(aPurchase({ id: newId(), date: isoDay(), items, goodsTotal: 30_000 * qty }))
  },
  // Counts the given number more than the stock shows, so it is always a surplus, whatever
  // happened before.
  find: (qty: number) =>
    saveCount([{ productId: 'flour', counted: (productNow('flour')?.stock ?? 0) + qty }]),
  waste: (qty: number) => writeOffStock({ productId: 'flour', qty, kind: 'damaged' } as never),
  site: (qty: number) =>
    saveSiteIssue({ projectId: 'villa', direction: 'out', lines: [{ productId: 'flour', qty }] } as never),
  bake: (qty: number) => saveProduction({ productId: 'bread', qty }),
  // One piece of the newest sale comes back. A refusal is passed over and leaves no id in
  // `returned`, so `keep` finds only returns that were really made.
  giveBack: async () => {
    const sale = storedRow('invoices', sales.at(-1) ?? '')
    // Bread that was sold before any was baked comes back at no cost, and leaves none behind if that is deleted.
    if (!sale?.items[0]?.costAtSale) return
    const allocations = [{ invoiceId: sale.id, lineIndex: 0, qty: 1 }]
    const id = await createCustomerReturn(walkIn, { allocations }).catch(onlyRefused)
    if (id) returned.push(id)
  },
  unsell: () => drop(sales.shift()),
  keep: () => drop(returned.pop()),
}

/**
 * A return has to go before its sale can, so putting each deletion in front lets the sale be
 * restored before its return. A refused deletion is not listed, as there is nothing to restore.
 */
const drop = async (id = '') => {
  const gone = await deleteInvoice(id).catch(onlyRefused)
  if (gone) deleted.unshift(gone)
}

/** A piece may have come back already, and keeps its sale in the books. */
const onlyRefused = (error: unknown) => {
  // Only a refusal by the books is an ordinary outcome of a random step. Any other error has to
  // fail the test.
  if (!(error instanceof LedgerRefusal)) throw error
  return undefined
}

/**
 * The name of a step and its quantity are plain data, so a failing list can be printed and shrunk.
 */
type Step = { readonly does: keyof typeof STEPS; readonly qty: number }

/**
 * `hasLine` counts only while flour is saved, and `days` lie between the last step and the last
 * cost. Unless told otherwise, the mistake is said aloud if days have passed or all 200 were there
 * before, since then no new goods came with the cost.
 */
type Later = {
  readonly hasLine?: boolean
  readonly days?: number
  /** Somebody says at last that the first cost was wrong. */
  readonly isSaid?: boolean
  /** How many of the 200 were there days before, at 3 each. */
  readonly there?: number
}

/** Each cost but the first puts right the one before it. */
async function live(
  costs: readonly number[],
  steps: readonly Step[],
  { hasLine = true, days = 0, there = 0, isSaid = days > 0 || there === 200 }: Later = {},
) {
  // What is written in one and the same instant has no order.
  let tick = 0
  // The counter adds a millisecond at each reading and is not set back when the days change, so
  // two writes within the same real millisecond still differ.
  const passDays = (passed: number) =>
    jest.spyOn(Date, 'now').mockImplementation(() => clock() + passed * DAY_MS + ++tick)
  // Goods that were there before need an earlier day of their own, so the business is then opened
  // three days back and the clock returns to today before the 200 are typed.
  passDays(there ? -3 : 0)
  await openTestBusiness()
  sales = []
  returned = []
  deleted = []
  await seed({ projects: [aProject({ id: 'villa' })], suppliers: [aSupplier({ id: 'mill' })] })
  // The line is mocked for this save alone and given back at once, so the steps in between run as
  // usual. Corrections pass a cost and no stock.
  const flour = async (costPrice: number, stock?: number, isCostMistyped = false) => {
    const line = jest.spyOn(arrival, 'knowsDocuments').mockReturnValue(hasLine)
    const product = { id: 'flour', name: 'دقيق', trackStock: true, costPrice, stock }
    await saveProduct(product, undefined, { isCostMistyped })
    line.mockRestore()
  }
  // With 20,000, 200 and 2,000, the first is typed with the goods, the middle one halfway through
  // the steps and the last after all of them. With 2,000 alone nothing is left to correct, and
  // this is the life the others are measured by.
  const [first = 0, ...others] = costs
  if (there) {
    await flour(3_000, there)
    passDays(0)
  }
  await flour(first, 200)
  await saveProduct({ id: 'dish', name: 'فطيرة', recipe: aRecipe({ flour: 3 }) })
  const bread = { id: 'bread', name: 'خبز', trackStock: true, stock: 0, costPrice: 0 }
  await saveProduct({ ...bread, recipe: aRecipe({ flour: 2 }) })
  const last = others.pop()
  for (const [at, { does, qty }] of steps.entries()) {
    // Of three steps, the first goes before the middle costs; a single step comes after them.
    if (at === Math.floor(steps.length / 2)) for (const cost of others) await flour(cost)
    await STEPS[does](qty)
  }
  passDays(days)
  if (last) await flour(last, undefined, isSaid)
  // Sorted, because the order in which accounts first appear may differ between two lives without
  // any difference in the books.
  const now = () => ({
    balances: [...balancesOf(journalOfLedger(getData()))].sort(),
    costs: ['flour', 'bread'].map((id) => productNow(id)?.costPrice),
  })
  // Without a line the sales have not been corrected by the save itself, so the late correction
  // has to run before the first state is taken.
  if (!hasLine) await putLateSoldCosts()
  const then = now()
  // What was in the trash during the correction comes back with its old cost, and has to be put
  // right on its return. Deleting one more sale afterwards shows whether its goods go back on the
  // shelf at the right cost.
  for (const gone of deleted) await restoreInvoice(gone).catch(onlyRefused)
  const restored = now()
  await STEPS.unsell()
  const afterwards = now()
  // A property lives many times within one test, and `afterEach` runs only after the last of them.
  jest.restoreAllMocks()
  return [then, restored, afterwards]
}

/**
 * Eight steps of five dishes use 8 × 5 × 3 = 120 pieces of flour at the most, so the 200 never run
 * out.
 */
const stepsOf = (...names: readonly (keyof typeof STEPS)[]) =>
  fc.array(fc.record({ does: fc.constantFrom(...names), qty: fc.integer({ min: 1, max: 5 }) }), {
    minLength: 1,
    maxLength: 8,
  })

/** Three of a cost that is no whole number, and goods that tell the cost of their own sale. */
const ROUNDED_ON_THE_WAY: [Step[]][] = [
  [
    [
      { does: 'buy', qty: 1 },
      { does: 'sellDish', qty: 1 },
    ],
  ],
  [
    [
      { does: 'bake', qty: 1 },
      { does: 'sellBread', qty: 3 },
      { does: 'giveBack', qty: 1 },
      { does: 'buy', qty: 1 },
    ],
  ],
]

/**
 * Left out where the books must agree exactly without a word from anybody: a return to the
 * supplier carries the mistyped cost as an amount he gave, and a bill mixes its own cost into that
 * of the shelf.
 */
const { buy: _, sendBack: __, ...WITHOUT_BILLS } = STEPS

/** A supplier gives what was agreed, whatever the goods had cost: only the two together are the same. */
const asAgreed = (states: Awaited<ReturnType<typeof live>>) =>
  states.map(({ balances, costs }) => {
    // An account without any movement is missing from the balances, hence the zeros. The two
    // accounts are taken out of the others and compared as one sum.
    const {
      [ACCOUNT.payable]: owed = 0,
      [ACCOUNT.inventoryLoss]: lost = 0,
      ...others
    } = Object.fromEntries(balances)
    return { others, costs, agreed: owed + lost }
  })

// Of the 200 pieces, all, half or none come with the mistyped cost. In the last case it is typed
// for goods that already had one of 3,000.
describe.each([
  { of: 'with the quantity of a new product', there: 0 },
  { of: 'with that of more of a product', there: 100 },
  { of: 'for goods that were there', there: 200 },
])('a cost that was mistyped $of', ({ there }) => {
  it('leaves the books as they were, had it been typed right at once', async () => {
    await fc.assert(
      fc.asyncProperty(
        stepsOf(...(Object.keys(WITHOUT_BILLS) as (keyof typeof WITHOUT_BILLS)[])),
        async (steps) => {
          const right = await live([2_000], steps, { there })
          expect(await live([20_000, 2_000], steps, { there })).toEqual(right)
          // A second wrong cost halfway through: sales before it took 20,000 and later ones 200,
          // and both have to end at 2,000.
          expect(await live([20_000, 200, 2_000], steps, { there })).toEqual(right)
          expect(await live([20_000, 2_000], steps, { there, hasLine: false })).toEqual(right)
          expect(await live([20_000, 2_000], steps, { there, days: 2 })).toEqual(right)
        },
      ),
      { numRuns: 30 },
    )
  })

  it('leaves what suppliers gave for some of them, and the others at their cost', async () => {
    await fc.assert(
      fc.asyncProperty(
        stepsOf('sendBack', 'sellFlour', 'sellDish', 'waste', 'site', 'bake', 'giveBack'),
        async (steps) => {
          const right = asAgreed(await live([2_000], steps, { there }))
          expect(asAgreed(await live([20_000, 2_000], steps, { there, days: 2 }))).toEqual(right)
        },
      ),
      { numRuns: 30 },
    )
  })

  // `sendBack` is named twice to be drawn as often as the other two together, because returns at a
  // mistyped cost are what could push the rest below or above every real cost.
  it('leaves none cheaper or dearer than any that came, where some was bought and some went back', async () => {
    await fc.assert(
      fc.asyncProperty(
        stepsOf('buy', 'sendBack', 'sendBack', 'sellFlour'),
        fc.constantFrom(200, 20_000),
        async (steps, mistyped) => {
          const [state] = await live([mistyped, 2_000], steps, { there, days: 2 })
          const cost = state?.costs[0] ?? 0
          // The real costs are 2,000 for the first goods and 3,000 for the others; one on either
          // side is left for rounding.
          expect([cost >= 1_999, cost <= 3_001]).toEqual([true, true])
          const [shelf = 0, books = 0] = shelfAndBooks()
          // The shelf is one unit cost times up to 200 + 8 × 50 = 600 pieces, so a fraction lost
          // on each piece adds up.
          expect(Math.abs(shelf - books)).toBeLessThan(1_000)
        },
      ),
      { numRuns: 60 },
    )
  })

  it('leaves them so also where some was bought meanwhile, once somebody says so', async () => {
    await fc.assert(
      fc.asyncProperty(
        stepsOf('buy', 'find', 'sellFlour', 'sellDish', 'bake', 'sellBread', 'giveBack'),
        async (steps) => {
          const right = await live([2_000], steps, { there })
          expect(await live([20_000, 2_000], steps, { there, isSaid: true })).toEqual(right)
          expect(await live([20_000, 2_000], steps, { there, days: 2 })).toEqual(right)
        },
      ),
      { numRuns: 30, examples: ROUNDED_ON_THE_WAY },
    )
  })
})

it('reaches sales also where the cost was changed before, without a word of them', async () => {
  await openTestBusiness()
  const flour = { id: 'flour', name: 'دقيق', trackStock: true }
  await saveProduct({ ...flour, stock: 10, costPrice: 20_000 })
  await sell('flour', 4)
  jest.spyOn(Date, 'now').mockImplementation(() => clock() + 2 * DAY_MS)
  await saveProduct({ ...flour, costPrice: 2_000 })
  // The change two days later was not called a mistake, so it only gives the 6 pieces left a new
  // cost: 6 × 2,000.
  expect(shelfAndBooks()).toEqual([12_000, 12_000])
  await saveProduct({ ...flour, costPrice: 2_100 }, undefined, { isCostMistyped: true })
  // Once it is said, the sale follows too, although its 20,000 is no longer the cost that was
  // replaced last. The shelf is then 6 × 2,100.
  expect(getData().invoices).toMatchObject([{ items: [{ costAtSale: 2_100 }] }])
  expect(shelfAndBooks()).toEqual([12_600, 12_600])
})

/**
 * Pieces times their cost on one side, the inventory account on the other. They are worked out
 * separately, so a correction that reaches only one of them shows here.
 */
const shelfAndBooks = () => [
  stockValue(productsNow(getData())),
  balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory) ?? 0,
]

it.each([
  { of: 'a new product', stock: 10 },
  { of: 'more of a product', stock: 5 },
])('reaches sales of other phones once there is a line, for $of', async ({ stock }) => {
  await openTestBusiness()
  const flour = { id: 'flour', name: 'دقيق', trackStock: true }
  if (stock < 10) {
    await saveProduct({ ...flour, stock, costPrice: 3_000 })
    jest.spyOn(Date, 'now').mockImplementation(() => clock() + 2 * DAY_MS)
  }
  await saveProduct({ ...flour, stock: 10, costPrice: 20_000 })
  await sell('flour', 4)
  // With no line and a different device, the sale belongs to somebody else and may have changed
  // there, so the save must leave it at 20,000.
  const line = jest.spyOn(arrival, 'knowsDocuments').mockReturnValue(false)
  const phone = jest.spyOn(device, 'thisDevice').mockReturnValue('another phone')
  await saveProduct({ ...flour, costPrice: 2_000 })
  expect(getData().invoices).toMatchObject([{ items: [{ costAtSale: 20_000 }] }])
  // Only these two are given back; the clock has to stay where it is, or time would run backwards
  // for the late correction.
  for (const mock of [line, phone]) mock.mockRestore()
  await putLateSoldCosts()
  expect(getData().invoices).toMatchObject([{ items: [{ costAtSale: 2_000 }] }])
  expect(shelfAndBooks()).toEqual([12_000, 12_000])
})

it.each([
  { of: 'new products', isMore: false, costAtSale: 2_000 },
  // What a run has made would follow only one of them.
  { of: 'more of two that a run has used up', isMore: true, costAtSale: 20_000 },
])('has the same on the shelf and in the books after two costs of one import, for $of', async (given) => {
  await openTestBusiness()
  const both = async (stock: number, costPrice: number) => {
    for (const name of ['دقيق', 'سكر'])
      await saveProduct({ id: name, name, trackStock: true, stock, costPrice })
  }
  if (given.isMore) {
    await both(2, 3_000)
    jest.spyOn(Date, 'now').mockImplementation(() => clock() + 2 * DAY_MS)
  }
  await both(10, 20_000)
  await saveProduct({ id: 'bread', name: 'خبز', trackStock: true, recipe: aRecipe({ دقيق: 1, سكر: 1 }) })
  await saveProduction({ productId: 'bread', qty: 3 })
  const items = ['دقيق', 'سكر'].map((productId) =>
    anInvoiceLine({ productId, qty: 2, unitPrice: 9_000, costAtSale: 20_000 }),
  )
  await saveInvoice(anInvoiceInput({ customerId: undefined, customerName: '', date: isoDay(), items }))
  const rows = ['دقيق', 'سكر'].map((name) => ({
    outcome: 'update',
    existingId: name,
    name,
    costPrice: 2_000,
  }))
  await importProducts(rows as Parameters<typeof importProducts>[0])
  const { costAtSale } = given
  expect(getData().invoices).toMatchObject([{ items: [{ costAtSale }, { costAtSale }] }])
  // Of each product 10 − 3 − 2 = 5 are left. The late correction must keep shelf and books equal
  // also where the sale stays at 20,000.
  await putLateSoldCosts()
  const [shelf, books] = shelfAndBooks()
  expect(shelf).toBe(books)
})

describe('a first cost of 20 for 2, once somebody says so', () => {
  const flour = { id: 'flour', name: 'دقيق', trackStock: true }
  const putRight = (fields = {}) =>
    saveProduct({ ...flour, costPrice: 2_000, ...fields }, undefined, { isCostMistyped: true })

  let tick = 0
  const passDays = (days: number) =>
    jest.spyOn(Date, 'now').mockImplementation(() => clock() + days * DAY_MS + ++tick)

  beforeEach(async () => {
    passDays(0)
    await openTestBusiness({ suppliers: [aSupplier({ id: 'mill' })] })
    await saveProduct({ ...flour, stock: 10, costPrice: 20_000 })
  })

  it('leaves what was bought since at its own, where all of the first are sold', async () => {
    await sell('flour', 10)
    await STEPS.buy(1)
    await putRight()
    // All ten of the first are sold, so 2,000 goes to the sale alone, while the shelf keeps the
    // ten from the bill at 3,000, although 2,000 was typed.
    expect(getData().invoices).toMatchObject([{ items: [{ costAtSale: 2_000 }] }])
    expect(shelfAndBooks()).toEqual([30_000, 30_000])
  })

  it.each([
    { typed: 'with them', days: 0 },
    { typed: 'for all of them since', days: 1 },
  ])(
    'reaches what was sold at a cost typed $typed, also where a bill has shown the right one',
    async (row) => {
      passDays(row.days)
      if (row.days) await saveProduct({ ...flour, costPrice: 200_000 })
      await sell('flour', 10)
      await STEPS.buy(1)
      // No cost is typed here: the product already shows 3,000 from the bill, and saying that the
      // earlier one was mistyped is enough to carry it to the sale.
      await saveProduct(flour, undefined, { isCostMistyped: true })
      expect(getData().invoices).toMatchObject([{ items: [{ costAtSale: 3_000 }] }])
      expect(shelfAndBooks()).toEqual([30_000, 30_000])
    },
  )

  it('leaves the others at it where a supplier had given 20 for each that went back', async () => {
    await STEPS.sendBack(5)
    await putRight()
    expect(shelfAndBooks()).toEqual([10_000, 10_000])
    // He gave 5 × 20,000 = 100,000 for goods worth 5 × 2,000 = 10,000. The other 90,000 is kept on
    // the entry, so that it does not weigh on the five that are left.
    expect(getData().entries).toMatchObject([{ amount: -100_000, unclaimedCost: -90_000 }])
  })

  // Two days on, the books are closed through the day before, which covers everything done until
  // now.
  const closeMonth = () => {
    passDays(2)
    return seed({ settings: { booksClosedThrough: isoDay(Date.now() - DAY_MS) } })
  }

  it('leaves them so also where the month in which they went back is closed, and once it is open again', async () => {
    await STEPS.sendBack(5)
    await sell('flour', 1)
    await closeMonth()
    await putRight()
    expect(shelfAndBooks()).toEqual([8_000, 8_000])
    // An entry of a closed month stays untouched, and still the 4 pieces left are worth 4 × 2,000.
    expect(getData().entries?.[0]).not.toHaveProperty('unclaimedCost')
    await seed({ settings: { booksClosedThrough: '2020-01-01' } })
    await STEPS.buy(1)
    const [shelf = 0, books = 0] = shelfAndBooks()
    // 4 at 2,000 and 10 at 3,000 make 38,000, or about 2,714.3 for each of 14, so rounding may
    // part the two sides by a little.
    expect(Math.abs(shelf - books)).toBeLessThan(10)
  })

  it('waits for no sale of a closed month to learn it, where he had given more than all were worth', async () => {
    // 5 × 50,000 = 250,000 is more than the 200,000 at which all ten stood.
    const items = [{ productId: 'flour', name: 'دقيق', qty: 5, unitCost: 50_000 }]
    await savePurchaseReturn({ date: isoDay(), supplierId: 'mill', items })
    await sell('flour', 1)
    await closeMonth()
    await putRight()
    expect(getData().invoices).toMatchObject([{ items: [{ costAtSale: 20_000 }] }])
    expect(shelfAndBooks()).toEqual([8_000, 8_000])
  })

  it('is a new price beside another unit', async () => {
    await sell('flour', 4)
    await STEPS.buy(1)
    await putRight({ unit: 'كيس' })
    // The cost belongs to the new unit and is taken as typed, not averaged with the ten from the
    // bill.
    expect(productNow('flour')?.costPrice).toBe(2_000)
    const [shelf, books] = shelfAndBooks()
    expect(shelf).toBe(books)
  })
})

describe('a first quantity that was mistyped with its cost', () => {
  const RIGHT = { stock: 200, costPrice: 3_000 }
  type Figure = keyof typeof RIGHT | 'unit'

  /**
   * Each save puts some figures right, or counts the same goods in a tenth of their unit, and the steps are lived through before, between
   * and after them.
   */
  async function begin(
    first: typeof RIGHT,
    saves: readonly (readonly Figure[])[],
    steps: readonly Step[],
    days = 0,
  ) {
    let tick = 0
    const passDays = (passed: number) =>
      jest.spyOn(Date, 'now').mockImplementation(() => clock() + passed * DAY_MS + ++tick)
    passDays(0)
    await openTestBusiness()
    // Among the steps used here only `giveBack` reads a shared list, and it reads this one.
    sales = []
    const flour = { id: 'flour', name: 'دقيق', trackStock: true }
    await saveProduct({ ...flour, ...first, unit: 'كيس' })
    let units = 1
    const putRight = async (figures: readonly Figure[]) => {
      if (figures.includes('unit')) {
        // From here on one old piece counts as ten, so later corrections multiply quantities and
        // divide costs by it: 3,000 becomes 300.
        units = 10
        await saveProduct({ ...flour, unit: 'كيلو' }, undefined, { unitsInOne: units })
      }
      // The steps have changed the stock meanwhile, so only the difference is added. With 190
      // typed for 200 and 5 sold, 185 becomes 195; after a change of unit, 1,850 becomes 1,950.
      const there = productNow('flour')?.stock ?? 0
      const right = {
        ...(figures.includes('stock') && { stock: there + (RIGHT.stock - first.stock) * units }),
        ...(figures.includes('costPrice') && { costPrice: RIGHT.costPrice / units }),
      }
      // A save of the unit alone is already done above.
      if (Object.keys(right).length === 0) return
      const said = { isMistyped: days > 0, isCostMistyped: 'costPrice' in right }
      await saveProduct({ ...flour, ...right }, undefined, said)
    }
    // Cuts the steps into three parts, one before each save: four steps give 0, 2 and 3, so two,
    // one and one. A single step comes before the first save.
    const places = [0, 1, 2].map((part) => Math.ceil((part * steps.length) / 3))
    for (const [at, place] of places.entries()) {
      for (const { does, qty } of steps.slice(place, places[at + 1])) await STEPS[does](qty)
      passDays(days)
      await putRight(saves[at] ?? [])
    }
    return { ...Object.fromEntries(balancesOf(journalOfLedger(getData()))), shelf: shelfAndBooks()[0] }
  }

  it.each([
    { saved: 'in one save', saves: [['stock', 'costPrice']] },
    { saved: 'the quantity first', saves: [['stock'], ['costPrice']] },
    { saved: 'the cost first', saves: [['costPrice'], ['stock']] },
    { saved: 'the unit first, then the quantity', saves: [['unit'], ['stock'], ['costPrice']] },
    { saved: 'the unit first, then the cost', saves: [['unit'], ['costPrice'], ['stock']] },
    { saved: 'the unit between them', saves: [['stock'], ['unit'], ['costPrice']] },
  ] as const)(
    'leaves the books as had both been typed right at once, put right $saved',
    async ({ saves }) => {
      await fc.assert(
        fc.asyncProperty(
          stepsOf('sellFlour', 'giveBack', 'buy', 'waste'),
          fc.constantFrom(190, 2_000),
          fc.constantFrom(300, 30_000),
          fc.constantFrom(0, 1),
          async (steps, stock, costPrice, days) => {
            // The life to compare with changes the unit at the same point but corrects nothing, as
            // a new unit alone already rounds the cost.
            const units = saves.map((figures) => figures.filter((figure) => figure === 'unit'))
            const right = await begin(RIGHT, units, steps, days)
            // What one costs in another unit is rounded anew.
            const isRounded = units.flat().length > 0
            // A precision of -1 lets each amount differ by less than 5.
            const about = Object.entries(right).map(([name, amount = 0]) => [
              name,
              expect.closeTo(amount, -1),
            ])
            const is = await begin({ stock, costPrice }, saves, steps, days)
            expect(is).toEqual(isRounded ? Object.fromEntries(about) : right)
          },
        ),
        { numRuns: 30 },
      )
    },
  )
})

describe('a cost that is typed once there was more of a product', () => {
  const flour = { id: 'flour', name: 'دقيق', trackStock: true, unit: 'حبة' }
  const passDays = (days: number) => {
    let tick = 0
    jest.spyOn(Date, 'now').mockImplementation(() => clock() + days * DAY_MS + ++tick)
  }
  // `fields` come last, so a case can type another unit or stop tracking the stock.
  const type = (fields: object, isCostMistyped = false) =>
    saveProduct({ ...flour, ...fields }, undefined, { isCostMistyped })

  it.each([
    {
      what: 'is a new price beside another unit, whatever is said of it',
      live: async () => {
        await type({ stock: 20, costPrice: 2_100 })
        await sell('flour', 20)
        passDays(5)
        await type({ unit: 'كرتون', costPrice: 25_000 }, true)
      },
      costPrice: 25_000,
      taken: [2_100],
    },
    {
      what: 'is one beside another unit on the same day, too',
      live: async () => {
        await type({ stock: 20, costPrice: 2_100 })
        await sell('flour', 8)
        await type({ unit: 'كرتون', costPrice: 25_000 })
      },
      costPrice: 25_000,
      taken: [2_100],
    },
    {
      what: 'is one where another phone has closed the books while somebody said that it was no such thing',
      live: async () => {
        await type({ stock: 20, costPrice: 20_000 })
        await sell('flour', 4)
        passDays(2)
        // The day of the sale is now closed, so it keeps 20,000 even though the mistake is said,
        // and only the 16 pieces left take the new cost.
        await seed({ settings: { booksClosedThrough: isoDay(Date.now() - DAY_MS) } })
        await type({ costPrice: 2_000 }, true)
      },
      costPrice: 2_000,
      taken: [20_000],
    },
    {
      what: 'is that of all, where nobody had followed their quantity',
      live: async () => {
        await type({ trackStock: false })
        await type({ stock: 20, costPrice: 3_000 })
      },
      costPrice: 3_000,
      taken: [],
    },
    {
      what: 'also counts for those that were sold before they came',
      live: async () => {
        // Twelve are sold with ten there. The missing two are later covered by goods at 2,600: (10
        // × 2,000 + 2 × 2,600) ÷ 12 = 2,100.
        await sell('flour', 12)
        await type({ stock: 20, costPrice: 2_600 })
      },
      costPrice: 2_600,
      // Two of the twelve were yet to come.
      taken: [2_100],
    },
  ])('$what', async ({ live, costPrice, taken }) => {
    passDays(0)
    await openTestBusiness()
    await type({ stock: 10, costPrice: 2_000 })
    passDays(1)
    await live()
    expect(productNow('flour')?.costPrice).toBe(costPrice)
    expect(getData().invoices?.map(({ items }) => items[0]?.costAtSale)).toEqual(taken)
    // Wherever the new cost was refused to the sales, the change in value of the shelf still has
    // to reach the books.
    const [shelf, books] = shelfAndBooks()
    expect(shelf).toBe(books)
  })
})
