/*
 * Runs followCosts on a test business and checks that it puts costs, totals and expiry days right
 * which phones wrote unseen by each other. Where records come in late, afterFirstLook starts the
 * follower, `seed` brings in the rows of another phone, and whenData waits for the correction
 * before the follower is stopped. Where the line was lost, the rows are written before the
 * follower starts, so its first look has to correct them.
 */
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchase } from '@/books/purchases/savePurchase'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { saveProduction } from '@/books/stock/production'
import { byId } from '@/core/records/lists'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import {
  aBatch,
  aProduct,
  aPurchase,
  aPurchaseItem,
  aPurchaseReturn,
  aRecipe,
  aStockMove,
} from '@/core/stock/testing/fixtures'
import { isoDay, isoTime } from '@/core/values/days'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { getData, storedRow, whenData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { followCosts } from './followCosts'
import { afterFirstLook } from './testing/afterFirstLook'

it('corrects a sale as soon as it comes in with a cost that was mistyped on its bill', async () => {
  // The bill once said 40,000 and now stands at 4,000. The late sale still carries the 40,000,
  // which this entry marks as a typing mistake.
  const mistypedCosts = [{ productId: 'product', cost: 40_000, correctedAt: isoTime() }]
  await openTestBusiness({
    catalog: [aProduct({ costAnchor: { qty: 10, cost: 4_000 } })],
    purchases: [aPurchase({ mistypedCosts })],
    // Whatever came into an empty list would be looked at.
    stockMoves: [aStockMove({ id: 'earlier', productId: 'other' })],
  })
  // Rows seeded before the first look would be corrected by that look, and the answer to a change
  // would go untested.
  const stop = await afterFirstLook(followCosts)
  // followCosts asks nothing about a change of `invoices`, so it is the stock move beside the sale
  // that calls for the work.
  await seed({
    invoices: [
      anInvoice({ id: 'late', items: [anInvoiceLine({ productId: 'product', costAtSale: 40_000 })] }),
    ],
    stockMoves: [
      aStockMove({
        qty: -1,
        reason: 'sale',
        invoiceId: 'late',
        date: '2024-05-02',
        createdAt: isoTime(),
        offline: true,
      }),
    ],
  })
  await whenData(({ invoices }) => invoices?.[0]?.items[0]?.costAtSale === 4_000, 20_000)
  stop()
  expect(getData()).toMatchObject({ invoices: [{ items: [{ costAtSale: 4_000 }] }] })
})

it('corrects a sale as soon as it comes in that was made just when another phone bought dearer goods', async () => {
  const goods = { date: isoDay(), createdAt: isoTime() }
  // Ten at 2,000 from the anchor and ten bought at 4,000 make 20 at an average of 3,000. The
  // cashier's phone had not seen the purchase and sells at 2,000.
  await openTestBusiness({
    catalog: [aProduct({ stock: 20, costPrice: 3_000, costAnchor: { qty: 10, cost: 2_000 } })],
    stockMoves: [aStockMove({ ...goods, qty: 10, unitCost: 4_000, device: 'owner' })],
  })
  const stop = await afterFirstLook(followCosts)
  // The time is taken anew so that the sale follows the purchase and the average of both applies
  // to it.
  const sold = { ...goods, createdAt: isoTime() }
  // This move is not marked as offline. It counts as late because its device is another than this
  // one.
  await seed({
    invoices: [
      anInvoice({ ...sold, id: 'late', items: [anInvoiceLine({ productId: 'product', costAtSale: 2_000 })] }),
    ],
    stockMoves: [
      aStockMove({ ...sold, id: 'sold', qty: -1, reason: 'sale', invoiceId: 'late', device: 'cashier' }),
    ],
  })
  await whenData(({ invoices }) => invoices?.[0]?.items[0]?.costAtSale === 3_000, 20_000)
  stop()
  expect(getData()).toMatchObject({ invoices: [{ items: [{ costAtSale: 3_000 }] }] })
})

it('gives goods the corrected price of their bill as soon as their return comes in', async () => {
  // The id stays the same, so the second call corrects the bill from 4,000 to 400 instead of
  // adding another.
  const billed = (unitCost: number) =>
    savePurchase(aPurchase({ id: 'bill', date: isoDay(), items: [aPurchaseItem({ qty: 10, unitCost })] }))
  await openTestBusiness({ catalog: [aProduct({ stock: 0, costPrice: 0 })] })
  await billed(4_000)
  await billed(400)
  const stop = await afterFirstLook(followCosts)
  const sentBack = { date: isoDay(), createdAt: isoTime() }
  // Names the line of the bill that the price came from, and the price as it was when the goods
  // went back. The bill has since changed to 400.
  const told = { purchaseId: 'bill', line: 0, currency: 'LYD', rate: 1, unitCost: 4_000 }
  const items = [{ productId: 'product', name: 'أرز', qty: 1, unitCost: 4_000, told }]
  const move = aStockMove({ ...sentBack, id: 'back-0', purchaseReturnId: 'back', qty: -1, unitCost: 4_000 })
  await seed({
    purchaseReturns: [aPurchaseReturn({ ...sentBack, id: 'back', items, total: 4_000 })],
    stockMoves: [{ ...move, offline: true }],
  })
  await whenData(({ purchaseReturns }) => purchaseReturns?.[0]?.total === 400, 9_000)
  stop()
  // The return's total and its stock move each hold the cost, so a correction of one alone would
  // leave them at odds.
  expect(storedRow('stockMoves', 'back-0')?.unitCost).toBe(400)
})

it('books what a sale lacks that comes in once its day is closed', async () => {
  // The sale of 2 May falls into the closed days, so its own cost has to stay as it is.
  await openTestBusiness({
    settings: { booksClosedThrough: '2024-05-31' },
    catalog: [aProduct({ costPrice: 4_000, costAnchor: { qty: 10, cost: 4_000 } })],
    stockMoves: [aStockMove({ id: 'found' })],
  })
  const stop = await afterFirstLook(followCosts)
  const sold = { date: '2024-05-02', createdAt: isoTime() }
  await seed({
    invoices: [
      anInvoice({ id: 'late', ...sold, items: [anInvoiceLine({ productId: 'product', costAtSale: 3_000 })] }),
    ],
    stockMoves: [aStockMove({ qty: -1, reason: 'sale', invoiceId: 'late', ...sold, offline: true })],
  })
  // The three are the move found at the start, the late sale, and the one that books the
  // difference.
  await whenData(({ stockMoves }) => stockMoves?.length === 3, 9_000)
  stop()
  // The sale took 3,000 for goods that cost 4,000, so 1,000 is booked on the first day after the
  // closed ones.
  expect(getData().stockMoves).toContainEqual(
    expect.objectContaining({ date: '2024-06-01', costSinceClosing: 1_000 }),
  )
})

it('costs what was baked once the cost of its flour comes in', async () => {
  const flour = aProduct({ id: 'flour', trackStock: false, costPrice: 0 })
  await openTestBusiness({
    catalog: [flour, aProduct({ id: 'bread', stock: 0, costPrice: 0, recipe: aRecipe({ flour: 1 }) })],
  })
  // The bread is baked while its flour costs 0, so it has no cost of its own yet.
  await saveProduction({ productId: 'bread', qty: 10 })
  const stop = await afterFirstLook(followCosts)
  // Only the flour's cost changes here, with no stock move. The question about `catalog` has to
  // notice it, and with one flour to a bread the 6,000 passes on whole.
  await seed({ catalog: [{ ...flour, costPrice: 6_000 }] })
  await whenData(({ catalog }) => byId(catalog).get('bread')?.costPrice === 6_000, 9_000)
  stop()
  expect(storedRow('catalog', 'bread')?.costPrice).toBe(6_000)
})

it('costs what was sold once the line is back without which its first bill was typed', async () => {
  await openTestBusiness({
    catalog: [aProduct({ trackStock: false, stock: 0, costPrice: 0 })],
    invoices: [anInvoice({ date: isoDay(), items: [anInvoiceLine({ productId: 'product' })] })],
  })
  await setDatabaseLine({ state: 'unreachable' })
  await savePurchase(aPurchase({ date: isoDay(), items: [aPurchaseItem({ unitCost: 6_000 })] }))
  // Without the line the bill is saved but the sale stays without a cost. This shows that the
  // later 6,000 comes from the follower's first look.
  expect(getData().invoices?.[0]?.items[0]?.costAtSale).toBeUndefined()
  await setDatabaseLine({ state: 'reachable' })
  const stop = await afterFirstLook(followCosts)
  stop()
  expect(getData().invoices?.[0]?.items[0]?.costAtSale).toBe(6_000)
})

// In the first row one bill goes from 40,000 to 50,000 and then to 4,000. In the second it is
// deleted, and another with the id `anew` is typed at 4,000.
it.each([
  { change: 'put right twice', goneId: undefined, costs: [50_000, 4_000] },
  { change: 'deleted and typed anew', goneId: 'bill', costs: [4_000] },
])('corrects what was sold once the line is back without which its bill was $change', async (row) => {
  const date = isoDay()
  const billed = (id: string, unitCost: number) =>
    savePurchase(aPurchase({ id, date, createdAt: undefined, items: [aPurchaseItem({ unitCost })] }))
  const sell = (costAtSale: number) =>
    saveInvoice(anInvoiceInput({ date, items: [anInvoiceLine({ productId: 'product', costAtSale })] }))
  await openTestBusiness({ catalog: [aProduct({ trackStock: false, stock: 0, costPrice: 1_000 })] })
  await billed('bill', 40_000)
  await sell(40_000)
  await setDatabaseLine({ state: 'unreachable' })
  if (row.goneId) await deletePurchase(row.goneId)
  for (const cost of row.costs) {
    await billed(row.goneId ? 'anew' : 'bill', cost)
    await sell(cost)
  }
  const costs = () => new Set(getData().invoices?.map(({ items }) => items[0]?.costAtSale))
  // Until the line is back each sale keeps the cost that it was made at: 40,000, 50,000 and 4,000
  // in the first row.
  expect(costs()).toEqual(new Set([40_000, ...row.costs]))
  await setDatabaseLine({ state: 'reachable' })
  const stop = await afterFirstLook(followCosts)
  stop()
  expect(costs()).toEqual(new Set([4_000]))
  // The array has to match in length too, so exactly one bill is left, and its `hadTold` is empty.
  expect(getData().purchases).toMatchObject([{ hadTold: [] }])
})

it('shows the day of the batch that expires first once another phone has written a later one over it', async () => {
  const rice = aProduct({ expiresAt: '2030-07-01' })
  // Three of the batch's four are left after the sale, so its day still counts for the product.
  await openTestBusiness({
    catalog: [rice],
    batches: [aBatch({ opening: 4, expiresAt: '2030-07-01' })],
    stockMoves: [aStockMove({ qty: -1, createdAt: isoTime(), offline: true })],
  })
  const stop = await afterFirstLook(followCosts)
  // Only the expiry day differs from the row before, so neither a new cost nor a stock move can
  // call for the work.
  await seed({ catalog: [{ ...rice, expiresAt: '2030-08-01' }] })
  await whenData(({ catalog }) => catalog?.[0]?.expiresAt === '2030-07-01', 9_000)
  stop()
  expect(storedRow('catalog', 'product')?.expiresAt).toBe('2030-07-01')
})
