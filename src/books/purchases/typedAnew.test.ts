import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { deletePurchase } from './deletePurchase'
import { savePurchaseReturn } from './purchaseReturns'
import { savePurchase } from './savePurchase'

const supplierId = 'supplier'
const pause = () => new Promise((resolve) => setTimeout(resolve, 5))
const buy = (id: string, qty: number, unitCost: number) => {
  const items = [aPurchaseItem({ productId: 'product', qty, unitCost, landedUnitCost: unitCost })]
  const total = qty * unitCost
  return savePurchase(
    aPurchase({ id, date: isoDay(), supplierId, items, goodsTotal: total, total, createdAt: undefined }),
  ).then(pause)
}

it('earns nothing by a bill that is typed anew at its right price, once some of it had gone back', async () => {
  await openTestBusiness({
    catalog: [aProduct({ id: 'product', stock: 0, costPrice: 0 })],
    suppliers: [aSupplier({ id: supplierId })],
  })
  await buy('a', 30, 8_000)
  await savePurchaseReturn({
    id: 'back',
    date: isoDay(),
    supplierId,
    items: [aPurchaseItem({ productId: 'product', qty: 6, unitCost: 8_000 })],
  }).then(pause)
  await buy('b', 12, 8_000)
  await deletePurchase('a').then(pause)
  await buy('anew', 30, 12_000)
  await expectStockToHold()
  const { stock = 0, costPrice = 0 } = productNow() ?? {}
  expect(Math.round(stock * costPrice)).toBe(384_000)
})
