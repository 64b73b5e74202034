import type { Books } from '@/core/books'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { unitsNowOn } from '@/core/stock/recounts'
import type { MoneyAmount } from '@/core/values/money'
import type { Purchase } from './purchase'

/**
 * What the supplier billed for one unit, in the home currency, where carriage or customs have made it cost more.
 * He gives back no more than that. Without a bill that brought the goods, the latest that has them tells.
 */
export function billedCost(
  { purchases, stockMoves }: Pick<Books, 'purchases' | 'stockMoves'>,
  productId: RecordId,
  purchaseId: RecordId | undefined,
): MoneyAmount | undefined {
  const bill = purchaseId ? byId(purchases).get(purchaseId) : latestWith(purchases, productId)
  const item = bill?.items.find((each) => each.productId === productId)
  if (!bill || !item || bill.extrasTotal <= 0) return undefined
  return (item.unitCost * bill.rate) / unitsNowOn(bill, item, stockMoves)
}

function latestWith(purchases: Rows<Purchase>, productId: RecordId): Purchase | undefined {
  let latest: Purchase | undefined
  for (const bill of purchases ?? NO_ROWS) {
    if (latest && bill.date < latest.date) continue
    if (bill.items.some((item) => item.productId === productId)) latest = bill
  }
  return latest
}
