/*
 * Checks that answers pass through whatever their status, that a demo answers for the service
 * except on sign-in codes, and that a bad path or an unknown public address is an error.
 */
import { resetBackend } from '@/platform/local/testing/testBackend'
import { DEMO_SERVER_MESSAGE, setDemoFlag } from '@/store/demo/demoMode'
import { apiFetch, apiUrl, publicOrigin } from './service'

const POST = { method: 'POST', body: '{}' }

beforeEach(resetBackend)
afterEach(() => setDemoFlag(false))

it("hands on the service's answer, whatever its status", async () => {
  expect((await apiFetch('/api/business', POST)).status).toBe(401)
})

it('answers for the service in a demo, except about sign-in codes', async () => {
  setDemoFlag(true)
  const answer = await apiFetch('/api/business', POST)
  expect([answer.status, await answer.json()]).toEqual([503, { error: 'demo', message: DEMO_SERVER_MESSAGE }])
  expect((await apiFetch('/api/auth/otp/send', POST)).status).not.toBe(503)
})

it('refuses a path that could name another host', async () => {
  // Joined to the base address, the text before "@" would be read as user information and
  // example.com as the host.
  expect(() => apiUrl('@example.com/')).toThrow('begins with "/"')
  await expect(apiFetch('.example.com/')).rejects.toThrow('begins with "/"')
})

it('guesses no public address outside a browser', () => {
  expect(publicOrigin).toThrow('EXPO_PUBLIC_APP_ORIGIN')
})
