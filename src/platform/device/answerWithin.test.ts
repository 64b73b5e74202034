/*
 * Runs `answerWithin` on fake timers against a limit of 1,000 ms, with answers and failures on
 * either side of it.
 */
import { answerWithin } from './answerWithin'

beforeEach(() => jest.useFakeTimers())

afterEach(() => jest.useRealTimers())

const after = <Answer>(ms: number, end: () => Answer) =>
  new Promise<Answer>((resolve, reject) => {
    setTimeout(() => {
      try {
        resolve(end())
      } catch (failure) {
        reject(failure)
      }
    }, ms)
  })

const fail = () => {
  throw new Error('refused')
}

// At 900 ms the work settles the race; at 1,100 ms the limit already has, with undefined.
it.each([
  { what: 'an answer in time', ms: 900, end: () => 'yes', gives: 'yes' },
  { what: 'an answer that comes too late', ms: 1_100, end: () => 'yes', gives: undefined },
  { what: 'a failure in time', ms: 900, end: fail, gives: new Error('refused') },
  { what: 'a failure that comes too late', ms: 1_100, end: fail, gives: undefined },
])('tells of $what, and leaves no timer behind', async ({ ms, end, gives }) => {
  // Turns a failure into a plain value, so that one comparison serves all the cases.
  const heard = answerWithin(1_000, after(ms, end)).catch((failure: unknown) => failure)
  await jest.advanceTimersByTimeAsync(Math.min(ms, 1_000))
  expect(await heard).toEqual(gives)
  // Lets late work end too: for 1,100 ms, the 100 that remain. The count then shows that the
  // limit's timer was cleared.
  await jest.advanceTimersByTimeAsync(Math.max(0, ms - 1_000))
  expect(jest.getTimerCount()).toBe(0)
})
