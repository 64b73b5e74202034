/*
 * Renders the reports page on small businesses whose books are dated today and reads the totals
 * and hints off the screen. The amounts go in as thousandths and are shown in whole units, so
 * 750,500 appears as 750.5. The business is opened before the page is rendered. Between them the
 * cases cover what adds to the expenses, what lowers them and what counts as sales.
 */
import { fireEventAsync, renderAsync, screen } from '@testing-library/react-native'

import { anExpense, aShift } from '@/core/money/testing/fixtures'
import { anInvoice, aPartyEntry } from '@/core/sales/testing/fixtures'
import { aPayrollEntry } from '@/core/staff/testing/fixtures'
import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { isoDay, isoTime } from '@/core/values/days'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { Reports } from './Reports'

// 750.5 of expenses, 1,000 of salaries and a drawer short by 30 make 1,780.5. The salary counts in
// full, and the 100 deducted from it isn't taken off.
it('counts salaries and what a drawer lacked among the expenses, as the income statement does', async () => {
  const date = isoDay()
  await openTestBusiness({
    expenses: [anExpense({ date, amount: 750_500 })],
    payroll: [aPayrollEntry({ date, amount: 1_000_000, deducted: 100_000 })],
    shifts: [aShift({ openedAt: isoTime(), closedAt: isoTime(), variance: -30_000 })],
  })
  await renderAsync(<Reports />)
  expect(screen.getByText(/1,780\.5/)).toBeTruthy()
  expect(screen.getByText(/^منها رواتب 1,000 .*، وبنود أخرى 30 /)).toBeTruthy()
})

// Four pieces at 20 each make 80 either way. Found, they are named as a gain set against the
// expenses; lacking, they are a loss and come before the salaries of 30.
it.each([
  { found: 4, hint: /^منها رواتب 30 .*بعد زيادة في المخزون 80 / },
  { found: -4, hint: /^منها خسائر مخزون 80 .*ورواتب 30 / },
])('names what a count that found $found did to the expenses', async ({ found: qty, hint }) => {
  const date = isoDay()
  await openTestBusiness({
    catalog: [aProduct({ stock: 4 })],
    stockMoves: [aStockMove({ date, reason: 'count', qty, unitCost: 20_000 })],
    payroll: [aPayrollEntry({ date, amount: 30_000 })],
  })
  await renderAsync(<Reports />)
  expect(screen.getByText(hint)).toBeTruthy()
})

// The gain is entered as a negative amount and lowers the expenses: 1,200 - 160 = 1,040. Without
// it in the hint, the salaries alone would exceed the total.
it('names what a rate of exchange gained, so that the parts add up', async () => {
  const date = isoDay()
  await openTestBusiness({
    payroll: [aPayrollEntry({ date, amount: 1_200_000 })],
    entries: [aPartyEntry({ party: 'supplier', kind: 'fx', date, amount: -160_000 })],
  })
  await renderAsync(<Reports />)
  expect(screen.getByText(/1,040/)).toBeTruthy()
  expect(screen.getByText(/^منها رواتب 1,200 .*، بعد ربح من فروق الصرف 160 /)).toBeTruthy()
})

// Earlier sales count net of their returns, 2,345 - 45 = 2,300, and today's invoice of 100 brings
// the total to 2,400.
it('counts the sales from before the books began, until they are switched off', async () => {
  const date = isoDay()
  await openTestBusiness({
    invoices: [anInvoice({ date, total: 100_000 })],
    priorSales: [{ id: `d-${date}`, period: 'day', date, sales: 2_345_000, returns: 45_000 }],
  })
  await renderAsync(<Reports />)
  expect(screen.getByText(/2,400/)).toBeTruthy()
  expect(screen.getByText(/منها المبيعات المرحّلة 2,300 /)).toBeTruthy()

  // With the switch off, both the joint total and the hint must go. They are looked up with
  // queryByText, since getByText would throw when nothing is found.
  await fireEventAsync.press(screen.getByRole('switch', { name: 'يشمل المبيعات المرحّلة' }))
  expect(screen.queryByText(/2,400/)).toBeNull()
  expect(screen.queryByText(/منها/)).toBeNull()
})
