/*
 * Checks what a purchase line shows under different grants, and that its unit cost is not rounded.
 * Each test opens a business with one purchase and hands Purchases the lines read from the
 * product's file, so the path from bill to line is tested too.
 */
import { render, screen } from '@testing-library/react-native'

import { aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { useProductFile } from '@/store/views/products'
import { Purchases } from './Purchases'

// The two grants work apart: seeing costs opens the bill but doesn't tell the supplier, and
// managing expenses tells the supplier but doesn't open the bill.
it.each([
  { who: 'a cashier', grants: {}, name: 'فاتورة شراء', buttons: 0 },
  { who: 'one who keeps the store', grants: { seeCost: true }, name: 'فاتورة شراء', buttons: 1 },
  { who: 'one who knows the suppliers', grants: { manageExpenses: true }, name: 'مورّد السكر', buttons: 0 },
])('names the supplier and opens the bill for $who as he may', async ({ grants, name, buttons }) => {
  const product = aProduct({ id: 'sugar' })
  await openTestBusiness({
    catalog: [product],
    suppliers: [aSupplier({ id: 's', name: 'مورّد السكر' })],
    purchases: [aPurchase({ supplierId: 's', items: [aPurchaseItem({ productId: 'sugar' })] })],
  })
  // The role changes before the lines are read and drawn, so both happen under the grants of the
  // case.
  await continueAs('cashier', { grants })
  render(<Purchases product={product} lines={useProductFile.read('sugar')?.purchases ?? []} />)
  expect(screen.getByText(name)).toBeTruthy()
  expect(screen.queryAllByRole('button')).toHaveLength(buttons)
})

it('shows all of the price that was typed, so that it comes to the total beside it', async () => {
  // With two decimals 1_125 would be written as 1.13 or 1.12, and 800 of those don't come to the
  // 900 that stands beside them. The third decimal has to show.
  const items = [aPurchaseItem({ productId: 'sugar', qty: 800, unitCost: 1_125, landedUnitCost: 1_125 })]
  const product = aProduct({ id: 'sugar' })
  await openTestBusiness({ catalog: [product], purchases: [aPurchase({ items })], settings: { decimals: 2 } })
  render(<Purchases product={product} lines={useProductFile.read('sugar')?.purchases ?? []} />)
  expect(screen.getByText(/800 × 1\.125 /)).toBeTruthy()
})
