/** The one model behind every sign of the sync status. It runs only while one of them is on screen. */
import { useMemo } from 'react'

import { NO_ROWS } from '@/core/records/lists'
import { keepUnchanged } from '@/core/records/unchanged'
import type { IsoDay } from '@/core/values/days'
import { disableNetwork, enableNetwork, getDb } from '@/platform/database/database'
import { now as clock } from '@/platform/device/clock'
import { isFirebaseConfigured } from '@/platform/signIn/auth'
import { createCell, type Source, useCell, useSelected } from '@/store/base/cell'
import { whileSubscribed } from '@/store/base/whileSubscribed'
import { type LoadGroup, loadGroups } from '@/store/sync/loadGroups'
import { isOnline, watchOnline } from '@/store/sync/online'
import { getSyncProgress, type SyncProgress, subscribeProgress, touchContact } from '@/store/sync/progress'
import {
  type ConnectionState,
  type HoldState,
  LOADED_FOR_MS,
  nextWake,
  rawStatus,
  type SyncPhase,
  stepSync,
} from '@/store/sync/status'
import {
  pendingWrites,
  rearm,
  retryRefused,
  subscribeSync,
  syncJournal,
  writeFailure,
} from '@/store/writes/journal'
import type { PendingWrite } from '@/store/writes/storedJournal'

export type FirstLoadView = {
  readonly active: boolean
  readonly groups: readonly LoadGroup[]
  readonly done: number
  readonly total: number
}

/** Times are milliseconds since 1970. */
type SyncModel = {
  /** Absent until the first phase has settled. */
  readonly phase?: SyncPhase
  readonly connection: ConnectionState
  readonly pending: number
  /** Newest first, as `refused` is. */
  readonly waiting: readonly PendingWrite[]
  readonly refused: readonly PendingWrite[]
  readonly landedOffline: readonly PendingWrite[]
  readonly lastSyncAt?: number
  readonly offlineSince?: number
  readonly firstLoad: FirstLoadView
  /** Every "ago" on screen is measured to this. */
  readonly now: number
}

export type SyncView = SyncModel & {
  /** Written without a line, into a period that another phone has closed meanwhile. */
  readonly review: readonly PendingWrite[]
  readonly hidden: boolean
}

const REFRESH_MS = 60_000

/** A timer may fire a moment early, and would then find the hold not yet over. */
const WAKE_MARGIN_MS = 20

const built = createCell<SyncModel | undefined>(undefined)

let hold: HoldState | undefined
let isRunning = false
let wakeTimer: ReturnType<typeof setTimeout> | undefined

function firstLoadOf({ first }: SyncProgress): FirstLoadView {
  if (!first) return { active: false, groups: NO_ROWS, done: 0, total: 0 }
  const { names, arrived } = first
  return { active: true, groups: loadGroups(names, arrived), done: arrived.length, total: names.length }
}

function wakeAt(time: number | undefined): void {
  clearTimeout(wakeTimer)
  if (isRunning && time !== undefined)
    wakeTimer = setTimeout(rebuild, Math.max(0, time - clock()) + WAKE_MARGIN_MS)
}

function rebuild(): SyncModel {
  const now = clock()
  const pending = pendingWrites()
  const { waiting, refused, landedOffline } = syncJournal()
  const progress = getSyncProgress()
  const { reachable, lastSyncAt, lostAt, loadedAt } = progress
  const raw = rawStatus({
    now,
    online: isOnline(),
    reachable,
    pending,
    failed: refused.length || (writeFailure() ? 1 : 0),
    review: 0,
    firstLoad: { active: !!progress.first, doneAt: loadedAt },
    lastSyncAt,
  })

  hold = stepSync(hold, raw, now)
  wakeAt(nextWake(hold, raw) ?? (raw.phase === 'loaded' ? (loadedAt ?? now) + LOADED_FOR_MS : undefined))

  const model: SyncModel = {
    phase: hold.shown,
    connection: raw.connection,
    pending,
    waiting: [...waiting].reverse(),
    refused,
    landedOffline,
    lastSyncAt: reachable ? now : lastSyncAt,
    offlineSince: lostAt,
    firstLoad: keepUnchanged(built.get()?.firstLoad, firstLoadOf(progress)),
    now,
  }
  built.set(model)
  return model
}

function run(): () => void {
  isRunning = true
  const stops = [subscribeSync(rebuild), subscribeProgress(rebuild), watchOnline(rebuild)]
  const refresh = setInterval(() => {
    touchContact()
    rebuild()
  }, REFRESH_MS)
  rebuild()
  return () => {
    isRunning = false
    for (const stop of stops) stop()
    clearInterval(refresh)
    clearTimeout(wakeTimer)
  }
}

const model: Source<SyncModel> = {
  get: () => built.get() ?? rebuild(),
  subscribe: whileSubscribed(built, run),
}

function viewOf(shared: SyncModel, closedThrough: IsoDay | undefined, hidden: boolean): SyncView {
  const review = shared.landedOffline.filter(
    ({ note }) => closedThrough && note.date && note.date <= closedThrough,
  )
  const isCalm = shared.phase === 'saved' || shared.phase === 'loaded'
  const phase = isCalm && review.length > 0 ? 'review' : shared.phase
  return { ...shared, phase: hidden ? undefined : phase, review, hidden }
}

/** `closedThrough` is the settings' `booksClosedThrough`. A demo has nothing to sync, and hides it all. */
export function useSyncView(closedThrough: IsoDay | undefined, isDemo = false): SyncView {
  const shared = useCell(model)
  return useMemo(() => viewOf(shared, closedThrough, isDemo), [shared, closedThrough, isDemo])
}

const selectFirstLoad = ({ firstLoad }: SyncModel) => firstLoad

export function useFirstLoadView(): FirstLoadView {
  return useSelected(model, selectFirstLoad)
}

/** Cuts the client's own pause between attempts short. The line is turned on even if turning it off failed. */
async function reconnect(): Promise<void> {
  for (const step of [disableNetwork, enableNetwork]) {
    try {
      await step(getDb())
    } catch {
      // The status goes on telling whether the server answers.
    }
  }
}

/**
 * Reconnects at once and sends these refused writes again, in the order in which they were made: a payment needs its sale.
 * Ends with the first reason why one could not start.
 */
export async function syncNow(
  refused: readonly Pick<PendingWrite, 'id' | 'at'>[] = NO_ROWS,
): Promise<string | undefined> {
  if (isFirebaseConfigured()) await reconnect()
  rearm()
  let firstProblem: string | undefined
  for (const { id } of [...refused].reverse().sort((a, b) => a.at - b.at)) {
    const problem = await retryRefused(id)
    firstProblem ??= problem
  }
  return firstProblem
}
