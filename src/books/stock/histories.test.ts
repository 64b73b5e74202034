/*
 * Plays random histories of saves against a test business and checks laws that have to hold
 * whatever the order: stock equals its moves, and the worth of the shelf equals the inventory
 * account of the journal. Tables of small operations take a few random numbers each, and
 * fast-check picks operations and numbers, plays them one after another or overlapping, and
 * shortens a history that fails. All of them share the one store behind `getData`, so each run
 * opens its own business before its first step.
 */
import fc from 'fast-check'

import { saveProduct } from '@/books/catalogue/saveProduct'
import { deleteSiteIssue, saveSiteIssue } from '@/books/projects/siteIssues'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { setPurchaseDelivery } from '@/books/purchases/delivery'
import { deletePurchaseReturn, savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { nextMoment } from '@/books/testing/nextMoment'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { aProject } from '@/core/projects/testing/fixtures'
import { newId } from '@/core/records/record'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import * as devices from '@/store/base/thisDevice'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { adjustStock, saveCount } from './adjustments'
import { movesWhere } from './postMoves'
import { saveProduction } from './production'
import { putLateSoldCosts } from './soldCosts'
import { writeOffStock } from './writeOffs'

/**
 * Put straight into the catalogue, so no move tells of it, and the law on stock has to add it to
 * the sum of the moves.
 */
const OPENING = 10
const BREAD = aProduct({ id: 'bread', recipe: aRecipe({ product: 0.5 }) })

const productId = 'product'
const projectId = 'villa'
const date = '2024-06-01'

/**
 * Without an id of its own the bill has that of the fixture, the one which `takeIntoStore` and
 * `deletePurchase` name. The total follows the line: 2.5 at 4,000 is 10,000.
 */
function buy(qty: number, delivery?: 'site') {
  const items = [aPurchaseItem({ qty, unitCost: 4_000, expiresAt: '2030-01-01' })]
  return savePurchase({ ...aPurchase({ items, goodsTotal: qty * 4_000, projectId }), delivery })
}

const OPERATIONS = {
  buy: (qty: number) => buy(qty),
  buyForSite: (qty: number) => buy(qty, 'site'),
  takeIntoStore: () => setPurchaseDelivery('purchase', projectId, 'store'),
  deletePurchase: () => deletePurchase('purchase'),
  // The fixed id makes a second one in the same history a change of the first, and lets
  // `deleteReturn` find it.
  sendBack: (qty: number) =>
    savePurchaseReturn({ id: 'return', date, supplierId: 'supplier', items: [aPurchaseItem({ qty })] }),
  deleteReturn: () => deletePurchaseReturn('return'),
  issue: (qty: number) => saveSiteIssue({ projectId, direction: 'out', lines: [{ productId, qty }] }),
  bringBack: (qty: number) => saveSiteIssue({ projectId, direction: 'back', lines: [{ productId, qty }] }),
  // A history may delete before anything was issued. Then the id is one that no issue has.
  deleteIssue: () => deleteSiteIssue(getData().siteIssues?.[0]?.id ?? 'none'),
  adjust: (qty: number) => adjustStock(productId, -qty),
  // The number is what lies there afterwards, not a difference as in `adjust`.
  count: (counted: number) => saveCount([{ productId, counted }]),
  writeOff: (qty: number) => writeOffStock({ productId, qty, kind: 'damaged' }),
  produce: (qty: number) => saveProduction({ productId: 'bread', qty }),
}

/**
 * Quarters from 0.25 to 15 are exact in binary, so sums of them can be compared with `toBe`. The
 * upper end lies above the opening 10, so one step can ask for more than there is.
 */
const step = fc.record({
  name: fc.constantFrom(...(Object.keys(OPERATIONS) as (keyof typeof OPERATIONS)[])),
  qty: fc.integer({ min: 1, max: 60 }).map((quarters) => quarters / 4),
  waits: fc.boolean(),
})

// The spies on the device and on `Date.now` would otherwise stay for the tests that follow.
afterEach(() => jest.restoreAllMocks())

/** Nobody types two saves in one millisecond. */

function passRefusal(error: unknown): void {
  // A refusal is a proper answer to a step that makes no sense at its place in the history.
  // Anything else that is thrown has to fail the run.
  if (!(error instanceof LedgerRefusal)) throw error
}

it('keeps the stock equal to its moves through any history, also where operations overlap', () =>
  fc.assert(
    fc.asyncProperty(fc.array(step, { minLength: 4, maxLength: 16 }), async (history) => {
      // A run must not see what the one before it left, or a shortened history would fail for
      // another reason than the long one.
      await openTestBusiness({
        catalog: [aProduct({ stock: OPENING }), BREAD],
        suppliers: [aSupplier({ id: 'supplier' })],
        projects: [aProject({ id: projectId })],
      })
      const running: Promise<unknown>[] = []
      for (const { name, qty, waits } of history) {
        // Caught at once, so that a refused step neither ends the waiting for the others nor stays
        // an unhandled rejection.
        running.push(OPERATIONS[name](qty).catch(passRefusal))
        // Waits for everything that was started, not just for this step. Steps that don't wait run
        // into the next ones, which is how operations come to overlap.
        if (waits) await Promise.all(running)
      }
      await Promise.all(running)

      await expectStockToHold()
      const moves = movesWhere((move) => move.productId === productId)
      // With an opening of 10 and one adjustment of 2.5, the moves add up to -2.5 and the product
      // has to say 7.5.
      expect(productNow()?.stock).toBe(OPENING + sumOf(moves, ({ qty }) => qty))
    }),
    { numRuns: 30 },
  ))

/** What the shelf holds at its cost, and what the journal says that it does. */
function shelfAndBooks() {
  const balances = balancesOf(journalOfLedger(getData()))
  return [stockValue(getData().catalog), balances.get(ACCOUNT.inventory) ?? 0] as const
}

const HELD = 100

/**
 * From 10 to 1,000,000 for 1 to 6, so that a bill which is changed or deleted moves the average
 * far beyond what rounding explains.
 */
const price = (much: number) => 10 ** much

/** On a shelf that never runs empty, with a bill for each place. */
const SHELF_WORK = {
  // The id hangs on the place alone: a second bill for a place corrects the first one, with
  // another price. The date has room for one digit, so a place has to stay below 9.
  bill: (place: number, much: number) => {
    const items = [aPurchaseItem({ qty: 20, unitCost: price(much) })]
    const fields = {
      id: `bill-${place}`,
      date: `2024-05-0${place + 1}`,
      goodsTotal: 20 * price(much),
    } as const
    return savePurchase(aPurchase({ ...fields, items }))
  },
  // Always 94 to 99, however much came or went before.
  count: (_: number, much: number) => saveCount([{ productId, counted: HELD - much }]),
  adjust: (place: number, much: number) => adjustStock(productId, place ? much : -much),
  // Place 1 dates it yesterday, so it can come to stand before moves that are stored already.
  writeOff: (place: number, qty: number) =>
    writeOffStock({ productId, qty, kind: 'damaged', date: addDays(isoDay(), -place) }),
  type: (_: number, much: number) => saveProduct({ id: productId, name: 'أرز', costPrice: much * 1_000 }),
}

const DELETING = {
  // The test catches nothing here, so deleting a bill that is already gone has to pass without an
  // error.
  deleteBill: (place: number) => deletePurchase(`bill-${place}`),
  restoreBills: async () => restoreTrash(await storedTrash()),
}

const walkIn = { customerId: undefined, customerName: '' }

const SELLING = {
  sell: (_: number, qty: number) => {
    const items = [anInvoiceLine({ productId, qty, costAtSale: productNow()?.costPrice })]
    return saveInvoice(anInvoiceInput({ ...walkIn, date: isoDay(), items }))
  },
  // Place 0 takes the last sale of the list, 1 the one before it. Where there is none, the id is
  // empty.
  takeBack: async (place: number, qty: number) => {
    const sales = getData().invoices?.filter(({ type }) => type === 'sale') ?? []
    const invoiceId = sales.at(-1 - place)?.id ?? ''
    await createCustomerReturn(walkIn, { allocations: [{ invoiceId, lineIndex: 0, qty }] })
  },
  // Dated one or two days back, so it comes before the sales of today that are already costed. The
  // id hangs on the price: the same `much` with another place only moves the bill to another day.
  billLate: (place: number, much: number) => {
    const goods = { items: [aPurchaseItem({ qty: 20, unitCost: price(much) })], goodsTotal: 20 * price(much) }
    return savePurchase(aPurchase({ ...goods, id: `late-${much}`, date: addDays(isoDay(), -1 - place) }))
  },
  // Place 0 turns the price against the quantity: 5 pieces go at 100,000 each, but 30 at 1. At
  // place 1 both grow together, up to 30 at 1,000,000.
  sendBack: async (place: number, much: number) => {
    const items = [aPurchaseItem({ qty: 5 * much, unitCost: price(place ? much : 6 - much) })]
    const fields = { date: addDays(isoDay(), -place), supplierId: 'supplier' }
    await savePurchaseReturn({ ...fields, items }).catch(passRefusal)
  },
  deleteReturn: () => deletePurchaseReturn(getData().purchaseReturns?.[0]?.id ?? ''),
  issue: (place: number, qty: number) => {
    const lines = [{ productId, qty }]
    return saveSiteIssue({ projectId, direction: 'out', lines, date: addDays(isoDay(), -place) })
  },
  bringBack: (_: number, qty: number) => OPERATIONS.bringBack(qty).catch(passRefusal),
  deleteIssue: () => OPERATIONS.deleteIssue().catch(passRefusal),
}

const { deleteBill } = DELETING
const { sell, takeBack, issue, billLate } = SELLING
const SHORT_WORK = { sell, issue, billLate, deleteBill }
const { adjust } = SHELF_WORK
const bake = (_: number, qty: number) => OPERATIONS.produce(qty)
/**
 * Nothing in a history mends the line again, so all later steps of that run work without it.
 */
const cutLine = () => setDatabaseLine({ state: 'unreachable' })

it.each([
  { what: 'deleted', work: { ...SHELF_WORK, ...DELETING } },
  { what: 'corrected after a sale', work: { ...SHELF_WORK, ...SELLING } },
  { what: 'deleted after a sale', work: { ...SHELF_WORK, ...SELLING, deleteBill } },
  {
    what: 'corrected and deleted without a line',
    work: { ...SHELF_WORK, sell, takeBack, billLate, deleteBill, bake, cutLine },
  },
  { what: 'deleted once more is sold than there was', rice: { stock: 5 }, work: SHORT_WORK },
  {
    what: 'deleted, which alone tell a cost',
    rice: { stock: 5, costPrice: 0 },
    work: { ...SHORT_WORK, adjust, bake },
  },
])('has the worth of a counted shelf in the books, however often its bills are $what', ({ rice, work }) => {
  // The functions are called apart from their tables, so none of them may use `this`. Each takes
  // the same two numbers and leaves out what it doesn't need.
  const shelfStep = fc.record({
    does: fc.constantFrom(...Object.values(work)),
    place: fc.nat(1),
    much: fc.integer({ min: 1, max: 6 }),
  })
  return fc.assert(
    fc.asyncProperty(fc.array(shelfStep, { minLength: 4, maxLength: 16 }), async (history) => {
      await openTestBusiness({
        catalog: [aProduct({ stock: HELD, ...rice }), BREAD],
        suppliers: [aSupplier({ id: 'supplier' })],
        projects: [aProject({ id: projectId })],
      })
      // Both bills stand before the first step, 20 pieces at 1,000 each, so that a history can
      // begin by deleting or correcting one.
      for (const place of [0, 1]) await SHELF_WORK.bill(place, 3)
      for (const { does, place, much } of history) {
        await nextMoment()
        await does(place, much)
        // Looked at after each step, as a later one could hide a difference again. The margin
        // grows with the times that an average may have been rounded, the two first bills
        // included: 600 for 4 steps, 1,800 for 16.
        const [shelf, books] = shelfAndBooks()
        // An average is rounded each time that goods come in.
        expect(Math.abs(shelf - books)).toBeLessThan(HELD * (history.length + 2))
      }
      // `cutLine` may have left it cut, and the last check is made with the line back.
      await setDatabaseLine({ state: 'reachable' })
      await expectStockToHold()
    }),
    { numRuns: 30 },
  )
})

// Each step is saved as one of two phones, but on the same store, so neither ever misses what the
// other did. The late correction then has to leave sales, moves and products as they were.
it('finds no cost to put right where two phones have always heard of each other', () => {
  const phoneStep = fc.record({
    does: fc.constantFrom(...Object.values({ ...SHELF_WORK, sell, takeBack, billLate })),
    place: fc.nat(1),
    much: fc.integer({ min: 1, max: 6 }),
    phone: fc.constantFrom('owner', 'cashier'),
  })
  const device = jest.spyOn(devices, 'thisDevice')
  return fc.assert(
    fc.asyncProperty(fc.array(phoneStep, { minLength: 4, maxLength: 16 }), async (history) => {
      await openTestBusiness({
        catalog: [aProduct({ stock: HELD })],
        suppliers: [aSupplier({ id: 'supplier' })],
      })
      for (const { does, place, much, phone } of history) {
        device.mockReturnValue(phone)
        await nextMoment()
        await does(place, much)
      }
      // A function, since it has to read the store once before the correction and once after it.
      const costed = () => [getData().invoices, getData().stockMoves, getData().catalog]
      const before = costed()
      await putLateSoldCosts()
      expect(costed()).toEqual(before)
    }),
    { numRuns: 30 },
  )
})

/**
 * Serves for the first save and for later changes, as the id hangs on the place. Its cost is a
 * fixed 100, whatever the product costs.
 */
const editedSale = (place: number, qty: number) => {
  const items = [anInvoiceLine({ productId, qty, costAtSale: price(2) })]
  return saveInvoice(anInvoiceInput({ ...walkIn, id: `sale-${place}`, items }))
}

const PAPER_WORK = {
  editBill: async (place: number, much: number) => {
    // Saving a bill that was deleted would bring in a new paper, and this test is about those from
    // before the count.
    if (storedRow('purchases', `bill-${place}`)) await SHELF_WORK.bill(place, much)
  },
  editSale: async (place: number, qty: number) => {
    if (storedRow('invoices', `sale-${place}`)) await editedSale(place, qty)
  },
  deleteSale: (place: number) => deleteInvoice(`sale-${place}`),
  deleteReturn: () => OPERATIONS.deleteReturn(),
  ...DELETING,
}

// The papers are typed while the product isn't tracked. Some change before its first count, others
// after it, and the later ones must not move the shelf or the books at all.
it('has the worth of a counted shelf in the books, whatever becomes of papers from before its first count', () => {
  const paperStep = fc.record({
    does: fc.constantFrom(...Object.values(PAPER_WORK)),
    place: fc.nat(1),
    much: fc.integer({ min: 1, max: 6 }),
  })
  const steps = fc.array(paperStep, { minLength: 1, maxLength: 6 })
  return fc.assert(
    fc.asyncProperty(steps, steps, fc.boolean(), async (earlier, later, isCostLate) => {
      await openTestBusiness({
        catalog: [aProduct({ trackStock: false, stock: 0, costPrice: 0 })],
        suppliers: [aSupplier({ id: 'supplier' })],
      })
      for (const place of [0, 1]) {
        await SHELF_WORK.bill(place, 3)
        await editedSale(place, 2)
      }
      await OPERATIONS.sendBack(1)
      for (const { does, place, much } of earlier) await does(place, much)
      await nextMoment()
      const counted = { id: productId, name: 'أرز', trackStock: true, stock: HELD }
      // Either the count comes first and the cost in a second save, or one save brings both.
      if (isCostLate) await saveProduct(counted)
      await nextMoment()
      await saveProduct({ ...counted, costPrice: 2_000 })
      const then = shelfAndBooks()
      // Only with both in one save is the worth known beforehand: 100 pieces at 2,000 are 200,000.
      // Otherwise what stands there now is the measure for the later steps.
      if (!isCostLate) expect(then).toEqual([HELD * 2_000, HELD * 2_000])
      for (const { does, place, much } of later) {
        await does(place, much)
        expect(shelfAndBooks()).toEqual(then)
      }
    }),
    { numRuns: 30 },
  )
})

it('has the worth of a shelf in the books whose quantity and cost are typed in one save, on a phone of any speed', () => {
  const work = {
    type: (stock: number, costPrice: number) => saveProduct({ id: productId, name: 'أرز', stock, costPrice }),
    buy: (qty: number, unitCost: number) => {
      // The quantity may be 0, and a bill needs at least one piece.
      const items = [aPurchaseItem({ qty: qty + 1, unitCost })]
      return savePurchase(aPurchase({ id: newId(), date: isoDay(), items, goodsTotal: (qty + 1) * unitCost }))
    },
    sell: async (qty: number) => {
      // Never sells more than is there, so the shelf isn't overdrawn, and an empty one makes the
      // step do nothing.
      const sold = Math.min(qty, productNow()?.stock ?? 0)
      if (sold > 0) await SELLING.sell(0, sold)
    },
  }
  const typedStep = fc.record({
    does: fc.constantFrom(...Object.values(work)),
    qty: fc.nat(8),
    cost: fc.integer({ min: 1, max: 9 }).map((thousands) => thousands * 1_000),
  })
  const history = fc.array(typedStep, { minLength: 2, maxLength: 6 })
  // Kept before the spy is set, as the mock would otherwise call itself without end.
  const clock = Date.now
  return fc.assert(
    fc.asyncProperty(history, fc.nat(3), async (steps, pace) => {
      let looks = 0
      // Each look at the clock puts it further ahead by the pace: at 3, the tenth look is 27
      // milliseconds ahead of the real time. So the moments taken within one save can differ, and
      // at 0 they follow the real clock.
      jest.spyOn(Date, 'now').mockImplementation(() => clock() + pace * looks++)
      await openTestBusiness()
      await saveProduct({ id: productId, name: 'أرز', trackStock: true, stock: 2, costPrice: 1_000 })
      for (const { does, qty, cost } of steps) {
        await nextMoment()
        await does(qty, cost)
      }
      // Late costs are settled first, and the worth is compared after that.
      await putLateSoldCosts()
      const [shelf, books] = shelfAndBooks()
      expect(Math.abs(shelf - books)).toBeLessThan(100)
    }),
    { numRuns: 30 },
  )
})
