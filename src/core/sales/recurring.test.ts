/*
 * Checks recurring invoices from the schedule to the price: which rows are due, who holds them,
 * what a form may save, when the next run falls after a change, and what the lines cost. Rows come
 * from one fixture with a few fields replaced. The largest test plays random changes of rhythm day
 * by day, feeding each run's result into the next.
 */
import fc from 'fast-check'

import { aRecurringInvoice } from '@/core/expenses/testing/fixtures'
import { NO_ROWS } from '@/core/records/lists'
import { aProduct } from '@/core/stock/testing/fixtures'
import { addDays, addMonths, monthOf, startOfMonth } from '@/core/values/days'
import {
  dueSchedules,
  healHolds,
  holdPatch,
  leaseHoldPatch,
  priceLines,
  recurringProblem,
  runAfterChange,
  runAfterIssue,
  scheduleTotal,
} from './recurring'
import { firstRunOn } from './rhythm'

/**
 * Read from the fixture, so that a claim made for this day matches the row's own nextRunOn.
 */
const runDay = aRecurringInvoice().nextRunOn

// A claim hides a row only if it is for the day that is due and not made by 'rhythm'. So 'held' is
// listed, and so is 'old claim', whose claim is for an earlier day. These two are due on the same
// day and keep their given order.
it('lists the due rows that nobody has claimed for their day, oldest first', () => {
  const rows = [
    { id: 'held', claimedOn: runDay, claimedBy: 'rhythm' },
    { id: 'running', claimedOn: runDay, claimedBy: 'user-1' },
    { id: 'lease', claimedOn: runDay, claimedBy: 'lease' },
    { id: 'old claim', claimedOn: '2024-12-05', claimedBy: 'user-1' },
    { id: 'paused', active: false },
    { id: 'tomorrow', nextRunOn: '2025-01-06' },
    { id: 'oldest', nextRunOn: '2024-11-05' },
  ].map(aRecurringInvoice)
  expect(dueSchedules(rows, runDay).map((row) => row.id)).toEqual(['oldest', 'held', 'old claim'])
})

describe('holds', () => {
  const held = { claimedOn: runDay, claimedBy: 'rhythm' }

  // A null patch means there is nothing to write. The row that turned monthly has its hold cleared
  // through explicit undefined values, yet healHolds leaves it out: it picks the row whose hold
  // must move to the day now due.
  it.each([
    {
      row: 'a weekly row held for an older day',
      fields: { everyWeeks: 1, ...held, claimedOn: '2024-12-29' },
      patch: held,
      heals: true,
    },
    { row: 'a weekly row in order', fields: { everyWeeks: 1, ...held }, patch: null, heals: false },
    {
      row: 'a row that turned monthly',
      fields: held,
      patch: { claimedOn: undefined, claimedBy: undefined },
      heals: false,
    },
    { row: "a lease's row", fields: { everyMonths: 3, claimedBy: 'lease' }, patch: null, heals: false },
  ])('treats $row', ({ fields, patch, heals }) => {
    const row = aRecurringInvoice(fields)
    expect(holdPatch(row)).toStrictEqual(patch)
    expect(healHolds([row])).toEqual(heals ? [row] : [])
  })

  // The row starts with a hold of 'rhythm' for the same day, so the holder alone is reason to
  // write. With the patch applied, a second call has nothing left to do.
  it("writes a lease's hold once", () => {
    const patch = leaseHoldPatch(aRecurringInvoice(held))
    expect(patch).toEqual({ claimedOn: runDay, claimedBy: 'lease' })
    expect(leaseHoldPatch(aRecurringInvoice({ ...patch }))).toBeNull()
  })
})

describe('recurringProblem', () => {
  const line = { name: 'صيانة', qty: 1, unitPrice: 0 }

  it('passes a free line and ignores a blank one', () => {
    expect(
      recurringProblem(aRecurringInvoice({ lines: [line, { name: ' ', qty: 0, unitPrice: -1 }] })),
    ).toBeNull()
  })

  // Where one line has a negative price and the next no quantity, the quantity is named, though
  // the price comes first. NaN needs its own care, as NaN < 0 is false.
  it.each([
    { fields: { customerId: undefined, customerName: ' ' }, says: 'اختر لمن' },
    { fields: { cadence: 'yearly', everyWeeks: 2 }, says: 'كم أسبوعًا' },
    { fields: { everyWeeks: 1, everyMonths: 2 }, says: 'كم شهرًا' },
    { fields: { dayOfMonth: 31 }, says: 'اليوم من 1 إلى 28' },
    { fields: { cadence: 'yearly' }, says: 'شهر الفاتورة السنوية' },
    { fields: { lines: [{ ...line, name: '' }] }, says: 'أضف صنفًا' },
    {
      fields: {
        lines: [
          { ...line, unitPrice: -1 },
          { ...line, qty: 0 },
        ],
      },
      says: 'كمية أكبر من صفر',
    },
    { fields: { lines: [{ ...line, unitPrice: Number.NaN }] }, says: 'السعر سالبًا' },
    { fields: { nextRunOn: '2025-1-5' }, says: 'تاريخ أول فاتورة' },
  ] as const)('refuses with $says', ({ fields, says }) => {
    expect(recurringProblem(aRecurringInvoice(fields))).toContain(says)
  })
})

describe('a changed rhythm', () => {
  // Billed on 5 January, with 10 January as today in the cases below. Moving to day 20 therefore
  // gives 20 February: 20 January is still ahead, but its month is billed.
  const billed = { lastRunOn: '2027-01-05', nextRunOn: '2027-02-05' }
  const yearly = { cadence: 'yearly', month: 1 } as const
  const quarterly = { everyMonths: 3, nextRunOn: '2027-04-05' }

  // An undefined next means that the old run doesn't bind the new rhythm, and the caller has to
  // work out a first run. From quarters to months the run stays in April, since the months before
  // it are already billed.
  it.each([
    { change: 'to a later day of a billed month', row: billed, to: { dayOfMonth: 20 }, next: '2027-02-20' },
    {
      change: 'to a day that is over in the month that is due',
      row: { ...billed, nextRunOn: '2027-01-20', dayOfMonth: 20 },
      to: { dayOfMonth: 5 },
      next: '2027-01-20',
    },
    {
      change: 'to such a day of the first year',
      row: { ...yearly, nextRunOn: '2027-01-20', dayOfMonth: 20 },
      to: { ...yearly, dayOfMonth: 5 },
      next: '2027-01-20',
    },
    {
      change: 'to another month of the year',
      row: { ...yearly, ...billed, nextRunOn: '2028-01-05' },
      to: { ...yearly, month: 12 },
      next: '2027-12-05',
    },
    { change: 'from quarters to months', row: { ...billed, ...quarterly }, to: {}, next: '2027-04-05' },
    { change: 'from months to weeks', row: billed, to: { everyWeeks: 1 }, next: '2027-02-05' },
    { change: 'from months to years', row: billed, to: yearly, next: undefined },
    {
      change: 'before the first invoice',
      row: { nextRunOn: '2027-02-05' },
      to: { dayOfMonth: 20 },
      next: undefined,
    },
    {
      change: 'before a first invoice whose month was chosen',
      row: quarterly,
      to: { everyMonths: 3, dayOfMonth: 20 },
      next: '2027-04-20',
    },
  ])('$change goes on at $next', ({ row, to, next }) => {
    const rhythm = { cadence: 'monthly', dayOfMonth: 5, ...to } as const
    expect(runAfterChange(aRecurringInvoice(row), rhythm, '2027-01-10')).toBe(next)
  })

  it('bills each month once, however often the day and the months between two runs change', () => {
    // An `after` of 0 puts two changes on one day with no run between them. Days stop at 28, which
    // every month has.
    const changes = fc.array(
      fc.record({
        after: fc.nat(100),
        dayOfMonth: fc.integer({ min: 1, max: 28 }),
        everyMonths: fc.constantFrom(undefined, 2, 3, 6),
      }),
    )
    fc.assert(
      fc.property(changes, (wanted) => {
        let row = aRecurringInvoice({ nextRunOn: '2027-01-05' })
        let today = '2027-01-01'
        const months: string[] = []
        // Plays the days up to `end`, without `end` itself, and moves the shared `row` and `today`
        // along.
        const runUntil = (end: string) => {
          for (; today < end; today = addDays(today, 1)) {
            if (row.nextRunOn > today) continue
            // A run bills its own month and those up to the next run: with everyMonths 3, one in
            // January adds January, February and March.
            for (let at = 0; at < (row.everyMonths ?? 1); at++) months.push(monthOf(addMonths(today, at)))
            row = { ...row, lastRunOn: today, nextRunOn: runAfterIssue(row, today) }
          }
        }
        for (const { after, ...fields } of wanted) {
          runUntil(addDays(today, after))
          const rhythm = { cadence: 'monthly', ...fields } as const
          // The old run is asked first, as it knows which months are billed; firstRunOn serves
          // only where it gives no answer.
          const nextRunOn = runAfterChange(row, rhythm, today) ?? firstRunOn(rhythm, today)
          row = { ...row, ...rhythm, nextRunOn }
        }
        runUntil(addMonths(startOfMonth(today), 2))
        // The nth month billed must be the nth from January 2027, so a month billed twice or
        // skipped breaks the match.
        expect(months).toEqual(months.map((_, at) => monthOf(addMonths('2027-01-01', at))))
        // Without this, a schedule that stopped running would pass. With no changes, play ends on
        // 1 March and February must have been billed.
        expect((months.at(-1) ?? '') >= monthOf(addDays(today, -1))).toBe(true)
      }),
    )
  })
})

it("sells a product at today's price, and a deleted one as it was stored", () => {
  const catalog = [aProduct({ id: 'water', name: 'ماء', salePrice: 900, costPrice: 600 })]
  const gone = { productId: 'gone', name: 'غاز', qty: 1.5, unitPrice: 333 }
  const books = { catalog, customers: NO_ROWS, priceLists: NO_ROWS }
  // The first line carries the stored name and price of the deleted product, so both must be
  // replaced from the catalog.
  const lines = [{ ...gone, productId: 'water' }, gone]
  expect(priceLines({ lines }, books, { decimals: 3 })).toStrictEqual([
    { productId: 'water', name: 'ماء', qty: 1.5, unitPrice: 900, costAtSale: 600 },
    { ...gone, costAtSale: 0 },
  ])
  // Each line is rounded before adding: 1.5 × 333 = 499.5 becomes 500, twice. Rounding only the
  // sum would give 999.
  expect(scheduleTotal([gone, gone])).toBe(1_000)
})
