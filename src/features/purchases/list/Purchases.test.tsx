import { render, screen } from '@testing-library/react-native'

import { anExpense } from '@/core/money/testing/fixtures'
import { aPartyEntry, aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { Suppliers } from '@/features/parties/suppliers/Suppliers'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { Purchases } from './Purchases'

it('says what the suppliers are still owed after returns and payments, as their own page does', async () => {
  await openTestBusiness({
    suppliers: [aSupplier({ id: 'owed' }), aSupplier({ id: 'ahead' })],
    purchases: [
      aPurchase({ id: 'a', supplierId: 'owed', goodsTotal: 900_000, paid: 0 }),
      aPurchase({ id: 'b', supplierId: 'ahead', goodsTotal: 100_000, paid: 120_000 }),
    ],
    entries: [aPartyEntry({ party: 'supplier', partyId: 'owed', kind: 'bill', amount: -50_000 })],
    expenses: [anExpense({ supplierId: 'owed', amount: 500_000 })],
  })
  for (const page of [<Purchases key="purchases" />, <Suppliers key="suppliers" />]) {
    const { unmount } = render(page)
    expect(screen.getAllByText(/350/).length).toBeGreaterThan(0)
    unmount()
  }
})

it.each([
  { bill: 'was paid for later', paidLater: 500_000, isHinted: true },
  { bill: 'is as it was written', paidLater: 0, isHinted: false },
])('says why the figure is below what a bill left open, where the bill $bill', async (row) => {
  await openTestBusiness({
    suppliers: [aSupplier({ id: 'owed' })],
    purchases: [aPurchase({ supplierId: 'owed', goodsTotal: 900_000, paid: 0 })],
    expenses: row.paidLater ? [anExpense({ supplierId: 'owed', amount: row.paidLater })] : [],
  })
  render(<Purchases />)
  expect(screen.queryByText('بعد المرتجعات والدفعات') !== null).toBe(row.isHinted)
})
