/*
 * Draws the whole issuing page for a customer with one invoice and an opening balance, reads the
 * sums, presses the button and checks the stored closing. The opening balance is an entry and not
 * a document, so it stays outside what is gathered.
 */
import { fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { aCustomer, anInvoice, aPartyEntry } from '@/core/sales/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import * as leaving from '@/ui/page/useLeaveQuestion'
import { NewClosing } from './NewClosing'

// It asks the navigation, and there is none around a single screen.
jest.spyOn(leaving, 'useLeaveQuestion').mockReturnValue(() => {})

it('says what the customer owes besides what is gathered', async () => {
  const { id } = aCustomer()
  await openTestBusiness({
    customers: [aCustomer()],
    invoices: [anInvoice({ customerId: id, total: 2_000_000 })],
    entries: [aPartyEntry({ kind: 'opening', amount: 4_800_000 })],
  })
  await renderAsync(<NewClosing customerId={id} />)
  expect(screen.root).toHaveTextContent(/المتبقي عليه\W*2,000\D*4,800\W.*الحساب كله\W*6,800\W/)
  await fireEventAsync.press(screen.getByText('أصدر ورحّل المتبقي'))
  // Only the invoice is carried, while the account is 2,000,000 + 4,800,000 = 6,800,000.
  const issued = { carried: 2_000_000, account: 6_800_000, paymentIds: [] }
  // Saving runs on after the press, hence the waiting. The array must also match in length, so a
  // second closing would fail.
  await waitFor(() => expect(getData().closings).toMatchObject([issued]))
})
