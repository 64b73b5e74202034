/**
 * How the open business stands with the server: whether it is in reach, when it last was, and how far the
 * first download to this phone has got. The store's listeners report here. Times are milliseconds since 1970.
 */
import { now } from '@/platform/device/clock'
import { whenFilesKept } from '@/platform/device/keeping'
import { createCell, useCell, useSelected } from '@/store/base/cell'
import { readPositiveKey, writeKey } from '@/store/base/deviceKeys'
import { checkClock, doubtClock } from './serverClock'

export type SyncProgress = {
  /** Absent until the first answer after the business was opened. */
  readonly reachable?: boolean
  readonly lastSyncAt?: number
  readonly lostAt?: number
  /** Present while a first load runs. */
  readonly first?: { readonly names: readonly string[]; readonly arrived: readonly string[] }
  /** When the first load had finished, and the app's own files were on the device too. */
  readonly loadedAt?: number
}

const LAST_SYNC_KEY = 'sabrel-last-sync-'

const STORE_EVERY_MS = 30_000

const progress = createCell<SyncProgress>({})

let boundShop: string | undefined
let storedAt = 0

/** The first load has finished, and the app's own files are yet to be on the device. */
let awaitsFiles = false

export const getSyncProgress = progress.get

export const subscribeProgress = progress.subscribe

export function useSyncProgress(): SyncProgress {
  return useCell(progress)
}

/** Names the business whose contact is followed from now on, or none. */
export function contactScope(shop?: string): void {
  if (shop === boundShop) return
  boundShop = shop
  storedAt = 0
  const lastSyncAt = shop === undefined ? undefined : readPositiveKey(LAST_SYNC_KEY + shop)
  change({ reachable: undefined, lostAt: undefined, lastSyncAt })
}

/** A snapshot has come: from the server, or only from the cache. */
export function noteContact(fromServer: boolean): void {
  const { reachable } = getSyncProgress()
  if (fromServer) {
    if (!reachable) {
      change({ reachable: true, lostAt: undefined, lastSyncAt: now() })
      doubtClock()
    }
    touchContact()
  } else if (reachable) {
    storeLastSync()
    change({ reachable: false, lostAt: now(), lastSyncAt: now() })
  } else if (reachable === undefined) {
    change({ reachable: false })
  }
}

/** Keeps the stored time of the last contact recent, for the day on which the app is killed. */
export function touchContact(): void {
  if (!inContact()) return
  void checkClock()
  if (now() - storedAt > STORE_EVERY_MS) storeLastSync()
}

/** Not before the server has first answered. */
export function inContact(): boolean {
  return getSyncProgress().reachable === true
}

export function beginFirstLoad(names: readonly string[]): void {
  awaitsFiles = false
  change({ first: { names: [...names], arrived: [] }, loadedAt: undefined })
}

export function firstLoadArrived(name: string): void {
  const { first } = getSyncProgress()
  if (!first?.names.includes(name) || first.arrived.includes(name)) return
  change({ first: { names: first.names, arrived: [...first.arrived, name] } })
}

export function finishFirstLoad(): void {
  if (!firstLoadActive()) return
  change({ first: undefined })
  awaitsFiles = true
  whenFilesKept(() => {
    // He may have signed out meanwhile, or another business may have begun to load.
    if (awaitsFiles) change({ loadedAt: now() })
    awaitsFiles = false
  })
}

export function cancelFirstLoad(): void {
  awaitsFiles = false
  if (firstLoadActive() || getSyncProgress().loadedAt !== undefined)
    change({ first: undefined, loadedAt: undefined })
}

export function firstLoadActive(): boolean {
  return getSyncProgress().first !== undefined
}

export function useFirstLoadActive(): boolean {
  return useSelected(progress, ({ first }) => first !== undefined)
}

function storeLastSync(): void {
  if (boundShop === undefined) return
  storedAt = now()
  writeKey(LAST_SYNC_KEY + boundShop, String(storedAt))
}

function change(fields: SyncProgress): void {
  progress.set({ ...getSyncProgress(), ...fields })
}
