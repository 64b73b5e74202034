/*
 * Renders one schedule row against a freshly opened test business and checks what it shows. The
 * table gives the same `lastInvoiceId` with and without its invoice in the store, so the link
 * count depends on the record alone.
 */
import { render, screen } from '@testing-library/react-native'

import { aRecurringInvoice } from '@/core/expenses/testing/fixtures'
import { anInvoice } from '@/core/sales/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { ScheduleRow } from './ScheduleRow'

it.each([
  { last: 'is there', invoices: [anInvoice({ id: 'last' })], links: 1 },
  { last: 'was deleted', invoices: [], links: 0 },
])('leads to its last invoice where that $last', async ({ invoices, links }) => {
  await openTestBusiness({ invoices })
  const schedule = aRecurringInvoice({ lastInvoiceId: 'last' })
  render(<ScheduleRow schedule={schedule} total={undefined} onEdit={undefined} />)
  expect(screen.queryAllByText('آخر فاتورة')).toHaveLength(links)
})

it('says how to come by an invoice that the closed period holds back', async () => {
  const schedule = aRecurringInvoice()
  // Closing the books through the run's own day is enough: that day counts as closed, and the row
  // then names it.
  await openTestBusiness({ settings: { booksClosedThrough: schedule.nextRunOn } })
  render(<ScheduleRow schedule={schedule} total={undefined} onEdit={undefined} />)
  expect(screen.getByText(/فاتورة 05\/01\/2025 افتح الفترة/)).toBeOnTheScreen()
})
