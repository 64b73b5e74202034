/*
 * Checks what the panel of coming runs shows for each schedule: its chip, its amount and the name
 * of its customer. Each test opens a business holding just the schedules it needs and reads the
 * rendered text. Dates are reckoned from the current day, so the cases do not age.
 */
import { render, screen } from '@testing-library/react-native'

import { aRecurringInvoice } from '@/core/expenses/testing/fixtures'
import { NO_ROWS } from '@/core/records/lists'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { aLease, aPriceList } from '@/core/trade/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { ComingRunsPanel } from './ComingRunsPanel'

const today = isoDay()

// A run on a closed day shows only that it will not be written, even when it falls today. With the
// books closed through today, a run tomorrow is marked with nothing.
it.each([
  { run: 'of today', nextRunOn: today, closedThrough: undefined, chips: ['اليوم'] },
  { run: 'of a closed day', nextRunOn: today, closedThrough: today, chips: ['لن تُنشأ'] },
  { run: 'still to come', nextRunOn: addDays(today, 1), closedThrough: today, chips: [] },
])('marks a run $run with $chips', async ({ nextRunOn, closedThrough, chips }) => {
  const settings = { booksClosedThrough: closedThrough }
  await openTestBusiness({
    settings,
    customers: [aCustomer()],
    recurring: [aRecurringInvoice({ nextRunOn })],
  })
  render(<ComingRunsPanel />)
  expect(screen.getByText('الفوترة الدورية القادمة')).toBeOnTheScreen()
  // Anchored at both ends, so only a text that is exactly one of the chips is counted, and an
  // empty list proves that there is none.
  const shown = screen.queryAllByText(/^(اليوم|لن تُنشأ)$/)
  expect(shown.map(({ props }) => props.children)).toEqual(chips)
})

// The customer's list price of 7,000 with 5% tax makes 7,350, shown as 7.35. With a lease present,
// the line's own price of 10,000 stands instead of the list price.
it.each([
  { row: 'a schedule at what it will bill', leases: NO_ROWS, shown: '7.35' },
  { row: 'a rent as it stands', leases: [aLease()], shown: '10' },
])('shows $row', async ({ leases, shown }) => {
  await openTestBusiness({
    customers: [aCustomer()],
    catalog: [aProduct({ salePrice: 10_000 })],
    priceLists: [aPriceList({ kind: 'customer', customerId: 'customer-1', prices: { product: 7_000 } })],
    leases,
    recurring: [
      aRecurringInvoice({
        id: 'lease-1',
        lines: [{ productId: 'product', name: 'أرز', qty: 1, unitPrice: 10_000 }],
        taxRate: 5,
      }),
    ],
  })
  render(<ComingRunsPanel />)
  // The word boundaries keep a figure from matching inside a longer run of digits.
  expect(screen.getByText(new RegExp(`\\b${shown}\\b`))).toBeOnTheScreen()
})

it('names customers as they are called now, and leaves out who was deleted', async () => {
  // Three cases: a customer since renamed, one who is no longer stored, and a name typed without
  // any customer.
  const recurring = [
    aRecurringInvoice(),
    aRecurringInvoice({ id: 'orphan', customerId: 'gone', customerName: 'محذوف' }),
    aRecurringInvoice({ id: 'typed', customerId: undefined, customerName: 'عابر' }),
  ]
  await openTestBusiness({ customers: [aCustomer({ name: 'شركة سالم' })], recurring })
  render(<ComingRunsPanel />)
  expect(screen.getByText('شركة سالم')).toBeOnTheScreen()
  expect(screen.getByText('عابر')).toBeOnTheScreen()
  expect(screen.queryByText('محذوف')).toBeNull()
})
