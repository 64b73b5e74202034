/*
 * Checks that sales, returns, exchanges and ledger balances follow when the unit cost of a
 * purchase is typed wrong and put right after goods have moved. Several tests replay one history
 * in a fresh test business, once with the right cost throughout and once with a wrong one first,
 * and compare what the books say at the end; others expect costs that can be worked out by hand.
 * The helpers write through the same save functions as the program and share one product and the
 * current snapshot, so their order matters: a sale takes the average cost of the moment it is
 * made.
 */
import fc from 'fast-check'

import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { exchangeAtTill } from '@/books/till/exchangeAtTill'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { newestFirst, oldestFirst } from '@/core/records/record'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { addDays, type IsoDay, isoDay } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import * as freshness from '@/store/live/freshness'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, continueAsUser, openTestBusiness } from '@/store/testing/testBusiness'
import { storedMovesOf } from './postMoves'
import { putLateSoldCosts } from './soldCosts'
import { expectStockToHold, productNow } from './testing/laws'
import { writeOffStock } from './writeOffs'

const productId = 'product'
const walkIn = { customerId: undefined, customerName: '' }

/**
 * Saving again under the same id corrects the purchase instead of adding one, so `bill(100_000)`
 * and then `bill(10_000)` leave ten pieces on the shelf, not twenty. Another id brings more goods.
 */
const bill = (unitCost: number, id = 'purchase', qty = 10, date = isoDay()) => {
  const items = [aPurchaseItem({ qty, unitCost, landedUnitCost: unitCost })]
  return savePurchase(aPurchase({ id, date, items, goodsTotal: qty * unitCost }))
}

const billWithoutLine = async (unitCost: number) => {
  // Only this one save takes the server for not fresh. The spy is restored by itself right after
  // it, since restoring all mocks here would also stop the running clock of `beforeEach`.
  const line = jest.spyOn(freshness, 'isServerFresh').mockReturnValue(false)
  await bill(unitCost)
  line.mockRestore()
  // A cashier's phone may be the first to hear of it, and writes no average cost.
  await continueAs('cashier')
  // This run is the cashier's. Tests that need the rest of the costs call it once more after the
  // user is back.
  await putLateSoldCosts()
  await continueAsUser()
}

const sell = (qty: number, date = isoDay()) => {
  // The line carries the average as it stands now, mistyped or not. That is what a later
  // correction of the bill has to replace.
  const items = [anInvoiceLine({ productId, qty, costAtSale: productNow()?.costPrice })]
  return saveInvoice(anInvoiceInput({ ...walkIn, date, items }))
}

/** Four in a set and a pair, on one paper. */
const sellPacks = () => {
  const line = { productId, costAtSale: productNow()?.costPrice }
  const items = [
    anInvoiceLine({ ...line, qty: 4, packUnit: 'طقم', packQty: 1 }),
    anInvoiceLine({ ...line, qty: 2, packUnit: 'جوز', packQty: 1 }),
  ]
  return saveInvoice(anInvoiceInput({ ...walkIn, items }))
}

/**
 * One piece of the first line comes back, whatever the sale holds.
 */
const giveBack = async (invoiceId: string) =>
  (await createCustomerReturn(walkIn, { allocations: [{ invoiceId, lineIndex: 0, qty: 1 }] })) ?? ''

/**
 * The same product comes back and goes out, so the quantity stays as it was, while the two pieces
 * may differ in cost.
 */
const exchange = async (saleId: string) => {
  const out = [{ productId, qty: 1, unitPrice: 10_000 }]
  await exchangeAtTill({ saleId, back: [{ lineIndex: 0, qty: 1 }], out, method: 'cash' })
}

beforeEach(() => {
  // What is written in one and the same instant has no order.
  let now = Date.now()
  // Each reading is a millisecond later than the last, so writes stamped one after another keep
  // their order when moves are sorted by time.
  jest.spyOn(Date, 'now').mockImplementation(() => ++now)
})

afterEach(() => jest.restoreAllMocks())

/**
 * The ledger's balances and the shelf's value come from different rows, the journal and the
 * catalogue, so an error in just one of them shows too.
 */
function books() {
  return { balances: balancesOf(journalOfLedger(getData())), shelf: stockValue(getData().catalog) }
}

type Case = {
  readonly what: string
  readonly work: () => Promise<unknown>
  /** After the correction. */
  readonly later?: () => Promise<unknown>
  /**
   * What is on the shelf at the end, so that selling it empties the shelf. For the first case: 10
   * bought, 2 sold, 1 back and 3 sold leave 6. It has to be counted anew when `work` changes.
   */
  readonly left: number
}

it.each<Case>([
  { what: 'a sale of which a piece came back', work: async () => giveBack(await sell(2)), left: 6 },
  {
    what: 'a sale of two packs, of which a loose piece came back',
    // Six go out and one comes back: 10 - 6 + 1 - 3 = 2.
    work: async () => giveBack(await sellPacks()),
    left: 2,
  },
  { what: 'a sale of which a piece was exchanged', work: async () => exchange(await sell(2)), left: 5 },
  {
    what: 'an exchange after a dearer purchase',
    work: async () => {
      const sale = await sell(2)
      // With the right cost, 8 pieces at 10,000 and this one at 190,000 average 30,000. The piece
      // that comes back was sold at 10,000, so the exchange has to tell the two costs apart.
      await bill(190_000, 'dearer', 1)
      await exchange(sale)
    },
    left: 6,
  },
  {
    what: 'a return that comes back from the trash',
    work: async () => deleteInvoice(await giveBack(await sell(2))),
    // The return is in the trash while the bill is corrected, and must come back with the right
    // cost, not the one it was deleted with.
    later: async () => restoreTrash((await storedTrash()).filter(({ kind }) => kind === 'invoice')),
    left: 6,
  },
])('leaves $what as if the bill had been right from the start', async ({ work, later, left }) => {
  // The first cost is there before any work, and the others are typed after it. The books are read
  // twice, before and after the shelf is sold empty, as a wrong cost left on the shelf would
  // otherwise pass into the last sale unseen.
  const booksAfter = async (
    costs: readonly [number, ...number[]],
    correct: (cost: number) => Promise<unknown> = bill,
  ) => {
    await openTestBusiness({ catalog: [aProduct({ stock: 0, costPrice: 0 })] })
    const [first, ...corrected] = costs
    await bill(first)
    await work()
    await sell(3)
    for (const cost of corrected) await correct(cost)
    await putLateSoldCosts()
    await later?.()
    const then = books()
    await sell(left)
    await expectStockToHold()
    return [then, books()]
  }
  const right = await booksAfter([10_000])
  // An empty shelf is worth nothing. This holds the model run itself to account, as the
  // comparisons below only show that the others equal it.
  expect(right[1]?.balances.get(ACCOUNT.inventory) ?? 0).toBe(0)
  for (const correct of [bill, billWithoutLine]) {
    expect(await booksAfter([100_000, 10_000], correct)).toEqual(right)
    expect(await booksAfter([10_000, 100_000, 10_000], correct)).toEqual(right)
  }
  // Of the two corrections, 50,000 is saved without a line and 10,000 with one, so the last has to
  // clear up after one that was worked out late.
  const withLineAtLast = (cost: number) => (cost === 10_000 ? bill(cost) : billWithoutLine(cost))
  expect(await booksAfter([100_000, 50_000, 10_000], withLineAtLast)).toEqual(right)
  const typeAnew = async (cost: number) => {
    await deletePurchase('purchase')
    await bill(cost, 'anew')
  }
  expect(await booksAfter([100_000, 10_000], typeAnew)).toEqual(right)
})

it.each([
  { what: 'a part of', first: 9 },
  { what: 'all of', first: 10 },
])(
  'puts right what a sale has cost where $what its goods are yet to come, and one came back',
  async ({ first }) => {
    // With 9 sold first, the sale of 3 finds one piece and lacks two; with 10 it lacks all three.
    // The bill's cost then holds for both sales and the return, hence three times 2,011.
    await openTestBusiness({ catalog: [aProduct({ stock: 0, costPrice: 0 })] })
    await bill(1_000)
    await sell(first)
    const sale = await sell(3)
    await bill(3_333)
    await giveBack(sale)
    await bill(2_011)
    expect(productNow()?.costPrice).toBe(2_011)
    expect(getData().invoices?.map(({ items }) => items[0]?.costAtSale)).toEqual(Array(3).fill(2_011))
    await expectStockToHold()
  },
)

/**
 * A refused step is part of a random history and is passed over. Any other error still fails the
 * test.
 */
function passRefusal(error: unknown): void {
  if (!(error instanceof LedgerRefusal)) throw error
}

const WORK = {
  sell: async (qty: number, date: IsoDay) => {
    await sell(qty, date)
  },
  // The id follows from the quantity, so buying 5 twice saves one bill anew, perhaps on another
  // day, at 2,500 + 500 = 3,000 a piece.
  buy: (qty: number, date: IsoDay) => bill(2_500 + qty * 100, `bill-${qty}`, qty, date),
  // A thirtieth of the number, from 1/30 to one piece, so that fractions of a piece are tried as
  // well.
  writeOff: (qty: number) => writeOffStock({ productId, qty: qty / 30, kind: 'damaged' }),
  takeBack: async () => {
    const sales = getData().invoices?.filter(({ type }) => type === 'sale') ?? []
    const [latest] = sales.sort(newestFirst)
    if (latest) await giveBack(latest.id)
  },
}

const step = fc.record({
  does: fc.constantFrom(...(Object.keys(WORK) as (keyof typeof WORK)[])),
  qty: fc.integer({ min: 1, max: 30 }),
  daysAgo: fc.nat(4),
})

it.each([0, 20])('does so in whatever order days are typed, from a shelf of %d', (stock) =>
  fc.assert(
    fc.asyncProperty(
      fc.array(step, { minLength: 2, maxLength: 10 }),
      fc.nat(4),
      async (history, billDaysAgo) => {
        const correct = (cost: number) => bill(cost, 'purchase', 100, addDays(isoDay(), -billDaysAgo))
        const booksAfter = async (first: number) => {
          // An empty shelf starts without a cost: `0 && 3_000` is 0.
          await openTestBusiness({ catalog: [aProduct({ stock, costPrice: stock && 3_000 })] })
          await correct(first)
          for (const { does, qty, daysAgo } of history)
            await WORK[does](qty, addDays(isoDay(), -daysAgo)).catch(passRefusal)
          // The model run saves its unchanged bill a second time too, so both runs take the same
          // steps.
          await correct(3_000)
          return books()
        }
        const right = await booksAfter(3_000)
        expect(await booksAfter(30_000)).toEqual(right)
        // Goes on from the run that was mistyped, whose books must also survive another wrong cost
        // and its correction.
        await correct(7_000)
        await correct(3_000)
        expect(books()).toEqual(right)
      },
    ),
    { numRuns: 25 },
  ),
)

const editFirstSale = async (qty: number) => {
  // Sorts a copy, as sorting in place would reorder the rows of the snapshot.
  const [sale] = [...(getData().invoices ?? [])].sort(oldestFirst)
  if (sale) await saveInvoice({ ...sale, items: sale.items.map((line) => ({ ...line, qty })) })
}

const WORK_WITH_EDITS = { ...WORK, editFirstSale }

const stepWithEdits = fc.record({
  does: fc.constantFrom('sell', 'buy', 'writeOff', 'editFirstSale'),
  qty: fc.integer({ min: 1, max: 30 }),
})

it('keeps no mistyped cost of a bill that is corrected, or deleted and typed anew, after an older sale was edited', () =>
  fc.assert(
    fc.asyncProperty(
      fc.array(stepWithEdits, { minLength: 4, maxLength: 12 }),
      fc.boolean(),
      async (history, isAnew) => {
        const costsAfter = async (first: number) => {
          // 300 and the bill's 100 cover twelve steps of at most 30, or 360. Only while the bill
          // is deleted may the shelf fall below zero.
          await openTestBusiness({ catalog: [aProduct({ stock: 300, costPrice: 3_000 })] })
          await bill(first, 'purchase', 100)
          for (const { does, qty } of history) await WORK_WITH_EDITS[does](qty, isoDay())
          if (isAnew) await deletePurchase('purchase')
          await bill(3_000, isAnew ? 'anew' : 'purchase', 100)
          const { balances, shelf } = books()
          return [shelf, balances.get(ACCOUNT.inventory) ?? 0, balances.get(ACCOUNT.cogs) ?? 0] as const
        }
        const right = await costsAfter(3_000)
        const now = await costsAfter(30_000)
        // Later sales have taken an average that the edit changed a little.
        const off = right.map((amount, at) => Math.abs(amount - (now[at] ?? 0)) / (Math.abs(amount) + 10_000))
        expect(Math.max(...off)).toBeLessThan(0.05)
      },
    ),
    { numRuns: 25 },
  ))

/**
 * What `meanwhile` changes happens while the document is in the trash, so it can only learn of
 * that when it is restored.
 */
const deleted = async (id: string, meanwhile: () => Promise<unknown>) => {
  await deleteInvoice(id)
  await meanwhile()
  await restoreTrash((await storedTrash()).filter(({ docId }) => docId === id))
}

it.each<{ what: string; correct: (id: string) => Promise<unknown>; latter?: string }>([
  { what: 'once their bill is put right', correct: () => bill(3_000) },
  { what: 'one of them in a dish', correct: () => bill(3_000), latter: 'cake' },
  { what: 'once it is put right without a line', correct: () => billWithoutLine(3_000) },
  { what: 'from the trash, once it is put right', correct: (id) => deleted(id, () => bill(3_000)) },
])(
  'gives all that came back of two sales the cost of its own, $what',
  async ({ correct, latter = productId }) => {
    const cake = aProduct({ id: 'cake', trackStock: false, recipe: aRecipe({ [productId]: 1 }) })
    await openTestBusiness({ catalog: [aProduct({ stock: 10, costPrice: 1_000 }), cake] })
    const first = await sell(2)
    await bill(1_000)
    const items = [anInvoiceLine({ productId: latter, qty: 2, costAtSale: 1_000 })]
    const sales = [first, await saveInvoice(anInvoiceInput({ ...walkIn, items }))]
    const allocations = sales.map((invoiceId) => ({ invoiceId, lineIndex: 0, qty: 1 }))
    const id = (await createCustomerReturn(walkIn, { allocations })) ?? ''
    await correct(id)
    await putLateSoldCosts()
    const { invoices, stockMoves } = getData()
    // The first sale came before the bill and keeps 1,000. The second drew on 8 pieces at 1,000
    // and 10 at 3,000: 38,000 / 18 is 2,111, rounded. One cost for both lines would be wrong.
    expect(storedRow('invoices', id)?.items.map(({ costAtSale }) => costAtSale)).toEqual([1_000, 2_111])
    expect(storedMovesOf(id).map(({ unitCost }) => unitCost)).toEqual([1_000, 2_111])
    // A second run finds nothing left to do and must change neither invoices nor moves.
    await putLateSoldCosts()
    expect(getData()).toMatchObject({ invoices, stockMoves })
  },
)
