/** The real client believes only what is newer than what it has, so every change needs a time of its own. */
import { now } from '@/platform/device/clock'
import { StoredTimestamp } from '@/platform/local/database/values/timestamps'

export class Versions {
  private lastMicros = 0
  private readonly byPath = new Map<string, StoredTimestamp>()
  /** The log keeps no times: after a restart every document counts as just changed. */
  private readonly started = this.next()

  next(): StoredTimestamp {
    this.lastMicros = Math.max(this.lastMicros + 1, now() * 1000)
    return new StoredTimestamp(Math.floor(this.lastMicros / 1e6), (this.lastMicros % 1e6) * 1000)
  }

  of(path: string): StoredTimestamp {
    return this.byPath.get(path) ?? this.started
  }

  noteChanged(paths: readonly string[]): void {
    const version = this.next()
    for (const path of paths) this.byPath.set(path, version)
  }
}
