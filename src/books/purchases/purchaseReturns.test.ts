/*
 * Checks what happens to stock, cost prices, the journal and a supplier's debt when bought goods
 * are sent back to him and when the bill they came on is later corrected, deleted or given to
 * another supplier. Each case opens a business in the store, writes to it through the same save
 * and delete functions as the program, and then reads the outcome back from the one shared
 * snapshot. Figures are compared from several sides: the catalogue's stock value, the inventory
 * account and the supplier's balance have to agree. Because cases work on that shared store, order
 * counts: bills come before the returns that draw on them, and pauses separate acts of one day.
 * Some cases are fixed examples with worked totals, others run random series of steps.
 */
import fc from 'fast-check'
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { undoMergeOf } from '@/books/catalogue/merge/unmergeProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { deleteEntry } from '@/books/parties/deleteEntry'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { nextMoment } from '@/books/testing/nextMoment'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balanceSheet } from '@/core/accounting/statements/balanceSheet'
import { balancesOf } from '@/core/accounting/testing/laws'
import { supplierBalancesOf } from '@/core/parties/balances'
import { foreignPayables } from '@/core/parties/foreignPayables'
import { billedGoods } from '@/core/purchases/billedGoods'
import { landedCost } from '@/core/purchases/landedCost'
import type { PurchaseReturnItem } from '@/core/purchases/purchase'
import { newId } from '@/core/records/record'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { unitChosenSince } from '@/core/stock/recounts'
import { movesGoods } from '@/core/stock/stockMove'
import { aBatch, aProduct, aPurchase, aPurchaseItem, aSerialUnit } from '@/core/stock/testing/fixtures'
import { addDays, type IsoDay, isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deletePurchase } from './deletePurchase'
import { deletePurchaseReturn, savePurchaseReturn } from './purchaseReturns'
import { savePurchase } from './savePurchase'

/**
 * A return line whose name is out of date on purpose: expected results show the catalogue's name,
 * so the save must not trust what the form carried. The unit cost of 1,000 is half the product's
 * cost price in the default setup, which keeps the supplier's credit and the shelf cost apart.
 */
const line = (qty: number, fields: Partial<PurchaseReturnItem> = {}): PurchaseReturnItem => ({
  productId: 'product',
  name: 'اسم قديم',
  qty,
  unitCost: 1_000,
  ...fields,
})

/**
 * Rebuilds the journal from the present data at each call, so a figure taken before a save does
 * not change with it. An account without postings reads as 0.
 */
const balance = (account: string) => balancesOf(journalOfLedger(getData())).get(account) ?? 0

/**
 * The id is fixed, so saving this twice means the same return, and a case that needs several must
 * give each its own. No total is passed in; the save works it out from the lines.
 */
const returnOf = (items: PurchaseReturnItem[]) => ({
  id: 'return',
  date: '2024-06-01',
  supplierId: 'supplier',
  items,
})

// Half of the ten pieces belong to a dated batch with the same expiry as the product, so emptying
// the batch must also clear the product's date. Cases with other needs seed over this or open a
// business of their own.
beforeEach(() =>
  openTestBusiness({
    catalog: [aProduct({ stock: 10, costPrice: 2_000, expiresAt: '2030-01-01' })],
    batches: [aBatch({ opening: 5, expiresAt: '2030-01-01' })],
    suppliers: [aSupplier({ id: 'supplier' })],
  }),
)

it('takes goods and their value out, lowers the debt, and can be deleted', async () => {
  // Lines without a product touch no stock but still count towards the credit. The one with a
  // blank name must appear in the note under a general word.
  const free = ['كيس', ' ', 'حبل'].map((name) => line(1, { productId: undefined, name }))
  await savePurchaseReturn(returnOf([line(5, { batchId: 'batch' }), line(0), ...free]))
  // 5 × 1,000 for the product and 3 × 1,000 for the free lines make 8,000; the line with quantity
  // 0 adds nothing. The note names three goods and ends in an ellipsis for the fourth.
  expect(getData().entries).toMatchObject([
    { kind: 'bill', amount: -8_000, returnId: 'return', note: 'راجع للمورّد: أرز، كيس، صنف…' },
  ])
  // The cost price stays at 2,000 although the goods went back at 1,000 each: what the supplier
  // credits does not alter what the remaining pieces cost.
  expect(productNow()).toMatchObject({ stock: 5, costPrice: 2_000 })
  // The batch held five and five left it, so no dated goods remain to give the product an expiry.
  expect(productNow()).not.toHaveProperty('expiresAt')
  await expectStockToHold()

  // Alone it would leave the goods off the shelf.
  await expect(deleteEntry('return-entry')).rejects.toThrow('هذا راجع بضاعة.')
  await deletePurchaseReturn('return')
  expect(getData()).toMatchObject({ entries: [], purchaseReturns: [], trail: [{ docId: 'return' }] })
  // Just the moves that shift goods have to be gone, hence the filter before comparing.
  expect(getData().stockMoves?.filter(movesGoods)).toEqual([])
  expect(productNow()).toMatchObject({ stock: 10, costPrice: 2_000, expiresAt: '2030-01-01' })
})

it('takes goods that were merged since the form was opened out of the product that has them now', async () => {
  // The product has 10 and the other 2, so after the merge 12 stand under one id, while the form
  // still holds the id that was merged away.
  await seed({ catalog: [aProduct({ id: 'other', name: 'سكر', stock: 2, costPrice: 2_000 })], batches: [] })
  await mergeProducts('product', 'other')
  await savePurchaseReturn(returnOf([line(2, { productId: 'other' })]))
  // The line is stored under the surviving product and remembers in mergedFrom which one the form
  // had named. Undoing the merge depends on that.
  expect(getData().purchaseReturns).toMatchObject([
    { items: [{ productId: 'product', mergedFrom: 'other', name: 'أرز', qty: 2 }] },
  ])
  expect(productNow('product')?.stock).toBe(10)
  await expectStockToHold()
  await undoMergeOf('other')
  // The two pieces are charged to the product they were sent back as: 2 − 2 = 0 there, and the
  // surviving product keeps its own 10.
  expect([productNow('product')?.stock, productNow('other')?.stock]).toEqual([10, 0])
  await expectStockToHold()
})

it('books what no supplier gives back as a loss, and as no cost of what stays', async () => {
  await seed({ catalog: [aProduct({ stock: 0, costPrice: 0 })], batches: [] })
  // Each piece is billed at 10,000 and carries 1,000 of the extras, so it stands on the shelf at
  // 11,000 while the supplier owes back no more than 10,000.
  const item = { productId: 'product', name: 'أرز', qty: 2, unitCost: 10_000, landedUnitCost: 11_000 }
  const goods = { goodsTotal: 20_000, extrasTotal: 2_000, total: 22_000, paid: 0 }
  await savePurchase({ ...aPurchase({ items: [item], ...goods, supplierId: 'supplier' }), id: 'bill' })
  const late = { extrasTotal: 6_000, total: 26_000 }
  // Dated today like the bill's later corrections need it, and with an id of its own, so that the
  // two returns are separate and can be deleted one by one.
  const back = (id: string) =>
    savePurchaseReturn({ ...returnOf([line(1, { unitCost: 10_000 })]), id, date: isoDay() })

  await back('first')
  expect(productNow()).toMatchObject({ stock: 1, costPrice: 11_000 })
  // Of 22,000 on the shelf 11,000 leaves, but the debt falls by 10,000. The 1,000 between them is
  // a loss; left in inventory it would make the remaining piece look like 12,000.
  expect([balance('inventory'), balance('inventoryLoss')]).toEqual([11_000, 1_000])
  await back('last')
  expect([balance('inventory'), balance('inventoryLoss')]).toEqual([0, 2_000])
  await expectStockToHold()

  // Customs that come late are lost as well.
  await deletePurchaseReturn('first')
  expect([balance('inventory'), balance('inventoryLoss')]).toEqual([11_000, 1_000])
  const dearer = { ...item, landedUnitCost: 13_000 }
  await savePurchase({
    ...aPurchase({ items: [dearer], ...goods, supplierId: 'supplier' }),
    ...late,
    id: 'bill',
  })
  await back('first again')
  // The extras are now 3,000 a piece. The return that was already standing has its loss raised
  // from 1,000 to 3,000, and the new one adds another 3,000, which leaves an empty shelf at
  // exactly 0.
  expect([balance('inventory'), balance('inventoryLoss')]).toEqual([0, 6_000])
  await expectStockToHold()
})

// Prices and values are in thousands. The first bill costs 126 a piece and the later ones 120;
// each pair in back is a quantity and its price. In the first row a plain average would be (7 ×
// 126 + 10 × 120) / 17, about 122.47, and would leave seven pieces at 857 rather than the 882 paid
// for them.
it.each([
  { what: 'a bill goes back', qtys: [7, 10], back: [[10, 120]], left: 7 * 126 },
  { what: 'it goes back bit by bit', qtys: [3, 10], back: [4, 3, 3].map((qty) => [qty, 120]), left: 3 * 126 },
  {
    what: 'some of the other go with it',
    qtys: [10, 1],
    back: [
      [1, 120],
      [2, 126],
    ],
    left: 8 * 126,
  },
  {
    what: 'all were sold and came back',
    qtys: [7, 10],
    isSold: true,
    back: [[5, 120]],
    left: 7 * 126 + 5 * 120,
  },
  {
    what: 'each bill had named another product, and these were merged',
    qtys: [4, 10, 6],
    isMerged: true,
    back: [[16, 120]],
    left: 4 * 126,
  },
  {
    what: 'the dearer go back after a merge',
    qtys: [10, 10],
    isMerged: true,
    back: [[5, 126]],
    left: 5 * 126 + 10 * 120,
  },
])('leaves the others at what was paid for them where $what', async (given) => {
  const { qtys, isSold, isMerged, back, left } = given
  const DINAR = 1_000
  // One extra product for each bill after the first, so that a merged case starts with every bill
  // on a product of its own.
  const doubles = isMerged ? qtys.slice(1).map((_, at) => `double ${at + 1}`) : []
  await openTestBusiness({
    catalog: ['product', ...doubles].map((id) => aProduct({ id, stock: 0, costPrice: 0 })),
    suppliers: [aSupplier({ id: 'supplier' })],
  })
  for (const [at, qty] of qtys.entries()) {
    // For the first bill the index is −1, which finds nothing and falls back to the main product.
    // Without merges the list is empty and all bills name that product.
    const productId = doubles[at - 1] ?? 'product'
    const items = [aPurchaseItem({ productId, qty, unitCost: (at === 0 ? 126 : 120) * DINAR })]
    // The bills fall on following days, the first two days ago, so that with three of them the
    // last is dated today and none lies in the future.
    await savePurchase(aPurchase({ id: `${at}`, date: addDays(isoDay(), at - 2), items }))
  }
  for (const id of doubles) {
    // Each merge gets a moment of its own after the saves before it, since their order decides
    // what was on the shelf when the products became one.
    await nextMoment()
    await mergeProducts('product', id)
  }
  if (isSold) {
    // Sells the whole stock at its present average and takes it all back at that cost. The shelf
    // passes through zero, and the two bill prices must still be told apart afterwards.
    const all = { productId: 'product', qty: productNow()?.stock, costAtSale: productNow()?.costPrice }
    const sell = (type: 'sale' | 'return') =>
      saveInvoice(anInvoiceInput({ type, date: isoDay(), items: [anInvoiceLine(all)] }))
    await sell('sale')
    await nextMoment()
    await sell('return')
  }
  // Every row of the table gives both numbers; the defaults are there for the types.
  for (const [qty = 0, cost = 0] of back) {
    await nextMoment()
    const items = [line(qty, { unitCost: cost * DINAR })]
    await savePurchaseReturn({ supplierId: 'supplier', date: isoDay(), items })
  }
  // The credit equals what these goods cost, so nothing may be lost on the way.
  expect(balance('inventoryLoss')).toBe(0)
  // The cost price is a rounded average multiplied by the stock, so the value can miss the exact
  // sum slightly. A margin of 50 allows for that and is far below the 24,700 by which a plain
  // average would miss in the first row.
  expect(Math.abs(stockValue(getData().catalog) - left * DINAR)).toBeLessThan(50)
})

// Unsold, 12 pieces for 36,000 average 3,000; sending back six at 3,600 takes 21,600 and leaves
// 14,400 over six, or 2,400. With two sold beforehand ten remain at 3,000, and 30,000 − 21,600 =
// 8,400 over four is 2,100.
it.each([
  { sold: 0, costPrice: 2_400 },
  { sold: 2, costPrice: 2_100 },
])(
  'leaves the others at less where some of their bill had come for free, and $sold were sold before it',
  async ({ sold, costPrice }) => {
    await seed({ catalog: [aProduct({ stock: 0, costPrice: 0 })], batches: [] })
    const early = [anInvoiceLine({ productId: 'product', qty: sold, costAtSale: 0 })]
    // This sale happens before any goods are in, so the stock falls to −2 and the bill that
    // follows first fills that gap.
    if (sold > 0) await saveInvoice(anInvoiceInput({ items: early, date: isoDay() }))
    await nextMoment()
    const items = [aPurchaseItem({ qty: 2, unitCost: 0 }), aPurchaseItem({ qty: 10, unitCost: 3_600 })]
    await savePurchase(aPurchase({ date: isoDay(), items, goodsTotal: 36_000 }))
    await nextMoment()
    await savePurchaseReturn({ ...returnOf([line(6, { unitCost: 3_600 })]), date: isoDay() })
    expect(productNow()?.costPrice).toBe(costPrice)
    // The money is spread over the pieces that stay, the free ones included, so inventory matches
    // the cost price and no loss is booked.
    expect([balance('inventory'), balance('inventoryLoss')]).toEqual([(6 - sold) * costPrice, 0])
  },
)

// The 100 pieces cost 12,000 each, the 50 others a little more or less. All are on the shelf when
// the sale is made, so its cost is a mixture that the later return has to correct.
it.each([
  { sold: 1, price: 14_000 },
  { sold: 10, price: 11_000 },
  { sold: 60, price: 14_000 },
])('earns what was earned by $sold of 100 at 12, where 50 others go back at $price', async (given) => {
  const { sold, price } = given
  await openTestBusiness({
    catalog: [aProduct({ stock: 0, costPrice: 0 })],
    suppliers: [aSupplier({ id: 'supplier' })],
  })
  for (const [qty, unitCost] of [
    [100, 12_000],
    [50, price],
  ] as const) {
    const items = [aPurchaseItem({ qty, unitCost })]
    await savePurchase(aPurchase({ id: `${qty}`, date: isoDay(), items, goodsTotal: qty * unitCost }))
    await nextMoment()
  }
  // The cost recorded with the sale is the average of both bills, about 12,667 when the others
  // cost 14,000. Booked like that, one piece sold at 20,000 would earn 7,333 and not 8,000.
  const sale = { productId: 'product', qty: sold, unitPrice: 20_000, costAtSale: productNow()?.costPrice }
  await saveInvoice(anInvoiceInput({ date: isoDay(), items: [anInvoiceLine(sale)] }))
  await nextMoment()
  // Bit by bit, and the average is rounded with each.
  for (const qty of [20, 30]) {
    await savePurchaseReturn({
      supplierId: 'supplier',
      date: isoDay(),
      items: [line(qty, { unitCost: price })],
    })
    await nextMoment()
  }
  const { retainedEarnings } = balanceSheet(journalOfLedger(getData()))
  // Once the 50 have gone back, the sold pieces must count as bought at 12,000, which makes 8,000
  // earned on each. The margin covers the rounding of the average at each step.
  expect(Math.abs(retainedEarnings - sold * 8_000)).toBeLessThan(10)
  expect(Math.abs(balance('inventory') - (100 - sold) * 12_000)).toBeLessThan(10)
  expect(productNow()?.costPrice).toBe(12_000)
})

it('leave the others at no cost but what somebody has paid, whatever becomes of the bills', () => {
  const DINAR = 1_000
  // Turns any number into a choice among the rows that exist, by remainder. With an empty list the
  // index is NaN and no row is found.
  const own = (rows: readonly { readonly id: string }[] | undefined, at: number) =>
    rows?.[at % rows.length]?.id ?? ''
  const bill = (id: string, place: number, much: number) => {
    const items = [aPurchaseItem({ qty: 10, unitCost: much * DINAR })]
    const date = addDays(isoDay(), -place)
    return savePurchase(aPurchase({ id, date, items, goodsTotal: 10 * much * DINAR, supplierId: 'supplier' }))
  }
  // Each act takes the same two numbers, so that a random step can call any of them by name. The
  // first is how many days back it is dated, the second serves as price, quantity or choice of
  // row, and some acts ignore the first.
  const work = {
    buy: (place: number, much: number) => bill(newId(), place, much),
    correct: (place: number, much: number) => bill(own(getData().purchases, much) || newId(), place, much),
    deleteBill: (_: number, much: number) => deletePurchase(own(getData().purchases, much)),
    restore: async () => restoreTrash(await storedTrash()),
    sendBack: (place: number, much: number) => {
      // Prices run from 18,000 down to 2,000 while bills cost 1,000 to 9,000 a piece, so goods
      // often go back at a price that no bill has told. The quantity is held to the stock; with an
      // empty shelf that gives 0, which the save refuses.
      const items = [line(Math.min(much, productNow()?.stock ?? 0), { unitCost: (10 - much) * 2 * DINAR })]
      return savePurchaseReturn({ supplierId: 'supplier', date: addDays(isoDay(), -place), items })
    },
    deleteReturn: (_: number, much: number) => deletePurchaseReturn(own(getData().purchaseReturns, much)),
    sell: (_: number, qty: number) => {
      // Nothing limits the quantity here, so the stock may fall below zero, and later steps must
      // cope with it.
      const items = [anInvoiceLine({ productId: 'product', qty, costAtSale: productNow()?.costPrice })]
      return saveInvoice(anInvoiceInput({ date: isoDay(), items }))
    },
  }
  // Sending back and selling are listed a second time, which makes each of them twice as likely as
  // the other acts.
  const aStep = fc.record({
    does: fc.constantFrom(...(Object.keys(work) as (keyof typeof work)[]), 'sendBack', 'sell'),
    place: fc.nat(2),
    much: fc.integer({ min: 1, max: 9 }),
  })
  return fc.assert(
    fc.asyncProperty(fc.array(aStep, { minLength: 3, maxLength: 12 }), async (steps) => {
      // The hook above runs once for the whole property, not for each generated series, so every
      // series has to open a fresh business itself.
      await openTestBusiness({
        catalog: [aProduct({ stock: 0, costPrice: 0 })],
        suppliers: [aSupplier({ id: 'supplier' })],
      })
      // Each series begins with ten pieces bought at 5,000 yesterday, so that the random steps
      // have a bill and stock to work on.
      for (const { does, place, much } of [{ does: 'buy', place: 1, much: 5 } as const, ...steps]) {
        try {
          await work[does](place, much)
        } catch (error) {
          // A refusal is a fair answer to a random step, and the figures below must hold after it
          // too. Any other error fails the run.
          if (!(error instanceof LedgerRefusal)) throw error
        }
        const { purchases = [], purchaseReturns = [], entries, expenses, catalog } = getData()
        // The catalogue and the journal reach the value by different ways. A quarter of a dinar is
        // allowed for rounded averages over a series of steps.
        expect(Math.abs(stockValue(catalog) - balance('inventory'))).toBeLessThan(DINAR / 4)
        // No step pays the supplier, so what he is owed is the goods billed less the goods
        // credited, and this must match to the unit.
        const owed =
          sumOf(purchases, ({ goodsTotal }) => goodsTotal) - sumOf(purchaseReturns, ({ total }) => total)
        expect(supplierBalancesOf(entries, expenses, purchases).get('supplier') ?? 0).toBe(owed)
        const { stock = 0, costPrice = 0 } = productNow() ?? {}
        const paid = purchases.flatMap(({ items }) => items.map(({ unitCost }) => unitCost))
        // Without stock or without a standing bill there is no price range to hold the cost
        // against.
        if (stock <= 0 || paid.length === 0) continue
        // An average of prices paid cannot lie outside the cheapest and dearest of them, however
        // odd the prices of the returns were. A thousandth either way is left for rounding.
        expect(costPrice).toBeGreaterThan(0.999 * Math.min(...paid))
        expect(costPrice).toBeLessThan(1.001 * Math.max(...paid))
      }
      await expectStockToHold()
    }),
    { numRuns: 40 },
  )
})

describe('goods that were bought and went back', () => {
  const QTY = 100
  const DOLLARS = 10_000

  // Rounds the same way as the landed cost in the bills below, so that expected amounts can be
  // compared exactly. At rate 5 a piece of 10,000 comes to 50,000.
  const dinarsAt = (rate: number, unitCost = DOLLARS) => Math.round(unitCost * rate)
  // The id is the same each time, so saving another result corrects the first bill instead of
  // adding one. A case that needs a second bill overrides the id.
  const billAt = (rate: number, unitCost = DOLLARS, currency = 'USD') => {
    const item = { productId: 'product', name: 'أرز', qty: QTY, unitCost }
    const landedUnitCost = Math.round(unitCost * rate)
    const goods = { owedForeign: QTY * unitCost, goodsTotal: QTY * landedUnitCost }
    return aPurchase({ id: 'bill', currency, rate, items: [{ ...item, landedUnitCost }], ...goods })
  }
  const open = async (bill = billAt(5)) => {
    await openTestBusiness({
      catalog: [aProduct({ stock: 0, costPrice: 0 })],
      suppliers: [aSupplier({ id: 'supplier' })],
    })
    await savePurchase(bill)
  }
  // The first figure is what is owed in the first foreign currency listed for the supplier,
  // undefined if there is none. The second is the whole debt in dinars and includes the foreign
  // part at its rate, so the two are not to be added.
  const stands = () => {
    const { purchases, entries, expenses } = getData()
    const [inDollars] = foreignPayables(purchases, entries, expenses).get('supplier') ?? []
    const dinars = supplierBalancesOf(entries, expenses, purchases).get('supplier')
    return { dollars: inDollars?.owed, dinars, shelf: balance('inventory') }
  }

  // At most six steps of at most nine pieces take 54 of the 100, so the shelf cannot run out and
  // no step is refused for lack of stock. The rates include extremes, so that a correction can
  // change the bill a hundredfold.
  const aStep = fc.record({
    does: fc.constantFrom('send back', 'sell', 'correct'),
    qty: fc.integer({ min: 1, max: 9 }),
    rate: fc.constantFrom(0.5, 4.85, 5, 6.123, 50),
    price: fc.constantFrom(DOLLARS, 9_000, 100_000),
  })
  it.each(['USD', 'LYD'])('follow each correction of their bill in %s', (currency) =>
    fc.assert(
      fc.asyncProperty(fc.array(aStep, { maxLength: 6 }), async (steps) => {
        const isForeign = currency === 'USD'
        // Keeps the expected state beside the store: the last rate and price, the pieces still
        // owed for and the pieces still on the shelf.
        let [rate, price, owed, left] = [isForeign ? 5 : 1, DOLLARS, QTY, QTY]
        await open(billAt(rate, price, currency))
        for (const [at, { does, qty, ...typed }] of steps.entries()) {
          if (does === 'correct') {
            price = typed.price
            // A bill in the home currency keeps rate 1, so a correction changes its price alone.
            if (isForeign) rate = typed.rate
            await savePurchase(billAt(rate, price, currency))
            continue
          }
          // A sale and a return both empty the shelf, but only a return lowers what is owed.
          left -= qty
          if (does === 'sell') {
            const items = [anInvoiceLine({ productId: 'product', qty })]
            await saveInvoice(anInvoiceInput({ items, date: '2024-06-02' }))
          } else {
            owed -= qty
            // The line carries the price as the bill tells it at this moment. That match ties the
            // return to the bill, so that later corrections reach it.
            const unitCost = dinarsAt(rate, price)
            await savePurchaseReturn({ ...returnOf([line(qty, { unitCost })]), id: `${at}` })
          }
        }
        // Everything is valued at the last rate and price, whatever applied when a step was taken.
        // If two pieces go back at rate 5 and the rate then becomes 6.123, the debt is 98 ×
        // 61,230.
        const [dinars, shelf] = [owed, left].map((units) => units * dinarsAt(rate, price))
        expect(stands()).toEqual({ dollars: isForeign ? owed * price : undefined, dinars, shelf })
        expect(stockValue(getData().catalog)).toBe(shelf)
        await expectStockToHold()
      }),
      { numRuns: 40 },
    ),
  )

  const aBill = fc.record({
    currency: fc.constantFrom('USD', 'USD', 'EUR', 'LYD'),
    rate: fc.constantFrom(4.85, 5, 6.123),
    unitCost: fc.constantFrom(DOLLARS, 9_000),
  })
  // Whatever the bill is changed to in between, saving it as it first was must bring back the same
  // entries and returns, with no trace of the detour.
  it('follow their bill in any currency, and are as they were once that is', () =>
    fc.assert(
      fc.asyncProperty(fc.array(aBill, { maxLength: 5 }), async (bills) => {
        await open()
        await savePurchaseReturn(returnOf([line(10, { unitCost: dinarsAt(5) })]))
        const books = () => [stands(), getData().entries, getData().purchaseReturns]
        const before = books()
        for (const { currency, rate, unitCost } of bills) {
          const isHome = currency === 'LYD'
          // The random rate is meaningless for a bill in dinars and is replaced by 1.
          const rateThen = isHome ? 1 : rate
          await savePurchase(billAt(rateThen, unitCost, currency))
          const credit = isHome ? {} : { currency, amountForeign: -10 * unitCost }
          // For euros at 4.85 and 9,000 a piece, each piece is 43,650 in dinars, so the credit is
          // −436,500 and its foreign amount −90,000.
          const amount = -10 * dinarsAt(rateThen, unitCost)
          expect(getData().entries).toMatchObject([{ amount, ...credit }])
        }
        await savePurchase(billAt(5))
        expect(books()).toEqual(before)
        await expectStockToHold()
      }),
      { numRuns: 40 },
    ))

  it('lower each debt in its own currency, and keep a price that was agreed in dinars', async () => {
    await open()
    await savePurchase({ ...billAt(1, 45_000, 'LYD'), id: 'in dinars' })
    const before = stands()
    // Three prices, three origins: 44,000 is on no bill, 50,000 is the dollar bill at rate 5, and
    // 45,000 is the other bill.
    await savePurchaseReturn(returnOf([44_000, dinarsAt(5), 45_000].map((unitCost) => line(5, { unitCost }))))
    // For a while the bill says the same as was agreed.
    await savePurchase(billAt(4.4))
    await savePurchase(billAt(6))
    const inDinars = 5 * 44_000 + 5 * 45_000
    // One form is stored as two returns, since an entry lowers the debt in a single currency:
    // 445,000 in dinars for ten pieces, and 5 × 60,000 for the dollar ones.
    expect(getData().purchaseReturns).toMatchObject([{ total: inDinars }, { total: 5 * dinarsAt(6) }])
    // 4,500,000 for the dinar bill and 5,700,000 for the 95 dollar pieces, less 445,000, makes
    // 9,755,000. The shelf has to show the same.
    const dinars = 100 * 45_000 + 95 * dinarsAt(6) - inDinars
    expect(stands()).toEqual({ dollars: 95 * DOLLARS, dinars, shelf: dinars })
    await expectStockToHold()

    await savePurchase(billAt(5))
    await deletePurchaseReturn('return')
    // The form sends it once more, after a line that dropped.
    await savePurchaseReturn(returnOf([line(5, { unitCost: 45_000 }), line(5, { unitCost: dinarsAt(5) })]))
    // The form lists ten pieces, yet the shelf of 200 ends up short of five: what is sent again
    // under a known id is not booked on top of the part that stood.
    expect(productNow()?.stock).toBe(2 * QTY - 5)
    // The ids are read from the store, because the part in the other currency has one that the
    // caller did not choose.
    for (const { id } of getData().purchaseReturns ?? []) await deletePurchaseReturn(id)
    expect(stands()).toEqual(before)
  })

  it('go with their bill to the account of its true supplier and back, unless their month is closed', async () => {
    await open()
    await seed({ suppliers: [aSupplier({ id: 'true', name: 'شركة إزمير' })] })
    const bill = { ...billAt(5), date: '2024-06-01' }
    await savePurchase(bill)
    await savePurchaseReturn(returnOf([line(10, { unitCost: dinarsAt(5) })]))
    // Its price was agreed upon, and no bill has told it.
    const agreed = { ...returnOf([line(5, { unitCost: 44_000 })]), id: 'agreed' }
    // Both of these have a price that no bill tells. The first names its bill and should follow
    // it; the second names none and has nothing to tie it to one.
    await savePurchaseReturn({ ...agreed, purchaseId: 'bill' })
    await savePurchaseReturn({ ...agreed, id: 'of any bill' })
    const owed = () => {
      const { purchases, entries, expenses } = getData()
      const balances = supplierBalancesOf(entries, expenses, purchases)
      return ['supplier', 'true'].map((id) => balances.get(id) ?? 0)
    }
    const books = () => [owed(), getData().entries, balance('inventory')]
    const before = books()

    const given = { ...bill, supplierId: 'true', supplierName: 'شركة إزمير' }
    await savePurchase(given)
    // The unattached return stays with the first supplier as 220,000 in his disfavour. The other
    // gets 90 pieces at 50,000 less the 220,000 of the return that names the bill.
    expect(owed()).toEqual([-5 * 44_000, 90 * dinarsAt(5) - 5 * 44_000])
    expect(getData().purchaseReturns).toMatchObject([
      { id: 'agreed', supplierId: 'true' },
      { id: 'of any bill', supplierId: 'supplier' },
      { id: 'return', supplierId: 'true', supplierName: 'شركة إزمير', total: 10 * dinarsAt(5) },
    ])
    await savePurchase(bill)
    expect(books()).toEqual(before)

    // The closed day is that of the bill and the returns, so moving them would change a closed
    // month. The whole save is refused and nothing moves in part.
    await seed({ settings: { booksClosedThrough: '2024-06-01' } })
    await expect(savePurchase(given)).rejects.toThrow('الدفاتر مقفلة')
    expect(books()).toEqual(before)
  })

  // Four pieces at 1,000 go back on the first of June. They stay if the first supplier still has
  // an earlier bill with at least four left, even at another price; three left, or a bill dated
  // after the return, are not enough. Naming the bill settles it whatever else he billed.
  it.each([
    { when: 'another bill of his has as many left', stays: true },
    { when: 'he billed such goods at another price', other: { unitCost: 1_200 }, stays: true },
    { when: 'another bill has as many left, and theirs is typed anew', isTypedAnew: true, stays: true },
    { when: 'no other bill had as many', other: { qty: 3 }, stays: false },
    { when: 'what another bill had went back before', earlier: 7, stays: false },
    { when: 'his other bill came later', other: { date: '2024-06-02' }, stays: false },
    { when: 'they name their bill', purchaseId: 'bill', stays: false },
  ])('stay with their supplier though their bill is given to another: $stays, where $when', async (given) => {
    const { other, earlier, purchaseId, isTypedAnew, stays } = given
    const { qty = 10, unitCost = 1_000, date = '2024-05-01' } = other ?? {}
    await open(aPurchase({ id: 'other', date, items: [aPurchaseItem({ qty, unitCost })] }))
    await seed({ suppliers: [aSupplier({ id: 'true' })] })
    // This return names the other bill and uses up seven of its ten pieces, so three are left
    // there, one too few for the four that follow.
    if (earlier)
      await savePurchaseReturn({ ...returnOf([line(earlier)]), id: 'earlier', purchaseId: 'other' })
    const bill = aPurchase({
      id: 'bill',
      date: '2024-05-02',
      items: [aPurchaseItem({ qty: 10, unitCost: 1_000 })],
    })
    await savePurchase(bill)
    await savePurchaseReturn({ ...returnOf([line(4)]), purchaseId })
    // The second way to give a bill to another supplier: it is deleted and entered under a new id,
    // so no shared id links the two.
    if (isTypedAnew) await deletePurchase('bill')
    await savePurchase({ ...bill, id: isTypedAnew ? 'anew' : 'bill', supplierId: 'true' })
    const partyId = stays ? 'supplier' : 'true'
    // The return and its entry each hold the supplier, and both must change together or the debt
    // would sit with one man and the goods with the other.
    expect(getData().purchaseReturns?.find(({ id }) => id === 'return')?.supplierId).toBe(partyId)
    expect(getData().entries?.find(({ returnId }) => returnId === 'return')).toMatchObject({
      partyId,
      amount: -4_000,
    })
  })

  it.each([
    { how: 'put right', isTypedAnew: false },
    { how: 'typed anew', isTypedAnew: true },
  ])('go to the true supplier once the last of their bills is $how', async ({ isTypedAnew }) => {
    const prices = [1_000, 3_000]
    const bills = prices.map((unitCost, at) => {
      // The quantities and prices differ, so each line of the return can belong to one bill only.
      const items = [aPurchaseItem({ qty: 10 + at, unitCost })]
      return aPurchase({ id: `${at}`, date: `2024-05-0${at + 1}`, items })
    })
    await open(bills[0])
    await seed({ suppliers: [aSupplier({ id: 'true' })] })
    for (const bill of bills.slice(1)) await savePurchase(bill)
    await savePurchaseReturn(returnOf(prices.map((unitCost) => line(4, { unitCost }))))
    const accounts: unknown[] = []
    for (const bill of bills) {
      if (isTypedAnew) await deletePurchase(bill.id)
      await savePurchase({ ...bill, id: isTypedAnew ? `${bill.id} anew` : bill.id, supplierId: 'true' })
      // The account is noted after each bill, because the point is when the return moves, not just
      // where it ends.
      accounts.push(getData().entries?.map(({ partyId, amount }) => [partyId, amount]))
    }
    // 4 × 1,000 and 4 × 3,000 make a single entry of 16,000. It is not split between suppliers: it
    // waits while one of its bills is still with the first, and goes over whole with the last.
    expect(accounts).toEqual([[['supplier', -16_000]], [['true', -16_000]]])
  })

  it('keep their bill from losing its supplier, and go to his account that another phone gave it to', async () => {
    await open()
    await savePurchaseReturn(returnOf([line(10, { unitCost: dinarsAt(5) })]))
    // The bill is paid in full, in both currencies, so no open debt stands in the way of leaving
    // out the supplier. The refusal is then due to the return alone, as the last save of this case
    // shows.
    const paid = { paid: QTY * dinarsAt(5), paidForeign: QTY * DOLLARS }
    const ofNobody = { ...billAt(5), ...paid, supplierId: undefined, supplierName: undefined }
    await expect(savePurchase(ofNobody)).rejects.toThrow('رجعت بضاعة من هذه الفاتورة')

    const given = { ...billAt(5), supplierId: 'true', supplierName: 'شركة إزمير' }
    // As this phone had sent them back without a line.
    await seed({ suppliers: [aSupplier({ id: 'true' })], purchases: [given] })
    await savePurchase(given)
    expect(getData().entries).toMatchObject([{ partyId: 'true', amount: -10 * dinarsAt(5) }])
    expect(getData().purchaseReturns).toMatchObject([{ supplierId: 'true', supplierName: 'شركة إزمير' }])

    await deletePurchaseReturn('return')
    await savePurchase(ofNobody)
    // Fully paid and without a supplier, the bill leaves goods on the shelf and no debt; fields
    // that are undefined do not count in this comparison.
    expect(stands()).toEqual({ shelf: QTY * dinarsAt(5) })
  })

  const dearBill = (date: IsoDay) =>
    aPurchase({
      id: 'bill',
      date,
      items: [aPurchaseItem({ qty: 13, unitCost: 20_000 })],
      goodsTotal: 260_000,
    })
  // When the dear bill no longer comes before the return, the piece sent back must have been one
  // of the twelve cheap ones, which leaves eleven at 2,000. The second row also has the 13 dear
  // pieces, which arrive later.
  it.each([
    {
      change: 'is deleted',
      does: () => deletePurchase('bill'),
      undo: async () => restoreTrash(await storedTrash()),
      shelf: 11 * 2_000,
    },
    {
      change: 'turns out to have come after them',
      does: () => savePurchase(dearBill('2024-06-03')),
      undo: () => savePurchase(dearBill('2024-05-01')),
      shelf: 11 * 2_000 + 13 * 20_000,
    },
  ])('cost what came in their place where their bill $change', async ({ does, undo, shelf }) => {
    await open(dearBill('2024-05-01'))
    await savePurchaseReturn(returnOf([line(1, { unitCost: 20_000 })]))
    const items = [aPurchaseItem({ qty: 12, unitCost: 2_000 })]
    await savePurchase(aPurchase({ id: 'other', date: '2024-06-02', items, goodsTotal: 24_000 }))
    const figures = () => [stockValue(getData().catalog), balance('inventory'), balance('inventoryLoss')]
    const before = figures()
    // 12 × 20,000 of the dear bill and 24,000 of the other make 264,000, and the piece sent back
    // took out exactly what was credited for it.
    expect(before).toEqual([264_000, 264_000, 0])
    await does()
    // A piece that cost 2,000 was credited with 20,000, so the loss account shows −18,000, a gain.
    expect(figures()).toEqual([shelf, shelf, 2_000 - 20_000])
    await expectStockToHold()
    await undo()
    expect(figures()).toEqual(before)
  })

  // Ten stood there at 2,000 and ten were billed at 1,000, so without the bill each row sends back
  // more than there was. The third row goes below zero in two returns instead of one.
  it.each([[[20]], [[12]], [[10, 2]]])(
    'leave what is missing at its cost where %j went back of more than stays, once their bill is deleted',
    async (sentBack) => {
      await openTestBusiness({
        catalog: [aProduct({ stock: 10, costPrice: 2_000 })],
        suppliers: [aSupplier({ id: 'supplier' })],
      })
      const items = [aPurchaseItem({ qty: 10, unitCost: 1_000 })]
      await savePurchase(aPurchase({ id: 'bill', items, goodsTotal: 10_000 }))
      for (const qty of sentBack) await savePurchaseReturn({ ...returnOf([line(qty)]), id: `${qty}` })
      const figures = () => [stockValue(getData().catalog), balance('inventory')]
      const before = figures()
      await deletePurchase('bill')
      // With 20 sent back the stock is −10, worth −20,000. The gap is valued at the cost of the
      // goods that were there before, and inventory must go below zero by the same amount.
      const missing = (productNow()?.stock ?? 0) * 2_000
      expect(figures()).toEqual([missing, missing])
      await restoreTrash(await storedTrash())
      expect(figures()).toEqual(before)
      await expectStockToHold()
    },
  )

  it.each([0, 2, 3])('take as much out of the books as off the debt, at %d decimals', async (decimals) => {
    await open()
    await seed({ settings: { decimals } })
    const bought = { qty: 100, unitCost: 1_375 }
    // The bill's total and landed price come from the same rounding that the program uses, so the
    // outcome differs with the number of decimals shown.
    const { goods: goodsTotal, lines } = landedCost({ lines: [bought], rate: 1 }, decimals)
    const items = [aPurchaseItem({ ...bought, landedUnitCost: lines[0]?.unitCost })]
    const bill = aPurchase({ id: 'bill', items, goodsTotal })
    await savePurchase(bill)
    for (const qty of [3, 0.5]) {
      // These are the lines of the return; the bill's own items, of the same name outside the
      // loop, are needed again for the correction below.
      const items = [line(qty, { unitCost: 1_375 })]
      await savePurchaseReturn({ ...returnOf(items), id: `${qty}` })
      await expectStockToHold()
    }
    const before = stands()
    expect(Math.abs(stockValue(getData().catalog) - before.shelf)).toBeLessThan(10)
    // Whatever leaves the shelf beyond the credit has to appear as a loss. Otherwise rounding
    // would let the debt and the books drift apart.
    expect(before.dinars).toBe(before.shelf + balance('inventoryLoss'))

    // The bill is corrected, though not in what went back, while other decimals are shown.
    const sentBack = getData().purchaseReturns?.map(({ total }) => total)
    await seed({ settings: { decimals: decimals === 3 ? 0 : 3 } })
    const rope = aPurchaseItem({ productId: undefined, name: 'حبل', qty: 1, unitCost: 5_000 })
    await savePurchase({ ...bill, items: [...items, rope], goodsTotal: goodsTotal + 5_000 })
    // The new rope line does not concern the goods that went back, so their totals stay as first
    // rounded and are not worked out again with the decimals now shown.
    expect(getData().purchaseReturns?.map(({ total }) => total)).toEqual(sentBack)
  })

  it('lower the debt in dollars also where a piece is worth less than the dinars that are shown', async () => {
    await open(billAt(6.85, 50))
    // With no decimals shown, 342.5 thousandths of a dinar round to 0. A credit worked out from
    // the dinar total would then lower nothing.
    await seed({ settings: { decimals: 0 } })
    for (const id of ['one', 'another'])
      await savePurchaseReturn({ ...returnOf([line(1, { unitCost: 342.5 })]), id })
    expect(getData().purchaseReturns).toMatchObject([{ total: 0 }, { total: 0 }])
    // Two pieces at 50 leave the foreign debt although both totals are 0 in dinars.
    expect(stands().dollars).toBe(98 * 50)
  })

  it('leave the books with what is on a shelf that is counted only since', async () => {
    const uncounted = aProduct({ stock: 0, costPrice: 0, trackStock: false })
    await openTestBusiness({ catalog: [uncounted], suppliers: [aSupplier({ id: 'supplier' })] })
    const billedAt = (unitCost: number) => {
      const items = [{ productId: 'product', name: 'أرز', qty: 10, unitCost, landedUnitCost: unitCost }]
      const total = 10 * unitCost
      return aPurchase({
        id: 'bill',
        items,
        goodsTotal: total,
        total,
        owedForeign: total,
        date: '2024-06-01',
      })
    }
    await savePurchase(billedAt(20_000))
    await savePurchaseReturn(returnOf([line(2, { unitCost: 20_000 })]))
    await nextMoment()
    // Counting starts with the eight that remain, at 20,000 each. From here on the 160,000 belongs
    // to the count and no longer to the bill.
    await saveProduct({ ...uncounted, trackStock: true, stock: 8, costPrice: 20_000 })
    expect(balance('inventory')).toBe(160_000)
    await savePurchase(billedAt(2_000))
    expect(getData().purchaseReturns).toMatchObject([{ total: 4_000 }])
    // The correction lowers the credit to 2 × 2,000, but inventory must follow what the shelf is
    // worth, not the bill's new price.
    expect(balance('inventory')).toBe(stockValue(getData().catalog))
  })

  it('follow the bill that brought each device, though another says the same price', async () => {
    await open()
    await savePurchase({ ...billAt(5), id: 'other' })
    // Both bills have the same price and date, so price alone cannot tell the lines apart. Each
    // device carries the id of the bill it came on.
    const devices = ['bill', 'other'].map((id) => aSerialUnit({ id, serial: id, purchaseId: id }))
    await seed({ serialUnits: devices })
    const items = devices.map((unit) => line(1, { unitCost: dinarsAt(5), units: [unit] }))
    await savePurchaseReturn(returnOf(items))
    await savePurchase({ ...billAt(7), id: 'other' })
    expect(getData().purchaseReturns).toMatchObject([
      { items: [{ unitCost: dinarsAt(5) }, { unitCost: dinarsAt(7) }] },
    ])
    await savePurchase(billAt(6))
    // Each line follows its own bill, 60,000 and 70,000, within one entry for two pieces in
    // dollars. The note names the product once although two lines have it.
    expect(getData().entries).toMatchObject([
      { amount: -dinarsAt(6) - dinarsAt(7), amountForeign: -2 * DOLLARS, note: 'راجع للمورّد: أرز' },
    ])
    await expectStockToHold()
  })

  // The number sent back is in tens. Eighty pieces credited at 1,900 make 152,000, three times
  // what the whole bill is worth once it is corrected to 500 a piece.
  it.each([
    { what: 'more was given for them than all had cost', sentBack: 8, unitCost: 500 },
    { what: 'all of them had come free', sentBack: 0, unitCost: 0 },
  ])('leave the others at what they cost where $what', async ({ sentBack, unitCost }) => {
    await open(billAt(1, 2_000, 'LYD'))
    // What he had agreed upon, and no bill has told.
    if (sentBack > 0) await savePurchaseReturn(returnOf([line(10 * sentBack, { unitCost: 1_900 })]))
    const items = [anInvoiceLine({ productId: 'product', qty: 3, costAtSale: productNow()?.costPrice })]
    await saveInvoice(anInvoiceInput({ items, date: '2024-06-02' }))
    await savePurchase(billAt(1, unitCost, 'LYD'))
    // Of 100 pieces, 80 went back and three were sold, so 17 at 500 are worth 8,500. The high
    // credit must not push that below what they cost. In the free case the 97 are worth 0.
    const worth = (QTY - 10 * sentBack - 3) * unitCost
    expect([stockValue(getData().catalog), balance('inventory')]).toEqual([worth, worth])
    await savePurchase(billAt(1, 2_000, 'LYD'))
    expect(stockValue(getData().catalog)).toBe(balance('inventory'))
  })

  it.each([
    { currency: 'LYD', rate: 1, entry: {} },
    { currency: 'EUR', rate: 5.5, entry: { currency: 'EUR', amountForeign: -10 * DOLLARS } },
  ])('follow their bill where it turns out to have been in $currency', async ({ entry, ...right }) => {
    // The second bill state differs in currency as well as rate, so the entry has to change both
    // its dinar amount and its foreign fields: 100,000 in dinars, or 550,000 with euros at 5.5.
    await open()
    await savePurchaseReturn(returnOf([line(10, { unitCost: dinarsAt(5) })]))
    expect(getData().entries).toMatchObject([{ currency: 'USD', amountForeign: -10 * DOLLARS }])
    await savePurchase({ ...billAt(5), ...right })
    const total = 10 * dinarsAt(right.rate)
    expect(getData().purchaseReturns).toMatchObject([{ total }])
    expect(getData().entries).toMatchObject([{ amount: -total, ...entry }])
  })
})

const ROLL = { unit: 'لفة', per: 10 }

/** 20 of what he took them for. */
function billOf(pack: typeof ROLL | undefined, price: number) {
  // With rolls the bill is 200 metres at a tenth of the price, without them 20 at the full price.
  // The total is the same, so it cannot reveal which unit was meant.
  const per = pack?.per ?? 1
  const counted = pack && { packUnit: pack.unit, packQty: 20 }
  const items = [aPurchaseItem({ qty: 20 * per, unitCost: price / per, ...counted })]
  return aPurchase({ id: 'bill', date: '2024-06-01', items, goodsTotal: 20 * price })
}

// In the first two rows the goods went back in the same wrong unit as the bill, so correcting the
// bill alone would turn two rolls into two metres or the reverse. In the others the single metres
// were right all along and stay valid.
it.each([
  {
    goods: 'rolls that were typed as metres, as their bill was',
    bill: billOf(undefined, 120_000),
    back: line(2, { unitCost: 120_000 }),
    right: billOf(ROLL, 120_000),
    ok: false,
  },
  {
    goods: 'metres that were typed as rolls, as their bill was',
    bill: billOf(ROLL, 120_000),
    back: line(20, { unitCost: 12_000, packUnit: ROLL.unit, packQty: 2 }),
    right: billOf(undefined, 120_000),
    ok: false,
  },
  {
    goods: 'single metres of rolls whose price is put right',
    bill: billOf(ROLL, 120_000),
    back: line(2, { unitCost: 12_000 }),
    right: billOf(ROLL, 12_000),
    ok: true,
  },
  {
    goods: 'single metres of rolls, whose bill is put right to metres',
    bill: billOf(ROLL, 120_000),
    back: line(2, { unitCost: 12_000 }),
    right: billOf(undefined, 12_000),
    ok: true,
  },
])('lets the bill be put right once a supplier has back $goods: $ok', async ({ bill, back, right, ok }) => {
  const carpet = aProduct({ unit: 'متر مربع', packs: [ROLL], stock: 0, costPrice: 0 })
  await openTestBusiness({ catalog: [carpet], suppliers: [aSupplier({ id: 'supplier' })] })
  await savePurchase(bill)
  const id = await savePurchaseReturn(returnOf([back]))
  const saved = savePurchase(right)
  // The save has already begun above; it is awaited here or by the expectation below, so that no
  // outcome goes unnoticed.
  if (ok) return await saved

  await expect(saved).rejects.toThrow('احذف الراجع أولًا')
  await deletePurchaseReturn(id)
  // The same correction that was refused goes through once the return is gone, and stock and
  // inventory then show the corrected bill in full.
  await savePurchase(right)
  expect(productNow()?.stock).toBe(right.items[0]?.qty)
  expect(balance('inventory')).toBe(right.goodsTotal)
})

it('lets a bill of cartons be edited once cans are counted, and a carton of it went back', async () => {
  const sweets = aProduct({ unit: 'كرتونة', stock: 0, costPrice: 0 })
  await openTestBusiness({ catalog: [sweets], suppliers: [aSupplier({ id: 'supplier' })] })
  const bill = { ...billOf(undefined, 120_000), date: isoDay() }
  await savePurchase(bill)
  await nextMoment()
  const carton = { unit: 'كرتونة', per: 12 }
  // One carton becomes twelve cans, so the 20 on the shelf turn into 240 while the old bill still
  // speaks of cartons.
  await saveProduct({ id: sweets.id, name: sweets.name, unit: 'علبة', packs: [carton] }, '', {
    unitsInOne: 12,
  })
  await nextMoment()
  // Cans that came since are no carton, and tell no price of one.
  await savePurchase({ ...bill, id: 'cans', items: [aPurchaseItem({ qty: 12, unitCost: 9_000 })] })
  const going = { productId: sweets.id, qty: 12, packUnit: carton.unit, supplierId: 'supplier' }
  const [billed] = billedGoods(getData(), going)
  // The price comes from the carton bill, 120,000 / 12, and not from the newer cans at 9,000,
  // because the goods going back are asked for as a carton.
  expect(billed).toMatchObject({ qty: 12, unitCost: 10_000 })
  const back = line(12, { ...billed, packUnit: carton.unit, packQty: 1 })
  await savePurchaseReturn({ ...returnOf([back]), date: isoDay() })
  // Only the note changes. The bill still says 20 cartons while the return says 12 cans, and the
  // comparison must see them as the same goods.
  await savePurchase({ ...bill, note: 'استلمها أحمد' })
  expect(storedRow('purchases', bill.id)?.note).toBe('استلمها أحمد')
  // 240 cans from the cartons, twelve more bought and twelve sent back.
  expect(productNow()?.stock).toBe(20 * 12)
})

// The two cartons that went back are now 24 cans. 220 cans at 10,000 can still be the 20 cartons,
// and so can 240 at a slightly rounded price; 20 cans cannot, being fewer than the 24 sent back.
it.each([
  { what: 'nearly as many cans', qty: 220, unitCost: 10_000, ok: true },
  { what: 'as many at a rounded price', qty: 240, unitCost: 10_040, ok: true },
  { what: 'as many cans as cartons', qty: 20, unitCost: 9_000, ok: false },
  { what: 'fewer than had gone back', qty: 20, unitCost: 10_000, ok: false },
])(
  'lets a bill of cartons, of which two went back, be put into $what: $ok',
  async ({ qty, unitCost, ok }) => {
    const sweets = aProduct({ unit: 'كرتونة', stock: 0, costPrice: 0 })
    await openTestBusiness({ catalog: [sweets], suppliers: [aSupplier({ id: 'supplier' })] })
    const bill = { ...billOf(undefined, 120_000), date: isoDay() }
    await savePurchase(bill)
    for (const id of ['one', 'other'])
      await savePurchaseReturn({ ...returnOf([line(1, { unitCost: 120_000 })]), id, date: isoDay() })
    await nextMoment()
    await saveProduct({ id: sweets.id, name: sweets.name, unit: 'علبة' }, '', { unitsInOne: 12 })
    await nextMoment()
    // Marks the line as entered after the change of unit. Its quantity is then meant in cans, as
    // the expected stock of 220 − 24 = 196 shows, and is not multiplied by twelve.
    const addedAt = unitChosenSince(sweets.id, getData().stockMoves)
    const items = [aPurchaseItem({ qty, unitCost, addedAt })]
    const saved = savePurchase({ ...bill, items, goodsTotal: qty * unitCost })
    if (!ok) return await expect(saved).rejects.toThrow('احذف الراجع أولًا')

    await saved
    // Each return is revalued as twelve cans at the new price, so at 10,040 both come to 120,480.
    const total = 12 * unitCost
    expect(productNow()?.stock).toBe(qty - 24)
    expect(getData().purchaseReturns).toMatchObject([{ total }, { total }])
  },
)

it("writes an accountant's return once, however often he saves it", async () => {
  await continueAs('accountant')
  const save = () => savePurchaseReturn(returnOf([line(2)]))
  // Two saves are under way at once and a third follows, all with the same id. The goods must
  // leave the shelf a single time: 10 − 2 = 8, with one entry.
  await Promise.all([save(), save()])
  await save()
  expect([productNow()?.stock, getData().entries?.length]).toEqual([8, 1])
})

// Quantities are checked for all lines together: after six of ten, 4.001 is too much and the
// sentence names the 4 left. The batch has five, so its second three finds 2. For the lines that
// name two bills the sentence gives the full stock of 10, as neither has been taken yet.
it.each([
  { input: { supplierId: 'deleted' }, sentence: 'اختر المورّد الذي تُرجَع إليه البضاعة.' },
  { input: { items: [line(0)] }, sentence: 'أضف صنفًا واحدًا على الأقل بكمية.' },
  { input: { items: [line(1, { productId: 'deleted' })] }, sentence: 'الصنف «اسم قديم» غير موجود.' },
  { input: { items: [line(1, { batchId: 'deleted' })] }, sentence: 'تاريخ الانتهاء هذا لم يعد موجودًا.' },
  { input: { items: [line(6), line(4.001)] }, sentence: 'الكمية من «أرز» أكبر من المخزون (4).' },
  {
    input: {
      items: ['old bill', 'new bill'].map((purchaseId) =>
        line(6, { told: { purchaseId, currency: 'LYD', unitCost: 1_000 } }),
      ),
    },
    sentence: 'الكمية من «أرز» أكبر من المخزون (10).',
  },
  {
    input: { items: [line(3, { batchId: 'batch' }), line(3, { batchId: 'batch' })] },
    sentence: 'الكمية من «أرز» أكبر من الموجود بهذا التاريخ (2).',
  },
])('refuses with $sentence', async ({ input, sentence }) => {
  // Each row spoils one field of a return that is otherwise valid, so the sentence can come from
  // that field alone.
  await expect(savePurchaseReturn({ ...returnOf([line(1)]), ...input })).rejects.toThrow(sentence)
  // A refused return must leave nothing behind, neither the entry nor a stock move.
  expect(getData()).toMatchObject({ entries: [], stockMoves: [] })
})
