import { renderAsync, screen } from '@testing-library/react-native'

import { anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { Arrived } from './Arrived'

it('tells what is to come of a refund, when all that was sold by card has arrived', async () => {
  await openTestBusiness({
    invoices: [anInvoice({ id: 'back', type: 'return' })],
    payments: [aPayment({ invoiceId: 'back', method: 'card' })],
  })
  await renderAsync(<Arrived />)
  expect(screen.getByText('رواجع، تُخصم من المبلغ القادم.')).toBeTruthy()
})
