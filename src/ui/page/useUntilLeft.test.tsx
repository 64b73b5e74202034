import { act, renderHook } from '@testing-library/react-native'

import { publishShopState } from '@/store/state/shopState'
import { useUntilLeft } from './useUntilLeft'

it('shows a deleted record until its page is left, and never in another business', () => {
  jest.useFakeTimers()
  const { result, rerender } = renderHook((found: string | null) => useUntilLeft('id', found), {
    initialProps: 'invoice' as string | null,
  })
  rerender(null)
  expect(result.current).toBe('invoice')
  // Runs out the wait, which drops the kept record and draws again.
  act(() => jest.runAllTimers())
  expect(result.current).toBeNull()

  rerender('invoice')
  // What was kept carries the shop it was found in. With another shop active it no longer matches,
  // so null shows at once, before any timer.
  publishShopState({ activeShopUid: 'another' })
  rerender(null)
  expect(result.current).toBeNull()
})
