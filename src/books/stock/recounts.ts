/** What the shelf gains or loses beyond the moves of papers that speak of an older unit. */
import { NO_ROWS } from '@/core/records/lists'
import { restsBeyond } from '@/core/stock/recounts'
import type { StockMove } from '@/core/stock/stockMove'
import { getData } from '@/store/state/snapshot'
import { signed } from './acrossPhones'

type Change = { readonly removed?: readonly StockMove[]; readonly written?: readonly StockMove[] }

export function restsOf({ removed = NO_ROWS, written = NO_ROWS }: Change) {
  const { stockMoves } = getData()
  // As they will be stored: only so it is known whether they are older than a recount, and were known to it.
  return restsBeyond({ removed, written: written.map((move) => signed(move, removed)) }, stockMoves)
}

/** The same together with the change itself. */
export function withRests<Given extends Change>(change: Given) {
  const rests = restsOf(change)
  return {
    ...change,
    removed: [...(change.removed ?? NO_ROWS), ...rests.removed],
    written: [...(change.written ?? NO_ROWS), ...rests.written],
  }
}
