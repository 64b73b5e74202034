/** One listener: which changes are worth an event, and that events come later, in order, and not after its end. */
import type { Doc, DocChange, DocumentTable } from '@/platform/local/database/documents'
import type { Verdict } from '@/platform/local/database/guard'
import { LiveQuery, type ResultChange } from '@/platform/local/database/queries/liveQuery'
import type { QuerySpec } from '@/platform/local/database/queries/query'
import type { SortedList } from '@/platform/local/database/sortedList'

/** The result of a query at one moment. Without `changes` it is a first one, in which all is new. */
export type Answer = {
  readonly result: SortedList<Doc>
  readonly pendingCount: number
  readonly fromCache: boolean
  readonly changes?: readonly ResultChange[]
}

export type Subscriber = {
  readonly includeMetadataChanges: boolean
  readonly next: (answer: Answer) => void
  readonly failed: (error: Error) => void
}

export class Listener {
  readonly query: QuerySpec
  /** What the rules last said of it. */
  verdict: Verdict | undefined
  private readonly subscriber: Subscriber
  private live: LiveQuery | undefined
  private fromCache = false
  private isStopped = false

  constructor(query: QuerySpec, subscriber: Subscriber) {
    this.query = query
    this.subscriber = subscriber
  }

  start(table: DocumentTable, fromCache: boolean): void {
    this.live = new LiveQuery(this.query, table)
    this.fromCache = fromCache
    const { result, pendingCount } = this.live
    this.later(() => this.subscriber.next({ result, pendingCount, fromCache }))
  }

  follow(tableChanges: readonly DocChange[], fromCache: boolean): void {
    if (!this.live) return
    const update = this.live.follow(tableChanges)
    const changes = update?.changes ?? []
    const hasNewMetadata = update !== undefined || fromCache !== this.fromCache
    this.fromCache = fromCache
    if (changes.length === 0 && !(hasNewMetadata && this.subscriber.includeMetadataChanges)) return

    const { result, pendingCount } = this.live
    this.later(() => this.subscriber.next({ result, pendingCount, fromCache, changes }))
  }

  fail(error: Error): void {
    this.later(() => this.subscriber.failed(error))
  }

  stop(): void {
    this.isStopped = true
  }

  /** A step of its own for each event, so that a subscriber who throws keeps no other from hearing. */
  private later(tell: () => void): void {
    void Promise.resolve().then(() => {
      if (!this.isStopped) tell()
    })
  }
}
