/*
 * Renders one SupplierRow and checks that the phone still shows when contact and city fill the
 * subtitle.
 */
import { render, screen } from '@testing-library/react-native'

import { aSupplier } from '@/core/sales/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { SupplierRow } from './SupplierRow'

it('shows the phone of a supplier also where his contact and city are known', async () => {
  await openTestBusiness()
  const supplier = aSupplier({ contactName: 'منير', city: 'مصراتة', phone: '0912345678' })
  render(<SupplierRow item={{ supplier, balance: 5_000 }} record={{ title: supplier.name }} />)
  // The balance of 5,000 is above zero, so the word for what the business owes stands before
  // contact and city.
  expect(screen.getByText('علينا · منير · مصراتة')).toBeOnTheScreen()
  expect(screen.getByText(/0912345678/)).toBeOnTheScreen()
})
