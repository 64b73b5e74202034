import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { nextMoment } from '@/books/testing/nextMoment'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { deletePurchase } from './deletePurchase'
import { savePurchaseReturn } from './purchaseReturns'
import { savePurchase } from './savePurchase'

async function buy(id: string, qty: number, unitCost: number, supplierId = 'supplier') {
  const items = [aPurchaseItem({ productId: 'product', qty, unitCost, landedUnitCost: unitCost })]
  const total = qty * unitCost
  const bill = aPurchase({ id, date: isoDay(), supplierId, items, goodsTotal: total, total })
  await savePurchase({ ...bill, createdAt: undefined })
  await nextMoment()
}

/** Six pieces at 8 dinars go back, of which a bill of 30 had told the price. */
async function sendBack() {
  const items = [aPurchaseItem({ productId: 'product', qty: 6, unitCost: 8_000 })]
  await savePurchaseReturn({ id: 'back', date: isoDay(), supplierId: 'supplier', items })
  await nextMoment()
}

beforeEach(() =>
  openTestBusiness({
    catalog: [aProduct({ id: 'product', stock: 0, costPrice: 0 })],
    suppliers: [aSupplier({ id: 'supplier' }), aSupplier({ id: 'another', name: 'آخر' })],
  }),
)

const worthOfShelf = () => Math.round((productNow()?.stock ?? 0) * (productNow()?.costPrice ?? 0))
const owed = () => -(balancesOf(journalOfLedger(getData())).get('payable') ?? 0)
const returned = () => getData().purchaseReturns?.map(({ supplierId, total }) => [supplierId, total])

it.each([
  { at: 'its right price', unitCost: 12_000, supplierId: 'supplier' },
  { at: 'its price, for the right supplier', unitCost: 8_000, supplierId: 'another' },
])('takes along what had gone back of a deleted bill where it is typed anew at $at', async (anew) => {
  await buy('bill', 30, 8_000)
  await sendBack()
  await buy('next', 12, 8_000)
  await deletePurchase('bill')
  await nextMoment()
  await buy('anew', 30, anew.unitCost, anew.supplierId)
  await expectStockToHold()
  expect(returned()).toEqual([[anew.supplierId, 6 * anew.unitCost]])
  const worth = 24 * anew.unitCost + 12 * 8_000
  expect([worthOfShelf(), owed()]).toEqual([worth, worth])
})

it('leaves what went back at its price where other goods are bought after a bill that was typed twice', async () => {
  await buy('bill', 30, 8_000)
  await buy('twice', 30, 8_000)
  await sendBack()
  await deletePurchase('twice')
  await nextMoment()
  await buy('next', 10, 12_000)
  await expectStockToHold()
  expect(returned()).toEqual([['supplier', 48_000]])
  expect([worthOfShelf(), owed()]).toEqual([312_000, 312_000])
})
