import { render, screen } from '@testing-library/react-native'

import { aRecurringInvoice } from '@/core/expenses/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { ComingRunsPanel } from './ComingRunsPanel'

const today = isoDay()

it.each([
  { run: 'of today', nextRunOn: today, closedThrough: undefined, chips: ['اليوم'] },
  { run: 'of a closed day', nextRunOn: today, closedThrough: today, chips: ['لن تُنشأ'] },
  { run: 'still to come', nextRunOn: addDays(today, 1), closedThrough: today, chips: [] },
])('marks a run $run with $chips', async ({ nextRunOn, closedThrough, chips }) => {
  const settings = { booksClosedThrough: closedThrough }
  await openTestBusiness({ settings, recurring: [aRecurringInvoice({ nextRunOn })] })
  render(<ComingRunsPanel />)
  expect(screen.getByText('الفوترة الدورية القادمة')).toBeOnTheScreen()
  const shown = screen.queryAllByText(/^(اليوم|لن تُنشأ)$/)
  expect(shown.map(({ props }) => props.children)).toEqual(chips)
})
