/*
 * Runs a shop whose one product is counted anew in another unit, and checks that stock, costs and
 * ledger balances come out as if the unit had never changed. A property test plays the same random
 * history twice, once with recounts and once with the quantities written in cans throughout, and
 * compares both ends once they are turned into cans. Fixed cases then follow single papers through
 * a recount: bills, sales, returns, quotes, merges, open tills, and sales that arrive late from
 * another phone. They share one opened business per test and a clock that moves on whenever it is
 * read, so papers written one after another keep their order in time. Late papers only settle once
 * `settleCounts` has run, which is why many cases look at the shelf both before and after it.
 */
import fc from 'fast-check'

import { deleteProducts } from '@/books/catalogue/deleteProducts'
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { placeDeliveryOrder } from '@/books/food/deliveries'
import { saveSiteIssue } from '@/books/projects/siteIssues'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { deletePurchaseReturn, savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import * as typedAnew from '@/books/purchases/typedAnew'
import { convertQuote, duplicateInvoice } from '@/books/sales/copyInvoice'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { voidSale } from '@/books/sales/voidSale'
import { exchangeAtTill } from '@/books/till/exchangeAtTill'
import { billOrder } from '@/books/till/handover'
import { sellAtTill } from '@/books/till/sellAtTill'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { saveVanLoad } from '@/books/wholesale/vanLoads'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { BUSINESS_COLLECTIONS } from '@/core/books'
import { ACCOUNT } from '@/core/money/chart'
import { siteMaterials } from '@/core/projects/site/siteMaterials'
import { aProject } from '@/core/projects/testing/fixtures'
import type { PurchaseItem } from '@/core/purchases/purchase'
import type { StoredRecord } from '@/core/records/record'
import { productFile } from '@/core/reports/productFile'
import type { InvoiceLine } from '@/core/sales/invoice'
import { anInvoice, anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { movesNow } from '@/core/stock/recounts'
import { movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { aProduct, aPurchase, aPurchaseItem, aRecipe, aStockMove } from '@/core/stock/testing/fixtures'
import { EMPTY_CART, type TillCart } from '@/core/till/cart'
import { addProduct } from '@/core/till/cartLines'
import { addDays, isoDay, isoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { getData, storedRow } from '@/store/state/snapshot'
import { beginFirstLoad, finishFirstLoad } from '@/store/sync/progress'
import { openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import {
  changePosCart,
  emptySoldCart,
  getHeld,
  getPosCart,
  holdCart,
  recallHeld,
  setPosCart,
} from '@/store/till/carts'
import { batchesNow } from '@/store/views/kept/batches'
import { useVanSheet } from '@/store/views/wholesale'
import { saveCount } from './adjustments'
import { settleCounts } from './settleCounts'
import { putLateSoldCosts } from './soldCosts'
import { expectStockToHold, productNow } from './testing/laws'
import { deleteWriteOff, writeOffStock } from './writeOffs'

/** So much that what is rounded off an average can't be taken for a fault. */
const DINAR = 1_000_000
/** What has gone out may keep its cost where something older changes, which leaves the average a little off in any unit. */
const SLIGHTLY = DINAR / 3
/**
 * One carton costs 24 million, which divides evenly by each entry of `UNITS`: 24 million a carton,
 * 2 million a can and 8 million a pack.
 */
const CARTON = 24 * DINAR
const CANS = 12
/** What is counted in turn: cartons, cans, and packs of four. */
const UNITS = [1, 12, 3]

/** In cans. */
const ROUNDED_OFF = 0.1

/**
 * Read once when the module loads, so papers dated with it share one day, and only their time of
 * writing puts them in order.
 */
const date = isoDay()
const walkIn = { customerId: undefined, customerName: '' }

/**
 * Kept from before the spy is set, because the mock calls it. Calling `Date.now` inside the mock
 * would call the mock again without end.
 */
const clock = Date.now
let tick = 0
beforeEach(() => {
  // Each reading adds another 10 ms to the real time, so two records written within the same
  // millisecond still get different times. What came before a recount and what came after it is
  // told by such times.
  jest.spyOn(Date, 'now').mockImplementation(() => clock() + 10 * ++tick)
  // A bill that is typed anew takes the place of a deleted one only while the same unit is counted.
  jest.spyOn(typedAnew, 'billTypedAnew').mockReturnValue(undefined)
})
afterEach(() => jest.restoreAllMocks())

/**
 * The product starts with no stock and no cost, so whatever a test finds on the shelf comes from
 * its own papers.
 */
const open = () =>
  openTestBusiness({
    settings: { businessType: 'grocery' },
    catalog: [aProduct({ stock: 0, costPrice: 0, unit: 'كرتون' })],
    suppliers: [aSupplier({ id: 'supplier' })],
  })

/** What a form tells of a line that is new: since when its goods are counted in the unit of today. */
const isNew = () => ({ addedAt: productNow()?.unitSince ?? '' })

/**
 * The total is worked out from the lines, so a test that changes a quantity or a price can't leave
 * the bill at odds with its goods. Saving under an id that is already stored edits that bill.
 */
const saveBill = (id: string, items: readonly PurchaseItem[]) =>
  savePurchase(
    aPurchase({ id, date, items, goodsTotal: sumOf(items, ({ qty, unitCost }) => qty * unitCost) }),
  )

/**
 * Each paper is written in the unit that is counted by then, and may be changed in another. `inCans` writes as many cans
 * instead. A carton holds `inCarton` of what is counted.
 */
function workIn(shelf: { inCarton: number }, inCans: boolean) {
  // Holds for each paper id how many of the run's own units made one counted unit when it was
  // written. Its insertion order is what `nth` picks by, and its size makes the next id, so both
  // runs give the same names to the same papers.
  const units = new Map<string, number>()
  // An id that was never begun counts as one to one, which lets a step go on with an empty id and
  // find no paper.
  const perOf = (id: string) => units.get(id) ?? 1
  // With packs counted, `inCarton` is 3. The run in cans then writes 12 / 3 = 4 cans at 2 million
  // for each pack, and the other run writes 1 pack at 8 million: the same goods for the same
  // money.
  const today = () => ({
    per: inCans ? CANS / shelf.inCarton : 1,
    cost: CARTON / (inCans ? CANS : shelf.inCarton),
  })
  // Sells at twice the cost, and hands over the cost that the product shows now, as a form would.
  // `isNew` marks the line as written in the unit of today.
  const soldToday = (qty: number) => {
    const { per, cost } = today()
    const { costPrice: costAtSale } = productNow() ?? {}
    const figures = { qty: qty * per, unitPrice: 2 * cost, costAtSale }
    return anInvoiceLine({ productId: 'product', ...figures, ...isNew() })
  }
  // Must be called before the paper is saved. The id stays noted even where the books refuse the
  // paper, so the numbering of later papers doesn't drift between the two runs.
  function begin(id: string) {
    units.set(id, today().per)
    return today()
  }
  // Wraps around, so that a drawn number finds a paper if one was begun: with two bills, 3 % 2 = 1
  // gives the second. Without any it gives an empty id. The paper may have been deleted since, so
  // callers that read it check for that.
  const nth = (prefix: string, at: number) => {
    const ids = [...units.keys()].filter((id) => id.startsWith(prefix))
    return ids[at % Math.max(1, ids.length)] ?? ''
  }
  // The landed cost equals the unit cost, so no freight or other charge comes between the price
  // and the cost of the goods.
  const lineOf = (qty: number, unitCost: number) =>
    aPurchaseItem({ qty, unitCost, landedUnitCost: unitCost, expiresAt: '2099-01-01' })
  const work = {
    // An odd quantity costs half as much again: 1 buys 10 units at 1.5 times the cost, 2 buys 20
    // at the plain cost. Bills at different prices are needed to show an average that goes wrong.
    buy: (_: number, qty: number) => {
      const id = `bill ${units.size}`
      const { per, cost } = begin(id)
      return saveBill(id, [lineOf(10 * qty * per, cost * (1 + (qty % 2) / 2))])
    },
    // Changes only the first line, in the unit in which the bill was written, not that of today.
    // In the run in cans, a bill begun in cartons gets 12 times the quantity even after packs are
    // counted.
    changeBill: (at: number, qty: number) => {
      const bill = storedRow('purchases', nth('bill', at))
      const [first, ...added] = bill?.items ?? []
      return bill && first && saveBill(bill.id, [{ ...first, qty: 10 * qty * perOf(bill.id) }, ...added])
    },
    // Both costs are doubled together and the quantities stay, so this step may move the average
    // but never the stock.
    doublePrice: (at: number) => {
      const bill = storedRow('purchases', nth('bill', at))
      const dearer = (unitCost: number) => ({ unitCost: 2 * unitCost, landedUnitCost: 2 * unitCost })
      return (
        bill &&
        saveBill(
          bill.id,
          bill.items.map((item) => ({ ...item, ...dearer(item.unitCost) })),
        )
      )
    },
    // The old lines go back as they were stored, and the added one is in the unit of today. Only
    // `isNew` sets them apart, so one bill can hold cartons beside cans.
    addToBill: (at: number, qty: number) => {
      const bill = storedRow('purchases', nth('bill', at))
      const { per, cost } = today()
      return bill && saveBill(bill.id, [...bill.items, { ...lineOf(qty * per, cost), ...isNew() }])
    },
    // Saves the bill with nothing but its note changed. After a recount this must not turn the
    // quantities a second time.
    noteOnBill: (at: number, qty: number) => {
      const bill = storedRow('purchases', nth('bill', at))
      return bill && savePurchase({ ...bill, note: `${qty}` })
    },
    deleteBill: (at: number) => deletePurchase(nth('bill', at)),
    sell: (_: number, qty: number) => {
      const id = `sale ${units.size}`
      begin(id)
      return saveInvoice(anInvoiceInput({ ...walkIn, id, date, items: [soldToday(qty)] }))
    },
    // The line keeps what was stored with it and gets a quantity in the unit of its sale. The
    // stored sale is spread over the blank input, so its id and date stay and it is edited, not
    // written again.
    changeSale: (at: number, qty: number) => {
      const sale = storedRow('invoices', nth('sale', at))
      const [first, ...added] = sale?.items ?? []
      const items = first && [{ ...first, qty: qty * perOf(sale?.id ?? '') }, ...added]
      return sale && items && saveInvoice({ ...anInvoiceInput(walkIn), ...sale, items })
    },
    // A form that is filled in again loses what the old line knew. The line is marked as new, with
    // the cost of today, but its quantity and price are still those of the old unit, so the books
    // have to tell the unit by other means than the mark.
    typeSaleAnew: (at: number, qty: number) => {
      const sale = storedRow('invoices', nth('sale', at))
      const [first, ...added] = sale?.items ?? []
      const typed = first && {
        ...soldToday(qty),
        qty: qty * perOf(sale?.id ?? ''),
        unitPrice: first.unitPrice,
      }
      return sale && typed && saveInvoice({ ...anInvoiceInput(walkIn), ...sale, items: [typed, ...added] })
    },
    addToSale: (at: number, qty: number) => {
      const sale = storedRow('invoices', nth('sale', at))
      const items = [...(sale?.items ?? []), soldToday(qty)]
      return sale && saveInvoice({ ...anInvoiceInput(walkIn), ...sale, items })
    },
    deleteSale: (at: number) => deleteInvoice(nth('sale', at)),
    // The id is noted with 1 only so that `deleteReturn` can find it. The quantity follows the
    // unit of the sale that the goods came from, whatever is counted by now.
    takeBack: (at: number, qty: number) => {
      const invoiceId = nth('sale', at)
      const id = `back ${units.size}`
      units.set(id, 1)
      const allocations = [{ invoiceId, lineIndex: 0, qty: qty * perOf(invoiceId) }]
      return createCustomerReturn(walkIn, { id, allocations })
    },
    // Two units meet in one paper: what goes out is in the unit of today, and what comes back is
    // one unit of the old sale. The sale is picked before `begin` notes the new id.
    exchange: (at: number, qty: number) => {
      const saleId = nth('sale', at)
      const id = `swap ${units.size}`
      const out = [{ productId: 'product', qty: qty * begin(id).per, unitPrice: 0 }]
      const back = [{ lineIndex: 0, qty: perOf(saleId) }]
      return exchangeAtTill({ id, saleId, back, out, keepCredit: true })
    },
    deleteReturn: (at: number) => deleteInvoice(nth('back', at)),
    voidSale: (at: number) => voidSale(nth('sale', at), 'خطأ'),
    // The expiry day is dropped from the line, as what is sent back is written without one.
    sendBack: (_: number, qty: number) => {
      const id = `sent ${units.size}`
      const { per, cost } = begin(id)
      return savePurchaseReturn({
        id,
        date,
        supplierId: 'supplier',
        items: [lineOf(qty * per, cost)].map(({ expiresAt: _day, ...item }) => item),
      })
    },
    deleteSentBack: (at: number) => deletePurchaseReturn(nth('sent', at)),
    writeOff: (_: number, qty: number) => {
      const id = `off ${units.size}`
      return writeOffStock({ id, productId: 'product', qty: qty * begin(id).per, kind: 'damaged' })
    },
    // An undo looks first for a stored move whose id ends in a plus, and takes the plain id where
    // there is none.
    undoWriteOff: (at: number) => {
      const id = nth('off', at)
      return deleteWriteOff(storedRow('stockMoves', `${id}+`)?.id ?? id)
    },
    // Brings back whatever lies in the trash at that moment, so papers deleted by several earlier
    // steps return together.
    restore: async () => restoreTrash(await storedTrash()),
  }
  return work
}

type Work = ReturnType<typeof workIn>

/**
 * `at` picks an older paper and `qty` sizes the new figures. For a recount, `at` has another use:
 * an odd one makes the unheard papers later than the recount, an even one leaves them earlier.
 */
type Step = {
  readonly does: keyof Work | 'recount'
  readonly at: number
  readonly qty: number
  /** On another phone, which had not heard of the recount by then. */
  readonly unheard?: readonly Step[]
}

/**
 * An account that nothing was booked to counts as 0.
 */
const balance = (account: string) => balancesOf(journalOfLedger(getData())).get(account) ?? 0

/**
 * Compares the shelf at its average cost with the inventory account. The stored average is
 * rounded, and times the stock that leaves a small gap, so the two are held to `SLIGHTLY` and not
 * to equality.
 */
function expectShelfInBooks() {
  const { stock = 0, costPrice = 0 } = productNow() ?? {}
  expect(Math.abs(stock * costPrice - balance(ACCOUNT.inventory))).toBeLessThan(SLIGHTLY)
}

/**
 * Plays a history in a business of its own and gives the figures at the end, turned into cans so
 * that both runs can be compared. The clock starts from zero again, so neither run inherits the
 * shift of the one before.
 */
async function live(history: readonly Step[], inCans: boolean) {
  tick = 0
  const { shop } = await open()
  const shelf = { inCarton: 1 }
  const work = workIn(shelf, inCans)
  // A refusal is part of the result: both runs must refuse the same steps in the same order. Any
  // other error is thrown on and fails the test.
  const refused: string[] = []
  async function take({ does, at, qty }: Step) {
    // Recounts are handled by the loop below, which knows the unit. One that got in here would do
    // nothing.
    if (does === 'recount') return
    try {
      await work[does](at, qty)
    } catch (error) {
      if (!(error instanceof LedgerRefusal)) throw error
      refused.push(does)
    }
  }
  for (const step of history) {
    const { does, at, unheard: others = [] } = step
    if (does === 'recount') {
      // An empty or oversold shelf isn't counted anew. The unheard steps are passed over with it,
      // and both runs decide this alike because their stocks have the same sign.
      if ((productNow()?.stock ?? 0) <= 0) continue
      const takeAll = async () => {
        for (const other of others) await take(other)
      }
      // The run in cans has no recount to be ignorant of, so it just writes these papers. In the
      // other run they are written and taken out again, and `send` brings them back after the
      // recount.
      const send = inCans ? await takeAll() : await unheard(shop, takeAll)
      const { stock = 0, costPrice = 0 } = productNow() ?? {}
      const before = shelf.inCarton
      // Goes round the units: cartons, cans, packs, and cartons again. `today` reads this shared
      // object, so the papers after it are in the new unit in both runs.
      shelf.inCarton = UNITS[(UNITS.indexOf(before) + 1) % UNITS.length] ?? 1
      if (inCans) continue
      // From cartons to cans this is 12, from cans to packs 3 / 12 = 1/4, from packs to cartons
      // 1/3. The stock is multiplied by it and the cost divided, so 23 cartons become 276 cans and
      // the value of the shelf stays.
      const times = shelf.inCarton / before
      const unit = `${shelf.inCarton} في الكرتون`
      await saveProduct({
        id: 'product',
        name: 'أرز',
        unit,
        stock: stock * times,
        costPrice: costPrice / times,
      })
      // Comes after the recount was saved, and before the settling that has to find these papers
      // and put them into the new unit.
      await send?.(at % 2 === 1)
      await settleCounts()
    } else await take(step)
  }
  await expectStockToHold()
  // Turns what is counted at the end into cans: 1 if cans are counted, 4 for packs, 12 for
  // cartons. Quantities are multiplied by it and costs divided.
  const per = inCans ? 1 : CANS / shelf.inCarton
  const { stock = 0, costPrice = 0 } = productNow() ?? {}
  // Thirds of a carton are rounded, and a trace may stay of a batch that is used up.
  const batches = batchesNow(getData()).filter(({ left }) => left * per > ROUNDED_OFF)
  // These sums are checked apart from the stock, because a page that adds up old and new units as
  // they stand would be wrong even where the shelf is right.
  const { qtySold, qtyReturned, qtyBought } = productFile('product', getData(), date)
  return {
    refused,
    // What the pages add up speaks of one unit, too.
    added: [movedInAll(), qtySold, qtyReturned, qtyBought].map((qty) => qty * per),
    quantities: [stock * per, ...inOrder(batches.map(({ left }) => left * per))],
    costs: [costPrice / per, ...inOrder(batches.map(({ batch }) => (batch.unitCost ?? 0) / per))],
    balances: [balance(ACCOUNT.inventory), balance('cogs')],
  }
}

/** All that came and went, in the unit of today. */
function movedInAll() {
  // The second argument gives `movesNow` the moves of the whole business, beside those of the
  // product that it is to read in the unit of today.
  const { stockMoves } = getData()
  return sumOf(movesNow(movesOfProduct('product', stockMoves), stockMoves), ({ qty }) => qty)
}

/** What another phone writes without a line. Gives what sends it, together with all that is written until then. */
async function unheard(shop: string, write: () => Promise<unknown>) {
  const names = BUSINESS_COLLECTIONS
  // Rows are keyed by their path in the books, so that a new row, a changed one and one that
  // stayed can be told apart by comparing two readings.
  const read = () =>
    new Map(names.flatMap((name) => (getData()[name] ?? []).map((row) => [`${name}/${row.id}`, row])))
  // Taken before anything is written, so a row with a `createdAt` from this moment on was made by
  // `write`, while an older row was merely changed.
  const since = isoTime()
  const before = read()
  await write()
  // The second reading has to wait until the writes are answered, or it could miss some of what
  // belongs to this phone.
  await writesAnswered()
  const after = read()
  // Compares the rows themselves and not their contents. Only what is there afterwards is looked
  // through, so `write` may add and change rows, but a row that it deletes wouldn't be carried
  // over.
  const changed = [...after].filter(([path, row]) => before.get(path) !== row)
  // Writes straight to the stored documents in one transaction, past the code that saves papers,
  // as what comes from another phone does. A path without a row is deleted.
  const put = async (rows: readonly (readonly [string, object | undefined])[]) => {
    await privilegedDb.transact((documents) => {
      for (const [path, row] of rows) {
        if (row) documents.set(`users/${shop}/${path}`, row)
        else documents.delete(`users/${shop}/${path}`)
      }
    })
    await writesAnswered()
  }
  // Puts the books back to where they were: changed rows get their old content, and new ones have
  // none in `before`, so they are deleted. The recount that follows therefore knows nothing of
  // them.
  await put(changed.map(([path]) => [path, before.get(path)]))
  return (isLater: boolean) => {
    const passed = Date.now() - Date.parse(since)
    // Moves a time on by as long as has passed since the writing began. What was made 20 ms into
    // it is then dated 20 ms after the sending, and so after the recount, with the order among
    // these papers kept.
    const later = ({ createdAt = since }: StoredRecord) => isoTime(Date.parse(createdAt) + passed)
    return put(
      changed.map(([path, row]) => {
        const was = before.get(path)
        const isNew = (row.createdAt ?? '') >= since
        // Only products have a sale price. The product can't be put back whole, as that would undo
        // the recount. What is sent is the difference in stock: 20 cartons less 2 sold, arriving
        // at 240 cans, leave 238 until the count is settled.
        if ('salePrice' in row && was && 'salePrice' in was) {
          const { stock = 0 } = productNow() ?? {}
          return [path, { ...productNow(), costPrice: row.costPrice, stock: stock + row.stock - was.stock }]
        }
        // Only rows made by these steps are signed as written offline on another device. An older
        // row that was merely changed keeps its own signature.
        const signature = 'device' in row && isNew && { device: 'other', offline: true }
        return [path, { ...row, ...signature, ...(isNew && isLater && { createdAt: later(row) }) }]
      }),
    )
  }
}

/**
 * The two runs may list their batches in different orders, so figures are compared by size. The
 * copy leaves the given list as it was.
 */
const inOrder = (figures: readonly number[]) => [...figures].sort((a, b) => a - b)

function expectNear(figures: readonly number[], others: readonly number[], off: number) {
  // The lengths come first: without this, a missing batch with little left could pass, as its
  // figure would be compared with 0.
  expect(figures.length).toBe(others.length)
  for (const [at, figure] of figures.entries()) expect(Math.abs(figure - (others[at] ?? 0))).toBeLessThan(off)
}

/**
 * Built only to read the names of the steps. Nothing is carried out, so it needs no open business,
 * and a step added to `workIn` is drawn from then on without being listed here.
 */
const WORKS = Object.keys(workIn({ inCarton: 1 }, false)) as (keyof Work)[]
const figures = { at: fc.nat(3), qty: fc.integer({ min: 1, max: 4 }) }
const ADDS = new Set<Step['does']>(['addToBill', 'addToSale', 'typeSaleAnew'])
/**
 * Each of these writes a new paper. Editing or deleting an older one without a line isn't tried
 * here.
 */
const UNHEARD = ['buy', 'sell', 'takeBack', 'sendBack', 'writeOff'] as const
const step: fc.Arbitrary<Step> = fc.record({ ...figures, does: fc.constantFrom(...WORKS, 'recount') })
const recount: fc.Arbitrary<Step> = fc.record({
  ...figures,
  does: fc.constant('recount' as const),
  unheard: fc.array(fc.record({ ...figures, does: fc.constantFrom(...UNHEARD) }), { maxLength: 2 }),
})

/** A phone writes in the old unit what it does later, and that is put right once all have heard of it. */
function afterUnheard(does: (typeof UNHEARD)[number], change: Step): [Step[], Step, Step[]] {
  // An odd `at` makes the unheard paper later than the recount, though it is written in the old
  // unit, which is the harder case.
  const figures = { at: 1, qty: 1 }
  return [[], { ...figures, does: 'recount', unheard: [{ ...figures, does }] }, [change]]
}

it('comes to the same shelf as if its goods had been counted in that unit from the first day', () =>
  fc.assert(
    fc.asyncProperty(
      fc.array(step, { minLength: 1, maxLength: 5 }),
      recount,
      fc.array(step, { minLength: 1, maxLength: 6 }),
      async (before, anew, after) => {
        // Buys 10 and 20, then sells 3 and 4, so 23 cartons are on the shelf before the random
        // steps begin. That gives the recount something to count, and gives steps that change
        // older papers something to find.
        const start = (['buy', 'buy', 'sell', 'sell'] as const).map((does, at) => ({ does, at, qty: 1 + at }))
        const history: Step[] = [...start, ...before, anew, ...after]
        // One after the other and never at once, because both use the same open business and the
        // same clock.
        const recounted = await live(history, false)
        const always = await live(history, true)
        expect(recounted.refused).toEqual(always.refused)
        expectNear(recounted.quantities, always.quantities, ROUNDED_OFF)
        expectNear(recounted.added, always.added, ROUNDED_OFF)
        // What is added to a paper later, or typed anew, comes after what was sold meanwhile, which has cost what it did.
        const since = history.slice(history.findIndex(({ does }) => does === 'recount'))
        // Quantities have been compared by now and must agree in any case. Costs and balances are
        // left out if such a step comes anywhere after the first recount. `anew` is always in the
        // history, so the search finds one.
        if (since.some(({ does }) => ADDS.has(does))) return
        expectNear(recounted.costs, always.costs, SLIGHTLY)
        expectNear(recounted.balances, always.balances, SLIGHTLY)
      },
    ),
    {
      numRuns: 60,
      examples: [
        afterUnheard('sendBack', { does: 'doublePrice', at: 1, qty: 1 }),
        afterUnheard('sell', { does: 'changeSale', at: 2, qty: 1 }),
      ],
    },
  ))

// 20 sacks at 100,000 become 500 kilos at 4,000. The line gives 5 both times, and only its price
// tells what they are: 6,000 is close to the 5,200 that a kilo sells for, 130,000 is what a sack
// does.
describe('tells kilos from the sacks of 25 that were counted before, where a line is typed anew as it stood', () => {
  const lines = [
    { what: 'kilos that had been taken for sacks', price: 6_000, kilos: 5 },
    { what: 'sacks', price: 130_000, kilos: 5 * 25 },
  ]
  const sacks = { unit: 'كيس', stock: 20, costPrice: 100_000, salePrice: 130_000 }
  beforeEach(() => openTestBusiness({ catalog: [aProduct(sacks)] }))
  // Gives no stock and no cost, only that one old unit holds 25 new ones. The rest has to follow
  // from that.
  const countKilos = () =>
    saveProduct({ id: 'product', name: 'أرز', unit: 'كغ', salePrice: 5_200 }, undefined, { unitsInOne: 25 })

  it.each(lines)('on a sale of $what', async ({ price: unitPrice, kilos }) => {
    const sell = (line: Partial<InvoiceLine>) => {
      const items = [anInvoiceLine({ productId: 'product', qty: 5, unitPrice, ...line })]
      return saveInvoice(anInvoiceInput({ ...walkIn, id: 'sale', date, items }))
    }
    await sell({ costAtSale: 100_000 })
    await countKilos()
    // Saves the same sale again with the cost of a kilo and the mark of a new line, as a form
    // opened after the recount would.
    await sell({ costAtSale: 4_000, ...isNew() })
    // 5 kilos leave 495 and 5 sacks leave 375. For the sacks the cost on the line has to go back
    // to 4,000 × 125 / 5 = 100,000 each, though the form gave 4,000.
    expect(productNow()?.stock).toBe(20 * 25 - kilos)
    expect(storedRow('invoices', 'sale')?.items).toMatchObject([
      { qty: 5, unit: kilos === 5 ? 'كغ' : 'كيس', costAtSale: (4_000 * kilos) / 5 },
    ])
    await expectStockToHold()
  })

  // The same on the buying side: the shelf ends at 505 or at 625 kilos, though the two savings
  // differ only in the mark of the line.
  it.each(lines)('on a bill for $what', async ({ price: unitCost, kilos }) => {
    const item = aPurchaseItem({ qty: 5, unitCost })
    await saveBill('bill', [item])
    await countKilos()
    await saveBill('bill', [{ ...item, ...isNew() }])
    expect(productNow()?.stock).toBe(20 * 25 + kilos)
    await expectStockToHold()
  })
})

describe('once 10 cartons are 120 cans', () => {
  const CAN = CARTON / CANS
  const bill = (id: string, ...lines: Partial<PurchaseItem>[]) => saveBill(id, lines.map(aPurchaseItem))
  const cartons = { qty: 10, unitCost: CARTON }
  // A line without a product moves no stock, so a bill can be older than the recount without
  // having brought any goods.
  const service = { productId: undefined, unitCost: CAN }
  // Uses one id throughout, so a second call in the same test edits the sale and doesn't add
  // another.
  const sell = (...items: InvoiceLine[]) =>
    saveInvoice(anInvoiceInput({ ...walkIn, id: 'sale', date, items }))
  // Names the carton as its unit even where the cost is that of a can. A test that means cans on a
  // new line takes the name off with `unit: undefined`.
  const sold = (qty: number, costAtSale = CARTON) =>
    anInvoiceLine({ productId: 'product', qty, costAtSale, unit: 'كرتون' })
  // Without an argument it saves the sale just as it is stored, which must leave the shelf alone.
  const addToSale = (...added: InvoiceLine[]) => {
    const sale = storedRow('invoices', 'sale')
    return sale && saveInvoice({ ...anInvoiceInput(walkIn), ...sale, items: [...sale.items, ...added] })
  }
  const saveOther = () =>
    saveProduct({ id: 'other', name: 'بسمتي', unit: 'علبة', trackStock: true, stock: 5, costPrice: CAN })
  const saveDish = (id: string, product: number) =>
    saveProduct({ id, name: id, trackStock: false, recipe: aRecipe({ product }), salePrice: DINAR })
  const restoreAll = async () => restoreTrash(await storedTrash())
  const restore = async (kind: string) =>
    restoreTrash((await storedTrash()).filter((item) => item.kind === kind))
  // Types the new stock and cost as figures, without telling how many units one old one holds: 10
  // at 24 million become 120 at 2 million. Tests that pass `unitsInOne` themselves take the other
  // way in.
  const countAnew = (times = CANS) => {
    const { stock = 0, costPrice = 0 } = productNow() ?? {}
    const now = { unit: 'علبة', stock: stock * times, costPrice: costPrice / times }
    return saveProduct({ id: 'product', name: 'أرز', ...now })
  }
  /** From another phone. */
  async function receiveSale(qty: number, costAtSale: number, move: Partial<StockMove>) {
    // Seeds the sale, its move and the product as they would arrive, past the code that saves
    // sales. The stock falls by the bare quantity, so 2 cartons take 120 cans to 118, and only
    // `settleCounts` makes that 96. The given move is spread first, so it can't replace the id,
    // the quantity or the reason.
    const items = [sold(qty, costAtSale)]
    const { createdAt } = move
    await seed({
      invoices: [anInvoice({ id: 'late', date, createdAt, customerId: undefined, items })],
      stockMoves: [
        aStockMove({
          ...move,
          id: 'late-0',
          invoiceId: 'late',
          date,
          qty: -qty,
          reason: 'sale',
          createdBy: 'seller',
        }),
      ],
      catalog: [{ ...aProduct(), ...productNow(), stock: (productNow()?.stock ?? 0) - qty }],
    })
  }

  const takeBack = (lineIndex: number) =>
    createCustomerReturn(walkIn, { allocations: [{ invoiceId: 'sale', lineIndex, qty: 1 }] })

  const saveSale = (id: string, qty: number) => {
    // Gives the same quantity to each line of the sale, in whatever unit that line has.
    const sale = storedRow('invoices', id)
    const items = sale?.items.map((item) => ({ ...item, qty }))
    return sale && items && saveInvoice({ ...anInvoiceInput(walkIn), ...sale, items })
  }

  type Case = {
    readonly what: string
    readonly before?: () => Promise<unknown>
    /**
     * How many new units one old unit makes. Left out, it is the 12 cans of a carton.
     */
    readonly times?: number
    readonly after: readonly (() => Promise<unknown> | undefined)[]
    /** After each of the steps. */
    readonly stocks: readonly number[]
    readonly cost?: number
  }
  // Worked out while the tests are being set up, before the clock is mocked. It therefore lies
  // before anything a test writes, and so before its recount.
  const earlier = isoTime(Date.now() - 60_000)
  const unseen = { device: 'other', offline: true, createdAt: earlier } as const
  // The expected stocks are in the new unit, one for each entry of `after`. The shelf starts from
  // 10 cartons, or 120 cans, less or more what `before` does.
  const cases: readonly Case[] = [
    {
      what: 'an older bill that is typed anew in cans, and saved again',
      after: [
        () => bill('first', { qty: 120, unitCost: CAN }),
        () => bill('first', { qty: 108, unitCost: CAN }),
      ],
      stocks: [120, 108],
    },
    {
      what: 'cans on an older bill, beside its cartons',
      after: [
        () => bill('first', cartons, { qty: 24, unitCost: CAN }),
        () => bill('first', { qty: 12, unitCost: CAN }, { qty: 9, unitCost: CARTON }),
        () => deletePurchase('first'),
        restoreAll,
      ],
      stocks: [144, 120, 0, 120],
    },
    {
      what: 'cans on an older bill that had none of them',
      // The second bill is older than the recount but brought no goods by then, so its 24 cans
      // can't be compared with an older line: 120 + 24 = 144, then 132 with 12 of them.
      before: () => bill('second', service),
      after: [
        () => bill('second', service, { qty: 24, unitCost: CAN }),
        () => bill('second', service, { qty: 12, unitCost: CAN }),
      ],
      stocks: [144, 132],
    },
    {
      what: 'cans on an older sale, beside its cartons',
      // 8 cartons are left, or 96 cans. 6 cans more leave 90, and saving again changes nothing.
      // Then 2 cans come back for 92, and one carton brings 12, for 104.
      before: () => sell(sold(2)),
      after: [
        () => addToSale({ ...sold(6, CAN), unit: undefined }),
        () => addToSale(),
        () => createCustomerReturn(walkIn, { allocations: [{ invoiceId: 'sale', lineIndex: 1, qty: 2 }] }),
        () => createCustomerReturn(walkIn, { allocations: [{ invoiceId: 'sale', lineIndex: 0, qty: 1 }] }),
      ],
      stocks: [90, 90, 92, 104],
    },
    {
      what: 'a dish on an older sale of another, whose flour was counted in sacks of 50 kilos',
      // 4 breads take 2 of the 10 sacks, which leaves 400 kilos. The cake is made by the new
      // recipe and takes 12.5 kilos, for 387.5. Two breads bring back one sack, or 50 kilos, and
      // the cake its 12.5, so each dish returns by the recipe of its own time.
      before: async () => {
        await saveDish('bread', 0.5)
        await sell(anInvoiceLine({ productId: 'bread', qty: 4 }))
      },
      times: 50,
      after: [
        async () => {
          await saveDish('cake', 12.5)
          await addToSale(anInvoiceLine({ productId: 'cake', qty: 1 }))
        },
        () => createCustomerReturn(walkIn, { allocations: [{ invoiceId: 'sale', lineIndex: 0, qty: 2 }] }),
        () => createCustomerReturn(walkIn, { allocations: [{ invoiceId: 'sale', lineIndex: 1, qty: 1 }] }),
      ],
      stocks: [387.5, 437.5, 450],
      cost: CARTON / 50,
    },
    {
      what: 'a sale that had not arrived by then, and is deleted',
      after: [() => receiveSale(2, CARTON, unseen), settleCounts, () => deleteInvoice('late'), restoreAll],
      stocks: [118, 96, 120, 96],
    },
    {
      what: 'a sale that a phone made later, which had not heard of it',
      after: [
        () => receiveSale(2, CARTON, { ...unseen, createdAt: isoTime() }),
        settleCounts,
        () => saveSale('late', 3),
        settleCounts,
        () => deleteInvoice('late'),
        restoreAll,
      ],
      stocks: [118, 96, 84, 84, 120, 84],
    },
    {
      what: 'a sale that had not arrived when its shelf was counted, first in cartons',
      // The 8 cartons that were counted, or 96 cans, already lack the 2 that were sold. The late
      // sale first takes the shelf to 94, and settling has to bring it back to 96. Correcting it
      // to 3 then takes one more carton, for 84.
      before: () => saveCount([{ productId: 'product', counted: 8 }]),
      after: [() => receiveSale(2, CARTON, unseen), settleCounts, () => saveSale('late', 3)],
      stocks: [94, 96, 84],
    },
    {
      what: 'a sale that had not arrived when its shelf was counted in cans',
      after: [
        () => saveCount([{ productId: 'product', counted: 96 }]),
        () => receiveSale(2, CARTON, unseen),
        settleCounts,
        () => saveSale('late', 3),
        settleCounts,
      ],
      stocks: [96, 94, 96, 84, 84],
    },
    {
      what: 'a sale that had not arrived by then, and is voided',
      after: [() => receiveSale(2, CARTON, unseen), () => voidSale('late', 'خطأ')],
      stocks: [118, 120],
    },
    {
      what: 'a later sale by a phone whose clock is behind',
      after: [
        () =>
          receiveSale(12, CAN, { ...unseen, offline: undefined, writtenAt: isoTime(), unitSince: isoTime() }),
        () => deleteInvoice('late'),
      ],
      stocks: [108, 120],
    },
    {
      what: 'an older sale of cartons, and of the cans of another product that was merged with it since',
      // 96 cans of the first product and 4 of the other make 100. The same sale then brings back
      // two kinds of unit: its second line one can, its first a carton of 12.
      before: async () => {
        await saveOther()
        await sell(sold(2), { ...sold(1, CAN), productId: 'other' })
      },
      after: [() => mergeProducts('product', 'other'), () => takeBack(1), () => takeBack(0)],
      stocks: [100, 101, 113],
    },
    {
      what: 'an older sale of cartons that were merged with it before, and cans that were since',
      // The twin was merged while cartons were counted, so its sale was turned with them: 13
      // cartons are 156 cans, and 5 of the other make 161. A third carton takes 12, for 149, and
      // deleting the sale brings 36, for 185.
      before: async () => {
        await saveProduct({ id: 'twin', name: 'أرز أبيض', unit: 'كرتون', trackStock: true })
        await bill('second', { ...cartons, productId: 'twin', qty: 5 })
        await sell({ ...sold(2), productId: 'twin' })
        await mergeProducts('product', 'twin')
        await saveOther()
      },
      after: [
        () => mergeProducts('product', 'other'),
        () => saveSale('sale', 3),
        () => deleteInvoice('sale'),
      ],
      stocks: [161, 149, 185],
    },
    {
      what: 'cans on an older sale of cartons that were merged with others before',
      // 10 and 5 cartons less 2 are 156 cans, and the 6 that are added are cans, for 150, though
      // the sale is older than both the merge and the recount.
      before: async () => {
        await saveProduct({ id: 'twin', name: 'أرز أبيض', unit: 'كرتون', trackStock: true })
        await bill('second', { ...cartons, productId: 'twin', qty: 5 })
        await sell(sold(2))
        await mergeProducts('product', 'twin')
      },
      after: [() => addToSale({ ...sold(6, CAN), unit: undefined })],
      stocks: [150],
    },
    {
      what: 'an older bill that is deleted before a merge, and restored after it',
      // The bill misses the merge while it lies in the trash. Brought back, it must still count
      // its 10 cartons as 120 cans, beside the 120 and the 5 on the shelf.
      before: () => bill('second', cartons),
      after: [
        () => deletePurchase('second'),
        async () => {
          await saveOther()
          await mergeProducts('product', 'other')
        },
        () => restore('purchase'),
      ],
      stocks: [120, 125, 245],
    },
    {
      what: 'an older bill that is deleted after a merge, and restored once that is undone',
      // The other way round: the bill is deleted from the merged product, and comes back to one
      // that has its 5 other cans no longer. Restoring by kind lets the merge be undone before the
      // bill returns.
      before: () => bill('second', cartons),
      after: [
        async () => {
          await saveOther()
          await mergeProducts('product', 'other')
        },
        () => deletePurchase('second'),
        () => restore('product'),
        () => restore('purchase'),
      ],
      stocks: [245, 125, 120, 240],
    },
  ]
  // The first bill and `before` come ahead of the recount, and the steps follow it. The stock is
  // noted after each step, so a fault that a later step would cancel out still shows.
  it.each(cases)('keeps the shelf right with $what', async ({ before, times, after, stocks, cost = CAN }) => {
    await open()
    await bill('first', cartons)
    await before?.()
    await countAnew(times)
    const seen: (number | undefined)[] = []
    for (const step of after) {
      await step()
      seen.push(productNow()?.stock)
    }
    expect(seen).toEqual(stocks)
    expect(productNow()?.costPrice).toBe(cost)
    // The moves as they are stored must add up to the same as when they are read in the unit of
    // today.
    expect(movedInAll()).toBeCloseTo(sumOf(movesOfProduct('product', getData().stockMoves), ({ qty }) => qty))
    await expectStockToHold()
  })

  // The price changes and the quantity of 10 stays, so the line has to be taken for the old unit.
  // For pairs, 7 million becomes 3.5 million each. With two old units in one new, 3 million
  // becomes 6 million. A price of 0 offers nothing to compare with, and is there for that reason.
  it.each([
    { what: 'cartons', times: CANS, from: CARTON, to: CARTON / 4, stock: 120 },
    { what: 'pairs', times: 2, from: 10 * DINAR, to: 7 * DINAR, stock: 20 },
    { what: 'cans, whose cartons are counted by now,', times: 1 / 2, from: DINAR, to: 3 * DINAR, stock: 5 },
    { what: 'cartons without a price', times: CANS, from: 0, to: CARTON, stock: 120 },
  ])(
    'has as many as before where only the price of $what is corrected',
    async ({ times, from, to, stock }) => {
      await open()
      await bill('first', { qty: 10, unitCost: from })
      await saveProduct({ id: 'product', name: 'أرز', unit: 'علبة' }, undefined, { unitsInOne: times })
      await bill('first', { qty: 10, unitCost: to })
      expect(productNow()).toMatchObject({ stock, costPrice: to / times })
      // As many cans beside them are others.
      await bill('first', { qty: 10, unitCost: to }, { qty: 10, unitCost: to / times })
      // The second line has the price of one new unit, so its 10 are counted as they stand and
      // aren't multiplied.
      expect(productNow()?.stock).toBe(stock + 10)
    },
  )

  // 5 cartons at 12 million and 60 cans at 1 million are the same 60 million. Were the edited bill
  // placed after the sale, what the sale cost could change, and the two balances with it.
  it('keeps the place that a bill had in its day where it is put into cans', async () => {
    await open()
    await bill('first', cartons)
    await bill('second', { qty: 5, unitCost: CARTON / 2 })
    await sell(sold(3))
    await countAnew()
    const sums = () => [balance('cogs'), balance(ACCOUNT.inventory)]
    const before = sums()
    await bill('second', { qty: 5 * CANS, unitCost: CAN / 2, ...isNew() })
    expect(sums()).toEqual(before)
  })

  // The product is gone and saved again under the same id, by a phone that sends neither stock nor
  // a recount. 24 cans must stay 24, and not be turned into 288 by the recount of its former life.
  it('takes cans for cans once their product was deleted, and saved again by a phone that had it open', async () => {
    await open()
    await bill('first', cartons)
    await countAnew()
    await deleteProducts(['product'])
    await saveProduct({ id: 'product', name: 'أرز', unit: 'علبة', trackStock: true })
    await bill('second', { qty: 24, unitCost: CAN })
    await settleCounts()
    expect(productNow()?.stock).toBe(24)
  })

  // The same sale arrives twice under the same ids, first with 2 cartons and then with 3, and is
  // settled each time. `receiveSale` takes the full quantity off the stored stock both times, so
  // the moves are asked instead: 120 - 36 = 84.
  it('follows a late sale that its phone edits before it hears of the cans', async () => {
    await open()
    await bill('first', cartons)
    await countAnew()
    const late = { ...unseen, createdAt: isoTime() }
    for (const qty of [2, 3]) {
      await receiveSale(qty, CARTON, late)
      await settleCounts()
    }
    expect(movedInAll()).toBe(84)
  })

  // While the batches are still loading, neither job may write, since it couldn't tell cartons
  // from cans yet. The same call does its work once loading has finished.
  it.each([
    { work: putLateSoldCosts, does: 'costs late cartons' },
    { work: settleCounts, does: 'settles a count' },
  ])('$does only once it can tell them from cans', async ({ work }) => {
    await open()
    await bill('first', cartons)
    await countAnew()
    await saveCount([{ productId: 'product', counted: 96 }])
    await receiveSale(2, CARTON, unseen)
    const books = () => [getData().invoices, getData().stockMoves]
    const before = books()
    beginFirstLoad(['batches'])
    await work()
    expect(books()).toEqual(before)
    finishFirstLoad()
    await work()
    await settleCounts()
    expect(productNow()?.stock).toBe(96)
    expect(storedRow('invoices', 'late')?.items[0]?.costAtSale).toBe(CARTON)
  })

  // The sale is dated before the day of the recount but was made in cans after it. 20 cartons are
  // 240 cans, less 12 and plus 12, and the cost has to stay that of a can.
  it('keeps what goods cost where cans are sold with an earlier date', async () => {
    await open()
    const items = [aPurchaseItem({ qty: 20, unitCost: CARTON })]
    await savePurchase(aPurchase({ id: 'first', date: addDays(date, -2), items, goodsTotal: 20 * CARTON }))
    await countAnew()
    const line = anInvoiceLine({ productId: 'product', qty: 12 })
    await saveInvoice(anInvoiceInput({ ...walkIn, date: addDays(date, -1), items: [line] }))
    await bill('second', { qty: 12, unitCost: CAN })
    expect(productNow()).toMatchObject({ stock: 240, costPrice: CAN })
  })

  // The quote is for goods that were counted in cans from the start. The recount belongs to the
  // product that they were merged into, so 5 must not become 60.
  it('sells what a quote says of other goods, though they are merged with these', async () => {
    await open()
    await bill('first', cartons)
    await saveOther()
    const items = [anInvoiceLine({ productId: 'other', qty: 5 })]
    await saveInvoice(anInvoiceInput({ ...walkIn, id: 'quote', type: 'quote', date, items }))
    await countAnew()
    await mergeProducts('product', 'other')
    expect(storedRow('invoices', (await convertQuote('quote')) ?? '')?.items).toMatchObject([{ qty: 5 }])
  })

  // 4 cartons went out and 12 cans came back, so 36 cans are on the site and 72 + 12 = 84 on the
  // shelf. Halving the price of the bill has to reach both, with 36 million on the site.
  it('lets a site follow the bill of its goods, of which some came back in cans', async () => {
    await open()
    await seed({ projects: [aProject({ id: 'villa' })] })
    await bill('first', cartons)
    const move = (direction: 'out' | 'back', qty: number) =>
      saveSiteIssue({ projectId: 'villa', direction, lines: [{ productId: 'product', qty }] })
    await move('out', 4)
    await countAnew()
    await move('back', 12)
    await bill('first', { ...cartons, unitCost: CARTON / 2 })
    expect(siteMaterials('villa', getData()).held).toMatchObject([{ qty: 36, value: (36 * CAN) / 2 }])
    expect(productNow()).toMatchObject({ stock: 84, costPrice: CAN / 2 })
  })

  // The old line keeps the carton in its name while the product is counted in cans, so a reader of
  // the sale can tell 2 cartons from 2 cans.
  it('names on an older sale the unit in which each of its goods was sold', async () => {
    await open()
    await bill('first', cartons)
    await sell(sold(2))
    await countAnew()
    await addToSale({ ...sold(6, CAN), unit: undefined })
    expect(storedRow('invoices', 'sale')?.items.map(({ unit }) => unit)).toEqual(['كرتون', 'علبة'])
  })

  // The cartons move from the second line to the first, so their cost can't be looked up by the
  // place of the line. Deleting and restoring must bring back the same costs as well.
  it('leaves older cartons their cost where the line before them goes, and cans are added', async () => {
    await open()
    await bill('first', cartons)
    await saveOther()
    await sell(anInvoiceLine({ productId: 'other', qty: 1, costAtSale: CAN }), sold(2))
    await countAnew()
    await sell(sold(2), { ...sold(1, CAN), unit: undefined })
    const costs = () => storedRow('invoices', 'sale')?.items.map(({ costAtSale }) => costAtSale)
    expect(costs()).toEqual([CARTON, CAN])
    await deleteInvoice('sale')
    await restoreAll()
    expect(costs()).toEqual([CARTON, CAN])
    await expectStockToHold()
  })

  // The form sends the cost of a can each time, and the price tells what was meant: 10,000 for a
  // carton, 1,000 for a can. So 2 cartons leave 96 cans at a cost of 48 million, and 2 cans leave
  // 118 at 4 million.
  it.each([
    { what: 'cartons at their price', qty: 2, unitPrice: 10_000, unit: 'كرتون', cost: 2 * CARTON, stock: 96 },
    { what: 'more cartons', qty: 3, unitPrice: 10_000, unit: 'كرتون', cost: 3 * CARTON, stock: 84 },
    { what: 'as many cans', qty: 2, unitPrice: 1_000, unit: 'علبة', cost: 2 * CAN, stock: 118 },
  ])('takes what is typed anew on an older sale for $what', async ({ qty, unitPrice, unit, cost, stock }) => {
    await open()
    await bill('first', cartons)
    await sell(sold(2))
    await countAnew()
    const typed = anInvoiceLine({ productId: 'product', qty, unitPrice, costAtSale: productNow()?.costPrice })
    await sell(typed)
    expect(storedRow('invoices', 'sale')?.items).toMatchObject([{ qty, unit, costAtSale: cost / qty }])
    expect(productNow()?.stock).toBe(stock)
    expect(balance('cogs')).toBe(cost)
    expect(balance(ACCOUNT.inventory)).toBe(stock * CAN)
    await expectStockToHold()
  })

  // The second line keeps its price and its carton, so the first can't claim the older goods for
  // itself alone. 4 of 10 cartons are sold, which leaves 72 cans.
  it('takes cartons that are typed anew for cartons, also beside others at their price', async () => {
    await open()
    await bill('first', cartons)
    await sell(sold(2), sold(1))
    await countAnew()
    await sell({ ...sold(3), costAtSale: productNow()?.costPrice }, sold(1))
    expect(storedRow('invoices', 'sale')?.items).toMatchObject([{ unit: 'كرتون' }, { unit: 'كرتون' }])
    expect(productNow()?.stock).toBe((10 - 4) * CANS)
    expect(balance('cogs')).toBe(4 * CARTON)
  })

  // The return points to a line in cartons. 24 cans for the same 20,000 would change the unit
  // under it, so that is refused, while a new price in cartons is taken and the return follows it
  // to 9,000.
  it('keeps cartons of which one came back from being billed as cans', async () => {
    await open()
    await bill('first', cartons)
    await sell(sold(2))
    const back = await takeBack(0)
    await countAnew()
    const cans = { ...sold(24, CAN), unitPrice: 10_000 / CANS, unit: undefined, ...isNew() }
    await expect(sell(cans)).rejects.toThrow('فيبقى سطره بوحدته القديمة')
    await sell({ ...sold(2), unitPrice: 9_000 })
    expect(storedRow('invoices', back ?? '')?.total).toBe(9_000)
  })

  // Correcting the price in the old unit is allowed while the return stands; changing the unit is
  // not. Once the return is deleted, the same bill is taken as 10 cans at 3 million.
  it('keeps cartons of which some went back to their supplier from being billed as cans until that is gone', async () => {
    await open()
    const bought = (item: Partial<PurchaseItem>) =>
      savePurchase(aPurchase({ id: 'first', date, supplierId: 'supplier', items: [aPurchaseItem(item)] }))
    await bought(cartons)
    const items = [aPurchaseItem({ qty: 2, unitCost: CARTON })]
    const back = await savePurchaseReturn({ date, supplierId: 'supplier', items })
    await countAnew()
    const asCans = () => bought({ qty: 10, unitCost: 1.5 * CAN, ...isNew() })
    await expect(asCans()).rejects.toThrow('احذف الراجع أولًا')
    await bought({ ...cartons, unitCost: 1.5 * CARTON })
    await deletePurchaseReturn(back)
    await asCans()
    expect(productNow()?.stock).toBe(10)
    expect(productNow()?.costPrice).toBeCloseTo(1.5 * CAN, 0)
  })

  it('names none on an older sale that named none', async () => {
    await open()
    await bill('first', cartons)
    const saleOf = (id = '') => storedRow('invoices', id)
    await sell(sold(2))
    // Takes the unit off the stored sale by seeding it, past the code that saves sales. Neither
    // saving it again nor a return may then make up a name.
    await seed({ invoices: [anInvoice({ ...saleOf('sale'), items: [{ ...sold(2), unit: undefined }] })] })
    await countAnew()
    await addToSale()
    const allocations = [{ invoiceId: 'sale', lineIndex: 0, qty: 1 }]
    const back = await createCustomerReturn(walkIn, { allocations })
    expect([saleOf('sale'), saleOf(back)].map((paper) => paper?.items[0]?.unit)).toEqual([
      undefined,
      undefined,
    ])
  })

  // The money stays at 20,000 while the quantity turns: 2 cartons are 24 cans, and where one new
  // unit holds 3 old ones, 2 become 2/3. Fractions like that are why the quantity is compared
  // closely and not exactly.
  it.each([
    { what: 'a sale', type: 'sale', write: duplicateInvoice, times: CANS, qty: 24 },
    { what: 'a quote', type: 'quote', write: duplicateInvoice, times: CANS, qty: 24 },
    { what: 'the sale that a quote becomes', type: 'quote', write: convertQuote, times: CANS, qty: 24 },
    { what: 'a sale in larger units', type: 'sale', write: duplicateInvoice, times: 1 / 3, qty: 2 / 3 },
  ] as const)('copies $what as so many of today for the same money', async ({ type, write, times, qty }) => {
    await open()
    await bill('first', cartons)
    await saveInvoice(anInvoiceInput({ ...walkIn, id: 'old', type, date, items: [sold(2)] }))
    await countAnew(times)
    const copy = storedRow('invoices', (await write('old')) ?? '')
    expect(copy).toMatchObject({ total: 20_000, items: [{ qty: expect.closeTo(qty, 9), unit: 'علبة' }] })
    await expectStockToHold()
  })

  // The other direction: cans first, cartons afterwards. 5 cans are 5/12 of a carton, and the line
  // says so as a pack of 5 cans so that it still reads as it was sold. Once cans are counted
  // again, the pack is gone and 5 is the plain quantity.
  it('leaves cans on a quote and on an open bill what they are once cartons are counted', async () => {
    await open()
    // The shelf is still empty here, so this only changes the name of the unit.
    await countAnew()
    await bill('first', { qty: 120, unitCost: CAN })
    const items = [anInvoiceLine({ productId: 'product', qty: 5, unitPrice: 1_000 })]
    await saveInvoice(anInvoiceInput({ ...walkIn, id: 'quote', type: 'quote', date, items }))
    const { lines } = addProduct([], { ...aProduct(), ...productNow(), salePrice: 1_000 }, 5)
    setPosCart({ ...EMPTY_CART, id: 'order', lines })
    await saveProduct({ id: 'product', name: 'أرز', unit: 'كرتون' }, undefined, { unitsInOne: 1 / CANS })

    const cans = { qty: expect.closeTo(5 / CANS, 9), packUnit: 'علبة', packQty: 5 }
    const saleOf = (id = '') => storedRow('invoices', id)
    expect(saleOf(await convertQuote('quote'))).toMatchObject({ total: 5_000, items: [cans] })
    expect(getPosCart().lines).toMatchObject([{ qty: 5, unitPrice: 1_000, pack: { unit: 'علبة' } }])
    const tenders = [{ method: 'cash', amount: 5_000 }]
    const { id } = await sellAtTill({ cart: getPosCart(), tenders, taxRate: 0 })
    expect(saleOf(id)).toMatchObject({ total: 5_000, items: [cans] })
    const again = saleOf(await duplicateInvoice(id))
    expect(again).toMatchObject({ total: 5_000, items: [cans] })
    await saveProduct({ id: 'product', name: 'أرز', unit: 'علبة' }, undefined, { unitsInOne: CANS })
    const inCans = saleOf(await duplicateInvoice(id))?.items
    expect(inCans).toMatchObject([{ qty: 5, unit: 'علبة' }])
    expect(inCans?.[0]).not.toHaveProperty('packUnit')
    await expectStockToHold()
  })

  describe('speaks of cans', () => {
    // Holds 2 cartons at 48 million each, in the unit of the moment when it is made. After the
    // recount that must read as 24 cans at 4 million, for the same 96 million.
    const cart = () => {
      const product = { ...aProduct(), ...productNow(), salePrice: 2 * CARTON }
      return { ...EMPTY_CART, id: 'order', lines: addProduct([], product, 2).lines }
    }
    beforeEach(async () => {
      await open()
      await bill('first', cartons)
    })
    const expectCansSold = async (id: string) => {
      expect(storedRow('invoices', id)).toMatchObject({
        total: 4 * CARTON,
        items: [{ qty: 24, costAtSale: CAN }],
      })
      expect(productNow()?.stock).toBe(96)
      await expectStockToHold()
    }

    const pay = async (sold: TillCart) => {
      const tenders = [{ method: 'cash', amount: 4 * CARTON }]
      return (await sellAtTill({ cart: sold, tenders, taxRate: 0 })).id
    }

    // The cart was made before the recount and is put on the till after it. It has to be turned
    // once: parking it and taking it up again must not turn it a second time.
    it('where a bill was parked, or lay open, before the till had heard of them', async () => {
      const parked = cart()
      await countAnew()
      setPosCart(parked)
      expect(getPosCart().lines).toMatchObject([{ qty: 24, unitPrice: 2 * CAN }])
      holdCart()
      recallHeld(getHeld()[0]?.id ?? '')
      await expectCansSold(await pay(getPosCart()))
    })

    // The till holds on to the cart as it was before the recount. The sale must be in cans all the
    // same, and emptying has to know the open cart for the one that was paid, though it has been
    // turned since.
    it('where a bill was being paid', async () => {
      setPosCart(cart())
      const paid = getPosCart()
      await countAnew()
      await expectCansSold(await pay(paid))
      emptySoldCart(paid)
      expect(getPosCart().lines).toEqual([])
    })

    // The new can joins the line of the older cartons, 24 + 1, and doesn't start a second line at
    // another price.
    it('beside cans that were put on the bill since', async () => {
      setPosCart(cart())
      await countAnew()
      const can = { ...aProduct(), ...productNow() }
      changePosCart(({ lines, ...open }) => ({ ...open, lines: addProduct(lines, can).lines }))
      expect(getPosCart().lines).toMatchObject([{ qty: 25 }])
    })

    it('where an order was on its way', async () => {
      await placeDeliveryOrder({ cart: cart(), name: 'سالم', address: { text: 'السراج' } })
      await countAnew()
      await expectCansSold((await billOrder({ orderId: 'order' })).invoiceId)
    })

    it('where a van was loaded', async () => {
      // Opens the business again to learn who its owner is, so the bill has to be saved again too.
      const { owner } = await open()
      await bill('first', cartons)
      const van = { repUid: owner.uid }
      await saveVanLoad({ ...van, load: { product: 5 } })
      await sell(sold(2))
      await countAnew()
      const rows = () => useVanSheet.read(owner.uid)?.sheet.rows
      // Loaded and sold were both written in cartons: 5 are 60 cans and 2 are 24, so 36 are
      // expected. 30 that come back in cans are 6 short.
      expect(rows()).toMatchObject([{ loaded: 60, sold: 24, expected: 36 }])
      await saveVanLoad({ ...van, back: { product: 30 } })
      expect(rows()).toMatchObject([{ loaded: 60, sold: 24, back: 30, diff: -6 }])
    })
  })

  // The old cartons are turned and the new cans are not, and the two lines aren't added together
  // though both are in cans now.
  it('keeps cans apart that were added to an older quote', async () => {
    await open()
    await bill('first', cartons)
    const quote = anInvoiceInput({ ...walkIn, id: 'quote', type: 'quote', date, items: [sold(2)] })
    await saveInvoice(quote)
    await countAnew()
    await saveInvoice({ ...quote, items: [sold(2), { ...sold(6, CAN), unit: undefined }] })
    const sale = storedRow('invoices', (await convertQuote('quote')) ?? '')
    expect(sale?.items.map(({ qty, unit }) => [qty, unit])).toEqual([
      [24, 'علبة'],
      [6, 'علبة'],
    ])
  })

  // The 24 cans come back at the 3 million that was typed since, not at the 2 million at which
  // they were sold: 120 cans make 360 million. Restoring the sale takes the same 72 million off
  // again.
  it('follows a cost that was typed since with all that an older sale brings back', async () => {
    await open()
    await bill('first', cartons)
    await sell(sold(2))
    await countAnew()
    await saveProduct({ id: 'product', name: 'أرز', unit: 'علبة', stock: 96, costPrice: 3 * DINAR })
    await deleteInvoice('sale')
    expect(balance(ACCOUNT.inventory)).toBe(360 * DINAR)
    await restoreAll()
    expect(balance(ACCOUNT.inventory)).toBe(288 * DINAR)
    await expectStockToHold()
  })

  // In the second case 120 cans less 20 sold and 5 merged are 105. Both cases give the product a
  // cost or a history that a bill dated before them could upset.
  it.each([
    {
      what: 'a cost was typed with them',
      before() {
        const typed = { name: 'أرز', unit: 'علبة', stock: 120, costPrice: 3 * DINAR }
        return saveProduct({ id: 'product', ...typed }, undefined, { unitsInOne: CANS })
      },
      stock: 120,
    },
    {
      what: 'their product was merged',
      async before() {
        await countAnew()
        await sell(sold(20, CAN))
        await saveOther()
        await mergeProducts('product', 'other')
      },
      stock: 105,
    },
  ])(
    'has the shelf in the books with a forgotten bill from before, where $what',
    async ({ before, stock }) => {
      await open()
      await bill('first', cartons)
      await before()
      // Dated two days back but written last, and already in cans, so its 14 are added as they
      // are.
      const goods = { items: [aPurchaseItem({ qty: 14, unitCost: 6 * DINAR })], goodsTotal: 84 * DINAR }
      await savePurchase(aPurchase({ id: 'forgotten', date: addDays(date, -2), ...goods }))
      expect(productNow()?.stock).toBe(stock + 14)
      expectShelfInBooks()
    },
  )

  const yesterday = addDays(date, -1)
  // Costs three times as much as the cans on the shelf and is dated a day earlier, so it can
  // change what a sale of today has cost.
  const billYesterday = () => {
    const items = [aPurchaseItem({ qty: 60, unitCost: 3 * CAN })]
    return savePurchase(aPurchase({ id: 'late', date: yesterday, items, goodsTotal: 180 * CAN }))
  }
  // Sends goods out with a date before that of the bills in the same test, so the issue stands
  // ahead of the goods that it was taken from.
  const sendYesterday = () => {
    const lines = [{ productId: 'product', qty: 24 }]
    return saveSiteIssue({ projectId: 'villa', direction: 'out', date: yesterday, lines })
  }
  // The stock alone wouldn't show a fault here. What is asked is whether the value of the shelf
  // still agrees with the inventory account after costs have shifted between the papers.
  it.each([
    {
      what: 'a sale is deleted that cans of a late bill have followed',
      steps: [() => sell(sold(36, CAN)), billYesterday, () => deleteInvoice('sale')],
    },
    {
      what: 'a sale is corrected that cans of a late bill have followed',
      steps: [() => sell(sold(36, CAN)), billYesterday, () => saveSale('sale', 90)],
    },
    {
      what: 'the bill is deleted of cans that were sent to a site the day before',
      steps: [
        () => bill('second', { qty: 60, unitCost: 3 * CAN }),
        sendYesterday,
        () => deletePurchase('second'),
      ],
    },
  ])('has the shelf in the books where $what', async ({ steps }) => {
    await open()
    await seed({ projects: [aProject({ id: 'villa' })] })
    await bill('first', cartons)
    await countAnew()
    for (const step of steps) await step()
    expectShelfInBooks()
  })
})
