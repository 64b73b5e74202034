/*
 * Receives one size of a newly saved style as a purchase, then checks the bill, the stock and the
 * cost that follow from it, and the refusals for a missing supplier or style.
 */
import { expectStockToHold } from '@/books/stock/testing/laws'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { productNow } from '@/store/views/kept/products'
import { receiveSizeRun } from './receiveSizeRun'
import { saveStyle } from './saveStyle'

beforeEach(() => openTestBusiness())

it('puts the pieces on the shelf at their cost, once however often it is pressed', async () => {
  const shirt = { name: 'قميص', sizes: ['S', 'M'], colours: [], price: 50_000 }
  const { id: styleId, created } = await saveStyle(shirt)
  const [small = '', medium = ''] = created
  const receipt = { givenId: 'bill', styleId, cells: [{ productId: medium, qty: 3 }], unitCost: 20_000 }
  // Both calls carry the id `bill`, so one purchase stands and the stock is 3, not 6.
  await Promise.all([receiveSizeRun(receipt), receiveSizeRun(receipt)])
  expect(getData().purchases).toMatchObject([{ id: 'bill', serial: 1, note: 'استلام بالمقاسات: قميص' }])
  expect(productNow(medium)).toMatchObject({ stock: 3, costPrice: 20_000 })
  expect(productNow(small)).toMatchObject({ stock: 0 })
  await expectStockToHold()
  // Supplier and style are looked up before the purchase is saved, so these are refused although
  // `bill` is stored already.
  await expect(receiveSizeRun({ ...receipt, supplierId: 'gone' })).rejects.toThrow('هذا المورّد غير موجود.')
  await expect(receiveSizeRun({ ...receipt, styleId: 'gone' })).rejects.toThrow('هذا الصنف غير موجود.')
})
