/*
 * Races a signal against a limit of 50 ms on fake timers, noting when `done` runs and how often
 * the other wait is stopped.
 */
import { firstOf } from './pageChange'

jest.useFakeTimers()

it.each([
  { why: 'at the signal', signalAt: 20, cancelAt: undefined, doneAt: [20] },
  { why: 'when the time is up', signalAt: 80, cancelAt: undefined, doneAt: [50] },
  { why: 'at once for a signal given while starting', signalAt: 0, cancelAt: undefined, doneAt: [0] },
  { why: 'without effect once cancelled', signalAt: 20, cancelAt: 10, doneAt: [] },
])('firstOf ends $why, and stops the other wait once', ({ signalAt, cancelAt, doneAt }) => {
  const began = Date.now()
  const times: number[] = []
  const stop = jest.fn()
  const start = (signal: () => void) => {
    // Here the signal comes before `start` has returned its stop function, which must still be
    // called afterwards.
    if (signalAt === 0) signal()
    else setTimeout(signal, signalAt)
    return stop
  }

  const cancel = firstOf(start, 50, () => times.push(Date.now() - began))
  if (cancelAt) setTimeout(cancel, cancelAt)
  jest.runAllTimers()

  expect(times).toEqual(doneAt)
  expect(stop).toHaveBeenCalledTimes(1)
})
