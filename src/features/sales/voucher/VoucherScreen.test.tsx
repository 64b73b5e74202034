/*
 * Renders the voucher screen over a test business and checks who may see a voucher, and what
 * deleting or moving its money does to the books. The router is mocked where a test leaves the
 * page, so navigation is checked by the address it was given. Alerts are answered by hand through
 * openAlerts, because a deletion waits for its question.
 */
import { act, fireEventAsync, renderAsync, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'

import { aCheque, anExpense } from '@/core/money/testing/fixtures'
import { aCustomer, anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { openAlerts } from '@/platform/device/alerts'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { VoucherScreen } from './VoucherScreen'

// The accountant's missing expense gets the "not found" page, while the cashier is refused even
// though the expense exists.
it.each([
  { role: 'accountant', id: 'rent', shown: '#4', hidden: 'لا صلاحية' },
  { role: 'accountant', id: 'gone', shown: 'هذا المصروف غير موجود', hidden: 'المبلغ المدفوع' },
  { role: 'cashier', id: 'rent', shown: 'لا صلاحية', hidden: 'المبلغ المدفوع' },
] as const)('shows the $role who asks for the expense $id "$shown"', async ({ role, id, shown, hidden }) => {
  await openTestBusiness({ expenses: [anExpense({ id: 'rent', payoutNumber: 4 })] })
  await continueAs(role)
  await renderAsync(<VoucherScreen kind="expense" id={id} />)

  expect(screen.getByText(shown)).toBeTruthy()
  expect(screen.queryByText(hidden)).toBeNull()
})

it('lets a wrong payment to a supplier be deleted from its voucher', async () => {
  const back = jest.spyOn(router, 'replace').mockImplementation()
  // With no page to go back to, leaving falls to the fallback address given to goBack, which
  // arrives through router.replace.
  jest.spyOn(router, 'canGoBack').mockReturnValue(false)
  await openTestBusiness({ expenses: [anExpense({ id: 'wrong', supplierId: 's' })] })
  await renderAsync(<VoucherScreen kind="expense" id="wrong" />)
  expect(screen.getByRole('button', { name: 'تعديل المصروف' })).toBeTruthy()
  await fireEventAsync.press(screen.getByRole('button', { name: 'حذف' }))
  const [question] = openAlerts()
  // The last button of the question is the one that confirms. Answering runs inside act so that
  // the state changes it sets off are applied before the next check.
  await act(async () => question?.answer(question.buttons.at(-1)))
  await waitFor(() => expect(back).toHaveBeenCalledWith('/expenses'))
  expect(getData().expenses).toEqual([])
})

it('gives a payment to the customer who has truly paid, and shows his receipt', async () => {
  const shown = jest.spyOn(router, 'replace').mockImplementation()
  await openTestBusiness({
    customers: [aCustomer(), aCustomer({ id: 'right', name: 'هدى' })],
    invoices: [anInvoice()],
    payments: [aPayment({ id: 'paid' })],
  })
  await renderAsync(<VoucherScreen kind="payment" id="paid" />)
  await fireEventAsync.press(screen.getByRole('button', { name: 'انقلها إلى زبون آخر' }))
  await fireEventAsync.press(await screen.findByRole('button', { name: 'هدى' }))
  // The payment moves under its old id, but as a group, so the page changes address from "payment"
  // to "group".
  const params = { kind: 'group', id: 'paid' }
  await waitFor(() => expect(shown).toHaveBeenCalledWith({ pathname: '/voucher/[kind]/[id]', params }))
  // On the new account the money is an entry rather than a payment of an invoice, and money
  // received is negative there.
  expect(getData().entries).toMatchObject([{ id: 'paid', partyId: 'right', amount: -10_000 }])
})

describe('a cheque for more than was owed, which the bank sends back after it was cleared', () => {
  // The cheque brought 25,000: 20,000 settles the invoice and the other 5,000 stands on the
  // account. The shared groupId makes them one voucher, and the cheque itself points only to the
  // payment.
  const cleared = {
    customers: [aCustomer()],
    invoices: [anInvoice({ total: 20_000 })],
    payments: [aPayment({ id: 'owed', amount: 20_000, groupId: 'cheque-money' })],
    entries: [aPartyEntry({ id: 'more', amount: -5_000, groupId: 'cheque-money' })],
    cheques: [aCheque({ status: 'cleared', paymentId: 'owed', partyId: 'customer-1' })],
  }

  it('is a promise again once its money was deleted, the part on the account included', async () => {
    jest.spyOn(router, 'canGoBack').mockReturnValue(false)
    jest.spyOn(router, 'replace').mockImplementation()
    await openTestBusiness(cleared)
    await renderAsync(<VoucherScreen kind="group" id="cheque-money" />)
    await fireEventAsync.press(screen.getByRole('button', { name: 'حذف الدفعة' }))
    const [question] = openAlerts()
    await act(async () => question?.answer(question.buttons.at(-1)))
    // The entry is waited for because the deletion is asynchronous; the payment and the cheque are
    // then checked against the same books.
    await waitFor(() => expect(getData().entries).toEqual([]))
    expect(getData().payments).toEqual([])
    expect(getData().cheques).toMatchObject([{ status: 'pending' }])
  })

  it('is not for a cashier to delete', async () => {
    await openTestBusiness(cleared)
    await continueAs('cashier')
    await renderAsync(<VoucherScreen kind="group" id="cheque-money" />)
    expect(screen.getByText('إيصال قبض')).toBeTruthy()
    expect(screen.queryByRole('button', { name: 'حذف الدفعة' })).toBeNull()
  })
})
