/*
 * Checks the pure helpers that name a rhythm, word a run, and decide whether one tap may record
 * it.
 */
import { oneTap, rhythmIdOf, runTitle, runWhen } from './runWords'

it.each([
  { every: 'month', interval: 2, id: 'custom' },
  { every: 'month', interval: 6, id: 'm6' },
  { every: 'week', interval: undefined, id: 'w1' },
] as const)('shows every $interval $every as $id', ({ every, interval, id }) => {
  // Every 2 months has no row of its own and falls back to "custom", while a missing interval
  // counts as 1 and finds "w1".
  expect(rhythmIdOf(every, interval)).toBe(id)
})

it('names a run and says when it falls due', () => {
  const run = { name: 'إيجار', runOn: '2025-01-05' }
  expect(runTitle(run, 'week')).toBe('إيجار · أسبوع 5/1')
  // Neither state here prints a date, so the format passed in has no effect on these two results.
  expect(runWhen({ ...run, state: 'overdue', lateDays: 2 }, 'dmy-slash')).toBe('متأخر يومين')
  expect(runWhen({ ...run, state: 'due', lateDays: 0 }, 'dmy-slash')).toBe('مستحق اليوم')
})

it.each([
  { schedule: undefined, can: false },
  { schedule: { method: 'cheque' }, can: false },
  { schedule: { method: 'cash', varies: true }, can: false },
  { schedule: { method: 'cash' }, can: true },
])('one tap records $schedule: $can', ({ schedule, can }) => {
  expect(oneTap(schedule)).toBe(can)
})
