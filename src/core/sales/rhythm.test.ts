/*
 * Checks how stored rhythm fields become run dates and Arabic wording, with fixed dates for the
 * edge cases and random rows for the rules that hold throughout. The sample rows spread `monthly`,
 * so a change to it reaches the rows built on it. Wherever today matters it is passed in, which
 * keeps results independent of the clock.
 */
import fc from 'fast-check'

import { addDays } from '@/core/values/days'
import {
  describeCadence,
  firstRunChoices,
  firstRunOn,
  nextRunAfter,
  RHYTHMS,
  rhythmFields,
  rhythmOf,
} from './rhythm'

const monthly = { cadence: 'monthly', dayOfMonth: 5 } as const
/**
 * 1 January 2025 is a Wednesday, so this row runs on Wednesdays and ignores its day 5. By 20
 * January, 19 days hold one full step of 14, and the next step lands on 29 January.
 */
const fortnightly = { ...monthly, everyWeeks: 2, nextRunOn: '2025-01-01' }
const everyOtherMonth = { ...monthly, everyMonths: 2 }

describe('nextRunAfter', () => {
  it.each([
    { run: 'past missed weeks', row: fortnightly, after: '2025-01-20', next: '2025-01-29' },
    { run: 'after the anchor itself', row: fortnightly, after: '2025-01-01', next: '2025-01-15' },
    { run: 'before the anchor', row: fortnightly, after: '2024-12-10', next: '2024-12-18' },
    {
      run: "in the anchor's months",
      row: { ...everyOtherMonth, nextRunOn: '2025-02-20' },
      after: '2025-05-10',
      next: '2025-06-05',
    },
    { run: 'on a day past 28', row: { ...monthly, dayOfMonth: 31 }, after: '2025-12-27', next: '2025-12-28' },
    { run: 'over the new year', row: monthly, after: '2025-12-05', next: '2026-01-05' },
    {
      run: 'later this year',
      row: { ...monthly, cadence: 'yearly', month: 3 },
      after: '2025-01-10',
      next: '2025-03-05',
    },
    {
      run: 'yearly without a month',
      row: { ...monthly, cadence: 'yearly' },
      after: '2025-01-05',
      next: '2026-01-05',
    },
  ] as const)('finds the run $run', ({ row, after, next }) => {
    expect(nextRunAfter(row, after)).toBe(next)
  })

  it('is always later, and passes over no run', () => {
    const days = fc.integer({ min: -2_000, max: 2_000 }).map((offset) => addDays('2025-01-01', offset))
    fc.assert(
      fc.property(
        fc.constantFrom(...RHYTHMS),
        fc.integer({ min: 1, max: 28 }),
        days,
        days,
        ({ key }, dayOfMonth, nextRunOn, day) => {
          const row = { ...rhythmFields(key), dayOfMonth, month: 7, nextRunOn }
          const [fromToday, fromTomorrow] = [firstRunOn(row, day), nextRunAfter(row, day)]
          expect(fromTomorrow > day).toBe(true)
          // With no run skipped, the first run from `day` on is either `day` itself or the one
          // strictly after it.
          expect([day, fromTomorrow]).toContain(fromToday)
          expect(rhythmOf(row)).toBe(key)
        },
      ),
    )
  })
})

// Rows without `nextRunOn` are anchored from the day before today. For 1 March that is 28
// February, so two-month steps count from 5 February and give 5 April.
it.each([
  { row: { ...monthly, everyWeeks: 1 }, today: '2025-03-12', first: '2025-03-12' },
  { row: everyOtherMonth, today: '2025-03-02', first: '2025-03-05' },
  { row: everyOtherMonth, today: '2025-03-01', first: '2025-04-05' },
  { row: everyOtherMonth, today: '2025-03-10', first: '2025-05-05' },
])('anchors a new row on the eve of $today', ({ row, today, first }) => {
  expect(firstRunOn(row, today)).toBe(first)
})

it('offers one first run for each weekday or month that the rhythm could start on', () => {
  const weekdays = firstRunChoices('w2', 1, '2025-01-05')
  expect(weekdays).toHaveLength(7)
  expect(weekdays[0]).toEqual({ iso: '2025-01-05', label: 'الأحد 05/01/2025' })
  expect(firstRunChoices('m2', 31, '2025-11-29')).toEqual([
    { iso: '2025-12-28', label: '28 ديسمبر 2025' },
    { iso: '2026-01-28', label: '28 يناير 2026' },
  ])
  // Yearly fields carry no `everyMonths`, so the list has length 0.
  expect(firstRunChoices('y1', 1, '2025-01-05')).toEqual([])
})

// Intervals the picker lacks borrow a label: 3 weeks read as two, 4 months as plain monthly.
it.each([
  { row: { ...fortnightly, everyWeeks: 3 }, words: 'كل أسبوعين يوم الأربعاء' },
  { row: { ...monthly, everyWeeks: 1 }, words: 'كل أسبوع' },
  { row: { ...monthly, everyMonths: 3 }, words: 'كل 3 أشهر يوم 5' },
  { row: { ...monthly, everyMonths: 4 }, words: 'كل شهر يوم 5' },
  { row: { cadence: 'yearly', dayOfMonth: 31, month: 3 }, words: 'كل سنة في 28 مارس' },
] as const)('says $words', ({ row, words }) => {
  expect(describeCadence(row)).toBe(words)
})
