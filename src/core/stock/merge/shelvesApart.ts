/** The shelves that a product's goods stood on before merges made one of them. */
import { groupBy, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { Stretch } from '@/core/stock/shelfLine'
import { hadPartIn, mergesByProduct, type StockMove } from '@/core/stock/stockMove'
import { type CostAnchor, inOrder, orderAmong, takenInOrder } from '@/core/stock/valuation'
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

/** How each of these shelves began, and all that has moved on it, as it is replayed. */
export function stretchesApart(
  anchor: CostAnchor,
  moves: readonly StockMove[],
): { readonly shelfIds: readonly RecordId[]; readonly stretchOf: (shelfId: RecordId) => Stretch<StockMove> } {
  const merges = mergedBack(moves)
  // The merge itself takes what is left of all.
  const ofShelves = inOrder(moves).filter(({ mergeId, unitCost }) => !mergeId || unitCost !== undefined)
  const shelves = groupBy(ofShelves, shelfAmong(moves, merges))
  for (const own of shelves.values()) takenInOrder(own)
  return {
    shelfIds: [...shelves.keys()],
    stretchOf: (id) => ({ shelf: anchorApart(id, merges) ?? anchor, moves: shelves.get(id) ?? NO_ROWS }),
  }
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
