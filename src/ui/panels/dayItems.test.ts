/*
 * Checks the order and grouping of the items that `dayItems` makes.
 */
import { dayItems } from './dayItems'

it('heads each day, the newest first, with its rows, and tells which row ends it', () => {
  // The days are interleaved, and 'b' precedes 'a' to show that rows aren't sorted within a day.
  const rows = [
    { id: 'b', day: '2026-03-01' },
    { id: 'c', day: '2026-03-10' },
    { id: 'a', day: '2026-03-01' },
  ]
  expect(dayItems(rows, ({ day }) => day)).toMatchObject([
    { day: '2026-03-10', rows: [{ id: 'c' }] },
    { row: { id: 'c' }, endsDay: true },
    { day: '2026-03-01', rows: [{ id: 'b' }, { id: 'a' }] },
    { row: { id: 'b' }, endsDay: false },
    { row: { id: 'a' }, endsDay: true },
  ])
})
