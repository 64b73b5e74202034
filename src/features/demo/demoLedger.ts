/**
 * The books that every demo starts from: a shop for furniture and building materials. A kit changes none of their
 * records, but builds new ones.
 */
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { attendanceDevices, attendanceFixes, punches } from './base/attendance'
import { ago, inFirstMonth } from './base/calendar'
import { catalogAfter, categories, purchases } from './base/goods'
import { customers, employees, hrFiles, suppliers, workSchedules } from './base/people'
import { customerEntries, invoicesFor, paymentsOf, recurringInvoices } from './base/sales'
import {
  cheques,
  expenseSchedules,
  manualEntries,
  ownExpenses,
  payroll,
  projects,
  scheduledExpenses,
  trail,
} from './base/spending'
import type { DemoSeed } from './demoSeed'
import { closingOf } from './toolbox/closingOf'
import { rowIn } from './toolbox/rowIn'
import { at } from './toolbox/stamps'
import { tillShifts } from './toolbox/tillShifts'

/**
 * Each list that others are derived from is made once and handed on. The payments, the catalogue
 * and the closing all read the same `invoices`, and payroll reads the same `staff` that the books
 * hold, so the records agree with each other. A changed invoice therefore moves stock and payments
 * with it.
 */
export function demoLedger(): DemoSeed {
  const people = customers()
  const invoices = invoicesFor(people)
  const bought = purchases()
  const staff = employees()
  const schedules = expenseSchedules()
  // The counters name the next free number and are written by hand, so a new record may need its
  // counter raised. With `nextNumber` at 1050 the highest document may be 1049; with
  // `nextReceiptNumber` at 16 the highest receipt is 15. The test of the kits fails when one lags
  // behind.
  const books: DemoSeed = {
    settings: {
      ...DEFAULT_SETTINGS,
      onboarded: true,
      merchantName: 'معرض الركن الهادئ للأثاث ومواد البناء',
      merchantPhone: '0910000100',
      docAccent: '#2247c7',
      nextNumber: 1050,
      nextReceiptNumber: 16,
      nextPayoutNumber: 5,
      nextClosingNumber: 2,
      nextPurchaseNumber: 3,
      nextEntryNumber: 3,
      hr: { defaultScheduleId: 'sch-office' },
      // All goods were bought, and the first manual entry brings in the money.
      opening: { date: inFirstMonth(1), cash: 0, bank: 0, stock: 0 },
    },
    invoices,
    payments: paymentsOf(invoices),
    purchases: bought,
    catalog: catalogAfter(bought, invoices),
    customers: people,
    suppliers: suppliers(),
    categories: categories(),
    entries: customerEntries(),
    closings: [closingOf(rowIn(people, 'c-7'), invoices, ago(20))],
    recurring: recurringInvoices(),
    expenseSchedules: schedules,
    expenses: [...ownExpenses(), ...scheduledExpenses(schedules)],
    manualEntries: manualEntries(),
    cheques: cheques(),
    projects: projects(),
    trail: trail(),
    employees: staff,
    payroll: payroll(staff),
    hrFiles: hrFiles(),
    schedules: workSchedules(),
    punches: punches(),
    attendanceFixes: attendanceFixes(),
    attendanceDevices: attendanceDevices(),
  }
  // The shifts come last, because `tillShifts` is given the finished books. All three lie on past
  // days, from 9 to 21 o'clock, so none is open today and none reaches into the future, whatever
  // the hour at which the demo starts.
  const yesterday = ago(1)
  return {
    ...books,
    shifts: tillShifts(books, [
      { id: 'sh-1', open: at(ago(3), 9), close: at(ago(3), 21), float: 200 },
      { id: 'sh-2', open: at(ago(2), 9), close: at(ago(2), 21), float: 200, off: -5, note: 'فرق في الفكة' },
      { id: 'sh-3', open: at(yesterday, 9), close: at(yesterday, 21), float: 200 },
    ]),
  }
}
