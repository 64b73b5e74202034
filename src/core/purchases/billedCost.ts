import type { Books } from '@/core/books'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { unitsNowOn } from '@/core/stock/recounts'
import type { MoneyAmount } from '@/core/values/money'
import type { Purchase } from './purchase'

type Brought = {
  readonly productId: RecordId
  /** The bill that brought the goods, where it is known. */
  readonly purchaseId?: RecordId
  /** Else his latest that has them tells, or that of anybody. */
  readonly supplierId?: RecordId
}

type Billed = {
  /** In the home currency. */
  readonly unitCost: MoneyAmount
  /** Carriage or customs have made the goods cost more than he billed, and he gives none of that back. */
  readonly hasExtras: boolean
}

/** What the supplier billed for one unit. */
export function billedCost(
  { purchases, stockMoves }: Pick<Books, 'purchases' | 'stockMoves'>,
  { productId, purchaseId, supplierId }: Brought,
): Billed | undefined {
  const bill = purchaseId ? byId(purchases).get(purchaseId) : latestWith(purchases, productId, supplierId)
  const item = bill?.items.find((each) => each.productId === productId)
  if (!bill || !item) return undefined
  const unitCost = (item.unitCost * bill.rate) / unitsNowOn(bill, item, stockMoves)
  return { unitCost, hasExtras: bill.extrasTotal > 0 }
}

function latestWith(
  purchases: Rows<Purchase>,
  productId: RecordId,
  supplierId: RecordId | undefined,
): Purchase | undefined {
  const isHis = (bill: Purchase) => bill.supplierId === supplierId
  let latest: Purchase | undefined
  for (const bill of purchases ?? NO_ROWS) {
    const isLater = !latest || (isHis(bill) === isHis(latest) ? bill.date >= latest.date : isHis(bill))
    if (isLater && bill.items.some((item) => item.productId === productId)) latest = bill
  }
  return latest
}
