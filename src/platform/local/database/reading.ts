/**
 * Brings what the log holds into memory. A start can soon answer for the recent documents and for all small
 * collections; the large ones follow, those first for which somebody waits. From then on it takes over what
 * other tabs have written.
 */
import { groupBy } from '@/core/records/lists'
import { sumOf } from '@/core/values/numbers'
import { nextTask } from '@/platform/device/nextTask'
import { Changes } from './changes'
import { type DocState, DocumentTable, isWithin, type Scope, stateAt } from './documents'
import { Log, LogTidied, type News } from './log/log'
import { type LoggedDoc, statesIn } from './log/loggedDoc'
import type { Heading, LogHome, TimeField } from './log/logHome'
import type { Address } from './paths'
import { isSameValue } from './values/order'

/** A collection of which some records are still to be read, and all that is later than they are. */
type Unread = {
  headings: readonly Heading[]
  later: LoggedDoc[]
  readonly isRead: Promise<void>
  readonly end: (failure?: unknown) => void
}

export class Reading {
  log: Log
  private readonly home: LogHome
  private readonly documents: DocumentTable
  private readonly unread = new Map<string, Unread>()
  /** The paths of collections for which somebody waits, in their order. */
  private readonly wanted = new Set<string>()
  /** Small readings that go before whole collections. */
  private readonly urgent: (() => Promise<void>)[] = []
  private hasBegun = false
  /** A reading has failed half way, so what this one takes for known need not be in memory. */
  private mustStartOver = false

  constructor(home: LogHome, documents: DocumentTable) {
    this.home = home
    this.log = new Log(home)
    this.documents = documents
  }

  get isComplete(): boolean {
    return this.hasBegun && this.unread.size === 0
  }

  /** Ends when one more collection that lies in this scope has been read. Nothing when all of them have. */
  whenMoreIsRead(scope: Scope): Promise<void> | undefined {
    for (const [path, { isRead }] of this.unread) {
      if (!isWithin(scope, path)) continue
      this.wanted.add(path)
      return isRead
    }
    return undefined
  }

  /**
   * A table of those documents of an unread collection whose `field` may be `from` or later, long before all
   * are there. Nothing for a collection that has been read.
   */
  readLatest(path: string, field: TimeField, from: string): Promise<DocumentTable> | undefined {
    const collection = this.unread.get(path)
    if (!collection) return undefined
    const early = new Promise<DocumentTable>((resolve) => {
      this.urgent.push(async () => {
        await this.readFrom(collection, ({ latest }) => (latest?.[field] ?? from) >= from)
        const table = new DocumentTable()
        table.load(path, statesIn([...collection.later]))
        resolve(table)
      })
    })
    return Promise.race([early, collection.isRead.then(() => this.documents)])
  }

  async begin(): Promise<void> {
    const { recent, archive } = await this.readFromStart((news) => news)
    const byCollection = groupBy(recent, ({ collection }) => collection)
    for (const [path, docs] of byCollection) if (!archive.has(path)) this.documents.load(path, statesIn(docs))
    for (const [path, headings] of archive) this.unread.set(path, unread(headings, byCollection.get(path)))
    this.hasBegun = true
  }

  /** Reads the rest and tells of each collection. Gives what has changed meanwhile of those that were read before. */
  async complete(onRead: (collection: string) => void): Promise<readonly DocState[]> {
    if (!this.hasBegun) await this.begin()
    const noteRead = (path: string, { end }: Unread) => {
      this.unread.delete(path)
      onRead(path)
      end()
    }
    try {
      while (!this.isComplete) {
        // Whoever has just heard something may say what he needs next.
        await nextTask()
        const urgent = this.urgent.shift()
        if (urgent) {
          await urgent()
          continue
        }
        const [path, collection] = this.nextUnread()
        await this.readFrom(collection, () => true)
        this.documents.load(path, statesIn(collection.later))
        noteRead(path, collection)
      }
      return []
    } catch (error) {
      if (!(error instanceof LogTidied)) throw error
      const changed = await this.startOver()
      for (const [path, collection] of [...this.unread]) noteRead(path, collection)
      return changed
    }
  }

  /** Whoever waits for a collection hears why it does not come. */
  fail(error: Error): void {
    for (const { end } of this.unread.values()) end(error)
  }

  /** Takes over what other tabs have written, and gives the documents that are not the same as before. */
  async catchUp(): Promise<readonly DocState[]> {
    if (this.mustStartOver) return this.startOver()
    this.mustStartOver = true
    const changed = await this.takeOver(await this.log.readNew())
    this.mustStartOver = false
    return changed
  }

  private async startOver(): Promise<readonly DocState[]> {
    const changed = await this.readFromStart((news) => this.takeOver({ ...news, isAfresh: true }))
    this.mustStartOver = false
    return changed
  }

  /** As often as another tab tidies the log meanwhile. */
  private async readFromStart<Result>(use: (news: News) => Result | Promise<Result>): Promise<Result> {
    for (;;) {
      this.log = new Log(this.home)
      try {
        return await use(await this.log.readNew())
      } catch (error) {
        if (!(error instanceof LogTidied)) throw error
      }
    }
  }

  /** The first that somebody waits for; when nobody does, the smallest. */
  private nextUnread(): readonly [path: string, Unread] {
    for (const path of this.wanted) {
      const collection = this.unread.get(path)
      if (collection) return [path, collection]
    }
    const sizeOf = ({ headings }: Unread) => sumOf(headings, ({ docs }) => docs)
    return [...this.unread].sort(([, a], [, b]) => sizeOf(a) - sizeOf(b))[0] as [string, Unread]
  }

  /** From the first that is wanted on: a later record may hold what has become of its documents. */
  private async readFrom(collection: Unread, isWanted: (heading: Heading) => boolean): Promise<void> {
    const { headings } = collection
    const start = headings.findIndex(isWanted)
    if (start < 0) return
    const history = await this.historyIn(headings.slice(start))
    collection.later = history.concat(collection.later)
    collection.headings = headings.slice(0, start)
  }

  private async historyIn(headings: readonly Heading[]): Promise<LoggedDoc[]> {
    const history: LoggedDoc[] = []
    await this.log.read(headings, (docs) => {
      for (const doc of docs) history.push(doc)
    })
    return history
  }

  private async takeOver({ recent, archive, isAfresh }: News): Promise<readonly DocState[]> {
    const latest = new Changes()
    if (isAfresh) for (const doc of this.documents.all()) latest.put(stateAt(doc, undefined))
    const history = await this.historyIn([...archive.values()].flat())
    const dataBefore = (address: Address) => (isAfresh ? undefined : this.documents.get(address)?.data)
    for (const state of statesIn(history.concat(recent), dataBefore)) latest.put(state)

    const changed = latest.all().filter((state) => !isSameValue(this.documents.get(state)?.data, state.data))
    for (const state of changed) this.documents.put(state)
    return changed
  }
}

function unread(headings: readonly Heading[], later: LoggedDoc[] = []): Unread {
  let end: Unread['end'] = () => {}
  const isRead = new Promise<void>((resolve, reject) => {
    end = (failure) => (failure ? reject(failure) : resolve())
  })
  // Nobody may be waiting.
  isRead.catch(() => {})
  return { headings, later, isRead, end }
}
