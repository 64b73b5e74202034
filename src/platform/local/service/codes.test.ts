/*
 * Checks the one-time codes through the service's endpoints, as an app would meet them: sign-in by
 * e-mail, and the proof of a phone number. Each test begins with a reset backend and a fake clock,
 * so pauses and lifetimes pass by advancing timers. A code is read with `takeShownCode` after the
 * request that sent it.
 */
import { callService, resetBackend, signUp, takeShownCode } from '@/platform/local/testing/testBackend'
import { getFirebaseAuth, signInWithCustomToken } from '@/platform/signIn/auth'

const email = 'ali@example.com'

const request = () => callService('POST /api/auth/otp/request', { email })
const verify = (code: string, address = email) =>
  callService('POST /api/auth/otp/verify', { email: address, code })
/**
 * A well-formed code that is sure to be wrong: '000000' becomes '000001', and anything else
 * becomes '000000'.
 */
const another = (code: string) => (code === '000000' ? '000001' : '000000')

async function sentCode(): Promise<string> {
  await request()
  return takeShownCode()
}

async function signInByCode(): Promise<string> {
  const { token = '' } = await verify(await sentCode())
  return (await signInWithCustomToken(getFirebaseAuth(), token)).user.uid
}

beforeEach(() => {
  jest.useFakeTimers()
  resetBackend()
})
afterEach(() => jest.useRealTimers())

it('makes an account at the first sign-in by code, and finds it at the next', async () => {
  const uid = await signInByCode()
  expect(getFirebaseAuth().currentUser).toMatchObject({ uid, email })
  // The second request needs no wait, because spending a code deletes its row and with it the
  // pause.
  expect(await signInByCode()).toBe(uid)
})

it('takes a code once, for its own address, within ten minutes', async () => {
  const code = await sentCode()
  // Five digits fail on their form before the stored code is read, so no guess is lost.
  expect(await verify('12345')).toEqual({ error: 'invalid' })
  expect(await verify(code, 'other@example.com')).toEqual({ error: 'no_code' })
  expect(await verify(code)).toHaveProperty('token')
  expect(await verify(code)).toEqual({ error: 'no_code' })

  const late = await sentCode()
  // Exactly ten minutes is already too late, as the age is compared with `>=`.
  jest.advanceTimersByTime(10 * 60_000)
  expect(await verify(late)).toEqual({ error: 'expired' })
})

it('gives a code up after five wrong guesses', async () => {
  const code = await sentCode()
  // The fifth wrong guess still answers 'wrong_code', with 0 left. Only the sixth try is
  // 'too_many', even with the right code.
  for (const attemptsLeft of [4, 3, 2, 1, 0]) {
    expect(await verify(another(code))).toEqual({ error: 'wrong_code', attemptsLeft })
  }
  expect(await verify(code)).toEqual({ error: 'too_many' })
})

it('sends a code every thirty seconds at most, and five in an hour', async () => {
  await request()
  jest.advanceTimersByTime(10_000)
  // Ten of the thirty seconds have passed, so twenty remain.
  expect(await request()).toEqual({ error: 'too_soon', retryAfter: 20 })

  // The refused request was not counted, because the pause is checked first. One sent before and
  // four here make five, and the sixth is over the limit.
  for (const answer of [...Array(4).fill({ ok: true }), { error: 'rate_limited' }]) {
    jest.advanceTimersByTime(30_000)
    expect(await request()).toEqual(answer)
  }
})

it("confirms an account's phone without ever requiring it", async () => {
  await signUp()
  const phone = '+218912345678'
  expect(await callService('GET /api/account/phone?client=android')).toEqual({
    required: false,
    verified: false,
  })
  expect(await callService('POST /api/account/phone/request', { phone: '0912' })).toEqual({
    error: 'invalid_phone',
  })

  // The number is typed in its local form and answered with the country code.
  expect(await callService('POST /api/account/phone/request', { phone: '0912345678' })).toEqual({
    phone,
    resendAfter: 30,
  })
  expect(await callService('POST /api/account/phone/verify', { code: takeShownCode() })).toEqual({ phone })
  expect(await callService('GET /api/account/phone')).toEqual({
    required: false,
    verified: true,
    phone,
    via: 'code',
  })
})
