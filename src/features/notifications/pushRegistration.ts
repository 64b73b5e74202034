/** This phone's registration for the web service's notices. It holds for one business at a time, the open one. */
import { push } from '@/platform/device/push'
import { createCell } from '@/store/base/cell'
import { readKey, writeKey } from '@/store/base/deviceKeys'
import { isSigningOut } from '@/store/session/signOut'
import { currentUid } from '@/store/writes/paths'
import { forgetDevice, noteDeviceDigest, type PushWants, registerDevice } from './devices'
import { lastLocalSync } from './localSync'
import { ensureChannel, hasPermission } from './permission'

type Registration = { readonly token: string; readonly shop: string }

const held = createCell<Registration | undefined>(undefined)

/** The start that may still take a token. One that was overtaken would register the phone where it has just left. */
let latestStart: object | undefined

/** For whom the phone holds its token. It outlives the run: he may have left without a line, or been signed out. */
const TOKEN_KEY = 'notify.pushUser'

let lastDrop: Promise<void> = Promise.resolve()

/**
 * Without its token, the phone is silent on every list on which it still stands. It keeps one that is this user's. What
 * fails is tried again when it is next called.
 */
export function dropTokenOfOthers(uid?: string): Promise<void> {
  lastDrop = lastDrop.then(async () => {
    const holder = readKey(TOKEN_KEY)
    if (!holder || holder === uid) return
    try {
      await push.deleteToken()
      writeKey(TOKEN_KEY, undefined)
    } catch (error) {
      console.warn('push', error)
    }
  })
  return lastDrop
}

export const pushRegistration = held.get

export const onPushChange = held.subscribe

function digestOf(shop: string, hour: number) {
  const digest = lastLocalSync(shop)
  return digest && { ...digest, hour }
}

/** Gives the function that ends this registration's watch over the token; the registration itself stays. */
export async function startPush(shop: string, wants: PushWants, digestHour: number): Promise<() => void> {
  if (isSigningOut()) return () => {}
  const start = {}
  latestStart = start

  function take(token: string | undefined): void {
    if (latestStart !== start || !token) return
    // Where the last user's token could not be deleted, it is still his.
    if (!readKey(TOKEN_KEY)) writeKey(TOKEN_KEY, currentUid())
    held.set({ token, shop })
    registerDevice(shop, token, 'android', wants, digestOf(shop, digestHour))
  }

  await ensureChannel()
  if (!(await hasPermission())) return () => {}
  await dropTokenOfOthers(currentUid())
  take(await push.token())
  const stopWatching = push.onToken(take)
  return () => {
    stopWatching()
    if (latestStart === start) latestStart = undefined
  }
}

/** Takes the phone off the business's list; without one, off the list on which it stands. */
export async function stopPush(shop?: string): Promise<void> {
  latestStart = undefined
  const registration = held.get()
  if (!registration) return
  held.set(undefined)
  await forgetDevice(shop ?? registration.shop, registration.token).catch(() => undefined)
}

/** Takes the phone off the list of a business that was left while the app was closed. */
export async function leavePushList(shop: string): Promise<void> {
  const token = await push.token().catch(() => undefined)
  if (token) await forgetDevice(shop, token).catch(() => undefined)
}

/** Tells the service through which day this phone reminds by itself. */
export function publishLocalSync(shop: string | undefined, digestHour: number): void {
  const registration = held.get()
  if (!shop || registration?.shop !== shop) return
  const digest = digestOf(shop, digestHour)
  if (digest) noteDeviceDigest(shop, registration.token, digest)
}
