/*
 * Renders the card of a customer whose renewal is due on 1 June 2024 and counts the warnings on
 * it. Books closed to 31 May leave that day open, so none is expected; closed to 30 June they
 * cover it, so one is.
 */
import { renderAsync, screen } from '@testing-library/react-native'

import { aRecurringInvoice } from '@/core/expenses/testing/fixtures'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aSubscription } from '@/core/trade/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { MemberSubCard } from './MemberSubCard'

it.each([
  { closed: '2024-05-31', warnings: 0 },
  { closed: '2024-06-30', warnings: 1 },
])('warns $warnings times of a renewal in June where the books are closed to $closed', async (row) => {
  await openTestBusiness({
    settings: { modules: ['memberships'], booksClosedThrough: row.closed },
    customers: [aCustomer()],
    memberSubs: [aSubscription({ recurringId: 'renewal' })],
    recurring: [aRecurringInvoice({ id: 'renewal', nextRunOn: '2024-06-01' })],
  })
  await renderAsync(<MemberSubCard customerId="customer-1" />)
  expect(screen.getByRole('switch', { checked: true })).toBeTruthy()
  // The query form gives an empty list where nothing matches, which the case of 0 warnings needs.
  expect(screen.queryAllByText('لن تُنشأ')).toHaveLength(row.warnings)
})
