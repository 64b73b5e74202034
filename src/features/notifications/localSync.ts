/** Through which day this phone reminds of a business by itself. The web service sends only what lies beyond. */
import type { IsoDay } from '@/core/values/days'
import { readMapKey, writeKey } from '@/store/base/deviceKeys'

export type LocalSyncDigest = {
  /** Whether this phone's reminders were switched on. */
  readonly on: boolean
  readonly syncedOn: IsoDay
  readonly coversThrough: IsoDay
}

export const SYNC_KEYS = 'notify.synced.'

const keyOf = (shop: string) => SYNC_KEYS + shop

export function lastLocalSync(shop: string | undefined): LocalSyncDigest | undefined {
  const { on, syncedOn, coversThrough } = (shop && readMapKey(keyOf(shop))) || {}
  if (typeof syncedOn !== 'string' || typeof coversThrough !== 'string') return undefined
  return { on: on !== false, syncedOn, coversThrough }
}

export function saveLocalSync(shop: string, digest: LocalSyncDigest): void {
  writeKey(keyOf(shop), JSON.stringify(digest))
}

export function clearLocalSync(shop: string): void {
  writeKey(keyOf(shop), undefined)
}
