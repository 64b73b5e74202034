import { renderAsync, screen } from '@testing-library/react-native'

import { anExpense } from '@/core/money/testing/fixtures'
import { aPayrollEntry } from '@/core/staff/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { Reports } from './Reports'

it('counts the salaries among the expenses, as the income statement does', async () => {
  const date = isoDay()
  await openTestBusiness({
    expenses: [anExpense({ date, amount: 750_500 })],
    payroll: [aPayrollEntry({ date, amount: 1_000_000, deducted: 100_000 })],
  })
  await renderAsync(<Reports />)
  expect(screen.getByText(/1,750\.5/)).toBeTruthy()
  expect(screen.getByText(/رواتب وعمولات وغيرها 1,000 /)).toBeTruthy()
})
