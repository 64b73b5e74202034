/*
 * Lets a faked service answer with a chosen Date header and checks what offset the clock module
 * keeps from it. The fake time moves only when a test moves it, so sending and answering normally
 * share one instant and the offset comes out exact. When the last question was asked and whether
 * the clock was found right are module state: the setup goes on a day and raises the doubt anew,
 * and the kept offset is removed afterwards.
 */
import { DAY_MS, isoTime } from '@/core/values/days'
import { kv } from '@/platform/device/kv'
import * as service from '@/platform/service'
import * as settings from '@/platform/settings'
import { checkClock, clockBehind, doubtClock, serverTime } from './serverClock'

const HOUR_MS = 3_600_000

/** Of another day for each test: no question of the one before is too recent. */
let noon = Date.parse('2024-06-10T12:00:00.000Z')

beforeEach(() => {
  noon += DAY_MS
  jest.useFakeTimers({ now: noon })
  // Without a server `checkClock` returns before it asks anything.
  jest.replaceProperty(settings, 'HAS_SERVER', true)
  doubtClock()
})
afterEach(() => {
  kv.remove('sabrel-clock-behind')
  jest.restoreAllMocks()
  jest.useRealTimers()
})

/** A refusal tells the time, too. */
const answers = (behind: number) =>
  jest.spyOn(service, 'sendToService').mockImplementation(async () => {
    const headers = { Date: new Date(Date.now() + behind).toUTCString() }
    return new Response('{}', { status: 404, headers })
  })

/**
 * Setting the system time moves the clock without firing timers.
 */
const checkAfter = (minutes: number) => {
  jest.setSystemTime(Date.now() + minutes * 60_000)
  return checkClock()
}

// Four seconds is under the ten-second tolerance, so the third case keeps no offset and reads 0.
it.each([
  { clock: 'an hour behind', told: HOUR_MS, behind: HOUR_MS },
  { clock: 'an hour ahead', told: -HOUR_MS, behind: -HOUR_MS },
  { clock: 'right but for the way of the answer', told: 4_000, behind: 0 },
])('learns that the clock is $clock', async ({ told, behind }) => {
  expect(serverTime()).toBe(isoTime(noon))
  answers(told)
  await checkClock()
  expect([clockBehind(), serverTime()]).toEqual([behind, isoTime(noon + behind)])
})

it('asks every ten minutes at most, until the clock is found right, and again when the line has been away', async () => {
  const request = jest
    .spyOn(service, 'sendToService')
    .mockRejectedValue(new TypeError('Network request failed'))
  await checkClock()
  // A failed request counts as asked too: nine minutes later nothing is sent, while at exactly ten
  // the next one goes out.
  await checkAfter(9)
  expect([request.mock.calls.length, clockBehind()]).toEqual([1, 0])

  answers(HOUR_MS)
  await checkAfter(1)
  expect([request.mock.calls.length, clockBehind()]).toEqual([2, HOUR_MS])
  answers(0)
  await checkAfter(10)
  expect([request.mock.calls.length, clockBehind()]).toEqual([3, 0])

  // An hour is far beyond the interval; what holds the question back is that the clock was found
  // right, until `doubtClock` undoes it.
  await checkAfter(60)
  expect(request).toHaveBeenCalledTimes(3)
  doubtClock()
  await checkClock()
  expect(request).toHaveBeenCalledTimes(4)
})

it('learns nothing from an answer during which the clock was set, and gives one up that does not come', async () => {
  jest.spyOn(service, 'sendToService').mockImplementationOnce(async () => {
    // The clock jumps an hour between sending and answering. Measured from the midpoint, this
    // answer would wrongly give half an hour behind, so it is dropped.
    jest.setSystemTime(noon + HOUR_MS)
    return new Response('{}', { headers: { Date: new Date(noon + HOUR_MS).toUTCString() } })
  })
  await checkClock()
  expect(clockBehind()).toBe(0)

  jest
    .spyOn(service, 'sendToService')
    .mockImplementationOnce(
      (_path, { signal } = {}) =>
        new Promise((_resolve, reject) =>
          signal?.addEventListener('abort', () => reject(new Error('aborted'))),
        ),
    )
  // Not awaited yet: the faked request ends only by its abort signal, which needs the ten seconds
  // advanced below.
  const check = checkAfter(10)
  jest.advanceTimersByTime(10_000)
  await check
  expect(clockBehind()).toBe(0)
})
