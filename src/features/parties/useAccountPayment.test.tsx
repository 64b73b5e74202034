/*
 * Checks which payment method useAccountPayment starts with when a cheque is being cleared,
 * depending on the methods the business offers.
 */
import { renderHook } from '@testing-library/react-native'

import { aCheque } from '@/core/money/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useAccountPayment } from './useAccountPayment'

// The cheque method wins where it is offered, otherwise the first offered one that reaches the
// bank. Card does not count as such, so the last row falls back to cash.
it.each([
  { offered: ['cash', 'bank', 'cheque'], method: 'cheque' },
  { offered: ['cash', 'card', 'bank'], method: 'bank' },
  { offered: ['cash', 'card'], method: 'cash' },
])('takes the money of a cheque through the bank where $offered are offered, by $method', async (row) => {
  const paymentMethods = ['cash', 'card', 'bank', 'cheque'].map((id) => ({
    id,
    label: id,
    hidden: !row.offered.includes(id),
  }))
  await openTestBusiness({ settings: { paymentMethods, bankAccounts: [{ id: 'account', name: 'الوحدة' }] } })
  const terms = { customerId: 'c', owed: 0, cheque: aCheque(), onDone: jest.fn() }
  const { tender } = renderHook(() => useAccountPayment(terms)).result.current
  // The bank account is filled in only with a method that goes through the bank.
  expect(tender).toMatchObject({
    method: row.method,
    bankAccountId: row.method === 'cash' ? undefined : 'account',
  })
})
