/*
 * Checks day arithmetic, the reading of local dates, validation and display. Expected days are
 * fixed text, and a property test covers moves across nearly the whole four-digit range of years.
 */
import fc from 'fast-check'

import { addDays, addMonths, dayHeading, daysBetween, formatDay, isIsoDay, isoDay, startOfWeek } from './days'

describe('moving a day', () => {
  // Overflowing days carry into the next month, but `addMonths` clamps first: 31 January plus one
  // month is min(31, 29) February. Weeks begin on Saturday, so a Friday goes back (5 + 1) % 7 = 6
  // days.
  it.each([
    { over: 'a leap day', day: addDays('2024-02-28', 1), is: '2024-02-29' },
    { over: 'the end of a year', day: addDays('2023-12-31', 1), is: '2024-01-01' },
    { over: 'a day that its month does not have', day: addDays('2024-02-30', 0), is: '2024-03-01' },
    { over: 'the night on which Europe changes its clocks', day: addDays('2024-10-26', 2), is: '2024-10-28' },
    { over: 'the first century', day: addDays('0099-12-31', 1), is: '0100-01-01' },
    { over: 'a shorter month', day: addMonths('2024-01-31', 1), is: '2024-02-29' },
    { over: 'a new year, backwards', day: addMonths('2024-01-31', -2), is: '2023-11-30' },
    { over: 'a whole week, from a Friday', day: startOfWeek('2024-05-10'), is: '2024-05-04' },
    { over: 'nothing, from a Saturday', day: startOfWeek('2024-05-11'), is: '2024-05-11' },
  ])('over $over', ({ day, is }) => {
    expect(day).toBe(is)
  })

  it('is undone by measuring, and keeps days in the order of their text', () => {
    // These bounds keep the year between 1 and 9999; with more digits, comparing days as text
    // would no longer follow the calendar.
    fc.assert(
      fc.property(fc.integer({ min: -739_000, max: 2_900_000 }), (days) => {
        const moved = addDays('2024-05-07', days)
        expect(isIsoDay(moved)).toBe(true)
        expect(daysBetween('2024-05-07', moved)).toBe(days)
        expect(moved > '2024-05-07').toBe(days > 0)
      }),
    )
  })
})

// Both instants are built from local parts, so the result holds in whichever time zone the tests
// run.
it('dates an instant by the local calendar, at both ends of the day', () => {
  expect(isoDay(new Date(2024, 4, 7, 0, 1))).toBe('2024-05-07')
  expect(isoDay(new Date(2024, 4, 7, 23, 59))).toBe('2024-05-07')
})

// 2023-02-29 has the right shape but is carried to 2023-03-01, which no longer equals the input.
it.each(['2023-02-29', '2024-13-01', '2024-5-7', '2024-05-07T10:00', '', undefined])(
  '%p is no day',
  (text) => {
    expect(isIsoDay(text)).toBe(false)
  },
)

describe('writing a day', () => {
  // A missing or zero part returns the text unchanged.
  it.each([
    { text: formatDay('2024-5-7'), is: '07/05/2024' },
    { text: formatDay('2024-05-07', 'dmy-dot'), is: '07.05.2024' },
    { text: formatDay('2024-05-07', 'long'), is: '7 مايو 2024' },
    { text: formatDay('2024-05'), is: '2024-05' },
    { text: formatDay('2024-00-10'), is: '2024-00-10' },
    { text: dayHeading('2024-02-29', '2024-03-01'), is: 'أمس' },
    { text: dayHeading('2024-02-28', '2024-03-01'), is: '28/02/2024' },
  ])('gives $is', ({ text, is }) => {
    expect(text).toBe(is)
  })
})
