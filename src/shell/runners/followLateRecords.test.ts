/*
 * Checks with fake timers that followLateRecords works once at the start and again after a change
 * of the books' state, without any list to watch.
 */
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { publishData } from '@/store/state/snapshot'
import { followLateRecords } from './followLateRecords'

const closed = { ...DEFAULT_SETTINGS, booksClosedThrough: '2024-05-31' }

it.each([
  { when: 'the first download has ended, for which the work may have waited', change: { isComplete: true } },
  { when: 'the books are closed', change: { isComplete: false, settings: closed } },
])('looks again once $when', async ({ change }) => {
  jest.useFakeTimers()
  publishData({ isComplete: false })
  const work = jest.fn(async () => {})
  const stop = followLateRecords(work)
  // Two seconds and a random part below ten stay under 12 seconds, whatever the draw.
  await jest.advanceTimersByTimeAsync(12_000)
  expect(work).toHaveBeenCalledTimes(1)
  publishData(change)
  await jest.advanceTimersByTimeAsync(12_000)
  expect(work).toHaveBeenCalledTimes(2)
  stop()
  jest.useRealTimers()
})
