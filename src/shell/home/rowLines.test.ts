/*
 * Pins down the short Arabic lines under the rows of the home, with a fixed day so that the
 * results don't depend on the clock.
 */
import type { DebtorRow } from '@/core/parties/debtors'
import { anInvoice } from '@/core/sales/testing/fixtures'
import { debtorLine, dueWords, occupancyWords, quoteLine } from './rowLines'

const TODAY = '2026-03-10'

// Lateness is told only when the debtor is marked overdue and the day has passed. Overdue with a
// due day of today gives zero days late, so the line falls back to the number of invoices.
it.each<[string, Partial<DebtorRow>, string, string]>([
  ['two days late', { overdue: true, nextDue: '2026-03-08' }, 'متأخر يومين', 'debt'],
  ['due today', { overdue: true, nextDue: TODAY }, '3 فواتير', 'muted'],
  ['past a due day that is not overdue', { nextDue: '2026-03-01' }, '3 فواتير', 'muted'],
  ['owing through entries alone', { invoiceCount: 0 }, 'على الحساب', 'muted'],
])('describes a debtor %s', (_, fields, text, tone) => {
  const debtor = { customerName: 'سالم', remaining: 1_000, invoiceCount: 3, overdue: false, ...fields }
  expect(debtorLine(debtor, TODAY)).toEqual({ text, tone })
})

// Acceptance comes before expiry: a quote that is both still asks to be turned into an invoice.
it.each([
  { accepted: true, expired: true, text: 'وافق العميل، حوّله إلى فاتورة' },
  { accepted: false, expired: true, text: 'انتهت صلاحيته' },
  { accepted: false, expired: false, text: 'عرض رقم 7 · 10.03.2026' },
])('describes a quote that is accepted: $accepted, expired: $expired', ({ text, ...state }) => {
  expect(quoteLine({ quote: anInvoice({ number: '7', date: TODAY }), ...state }, 'dmy-dot').text).toBe(text)
})

it('tells how far off a due day is', () => {
  const days = ['2026-03-07', TODAY, '2026-03-11', '2026-03-12']
  expect(days.map((day) => dueWords(day, TODAY))).toEqual([
    'متأخر 3 أيام',
    'يستحق اليوم',
    'يستحق غدًا',
    'يستحق بعد يومين',
  ])
})

// Of 5 units, 1 is under repair, which leaves 4 to let; 3 of those are occupied, matching the rate
// of 75.
it('does not count a unit under repair among those that could be let', () => {
  expect(occupancyWords({ total: 5, occupied: 3, vacant: 1, maintenance: 1, rate: 75 })).toBe(
    '3 مؤجرة من 4 · 1 تحت الصيانة',
  )
})
