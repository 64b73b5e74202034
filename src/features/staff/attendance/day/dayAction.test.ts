/*
 * Checks the pure helpers behind the day's form: which date a forgotten leaving falls on, what a
 * new form begins with, and when it may be saved. No store or screen is needed, since the helpers
 * take just the fields they read.
 */
import type { DayPunchRow } from '@/core/staff/attendance/dayPunches'
import { isComplete, leavingAt, openingForm } from './dayAction'

const DAY = '2025-03-03'

/**
 * The time doubles as the id. Passing true for unpaired makes this the arrival that still waits
 * for its leaving.
 */
const arrival = (at: string, unpaired?: true): DayPunchRow => ({
  id: at,
  at,
  source: 'device',
  role: 'in',
  unpaired,
})

it.each([
  {
    when: 'the same evening',
    punches: [arrival(`${DAY}T08:00:00`, true)],
    time: '16:00',
    at: `${DAY}T16:00:00`,
  },
  {
    when: 'the next morning',
    punches: [arrival(`${DAY}T22:00:00`, true)],
    time: '06:00',
    at: '2025-03-04T06:00:00',
  },
  {
    when: 'a whole day later',
    punches: [arrival(`${DAY}T22:00:00`, true)],
    time: '22:00',
    at: '2025-03-04T22:00:00',
  },
  {
    when: 'after an arrival past midnight',
    punches: [arrival('2025-03-04T01:00:00', true)],
    time: '06:00',
    at: '2025-03-04T06:00:00',
  },
  {
    when: 'on the day itself without an open arrival',
    punches: [arrival(`${DAY}T08:00:00`)],
    time: '06:00',
    at: `${DAY}T06:00:00`,
  },
])('places a forgotten leaving $when', ({ punches, time, at }) => {
  expect(leavingAt({ day: DAY, punches }, time)).toBe(at)
})

it('begins with the hours that he was expected, and waits for the reason', () => {
  const expected = [
    { start: `${DAY}T08:00:00`, end: `${DAY}T12:00:00` },
    { start: `${DAY}T16:00:00`, end: `${DAY}T20:00:00` },
  ]
  // Two periods become one range, from the first start to the last end.
  expect(openingForm({ expected }, 'range')).toMatchObject({ time: '08:00', to: '20:00' })
  const form = openingForm({ expected }, 'missing')
  expect(form.time).toBe('20:00')
  // The text is still empty here, which only a plain punch allows.
  expect([isComplete('missing', form), isComplete('punch', form)]).toEqual([false, true])
  // A reason alone does not complete a mark, as none has been chosen.
  expect([
    isComplete('mark', { ...form, text: 'سبب' }),
    isComplete('missing', { ...form, text: 'سبب' }),
  ]).toEqual([false, true])
})
