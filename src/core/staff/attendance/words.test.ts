/*
 * These tests fix the exact Arabic and numeric wording that attendance is shown in. Minutes are
 * tried at their edges, such as negative, fractional and beyond a day; arrivals and departures
 * with rows that must be ignored; and schedules with runs, gaps and differing hours.
 */
import { standardSchedule } from '@/core/staff/workSchedules'
import { minutesPhrase } from './dayLabel'
import type { DayPunchRow } from './dayPunches'
import { hmOf, hoursText, inOutLine, scheduleSummary } from './words'

/**
 * The time doubles as the id, which is enough as long as no list repeats a time.
 */
const row = (role: DayPunchRow['role'], clock: string) =>
  ({ id: clock, role, at: `2025-03-03T${clock}:00`, source: 'device' }) as const

const periods = [
  { start: '08:00', end: '12:00' },
  { start: '16:00', end: '20:00' },
]

it('writes minutes as hours, and as a time of day', () => {
  // 89.5 rounds up to 90, and 10 000 is 166 hours and 40 minutes: hours do not wrap at 24 here.
  expect([89.5, -5, 1_440, 10_000].map(hoursText)).toEqual(['1:30', '0:00', '24:00', '166:40'])
  // Here they do wrap: a minute before midnight is 23:59, and 1 440 is midnight again.
  expect([-1, 1_440, 487].map(hmOf)).toEqual(['23:59', '00:00', '08:07'])
  expect([1, 2, 10, 11, 103].map(minutesPhrase)).toEqual([
    'دقيقة',
    'دقيقتين',
    '10 دقائق',
    '11 دقيقة',
    '103 دقيقة',
  ])
})

it.each([
  [[row('in', '08:05')], true, 'دخل 08:05، في العمل'],
  [[row('in', '08:05')], false, 'دخل 08:05، بلا بصمة خروج'],
  [[row('out', '16:02'), row('duplicate', '16:03')], false, 'بلا بصمة دخول، خرج 16:02'],
  [[row('voided', '08:00')], false, undefined],
])('tells when he came and went (%#)', (punches, atWork, line) => {
  expect(inOutLine({ punches, atWork })).toBe(line)
})

// Days 5 and 6 are Friday and Saturday, the two ends of a week that begins on Saturday, so they
// are counted and not joined as a run.
it.each([
  [standardSchedule('', '08:00', '16:00').week, 'السبت إلى الخميس، 08:00 إلى 16:00'],
  [{ 0: { periods } }, 'الأحد، 08:00 إلى 12:00 و16:00 إلى 20:00'],
  [{ 5: { periods }, 6: { periods } }, 'يومين، 08:00 إلى 12:00 و16:00 إلى 20:00'],
  [{ 0: { periods }, 1: { periods: periods.slice(1) } }, 'الأحد إلى الاثنين، بأوقات مختلفة'],
  [{}, 'بلا أيام عمل'],
])('sums a schedule up (%#)', (week, summary) => {
  expect(scheduleSummary({ week })).toBe(summary)
})
