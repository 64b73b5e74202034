/*
 * Runs counts, sales and bills through a test business and checks that a count corrects itself
 * once older moves arrive from another phone. Each test starts after `beforeEach` has counted 8 of
 * 10, received an older sale of 2 and settled the count; some open the business afresh to drop
 * that. Late records are seeded directly, with the product's stock lowered or raised by hand to
 * match. The order of the timestamps carries the tests: a late sale takes its time before the
 * count or typed quantity it belongs ahead of. What is compared is the stock, the value in the
 * accounts and what the count still says.
 */
import { saveProduct } from '@/books/catalogue/saveProduct'
import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice, restoreInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { nextMoment } from '@/books/testing/nextMoment'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { foundBefore } from '@/core/stock/foundGoods'
import { aProduct, aPurchase, aPurchaseItem, aStockMove } from '@/core/stock/testing/fixtures'
import { addDays, isoDay, isoTime } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { adjustStock, saveCount } from './adjustments'
import { settleCounts } from './settleCounts'

const COUNT = { id: 'count', productId: 'product', counted: 8 }

/**
 * A cost of 0 leaves the line without one. Leaving the argument out, or passing undefined, gives
 * 2,000.
 */
const soldGoods = (qty: number, costAtSale = 2_000) => [
  anInvoiceLine({ productId: 'product', qty, costAtSale: costAtSale || undefined }),
]

/** What another phone had sold before the count reaches these books. */
async function receiveSale(createdAt: string, id = 'late', cost?: number): Promise<void> {
  const sold = { device: 'other', offline: true, createdBy: 'seller', createdAt } as const
  // The stock is lowered by 2 beside the move, on top of whatever the product has now. `cost`
  // changes the invoice line only; the move keeps its 2,000.
  await seed({
    invoices: [anInvoice({ id, createdAt, customerId: undefined, items: soldGoods(2, cost) })],
    stockMoves: [
      aStockMove({ ...sold, id: `${id}-0`, invoiceId: id, qty: -2, reason: 'sale', unitCost: 2_000 }),
    ],
    catalog: [{ ...aProduct(), ...productNow(), stock: (productNow()?.stock ?? 0) - 2 }],
  })
}

const lateSale = () => storedRow('invoices', 'late') as InvoiceRecord
const counted = () => getData().stockMoves?.filter(({ reason }) => reason === 'count')
const lost = () => balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventoryLoss) ?? 0

beforeEach(async () => {
  // Taken before the count, which makes the sale older than the count although it arrives after
  // it.
  const soldAt = isoTime()
  await openTestBusiness({ catalog: [aProduct({ stock: 10, costAnchor: { qty: 10, cost: 2_000 } })] })
  await saveCount([COUNT])
  // 2 missing at 2,000 each.
  expect(lost()).toBe(4_000)
  await receiveSale(soldAt)
  // The 2 are off the shelf twice now, once by the count and once by the sale: 10 - 2 - 2.
  expect(productNow()?.stock).toBe(6)
  expect(await settleCounts()).toBe(1)
})

it('gives back what a count had written off for a sale that came later', async () => {
  // The count drops from -2 to 0, while its note still tells the shortage that was first found.
  expect(counted()).toMatchObject([{ qty: 0, note: 'عجز 2، ثم وصلت حركات أقدم' }])
  expect(productNow()?.stock).toBe(8)
  expect(lost()).toBe(0)
  await expectStockToHold()

  // The approval once more, as after an interrupted one, and a further count.
  expect(await saveCount([COUNT])).toBe(0)
  // 8 becomes 7, so the count of 6 under a new id finds one missing. No older move has come since,
  // and there is nothing to settle.
  await adjustStock('product', -1)
  expect(await saveCount([{ ...COUNT, id: 'next', counted: 6 }])).toBe(1)
  expect(await settleCounts()).toBe(0)
  expect(productNow()?.stock).toBe(6)
})

// From 8, typing 6 takes off 2, which the late sale explains: the shelf stays at 6 with no loss.
// Typing 30 adds 22, which no sale explains: those stay, and the sale brings 30 down to 28.
it.each([
  { what: 'fewer are typed, as on the shelf', typed: 6, left: 6, missing: 0 },
  { what: 'more are typed, that have just come', typed: 30, left: 28, missing: -22 },
])('takes a late sale off the shelf once where $what', async ({ typed, left, missing }) => {
  const soldAt = isoTime()
  await saveProduct({ id: 'product', name: 'أرز', stock: typed })
  // Needs its own id, as `late` is in the books already.
  await receiveSale(soldAt, 'next')
  await settleCounts()
  expect(productNow()?.stock).toBe(left)
  // A surplus shows as a negative loss: -22 * 2,000 = -44,000.
  expect(lost()).toBe(missing * 2_000)
  await expectStockToHold()
})

it('keeps a smaller quantity that was typed before these books had ever heard of the phone', async () => {
  // Opened afresh, so that no move of the other phone is in the books when the quantity is typed.
  await openTestBusiness({ catalog: [aProduct({ stock: 10, costAnchor: { qty: 10, cost: 2_000 } })] })
  const soldAt = isoTime()
  await saveProduct({ id: 'product', name: 'أرز', stock: 8 })
  await receiveSale(soldAt)
  await settleCounts()
  expect(productNow()?.stock).toBe(8)
  expect(lost()).toBe(0)
  await expectStockToHold()
})

it('leaves its cost to a mistyped first quantity that was put right before a late sale came in', async () => {
  await openTestBusiness()
  const rice = { id: 'product', name: 'أرز' }
  await saveProduct({ ...rice, trackStock: true, stock: 200, costPrice: 2_000 })
  const items = [aPurchaseItem({ qty: 4, unitCost: 2_600, landedUnitCost: 2_600 })]
  await savePurchase(aPurchase({ date: isoDay(), createdAt: isoTime(), items, goodsTotal: 10_400 }))
  const soldAt = isoTime()
  // Keeps the sale's time apart from that of the correction, which has to be the later one.
  await nextMoment()
  // 204 are in the books, so typing 22 takes off 182. The late sale accounts for 2 of them and
  // leaves 180 to the correction.
  await saveProduct({ ...rice, stock: 22 })
  await receiveSale(soldAt)
  // 18 at 2,000 and 4 at 2,600 are 46,400, which over 22 pieces rounds to 2,109.
  await settleCounts()
  // Of the 20 that came first 18 are left.
  expect(productNow()).toMatchObject({ stock: 22, costPrice: 2_109 })
})

it('takes a mistyped first quantity off once that two phones put right beside a dearer bill, on its first day', async () => {
  await openTestBusiness()
  const rice = { id: 'product', name: 'أرز' }
  await saveProduct({ ...rice, trackStock: true, stock: 200, costPrice: 2_000 })
  const items = [aPurchaseItem({ qty: 4, unitCost: 2_600, landedUnitCost: 2_600 })]
  await savePurchase(aPurchase({ date: isoDay(), createdAt: isoTime(), items, goodsTotal: 10_400 }))
  // The books before either correction. They are opened again below, so that the second phone's
  // correction is made without knowing the first.
  const unseen = getData()
  const putRight = () => saveProduct({ ...rice, stock: 24 })
  await putRight()
  const known = new Set(unseen.stockMoves?.map(({ id }) => id))
  // Only the moves that the first correction added, relabelled as the other phone's.
  const ofOther = getData().stockMoves?.flatMap((move) =>
    known.has(move.id) ? [] : { ...move, device: 'other', offline: true as const, createdBy: 'seller' },
  )
  await openTestBusiness({ ...unseen, settings: unseen.settings ?? {} })
  await nextMoment()
  await putRight()
  // Both corrections took 180 off the 204, so the stock stands at -156 until one of them is given
  // back.
  const catalog = [{ ...aProduct(), ...productNow(), stock: 24 - 180 }]
  await seed({ stockMoves: ofOther, catalog })
  await settleCounts()
  // 20 at 2,000 and 4 at 2,600 are 50,400, or 2,100 for each of 24.
  expect(productNow()).toMatchObject({ stock: 24, costPrice: 2_100 })
  expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)).toBe(24 * 2_100)
})

// All start from a shelf of 8 with 2 sold. Selling 5 instead takes 3 more, deleting gives 2 back,
// restoring takes them again, and a return of one gives 9.
it.each([
  {
    what: 'edited',
    change: () => saveInvoice({ ...lateSale(), items: soldGoods(5) }),
    stock: 5,
  },
  { what: 'deleted', change: () => deleteInvoice('late'), stock: 10 },
  {
    what: 'deleted and restored',
    async change() {
      const deleted = await deleteInvoice('late')
      // Settles between the two steps as well, so that the count is looked at while the sale is
      // gone.
      await settleCounts()
      if (deleted) await restoreInvoice(deleted)
    },
    stock: 8,
  },
  {
    what: 'brought back in part',
    change: () =>
      createCustomerReturn(lateSale(), { allocations: [{ invoiceId: 'late', lineIndex: 0, qty: 1 }] }),
    stock: 9,
  },
])(
  'moves the shelf by what changes when the late sale is $what after its count',
  async ({ change, stock }) => {
    await change()
    await settleCounts()
    // Still a single count at 0: these changes happened after it and are no business of its own.
    expect(counted()).toMatchObject([{ qty: 0 }])
    expect(productNow()?.stock).toBe(stock)
    expect(lost()).toBe(0)
    await expectStockToHold()
  },
)

it('leaves goods that were bought before their first count in the books once', async () => {
  const inventory = () => balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory) ?? 0
  const createdAt = isoTime()
  // What the other product is worth, taken off below to leave the tea alone.
  const others = inventory()
  const tea = aProduct({ id: 'tea', stock: 0, costAnchor: { qty: 0, cost: 2_000 } })
  // The bill is seeded without a stock move, so the shelf still says 0 when 3 are counted.
  await seed({
    catalog: [tea],
    purchases: [aPurchase({ items: [aPurchaseItem({ productId: 'tea', qty: 5 })] })],
  })
  await saveCount([{ productId: 'tea', counted: 3 }])
  expect(inventory() - others).toBe(6_000)
  const sold = { productId: 'tea', qty: 2, costAtSale: 2_000 }
  await seed({
    invoices: [anInvoice({ id: 'tea-sale', createdAt, customerId: undefined, items: [anInvoiceLine(sold)] })],
    stockMoves: [
      aStockMove({
        id: 'tea-sale-0',
        productId: 'tea',
        invoiceId: 'tea-sale',
        qty: -2,
        reason: 'sale',
        device: 'other',
        offline: true,
        createdBy: 'seller',
        createdAt,
      }),
    ],
    catalog: [{ ...tea, stock: 1 }],
  })
  // The count grows from 3 to 5 found, of which 2 were sold. The 3 left are worth 6,000, as
  // before.
  expect(await settleCounts()).toBe(1)
  expect(productNow('tea')?.stock).toBe(3)
  expect(inventory() - others).toBe(6_000)
})

it('leaves what was missing without a cost, where the first bill is typed before the late sale comes in', async () => {
  await openTestBusiness()
  await saveProduct({ id: 'product', name: 'أرز', trackStock: true, stock: 30 })
  const soldAt = isoTime()
  await saveCount([{ productId: 'product', counted: 25 }])
  const items = [aPurchaseItem({ qty: 10, unitCost: 3_000 })]
  await savePurchase(aPurchase({ date: isoDay(), items, goodsTotal: 30_000 }))
  // The sale's line has no cost, as nothing had told one when it was made.
  await receiveSale(soldAt, 'late', 0)
  await settleCounts()
  // The count shrinks from 5 missing to 3: 30 - 3 - 2 + 10 = 35, all at the bill's 3,000.
  expect(productNow()).toMatchObject({ stock: 35, costPrice: 3_000 })
  expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)).toBe(35 * 3_000)
  await expectStockToHold()
})

it('takes goods whose purchase comes in later for bought ones', async () => {
  const createdAt = isoTime()
  const tea = aProduct({ id: 'tea', stock: 0, costAnchor: { qty: 0, cost: 2_000 } })
  await seed({ catalog: [tea] })
  await saveCount([{ productId: 'tea', counted: 5 }])
  await seed({
    purchases: [aPurchase({ createdAt, items: [aPurchaseItem({ productId: 'tea', qty: 8 })] })],
    stockMoves: [
      aStockMove({
        id: 'purchase-0',
        productId: 'tea',
        purchaseId: 'purchase',
        qty: 8,
        reason: 'purchase',
        unitCost: 2_000,
        device: 'other',
        offline: true,
        createdBy: 'seller',
        createdAt,
      }),
    ],
    catalog: [{ ...tea, stock: 13 }],
  })
  await settleCounts()
  const product = productNow('tea')
  // With 8 bought before the count, the 5 found turn into 3 missing: 8 - 3 = 5. That is not booked
  // as a loss.
  expect(product?.stock).toBe(5)
  expect(lost()).toBe(0)
  // Another bill from before may still be in what was counted.
  const next = { id: 'next', date: addDays(isoDay(), -1) }
  expect(product && foundBefore(next, { product, qty: 5 }, getData().stockMoves, isoDay())).toMatchObject({
    isLikely: true,
  })
  const items = [aPurchaseItem({ productId: 'tea', qty: 8, unitCost: 2_400 })]
  await savePurchase(aPurchase({ items, goodsTotal: 8 * 2_400, createdAt: undefined }))
  // The stock stays at 5 and doesn't rise to 13, as the bill's goods are taken to be among those
  // counted. Its price becomes their cost.
  expect(productNow('tea')).toMatchObject({ stock: 5, costPrice: 2_400 })
  await expectStockToHold()
})

it("leaves goods that came with their product the owner's own when an older sale of them comes in", async () => {
  const createdAt = isoTime()
  const tea = aProduct({ id: 'tea', stock: 0, costAnchor: { qty: 0, cost: 2_000 } })
  await seed({ catalog: [tea] })
  const before = lost()
  await saveCount([{ productId: 'tea', counted: 5 }])
  const sold = { device: 'other', offline: true, createdBy: 'seller', createdAt } as const
  await seed({
    invoices: [
      anInvoice({
        id: 'first',
        createdAt,
        items: [anInvoiceLine({ productId: 'tea', qty: 2, costAtSale: 2_000 })],
      }),
    ],
    stockMoves: [
      aStockMove({
        ...sold,
        productId: 'tea',
        id: 'first-0',
        invoiceId: 'first',
        qty: -2,
        reason: 'sale',
        unitCost: 2_000,
      }),
    ],
    catalog: [{ ...tea, stock: 3 }],
  })
  // The count goes from 5 to 7 found, so 5 remain after the sale. The 2 more are no gain in the
  // loss account.
  await settleCounts()
  expect(productNow('tea')?.stock).toBe(5)
  expect(lost()).toBe(before)
  await expectStockToHold()
})

it('takes no sale for an older one that a phone with a line makes after the count, though its clock is behind', async () => {
  // The count's moment is an hour ahead of this device's clock, so by time alone the sale below
  // would look older than the count.
  const at = isoTime(Date.now() + 3_600_000)
  const moment = { at, seen: { other: at } }
  expect(await saveCount([{ id: 'next', productId: 'product', counted: 7, goodsThen: 8, moment }])).toBe(1)
  await saveInvoice(anInvoiceInput({ items: soldGoods(1) }))
  // The shelf goes from 8 to 7 by the count and to 6 by the sale. Taking the sale for a late one
  // would wrongly give that piece back.
  expect(await settleCounts()).toBe(0)
  expect(productNow()?.stock).toBe(6)
})
