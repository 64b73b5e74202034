/*
 * Checks how pages share one roster listener, with the database read replaced by a mock whose
 * callbacks the tests fire by hand. What was heard sits in a module-level cell that outlasts each
 * test, so the second test uses a shop name of its own.
 */
import { act, renderHook } from '@testing-library/react-native'

import type { ShopMembership } from '@/core/team/membership'
import { aMembership } from '@/core/team/testing/fixtures'
import * as reads from './rosterReads'
import { useRoster } from './useRoster'

const omar = [aMembership({ uid: 'omar' })]

it('listens once for all pages, stops with the last one, and shows the next one what was heard', () => {
  const heard = new Map<string, (rows: readonly ShopMembership[]) => void>()
  const stop = jest.fn()
  const watch = jest.spyOn(reads, 'watchRoster').mockImplementation((shop, listener) => {
    heard.set(shop, listener)
    return stop
  })
  const read = (shop: string) => renderHook((of: string) => useRoster(of), { initialProps: shop })

  const [first, second] = [read('shop'), read('shop')]
  act(() => heard.get('shop')?.(omar))
  expect([watch.mock.calls.length, first.result.current, second.result.current]).toEqual([1, omar, omar])
  first.unmount()
  expect(stop).not.toHaveBeenCalled()
  second.unmount()
  expect(stop).toHaveBeenCalledTimes(1)

  const later = read('shop')
  expect([watch.mock.calls.length, later.result.current]).toEqual([2, omar])
  // The cleanup for the old shop raises the stop count from 1 to 2. The cell still holds rows for
  // 'shop', which must not show under 'another'.
  later.rerender('another')
  expect([stop.mock.calls.length, later.result.current]).toEqual([2, undefined])
})

it('listens anew for the next page after its watch has failed, and keeps what was heard', () => {
  let fail = () => {}
  const stops = [jest.fn(), jest.fn()]
  const watch = jest.spyOn(reads, 'watchRoster').mockReset()
  for (const stop of stops) {
    watch.mockImplementationOnce((_, listener, onFailure) => {
      // Kept for later, not called here: the callback refers to the watch that startWatch is still
      // building.
      fail = onFailure
      listener(omar)
      return stop
    })
  }
  const first = renderHook(() => useRoster('failing'))
  act(fail)
  const next = renderHook(() => useRoster('failing'))
  expect([watch.mock.calls.length, first.result.current, next.result.current]).toEqual([2, omar, omar])

  // The first page still holds the failed watch, with its own reader count. Letting go stops that
  // one alone and must leave the newer entry in place.
  first.unmount()
  expect(stops.map((stop) => stop.mock.calls.length)).toEqual([1, 0])
  next.unmount()
  expect(stops.map((stop) => stop.mock.calls.length)).toEqual([1, 1])
})
