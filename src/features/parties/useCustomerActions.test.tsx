/*
 * Renders the preview in a customer's row record and counts how often the word for his standing
 * appears.
 */
import { render, renderHook, screen } from '@testing-library/react-native'
import { View } from 'react-native'

import { aCustomer } from '@/core/sales/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useCustomerActions } from './useCustomerActions'

// Neither case has a debtor, so the credit decides. With 5,000 the word is both amount label and
// status, hence 2; with 0 there is no status, hence 1.
it.each([
  { credit: 5_000, says: 'رصيد له', times: 2 },
  { credit: 0, says: 'الحساب مسدَّد', times: 1 },
])('sums up a customer with a credit of $credit as $says', async ({ credit, says, times }) => {
  await openTestBusiness()
  const customer = aCustomer()
  const { result } = renderHook(useCustomerActions)
  render(<View>{result.current({ id: customer.id, name: customer.name, customer, credit })?.preview}</View>)
  // Beside the amount, and as his status.
  expect(screen.getAllByText(says)).toHaveLength(times)
})
