/*
 * Checks that open cheques are made known wherever the same money could be asked for or entered
 * twice. The first test renders two pages that list a customer's cheques; the second types
 * payments on the customer's and the supplier's page and reads the hint below. Both run against a
 * test business, with the real screens.
 */
import { fireEvent, render, screen } from '@testing-library/react-native'

import { router } from 'expo-router'

import { aCheque } from '@/core/money/testing/fixtures'
import { aCustomer, anInvoice, aSupplier } from '@/core/sales/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { Collections } from './collect/Collections'
import { CustomerScreen } from './customer/CustomerScreen'
import { SupplierScreen } from './supplier/SupplierScreen'

it.each([
  { where: "its customer's page", page: <CustomerScreen id="c" opening={{}} /> },
  { where: "the collector's list", page: <Collections /> },
])('names a cheque on $where until it is cleared', async ({ page }) => {
  // Spread into each cheque first, so that the last one can replace `partyId` with another
  // customer's.
  const his = { kind: 'received', partyType: 'customer', partyId: 'c' } as const
  await openTestBusiness({
    settings: { modules: ['collections'] },
    customers: [aCustomer({ id: 'c' })],
    invoices: [anInvoice({ customerId: 'c', total: 50_000 })],
    cheques: [
      aCheque({ ...his, id: 'in hand', amount: 50_000 }),
      aCheque({ ...his, id: 'cleared', amount: 60_000, status: 'cleared' }),
      aCheque({ ...his, id: "another's", amount: 70_000, partyId: 'other' }),
    ],
  })
  render(page)
  // Of three cheques one is left: the second drops out by its status, the third by its party.
  expect(screen.getAllByText(/^صك مقبوض/)).toHaveLength(1)
  // The pattern ends after 50, so it does not depend on how the thousands are written.
  expect(screen.getByText(/^صك مقبوض معلّق: 50/)).toBeTruthy()
})

it.each([
  { kind: 'received', page: <CustomerScreen id="c" opening={{ pay: '1' }} /> },
  { kind: 'issued', page: <SupplierScreen id="s" opening={{ pay: '1' }} /> },
] as const)(
  'tells of a payment by a $kind cheque that it may be one still open, or belong among those',
  async ({ kind, page }) => {
    // Opens a fresh business whose only payment method is the given one, which makes it the method
    // of the payment form.
    const open = async (method: string) => {
      await openTestBusiness({
        customers: [aCustomer({ id: 'c' })],
        suppliers: [aSupplier({ id: 's' })],
        cheques: [aCheque({ kind, partyId: kind === 'issued' ? 's' : 'c', amount: 100_000 })],
        settings: { paymentMethods: [{ id: method, label: method }] },
      })
      return render(page)
    }
    const type = (amount: string) => fireEvent.changeText(screen.getByLabelText(/^المبلغ الم/), amount)
    const warning = () => screen.queryByText(/^في سجلّك صك .* معلّق بـ 100/)
    const advice = () => screen.queryByText(/^إن كان الصك ليوم لاحق فسجّله في «الصكوك»/)
    // Keeps the press from navigating and records where it would have led.
    const push = jest.spyOn(router, 'push').mockImplementation()

    const { unmount } = await open('cheque')
    // The open cheque is 100,000 in stored units and reads as 100, so 90 matches no cheque and
    // only the advice for a later cheque shows.
    type('90')
    expect(warning()).toBeNull()
    expect(advice()).toBeOnTheScreen()
    fireEvent.press(screen.getByRole('button', { name: 'سجّل الصك' }))
    // The typed amount travels along as decimal text, not in stored units.
    const begun = { kind, partyId: kind === 'issued' ? 's' : 'c', amount: '90' }
    expect(push).toHaveBeenCalledWith({ pathname: '/cheques', params: begun })
    // Now the amount equals the open cheque's, and the warning takes the place of the advice.
    type('100')
    expect(warning()).toBeOnTheScreen()
    expect(advice()).toBeNull()
    // The first page must go, or the queries would find its texts next to those of the second.
    unmount()
    await open('cash')
    type('100')
    // The expression is null only when both texts are absent: in cash, even an equal amount says
    // nothing about a cheque.
    expect(warning() ?? advice()).toBeNull()
  },
)
