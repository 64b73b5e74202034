/** When late records are looked for: at the start, with the line, and when stock moves or sales change that the work is about. */
import { type Changes, changesBetween } from '@/core/records/changes'
import { NO_ROWS } from '@/core/records/lists'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { StockMove } from '@/core/stock/stockMove'
import { onFreshChange } from '@/store/live/freshness'
import { getData, type StoreSnapshot, subscribeData } from '@/store/state/snapshot'

const SOONEST_MS = 2_000

/** Two phones that began at once would both correct the stock. */
const SPREAD_MS = 10_000

/** Gives what ends it. `isLate` is asked of sales that have come, changed or gone, also where they have moved nothing. */
export function followMoves(
  work: () => Promise<unknown>,
  isTouched: (changes: Changes<StockMove>, books: StoreSnapshot) => boolean,
  isLate?: (sale: InvoiceRecord) => boolean,
): () => void {
  let { stockMoves: seen, invoices: seenSales } = getData()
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
    const books = getData()
    const { stockMoves = NO_ROWS, invoices = NO_ROWS } = books
    if (isLate && seenSales !== invoices) {
      const sales = changesBetween(seenSales ?? NO_ROWS, invoices)
      seenSales = invoices
      if (!sales || [...sales.gone, ...sales.come].some(isLate)) runSoon()
    }
    if (seen === stockMoves) return
    const changes = changesBetween(seen ?? NO_ROWS, stockMoves)
    seen = stockMoves
    if (!changes || isTouched(changes, books)) runSoon()
  })
  runSoon()
  return () => {
    clearTimeout(timer)
    stopFresh()
    stopBooks()
  }
}
