/*
 * Checks when the debounced field saves and when it follows the store, with fake timers so that
 * the half second passes under the test's control.
 */
import { act, renderHook } from '@testing-library/react-native'

import { useDebouncedText } from './useDebouncedText'

function field(initial: string) {
  const commit = jest.fn()
  const { result, rerender, unmount } = renderHook((stored: string) => useDebouncedText(stored, commit), {
    initialProps: initial,
  })
  return {
    commit,
    // Read anew at each call, because a render replaces `result.current`.
    shown: () => result.current[0],
    type: (text: string) => act(() => result.current[1](text)),
    store: rerender,
    leave: unmount,
  }
}

const wait = (ms: number) => act(() => jest.advanceTimersByTime(ms))

beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

it('saves once, half a second after the last keystroke', () => {
  const { commit, type, leave } = field('')
  type('I')
  wait(499)
  type('IN')
  wait(499)
  // By now 998 ms have passed since the first key but only 499 since the last, which shows that
  // the second key restarted the wait.
  expect(commit).not.toHaveBeenCalled()
  wait(1)
  leave()
  expect(commit.mock.calls).toEqual([['IN']])
})

it('saves at once when the page is left, and not again', () => {
  const { commit, type, leave } = field('A')
  type('')
  leave()
  expect(commit.mock.calls).toEqual([['']])
  // Outlasts the delay, to show that leaving also cancelled the timer.
  wait(500)
  expect(commit).toHaveBeenCalledTimes(1)
})

it('follows the store, but never over what is being typed', () => {
  const { shown, type, store } = field('A')
  store('B')
  expect(shown()).toBe('B')
  type('mine')
  store('theirs')
  expect(shown()).toBe('mine')
})
