/*
 * Pins the dates and Arabic labels that resolvePeriod gives for presets, chosen days and reports
 * on one moment, and checks shiftMonths and rangeLabel on their own. Most cases pass a fixed day
 * as today, so the results do not depend on the clock. One group sends a period through pinnedArgs
 * and resolves it again on a later day, which ties the two functions together.
 */
import { pinnedArgs, type ReportPeriod, rangeLabel, resolvePeriod, shiftMonths } from './reportPeriods'

const THURSDAY = '2026-12-17'

/**
 * The cast leaves out the bad-date result, so cases that expect an error call resolvePeriod
 * directly.
 */
const resolved = (...asked: Parameters<typeof resolvePeriod>) => resolvePeriod(...asked) as ReportPeriod

// The last two columns are the range compared with. Weeks here begin on Saturday: 12 December for
// this Thursday.
it.each([
  ['this_week', '2026-12-12', '2026-12-17', 'من 12 إلى 17 ديسمبر 2026', '2026-12-05', '2026-12-10'],
  ['last_week', '2026-12-05', '2026-12-11', 'من 5 إلى 11 ديسمبر 2026', '2026-11-28', '2026-12-04'],
  ['this_month', '2026-12-01', '2026-12-17', 'ديسمبر 2026', '2026-11-01', '2026-11-17'],
  ['last_month', '2026-11-01', '2026-11-30', 'نوفمبر 2026', '2026-10-01', '2026-10-31'],
  ['this_quarter', '2026-10-01', '2026-12-17', 'الربع الرابع 2026', '2026-07-01', '2026-09-17'],
  ['last_quarter', '2026-07-01', '2026-09-30', 'الربع الثالث 2026', '2026-04-01', '2026-06-30'],
  ['this_year', '2026-01-01', '2026-12-17', 'سنة 2026', '2025-01-01', '2025-12-17'],
  ['last_year', '2025-01-01', '2025-12-31', 'سنة 2025', '2024-01-01', '2024-12-31'],
  ['last_90_days', '2026-09-19', '2026-12-17', 'آخر 3 أشهر', '2026-06-21', '2026-09-18'],
])('reads %s as %s to %s', (period, from, to, label, previousFrom, previousTo) => {
  expect(resolved({ period }, THURSDAY, 'today')).toMatchObject({
    from,
    to,
    label,
    period,
    previous: { from: previousFrom, to: previousTo },
  })
})

// 31 March is a month's end, so its counterpart is 28 February and the range is named as a whole
// month.
it('compares a month up to its last day with the whole month before', () => {
  const { previous } = resolved({}, '2026-03-31', 'this_month')
  expect(previous).toMatchObject({ from: '2026-02-01', to: '2026-02-28', label: 'فبراير 2026' })
})

// Whatever a row holds besides `asked` is expected of the result. Reversed days are swapped, and
// an unknown period falls back to the standard one.
it.each([
  { asked: { from: '2026-12-01', to: '2026-12-10' }, from: '2026-12-01', label: 'من 1 إلى 10 ديسمبر 2026' },
  { asked: { from: '2026-12-10', to: '2026-12-01' }, from: '2026-12-01', label: 'من 1 إلى 10 ديسمبر 2026' },
  { asked: { to: '2026-11-30' }, to: '2026-11-30', label: 'حتى 30 نوفمبر 2026' },
  { asked: { period: 'never' }, from: '2026-12-01', label: 'ديسمبر 2026' },
])('reads $asked as $label', ({ asked, ...period }) => {
  expect(resolved(asked, THURSDAY, 'this_month')).toMatchObject(period)
})

// A start after the end is dropped here, not swapped as it is for chosen days.
it.each([
  { standard: 'today_only', asked: { period: 'last_month' }, from: undefined, to: THURSDAY },
  { standard: 'as_of', asked: { period: 'last_month' }, from: '2026-11-01', to: '2026-11-30' },
  { standard: 'as_of', asked: { from: '2026-12-20', to: '2026-12-10' }, from: undefined, to: '2026-12-10' },
] as const)('reports on one moment when $standard is asked for $asked', ({ standard, asked, from, to }) => {
  const period = resolved(asked, THURSDAY, standard)
  expect([period.asOf, period.from, period.to]).toEqual([true, from, to])
})

it.each(['2026-02-30', '17/12/2026'])('refuses the day %s, even where it would not count', (to) => {
  expect(resolvePeriod({ to }, THURSDAY, 'today_only')).toEqual({ error: 'bad_date' })
})

// last_month is the hard one: its recorded end, 30 November, lies in the month it names, so it is
// recognised only from the day after.
it.each(['this_month', 'last_month', 'last_7_days', 'all'])(
  'covers the same days when a report of %s is built again three weeks later',
  (name) => {
    const period = resolved({ period: name }, THURSDAY, 'this_month')
    const asked = pinnedArgs({ period: name }, period, 'this_month')
    expect(resolvePeriod(asked, '2027-01-05', 'this_month')).toEqual(period)
  },
)

it.each([
  ['2024-02-29', -12, '2023-02-28'],
  ['2026-02-28', -1, '2026-01-31'],
  ['2026-03-15', -1, '2026-02-15'],
])('moves %s by %i months to %s', (day, months, moved) => {
  expect(shiftMonths(day, months)).toBe(moved)
})

it.each([
  ['2026-01-01', '2026-12-31', 'سنة 2026'],
  ['2026-02-05', '2026-03-06', 'من 5 فبراير إلى 6 مارس 2026'],
  ['2025-12-01', '2026-01-15', 'من 1 ديسمبر 2025 إلى 15 يناير 2026'],
])('names the days from %s to %s', (from, to, label) => {
  expect(rangeLabel(from, to)).toBe(label)
})
