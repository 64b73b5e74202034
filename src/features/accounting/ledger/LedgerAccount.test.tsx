/*
 * Renders the ledger page over a test business, once to see whom it locks out and once to delete a
 * transfer through the row menu.
 */
import { fireEventAsync, render, renderAsync, screen, waitFor } from '@testing-library/react-native'

import { ACCOUNT } from '@/core/money/chart'
import { aTransfer } from '@/core/money/testing/fixtures'
import * as alerts from '@/platform/device/alerts'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { RowMenuHost } from '@/ui/rows/menu'
import { LedgerAccount } from './LedgerAccount'

it.each([
  { accountId: 'cogs', isLocked: true },
  { accountId: 'cash', isLocked: false },
])('keeps from whoever may see no costs the account that tells them: $accountId', async (account) => {
  await openTestBusiness()
  // The accountant loses only the sight of costs, so it is the account that decides whether the
  // page is locked.
  await continueAs('accountant', { grants: { seeCost: false } })
  render(<LedgerAccount accountId={account.accountId} />)
  expect(screen.queryByText('هذه الشاشة ليست ضمن صلاحياتك') !== null).toBe(account.isLocked)
})

it('deletes a wrong transfer, and leaves those of a custody and of a deposit to their pages', async () => {
  // The alert is replaced so that the test can read its question and press its buttons.
  const showAlert = jest.spyOn(alerts, 'showAlert').mockImplementation()
  const fed = aTransfer({ id: 'fed', to: 'money:custody-1', custodyId: 'c', amount: 3_000 })
  const entrusted = aTransfer({ id: 'entrusted', from: ACCOUNT.leaseDeposits, to: 'cash' })
  await openTestBusiness({ transfers: [aTransfer({ id: 'wrong' }), fed, entrusted] })
  await continueAs('accountant')
  // The menu of a row is drawn by the host, which the page itself does not contain.
  await renderAsync(
    <>
      <LedgerAccount accountId="cash" />
      <RowMenuHost />
    </>,
  )
  // Of the three transfers, just the plain one may be a button.
  expect(screen.getAllByRole('button', { name: /تحويل من/ })).toHaveLength(1)

  await fireEventAsync.press(screen.getByRole('button', { name: /إلى المصرف/ }))
  await fireEventAsync.press(screen.getByRole('button', { name: 'حذف التحويل' }))
  const [question] = showAlert.mock.lastCall ?? []
  expect(question?.message).toContain('10')
  // The last button confirms. The deletion ends some time after the press, so the count is waited
  // for.
  question?.buttons?.at(-1)?.onPress?.()
  await waitFor(() => expect(getData().transfers).toHaveLength(2))
  expect(getData().transfers).toEqual(expect.arrayContaining([fed, entrusted]))
})
