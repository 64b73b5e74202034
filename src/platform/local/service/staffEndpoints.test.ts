/*
 * Follows staff accounts through the service: a manager adds someone by phone, that person logs in
 * with the password he was given, and resets or number changes act on the account later. The
 * helpers mirror these steps, and all of them work on the current `shop`. Signing in as staff
 * replaces the session on the device, so later calls run as that person until another sign-in. The
 * clock is frozen, which is why exact times can be expected.
 */
import { collection, deleteDoc, doc, getDb, getDocs } from '@/platform/database/database'
import { startSession } from '@/platform/local/accounts/tokens'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import {
  callService,
  resetBackend,
  signInAs,
  signUp,
  signUpMember,
  takeShownCode,
} from '@/platform/local/testing/testBackend'
import { sendToService } from '@/platform/service'
import { getFirebaseAuth, signInWithCustomToken } from '@/platform/signIn/auth'
import { rosterOf } from './businesses'

/**
 * The form in which the service reports and stores the local number `0912345678`: the leading zero
 * gives way to the country code.
 */
const PHONE = '+218912345678'

/**
 * Read by the helpers when they are called, so a test that assigns another business here redirects
 * all of them from then on.
 */
let shop: string

const add = (fields = {}) =>
  callService('POST /api/staff', { shop, phone: '0912345678', name: 'سالم', role: 'cashier', ...fields })
/**
 * Written with spaces on purpose: it must find the same account as the unspaced number used in
 * `add`.
 */
const logIn = (password?: string, phone = '091 234 5678') =>
  callService('POST /api/staff/login', { phone, password })
const reset = (uid: string) => callService('POST /api/staff/reset', { shop, uid })
const setPhone = (uid: string, phone: string) => callService('POST /api/staff/phone', { shop, uid, phone })
const roster = () => privilegedDb.read((documents) => rosterOf(documents, shop))

/**
 * Leaves the staff member signed in on this device. A refused login has no token, and the sign-in
 * then fails instead of going on as the previous user.
 */
async function signInAsStaff(password?: string) {
  const { token = '' } = await logIn(password)
  return (await signInWithCustomToken(getFirebaseAuth(), token)).user
}

/**
 * Safe to call for someone already added: adding again reports the same phone, and the uid is then
 * looked up in the roster by it.
 */
async function addedUid(fields = {}): Promise<string> {
  const { phone } = await add(fields)
  return (await roster()).find((row) => row.phone === phone)?.uid ?? ''
}

beforeEach(async () => {
  jest.useFakeTimers({ now: Date.parse('2026-03-01T08:00:00.000Z') })
  resetBackend()
  shop = (await signUp()).uid
})
afterEach(() => jest.useRealTimers())

it('makes an account that signs in by phone, works in the business and starts none of its own', async () => {
  const { password, ...answer } = await add({ email: 'salem@example.com' })
  expect(answer).toEqual({ phone: PHONE, alreadyMember: false })
  // Adding a member again changes nothing: the roster below still has him as cashier, not partner.
  expect(await add({ role: 'partner' })).toEqual({ phone: PHONE, alreadyMember: true })

  const user = await signInAsStaff(password)
  // The e-mail given by the manager belongs to the roster row. The account itself has none, so it
  // offers no second way to sign in.
  expect(user).toMatchObject({ displayName: 'سالم', phoneNumber: PHONE, email: null })
  expect((await user.getIdTokenResult()).claims).toEqual({ staffOnly: true })
  expect(await roster()).toMatchObject([
    { uid: user.uid, role: 'cashier', series: 'أ', email: 'salem@example.com' },
  ])
  expect((await getDocs(collection(getDb(), `users/${shop}/invoices`))).empty).toBe(true)
  expect(await callService('POST /api/business', { name: 'محلي' })).toEqual({ error: 'staff_only' })
  expect(await callService('POST /api/invites', { role: 'cashier' })).toEqual({ error: 'forbidden' })
})

it.each([
  { fault: 'a short number', fields: { phone: '09123' }, error: 'bad_phone' },
  { fault: 'a blank name', fields: { name: ' ' }, error: 'no_name' },
  { fault: 'half an e-mail', fields: { email: 'salem@' }, error: 'bad_email' },
  { fault: 'the role of owner', fields: { role: 'owner' }, error: 'bad_role' },
  { fault: 'a role above what a manager gives', fields: { role: 'manager' }, error: 'forbidden' },
  { fault: "somebody else's business", fields: { shop: 'another' }, error: 'forbidden' },
  { fault: 'a path for a business', fields: { shop: 'a/members/b' }, error: 'forbidden' },
])('refuses a manager who adds with $fault', async ({ fields, error }) => {
  // Signs in the new manager, so the cases run with his rights and not the owner's. That is why
  // giving the role of manager is forbidden here.
  await signUpMember(shop, { role: 'manager' })
  expect(await add(fields)).toEqual({ error })
  // No account was made by the refused call, and the login answers `wrong`, the same as for a bad
  // password, without revealing that the number is unknown.
  expect(await logIn('anything')).toEqual({ error: 'wrong' })
})

it('locks a number after five wrong passwords, until a new password is made', async () => {
  const uid = await addedUid()
  for (const guess of 'abcde') expect(await logIn(guess)).toEqual({ error: 'wrong' })
  // Five guesses are merely wrong and the sixth meets the lock, which runs fifteen minutes from
  // the frozen 08:00. The reset on the next line lifts it at once, without the clock moving.
  expect(await logIn('f')).toEqual({ error: 'locked', until: '2026-03-01T08:15:00.000Z' })
  expect(await logIn((await reset(uid)).password)).toHaveProperty('token')
})

it('ends the old password and its sessions with a reset', async () => {
  const old = await add()
  const { uid } = await signInAsStaff(old.password)
  // A login token taken before the reset but not yet used. It must die with the old password, or
  // it could still be exchanged for a session afterwards.
  const { token = '' } = await logIn(old.password)
  // The reset has to come from the owner while this device stays signed in as staff, so he gets a
  // separate session whose token is sent by hand.
  const ownersOtherPhone = await startSession(shop)

  // Puts the reset a second after the sessions began, so that they are clearly older than
  // `signedOutAt`.
  jest.advanceTimersByTime(1_000)
  const headers = { Authorization: `Bearer ${ownersOtherPhone?.token}` }
  const response = await sendToService('/api/staff/reset', {
    method: 'POST',
    headers,
    body: JSON.stringify({ shop, uid }),
  })
  const { password } = await response.json()

  const invoices = collection(getDb(), `users/${shop}/invoices`)
  expect(await roster()).toMatchObject([{ signedOutAt: '2026-03-01T08:00:01.000Z' }])
  // The running session is cut off on both sides: the database denies it and the service no longer
  // knows it.
  await expect(getDocs(invoices)).rejects.toMatchObject({ code: 'permission-denied' })
  expect(await callService('GET /api/account/phone')).toEqual({ error: 'unauthenticated' })
  await expect(signInWithCustomToken(getFirebaseAuth(), token)).rejects.toThrow('auth/invalid-custom-token')
  expect(await logIn(old.password)).toEqual({ error: 'wrong' })

  await signInAsStaff(password)
  expect((await getDocs(invoices)).empty).toBe(true)
})

it('lets him in with a password that was made under a clock that ran ahead', async () => {
  const uid = await addedUid()
  jest.setSystemTime(Date.parse('2027-03-01T08:00:00.000Z'))
  const { password } = await reset(uid)
  // The reset is now dated a year after the coming sign-in. Comparing times alone would count the
  // new session as older than the reset and shut him out.
  jest.setSystemTime(Date.parse('2026-03-01T08:00:00.000Z'))
  await signInAsStaff(password)
  expect((await getDocs(collection(getDb(), `users/${shop}/invoices`))).empty).toBe(true)
})

it('moves an account to a number that is free, with its password', async () => {
  const { password } = await add()
  const uid = await addedUid()
  await add({ phone: '0920000000' })

  // The number belongs to the person added just above. The refusal leaves the account where it
  // was, so the next move still starts from the first number.
  expect(await setPhone(uid, '0920000000')).toEqual({ error: 'phone_taken' })
  expect(await setPhone(uid, '0940000000')).toEqual({ hasPassword: true })
  // The old number stops working at once, and the same password opens the account under the new
  // one.
  expect(await logIn(password)).toEqual({ error: 'wrong' })
  expect(await logIn(password, '0940000000')).toHaveProperty('token')
})

describe('nobody takes over an account', () => {
  it('that its holder made himself', async () => {
    const { uid } = await signUpMember(shop)
    // Making a member signs him in, so the owner has to return before he can try to manage anyone.
    await signInAs(shop)
    const staff = await addedUid()

    expect(await reset(uid)).toEqual({ error: 'forbidden' })
    expect(await setPhone(uid, '0940000000')).toEqual({ error: 'forbidden' })
    // `managed` separates the two kinds: true for the account the business created, false for the
    // one its holder made himself.
    expect(await callService(`GET /api/staff/details?shop=${shop}`)).toMatchObject({
      people: {
        [uid]: { managed: false, lastSignIn: '2026-03-01T08:00:00.000Z' },
        [staff]: { managed: true, phone: PHONE },
      },
    })
  })

  it('of a higher role', async () => {
    const uid = await addedUid({ role: 'partner' })
    await signUpMember(shop, { role: 'manager' })
    // The account is one the business made, so it is the role that stands in the way: a manager
    // may not reset a partner.
    expect(await reset(uid)).toEqual({ error: 'forbidden' })
  })

  it("of another business's staff, by adding its number to his own", async () => {
    const { password } = await add()
    const { uid } = await signInAsStaff(password)
    // Runs as the staff member, who proves with the code that the number is his. That lets a
    // second business add the existing account, where the unproven number in the last test is
    // refused as taken.
    await callService('POST /api/account/phone/request', { phone: PHONE })
    await callService('POST /api/account/phone/verify', { code: takeShownCode() })

    shop = (await signUp()).uid
    expect(await add()).toEqual({ phone: PHONE, alreadyMember: false })
    // Belonging to this business too gives its owner no power over the password, which would also
    // open the first one.
    expect(await reset(uid)).toEqual({ error: 'forbidden' })
  })
})

it('hires nobody through an account that somebody else made for his number', async () => {
  const { password } = await add()
  const taker = shop
  shop = (await signUp()).uid
  // Nobody has proven this number, and the password is known to the business that made the
  // account. Hiring through it would let that business in here, so the add is refused and the
  // roster stays empty.
  expect(await add()).toEqual({ error: 'phone_taken' })
  expect(await roster()).toEqual([])

  // Dropped by whoever made it, the account loses the number, and its password opens nothing.
  const { uid } = await signInAsStaff(password)
  await deleteDoc(doc(getDb(), `memberships/${taker}/members/${uid}`))
  await signInAs(shop)
  const hired = await add()
  expect(await logIn(password)).toEqual({ error: 'wrong' })
  // The same number now leads to a new account with a new uid, so nothing tied to the earlier one
  // carries over.
  expect((await signInAsStaff(hired.password)).uid).not.toBe(uid)
})
