/*
 * Checks what a drawer should hold, how a count compares with that, and how openings by hand are
 * worded. Journal entries are built with one line each, where a debit on the cash account is money
 * coming in and a credit is money going out. drawerCount is tried alone first, then within
 * shiftCount, which picks the entries of a shift before they are summed.
 */
import type { JournalEntry } from '@/core/accounting/journal/journalEntry'
import { aShift } from '@/core/money/testing/fixtures'
import { drawerCount, drawerOpensText, shiftCount, shiftVariance } from './drawer'

const OPENED = '2024-05-07T08:00:00.000Z'
const CLOSED = '2024-05-07T16:00:00.000Z'

function entry(fields: Partial<JournalEntry>, accountId = 'cash', debit = 700, credit = 0): JournalEntry {
  const lines = [{ accountId, accountName: '', kind: 'asset' as const, debit, credit }]
  return {
    id: 'payment:1',
    date: '2024-05-07',
    at: OPENED,
    source: 'payment',
    sourceId: '1',
    memo: '',
    lines,
    ...fields,
  }
}

describe('drawerCount', () => {
  // Both ends of the period are tested by a millisecond. An entry with only a date counts on the
  // day of the opening, and one that names no cashier counts for ali as well.
  it.each([
    { why: 'at the opening', row: entry({ by: 'ali' }), takings: 700 },
    { why: 'a millisecond before it', row: entry({ at: '2024-05-07T07:59:59.999Z' }), takings: 0 },
    { why: 'a millisecond after the closing', row: entry({ at: '2024-05-07T16:00:00.001Z' }), takings: 0 },
    { why: 'that knows only its day', row: entry({ at: '2024-05-07' }), takings: 700 },
    { why: 'of the next day', row: entry({ at: '2024-05-08' }), takings: 0 },
    { why: 'of another cashier', row: entry({ by: 'huda' }), takings: 0 },
    { why: 'of the opening balances', row: entry({ id: 'opening:shop' }), takings: 0 },
    { why: 'on the bank', row: entry({}, 'bank'), takings: 0 },
  ])('an entry $why brings $takings', ({ row, takings }) => {
    expect(drawerCount([row], 0, OPENED, CLOSED, 'ali').takings).toBe(takings)
  })

  it('expects the float, with what came in and without what left', () => {
    // With neither an end nor a cashier given, huda's payment two days later counts too: 50 + 700
    // - 200 = 550.
    const journal = [entry({}), entry({ at: '2024-05-09T10:00:00.000Z', by: 'huda' }, 'cash', 0, 200)]
    expect(drawerCount(journal, 50, OPENED)).toEqual({ float: 50, takings: 700, paidOut: 200, expected: 550 })
  })
})

it('expects nothing less in a drawer that was opened before a manager closed the one before it', () => {
  const openedBy = 'ali'
  const earlier = aShift({ id: 'earlier', openedBy, openedAt: '2024-05-07T06:00:00.000Z', closedAt: CLOSED })
  const shift = aShift({ openedBy, openedAt: OPENED, float: 50 })
  // This books the 20 that the earlier count found missing, in ali's name and after his new drawer
  // was opened. Its source is 'shift', so shiftCount leaves it out and expects 50 + 700 = 750.
  const missing = entry({ source: 'shift', sourceId: earlier.id, at: CLOSED, by: openedBy }, 'cash', 0, 20)
  expect(shiftCount([entry({ by: openedBy }), missing], [earlier, shift], shift).expected).toBe(750)
})

it.each([
  { counted: 100, variance: 0, reading: 'exact', label: 'مطابق' },
  { counted: 95, variance: -5, reading: 'short', label: 'عجز' },
  { counted: 101, variance: 1, reading: 'over', label: 'زيادة' },
])('reads a count of $counted against 100 as $reading', (expected) => {
  // The row is both input and expectation: 95 - 100 gives -5, which reads as short.
  expect(shiftVariance(100, expected.counted)).toMatchObject(expected)
})

it('words how often the drawer was opened by hand', () => {
  // Missing and negative counts give no text, and 2.7 is rounded down to 2. The wording changes
  // after 10.
  const words = [undefined, -1, 1, 2.7, 10, 11].map(drawerOpensText)
  expect(words).toEqual([undefined, undefined, 'مرة واحدة', 'مرتين', '10 مرات', '11 مرة'])
})
