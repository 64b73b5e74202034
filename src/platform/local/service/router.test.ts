/*
 * Tests what the service does around its endpoints: refusing callers without a token, matching
 * addresses, failing like a network, limiting support messages and streaming. Most requests go
 * through `sendToService`, which gives the raw response, so the status can be checked as well as
 * the body. The streaming test calls its helper directly and needs no route.
 */
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { callService, resetBackend, signUp } from '@/platform/local/testing/testBackend'
import { sendToService } from '@/platform/service'
import { streamedAnswer } from './endpoint'

beforeEach(resetBackend)

it.each([
  'DELETE /api/account',
  'GET /api/account/phone?client=android',
  'POST /api/account/phone/request',
  'POST /api/account/phone/verify',
  'GET /api/business',
  'POST /api/business',
  'POST /api/business/delete',
  'GET /api/invites',
  'POST /api/invites',
  'POST /api/invites/redeem',
  'DELETE /api/invites/K7P4M2XY',
  'POST /api/staff',
  'POST /api/staff/reset',
  'POST /api/staff/phone',
  'GET /api/staff/details',
  'POST /api/docs/upload',
  'GET /api/docs/file?path=a/b',
  'DELETE /api/docs/file',
  'GET /api/docs/usage',
  'POST /api/assets',
  'GET /api/assets/a',
  'DELETE /api/assets/a',
])('answers %s to nobody without a real token', async (route) => {
  const { uid } = await signUp()
  const [method, path = ''] = route.split(' ')
  // A uid is well formed but is no token. The requests carry no valid fields either, so a 401 also
  // shows that the caller is checked before what he sent.
  const response = await sendToService(path, { method, headers: { Authorization: `Bearer ${uid}` } })
  expect([response.status, await response.json()]).toEqual([401, { error: 'unauthenticated' }])
})

// The two bodies are not refused by the router. Broken JSON and `null` both become an empty set of
// fields, and the endpoint answers 400 for the field it misses.
it.each([
  { request: 'an unknown path', method: 'GET', path: '/api/nothing', status: 404 },
  { request: 'a known path by another method', method: 'GET', path: '/api/support', status: 404 },
  { request: 'a broken escape in the path', method: 'DELETE', path: '/api/invites/%E0', status: 400 },
  { request: 'a body that is not JSON', method: 'POST', path: '/api/support', body: '{', status: 400 },
  { request: 'a body that is null', method: 'POST', path: '/api/staff/login', body: 'null', status: 400 },
])('answers $request with $status', async ({ path, method, body, status }) => {
  expect((await sendToService(path, { method, body })).status).toBe(status)
})

it('gives no answer while the line is down, nor to a path that could name another host', async () => {
  await expect(sendToService('@example.com/api/business')).rejects.toThrow('begins with "/"')
  await setDatabaseLine({ state: 'unreachable' })
  // A dead line must reject, as `fetch` does, and not resolve with an error status.
  await expect(sendToService('/api/business')).rejects.toThrow(TypeError)
})

it('takes five messages for support in an hour', async () => {
  const answers = []
  for (let sent = 0; sent < 6; sent++)
    answers.push(await callService('POST /api/support', { message: 'لا تعمل الطابعة' }))
  // Of six answers the slice keeps the fifth and the sixth, the two sides of the limit.
  expect(answers.slice(4)).toEqual([{ ok: true }, { error: 'rate_limited' }])
})

it('hands over a streamed answer before its end, and stops its source when the reader leaves', async () => {
  const onStop = jest.fn()
  async function* endless() {
    try {
      // Never finishes by itself, so a helper that collected the whole text before answering would
      // hang here. Only a reader's cancel can bring it to the `finally`.
      while (true) yield 'نعم'
    } finally {
      onStop()
    }
  }
  const reader = streamedAnswer(endless(), 'text/plain').body?.getReader()
  expect(new TextDecoder().decode((await reader?.read())?.value)).toBe('نعم')
  await reader?.cancel()
  expect(onStop).toHaveBeenCalled()
})
