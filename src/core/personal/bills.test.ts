/*
 * Follows a bill from its rhythm to its due days, its state and the words shown for it, then to
 * the lists and reminders built on them. The current day is passed in as a fixed value, so the
 * results don't depend on the clock.
 */
import { aPersonalBill, aPersonalTxn } from '@/core/personal/testing/fixtures'
import { addDays } from '@/core/values/days'
import {
  billDueDay,
  billDueWords,
  billProblem,
  billReminderInputs,
  billView,
  SKIPPED_DAYS_KEPT,
  upcomingBills,
} from './bills'

const today = '2024-05-10'

// With `remindDays` 0 even tomorrow is not yet soon. An end day cuts off later due days but leaves
// 5 May owed, while skipping the only due day before the end leaves nothing to pay.
it.each([
  { bill: {}, view: { state: 'today', dueIn: 0 }, words: 'تستحق اليوم' },
  {
    bill: {},
    paid: today,
    view: { state: 'upcoming', next: '2024-06-10', lastPaid: today },
    words: 'تستحق بعد 31 يومًا',
  },
  { bill: { startOn: '2024-05-11', remindDays: 0 }, view: { state: 'upcoming' }, words: 'تستحق غدًا' },
  { bill: { startOn: '2024-05-12' }, view: { state: 'soon' }, words: 'تستحق بعد يومين' },
  { bill: { startOn: '2024-04-29' }, view: { state: 'overdue', dueIn: -11 }, words: 'تأخرت 11 يومًا' },
  { bill: { startOn: '2024-05-05', endOn: '2024-06-04' }, view: { state: 'overdue' }, words: 'تأخرت 5 أيام' },
  { bill: { endOn: '2024-06-09', skipped: [today] }, view: { state: 'ended' }, words: 'منتهية' },
  {
    bill: { startOn: '2024-01-01', active: false },
    view: { state: 'stopped', overdue: [] },
    words: 'موقوفة',
  },
])('sees $bill as $view', ({ bill, paid, view, words }) => {
  // Where a row gives no `paid`, the payment carries no due day and settles nothing.
  const seen = billView(aPersonalBill(bill), [aPersonalTxn({ billId: 'rent', billDue: paid })], today)
  expect(seen).toMatchObject(view)
  expect(billDueWords(seen)).toBe(words)
})

// Of 53 missed months the latest 12 stay, and `next` is the oldest of those, not the first one
// missed.
it('shows the last twelve of many missed days', () => {
  const { overdue, next } = billView(aPersonalBill({ startOn: '2020-01-01' }), [], today)
  expect([overdue.length, next, overdue.at(-1)]).toEqual([12, '2023-06-01', '2024-05-01'])
})

// The bill starts 25 weeks back. A full list of 24 skips reaches back 24 weeks, and the week
// before counts as dropped from it, so today is next. With 23 the list is not full, and the first
// week is still owed.
it.each([
  { stored: SKIPPED_DAYS_KEPT, next: today },
  { stored: SKIPPED_DAYS_KEPT - 1, next: addDays(today, -7 * 25) },
])('takes days before $stored stored skips as skipped only when the list is full', ({ stored, next }) => {
  const skipped = Array.from({ length: stored }, (_, at) => addDays(today, -7 * (stored - at)))
  const bill = aPersonalBill({ rhythm: 'weekly', startOn: addDays(today, -7 * 25), skipped })
  expect(billView(bill, [], today).next).toBe(next)
})

it('returns to the 31st after a short month', () => {
  // Each step counts from the start day: a month added to 29 February would give 29 March instead.
  expect([1, 2].map((step) => billDueDay('2024-01-31', 'monthly', step))).toEqual([
    '2024-02-29',
    '2024-03-31',
  ])
  expect(billDueDay('2024-01-31', 'quarterly', 1)).toBe('2024-04-30')
  expect(billDueDay('2024-02-29', 'yearly', 4)).toBe('2028-02-29')
})

it('lists and reminds of running bills only', () => {
  const bills = [
    aPersonalBill({ id: 'far', startOn: '2024-06-10' }),
    aPersonalBill({ id: 'near', startOn: '2024-06-09' }),
    aPersonalBill({ id: 'late', startOn: '2024-05-01' }),
    aPersonalBill({ id: 'stopped', active: false }),
  ]
  // The window of 30 days includes its last day: 9 June is in, 10 June is out. It has no lower
  // bound, so late bills stay in.
  expect(upcomingBills(bills, [], today).map(({ bill }) => bill.id)).toEqual(['late', 'near'])
  expect(billReminderInputs(bills.slice(2), [], today)).toEqual([
    { billId: 'late', name: 'الإيجار', due: '2024-05-01', remindDays: 3, amount: '800 د.ل' },
  ])
})

// A bill may end on its first due day, which makes it fall due just once.
it.each([
  { input: { endOn: today }, problem: null },
  { input: { amount: 0 }, problem: 'اكتب المبلغ المعتاد.' },
  { input: { startOn: '' }, problem: 'اختر تاريخ الاستحقاق الأول.' },
  { input: { endOn: '2024-05-09' }, problem: 'تاريخ الانتهاء قبل أول استحقاق.' },
  { input: { currency: 'XOF' }, problem: 'اختر العملة.' },
])('answers $input with $problem', ({ input, problem }) => {
  expect(billProblem(aPersonalBill(input))).toBe(problem)
})
