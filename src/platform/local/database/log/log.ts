/**
 * The log of batches, which is all that the database keeps on the device. It is read up to the first
 * damaged entry, and written afresh when it is damaged, mostly holds what has been overwritten, or has
 * grown by many small entries, which take several times as long to read as few large ones.
 * Its user makes one call at a time.
 */
import type { DocState, DocumentTable } from '@/platform/local/database/documents'
import { decodeEntry, type Entry, encodeEntry } from './entry'
import type { LogHome, LogLine } from './logHome'

/** Below this, a log is read faster than it is written afresh. */
const SMALL_LOG_DOCS = 500

const DOCS_PER_FRESH_ENTRY = 1000

/** A log may have this many entries and one more for every few documents: large books are tidied seldom. */
const SMALL_LOG_ENTRIES = 1000
const DOCS_PER_FURTHER_ENTRY = 10

export class Log {
  private readonly home: LogHome
  private end = 0
  private checksum = 0
  /** How many documents its entries hold, the overwritten and deleted ones included. */
  private loggedDocs = 0
  private entryCount = 0
  /** The entries from the first damaged one on, until they have been put aside. */
  private damaged: LogLine[] = []

  constructor(home: LogHome) {
    this.home = home
  }

  get isDamaged(): boolean {
    return this.damaged.length > 0
  }

  isOvergrown(living: DocumentTable): boolean {
    const { size } = living
    if (this.entryCount > SMALL_LOG_ENTRIES + size / DOCS_PER_FURTHER_ENTRY) return true
    return this.loggedDocs >= SMALL_LOG_DOCS && this.loggedDocs >= 2 * size
  }

  /** The sound entries that this reader has neither read nor written yet. */
  async readNew(): Promise<Entry[]> {
    const { entries: lines, end } = await this.home.readAfter(this.end)
    this.end = end

    const entries: Entry[] = []
    for (const line of lines) {
      const entry = decodeEntry(line, this.checksum)
      if (entry?.isFreshStart) {
        this.damaged = []
        this.loggedDocs = 0
        this.entryCount = 0
      }
      if (!entry || this.isDamaged) {
        this.damaged.push(line)
        continue
      }
      this.checksum = entry.checksum
      this.loggedDocs += entry.docs.length
      this.entryCount++
      entries.push(entry)
    }
    return entries
  }

  /** Not on a damaged log: what came after the damage would never be read. */
  async append(batches: readonly (readonly DocState[])[]): Promise<void> {
    const { lines, checksum } = encodeAll(batches, this.checksum, false)
    this.end = await this.home.append(lines, this.end)
    this.checksum = checksum
    for (const docs of batches) this.loggedDocs += docs.length
    this.entryCount += batches.length
    this.home.tabs?.announce()
  }

  async rewrite(living: DocumentTable): Promise<void> {
    const docs = living.all()
    const portions = [docs.slice(0, DOCS_PER_FRESH_ENTRY)]
    for (let start = DOCS_PER_FRESH_ENTRY; start < docs.length; start += DOCS_PER_FRESH_ENTRY) {
      portions.push(docs.slice(start, start + DOCS_PER_FRESH_ENTRY))
    }
    // Counted as done even if it fails below, so that a full disk is not tried again at every write.
    this.loggedDocs = docs.length
    this.entryCount = portions.length

    const { lines, checksum } = encodeAll(portions, 0, true)
    this.end = await this.home.rewrite(lines, this.end, this.damaged)
    this.checksum = checksum
    this.damaged = []
    this.home.tabs?.announce()
  }
}

function encodeAll(batches: readonly (readonly DocState[])[], previous: number, startsAfresh: boolean) {
  let checksum = previous
  const lines = batches.map((docs, index) => {
    const encoded = encodeEntry({ isFreshStart: startsAfresh && index === 0, docs }, checksum)
    checksum = encoded.checksum
    return encoded.line
  })
  return { lines, checksum }
}
