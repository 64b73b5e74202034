/** The shelves that a product's goods stood on before merges made one of them. */
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { hadPartIn, mergesByProduct, type StockMove } from '@/core/stock/stockMove'
import { type CostAnchor, orderAmong } from '@/core/stock/valuation'
import type { IsoDay } from '@/core/values/days'
import { firstIdOf, type MergedLine } from './mergedLine'

/** By which all goods of each merge came back to their common shelf, the oldest first. */
export const mergedBack = (moves: readonly StockMove[]): readonly StockMove[] =>
  moves.filter(({ mergeId, unitCost }) => mergeId && unitCost !== undefined).sort(orderAmong(moves))

/** By which shelf a move goes: that of its first product, or the one that a merge has left. */
export function shelfAmong(moves: readonly StockMove[], merges: readonly StockMove[]) {
  if (merges.length === 0) return () => ''
  const inLine = orderAmong(moves)
  return (move: StockMove) =>
    merges.findLast((merge) => inLine(merge, move) <= 0 && hadPartIn(merge, move))?.id ?? firstIdOf(move)
}

/** What has moved on the shelves on which goods of one product stood, of all moves of the one that has them now. */
export function movesBeside({ mergedFrom }: MergedLine, moves: readonly StockMove[]): readonly StockMove[] {
  const shelfOf = shelfAmong(moves, mergedBack(moves))
  return moves.filter((move) => shelfOf(move) === shelfOf({ ...move, mergedFrom }))
}

/** With what a shelf began: that of one product, or the one that a merge has left, which gets all of its goods from that. */
export function anchorApart(id: RecordId, merges: readonly StockMove[]): CostAnchor | undefined {
  if (merges.some((merge) => merge.id === id)) return { qty: 0, cost: 0 }
  const merge = merges.find(({ firstCosts }) => firstCosts?.[id] !== undefined)
  const { costAnchor, firstCosts, firstQty = 0 } = merge ?? {}
  if (!merge || !costAnchor) return undefined
  const qty = firstIdOf(merge) === id ? costAnchor.qty - firstQty : firstQty
  return { qty, cost: firstCosts?.[id] ?? costAnchor.cost }
}

/**
 * Where a merge has shared out since the day of a bill what was there, goods that were found later come after it: its day. What had
 * gone by then keeps its cost.
 */
export function mergedSince(
  { productId, date, foundAt = '' }: Pick<StockMove, 'productId' | 'date' | 'foundAt'>,
  moves: Rows<StockMove>,
): IsoDay | undefined {
  const merges = mergesByProduct(moves).get(productId) ?? NO_ROWS
  const known = merges.filter((merge) => (merge.createdAt ?? '') < foundAt && merge.date > date)
  return known
    .map((merge) => merge.date)
    .sort()
    .at(-1)
}
