/*
 * Drives the built-in sign-in through its client functions, and looks behind them into accounts,
 * tokens and the key-value store where the outcome alone would prove too little. The tests share
 * one auth client, with resetBackend run before each. Refusals are compared by error code through
 * outcomeOf. A fake clock lets a lockout pass, and a second copy of the modules plays the app
 * after a restart.
 */
import { pbkdf2Sync } from 'node:crypto'

import { doc, getDb, getDoc, setDoc } from '@/platform/database/database'
import { openAlerts } from '@/platform/device/alerts'
import { kv } from '@/platform/device/kv'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { resetBackend, signUp } from '@/platform/local/testing/testBackend'
import {
  createUserWithEmailAndPassword,
  getFirebaseAuth,
  onAuthStateChanged,
  sendPasswordResetEmail,
  signInWithCustomToken,
  signInWithEmailAndPassword,
  signOut,
  updateProfile,
} from '@/platform/signIn/auth'
import { accountOf } from './account'
import { setPasswordCost } from './passwords'
import { endAllSessions, issueCustomToken, whoHasToken } from './tokens'

const auth = getFirebaseAuth()
const EMAIL = 'ali@example.com'
const PASSWORD = 'كلمة سر طويلة'

const create = (email = EMAIL, password = PASSWORD) => createUserWithEmailAndPassword(auth, email, password)
const signIn = (password = PASSWORD, email = EMAIL) => signInWithEmailAndPassword(auth, email, password)
/**
 * Turning a rejection into its code lets several attempts run under one Promise.all, which would
 * otherwise fail at the first refusal.
 */
const outcomeOf = (attempt: Promise<unknown>) =>
  attempt.then(
    () => 'accepted',
    ({ code }) => code,
  )

beforeEach(resetBackend)
// Done here and not at the end of a test, so that a failed test does not leave its fake clock to
// the next one.
afterEach(() => jest.useRealTimers())

it('signs a newcomer up, out and in again, and his books follow', async () => {
  const heard: (string | undefined)[] = []
  const stop = onAuthStateChanged(auth, (user) => heard.push(user?.uid))

  const { user } = await create(' Ali@Example.com ')
  await updateProfile(user, { displayName: 'علي' })
  const invoice = doc(getDb(), `users/${user.uid}/invoices/first`)
  await setDoc(invoice, { total: 5_000 })
  // A changed name keeps the token, so the client must keep the same user object, and the list
  // below gets no extra entry for it.
  expect(auth.currentUser).toBe(user)

  const oldToken = await user.getIdToken()
  await signOut(auth)
  expect(await outcomeOf(getDoc(invoice))).toBe('permission-denied')
  expect(await whoHasToken(oldToken)).toBeUndefined()

  expect((await signIn()).user).toMatchObject({ uid: user.uid, email: EMAIL, displayName: 'علي' })
  expect((await getDoc(invoice)).data()).toEqual({ total: 5_000 })
  // The first undefined is the report made on subscribing, when nobody was signed in; the second
  // is the sign-out.
  expect(heard).toEqual([undefined, user.uid, undefined, user.uid])
  stop()
})

// Each attempt is a function, because it may start only after the test has made the account it
// runs against.
it.each([
  {
    attempt: 'a second account for an address',
    run: () => create('ALI@example.com'),
    code: 'auth/email-already-in-use',
  },
  {
    attempt: 'a password of five letters',
    // Five characters, where six are the least that hashNewPassword takes.
    run: () => create('b@example.com', '12345'),
    code: 'auth/weak-password',
  },
  { attempt: 'an address without a domain', run: () => create('ali@'), code: 'auth/invalid-email' },
  { attempt: 'a wrong password', run: () => signIn('another'), code: 'auth/invalid-credential' },
  {
    attempt: 'an unknown address',
    run: () => signIn(PASSWORD, 'b@example.com'),
    code: 'auth/invalid-credential',
  },
  {
    attempt: 'a made-up token',
    run: () => signInWithCustomToken(auth, 'guess'),
    code: 'auth/invalid-custom-token',
  },
  {
    attempt: 'a sign-in without a line',
    run: () => setDatabaseLine({ state: 'unreachable' }).then(() => signIn()),
    code: 'auth/network-request-failed',
  },
])('refuses $attempt', async ({ run, code }) => {
  await create()
  // Signed out first, so that the null below shows that the refused attempt signed nobody in.
  await signOut(auth)
  expect(await outcomeOf(run())).toBe(code)
  expect(auth.currentUser).toBeNull()
})

it('makes one account of two sign-ups at once', async () => {
  // Both hash their passwords before either transaction begins. The address is looked up inside
  // the transaction, so the later one finds the account that the earlier one saved.
  const outcomes = await Promise.all([outcomeOf(create()), outcomeOf(create())])
  expect(outcomes.sort()).toEqual(['accepted', 'auth/email-already-in-use'])
})

it('keeps a password only as its salted hash, which outlives a change of cost', async () => {
  setPasswordCost(1_000)
  const { uid } = (await create()).user
  // The kept hash carries its own 1,000 rounds. The sign-in at the end passes only if those are
  // used and not the cost of new hashes, which is now 1.
  setPasswordCost(1)

  const account = await privilegedDb.read((documents) => accountOf(documents, uid))
  // Node works the hash out independently, so the kept one must be real PBKDF2 over these inputs
  // and not merely agree with itself.
  const hash = pbkdf2Sync(PASSWORD, account?.password?.salt ?? '', 1_000, 32, 'sha256').toString('hex')
  expect(account?.password).toEqual({ salt: expect.stringMatching(/^\w{24}$/), rounds: 1_000, hash })
  expect(JSON.stringify([account, kv.keys().map(kv.get)])).not.toContain(PASSWORD)
  expect(await outcomeOf(signIn())).toBe('accepted')
})

it('judges only five guesses, however many come at once, and then waits a quarter of an hour', async () => {
  // The fake clock still moves along with real time, so awaited work that needs a timer does not
  // hang.
  jest.useFakeTimers({ advanceTimers: true })
  await create()
  // Each guess is counted before its password is judged. Of the eight, five reach the comparison
  // and three are turned away with auth/too-many-requests.
  const guesses = await Promise.all([...'abcdefgh'].map((guess) => outcomeOf(signIn(guess))))
  expect(guesses.filter((code) => code === 'auth/invalid-credential')).toHaveLength(5)
  // Even the right password is refused now, since the count is looked at first.
  expect(await outcomeOf(signIn())).toBe('auth/too-many-requests')

  // The fifth attempt set the end to a whole period from its own moment, so after 15 minutes no
  // time is left and the count starts anew.
  jest.advanceTimersByTime(15 * 60_000)
  expect(await outcomeOf(signIn())).toBe('accepted')
})

it('locks nobody out over guesses that were made under a clock that ran ahead', async () => {
  jest.useFakeTimers({ advanceTimers: true })
  await create()
  const today = Date.now()
  jest.setSystemTime(today + 365 * 86_400_000)
  // Five guesses fill the count and the sixth is refused, leaving an end that lies about a year
  // after today.
  for (const guess of 'abcdef') await outcomeOf(signIn(guess))
  expect(await outcomeOf(signIn())).toBe('auth/too-many-requests')

  jest.setSystemTime(today)
  // With the clock set back, the time left is far longer than the 15-minute period, so
  // runningCount ignores the stored count.
  expect(await outcomeOf(signIn())).toBe('accepted')
})

it('works as long on an unknown address as on a wrong password', async () => {
  await create()
  // Spied on only after the sign-up, so that the hash of the new password is not among the calls
  // and the two sign-ins come first.
  const hashing = jest.spyOn(crypto.subtle, 'deriveBits')
  await outcomeOf(signIn('another'))
  await outcomeOf(signIn(PASSWORD, 'b@example.com'))
  const [known, unknown] = hashing.mock.calls.map(([method]) => method)
  hashing.mockRestore()
  // Only the salt may differ, as an unknown address gets a random one. Equal rounds are what make
  // both take as long.
  expect(unknown).toEqual({ ...Object(known), salt: expect.anything() })
})

it('resets a password through the notice, once', async () => {
  const oldToken = await (await create()).user.getIdToken()
  await sendPasswordResetEmail(auth, 'nobody@example.com')
  // An unknown address brings neither an error nor a notice.
  expect(openAlerts()).toEqual([])

  await sendPasswordResetEmail(auth, EMAIL)
  // Until the button is pressed no reset is open, so this text is judged as an ordinary password.
  expect(await outcomeOf(signIn('before the button'))).toBe('auth/invalid-credential')
  const [notice] = openAlerts()
  // The last button is the one that opens the reset; the first only cancels.
  notice?.answer(notice.buttons.at(-1))

  // A password that is too short fails before the reset is closed, so the next line can still
  // complete it.
  expect(await outcomeOf(signIn('short'))).toBe('auth/weak-password')
  expect(await outcomeOf(signIn('the new one'))).toBe('accepted')
  // The reset was closed by the new password. Were it still open, this old one would be taken as
  // the next new password.
  expect(await outcomeOf(signIn(PASSWORD))).toBe('auth/invalid-credential')
  expect(await outcomeOf(signIn('the new one'))).toBe('accepted')
  expect(await whoHasToken(oldToken)).toBeUndefined()
})

it('takes a custom token once', async () => {
  const token = await issueCustomToken((await signUp()).uid)
  expect(await outcomeOf(signInWithCustomToken(auth, token))).toBe('accepted')
  expect(await outcomeOf(signInWithCustomToken(auth, token))).toBe('auth/invalid-custom-token')
})

it('knows its user after a restart, with the time he signed in', async () => {
  const user = await signUp({ name: 'علي' })
  const before = await user.getIdTokenResult()

  let restarted = auth
  // The second copy of the modules gets this same store, which is all that the restart is meant to
  // leave. Its session module then reads the kept session afresh.
  jest.doMock('@/platform/device/kv', () => ({ kv }))
  jest.isolateModules(() => {
    restarted = require('@/platform/signIn/auth').getFirebaseAuth()
  })

  expect(restarted).not.toBe(auth)
  expect(restarted.currentUser).toMatchObject({ uid: user.uid, displayName: 'علي' })
  expect(await restarted.currentUser?.getIdTokenResult()).toEqual(before)
})

it('signs out a session that the server has ended, when it next asks', async () => {
  const user = await signUp()
  // Ended straight in the database, so the client still holds its session and learns of the end
  // only by the forced refresh.
  await privilegedDb.transact((documents) => endAllSessions(documents, user.uid))
  expect(await outcomeOf(user.getIdToken(true))).toBe('auth/user-token-expired')
  expect(auth.currentUser).toBeNull()
})
