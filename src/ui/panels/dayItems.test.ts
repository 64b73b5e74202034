import { dayItems } from './dayItems'

it('heads each day with its count, the newest first, and tells which row ends it', () => {
  const rows = [
    { id: 'b', day: '2026-03-01' },
    { id: 'c', day: '2026-03-10' },
    { id: 'a', day: '2026-03-01' },
  ]
  expect(dayItems(rows, ({ day }) => day)).toMatchObject([
    { day: '2026-03-10', count: 1 },
    { row: { id: 'c' }, endsDay: true },
    { day: '2026-03-01', count: 2 },
    { row: { id: 'b' }, endsDay: false },
    { row: { id: 'a' }, endsDay: true },
  ])
})
