/*
 * Runs the code sign-in hook together with the real attempts hook, and replaces only the call to
 * the service and the clock. Each test sets the next answer, moves the fake time forward, and
 * reads the state that both hooks return. The order matters: an answer must be set before the time
 * at which the hook asks for it.
 */
import { act, renderHook } from '@testing-library/react-native'

import * as service from '@/platform/service'
import { useAttempts } from './useAttempts'
import { useCodeSignIn } from './useCodeSignIn'

const send = jest.spyOn(service, 'sendToService')
const onSent = jest.fn()

function answerWith(body: object, status = 200) {
  send.mockImplementation(async () => new Response(JSON.stringify(body), { status }))
}

/**
 * The async form also lets promises settle between timers, so wait(0) is enough for an answer to
 * reach the state.
 */
const wait = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms))

async function requestCode() {
  const { result, unmount } = renderHook(() => {
    const attempts = useAttempts()
    return { ...attempts, ...useCodeSignIn('ali@example.com', attempts, onSent) }
  })
  act(() => result.current.requestCode())
  await wait(0)
  return { result, unmount }
}

beforeEach(() => {
  jest.useFakeTimers()
  jest.clearAllMocks()
})

it('waits as long as the service asks, without going on', async () => {
  answerWith({ error: 'too_soon', retryAfter: 20 }, 429)
  const { result } = await requestCode()
  expect(result.current).toMatchObject({ secondsLeft: 20, error: expect.stringContaining('قبل لحظات') })
  expect(onSent).not.toHaveBeenCalled()
  await wait(20_000)
  expect(result.current.secondsLeft).toBe(0)
})

it('tells how the mail fared, and stops asking when the screen closes', async () => {
  answerWith({})
  const { result, unmount } = await requestCode()
  answerWith({ state: 'deferred' })
  await wait(3_000)
  expect(result.current.delivery).toEqual({ text: expect.stringContaining('متأخرة'), backToEmail: false })
  answerWith({ state: 'bounced', reason: 'no_such_user' })
  await wait(5_000)
  expect(result.current.delivery).toEqual({ text: expect.stringContaining('غير موجود'), backToEmail: true })

  unmount()
  await wait(20_000)
  // One request and two status checks, at 3 and 8 seconds. The 20 seconds after closing add none.
  expect(send).toHaveBeenCalledTimes(3)
})

it('takes a success without a token for a failure', async () => {
  // The same empty answer serves the request, which succeeds, and the later check, which finds no
  // token in it.
  answerWith({})
  const { result } = await requestCode()
  act(() => result.current.typeCode('123456'))
  await wait(0)
  expect(result.current).toMatchObject({ code: '123456', busy: null, error: 'تعذّر تأكيد الرمز. حاول مجددًا.' })
})
