/*
 * Drives the whole customer screen against a test business, from pressing buttons to what is
 * stored. Two tests follow a cheque from the opening parameters to its payment, and two check that
 * the account sheets obey the member's rights, also when these change while a sheet is open.
 */
import { act, fireEvent, fireEventAsync, render, screen, waitFor } from '@testing-library/react-native'

import { aCheque } from '@/core/money/testing/fixtures'
import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { rosterRowPath } from '@/platform/local/access/member'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { useCustomerLedger } from '@/store/views/parties'
import { CustomerScreen } from './CustomerScreen'

// The opening parameter still names the cheque after it is cleared, so the next payment must not
// be tied to it again.
it('takes the next payment by itself once the cheque that it was opened for is cleared', async () => {
  const cheque = aCheque({ id: 'his', partyId: 'customer-1', amount: 80_000 })
  await openTestBusiness({ customers: [aCustomer()], cheques: [cheque] })
  render(<CustomerScreen id="customer-1" opening={{ cheque: 'his' }} />)
  await fireEventAsync.press(screen.getByText('تأكيد صرف الصك'))
  await fireEventAsync.press(await screen.findByText('تم'))

  await fireEventAsync.press(screen.getByText('تسجيل دفعة'))
  await fireEventAsync.changeText(screen.getByLabelText(/^المبلغ المستلَم/), '20')
  await fireEventAsync.press(screen.getByText('تأكيد الدفعة'))
  // He has no invoices, so both payments stand in his favour. The cheque gives 80,000 and the
  // typed 20 is stored as 20,000, hence -100,000.
  await waitFor(() => expect(useCustomerLedger.read('customer-1')?.owed).toBe(-100_000))
})

it('clears a cheque for what it says, into the bank account that he chooses', async () => {
  const bankAccounts = [
    { id: 'first', name: 'الوحدة' },
    { id: 'second', name: 'الجمهورية' },
  ]
  // The debt of 390,000 is larger than the cheque of 300,000 on purpose: a payment that took the
  // whole debt would show in the amount.
  await openTestBusiness({
    customers: [aCustomer()],
    invoices: [anInvoice({ total: 390_000 })],
    cheques: [aCheque({ id: 'his', partyId: 'customer-1', amount: 300_000 })],
    settings: { bankAccounts },
  })
  render(<CustomerScreen id="customer-1" opening={{ cheque: 'his' }} />)
  // A cheque fixes its own amount, so neither the amount field nor the shortcut for the full debt
  // may be there.
  expect(screen.queryByLabelText(/^المبلغ المستلَم/)).toBeNull()
  expect(screen.queryByText(/^المستحق كاملًا/)).toBeNull()

  // The first account is chosen beforehand. Taking the second proves that the choice itself is
  // stored.
  fireEvent.press(screen.getByRole('button', { name: 'إلى أي حساب: الوحدة' }))
  fireEvent.press(screen.getByText('الجمهورية'))
  await fireEventAsync.press(screen.getByText('تأكيد صرف الصك'))
  await waitFor(() =>
    expect(getData().payments).toMatchObject([
      { amount: 300_000, method: 'cheque', bankAccountId: 'second' },
    ]),
  )
})

it('offers to keep his money for him only whoever may take payments', async () => {
  await openTestBusiness({ customers: [aCustomer()] })
  // Takes away one right and keeps the role, so the correction sheet still opens and only the way
  // that receives money is missing.
  await continueAs('accountant', { grants: { managePayments: false } })
  render(<CustomerScreen id="customer-1" opening={{}} />)
  await fireEventAsync.press(screen.getByLabelText('المزيد'))
  await fireEventAsync.press(screen.getByText('تسوية الحساب'))
  // Seen first, so that the absence checked next cannot come from a sheet that never opened.
  expect(screen.getByText('خصم / إسقاط')).toBeOnTheScreen()
  expect(screen.queryByText('أمانة عنده')).toBeNull()
})

it('closes a correction once he has lost the right to it', async () => {
  const { shop } = await openTestBusiness({ customers: [aCustomer()] })
  const { uid } = await continueAs('manager')
  render(<CustomerScreen id="customer-1" opening={{}} />)
  await fireEventAsync.press(screen.getByLabelText('المزيد'))
  await fireEventAsync.press(screen.getByText('تسوية الحساب'))
  expect(screen.getByText('خصم / إسقاط')).toBeOnTheScreen()
  // Writes the roster row past the access rules, as if someone else had changed his role while the
  // sheet was open. `act` lets the screen take in the change.
  await act(() =>
    privilegedDb.transact((documents) =>
      documents.set(rosterRowPath(shop, uid), { role: 'cashier' }, { merge: true }),
    ),
  )
  // The sheet has to go without a press, once the new role has reached the screen.
  await waitFor(() => expect(screen.queryByText('خصم / إسقاط')).toBeNull())
})
