import { fireEvent, render, screen } from '@testing-library/react-native'

import { aCustomer, anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { DeleteMany } from './DeleteMany'

const BOOKS = {
  customers: [aCustomer({ id: 'c', name: 'سالم' })],
  invoices: [anInvoice({ id: 'i', customerId: 'c' })],
  payments: [aPayment({ id: 'p', invoiceId: 'i' })],
}

const deletion = () => screen.queryByRole('button', { name: /^حذف/ })
const choices = () => screen.getAllByRole('checkbox')

it("starts with all of a customer's record for the owner", async () => {
  await openTestBusiness(BOOKS)
  render(<DeleteMany scope="customer" ids={['c']} startsChosen />)
  expect(choices()).toHaveLength(3)
  expect(deletion()).toHaveAccessibleName('حذف 3 مستندات')
})

it('offers an accountant the payments alone, and takes none of them unasked', async () => {
  await openTestBusiness(BOOKS)
  await continueAs('accountant')
  render(<DeleteMany scope="customer" ids={['c']} startsChosen />)
  expect(choices()).toHaveLength(1)
  expect(deletion()).toBeNull()

  fireEvent.press(choices()[0] as never)
  expect(deletion()).toHaveAccessibleName('حذف مستند واحد')
})
