/*
 * Deletes a purchase and saves a similar one under a new id, to see whether the later one is taken
 * for the same bill or for another. Each case runs saves, returns, deletions and shifts on a test
 * business, then reads the outcome from the store, the stock and the journal. Taken for the same
 * bill, it draws the goods sent back to its own supplier and cost, and its payment does not leave
 * the drawer that is open now. Otherwise the return stays as it was, or the money is paid again.
 * The deletion has to come before the bill that is compared with it.
 */
import { saveProduct } from '@/books/catalogue/saveProduct'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { nextMoment } from '@/books/testing/nextMoment'
import { closeShift, openShift } from '@/books/till/shifts'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import type { Purchase } from '@/core/purchases/purchase'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { shiftCount } from '@/core/till/drawer'
import { addDays, isoDay } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { keptJournal } from '@/store/views/kept/journal'
import { requireUid } from '@/store/writes/paths'
import { deletePurchase } from './deletePurchase'
import { savePurchaseReturn } from './purchaseReturns'
import { savePurchase } from './savePurchase'

/**
 * Whatever is in `fields` wins over the values worked out here, so a case can set another
 * supplier, day, payment or list of lines.
 */
async function buy(id: string, qty: number, unitCost: number, fields: Partial<Purchase> = {}) {
  const items = [aPurchaseItem({ productId: 'product', qty, unitCost, landedUnitCost: unitCost })]
  const total = qty * unitCost
  const bill = aPurchase({ id, date: isoDay(), method: 'cash', items, goodsTotal: total, total, ...fields })
  // savePurchase keeps a serial that it is handed and takes the next number only where there is
  // none.
  await savePurchase({ ...bill, createdAt: undefined, serial: undefined })
  await nextMoment()
}

/** Six pieces at 8 dinars go back, of which a bill of 30 had told the price. */
async function sendBack() {
  const items = [aPurchaseItem({ productId: 'product', qty: 6, unitCost: 8_000 })]
  await savePurchaseReturn({ id: 'back', date: isoDay(), supplierId: 'supplier', items })
  await nextMoment()
}

// Stock and cost begin at zero, so all worth on the shelf comes from the bills of the case itself.
beforeEach(() =>
  openTestBusiness({
    catalog: [aProduct({ id: 'product', stock: 0, costPrice: 0 })],
    suppliers: [aSupplier({ id: 'supplier' }), aSupplier({ id: 'another', name: 'آخر' })],
  }),
)

/**
 * Rounded only after multiplying, as an average cost need not be whole: 36 pieces worth 384,000
 * cost 10,666.67 each.
 */
const worthOfShelf = () => Math.round((productNow()?.stock ?? 0) * (productNow()?.costPrice ?? 0))
/**
 * What is owed is a credit and stands below zero in the journal, hence the sign. It covers both
 * suppliers together.
 */
const owed = () => -(balancesOf(journalOfLedger(getData())).get('payable') ?? 0)
const inOpenDrawer = () => {
  const { shifts = [] } = getData()
  const open = shifts.find(({ closedAt }) => !closedAt)
  return open && shiftCount(keptJournal(getData()), shifts, open).expected
}
const returned = () => getData().purchaseReturns?.map(({ supplierId, total }) => [supplierId, total])

// Of 30 pieces 24 stay, beside 12 of the next bill. At 12,000 the return becomes 72,000 and the
// shelf 288,000 + 96,000 = 384,000. Nothing is paid here, so the debt must equal the shelf even
// where the supplier changes.
it.each([
  { at: 'its right price', unitCost: 12_000, supplierId: 'supplier' },
  { at: 'its price, for the right supplier', unitCost: 8_000, supplierId: 'another' },
])('takes along what had gone back of a deleted bill where it is typed anew at $at', async (anew) => {
  await buy('bill', 30, 8_000)
  await sendBack()
  await buy('next', 12, 8_000)
  await deletePurchase('bill')
  await nextMoment()
  await buy('anew', 30, anew.unitCost, { supplierId: anew.supplierId })
  await expectStockToHold()
  expect(returned()).toEqual([[anew.supplierId, 6 * anew.unitCost]])
  const worth = 24 * anew.unitCost + 12 * 8_000
  expect([worthOfShelf(), owed()]).toEqual([worth, worth])
})

// The third bill has the supplier of the first, but the return was made while the second stood. It
// must still be found and pass to the third bill's supplier, at 48,000.
it('takes along what had gone back of the last one, where a bill is typed anew a second time', async () => {
  await buy('bill', 30, 8_000, { supplierId: 'another' })
  await deletePurchase('bill')
  await nextMoment()
  await buy('second', 30, 8_000)
  await sendBack()
  await deletePurchase('second')
  await nextMoment()
  await buy('third', 30, 8_000, { supplierId: 'another' })
  expect(returned()).toEqual([['another', 48_000]])
  expect([worthOfShelf(), owed()]).toEqual([24 * 8_000, 24 * 8_000])
})

// The return keeps its supplier and its 48,000. After the doubled bill 24 old pieces remain, and
// with 10 at 12,000 that makes 312,000. In the other case 9 − 6 = 3 remain, and with 10 at 8,000
// that makes 104,000.
it.each([
  { other: 'at another price, after a bill that was typed twice', isTwice: true, unitCost: 12_000 },
  { other: 'from another supplier', unitCost: 8_000, supplierId: 'another' },
])('leaves what went back of a deleted bill where other goods come $other', async (given) => {
  const { isTwice = false, unitCost, supplierId = 'supplier' } = given
  await buy('bill', 30, 8_000)
  if (isTwice) await buy('twice', 30, 8_000)
  else await buy('other', 9, 8_000)
  await sendBack()
  await deletePurchase(isTwice ? 'twice' : 'bill')
  await nextMoment()
  await buy('next', 10, unitCost, { supplierId })
  await expectStockToHold()
  expect(returned()).toEqual([['supplier', 48_000]])
  const worth = (isTwice ? 24 : 3) * 8_000 + 10 * unitCost
  expect([worthOfShelf(), owed()]).toEqual([worth, worth])
})

it.each([
  { goods: 'at the price of their last bill' },
  { goods: 'that nobody counts', product: { trackStock: false, costPrice: 7_000 } },
  { goods: 'that got another cost by hand since', typedCost: 8_500 },
  { goods: 'of a bill that was typed anew before', isTwice: true },
  { goods: 'of a bill of yesterday', date: addDays(isoDay(), -1) },
])('is paid once for goods $goods, though the drawer was counted since', async (given) => {
  // The new bill is always dated today, so the case of yesterday also changes the day.
  const { product, typedCost, isTwice, date = isoDay() } = given
  const [stored = aProduct()] = getData().catalog ?? []
  if (product) await seed({ catalog: [{ ...stored, ...product }] })
  const shiftId = await openShift({ by: requireUid(), float: 500_000 })
  await buy('last', 10, 8_000, { date: addDays(date, -1) })
  const pay = (id: string, supplierId: string, fields?: Partial<Purchase>) =>
    buy(id, 12, 8_000, { supplierId, paid: 96_000, ...fields })
  await pay('bill', 'supplier', { date })
  if (isTwice) {
    await deletePurchase('bill')
    await pay('again', 'supplier')
  }
  await closeShift(shiftId, 404_000, 404_000)
  await nextMoment()
  await openShift({ by: requireUid(), float: 404_000 })
  if (typedCost) await saveProduct({ id: stored.id, name: stored.name, costPrice: typedCost })
  await deletePurchase(isTwice ? 'again' : 'bill')
  await pay('anew', 'another')
  // The 96,000 left the first drawer, 500,000 to 404,000. Taken for another bill, the new one
  // would leave 308,000 here.
  expect(inOpenDrawer()).toBe(404_000)
})

// Quantity and price agree and only the names differ, so 30,000 is paid a second time: 470,000
// becomes 440,000.
it('is another bill where only the number of things agrees that are no products', async () => {
  const shiftId = await openShift({ by: requireUid(), float: 500_000 })
  const pay = async (id: string, name: string) => {
    const items = [{ name, qty: 1, unitCost: 30_000, landedUnitCost: 30_000 }]
    await buy(id, 1, 30_000, { items, paid: 30_000 })
  }
  await pay('bill', 'شحن')
  await closeShift(shiftId, 470_000, 470_000)
  await nextMoment()
  await openShift({ by: requireUid(), float: 470_000 })
  await deletePurchase('bill')
  await pay('other', 'كراسي')
  expect(inOpenDrawer()).toBe(440_000)
})

// The last bill equals the deleted one in quantity and price, yet it pays its own 80,000, from
// 324,000 down to 244,000, since the goods had already come on an earlier bill that still stands.
it('is another bill where those goods came again before the deleted one, which had been typed twice', async () => {
  const yesterday = { date: addDays(isoDay(), -1), paid: 80_000 }
  const shiftId = await openShift({ by: requireUid(), float: 500_000 })
  await buy('right', 12, 8_000, { ...yesterday, paid: 96_000 })
  await buy('twice', 10, 8_000, yesterday)
  await closeShift(shiftId, 324_000, 324_000)
  await nextMoment()
  await openShift({ by: requireUid(), float: 324_000 })
  await deletePurchase('twice')
  await buy('next', 10, 8_000, { paid: 80_000 })
  expect(inOpenDrawer()).toBe(244_000)
})
