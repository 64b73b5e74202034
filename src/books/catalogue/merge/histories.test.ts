/*
 * Plays random histories of purchases, sales, returns, stock work and merges in a test business,
 * and checks after each step that the value of the stock agrees with the inventory account. `live`
 * plays one history from the same opening books and gives the steps that were not refused.
 * `expectNoTrace` appends the undoing of both merges, then plays the accepted steps again without
 * any merging and compares the two runs. Steps work on papers with fixed ids, `bill`, `sale` and
 * `dishes`, or on the oldest document of a kind, so what a step changes depends on those before
 * it.
 */
import fc from 'fast-check'

import { saveProduct } from '@/books/catalogue/saveProduct'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { deletePurchaseReturn, savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import { duplicateInvoice } from '@/books/sales/copyInvoice'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { adjustStock } from '@/books/stock/adjustments'
import { deleteProduction } from '@/books/stock/deleteProduction'
import { movesWhere } from '@/books/stock/postMoves'
import { saveProduction } from '@/books/stock/production'
import { expectStockToHold } from '@/books/stock/testing/laws'
import { deleteWriteOff, writeOffStock } from '@/books/stock/writeOffs'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import type { PurchaseItem } from '@/core/purchases/purchase'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { productNow } from '@/store/views/kept/products'
import { mergeProducts } from './mergeProducts'
import { undoMergeOf } from './unmergeProducts'

/** So much that what is rounded off an average can't be taken for a fault. */
const DINAR = 1_000_000

const COSTS = { other: DINAR, kept: 2 * DINAR, dropped: 4 * DINAR }

/** What has gone out may keep its cost where something older changes, which leaves the average a little off, merged or not. */
const SLIGHTLY = DINAR / 3

/**
 * Held before the spy takes its place: a mock that read `Date.now` itself would call itself
 * without end.
 */
const clock = Date.now
let tick = 0
// Each reading adds 10 ms more than the one before, so records written in the same millisecond
// still have an order in time, which `firstOf` needs to pick the oldest.
beforeEach(() => jest.spyOn(Date, 'now').mockImplementation(() => clock() + 10 * ++tick))

/**
 * The default id is worked out at each call, so every purchase without an id is a new bill. The
 * default cost of 3 dinars lies between those of `kept` and `dropped`, so it pulls one average up
 * and the other down.
 */
function buy(productId: string, qty: number, { unitCost = 3 * DINAR, daysAgo = 0, id = `bill ${++tick}` }) {
  const items = [aPurchaseItem({ productId, qty, unitCost })]
  const date = addDays(isoDay(), -daysAgo)
  return savePurchase(aPurchase({ id, date, items, goodsTotal: qty * unitCost }))
}

/**
 * Sorts a copy, as the rows belong to the store. A row without `createdAt` counts as the oldest,
 * and no rows give undefined, which the callers turn into an empty id or skip.
 */
const firstOf = <Row extends { readonly createdAt?: string }>(rows: readonly Row[] = []) =>
  [...rows].sort((a, b) => ((a.createdAt ?? '') < (b.createdAt ?? '') ? -1 : 1))[0]

type Change = <Line>(lines: readonly Line[]) => Line[]

const turned: Change = (lines) => [...lines.slice(1), ...lines.slice(0, 1)]
/**
 * Leaves a single line alone, so a document is not emptied. On the papers as first written the
 * line that goes is that of `other`, which moves the lines of `kept` and `dropped` up by one
 * place.
 */
const cut: Change = (lines) => lines.slice(lines.length > 1 ? 1 : 0)

async function changeSale(change: Change, id = 'sale') {
  const sale = storedRow('invoices', id)
  if (sale) await saveInvoice({ ...sale, items: change(sale.items) })
}

async function changeBill(change: Change) {
  const bill = storedRow('purchases', 'bill')
  if (bill) await saveBill(change(bill.items))
}

/**
 * The total is added up from the lines given, so it still fits after a cut: three lines of 4 at 3
 * dinars make 36, two make 24. The fixed id makes each call save the same bill again.
 */
function saveBill(items: readonly PurchaseItem[]) {
  const goodsTotal = sumOf(items, ({ qty, unitCost }) => qty * unitCost)
  return savePurchase(aPurchase({ id: 'bill', date: addDays(isoDay(), -1), items, goodsTotal }))
}

/** Of all products, and a dish of both that are merged. */
async function openPapers() {
  const ids = Object.keys(COSTS)
  await saveBill(ids.map((productId) => aPurchaseItem({ productId, qty: 4, unitCost: 3 * DINAR })))
  await saveSale('sale', ids)
  await saveSale('dishes', ['dish'])
}

function saveSale(id: string, productIds: readonly string[]) {
  const items = productIds.map((productId) =>
    anInvoiceLine({ productId, name: productId, qty: 4, costAtSale: productNow(productId)?.costPrice }),
  )
  const walkIn = { customerId: undefined, customerName: '' }
  return saveInvoice(anInvoiceInput({ ...walkIn, id, date: isoDay(), items }))
}

/**
 * Each entry is called with a product and a quantity, and those that work on a given document
 * ignore one or both. A step whose document is gone may do nothing and still count as done.
 */
const WORK = {
  buy: (productId: string, qty: number) => buy(productId, qty, {}),
  buyYesterday: (productId: string, qty: number) => buy(productId, qty, { daysAgo: 1 }),
  sendBackYesterday: (productId: string, qty: number) => {
    const items = [aPurchaseItem({ productId, qty, unitCost: 3 * DINAR })]
    return savePurchaseReturn({ supplierId: 'supplier', date: addDays(isoDay(), -1), items })
  },
  note: async () => {
    const bill = firstOf(getData().purchases)
    if (bill) await savePurchase({ ...bill, note: `${++tick}` })
  },
  sell: (productId: string, qty: number) => {
    const items = [anInvoiceLine({ productId, qty, costAtSale: productNow(productId)?.costPrice })]
    return saveInvoice(anInvoiceInput({ date: isoDay(), items }))
  },
  changeFirstSale: async (_: string, qty: number) => {
    const sale = firstOf(getData().invoices)
    if (sale) await saveInvoice({ ...sale, items: sale.items.map((line) => ({ ...line, qty })) })
  },
  deleteFirstSale: async () => {
    await deleteInvoice(firstOf(getData().invoices)?.id ?? '')
  },
  deleteReturn: () => deletePurchaseReturn(firstOf(getData().purchaseReturns)?.id ?? ''),
  turnSale: () => changeSale(turned),
  turnBill: () => changeBill(turned),
  cutSale: () => changeSale(cut),
  cutBill: () => changeBill(cut),
  binSale: () => deleteInvoice('sale'),
  binBill: () => deletePurchase('bill'),
  // A merge is kept in the trash as a product. Bringing that back would take the merge back, which
  // is left to the steps in `MERGING`.
  restore: async () => {
    await restoreTrash((await storedTrash()).filter(({ kind }) => kind !== 'product'))
  },
  saveDishes: () => changeSale(turned, 'dishes'),
  copySale: () => duplicateInvoice('sale'),
  takeBack: async (_: string, qty: number) => {
    const allocations = [{ invoiceId: 'sale', lineIndex: qty - 1, qty: 1 }]
    await createCustomerReturn({ customerName: '' }, { allocations })
  },
  writeOff: (productId: string, qty: number) => writeOffStock({ productId, qty, kind: 'damaged' }),
  deleteWriteOff: () => deleteWriteOff(firstOf(movesWhere((move) => move.writeOff))?.id ?? ''),
  count: (productId: string, qty: number) => adjustStock(productId, -qty),
  bake: (_: string, qty: number) => saveProduction({ productId: 'cake', qty }),
  deleteBaking: () => deleteProduction(firstOf(movesWhere((move) => move.productionId))?.productionId ?? ''),
  sellCake: (_: string, qty: number) => WORK.sell('cake', qty),
  typeCost: (id: string, qty: number) => saveProduct({ id, name: id, costPrice: qty * DINAR }),
}

/**
 * Held apart from `WORK` because `expectNoTrace` tells by these keys which steps to leave out of
 * the second run.
 */
const MERGING = {
  merge: async () => {
    if (productNow('dropped')) await mergeProducts('kept', 'dropped')
  },
  mergeOther: async () => {
    if (productNow('other')) await mergeProducts('kept', 'other')
  },
  undo: () => undoMergeOf('dropped'),
  undoOther: () => undoMergeOf('other'),
}

type Step = {
  readonly does: keyof typeof WORK | keyof typeof MERGING
  readonly id: string
  readonly qty: number
}

const step: fc.Arbitrary<Step> = fc.record({
  does: fc.constantFrom(...([...Object.keys(WORK), ...Object.keys(MERGING)] as Step['does'][])),
  id: fc.constantFrom('kept', 'dropped'),
  qty: fc.integer({ min: 1, max: 4 }),
})

const inBooks = (account: string) => balancesOf(journalOfLedger(getData())).get(account) ?? 0

/** Gives what was done, each step with the product that it was about. Of each, so `many` are there at first. */
async function live(history: readonly Step[], many = 600): Promise<readonly Step[]> {
  await openTestBusiness({
    catalog: [
      ...Object.keys(COSTS).map((id) => aProduct({ id, stock: 0, costPrice: 0 })),
      aProduct({ id: 'cake', stock: 600, costPrice: 3 * DINAR, recipe: aRecipe({ kept: 1 }) }),
      aProduct({ id: 'dish', trackStock: false, stock: 0, recipe: aRecipe({ kept: 0.5, dropped: 0.5 }) }),
    ],
    suppliers: [aSupplier({ id: 'supplier' })],
  })
  // With 600 pieces of each, one step hardly moves an average: 4 more at 3 dinars take `kept` from
  // 2 to about 2.007 dinars.
  for (const [id, unitCost] of Object.entries(COSTS)) await buy(id, many, { unitCost, daysAgo: 1, id })
  await openPapers()
  const done: Step[] = []
  for (const { does, id: typed, qty } of history) {
    // While `dropped` is merged away, its steps go to `kept`. The id that was really used is noted
    // in `done`, so the run without a merge gives the same goods to the same product.
    const id = productNow(typed) ? typed : 'kept'
    try {
      await { ...WORK, ...MERGING }[does](id, qty)
      done.push({ does, id, qty })
    } catch (error) {
      // A refusal is a proper answer to a random step, which is then left out of `done`. Any other
      // error fails the test.
      if (!(error instanceof LedgerRefusal)) throw error
    }
    // Checked after refused steps too: one that stopped halfway would leave the stock and the
    // journal apart.
    expect(Math.abs(stockValue(getData().catalog) - inBooks(ACCOUNT.inventory))).toBeLessThan(SLIGHTLY)
  }
  await expectStockToHold()
  return done
}

/**
 * A piece of stock is weighed as one dinar, so the tolerance of a third of a dinar lets not even
 * half a piece slip through. A product that is gone counts as none.
 */
const figures = () => [
  inBooks(ACCOUNT.inventory),
  inBooks('cogs'),
  ...Object.keys(COSTS).map((id) => (productNow(id)?.stock ?? 0) * DINAR),
]

/** Gives what was done of it. The later of two merges is undone first. */
async function expectNoTrace(history: readonly Step[], many?: number): Promise<readonly Step[]> {
  // If `other` was merged after `dropped`, the first undo can be refused, and the third succeeds
  // once `other` is apart. An undo that finds nothing merged changes nothing.
  const undoing = (['undo', 'undoOther', 'undo'] as const).map((does) => ({ does, id: '', qty: 0 }))
  const done = await live([...history, ...undoing], many)
  expect(Object.keys(COSTS).filter((id) => !productNow(id))).toEqual([])
  // Read before the next `live`, which opens the books anew.
  const parted = figures()
  await live(
    done.filter(({ does }) => !(does in MERGING)),
    many,
  )
  for (const [at, figure] of figures().entries())
    expect(Math.abs(figure - (parted[at] ?? 0))).toBeLessThan(SLIGHTLY)
  return done
}

it('has the worth of the shelves in the books whatever changes around a merge, and leaves no trace of one undone', () =>
  fc.assert(
    fc.asyncProperty(fc.array(step, { minLength: 4, maxLength: 10 }), async (history) => {
      await expectNoTrace([{ does: 'sell', id: 'kept', qty: 4 }, ...history])
    }),
    { numRuns: 60 },
  ))

it('has the worth of the shelves in the books also where more is sold than there is, and leaves no trace of a merge', () => {
  const does = fc.constantFrom<Step['does'][]>('sell', 'sell', 'sell', 'buy', 'buyYesterday', 'merge', 'undo')
  const shortStep = fc.record({
    does,
    id: fc.constantFrom('kept', 'dropped'),
    qty: fc.integer({ min: 1, max: 8 }),
  })
  return fc.assert(
    fc.asyncProperty(fc.array(shortStep, { minLength: 4, maxLength: 10 }), async (history) => {
      // With 3 of each at first, the papers leave 3 + 4 − 4 − 2 = 1 of `kept` and of `dropped`, as
      // four dishes take half a piece of each. A sale of up to 8 then soon goes below zero.
      await expectNoTrace(history, 3)
    }),
    { numRuns: 30 },
  )
})

it.each([
  { what: 'a line was removed from a sale', steps: ['merge', 'cutSale'] },
  { what: 'a line was removed from a bill', steps: ['merge', 'cutBill'] },
  { what: 'a third one was merged and an older sale cut', steps: ['merge', 'mergeOther', 'cutSale'] },
  { what: 'the lines of a bill changed places', steps: ['merge', 'turnBill'] },
  { what: 'a sale of a dish that is made of both was saved again', steps: ['merge', 'saveDishes'] },
  { what: 'a sale was copied', steps: ['merge', 'copySale'] },
  { what: 'a customer brought goods back', steps: ['merge', 'takeBack'] },
  { what: 'cakes were baked and some of them sold', steps: ['merge', 'bake', 'sellCake'] },
  { what: 'cakes from before turned out never to have been baked', steps: ['bake', 'merge', 'deleteBaking'] },
  { what: 'a deleted sale came back', steps: ['binSale', 'merge', 'restore'] },
  { what: 'a sale was deleted, which came back later', steps: ['merge', 'binSale', 'undo', 'restore'] },
] as const)('leaves no trace of a merge during which $what', async ({ steps }) => {
  const history = steps.map((does) => ({ does, id: 'kept', qty: 3 }))
  // Refused steps are not in the result, so this makes sure that each step of the case really took
  // place, and that the comparison says something about it.
  expect((await expectNoTrace(history)).slice(0, steps.length)).toEqual(history)
})
