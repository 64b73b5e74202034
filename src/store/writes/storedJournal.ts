/** The entries of the journal, and what of them the device keeps for each user between runs. */
import { compareText } from '@/core/values/arabicText'
import {
  keysUnder,
  readKey,
  readListKey,
  readMapKey,
  readPositiveKey,
  writeKey,
  writeLastingKey,
} from '@/store/base/deviceKeys'
import type { KeptStep } from './keptSteps'
import type { WriteNote } from './notes'
import type { RefusalCode } from './refusalCode'

export type PendingWrite = {
  readonly id: string
  /** When it was made, in milliseconds since 1970. */
  readonly at: number
  readonly note: WriteNote
  /** The path of the document that it makes. */
  readonly makes?: string
  /** The user has deleted that document since. */
  readonly removed?: true
  /** The database was not known to be in reach at that time. */
  readonly offline?: true
  /** On a refused write only, as is `refusedAt`. */
  readonly code?: RefusalCode
  readonly refusedAt?: number
  /** All that it wrote, as is known of one that was refused in this version. */
  readonly steps?: readonly KeptStep[]
}

const LIST_KEYS = { waiting: 'sabrel-unsynced-list-', refused: 'sabrel-sync-refused-' } as const

const COUNT_KEY = 'sabrel-unsynced-'

/** One for each write, so that no tab writes over what another keeps. */
const copyKey = (uid: string, id = '') => `sabrel-unsynced-copy-${uid}-${id}`

/** In characters. A browser has room for five million, which all that is being typed shares. */
const ROOM_FOR_STEPS = 1_000_000

/** Enough for some 400 sales. */
const ROOM_FOR_COPIES = 2_000_000

type StoredList = keyof typeof LIST_KEYS

function storedCount(uid: string): number {
  return Math.floor(readPositiveKey(COUNT_KEY + uid) ?? 0)
}

export function storeCount(uid: string, count: number): void {
  writeKey(COUNT_KEY + uid, count > 0 ? String(count) : undefined)
}

/** What still waits of earlier runs, and of other tabs, which share the count and the list with this one. */
export function storedWaiting(uid: string): { pending: number; waiting: readonly PendingWrite[] } {
  const count = storedCount(uid)
  const copies = keysUnder(copyKey(uid)).map(readMapKey).filter(isEntry)
  const copied = new Set(copies.map(({ id }) => id))
  const listed = count > 0 ? storedList(uid, 'waiting').filter(({ id }) => !copied.has(id)) : []
  const waiting = [...listed, ...copies.map(({ steps, ...entry }) => entry)]
    // The device names its keys in any order.
    .sort((a, b) => a.at - b.at || compareText(a.id, b.id))
  return { pending: Math.max(count, copies.length), waiting }
}

/** Until the server has answered a write, the device keeps it whole: the next run may be the one to hear of a refusal. */
export function storeCopy(uid: string | undefined, entry: PendingWrite): void {
  if (!uid || entry.note.kind === 'audit') return
  const key = copyKey(uid, entry.id)
  const text = JSON.stringify(entry)
  const taken = keysUnder(copyKey(uid)).reduce((sum, other) => sum + (readKey(other)?.length ?? 0), 0)
  if (taken + text.length <= ROOM_FOR_COPIES && writeLastingKey(key, text)) return
  // He is told at least what is missing.
  writeLastingKey(key, JSON.stringify({ ...entry, steps: undefined }))
}

export function stepsOfCopy(uid: string, id: string): readonly KeptStep[] | undefined {
  const copy = readMapKey(copyKey(uid, id))
  return isEntry(copy) ? copy.steps : undefined
}

export function dropCopy(uid: string | undefined, id: string): void {
  if (uid) writeLastingKey(copyKey(uid, id), undefined)
}

export function storedList(uid: string, list: StoredList): PendingWrite[] {
  return readListKey(LIST_KEYS[list] + uid)?.filter(isEntry) ?? []
}

export function storeList(uid: string, list: StoredList, entries: readonly PendingWrite[]): void {
  const write = list === 'refused' ? writeLastingKey : writeKey
  const place = LIST_KEYS[list] + uid
  if (entries.length === 0) write(place, undefined)
  else if (!write(place, storedText(entries, ROOM_FOR_STEPS))) write(place, storedText(entries, 0))
}

/** Of the last ones, which come after the room is full, it is only known that they were refused. */
function storedText(entries: readonly PendingWrite[], room: number): string {
  const texts = entries.map((entry) => {
    const whole = JSON.stringify(entry)
    if (whole.length > room) return JSON.stringify({ ...entry, steps: undefined })
    room -= whole.length
    return whole
  })
  return `[${texts.join(',')}]`
}

function isEntry(value: unknown): value is PendingWrite {
  return typeof value === 'object' && value !== null && 'id' in value && 'note' in value
}
