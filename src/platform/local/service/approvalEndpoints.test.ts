/*
 * Drives the PIN endpoints through the local service and checks both their answers and the
 * published list of approvers. Each test starts from a reset backend with a frozen clock, a shop,
 * a manager who has set a PIN, and a cashier. Signing somebody up also signs him in, so a test
 * acts as the cashier, the last to join, until it calls `signInAs`.
 */
import { doc, getDb, getDoc } from '@/platform/database/database'
import {
  callService,
  resetBackend,
  signInAs,
  signUp,
  signUpMember,
} from '@/platform/local/testing/testBackend'

const PIN = '2580'

let shop: string
let manager: string
let cashier: string

/**
 * Sends no uid: the PIN goes to whoever is signed in.
 */
const setPin = (pin: unknown = PIN) => callService('POST /api/pin', { shop, pin, name: 'سالم' })
const clearPin = (uid: string) => callService('DELETE /api/pin', { shop, uid })
const approve = (fields = {}) => {
  const request = { shop, approver: manager, pin: PIN, action: 'void', amount: 150_000, ref: 'sale' }
  return callService('POST /api/pos/approve', { ...request, ...fields })
}
/**
 * Reads as the signed-in user, under the access rules, so it also shows that a cashier may read
 * the list.
 */
const listed = async () => (await getDoc(doc(getDb(), `approvers/${shop}`))).data()?.people

beforeEach(async () => {
  // The lock's end is compared as an exact time, so the clock has to stand still.
  jest.useFakeTimers({ now: Date.parse('2026-03-01T08:00:00.000Z') })
  resetBackend()
  shop = (await signUp()).uid
  manager = (await signUpMember(shop, { role: 'manager' })).uid
  // Has to run before the cashier signs up, while the manager is still the one signed in.
  await setPin()
  cashier = (await signUpMember(shop)).uid
})
afterEach(() => jest.useRealTimers())

it('approves with the PIN of a manager, whom the whole team sees by name alone', async () => {
  expect(await listed()).toEqual({ [manager]: { name: 'سالم', role: 'manager' } })
  expect(await approve()).toEqual({ id: expect.any(String), by: manager, byName: 'سالم' })
  await expect(getDoc(doc(getDb(), `approvers/${shop}/pins/${manager}`))).rejects.toMatchObject({
    code: 'permission-denied',
  })
})

// `constructor` is inherited by plain objects, so a lookup that took more than own keys would let
// it through as an action.
it.each([
  { fault: 'a PIN of three digits', fields: { pin: '258' }, error: 'bad_request' },
  { fault: 'a PIN that is no text', fields: { pin: 2580 }, error: 'bad_request' },
  { fault: 'an unknown action', fields: { action: 'constructor' }, error: 'bad_request' },
  { fault: "another business's name", fields: { shop: 'another' }, error: 'forbidden' },
  { fault: 'a path for an approver', fields: { approver: 'a/b' }, error: 'not_an_approver' },
])('refuses $fault', async ({ fields, error }) => {
  expect(await approve(fields)).toEqual({ error })
})

it('locks a PIN after five wrong tries, from whichever phone, until its owner sets a new one', async () => {
  // The count belongs to the approver: three wrong tries by the cashier leave 2, and the next
  // phone goes on with 1 and 0. After that even the right PIN is refused, until 15 minutes after
  // 08:00.
  for (const left of [4, 3, 2]) expect(await approve({ pin: '0000' })).toEqual({ error: 'wrong_pin', left })
  await signUpMember(shop)
  for (const left of [1, 0]) expect(await approve({ pin: '0000' })).toEqual({ error: 'wrong_pin', left })
  expect(await approve()).toEqual({ error: 'locked', until: '2026-03-01T08:15:00.000Z' })

  await signInAs(manager)
  // The clock has not moved, so it is the new PIN that lifts the lock, not the passing of time.
  await setPin('1470')
  expect(await approve({ pin: '1470' })).toHaveProperty('id')
})

it('takes nobody who is no manager any more, and no longer lists him', async () => {
  await signInAs(shop)
  await callService('POST /api/pin', { shop, pin: '1470' })
  const { uid: partner } = await signUpMember(shop, { role: 'partner' })
  // A partner has the role but no PIN yet, while a cashier lacks the role itself. The two are told
  // apart.
  expect(await approve({ approver: partner })).toEqual({ error: 'no_pin' })
  expect(await approve({ approver: cashier })).toEqual({ error: 'not_an_approver' })

  await signInAs(manager)
  await callService('DELETE /api/account')
  await signInAs(cashier)
  expect(await approve()).toEqual({ error: 'not_an_approver' })
  // The owner sent no name with his PIN, hence the empty one.
  expect(await listed()).toEqual({ [shop]: { name: '', role: 'owner' } })
})

it.each([
  { who: 'the manager himself', as: () => manager, answer: {} },
  { who: 'the owner', as: () => shop, answer: {} },
  { who: 'a cashier', as: () => cashier, answer: { error: 'forbidden' } },
])('lets $who take the PIN away: $answer', async ({ as, answer }) => {
  await signInAs(as())
  expect(await clearPin(manager)).toEqual(answer)
  expect(await listed()).toEqual(
    'error' in answer ? expect.objectContaining({ [manager]: expect.anything() }) : {},
  )
})

it('lets no cashier set one', async () => {
  expect(await setPin()).toEqual({ error: 'forbidden' })
})
