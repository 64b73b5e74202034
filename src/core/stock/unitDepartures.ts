/** The numbered devices that left the shelf otherwise than by a sale: sent back to a supplier, or written off. */
import type { Books } from '@/core/books'
import type { PurchaseReturn } from '@/core/purchases/purchase'
import { groupedByEach, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { StockMove } from './stockMove'

/**
 * Files purchase returns and stock moves under the id of each unit they list, then looks one unit
 * up in both. The kind tells a reader which type of document it holds. A stock move counts as a
 * write-off by listing units, whatever its reason. Returns come before write-offs, not by date, so
 * callers sort.
 */
export type DepartureBooks = Pick<Books, 'purchaseReturns' | 'stockMoves'>

export type UnitDeparture =
  | { readonly kind: 'sentBack'; readonly document: PurchaseReturn }
  | { readonly kind: 'writtenOff'; readonly document: StockMove }

/**
 * One return may list several units over several lines, and is found under each of them.
 */
const returnsByUnit = groupedByEach(({ items }: PurchaseReturn) =>
  items.flatMap(({ units = NO_ROWS }) => units.map(({ id }) => id)),
)

const writeOffsByUnit = groupedByEach(({ units }: StockMove) => units?.map(({ id }) => id))

export function departuresOf(
  unitId: RecordId,
  { purchaseReturns, stockMoves }: DepartureBooks,
): readonly UnitDeparture[] {
  const sentBack = returnsByUnit(purchaseReturns).get(unitId) ?? NO_ROWS
  const writtenOff = writeOffsByUnit(stockMoves).get(unitId) ?? NO_ROWS
  if (sentBack.length + writtenOff.length === 0) return NO_ROWS
  return [
    ...sentBack.map((document) => ({ kind: 'sentBack', document }) as const),
    ...writtenOff.map((document) => ({ kind: 'writtenOff', document }) as const),
  ]
}
