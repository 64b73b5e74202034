/** The two kinds of instant that a document can hold. */
import type { Timestamp } from '@/platform/database/types'

export class StoredTimestamp implements Timestamp {
  readonly seconds: number
  readonly nanoseconds: number

  constructor(seconds: number, nanoseconds: number) {
    this.seconds = seconds
    this.nanoseconds = nanoseconds
    Object.freeze(this)
  }

  static fromMillis(millis: number): StoredTimestamp {
    const seconds = Math.floor(millis / 1000)
    return new StoredTimestamp(seconds, (millis - seconds * 1000) * 1e6)
  }

  toMillis(): number {
    return this.seconds * 1000 + this.nanoseconds / 1e6
  }

  toDate(): Date {
    return new Date(this.toMillis())
  }
}

/** A `serverTimestamp()` that the server has not seen yet. It lives in a client's cache, never in the log. */
export class PendingTimestamp<Previous = unknown> {
  readonly estimate: StoredTimestamp
  readonly previous: Previous

  constructor(estimate: StoredTimestamp, previous: Previous) {
    this.estimate = estimate
    this.previous = previous
  }
}
