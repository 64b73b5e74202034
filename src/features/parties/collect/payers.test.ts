/*
 * Checks the two orders of `payersAmong`: by debt without a search, and as found with one.
 */
import { aCustomer } from '@/core/sales/testing/fixtures'
import { payersAmong } from './payers'

const debtor = (customerId: string | undefined, remaining: number) => ({
  customerId,
  customerName: 'سالم',
  remaining,
  invoiceCount: 1,
  overdue: false,
})

/**
 * The debt without an account is the largest, so it would lead if it were not dropped; the two of
 * 5 show that ties keep their order.
 */
const debtors = [debtor('late', 5), debtor(undefined, 99), debtor('in-time', 5), debtor('large', 8)]

it('lists the largest debt first, equal ones as they came, and none without an account', () => {
  expect(payersAmong(debtors).map(({ id }) => id)).toEqual(['large', 'late', 'in-time'])
})

it('keeps the order of a search, also for those who owe nothing', () => {
  const found = [aCustomer({ id: 'settled' }), aCustomer({ id: 'large' })]
  expect(payersAmong(debtors, found).map(({ owed }) => owed)).toEqual([0, 8])
})
