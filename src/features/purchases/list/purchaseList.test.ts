import { aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { openOnBill, searchPurchases } from './purchaseList'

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

it('tells what is open in both currencies, and when the foreign payment is an estimate', () => {
  const bill = { currency: 'USD', rate: 4, goodsTotal: 2_000_000, owedForeign: 500_000, paid: 1_000_000 }
  expect(openOnBill(aPurchase(bill))).toEqual({ home: 1_000_000, foreign: 250_000, isEstimated: true })
  expect(openOnBill(aPurchase({ paid: 10_000 }))).toEqual({ home: 0, foreign: 0, isEstimated: false })
})
