/*
 * Checks against a test business that the picker finds a stored customer by part of his name,
 * without offering to open an account for the typed text.
 */
import { fireEventAsync, renderAsync, screen } from '@testing-library/react-native'

import { aCustomer } from '@/core/sales/testing/fixtures'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { ListCustomers } from './ListCustomers'

it('offers customers on record, and no name that is only typed', async () => {
  await openTestBusiness({ customers: [aCustomer({ name: 'مقهى النخلة' })] })
  await renderAsync(<ListCustomers list={aPriceList()} />)
  await fireEventAsync.press(screen.getByRole('button', { name: 'أضف زبونًا' }))
  await fireEventAsync.changeText(screen.getByPlaceholderText('ابحث بالاسم أو رقم الهاتف'), 'مقهى')
  expect(await screen.findByRole('button', { name: 'مقهى النخلة' })).toBeOnTheScreen()
  // Asked only after the search has shown its match, so the absence is not merely that of results
  // still to be drawn.
  expect(screen.queryByText('زبون جديد، يُفتح له حساب عند الحفظ')).toBeNull()
})
