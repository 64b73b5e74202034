/*
 * The lock day itself is still closed, the day after is open, and an empty lock closes nothing.
 */
import { periodLockProblem } from './refusal'

it.each([
  {
    day: '2024-03-31',
    lock: '2024-03-31',
    problem: 'الدفاتر مقفلة حتى 31/03/2024، ولا يمكن تغيير حركة داخل فترة مقفلة.',
  },
  { day: '2024-04-01', lock: '2024-03-31', problem: null },
  { day: '2024-03-31', lock: '', problem: null },
])('a movement of $day in books closed through "$lock"', ({ day, lock, problem }) => {
  expect(periodLockProblem(day, lock)).toBe(problem)
})
