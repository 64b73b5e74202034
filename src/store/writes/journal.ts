/**
 * The journal of pending writes. The database's client keeps the queue itself; this mirrors it for the user:
 * what still waits, what was refused, what was written without a line and has landed since.
 * It belongs to the signed-in user, whichever business is open.
 */

import { NO_ROWS } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { messageOf } from '@/core/values/refusal'
import { getDb, waitForPendingWrites } from '@/platform/database/database'
import type { DocumentReference } from '@/platform/database/types'
import { answerWithin } from '@/platform/device/answerWithin'
import { now } from '@/platform/device/clock'
import { createCell, useSelected } from '@/store/base/cell'
import { isDemo } from '@/store/demo/demoMode'
import { inContact } from '@/store/sync/progress'
import type { KeptStep } from './keptSteps'
import { DEFAULT_NOTE, kindAt, type WriteNote } from './notes'
import { effectOf, madeBy, outcomesOf } from './outcome'
import { shopUid } from './paths'
import { deviceProblem, type RefusalCode, refusalOf } from './refusalCode'
import {
  dropCopy,
  type PendingWrite,
  stepsOfCopy,
  storeCopy,
  storeCount,
  storedList,
  storedWaiting,
  storeList,
} from './storedJournal'

export type SyncJournal = {
  /** Oldest first. */
  readonly waiting: readonly PendingWrite[]
  /** Newest first. */
  readonly refused: readonly PendingWrite[]
  /** Dated records, oldest first: another phone may have locked their period meanwhile. Not stored. */
  readonly landedOffline: readonly PendingWrite[]
}

export type Retry = () => Promise<unknown>

export type WriteHandle = {
  readonly landed: () => void
  /**
   * `retry` is for this run, and `steps` for a later one. False where the user is not to hear of it, as when the writer has
   * signed out since.
   */
  readonly refused: (error: unknown, retry?: Retry, steps?: readonly KeptStep[]) => boolean
}

type State = {
  readonly journal: SyncJournal
  /** Every write noted since the database last confirmed that it has them all. */
  readonly pending: number
  readonly failure: string | undefined
}

/** One user in one business. What began in an earlier binding must not act in this one. */
type Binding = {
  readonly uid: string | undefined
  readonly retries: Map<string, Retry>
  /** What each write of this run has written, while some of an earlier one are to be looked up. */
  readonly since: Map<string, () => readonly KeptStep[]>
  /** Of these, the ones that the server has. What they took back would pass for refused in a run that didn't know them. */
  readonly landedSince: Set<string>
  isDraining: boolean
  failedWaits: number
  pause?: ReturnType<typeof setTimeout>
}

const MOST = { waiting: 100, refused: 20, landedOffline: 50 }

/** By then, an answer has come if the line is as good as it seemed. */
const ANSWER_MS = 2_000

const FIRST_PAUSE_MS = 1_000
const LONGEST_PAUSE_MS = 60_000

const EMPTY_JOURNAL: SyncJournal = { waiting: NO_ROWS, refused: NO_ROWS, landedOffline: NO_ROWS }

const state = createCell<State>({ journal: EMPTY_JOURNAL, pending: 0, failure: undefined })

let binding = bindingOf(undefined)
let sequence = 0

/** The refused write that is being sent again, for the entry that takes its place. */
let resent: PendingWrite | undefined

let sendKept: (steps: readonly KeptStep[]) => Promise<unknown> = () => Promise.resolve()

/** For the module that writes batches: how it sends one again of which only the steps are left. */
export function setKeptSender(sender: typeof sendKept): void {
  sendKept = sender
}

/** The entries of this run, whose handles hear the answer, and those of earlier runs that were looked up. */
const heard = new Set<string>()

/** Of writes that were begun on a good line, and are stored only where their answer keeps them waiting. */
const lateCopies = new Map<string, ReturnType<typeof setTimeout>>()

export const subscribeSync = state.subscribe

export function syncJournal(): SyncJournal {
  return state.get().journal
}

export function pendingWrites(): number {
  return state.get().pending
}

/** The message of the last write that failed. */
export function writeFailure(): string | undefined {
  return state.get().failure
}

export function useSyncJournal(): SyncJournal {
  return useSelected(state, ({ journal }) => journal)
}

export function usePendingWrites(): number {
  return useSelected(state, ({ pending }) => pending)
}

export function useWriteFailure(): string | undefined {
  return useSelected(state, ({ failure }) => failure)
}

/** Binds the journal to the signed-in user, or to nobody. */
export function resumePending(uid?: string): void {
  if (uid !== binding.uid) bind(uid, writeFailure())
}

/** For leaving a business: the lists stay, but nothing on them can be sent again, into another business. */
export function resetPending(): void {
  bind(binding.uid, undefined)
}

/**
 * Lists a write that is being started. A handle that is dropped leaves its entry to the next drain. `keep` gives its steps
 * for a later run, which may be the one to learn that it was refused.
 */
export function noteWrite(
  note: WriteNote = DEFAULT_NOTE,
  makes?: string,
  removes: readonly string[] = NO_ROWS,
  keep?: () => readonly KeptStep[],
): WriteHandle {
  // In the order of its writes, of which several may fall into one moment.
  const id = `w${now().toString(36)}${(sequence++).toString(36).padStart(4, '0')}`
  const at = resent?.at ?? now()
  const entry: PendingWrite = withoutAbsent({ id, at, note, makes, offline: inContact() ? undefined : true })
  const origin = binding
  const before = syncJournal().waiting.map((write) => {
    if (!isUndone(write, removes)) return write
    forgetCopy(origin.uid, write.id)
    return { ...write, removed: true as const }
  })

  if (keep && unheard().length > 0) origin.since.set(id, keep)
  heard.add(id)
  const store = () => storeCopy(origin.uid, { ...entry, steps: keep?.() })
  if (keep && (entry.offline || resent)) store()
  else if (keep) lateCopies.set(id, setTimeout(store, ANSWER_MS))
  // Of an earlier run, all stay until they are looked up.
  const waiting = [
    ...before.filter((write, place) => place > before.length - MOST.waiting || !heard.has(write.id)),
    entry,
  ]
  change({ waiting }, { pending: pendingWrites() + 1 })
  rearm()
  return {
    landed() {
      if (origin.since.has(id)) origin.landedSince.add(id)
      else forgetCopy(origin.uid, id)
      land(id)
      if (origin.uid === binding.uid) forgetRefused(entry)
    },
    refused(error, retry, steps) {
      // The trace of a change that the device had no room for either, which the user has been told.
      if (note.kind === 'audit' && deviceProblem(error)) {
        land(id)
        return false
      }
      const isHisJournal = origin.uid === binding.uid
      const code = refusalOf(error)
      origin.since.delete(id)
      if (retry && origin === binding) binding.retries.set(id, retry)
      // Before it is listed: a full device has no room for both.
      forgetCopy(origin.uid, id)
      if (isHisJournal) refuse(id, code, steps)
      else if (origin.uid) keepRefusalFor(origin.uid, asRefused(entry, code, steps))
      return isHisJournal
    },
  }
}

/** Whether nothing is left of a write once these documents are gone. One collection may have paid several sales. */
function isUndone({ id, makes }: PendingWrite, removes: readonly string[]): boolean {
  const { uid } = binding
  if (!uid || !makes || !removes.includes(makes)) return false
  // The moves of goods stay, and others even them out.
  const others = madeBy(stepsOfCopy(uid, id) ?? NO_ROWS).filter((path) => kindAt(path) !== 'stockMoves')
  return others.every((path) => removes.includes(path))
}

function forgetCopy(uid: string | undefined, id: string): void {
  clearTimeout(lateCopies.get(id))
  lateCopies.delete(id)
  dropCopy(uid, id)
}

export function noteWriteFailure(error: unknown): void {
  state.set({ ...state.get(), failure: messageOf(error, String(error)) })
}

/** The highest count to which refused writes would have brought this field. */
export function refusedCount({ path }: DocumentReference, field: string): number {
  const steps = syncJournal().refused.flatMap((write) => write.steps ?? NO_ROWS)
  const counts = steps.flatMap((step) =>
    step.path === path ? Number(effectOf(step).written[field] ?? 0) : NO_ROWS,
  )
  return Math.max(0, ...counts)
}

export function canRetry(id: string): boolean {
  return retryOf(id) !== undefined
}

/** One of an earlier run is sent again from its steps, while the business is open for which it was meant. */
function retryOf(id: string): Retry | undefined {
  const { steps } = syncJournal().refused.find((write) => write.id === id) ?? {}
  const isOfOpenShop = steps?.[0]?.path.split('/')[1] === shopUid()
  return binding.retries.get(id) ?? (steps && isOfOpenShop ? () => sendKept(steps) : undefined)
}

/** Sends a refused write again, as a new entry. One that can't even start stays in the list; the reason is given. */
export async function retryRefused(id: string): Promise<string | undefined> {
  const origin = binding
  const retry = retryOf(id)
  if (!retry) return undefined
  const entry = syncJournal().refused.find((write) => write.id === id)
  dismissRefused(id)
  try {
    await sendAgain(retry, entry)
    return undefined
  } catch (error) {
    if (entry && origin === binding) {
      origin.retries.set(id, retry)
      change({ refused: headedBy(entry, syncJournal().refused) })
    }
    return messageOf(error, String(error))
  }
}

/** A retry notes its write before it waits for anything. */
function sendAgain(retry: Retry, entry: PendingWrite | undefined): Promise<unknown> {
  resent = entry
  try {
    return retry()
  } finally {
    resent = undefined
  }
}

export function dismissRefused(id: string): void {
  binding.retries.delete(id)
  const refused = without(syncJournal().refused, id)
  change({ refused }, refused.length === 0 ? { failure: undefined } : {})
  if (refused.length === 0) lookUpRest()
}

/** Takes up those for which the list had no room. */
function lookUpRest(): void {
  const { uid } = binding
  const { waiting } = syncJournal()
  const known = new Set(waiting.map(({ id }) => id))
  const rest = uid ? storedWaiting(uid).waiting.filter(({ id }) => !heard.has(id) && !known.has(id)) : NO_ROWS
  if (rest.length === 0) return
  change({ waiting: [...rest, ...waiting] }, { pending: pendingWrites() + rest.length })
  rearm()
}

export function dismissLanded(id: string): void {
  change({ landedOffline: without(syncJournal().landedOffline, id) })
}

/** Whoever closes a period here has what landed until now in his books. Only what came too late for the last closing stays. */
export function noteClosing(lastThrough: IsoDay | ''): void {
  if (isDemo()) return
  const isLate = ({ note }: PendingWrite) => note.date !== undefined && note.date <= lastThrough
  change({ landedOffline: syncJournal().landedOffline.filter(isLate) })
}

/** Asks the database about what is pending, unless it is being asked already. */
export function rearm(): void {
  if (pendingWrites() > 0 && !binding.isDraining) void drain(binding)
}

/** True once the server has every write made so far; false when one is refused or the limit passes first. */
export async function whenWritesLanded(limitMs: number): Promise<boolean> {
  if (isDemo()) return true
  const refusedBefore = new Set(syncJournal().refused.map(({ id }) => id))
  if (!(await answerWithin(limitMs, databaseHasAll()))) return false
  return syncJournal().refused.every(({ id }) => refusedBefore.has(id))
}

function bindingOf(uid: string | undefined): Binding {
  return {
    uid,
    retries: new Map(),
    since: new Map(),
    landedSince: new Set(),
    isDraining: false,
    failedWaits: 0,
  }
}

function bind(uid: string | undefined, failure: string | undefined): void {
  clearTimeout(binding.pause)
  binding = bindingOf(uid)
  if (!uid) {
    state.set({ journal: EMPTY_JOURNAL, pending: 0, failure })
    return
  }
  const { pending, waiting } = storedWaiting(uid)
  state.set({ journal: { ...EMPTY_JOURNAL, waiting, refused: storedList(uid, 'refused') }, pending, failure })
  rearm()
}

function land(id: string): void {
  landAll(syncJournal().waiting.filter((write) => write.id === id))
}

function landAll(landed: readonly PendingWrite[]): void {
  if (landed.length === 0) return
  const { waiting, landedOffline } = syncJournal()
  const mayNeedReview = landed.filter(({ offline, note }) => offline && note.date)
  change({
    waiting: waiting.filter((write) => !landed.includes(write)),
    landedOffline: [...landedOffline, ...mayNeedReview].slice(-MOST.landedOffline),
  })
}

/** What was not saved at first, and the user has saved again since. */
function forgetRefused({ makes, at }: PendingWrite): void {
  if (!makes) return
  for (const earlier of syncJournal().refused) {
    if (earlier.makes === makes && earlier.at <= at) dismissRefused(earlier.id)
  }
}

function refuse(id: string, code: RefusalCode, steps?: readonly KeptStep[]): void {
  const { waiting, refused } = syncJournal()
  const entry = waiting.find((write) => write.id === id) ?? { id, at: now(), note: DEFAULT_NOTE }
  change({ waiting: without(waiting, id), refused: headedBy(asRefused(entry, code, steps), refused) })
}

/** He finds it in his journal when he next signs in on this phone. */
function keepRefusalFor(uid: string, entry: PendingWrite): void {
  storeList(uid, 'refused', headedBy(entry, storedList(uid, 'refused'), uid))
}

function asRefused(entry: PendingWrite, code: RefusalCode, steps?: readonly KeptStep[]): PendingWrite {
  return withoutAbsent({ ...entry, code, refusedAt: now(), steps })
}

function headedBy(entry: PendingWrite, refused: readonly PendingWrite[], uid = binding.uid): PendingWrite[] {
  const all = [entry, ...without(refused, entry.id)]
  // What has no room is looked up again when there is some.
  for (const last of all.slice(MOST.refused)) {
    heard.delete(last.id)
    if (last.steps || last.makes) storeCopy(uid, last)
  }
  return all.slice(0, MOST.refused)
}

/**
 * The only thing that lowers the pending count. Handles cannot: those of an earlier run are gone,
 * while the client still holds their writes.
 */
async function drain(pass: Binding): Promise<void> {
  clearTimeout(pass.pause)
  pass.isDraining = true
  // Lets the running step start its write, and any others, before the database is asked about them.
  await Promise.resolve()
  const asked = pendingWrites()
  const hasAll = (await databaseHasAll()) && (unheard().length === 0 || (await settleUnheard(pass)))
  if (pass !== binding) return

  pass.isDraining = false
  if (!hasAll) {
    pass.pause = setTimeout(rearm, Math.min(FIRST_PAUSE_MS * 2 ** pass.failedWaits++, LONGEST_PAUSE_MS))
    return
  }
  pass.failedWaits = 0
  for (const id of pass.landedSince) forgetCopy(pass.uid, id)
  pass.landedSince.clear()
  pass.since.clear()
  if (pendingWrites() === asked) change({ waiting: NO_ROWS }, { pending: 0 })
  else rearm()
}

/** Writes of earlier runs, of whose answer nobody knows. */
function unheard(): readonly PendingWrite[] {
  return syncJournal().waiting.filter(({ id, removed }) => !removed && !heard.has(id))
}

/** Lists what is missing of earlier runs. False where the line went before all of it was looked up. */
async function settleUnheard(pass: Binding): Promise<boolean> {
  const { uid } = pass
  if (pass !== binding || !uid) return false
  const entries = unheard()
  const writes = entries.map(({ id, makes }) => ({ makes, steps: stepsOfCopy(uid, id) ?? NO_ROWS }))
  const since = () => Array.from(pass.since.values(), (keep) => ({ steps: keep() }))
  const outcomes = await outcomesOf(writes, since)
  if (pass !== binding || outcomes.includes('unreached')) return false

  // Another tab may have heard the answer meanwhile, and one that was deleted during the search has been replaced in the list.
  const listed = new Set(storedList(uid, 'refused').map(({ id }) => id))
  const open = new Set(syncJournal().waiting.filter(({ id }) => !listed.has(id)))
  const found = entries.map((entry, place) => {
    const { steps = NO_ROWS } = writes[place] ?? {}
    const outcome = outcomes[place]
    const isRefused = outcome === 'missing' || (outcome === 'denied' && steps.length > 0)
    return { entry, steps, outcome, isRefused: isRefused && open.has(entry) }
  })
  for (const { entry, outcome, isRefused } of found) {
    if (isRefused) continue
    heard.add(entry.id)
    dropCopy(uid, entry.id)
    if (outcome === 'there') forgetRefused(entry)
  }
  landAll(found.flatMap(({ entry, outcome }) => (outcome === 'there' ? entry : NO_ROWS)))
  const refused = found.filter(({ isRefused }) => isRefused)
  for (const { entry, steps, outcome } of refused.slice(-MOST.refused)) {
    heard.add(entry.id)
    dropCopy(uid, entry.id)
    const code = entry.code ?? (outcome === 'denied' ? 'permission' : 'unfinished')
    refuse(entry.id, code, steps.length > 0 ? steps : undefined)
  }
  // Those before them have copies, or are given one, until there is room on the list.
  for (const { entry, steps } of refused.slice(0, -MOST.refused)) {
    if (steps.length === 0) storeCopy(uid, entry)
  }
  change({ waiting: syncJournal().waiting.filter((entry) => !entries.includes(entry)) })
  return true
}

async function databaseHasAll(): Promise<boolean> {
  try {
    await waitForPendingWrites(getDb())
    return true
  } catch {
    return false
  }
}

/** Stores what is given and outlives a run, then tells the listeners. */
function change(lists: Partial<SyncJournal>, figures: Partial<Omit<State, 'journal'>> = {}): void {
  const { uid } = binding
  if (uid && figures.pending !== undefined) storeCount(uid, figures.pending)
  if (uid && lists.waiting) storeList(uid, 'waiting', lists.waiting)
  if (uid && lists.refused) storeList(uid, 'refused', besideOtherTabs(uid, lists.refused))
  state.set({ ...state.get(), ...figures, journal: { ...syncJournal(), ...lists } })
}

/** What another tab has listed since this one read the list stays in it. */
function besideOtherTabs(uid: string, refused: readonly PendingWrite[]): PendingWrite[] {
  const known = new Set([...syncJournal().refused, ...refused].map(({ id }) => id))
  const others = storedList(uid, 'refused').filter(({ id }) => !known.has(id))
  return [...refused, ...others]
}

function without(entries: readonly PendingWrite[], id: string): PendingWrite[] {
  return entries.filter((entry) => entry.id !== id)
}
