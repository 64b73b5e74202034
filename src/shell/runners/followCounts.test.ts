/*
 * Checks that followCounts brings stock in step when sales, counts and bakings reach this device
 * out of order.
 */
import { newProducts } from '@/books/catalogue/newProducts'
import { savePurchase } from '@/books/purchases/savePurchase'
import { saveCount } from '@/books/stock/adjustments'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aStockMove } from '@/core/stock/testing/fixtures'
import { isoDay, isoTime } from '@/core/values/days'
import { getData, whenData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { followCounts } from './followCounts'
import { afterFirstLook } from './testing/afterFirstLook'

it('corrects a count as soon as an older sale comes in', async () => {
  // Makes the random part of the delay 0, so the work runs two seconds after it is called for.
  jest.spyOn(Math, 'random').mockReturnValue(0)
  // Taken before the count is saved, which makes the late sale older than the count.
  const createdAt = isoTime()
  await openTestBusiness({ catalog: [aProduct({ stock: 10 })] })
  await saveCount([{ productId: 'product', counted: 8 }])
  const stop = followCounts()
  // The count of 8 already lacked the two pieces sold. The other phone took them off again and
  // sent 6, so the stock has to return to 8.
  await seed({
    stockMoves: [
      aStockMove({ id: 'late', qty: -2, reason: 'sale', device: 'other', offline: true, createdAt }),
    ],
    catalog: [aProduct({ stock: 6 })],
  })
  await whenData(({ catalog }) => catalog?.[0]?.stock === 8, 20_000)
  stop()
  expect(getData()).toMatchObject({ catalog: [{ stock: 8 }] })
})

it('counts what a phone has sold or baked that had not heard of the first bill, as soon as it comes in', async () => {
  await openTestBusiness({ catalog: [aProduct({ trackStock: false, stock: 0, costPrice: 0 })] })
  const items = [aPurchaseItem({ qty: 10, unitCost: 1_500 })]
  await savePurchase({ ...aPurchase({ date: isoDay(), items }), newProducts: newProducts([]) })
  const stop = await afterFirstLook(followCounts)
  const soldOffline = (qty: number) =>
    seed({
      invoices: [anInvoice({ date: isoDay(), items: [anInvoiceLine({ productId: 'product', qty })] })],
    })
  // No stock move comes with this sale, so the question about `invoices` has to find it. Ten
  // bought less two leaves 8.
  await soldOffline(2)
  await whenData(({ invoices }) => invoices?.[0]?.items[0]?.costAtSale === 1_500, 20_000)
  expect(getData()).toMatchObject({ catalog: [{ stock: 8 }] })
  // The same where it is edited there.
  await soldOffline(5)
  // The edited sale replaces the first: ten less five is 5, not 8 less five.
  await whenData(({ catalog }) => catalog?.[0]?.stock === 5, 20_000)
  // The baking used four pieces that its phone did not count, which takes the stock from 5 to 1.
  const uncounted = [{ productId: 'product', qty: 4, cost: 1_500 }]
  const run = { productionId: 'run', productId: 'bread', date: isoDay(), uncounted }
  await seed({ stockMoves: [aStockMove({ id: 'made', qty: 8, reason: 'purchase', ...run })] })
  await whenData(({ catalog }) => catalog?.[0]?.stock === 1, 20_000)
  stop()
  expect(getData()).toMatchObject({ catalog: [{ stock: 1 }] })
})
