/*
 * Plays sequences of calls against the simulated service on a clock that the tests set. The state
 * is carried from call to call in one variable: an accepted call replaces it, a refused one leaves
 * it alone. Nothing happens between calls, so a number becomes connected only when a later call
 * finds that its time has come. That is why the tests read again after moving the clock.
 */
import { PAIRING_LIFE_MS, type WaOwnState } from './ownNumber'
import { demoE164, NO_LINK, type Simulated, simulateOwnNumber, type WaOwnCall } from './simulation'

/**
 * Fixed, so that the expected times can be written out in full.
 */
const START = Date.parse('2026-03-20T12:00:00Z')

/**
 * Shared by the calls of one test and reset before each, or a number linked in one test would leak
 * into the next.
 */
let link = NO_LINK
beforeEach(() => {
  link = NO_LINK
})

/** One call to the service, so long after the start. */
function call(step: WaOwnCall, fields: Simulated['fields'] = {}, after = 0, linksAfterMs?: number) {
  // `after` counts from `START`, not from the previous call. A refusal returns its bare code
  // before `link` is assigned.
  const outcome = simulateOwnNumber(link, step, { fields, now: START + after, linksAfterMs })
  if ('refusal' in outcome) return outcome.refusal
  link = outcome.link
  return outcome.answer as WaOwnState & { code?: string }
}

const byCode = { method: 'code', phone: '091 000 0000' }

it('links a number some seconds after its code was asked for', () => {
  expect(call('link', byCode)).toMatchObject({
    code: expect.stringMatching(/^\w{8}$/),
    number: { status: 'pending', linkedAt: null },
    pairing: { round: 0, ttlMs: PAIRING_LIFE_MS, phone: '+218910000000', renews: true, expired: false },
  })
  // One millisecond short of the six seconds, the pairing is still shown with its remaining time.
  expect(call('read', {}, 5_999)).toMatchObject({ pairing: { ttlMs: PAIRING_LIFE_MS - 5_999 } })
  const linked = call('read', {}, 6_000)
  expect(linked).toMatchObject({
    number: { status: 'connected', phone: '+218910000000', linkedAt: '2026-03-20T12:00:06.000Z' },
  })
  expect(linked).not.toHaveProperty('pairing')

  call('link', { method: 'qr' }, 60_000)
  // Linking again makes the number pending but keeps the moment of its first link.
  expect(link.number).toMatchObject({ status: 'pending', linkedAt: '2026-03-20T12:00:06.000Z' })
})

it('starts the wait again with a new code, and not with another method', () => {
  call('link', byCode)
  // A switch keeps the start and the due time of the pairing, so the three seconds already gone
  // still count.
  const switched = call('method', { method: 'qr' }, 3_000)
  expect(switched).toMatchObject({ number: { method: 'qr' }, pairing: { ttlMs: PAIRING_LIFE_MS - 3_000 } })
  expect(switched).toHaveProperty('qr', expect.stringContaining('data:image/png'))
  // A new code at 5 seconds moves the due time to 11, so the read at 6 still finds the number
  // pending.
  call('link', byCode, 5_000)
  expect(call('read', {}, 6_000)).toMatchObject({ number: { status: 'pending' } })
  expect(call('read', {}, 11_000)).toMatchObject({ number: { status: 'connected' } })
})

it('renews a code that nobody enters, until the last one has run out', () => {
  // An infinite delay means that the code is never entered, which leaves only the renewals to
  // watch.
  const first = call('link', byCode, 0, Number.POSITIVE_INFINITY)
  const second = call('read', {}, PAIRING_LIFE_MS)
  expect(second).toMatchObject({ pairing: { round: 1, ttlMs: PAIRING_LIFE_MS, expired: false } })
  expect(second).not.toHaveProperty('pairing.code', first)
  // There are three codes, and the round stops at the last. After three full lives that one has
  // run out too, and nothing renews it.
  expect(call('read', {}, 3 * PAIRING_LIFE_MS)).toMatchObject({
    number: { status: 'pending' },
    pairing: { ttlMs: 0, expired: true, renews: false },
  })
})

it('refuses what cannot be linked', () => {
  expect(call('link', { method: 'code' })).toBe('bad_phone')
  // Five digits become "+2189100", which is too short for a Libyan mobile.
  expect(call('link', { method: 'code', phone: '09100' })).toBe('bad_phone')
  expect(call('method', { method: 'qr' })).toBe('not_pending')
  expect(call('settings', { dailyCap: 30 })).toBe('not_linked')
  // A QR code needs no phone number, so this link is accepted. Switching it to a typed code then
  // fails, as neither the call nor the pairing has a number.
  call('link', { method: 'qr' })
  expect(call('method', { method: 'code' })).toBe('bad_phone')
})

it('changes only the settings that it is given', () => {
  call('link', byCode)
  call('settings', { dailyCap: 30 })
  // Only scenarios that are off are stored, so `true` leaves no key. The cap is not mentioned and
  // stays 30.
  call('settings', { scenarios: { waThankYou: false, waQuoteSent: true } })
  expect(link.number?.settings).toEqual({ dailyCap: 30, scenarios: { waThankYou: false } })
  // An explicit null clears the cap, unlike a missing one, and `true` removes the stored key.
  call('settings', { dailyCap: null, scenarios: { waThankYou: true } })
  expect(link.number?.settings).toEqual({ dailyCap: null, scenarios: {} })
})

it.each([
  ['091 000 0000', '+218910000000'],
  ['٠٩١٠٠٠٠٠٠٠', '+218910000000'],
  ['218910000000', '+218910000000'],
  ['00201000000000', '+201000000000'],
  ['+201000000000', '+201000000000'],
  ['—', ''],
])('reads %s as %s', (typed, phone) => {
  expect(demoE164(typed)).toBe(phone)
})
