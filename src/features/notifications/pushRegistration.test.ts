/*
 * Follows the phone's registration from its token to its entry in a business's list of devices,
 * and off it again. Most tests start it with `startPush` or `keepRegistered`, then read the list
 * with privileged access, which works without a signed-in user too. The held registration and the
 * latest start are module state that outlives a test, so `stopPush` runs after each one.
 */
import { isoDay } from '@/core/values/days'
import { push } from '@/platform/device/push'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { setDemoFlag } from '@/store/demo/demoMode'
import { beforeSignOut, signOutUser } from '@/store/session/signOut'
import { continueAs, openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { forgetDesktopDevice, PUSH_KINDS, type PushWants, registerDesktopDevice } from './devices'
import { clearLocalSync, saveLocalSync } from './localSync'
import {
  dropTokenOfOthers,
  publishLocalSync,
  pushRegistration,
  startPush,
  stopPush,
} from './pushRegistration'
import { keepRegistered, silencePhone } from './usePushNotices'

const WANTS = Object.fromEntries(PUSH_KINDS.map((kind) => [kind, true])) as PushWants

const devicesOf = async (shop: string) => {
  // `registerDevice` returns no promise, so its write has to be waited for before the list is
  // read.
  await writesAnswered()
  return privilegedDb.read((documents) =>
    documents.list(`memberships/${shop}/devices`).map(({ data }) => data),
  )
}

/**
 * For steps that give nothing to await, such as a start whose token is being held back.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, 20))

let shop: string

beforeEach(async () => {
  shop = (await openTestBusiness()).shop
  jest.spyOn(push, 'token').mockResolvedValue('phone')
})

afterEach(async () => {
  await stopPush()
  clearLocalSync(shop)
  jest.restoreAllMocks()
})

it('puts the phone on the list with its wants, and tells once through which day it reminds by itself', async () => {
  await startPush(shop, WANTS, 9)
  const digest = { on: true, syncedOn: isoDay(), coversThrough: isoDay() }
  // Saved after the start, so the digest was not part of the registration and can reach the list
  // only through `publishLocalSync`.
  saveLocalSync(shop, digest)
  // Ignored, because the phone is registered for `shop`.
  publishLocalSync('another', 9)
  publishLocalSync(shop, 9)
  const [device] = await devicesOf(shop)
  expect(device).toMatchObject({
    token: 'phone',
    uid: shop,
    platform: 'android',
    wants: WANTS,
    digest: { ...digest, hour: 9 },
  })

  // Lets the clock move on, so that a needless second write would show in `updatedAt`.
  await settled()
  publishLocalSync(shop, 9)
  expect(await devicesOf(shop)).toEqual([device])
  await stopPush()
  expect([await devicesOf(shop), pushRegistration()]).toEqual([[], undefined])
})

it('leaves no trace in a business that was left before the token came', async () => {
  let give = (_token: string) => {}
  // Holds back the first token until `give` is called; later requests are answered at once.
  jest.spyOn(push, 'token').mockImplementationOnce(() => new Promise((resolve) => (give = resolve)))
  const leave = keepRegistered('left', WANTS, 9)
  await settled()
  leave()
  const stop = keepRegistered(shop, WANTS, 9)
  await settled()
  // The first token arrives after the second start has taken over. `take` sees that its start is
  // no longer the latest and registers nothing for the business that was left.
  give('phone')
  await settled()
  expect(pushRegistration()).toEqual({ token: 'phone', shop })
  expect([await devicesOf('left'), await devicesOf(shop)]).toMatchObject([[], [{ token: 'phone' }]])
  stop()
  await settled()
  expect(await devicesOf(shop)).toEqual([])
})

it('takes the phone off the list before its user is signed out', async () => {
  const withdraw = beforeSignOut(silencePhone)
  const deleteToken = jest.spyOn(push, 'deleteToken')
  await startPush(shop, WANTS, 9)
  expect(await devicesOf(shop)).toHaveLength(1)
  await signOutUser()
  withdraw()
  expect(await privilegedDb.read((documents) => documents.list(`memberships/${shop}/devices`))).toEqual([])
  expect(deleteToken).toHaveBeenCalled()
})

it('stays off the list when the wants change while its user is being signed out', async () => {
  // Starts again from within the sign-out, after the phone was silenced. `startPush` has to turn
  // back there, or the phone would be listed anew for a user who is leaving.
  const withdraw = beforeSignOut(async () => {
    await silencePhone()
    await startPush(shop, { ...WANTS, teamSale: false }, 9)
  })
  await startPush(shop, WANTS, 9)
  await signOutUser()
  withdraw()
  expect(await privilegedDb.read((documents) => documents.list(`memberships/${shop}/devices`))).toEqual([])
})

it('gives the next user another token, also when the last one left without a line', async () => {
  const withdraw = beforeSignOut(silencePhone)
  await startPush(shop, WANTS, 9)
  // The failed deletion leaves the holder's key in place, which is how the next start knows that
  // the token is still the last user's.
  const deleteToken = jest.spyOn(push, 'deleteToken').mockRejectedValueOnce(new Error('offline'))
  jest.spyOn(console, 'warn').mockImplementationOnce(() => {})
  await signOutUser()
  withdraw()
  // The owner's uid is also the business's id, so this asks on behalf of the holder himself. His
  // token is kept, and the count stays at one.
  await dropTokenOfOthers(shop)
  expect(deleteToken).toHaveBeenCalledTimes(1)

  let end = () => {}
  // Keeps the second deletion open, to show that the start waits for it.
  deleteToken.mockImplementationOnce(() => new Promise((resolve) => (end = resolve)))
  const askForToken = jest.spyOn(push, 'token').mockClear().mockResolvedValue('new')
  await continueAs('cashier')
  const start = startPush(shop, WANTS, 9)
  await settled()
  // Two deletions, the failed one and the open one, and no request for a token yet. Asked too
  // early, the phone could hand the next user the token that is just being deleted.
  expect([deleteToken.mock.calls.length, askForToken.mock.calls.length]).toEqual([2, 0])
  end()
  await start
  expect(pushRegistration()).toEqual({ token: 'new', shop })
})

it('writes nothing in a demo', async () => {
  setDemoFlag(true)
  await startPush(shop, WANTS, 9)
  // In a demo the registration is still held in memory; only the writes to the list are left out.
  expect(pushRegistration()).toEqual({ token: 'phone', shop })
  await stopPush()
  setDemoFlag(false)
  expect(await devicesOf(shop)).toEqual([])
})

it('lists a desktop by its own id', async () => {
  const install = { installId: 'desk-0001', version: '1', os: 'x' }
  // An id takes letters, digits and hyphens, 8 to 64 of them. The underscore rules out this one,
  // and `desk-01` below has only seven characters.
  expect(registerDesktopDevice(shop, { ...install, installId: 'desk_0001' })).toBeUndefined()
  expect(registerDesktopDevice(shop, { ...install, installId: 'desk-01' })).toBeUndefined()
  expect(registerDesktopDevice(shop, install)).toBe('desktop-desk-0001')
  const listed = await devicesOf(shop)
  expect(listed).toMatchObject([{ platform: 'desktop', appVersion: '1', push: false }])
  await settled()
  // The same user, version and system as last time, so the token is returned without another
  // write.
  registerDesktopDevice(shop, install)
  expect(await devicesOf(shop)).toEqual(listed)
  await forgetDesktopDevice(shop, 'desktop-desk-0001')
  expect(await devicesOf(shop)).toEqual([])
})
