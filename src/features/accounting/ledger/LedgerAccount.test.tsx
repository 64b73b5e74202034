import { render, screen } from '@testing-library/react-native'

import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { LedgerAccount } from './LedgerAccount'

it.each([
  { accountId: 'cogs', isLocked: true },
  { accountId: 'cash', isLocked: false },
])('keeps from whoever may see no costs the account that tells them: $accountId', async (account) => {
  await openTestBusiness()
  await continueAs('accountant', { grants: { seeCost: false } })
  render(<LedgerAccount accountId={account.accountId} />)
  expect(screen.queryByText('هذه الشاشة ليست ضمن صلاحياتك') !== null).toBe(account.isLocked)
})
