import type { Books } from '@/core/books'
import { isHome } from '@/core/money/currencies'
import { purchasesBySupplier } from '@/core/parties/supplierLedger'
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
  /**
   * He gives back just this, whatever the goods cost by now: carriage or customs that he never billed made them dearer, or he is
   * owed another currency, and takes off what he had billed in it.
   */
  readonly isHisCredit: boolean
}

/** What the supplier billed for one unit. */
export function billedCost(
  { purchases, stockMoves }: Pick<Books, 'purchases' | 'stockMoves'>,
  { productId, purchaseId, supplierId }: Brought,
): Billed | undefined {
  const his = purchasesBySupplier(purchases).get(supplierId ?? '')
  const bill = purchaseId
    ? byId(purchases).get(purchaseId)
    : (latestWith(productId, his) ?? latestWith(productId, purchases))
  const item = bill?.items.find((each) => each.productId === productId)
  if (!bill || !item) return undefined
  const unitCost = (item.unitCost * bill.rate) / unitsNowOn(bill, item, stockMoves)
  return { unitCost, isHisCredit: bill.extrasTotal > 0 || !isHome(bill.currency) }
}

function latestWith(productId: RecordId, bills: Rows<Purchase>): Purchase | undefined {
  let latest: Purchase | undefined
  for (const bill of bills ?? NO_ROWS) {
    const isLater = !latest || bill.date >= latest.date
    if (isLater && bill.items.some((item) => item.productId === productId)) latest = bill
  }
  return latest
}
