/** What a line of a bill brings to its shelf, and what one takes off that goes back to the supplier. */
import { packOfLine } from '@/core/catalogue/packs'
import type { Purchase, PurchaseItem, PurchaseReturn, PurchaseReturnItem } from '@/core/purchases/purchase'
import { withoutAbsent } from '@/core/records/record'
import { moveIdAt, type StockMove } from './stockMove'

type Paper = Pick<Purchase | PurchaseReturn, 'id' | 'date' | 'createdAt'>

/** A line that was added later stands where it came, and knows when its bill was written. */
export function billedMove({ id, date, createdAt }: Paper, item: PurchaseItem, at: number): StockMove {
  const { productId = '', mergedFrom, qty, landedUnitCost: unitCost, batchId, addedAt } = item
  return withoutAbsent({
    purchaseId: id,
    date,
    reason: 'purchase',
    id: moveIdAt(id, at),
    productId,
    mergedFrom,
    qty,
    pack: packOfLine(item),
    unitCost,
    batchId,
    createdAt: addedAt ?? createdAt,
    billedAt: addedAt && createdAt && addedAt > createdAt ? createdAt : undefined,
  })
}

export function sentBackMove(
  { id, date, createdAt }: Paper,
  item: PurchaseReturnItem,
  at: number,
): StockMove {
  const { productId = '', mergedFrom, qty, unitCost, batchId } = item
  return withoutAbsent({
    purchaseReturnId: id,
    date,
    createdAt,
    reason: 'purchase',
    id: moveIdAt(id, at),
    productId,
    mergedFrom,
    qty: -qty,
    pack: packOfLine(item),
    unitCost,
    batchId,
  })
}
