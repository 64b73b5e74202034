import { render, screen } from '@testing-library/react-native'

import { anExpense } from '@/core/money/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { MoneyDoneCard } from './MoneyDoneCard'

it('warns before the voucher is printed where this phone prints onto a pad', async () => {
  const stationery = { a4: { enabled: true, imageAssetId: 'scan', tableRules: false } }
  await openTestBusiness({ settings: { paper: 'a4', stationery }, expenses: [anExpense({ id: 'paid' })] })
  render(<MoneyDoneCard record={{ kind: 'expense', expenseId: 'paid' }} onClose={jest.fn()} />)
  expect(screen.getByText('طباعة إيصال الصرف')).toBeOnTheScreen()
  expect(screen.getByText(/لن تُطبع الترويسة والشعار/)).toBeOnTheScreen()
})
