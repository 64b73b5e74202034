/** The entries of the journal, and what of them the device keeps for each user between runs. */
import { readListKey, readPositiveKey, writeKey } from '@/store/base/deviceKeys'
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

/** In characters. A browser has room for five million, which all that is being typed shares. */
const ROOM_FOR_STEPS = 1_000_000

type StoredList = keyof typeof LIST_KEYS

export function storedCount(uid: string): number {
  return Math.floor(readPositiveKey(COUNT_KEY + uid) ?? 0)
}

export function storeCount(uid: string, count: number): void {
  writeKey(COUNT_KEY + uid, count > 0 ? String(count) : undefined)
}

export function storedList(uid: string, list: StoredList): PendingWrite[] {
  return readListKey(LIST_KEYS[list] + uid)?.filter(isEntry) ?? []
}

export function storeList(uid: string, list: StoredList, entries: readonly PendingWrite[]): void {
  writeKey(LIST_KEYS[list] + uid, entries.length > 0 ? storedText(entries) : undefined)
}

/** Of the last ones, which come after the room is full, it is only known that they were refused. */
function storedText(entries: readonly PendingWrite[]): string {
  let room = ROOM_FOR_STEPS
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
