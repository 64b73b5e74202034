/**
 * The moves as a list shows them: each with all that truly came or went, as packs are known today, and a correction of their size with
 * what it tells beyond that. The sum stays the same.
 */
import { addTo, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { type Quantity, roundQty } from '@/core/values/units'
import { gainsOf, holdsResizes, movesNow, unitsNow } from './recounts'
import { countsAnew, type StockMove } from './stockMove'

/** Takes all moves of a product, as a correction was made for all of them together. */
export function listedMoves(all: readonly StockMove[], moves: Rows<StockMove>): readonly StockMove[] {
  const now = movesNow(all, moves)
  if (!holdsResizes(moves)) return now
  const more = new Map<RecordId, Quantity>()
  for (const move of all) {
    if (countsAnew(move) || move.mergeId || move.evensOut) continue
    for (const { whole, beyond } of gainsOf(move, moves)) {
      // `movesNow` has told that already.
      if (whole.recount) continue
      const gain = beyond * unitsNow(whole, moves)
      addTo(more, move.id, gain)
      addTo(more, whole.id, -gain)
    }
  }
  for (const { restOf, qty } of now) if (restOf) addTo(more, restOf, qty)
  return now.flatMap((move) => {
    if (move.restOf) return NO_ROWS
    const qty = roundQty(move.qty + (more.get(move.id) ?? 0))
    if (qty === move.qty) return move
    return { ...move, qty, ...(move.unitCost && { unitCost: (move.unitCost * move.qty) / qty }) }
  })
}
