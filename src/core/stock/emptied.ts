/** Goods of which nothing was left once they were thrown away, or sent back: nothing is left of them whatever their packs turn out to hold. */
import { addTo } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { type StockMove, writtenAt } from './stockMove'

/**
 * The moves that took the last ones off the shelf, or out of their batch. `moves` are all of the product's, and `stock` what they leave.
 * Those of a closed period took as many as they say.
 */
export function emptying(
  stock: Quantity,
  moves: readonly StockMove[],
  closedThrough: IsoDay = '',
): readonly StockMove[] {
  const first = stock - sumOf(moves, ({ qty }) => qty)
  const left = new Map<RecordId | undefined, Quantity>([[undefined, first]])
  return [...moves]
    .sort((a, b) => compareText(writtenAt(a), writtenAt(b)))
    .filter(({ batchId, qty, pack, writeOff, purchaseReturnId, date }) => {
      addTo(left, batchId, qty)
      const isAllGone = roundQty(left.get(batchId) ?? 0) === 0
      return isAllGone && !pack && (writeOff ?? purchaseReturnId) && date > closedThrough
    })
}

/** Those of goods that may still be there. */
export function sinceEmptied<Move extends StockMove>(
  stock: Quantity,
  moves: readonly Move[],
  closedThrough?: IsoDay,
): readonly Move[] {
  const emptied = emptying(stock, moves, closedThrough)
  if (emptied.length === 0) return moves
  return moves.filter(
    (move) => !emptied.some((last) => last.batchId === move.batchId && writtenAt(move) <= writtenAt(last)),
  )
}
