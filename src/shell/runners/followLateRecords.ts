/**
 * When late records are looked for: at the start, once the first download has ended, with the line, once other days are closed, and
 * when a list changes that the work is about.
 */
import type { CollectionName, RecordOf } from '@/core/books'
import { type Changes, changesBetween } from '@/core/records/changes'
import { NO_ROWS } from '@/core/records/lists'
import { onFreshChange } from '@/store/live/freshness'
import { getData, type StoreSnapshot, subscribeData } from '@/store/state/snapshot'

const SOONEST_MS = 2_000

/** Two phones that began at once would both correct the stock. */
const SPREAD_MS = 10_000

/** The lists that a work is about, each with the question whether a change of it calls for the work. */
type LateIn = {
  readonly [Name in CollectionName]?: (changes: Changes<RecordOf<Name>>, books: StoreSnapshot) => boolean
}

/** Gives what ends it. */
export function followLateRecords(work: () => Promise<unknown>, lateIn: LateIn = {}): () => void {
  const lists = Object.keys(lateIn) as readonly CollectionName[]
  let seen = getData()
  let timer: ReturnType<typeof setTimeout> | undefined

  function isCalledFor<Name extends CollectionName>(
    name: Name,
    before: StoreSnapshot,
    books: StoreSnapshot,
  ): boolean {
    if (before[name] === books[name]) return false
    const changes = changesBetween<RecordOf<Name>>(before[name] ?? NO_ROWS, books[name] ?? NO_ROWS)
    return !changes || lateIn[name]?.(changes, books) === true
  }
  function runSoon(): void {
    timer ??= setTimeout(run, SOONEST_MS + Math.random() * SPREAD_MS)
  }
  async function run(): Promise<void> {
    timer = undefined
    try {
      await work()
    } catch (error) {
      console.warn('late records', error)
    }
  }

  const stopFresh = onFreshChange(runSoon)
  const stopBooks = subscribeData(() => {
    const [before, books] = [seen, getData()]
    seen = books
    // Until the first download to this device ends, the work may have had to wait for any list.
    const isWhole = books.isComplete && !before.isComplete
    const isClosedAnew = books.settings?.booksClosedThrough !== before.settings?.booksClosedThrough
    if (isWhole || isClosedAnew || lists.some((name) => isCalledFor(name, before, books))) runSoon()
  })
  runSoon()
  return () => {
    clearTimeout(timer)
    stopFresh()
    stopBooks()
  }
}
