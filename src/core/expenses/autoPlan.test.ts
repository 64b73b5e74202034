/*
 * Plans the runs of one monthly schedule, due on the 10th, under different settings and days. The
 * cases settle which runs are posted, which are blocked with a reason, and which appear in neither
 * list.
 */
import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { autoPlan } from './autoPlan'

const automatic = anExpenseSchedule({ auto: true, autoSince: '2025-01-01' })

// Switched on at 11 February, the schedule has missed that month's run by a day, so March is its
// first.
it.each([
  { schedule: 'with three runs due', fields: {}, keys: ['202501', '202502', '202503'] },
  { schedule: 'switched on later', fields: { autoSince: '2025-02-11' }, keys: ['202503'] },
  {
    schedule: 'automatic since it was made',
    fields: { autoSince: undefined, createdAt: '2025-02-10T09:00:00.000Z' },
    keys: ['202502', '202503'],
  },
  { schedule: 'paid in cash', fields: { method: 'cash' }, keys: [] },
  { schedule: 'that is not automatic', fields: { auto: undefined }, keys: [] },
])('posts for a schedule $schedule', ({ fields, keys }) => {
  expect(autoPlan([{ ...automatic, ...fields }], { today: '2025-03-10' }).post.map((run) => run.key)).toEqual(
    keys,
  )
})

it('posts past a schedule whose id no run can be named after', () => {
  const schedules = [{ ...automatic, id: 'a/b' }, automatic]
  expect(autoPlan(schedules, { today: '2025-01-10' }).post).toMatchObject([{ scheduleId: automatic.id }])
})

// The trail's document id joins the schedule's id and the run's key, which marks the run as
// deleted.
it('never posts again a run whose expense was deleted', () => {
  const trail = [{ coll: 'expenses', docId: 'rx-rent-202501' }] as const
  expect(autoPlan([automatic], { today: '2025-01-10', trail })).toEqual({ post: [], blocked: [] })
})

// A year before 2026-03-10 is 2025-03-10. The March run falls on that very day and is not too old;
// the cap of 2 then takes March and April.
it('leaves locked and year-old runs to the user, and posts the oldest of the rest up to the cap', () => {
  const { post, blocked } = autoPlan([automatic], { today: '2026-03-10', closedThrough: '2025-01-31' }, 2)
  expect(blocked.map(({ occ, reason }) => [occ.key, reason])).toEqual([
    ['202501', expect.stringContaining('الدفاتر مقفلة')],
    ['202502', expect.stringContaining('أكثر من سنة')],
  ])
  expect(post.map((run) => run.key)).toEqual(['202503', '202504'])
})
