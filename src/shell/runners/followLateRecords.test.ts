import { publishData } from '@/store/state/snapshot'
import { followLateRecords } from './followLateRecords'

it('looks again once the first download has ended, for which the work may have waited', async () => {
  jest.useFakeTimers()
  publishData({ isComplete: false })
  const work = jest.fn(async () => {})
  const stop = followLateRecords(work)
  await jest.advanceTimersByTimeAsync(12_000)
  expect(work).toHaveBeenCalledTimes(1)
  publishData({ isComplete: true })
  await jest.advanceTimersByTimeAsync(12_000)
  expect(work).toHaveBeenCalledTimes(2)
  stop()
  jest.useRealTimers()
})
