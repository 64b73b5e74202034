/**
 * The log of batches, which is all that the database keeps on the device. Its records are of two kinds. Recent
 * ones hold batches as they were written. When they have become many they are tidied: the last states of their
 * documents move into archived records, each of one large collection, and those of small collections into one
 * that is recent again. So tidying costs what was written since the last time, and a start reads little before
 * it can answer for all but the large collections.
 *
 * Its user makes one call at a time.
 */
import { groupBy } from '@/core/records/lists'
import { sumOf } from '@/core/values/numbers'
import { inPieces, startPausing } from '@/platform/device/inPieces'
import { nextTask } from '@/platform/device/nextTask'
import type { DocumentTable } from '@/platform/local/database/documents'
import { decodeEntry, type Encoded, encodeBatch, encodeEntry } from './entry'
import type { LoggedDoc } from './loggedDoc'
import type { Heading, LogHome, LogRecord, NewRecord } from './logHome'
import { inEntries, inGroups, MOST_SHARED_CHARACTERS, secondCopies, shelved } from './portions'
import { Recent } from './recent'

/** Below this, a log is read faster than it is written afresh. */
const SMALL_LOG_DOCS = 500

/** Merging more would keep writes waiting. */
const MOST_DOCS_MERGED = 50_000

/** While these are unpacked, the next are on their way. */
const DOCS_AT_A_TIME = 2_000

export type News = {
  /** Oldest first, and later than all that is archived. */
  readonly recent: readonly LoggedDoc[]
  /** Large collections by their paths, with the records to read for each, oldest first. */
  readonly archive: ReadonlyMap<string, readonly Heading[]>
  /** The log was written afresh since the last reading: what these lack is gone. */
  readonly isAfresh: boolean
}

/** Another tab has tidied away what was about to be read. */
export class LogTidied extends Error {}

type TakeEntry = (docs: readonly LoggedDoc[], characters: number, heading: Heading) => void

type Damage = { readonly record: LogRecord; readonly lines: readonly string[] }

/** The archived records of one tidying, and the position of the last record before them. */
type Group = { readonly previous: number; readonly headings: Heading[] }

/** All, or what has been written since the last time. */
type TidiedPart = 'all' | 'recent'

export class Log {
  /** How many documents could not be read. Those of a record that is missing altogether are not known. */
  lostDocs = 0
  private readonly home: LogHome
  private end = 0
  /** The end of a log that the browser has deleted while it was in use. */
  private wipedEnd = 0
  private groups: readonly Group[] = []
  private recent = new Recent(0)
  private fewestForAll = SMALL_LOG_DOCS
  private damage: readonly Damage[] = []
  /** The positions of records behind a gap, each with that of the last one before it. */
  private readonly gaps = new Map<number, number>()

  constructor(home: LogHome) {
    this.home = home
  }

  get isDamaged(): boolean {
    return this.damage.length > 0
  }

  /** All that was known of it is in memory alone, until a tidying of all writes it again. */
  get isWiped(): boolean {
    return this.wipedEnd > 0
  }

  /** What this reader has neither read nor written yet. */
  async readNew(): Promise<News> {
    const recent: Heading[] = []
    const archived: Heading[] = []
    let isAfresh = false
    let isKnown = false
    for (const heading of await this.newHeadings()) {
      const { position, previous, collection } = heading
      if (previous > this.end) this.gaps.set(position, this.end)
      if (startsTidied(heading)) {
        // Whoever has read all that was tidied has its documents.
        isKnown = this.end === position - 1
        isAfresh ||= previous === 0 && !isKnown
        this.dropAfter(previous)
      }
      this.end = position
      if (!collection) recent.push(heading)
      else {
        this.groups.at(-1)?.headings.push(heading)
        this.recent = new Recent(position)
        if (!isKnown) archived.push(heading)
      }
    }

    const docs: LoggedDoc[] = []
    await this.read(recent, (entry, characters, { isTidied }) => {
      for (const doc of entry) docs.push(doc)
      this.recent.add(entry, characters, isTidied)
    })
    const archive = groupBy(archived, ({ collection }) => collection)
    return { recent: docs, archive, isAfresh: isAfresh && !this.isWiped }
  }

  /** Hands over what these records hold, entry by entry. */
  async read(headings: readonly Heading[], take: TakeEntry): Promise<void> {
    const portions = inGroups(headings, ({ docs }) => docs, DOCS_AT_A_TIME)
    const fetch = async (portion: readonly Heading[] = []) =>
      portion.length > 0 ? this.home.read(portion.map(({ position }) => position)) : []
    let fetched = fetch(portions[0])
    for (const [index, portion] of portions.entries()) {
      const records = await fetched
      fetched = fetch(portions[index + 1])
      // Whoever awaits it hears of a failure.
      fetched.catch(() => {})
      for (const [at, heading] of portion.entries()) await this.unpack(heading, records[at], take)
    }
  }

  async append(batches: readonly (readonly LoggedDoc[])[]): Promise<void> {
    const stored: Encoded[] = []
    const pause = startPausing()
    for (const docs of batches.flatMap((batch) => [batch, ...secondCopies(batch)]))
      for (const entry of await encodeBatch(docs, pause)) stored.push(entry)
    const records = inGroups(stored, ({ line }) => line.length, MOST_SHARED_CHARACTERS).map(
      (together, index) => ({
        position: this.end + 1 + index,
        previous: this.end + index,
        docs: sumOf(together, ({ docs }) => docs.length),
        makeLines: async () => together.map(({ line }) => line),
      }),
    )
    await this.write(records)
    for (const { docs, line } of stored) this.recent.add(docs, line.length)
  }

  /** How much is worth tidying by now, if anything. */
  untidyPart({ size }: DocumentTable): TidiedPart | undefined {
    const docs = this.recent.docs + sumOf(this.groups, docsIn)
    if (docs >= this.fewestForAll && docs >= 2 * size) return 'all'
    return this.recent.isLong ? 'recent' : undefined
  }

  /** A failure loses nothing: the old records are still in their place. */
  async tidy(part: TidiedPart, documents: DocumentTable): Promise<void> {
    // A full disk is not tried again at every write.
    this.recent.postponeTidying()
    this.fewestForAll = Math.max(SMALL_LOG_DOCS, 2 * (this.recent.docs + sumOf(this.groups, docsIn)))
    // Behind a gap, so that every other tab reads what it cannot have.
    if (this.isWiped) this.end = Math.max(this.end, this.wipedEnd) + 1

    const merged = part === 'all' ? [] : await this.readSmallGroups()
    const previous = part === 'all' ? 0 : (merged.at(-1)?.previous ?? this.recent.previous)
    const states = part === 'all' ? documents.all() : await inPieces(this.recent.statesIn(documents))
    const { archived, kept } = await inPieces(shelved(states))
    const records = [...archived, ...kept].map((portion, index) => ({
      position: this.end + 1 + index,
      previous: index === 0 ? previous : this.end + index,
      isTidied: true as const,
      docs: portion.docs.length,
      collection: portion.collection,
      latest: portion.latest,
      async makeLines() {
        // A large log would hold up the page for seconds.
        if (index > 0) await nextTask()
        return Promise.all(inEntries(portion).map(encodeEntry))
      },
    }))

    await this.write(records)
    this.wipedEnd = 0
    this.fewestForAll = SMALL_LOG_DOCS
    this.dropAfter(previous)
    for (const { makeLines: _, ...heading } of records.slice(0, archived.length)) {
      this.groups.at(-1)?.headings.push(heading)
      this.recent = new Recent(heading.position)
    }
    for (const { docs } of kept) this.recent.add(docs, 0, true)
  }

  /** Takes the damaged entries out of the log, where the next reader would come upon them again. */
  async mend(): Promise<void> {
    const { damage } = this
    // What cannot be mended now is found again at the next start.
    this.damage = []
    await this.home.mend(
      damage.map(({ record }) => record),
      damage.flatMap(({ lines }) => lines),
    )
  }

  /** Leaves nothing on the device but what `documents` hold. */
  async forgetDeleted(documents: DocumentTable): Promise<void> {
    await this.tidy('all', documents)
    await this.home.dropDamaged()
  }

  private async newHeadings(): Promise<readonly Heading[]> {
    const { end } = this
    const headings = await this.home.headingsAfter(end - 1)
    // A tidying takes the last record away only where it leaves later ones.
    if (end === 0 || headings.length > 0) return headings.filter(({ position }) => position > end)

    this.wipedEnd = Math.max(end, this.wipedEnd)
    this.end = 0
    this.gaps.clear()
    this.dropAfter(0)
    // Another tab may have begun a new log since.
    return this.home.headingsAfter(0)
  }

  /**
   * Those at the end that are no larger than what is tidied with them. So a document is tidied a few times in all,
   * and a large collection is read from few pieces.
   */
  private async readSmallGroups(): Promise<readonly Group[]> {
    const merged: Group[] = []
    let size = this.recent.docs
    for (const group of this.groups.toReversed()) {
      const docs = docsIn(group)
      if (docs > size || docs + size > MOST_DOCS_MERGED) break
      merged.push(group)
      size += docs
    }
    const headings = merged.flatMap((group) => group.headings)
    await this.read(headings, (docs) => this.recent.add(docs, 0, true))
    if (this.isDamaged) await this.mend()
    return merged
  }

  /** Follows a tidying that took the place of all records behind this position. */
  private dropAfter(previous: number): void {
    const isKept = (group: Group) => group.previous < previous
    this.groups = [...this.groups.filter(isKept), { previous, headings: [] }]
    this.recent = new Recent(previous)
    this.damage = this.damage.filter(({ record }) => record.position <= previous)
  }

  private async write(records: readonly NewRecord[]): Promise<void> {
    await this.home.write(records)
    this.end = records.at(-1)?.position ?? this.end
    this.home.tabs?.announce()
  }

  private async unpack(
    heading: Heading,
    lines: readonly string[] | undefined,
    take: TakeEntry,
  ): Promise<void> {
    const { position } = heading
    if (!lines && (await this.home.headingsAfter(position - 1))[0]?.position !== position)
      throw new LogTidied()

    const sound: string[] = []
    const damaged: string[] = []
    let docs = 0
    for (const line of lines ?? []) {
      const entry = await decodeEntry(line)
      ;(entry ? sound : damaged).push(line)
      if (!entry) continue
      docs += entry.length
      take(entry, line.length, heading)
    }
    const previous = this.gaps.get(position) ?? heading.previous
    if (lines && damaged.length === 0 && !this.gaps.delete(position)) return
    this.damage = [...this.damage, { record: { ...heading, previous, docs, lines: sound }, lines: damaged }]
    this.lostDocs += heading.docs - docs
  }
}

function docsIn({ headings }: Group): number {
  return sumOf(headings, ({ docs }) => docs)
}

function startsTidied({ isTidied, previous, position }: Heading): boolean {
  return isTidied === true && previous < position - 1
}
