/*
 * Checks what the WhatsApp calls send and how they read what comes back, from refusals made before
 * any request to the log and its monthly cap. Every test opens its own business with one customer
 * and switches the pretended WhatsApp on. Requests pass through the spy unless answerWith has
 * queued a reply, which serves one request only. The cap is held by the module, not by the
 * business, so it carries over from one test to the next.
 */
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aMembership } from '@/core/team/testing/fixtures'
import { kv } from '@/platform/device/kv'
import * as service from '@/platform/service'
import { PRETENDED_WHATSAPP } from '@/platform/whatsapp'
import { setDemoFlag } from '@/store/demo/demoMode'
import { continueAs, openTestBusiness, type TestBusiness } from '@/store/testing/testBusiness'
import { noteWrite } from '@/store/writes/journal'
import { setActiveShop } from '@/store/writes/paths'
import { startViewAs } from '@/store/writes/viewAs'
import { canSendWhatsApp, fetchWaMessages, sendViaWhatsApp, waMonthlyCap } from './whatsapp'

const request = jest.spyOn(service, 'sendToService')
const answerWith = (body: string, status = 200) =>
  request.mockResolvedValueOnce(new Response(body, { status }))

let business: TestBusiness

beforeEach(async () => {
  business = await openTestBusiness({ customers: [aCustomer({ id: 'salem', phone: '0912345678' })] })
  kv.set(PRETENDED_WHATSAPP, 'on')
  // Forgets the calls made while the business was opened, so that lastCall and the check for no
  // calls speak of the test alone.
  request.mockClear()
})

// A code in the body wins over the status, as with cap under 200. An unreadable body counts as one
// without fields, so an empty 200 lacks the ok that a send requires and becomes http_200.
it.each([
  { answer: 'names a code', body: '{"ok":false,"error":"cap"}', status: 200, code: 'cap' },
  { answer: 'comes too often', body: '{}', status: 429, code: 'rate_limited' },
  { answer: 'is no JSON', body: '<html>', status: 500, code: 'http_500' },
  { answer: 'does not say that it was done', body: '', status: 200, code: 'http_200' },
])('fails with $code when the answer $answer', async ({ body, status, code }) => {
  answerWith(body, status)
  expect(await sendViaWhatsApp('statement', 'salem')).toEqual({
    ok: false,
    code,
    message: expect.any(String),
  })
})

// The conditions pile up and none is undone: each new one is checked earlier in sendViaWhatsApp,
// so its code replaces the last.
it('asks nobody while a member is viewed, in the demo, or where there is no WhatsApp', async () => {
  kv.remove(PRETENDED_WHATSAPP)
  expect(canSendWhatsApp()).toBe(false)
  expect(await sendViaWhatsApp('statement', 'salem')).toMatchObject({ code: 'no_whatsapp' })
  setDemoFlag(true)
  expect(await sendViaWhatsApp('statement', 'salem')).toMatchObject({ code: 'demo' })
  expect(await fetchWaMessages()).toEqual([])
  startViewAs(aMembership())
  expect(await sendViaWhatsApp('statement', 'salem')).toMatchObject({ code: 'view_as' })
  expect(request).not.toHaveBeenCalled()
})

it("names the business only when it is another's, and asks for a whole number of messages", async () => {
  await fetchWaMessages({ customerId: 'a&b', limit: 500 })
  expect(request.mock.lastCall).toEqual([
    '/api/whatsapp/messages?customer=a%26b&limit=200',
    { headers: { Authorization: expect.stringContaining('Bearer ') }, signal: expect.anything() },
  ])
  await continueAs('cashier')
  // Rounded down, 0.5 is 0, which the clamp lifts to 1. A limit of 0 is left out before any
  // rounding, and the question mark goes with it.
  await fetchWaMessages({ limit: 0.5 })
  expect(request.mock.lastCall).toEqual([
    '/api/whatsapp/messages?limit=1',
    expect.objectContaining({ headers: expect.objectContaining({ 'X-Shop': business.shop }) }),
  ])
  await fetchWaMessages({ limit: 0 })
  expect(request.mock.lastCall?.[0]).toBe('/api/whatsapp/messages')
})

it('sends in the business in which it began, though another is opened while a write is on its way', async () => {
  const { uid } = await continueAs('cashier')
  noteWrite()
  // The business is fixed as the call is made, before the wait for pending writes, so the switch
  // on the next line comes too late to change X-Shop.
  const sent = sendViaWhatsApp('statement', 'salem')
  setActiveShop(uid)
  expect(await sent).toMatchObject({ ok: true })
  expect(request.mock.lastCall?.[1]?.headers).toMatchObject({ 'X-Shop': business.shop })
})

it('passes over what is no message in the log', async () => {
  answerWith('{"messages":[null,7,{"id":"a"}]}')
  expect(await fetchWaMessages()).toEqual([{ id: 'a' }])
})

it('learns how many messages a month may have', async () => {
  // The refused caps come first, because an accepted one would replace the initial 300 for good.
  for (const cap of ['"500"', '0', '-1']) {
    answerWith(`{"cap":${cap}}`)
    expect(await fetchWaMessages()).toEqual([])
  }
  expect(waMonthlyCap()).toBe(300)
  answerWith('{"cap":500}')
  await fetchWaMessages()
  expect(waMonthlyCap()).toBe(500)
})
