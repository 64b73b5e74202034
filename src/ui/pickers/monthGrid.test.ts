/*
 * Checks monthGrid at both ends of the week and in a leap February: 1 February 2024 is a Thursday,
 * hence four blanks.
 */
import { monthGrid } from './monthGrid'

it.each([
  { why: 'begins on a Sunday', day: '2026-03-15', blanks: 0, last: '2026-03-31' },
  { why: 'begins on a Saturday', day: '2026-08-31', blanks: 6, last: '2026-08-31' },
  { why: 'has a leap day', day: '2024-02-01', blanks: 4, last: '2024-02-29' },
])('lays out a month that $why', ({ day, blanks, last }) => {
  const grid = monthGrid(day)
  expect([grid.blanks, grid.days.at(-1)]).toEqual([blanks, last])
})
