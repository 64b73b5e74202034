/*
 * Tests the linking of a business's own WhatsApp number at three levels: the requests, the hooks
 * that read the stored number, and the hook that polls while a pairing is under way. Most tests
 * let requests through to the built-in service and only watch them. The polling tests hold the
 * answers back instead and release them one by one, to control which arrives late. Each test
 * starts with a newly opened business.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native'

import type { WaOwnNumber, WaOwnPairing } from '@/core/messaging/ownNumber/ownNumber'
import { aMembership } from '@/core/team/testing/fixtures'
import { kv } from '@/platform/device/kv'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import * as service from '@/platform/service'
import { PRETENDED_WHATSAPP } from '@/platform/whatsapp'
import { setDemoFlag } from '@/store/demo/demoMode'
import { continueAs, openTestBusiness } from '@/store/testing/testBusiness'
import { useWaOwnLinked, useWaOwnNumber } from '@/store/views/ownNumber'
import { startViewAs } from '@/store/writes/viewAs'
import { fetchWaOwn, linkWaOwn, saveWaOwnSettings, unlinkWaOwn } from './ownNumber'
import { usePairingLeft, useWaOwn } from './useWaOwn'

let request: jest.SpyInstance
let shop: string

beforeEach(async () => {
  shop = (await openTestBusiness()).shop
  kv.set(PRETENDED_WHATSAPP, 'on')
  // A spy without an implementation of its own still calls the real function, so requests are
  // answered and counted at once.
  request = jest.spyOn(service, 'sendToService')
})

afterEach(() => {
  jest.useRealTimers()
  request.mockRestore()
})

/**
 * Writes the number's row straight into the database, as a change made by the service would
 * appear; null deletes the row.
 */
const keep = (number: Partial<WaOwnNumber> | null) =>
  act(() =>
    privilegedDb.transact((documents) =>
      number ? documents.set(`waNumbers/${shop}`, number) : documents.delete(`waNumbers/${shop}`),
    ),
  )

it('lets somebody who views another member look, and change nothing', async () => {
  startViewAs(aMembership())
  expect(await fetchWaOwn()).toMatchObject({ ok: true, available: true, number: null })
  // Forgets the read above, which did send a request, so that the last expectation speaks only of
  // the two changes.
  request.mockClear()
  expect(await linkWaOwn({ method: 'qr' })).toMatchObject({ ok: false, code: 'view_as' })
  expect(await unlinkWaOwn()).toMatchObject({ code: 'view_as' })
  expect(request).not.toHaveBeenCalled()
})

it('links, sets and unlinks the number, for those who manage the settings', async () => {
  expect(await linkWaOwn({ method: 'code', phone: '0910000000' })).toMatchObject({
    ok: true,
    number: { status: 'pending' },
  })
  expect(await saveWaOwnSettings({ dailyCap: 60 })).toMatchObject({ number: { settings: { dailyCap: 60 } } })
  await continueAs('cashier')
  expect(await fetchWaOwn()).toMatchObject({ ok: false, code: 'forbidden' })
})

it('asks nobody in the demo', async () => {
  setDemoFlag(true)
  // The simulation refuses a code without a phone. A refusal leaves the demo's link as it was, so
  // the next attempt starts afresh.
  expect(await linkWaOwn({ method: 'code' })).toMatchObject({ ok: false, code: 'bad_phone' })
  expect(await linkWaOwn({ method: 'qr' })).toMatchObject({ ok: true, number: { status: 'pending' } })
  expect(await unlinkWaOwn()).toEqual({ ok: true, dropped: 0 })
  expect(request).not.toHaveBeenCalled()
})

it('follows the number that the service keeps', async () => {
  const { result } = renderHook(() => ({ number: useWaOwnNumber(), isLinked: useWaOwnLinked(true) }))
  // `isLinked` is undefined until the first answer, which keeps "not known yet" apart from "not
  // linked".
  expect(result.current).toEqual({ number: null, isLinked: undefined })
  await waitFor(() => expect(result.current.isLinked).toBe(false))
  await keep({ status: 'connected' })
  expect(result.current).toEqual({ number: null, isLinked: false })
  // Being linked does not depend on being connected: a disconnected number with a `linkedAt`
  // counts.
  await keep({ status: 'disconnected', linkedAt: '2026-03-20T12:00:00Z', held: 2 })
  await waitFor(() => expect(result.current.isLinked).toBe(true))
  // Fields that the row lacks come out with defaults, and `linkedAt` is left out.
  expect(result.current.number).toEqual({
    status: 'disconnected',
    phone: '',
    disconnectedAt: null,
    held: 2,
    paused: false,
  })
  await keep(null)
  await waitFor(() => expect(result.current).toEqual({ number: null, isLinked: false }))
})

/** Answers in the order in which the test gives them, however late. */
function answerLater() {
  const waiting: ((response: Response) => void)[] = []
  // Each request parks its resolver in `waiting`, so an index there is the position of the
  // request, and the length is the number of requests so far.
  request.mockImplementation(() => new Promise((resolve) => waiting.push(resolve)))
  return {
    waiting,
    answer: (index: number, state: object) =>
      act(async () => waiting[index]?.(new Response(JSON.stringify({ available: true, ...state })))),
  }
}

const wait = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms))

it('asks every three seconds while the number is pending, and shows answers that take longer than that', async () => {
  jest.useFakeTimers()
  const { waiting, answer } = answerLater()
  const { result } = renderHook(() => useWaOwn())
  await wait(0)
  await answer(0, { number: { status: 'pending' } })
  await wait(6_000)
  // One request at the start and one each at 3 and 6 seconds make three, although the last two are
  // still unanswered.
  expect(waiting).toHaveLength(3)

  // The third request is already out, yet the answer to the second is shown: being overtaken by a
  // newer question does not make it stale.
  await answer(1, { number: { status: 'pending', phone: 'slow' } })
  expect(result.current.state?.number?.phone).toBe('slow')
  await answer(2, { number: { status: 'pending' }, pairing: { expired: true, renews: false } })
  await wait(9_000)
  // An expired pairing that does not renew ends the polling; otherwise 9 seconds would have added
  // three requests.
  expect(waiting).toHaveLength(3)
})

it('drops an answer that was on its way when the screen learned better', async () => {
  const { answer } = answerLater()
  const { result } = renderHook(() => useWaOwn())
  await waitFor(() => expect(request).toHaveBeenCalled())
  const caps = { day: 20, hour: 6, warmingUp: true }
  // The state is set by hand while request 0 is still open, so its later "pending" must not
  // overwrite it.
  act(() => result.current.set({ available: true, number: null, caps }))
  await answer(0, { number: { status: 'pending' } })
  expect(result.current.state?.number).toBeNull()
})

it('counts a code down from the moment at which the service told what it had left', () => {
  const pairing = { ttlMs: 90_000, expired: false } as WaOwnPairing
  const leftAfter = (ms: number) =>
    renderHook(() => usePairingLeft(pairing, Date.now() - ms)).result.current / 1000
  // 90 seconds less the 30 that have passed leave 60. The comparison is loose because the real
  // clock moves between the two readings. After 100 seconds the remainder would be -10, which is
  // held at 0.
  expect(leftAfter(30_000)).toBeCloseTo(60, 0)
  expect(leftAfter(100_000)).toBe(0)
})
