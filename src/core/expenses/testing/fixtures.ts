/** Complete recurring invoices and expenses, for tests that state only the fields they are about. */

import type { ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import type { RecurringInvoice } from '@/core/sales/recurring'

/**
 * Each call builds a new object, and `fields` is spread last so that it wins. The merge is
 * shallow: a given `lines` replaces the whole default list.
 */
export function aRecurringInvoice(fields: Partial<RecurringInvoice> = {}): RecurringInvoice {
  return {
    id: 'recurring-1',
    customerId: 'customer-1',
    customerName: 'سالم',
    cadence: 'monthly',
    dayOfMonth: 5,
    lines: [{ name: 'صيانة', qty: 1, unitPrice: 50_000 }],
    active: true,
    nextRunOn: '2025-01-05',
    ...fields,
  }
}

/**
 * Other tests spell out the id, name and unit set here, for example in "rx-rent-202502", so
 * changing a default breaks them. A field passed as undefined also replaces its default.
 */
export function anExpenseSchedule(fields: Partial<ExpenseSchedule> = {}): ExpenseSchedule {
  return {
    id: 'rent',
    name: 'إيجار',
    every: 'month',
    startsOn: '2025-01-10',
    amount: 500_000,
    method: 'bank',
    ...fields,
  }
}
