/*
 * Opens a business with one sale, one return, one payment and the closing over them, then reads
 * the drawn page as a single text. The sums agree: 3,190,000 − 520,600 − 310,000 = 2,359,400
 * carried.
 */
import { render, screen } from '@testing-library/react-native'

import { aClosing, aCustomer, anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { ClosingDocument } from './ClosingDocument'

it('shows all that its sum is made of', async () => {
  const { id: customerId } = aCustomer()
  await openTestBusiness({
    customers: [aCustomer()],
    invoices: [
      anInvoice({ id: 'sale', customerId, total: 3_190_000 }),
      anInvoice({ id: 'return', customerId, type: 'return', total: 520_600 }),
    ],
    payments: [aPayment({ invoiceId: 'sale', amount: 310_000 })],
    closings: [
      aClosing({
        invoiceIds: ['sale', 'return'],
        totalSales: 3_190_000,
        totalReturns: 520_600,
        totalPaid: 310_000,
        carried: 2_359_400,
        serial: 1,
      }),
    ],
  })
  render(<ClosingDocument id="closing-1" />)
  // Without the `u` flag Arabic letters count as `\W` too. The closing `\D` keeps 310 from
  // matching the start of a longer number.
  expect(screen.root).toHaveTextContent(/المشتريات\W*3,190\W*الرواجع\W*520\.6\W*المدفوع\W*310\D/)
})
