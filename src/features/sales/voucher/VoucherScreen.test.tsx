import { renderAsync, screen } from '@testing-library/react-native'

import { anExpense } from '@/core/money/testing/fixtures'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { VoucherScreen } from './VoucherScreen'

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
