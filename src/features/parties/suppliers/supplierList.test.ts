/*
 * Checks the order, the total and the search of the supplier list on four suppliers, with balances
 * above, at and below zero.
 */
import { aSupplier } from '@/core/sales/testing/fixtures'
import { searchSupplierItems, supplierItems, totalOwed } from './supplierList'

const suppliers = [
  aSupplier({ id: 'ahead', name: 'أ' }),
  aSupplier({ id: 'settled', name: 'ب', whatsapp: '091-209 9999' }),
  aSupplier({ id: 'little', name: 'ج' }),
  aSupplier({ id: 'much', name: 'د' }),
]
/**
 * 'settled' has no entry in the map, so his balance becomes 0 and he lands between 'little' and
 * 'ahead'.
 */
const items = supplierItems(
  suppliers,
  new Map([
    ['ahead', -30_000],
    ['little', 20_000],
    ['much', 500_000],
  ]),
)

it('begins with the largest debt and ends with what was paid ahead, which lowers no debt', () => {
  expect(items.map(({ supplier }) => supplier.id)).toEqual(['much', 'little', 'settled', 'ahead'])
  // 500,000 + 20,000. Were the -30,000 of 'ahead' counted, it would be 490,000.
  expect(totalOwed(items)).toBe(520_000)
})

it('finds a supplier by his WhatsApp number, and everybody for blanks', () => {
  // Blanks and dashes do not count: 09120 begins 0912099999.
  expect(searchSupplierItems(items, '0912 0').map(({ supplier }) => supplier.id)).toEqual(['settled'])
  // The same array comes back, not a copy.
  expect(searchSupplierItems(items, '  ')).toBe(items)
})
