/*
 * Renders the arrivals page over a small test business and checks two edge cases: a card return
 * with no sale beside it, and the taking back of a settlement that covered the last pending
 * payment.
 */
import { fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { aSettlement } from '@/core/money/testing/fixtures'
import { anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { openAlerts } from '@/platform/device/alerts'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { Arrived } from './Arrived'

it('tells what is to come of a refund, when all that was sold by card has arrived', async () => {
  // The one payment belongs to a return, so a row is pending while the summary counts no sale.
  await openTestBusiness({
    invoices: [anInvoice({ id: 'back', type: 'return' })],
    payments: [aPayment({ invoiceId: 'back', method: 'card' })],
  })
  await renderAsync(<Arrived />)
  expect(screen.getByText('رواجع، تُخصم من المبلغ القادم.')).toBeTruthy()
})

it('takes an earlier arrival back, though nothing else is on the way', async () => {
  await openTestBusiness({
    invoices: [anInvoice()],
    payments: [aPayment({ method: 'card' })],
    settlements: [
      aSettlement({ id: 'card', date: '2024-05-08', gross: 10_000, fee: 100, paymentIds: ['payment-1'] }),
      aSettlement({ id: 'app', date: '2024-05-09', rail: 'app:fast' }),
    ],
  })
  await renderAsync(<Arrived />)
  // Gross 10,000 less fee 100 leaves 9,900 thousandths, hence 9.9 in the label.
  await fireEventAsync.press(screen.getByRole('button', { name: /^تراجع عن استلام 9.9 .*08\/05\/2024$/ }))
  // The last button of the alert is the one that deletes.
  openAlerts()[0]?.buttons.at(-1)?.onPress?.()
  await waitFor(() => expect(getData().settlements).toMatchObject([{ id: 'app' }]))
  expect(screen.getByRole('button', { name: 'أكّد الاستلام' })).toBeTruthy()
})
