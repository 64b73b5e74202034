/*
 * Checks where a tapped notice leads and which arriving pushes are shown. Taps go through the
 * global recorder and pushes through a captured listener, both into the mounted hook; the results
 * are read from a mocked router and from the shown notices. Each test starts with a test business
 * opened anew.
 */
import { act, renderHook } from '@testing-library/react-native'
import { router } from 'expo-router'

import { capabilitiesOf } from '@/core/team/capabilities'
import { isoDay } from '@/core/values/days'
import type { PushMessage } from '@/platform/device/noPush'
import { shownNotices } from '@/platform/device/notifications'
import { push } from '@/platform/device/push'
import { followUser } from '@/store/session/followUser'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { keepNotices } from './handedNotices'
import { noticeTarget } from './openNotice'
import { useTappedNotices } from './useTappedNotices'

const navigate = jest.spyOn(router, 'navigate').mockImplementation()

/**
 * Does nothing while no tap listener is set on the recorder.
 */
const tap = (route: unknown) => act(() => globalThis.noticeRecorder?.tap?.({ route }))

beforeEach(async () => {
  await openTestBusiness()
  navigate.mockClear()
})

// A path with an id becomes a pathname with params. A page closed to the cashier, an address
// outside the app and a value that is no text all give undefined.
it.each([
  { route: '/invoice?id=a', target: { pathname: '/invoice/[id]', params: { id: 'a' } } },
  { route: '/customers', target: '/customers' },
  { route: '/reports', target: undefined },
  { route: '//example.com/reports', target: undefined },
  { route: '/\\example.com', target: undefined },
  { route: 'https://example.com', target: undefined },
  { route: 7, target: undefined },
])('leads a cashier from $route to $target', ({ route, target }) => {
  expect(noticeTarget(route, capabilitiesOf('cashier'))).toEqual(target)
})

it('holds the last tap until it is known what the member may open', async () => {
  // With no user the role is unknown, so the hook keeps the route in its ref, where /products
  // overwrites /customers.
  await act(() => followUser(null))
  renderHook(useTappedNotices)
  tap('/customers')
  tap('/products')
  expect(navigate).not.toHaveBeenCalled()

  await act(() => continueAs('cashier'))
  expect(navigate.mock.calls).toEqual([['/products']])
  // The role is known now, so this tap is judged at once and refused; the count stays at one.
  tap('/reports')
  expect(navigate).toHaveBeenCalledTimes(1)
})

it('shows a push that comes while the app is in front, unless the phone has said the same', async () => {
  let arrive = (_message: PushMessage) => {}
  // Has to be in place before the hook mounts, since the hook registers its listener in its first
  // effect.
  jest.spyOn(push, 'onMessage').mockImplementation((listener) => {
    arrive = listener
    return () => {}
  })
  renderHook(useTappedNotices)
  const [day, title] = [isoDay(), 'فاتورة جديدة']
  keepNotices('handed', new Map([[`due-${day}`, day]]))
  // The first is in the handed notes and the second has no title, so neither is shown. The third
  // has no day, cannot be matched with a note, and is given as push-sale.
  arrive({ data: { id: `due-${day}`, day }, title })
  arrive({ data: { id: 'silent', day } })
  arrive({ data: { id: 'sale', route: '/invoice?id=a' }, title })
  expect(await shownNotices()).toMatchObject([
    { id: 'push-sale', title, body: '', data: { id: 'sale', route: '/invoice?id=a' } },
  ])
})
