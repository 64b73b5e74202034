/** What the shelf gains or loses beyond the moves of papers: they speak of an older unit, or of packs that hold more by now. */
import { NO_ROWS } from '@/core/records/lists'
import { restsBeyond } from '@/core/stock/recounts'
import type { StockMove } from '@/core/stock/stockMove'
import { getData } from '@/store/state/snapshot'
import { signed } from './acrossPhones'

type Change = { readonly removed?: readonly StockMove[]; readonly written?: readonly StockMove[] }

/** The change together with that. */
export function withRests<Given extends Change>(change: Given) {
  const { removed = NO_ROWS, written = NO_ROWS } = change
  // As they will be stored: only so it is known whether they are older than a recount, and were known to it.
  const stored = written.map((move) => signed(move, removed))
  const rests = restsBeyond({ removed, written: stored }, getData().stockMoves)
  return { ...change, removed: [...removed, ...rests.removed], written: [...stored, ...rests.written] }
}
