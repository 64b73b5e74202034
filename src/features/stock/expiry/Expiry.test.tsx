/*
 * Renders the expiry page for a test business and checks that the picker for the warning time
 * shows only where the batches module is on.
 */
import { render, screen } from '@testing-library/react-native'

import { aBatch, aProduct } from '@/core/stock/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { Expiry } from './Expiry'

it.each([
  { days: 'keeps expiry days', modules: ['batches'], says: 'لا شيء قارب على الانتهاء', pickers: 1 },
  { days: 'keeps none any more', modules: [], says: 'لا تواريخ انتهاء بعد', pickers: 0 },
])('offers a time of warning only to a business that $days', async ({ modules, says, pickers }) => {
  // Both cases store the same batch with a far-off day, so the list is empty in each and only the
  // modules differ.
  await openTestBusiness({
    settings: { businessType: 'retail', modules },
    catalog: [aProduct({ stock: 2 })],
    batches: [aBatch({ opening: 2, expiresAt: '2099-12-31' })],
  })
  render(<Expiry />)
  expect(screen.getByText(says)).toBeOnTheScreen()
  expect(screen.queryAllByRole('button', { name: /^التنبيه قبل الانتهاء/ })).toHaveLength(pickers)
})
