/** What goods that went back to a supplier are worth once their bill is deleted: what his other bills say of such goods. */
import type { Books } from '@/core/books'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { unitsTrulyOn } from '@/core/stock/recounts'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type BilledGoods, billedGoods } from './billedGoods'
import {
  creditedAt,
  type Purchase,
  type PurchaseReturn,
  type PurchaseReturnItem,
  type ToldPrice,
} from './purchase'

/** The deleted bill that this new one is typed for: it was of the same day, and had told what such goods of his went back at. */
export function deletedBillFor(
  { supplierId, date, items }: Purchase,
  returns: readonly PurchaseReturn[] = NO_ROWS,
): RecordId | undefined {
  const productIds = new Set(items.map(({ productId }) => productId))
  return returns
    .flatMap((sentBack) => (sentBack.supplierId === supplierId ? sentBack.items : NO_ROWS))
    .find(({ productId, ofDeleted }) => ofDeleted?.date === date && productIds.has(productId))?.told
    ?.purchaseId
}

/**
 * The price that goods would have had without this bill. They remember what it had told, for when it is back or typed anew.
 * Where he had billed no others by then, in that currency, their price stays.
 */
export function atPricesLeft(
  { id, date: ofDay, supplierId, currency }: Purchase,
  {
    purchases = NO_ROWS,
    purchaseReturns = NO_ROWS,
    stockMoves,
  }: Pick<Books, 'purchases' | 'purchaseReturns' | 'stockMoves'>,
  decimals: number,
) {
  const others = purchases.filter(
    (bill) => bill.id !== id && bill.supplierId === supplierId && bill.currency === currency,
  )
  // What went back of this bill, or of one in another currency, has used up nothing of theirs.
  const isOfThem = ({ told }: PurchaseReturnItem) =>
    !told || byId(others).has(told.purchaseId) || !byId(purchases).has(told.purchaseId)
  const returns = purchaseReturns.map((sentBack) => ({ ...sentBack, items: sentBack.items.filter(isOfThem) }))
  const earlier: (PurchaseReturnItem & Pick<PurchaseReturn, 'date'>)[] = []
  return (item: PurchaseReturnItem, told: ToldPrice, sentBack: PurchaseReturn): PurchaseReturnItem => {
    if (told.currency !== currency) return item
    const { productId = '', batchId, packUnit } = item
    const { date } = sentBack
    const ofDeleted = { date: ofDay, unitCost: item.unitCost, told }
    const oldest = documentsOfProduct(productId, others).at(-1)
    if (!oldest || oldest.date > date) return { ...item, ofDeleted }
    const qty = item.qty * unitsTrulyOn(sentBack, item, stockMoves)
    const goods = { productId, qty, batchId, packUnit, supplierId, date, earlier }
    const billed = billedGoods({ purchases: others, purchaseReturns: returns, stockMoves }, goods)
    earlier.push({ ...item, qty, date })
    const average = (costOf: (each: BilledGoods) => MoneyAmount) =>
      sumOf(billed, (each) => each.qty * costOf(each)) / item.qty
    const price = average((each) => each.unitCost)
    const unitCost = average((each) => each.told?.unitCost ?? 0)
    return creditedAt(price, { ...item, told: { ...told, unitCost }, ofDeleted }, decimals)
  }
}
