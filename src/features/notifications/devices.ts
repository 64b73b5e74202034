/**
 * The phones and desktops on which a business is open, as the web service reads them to know whom to reach. They are no
 * part of the books: the writes are noted for the user's journal, and whatever becomes of them is nobody's trouble.
 */
import type { NoticeSwitch } from '@/core/settings/notifications'
import { isoTime } from '@/core/values/days'
import type { DocumentReference } from '@/platform/database/types'
import { answerWithin } from '@/platform/device/answerWithin'
import { now } from '@/platform/device/clock'
import { isDemo } from '@/store/demo/demoMode'
import { deleteDoc, setDoc } from '@/store/writes/database'
import { noteWrite } from '@/store/writes/journal'
import { describePath } from '@/store/writes/notes'
import { currentUid, refAt } from '@/store/writes/paths'
import type { LocalSyncDigest } from './localSync'

/** What the web service pushes, by the switches of the business's settings. */
export const PUSH_KINDS = [
  'teamSale',
  'teamPayment',
  'teamExpense',
  'teamJoin',
  'quoteAccepted',
  'recurring',
  'ruzmal',
  'control',
  'deviceDown',
] as const satisfies readonly NoticeSwitch[]

/** The kinds that the user wants. */
export type PushWants = Readonly<Record<(typeof PUSH_KINDS)[number], boolean>>

/** With the hour at which the phone reminds. */
export type DeviceDigest = LocalSyncDigest & { readonly hour: number }

export type DesktopInstall = {
  readonly installId: string
  readonly version: string
  readonly os: string
  readonly lastCheck?: unknown
}

/** Without a line, the database's client keeps the deletion and sends it later. */
const DELETE_LIMIT_MS = 4_000

const INSTALL_ID = /^[A-Za-z0-9-]{8,64}$/

/** What was last written, by business and token, so that it is not written again. */
const digests = new Map<string, string>()
const desktops = new Map<string, string>()

const keyOf = (shop: string, token: string) => `${shop}|${token}`

const userHere = () => (isDemo() ? undefined : currentUid())

function noted(ref: DocumentReference, answer: Promise<void>): Promise<void> {
  const { landed } = noteWrite(describePath(ref.path, undefined, []))
  answer.then(landed, landed)
  return answer
}

function merge(shop: string, token: string, uid: string, fields: object): Promise<void> {
  const ref = refAt('memberships', shop, 'devices', token)
  return noted(ref, setDoc(ref, { token, uid, updatedAt: isoTime(now()), ...fields }, { merge: true }))
}

const ignoreFailure = () => {}

export function registerDevice(
  shop: string,
  token: string,
  platform: string,
  wants?: PushWants,
  digest?: DeviceDigest,
): void {
  const uid = userHere()
  if (!uid || !token) return
  if (digest) digests.set(keyOf(shop, token), JSON.stringify(digest))
  merge(shop, token, uid, { platform, ...(wants && { wants }), ...(digest && { digest }) }).catch(
    ignoreFailure,
  )
}

export function noteDeviceDigest(shop: string, token: string, digest: DeviceDigest): void {
  const uid = userHere()
  const text = JSON.stringify(digest)
  if (!uid || !token || digests.get(keyOf(shop, token)) === text) return
  digests.set(keyOf(shop, token), text)
  merge(shop, token, uid, { digest }).catch(ignoreFailure)
}

/** Ends when the server has answered, or after a while. It fails where the deletion was refused. */
export async function forgetDevice(shop: string, token: string): Promise<void> {
  if (!token || isDemo()) return
  digests.delete(keyOf(shop, token))
  const ref = refAt('memberships', shop, 'devices', token)
  await answerWithin(DELETE_LIMIT_MS, noted(ref, deleteDoc(ref)))
}

/** Gives the desktop's token. It takes no push; the service shows where the business is open. */
export function registerDesktopDevice(
  shop: string | undefined,
  { installId, version, os, lastCheck }: DesktopInstall,
): string | undefined {
  const uid = userHere()
  if (!uid || !shop || !INSTALL_ID.test(installId)) return undefined
  const token = `desktop-${installId}`
  const key = keyOf(shop, token)
  const text = JSON.stringify([uid, version, os, lastCheck])
  if (desktops.get(key) === text) return token

  desktops.set(key, text)
  const fields = { platform: 'desktop', appVersion: version, os, push: false }
  merge(shop, token, uid, lastCheck === undefined ? fields : { ...fields, lastUpdateCheck: lastCheck }).catch(
    () => desktops.delete(key),
  )
  return token
}

export function forgetDesktopDevice(shop: string, token: string): Promise<void> {
  desktops.delete(keyOf(shop, token))
  return forgetDevice(shop, token)
}
