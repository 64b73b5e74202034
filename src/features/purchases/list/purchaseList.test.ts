/*
 * Checks which of three bills a typed text finds, each result written as the joined ids in list
 * order.
 */
import { aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { searchPurchases } from './purchaseList'

const bills = [
  aPurchase({
    id: 'a',
    serial: 12,
    supplierId: 'renamed',
    supplierName: 'شركة الواحة',
    goodsTotal: 100_000,
    paid: 120_000,
  }),
  aPurchase({ id: 'b', serial: 120, supplierRef: 'INV-٧', items: [aPurchaseItem({ name: 'أرز أبيض' })] }),
  aPurchase({ id: 'c', serial: 4, supplierRef: '712' }),
]

// The text 12 finds a by its whole serial and c by a part of 712, but not b, whose serial 120
// would have to match whole.
it.each([
  { text: ' ', found: 'abc' },
  { text: '12', found: 'ac' },
  { text: '١٢٠', found: 'b' },
  { text: 'inv-7', found: 'b' },
  { text: 'الواحه', found: 'a' },
  { text: 'السلام', found: 'a' },
  { text: 'ارز ابيض', found: 'b' },
])('finds "$text"', ({ text, found }) => {
  expect(
    searchPurchases(bills, text, [aSupplier({ id: 'renamed', name: 'شركة السلام' })])
      .map(({ id }) => id)
      .join(''),
  ).toBe(found)
})
