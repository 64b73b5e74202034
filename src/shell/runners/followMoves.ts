/** When late records are looked for: at the start, with the line, and when stock moves or others change that the work is about. */
import type { Books, CollectionName } from '@/core/books'
import { type Changes, changesBetween } from '@/core/records/changes'
import { NO_ROWS } from '@/core/records/lists'
import type { StockMove } from '@/core/stock/stockMove'
import { onFreshChange } from '@/store/live/freshness'
import { getData, type StoreSnapshot, subscribeData } from '@/store/state/snapshot'

const SOONEST_MS = 2_000

/** Two phones that began at once would both correct the stock. */
const SPREAD_MS = 10_000

/** Gives what ends it. `isLate` is asked of what has come, changed or gone in `lists`, also where it has moved nothing. */
export function followMoves(
  work: () => Promise<unknown>,
  isTouched: (changes: Changes<StockMove>, books: StoreSnapshot) => boolean,
  isLate?: (changed: Books) => boolean,
  lists: readonly CollectionName[] = ['invoices'],
): () => void {
  let seen: Books = getData()
  let timer: ReturnType<typeof setTimeout> | undefined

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
    for (const name of isLate ? lists : NO_ROWS) {
      if (before[name] === books[name]) continue
      const changes = changesBetween<object>(before[name] ?? NO_ROWS, books[name] ?? NO_ROWS)
      if (!changes || isLate?.({ [name]: [...changes.gone, ...changes.come] })) runSoon()
    }
    if (before.stockMoves === books.stockMoves) return
    const changes = changesBetween(before.stockMoves ?? NO_ROWS, books.stockMoves ?? NO_ROWS)
    if (!changes || isTouched(changes, books)) runSoon()
  })
  runSoon()
  return () => {
    clearTimeout(timer)
    stopFresh()
    stopBooks()
  }
}
