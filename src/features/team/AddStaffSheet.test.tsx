/*
 * Walks the form for new staff from a refused phone number to an invite, with the real components
 * on the in-app device server. The accounts are written straight into its database first, so the
 * refusal comes from stored data and not from a mock.
 */
import { fireEvent, render, screen, waitFor } from '@testing-library/react-native'

import { saveAccount } from '@/platform/local/accounts/account'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { addToRoster } from '@/platform/local/service/businesses'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { AddStaffSheet } from './AddStaffSheet'

it("offers an invite to somebody whose number is another business's", async () => {
  await openTestBusiness()
  await privilegedDb.transact((documents) => {
    // The stored number is +218912345678 and the form is given 0912345678. The refusal depends on
    // both being read as one number.
    const { uid } = saveAccount(documents, { uid: 'khaled', phone: '+218912345678', staffOnly: true })
    addToRoster(documents, 'elsewhere', { uid, role: 'cashier' })
  })

  const onClose = jest.fn()
  render(<AddStaffSheet roles={['cashier', 'accountant']} onAdded={jest.fn()} onClose={onClose} />)
  fireEvent.changeText(screen.getByLabelText('الاسم'), 'خالد')
  fireEvent.changeText(screen.getByLabelText('رقم الهاتف'), '0912345678')
  fireEvent.press(screen.getByText('أضف الموظف'))
  fireEvent.press(await screen.findByText('أنشئ له رمز دعوة'))
  // 0/1 is uses over maxUses as InviteRow prints them.
  expect(await screen.findByText(/^بائع · 0\/1/)).toBeTruthy()
  expect(screen.getByLabelText('أرسل الرمز')).toBeTruthy()

  // He is invited, so nothing typed is lost. The sheet stays while it is still saving.
  await waitFor(() => {
    fireEvent.press(screen.getByRole('button', { name: 'إغلاق' }))
    expect(onClose).toHaveBeenCalledTimes(1)
  })
})
