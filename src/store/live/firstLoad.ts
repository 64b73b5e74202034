/** The first download of a business to this phone: it is complete when the server has answered every listener. */
import { readFlagKey, readKey, writeFlagKey } from '@/store/base/deviceKeys'
import { publishShopState } from '@/store/state/shopState'
import { publishData } from '@/store/state/snapshot'
import { beginFirstLoad, cancelFirstLoad, finishFirstLoad, firstLoadArrived } from '@/store/sync/progress'
import { currentUid } from '@/store/writes/paths'

let running: { readonly shop: string; readonly me: string; readonly awaited: Set<string> } | undefined

const doneKey = (shop: string, me: string) => `sabrel-first-sync-${shop}-${me}`

const begunKey = (shop: string, me: string) => `sabrel-first-load-begun-${shop}-${me}`

/** Starts to wait for these names, unless this user has loaded the business before. */
export function trackFirstLoad(shop: string, me: string | undefined, names: readonly string[]): void {
  if (!me || readFlagKey(doneKey(shop, me))) return
  running = { shop, me, awaited: new Set(names) }
  writeFlagKey(begunKey(shop, me))
  beginFirstLoad(names)
}

export function isFirstLoadTracked(): boolean {
  return running !== undefined
}

/** The server has answered for this name, if only with a refusal. */
export function noteArrival(name: string): void {
  const load = running
  // A sign-out makes every listener fail, which is no answer.
  if (!load || load.me !== currentUid() || !load.awaited.delete(name)) return
  firstLoadArrived(name)
  if (load.awaited.size > 0) return

  running = undefined
  writeFlagKey(doneKey(load.shop, load.me))
  writeFlagKey(begunKey(load.shop, load.me), false)
  finishFirstLoad()
  publishData({ isComplete: true })
  publishShopState({ firstSyncDone: true })
}

export function dropFirstLoad(): void {
  running = undefined
  cancelFirstLoad()
}

/** For somebody who has so far loaded only a part of the business, and may now read more of it. */
export function forgetFirstLoad(shop: string, me: string): void {
  writeFlagKey(doneKey(shop, me), false)
}

/**
 * For a phone that held the books before first loads were counted. A load that was begun and cut short
 * is not taken for done: half a cache would pass for the whole books.
 */
export function assumeLoadedBefore(shop: string, me: string): void {
  const isUnknown = readKey(doneKey(shop, me)) === undefined && !readFlagKey(begunKey(shop, me))
  if (isUnknown) writeFlagKey(doneKey(shop, me))
}
