import { byId, NO_ROWS } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import type { StockMove } from '@/core/stock/stockMove'
import type { MergeBooks } from './mergeRecord'

/**
 * Whoever sells under one name and buys under the other has oversold the one, and the other still has its goods. These go over before
 * both are merged, so that whatever took them costs what they do, as with any bill that is typed late. What is missing even then has the
 * same cost, until its bill comes.
 */
export function movesForOversold(
  { catalog }: MergeBooks,
  productIds: readonly RecordId[],
  when: Pick<StockMove, 'date' | 'createdAt'>,
): readonly StockMove[] {
  const counted = productIds
    .flatMap((id) => byId(catalog).get(id) ?? NO_ROWS)
    .filter(({ trackStock }) => trackStock)
  const areBothShort = counted.every(({ stock }) => stock < 0)
  const [short, full] = counted.sort((a, b) => (areBothShort ? a.costPrice - b.costPrice : a.stock - b.stock))
  // Of two that are short, only one whose cost nobody knows takes that of the other.
  if (!short || !full || short.stock >= 0 || (areBothShort && short.costPrice > 0)) return NO_ROWS
  // Nobody knows what the goods cost, and the merge takes them for as dear as the others.
  if (full.costPrice === 0 && !full.costsNothing) return NO_ROWS
  const qty = -short.stock
  const common = { ...when, note: 'دمج الأصناف' }
  return [
    { ...common, id: newId(), productId: full.id, qty: -qty, reason: 'sale' },
    { ...common, id: newId(), productId: short.id, qty, reason: 'purchase', unitCost: full.costPrice },
  ]
}
