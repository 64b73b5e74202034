/*
 * Checks the days a schedule runs on, the names of its periods, and its status, next run and past
 * runs as seen from a given day. Cases override a few fields of a shared fixture and take the rest
 * from it, so a change to its start day shifts the expected results.
 */
import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { describeRhythm, nextRunOf, pastRuns, periodLabel, runDays, scheduleStatus } from './runDays'

describe('runDays', () => {
  it.each([
    {
      runs: 'back on the 31st after a short month',
      fields: { startsOn: '2025-01-31' },
      days: ['2025-01-31', '2025-02-28', '2025-03-31'],
    },
    {
      runs: 'not counting a day before the start',
      fields: { day: 5, count: 2 },
      days: ['2025-02-05', '2025-03-05'],
    },
    {
      runs: 'counting those before the window',
      fields: { startsOn: '2024-11-10', count: 3 },
      days: ['2025-01-10'],
    },
    {
      runs: 'from a leap day',
      fields: { every: 'year', interval: 2, startsOn: '2024-02-29' },
      days: ['2026-02-28', '2028-02-29', '2030-02-28'],
    },
    {
      runs: 'up to the last day',
      fields: { every: 'week', interval: 2, endsOn: '2025-01-24' },
      days: ['2025-01-10', '2025-01-24'],
    },
    { runs: 'never, from a day that does not exist', fields: { startsOn: '2025-02-30' }, days: [] },
  ] as const)('runs $runs', ({ fields, days }) => {
    // The limit of 3 ends the open-ended cases long before 2040. Runs before the window use up
    // `count` unseen: of three from 10 November 2024, only 10 January is left.
    expect(runDays(anExpenseSchedule(fields), '2025-01-01', '2040-01-01', 3).map((run) => run.runOn)).toEqual(
      days,
    )
  })

  it.each([
    { every: 'week', key: '20250110', label: 'أسبوع 10/1' },
    { every: 'month', key: '202501', label: 'يناير 2025' },
    { every: 'year', key: '2025', label: '2025' },
  ] as const)('names a run of every $every', ({ every, key, label }) => {
    // Both ends of the window are inclusive, so a single day still finds its run.
    expect(runDays(anExpenseSchedule({ every }), '2025-01-10', '2025-01-10')).toEqual([
      { runOn: '2025-01-10', key, n: 0 },
    ])
    expect(periodLabel({ every }, '2025-01-10')).toBe(label)
  })
})

// On 10 February the status still counts that day's run, hence paused, while the next run must be
// later and past runs earlier. A day on, ended wins because it is tested before the pause.
it.each([
  {
    day: '2025-01-31',
    status: 'active',
    next: '2025-02-10',
    past: { count: 1, first: '2025-01-10', last: '2025-01-10' },
  },
  {
    day: '2025-02-10',
    status: 'paused',
    next: null,
    past: { count: 1, first: '2025-01-10', last: '2025-01-10' },
  },
  {
    day: '2025-02-11',
    status: 'ended',
    next: null,
    past: { count: 2, first: '2025-01-10', last: '2025-02-10' },
  },
])('is $status on $day', ({ day, status, next, past }) => {
  const schedule = anExpenseSchedule({ count: 2, pausedFrom: '2025-02-01' })
  expect([scheduleStatus(schedule, day), nextRunOf(schedule, day), pastRuns(schedule, day)]).toEqual([
    status,
    next,
    past,
  ])
})

// Day 31 reads as the last day of a month, but a yearly rhythm caps it by a leap year, so February
// gives 29.
it.each([
  { fields: { every: 'week', interval: 2, startsOn: '2025-01-04' }, words: 'كل أسبوعين يوم السبت' },
  { fields: { interval: 11 }, words: 'كل 11 شهرًا يوم 10' },
  { fields: { startsOn: '2025-01-31' }, words: 'آخر يوم من كل شهر' },
  { fields: { day: 31, interval: 3 }, words: 'آخر يوم من الشهر كل 3 أشهر' },
  { fields: { every: 'year', startsOn: '2025-02-01', day: 31 }, words: 'كل سنة في 29 فبراير' },
] as const)('says $words', ({ fields, words }) => {
  expect(describeRhythm(anExpenseSchedule(fields))).toBe(words)
})
