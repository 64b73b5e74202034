/*
 * Checks the way from a stored schedule to its form and back, without rendering anything.
 * `openSchedule` builds the form, a change is laid over it, and `scheduleInput` or `scheduleLines`
 * turns it into what is saved. Today is passed in as a fixed day, so the expected runs don't move
 * with the calendar.
 */
import type { RecurringInvoice } from '@/core/sales/recurring'
import { blankLine } from '@/features/sales/editor/editLine'
import { firstRunOf, openSchedule, scheduleInput, scheduleLines } from './scheduleForm'

/**
 * A 31st on purpose: it lies past the last day a schedule may name, so a weekly one starting today
 * must save day 28 while its run stays on the 31st.
 */
const TODAY = '2024-05-31'

/**
 * Has neither a tax rate nor a touched price; the tests on tax and prices below build on that.
 */
const STORED: RecurringInvoice = {
  id: 'rent',
  customerName: 'سالم',
  cadence: 'monthly',
  everyMonths: 3,
  dayOfMonth: 15,
  lines: [{ name: 'صيانة', qty: 1.5, unitPrice: 10_250, costAtSale: 4_000 }],
  active: true,
  nextRunOn: '2024-07-15',
}

/**
 * Opening and saving get the same schedule, 3 decimals and day, so a difference in the result
 * comes from `change` alone.
 */
const saved = (change: object, existing?: RecurringInvoice) =>
  scheduleInput({ ...openSchedule(existing, 3, TODAY), ...change }, existing, 3, TODAY)

it.each([
  { case: 'a new monthly one has its day alone', change: { day: 15 }, input: { dayOfMonth: 15 } },
  {
    case: 'a weekly one that begins on a 31st',
    change: { rhythm: 'w1' },
    input: { everyWeeks: 1, dayOfMonth: 28, nextRunOn: TODAY },
  },
  { case: 'another note keeps the next run', existing: STORED, change: { note: 'x' }, input: { note: 'x' } },
  {
    case: 'another day moves the next run within its month',
    existing: STORED,
    change: { day: 20 },
    input: { dayOfMonth: 20, nextRunOn: '2024-07-20' },
  },
  {
    case: 'another day moves the next run to the one that was chosen',
    existing: STORED,
    change: { day: 20, firstRun: '2024-06-20' },
    input: { dayOfMonth: 20, nextRunOn: '2024-06-20' },
  },
  {
    case: 'a yearly one has a month',
    change: { rhythm: 'y1', month: 2 },
    input: { cadence: 'yearly', month: 2 },
  },
])('$case', ({ existing, change, input }) => {
  const written = saved(change, existing)
  expect(written).toMatchObject(input)
  // `toMatchObject` overlooks extra keys, so the presence of `nextRunOn` is checked by itself.
  // After a mere change of note it must be missing, which is what leaves the next run where it
  // was.
  expect('nextRunOn' in written).toBe('nextRunOn' in input)
})

// At 3 decimals a typed 7 is 7,000 and differs from the price the form opened with, so it is
// marked as touched. An emptied price is saved as 0 without the mark.
it.each([
  { what: 'nothing', change: {}, saved: {} },
  { what: 'a price', change: { price: '7' }, saved: { unitPrice: 7_000, priceTouched: true } },
  { what: 'an emptied price', change: { price: ' ' }, saved: { unitPrice: 0 } },
])('notes whether a product has a price of its own after typing $what', ({ change, saved: own }) => {
  const line = { productId: 'water', name: 'ماء', qty: 1, unitPrice: 10_000, costAtSale: 0 }
  const { lines } = openSchedule({ ...STORED, lines: [line] }, 3, TODAY)
  const written = scheduleLines(
    lines.map((opened) => ({ ...opened, ...change })),
    3,
  )
  expect(written).toEqual([{ ...line, ...own }])
  // Opened again and left alone, it stays what it was.
  expect(scheduleLines(openSchedule({ ...STORED, lines: written }, 3, TODAY).lines, 3)).toEqual(written)
})

// The shop's rate is for new schedules only. A stored one without a rate opens at 0, or editing
// its note would add 5 % to an agreed price.
it.each([
  { schedule: 'a new one', existing: undefined, taxRate: 5 },
  { schedule: 'one that was agreed without tax', existing: STORED, taxRate: 0 },
  { schedule: 'one with a tax of its own', existing: { ...STORED, taxRate: 2.5 }, taxRate: 2.5 },
])('saves $schedule with $taxRate % where the shop charges 5', ({ existing, taxRate }) => {
  const form = openSchedule(existing, 3, TODAY, 5)
  expect(scheduleInput(form, existing, 3, TODAY).taxRate).toBe(taxRate)
})

it('offers the next run of every second week, though it lies behind the seven days to begin on', () => {
  const stored: RecurringInvoice = {
    ...STORED,
    everyMonths: undefined,
    everyWeeks: 2,
    nextRunOn: '2024-06-10',
  }
  // Seven days from 31 May reach 6 June. The stored run on 10 June is added to them, which makes
  // 8, and stays the chosen one.
  const { choices, chosen } = firstRunOf(openSchedule(stored, 3, TODAY), stored, TODAY)
  expect([choices.length, chosen]).toEqual([8, '2024-06-10'])
})

it('opens a stored one as it stands, and saves its lines back unchanged', () => {
  const form = openSchedule(STORED, 3, TODAY)
  expect(firstRunOf(form, STORED, TODAY).chosen).toBe('2024-07-15')
  // The blank line added at the end has to be dropped on saving, while 1.5 and 10,250 must survive
  // being turned into text and back.
  expect(saved({ lines: [...form.lines, blankLine()] }, STORED).lines).toEqual(STORED.lines)
})
