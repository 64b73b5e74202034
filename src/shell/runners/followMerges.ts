/** When the books are looked through for merged products: at the start, with the line, and when a sale brings one in. */
import { pointLateReferences } from '@/books/catalogue/merge/lateReferences'
import { changesBetween } from '@/core/records/changes'
import { NO_ROWS } from '@/core/records/lists'
import { mergedInto } from '@/core/stock/merge/mergedInto'
import { onFreshChange } from '@/store/live/freshness'
import { getData, type StoreSnapshot, subscribeData } from '@/store/state/snapshot'

const SOONEST_MS = 2_000

/** Two phones that began at once would both add the late sale to the stock. */
const SPREAD_MS = 10_000

function bringsMerged(before: StoreSnapshot, { catalog, stockMoves = NO_ROWS }: StoreSnapshot): boolean {
  if (before.stockMoves === stockMoves) return false
  const merged = mergedInto(catalog)
  const changes = changesBetween(before.stockMoves ?? NO_ROWS, stockMoves)
  return !changes || changes.come.some(({ productId }) => merged.has(productId))
}

export function followMerges(): () => void {
  let seen = getData()
  let timer: ReturnType<typeof setTimeout> | undefined

  function runSoon(): void {
    timer ??= setTimeout(run, SOONEST_MS + Math.random() * SPREAD_MS)
  }
  async function run(): Promise<void> {
    timer = undefined
    try {
      await pointLateReferences()
    } catch (error) {
      console.warn('merged products', error)
    }
  }

  const stopFresh = onFreshChange(runSoon)
  const stopBooks = subscribeData(() => {
    const now = getData()
    if (bringsMerged(seen, now)) runSoon()
    seen = now
  })
  runSoon()
  return () => {
    clearTimeout(timer)
    stopFresh()
    stopBooks()
  }
}
