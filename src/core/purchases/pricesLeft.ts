/** What goods that went back to a supplier are worth once their bill is deleted: what his other bills say of such goods. */
import type { Books } from '@/core/books'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { byId } from '@/core/records/lists'
import { oldestFirst, type RecordId } from '@/core/records/record'
import { unitsNowOn } from '@/core/stock/recounts'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type BilledGoods, billedGoods } from './billedGoods'
import type { PurchaseReturn, PurchaseReturnItem } from './purchase'

/**
 * The same returns, with such goods of these products at the price that they would have had without that bill. They remember it,
 * and follow it again once it is back. Where he had billed no others by then, in that currency, their price stays.
 */
export function atPricesLeft(
  returns: readonly PurchaseReturn[],
  productIds: ReadonlySet<RecordId | undefined>,
  { purchases, stockMoves }: Pick<Books, 'purchases' | 'stockMoves'>,
): readonly PurchaseReturn[] {
  const hasLostBill = ({ productId, told }: PurchaseReturnItem) =>
    productIds.has(productId) && told?.line !== undefined && !byId(purchases).has(told.purchaseId)
  if (!returns.some(({ items }) => items.some(hasLostBill))) return returns

  const purchaseReturns = returns.map((sentBack) => ({
    ...sentBack,
    items: sentBack.items.filter((item) => !hasLostBill(item)),
  }))
  const earlier: PurchaseReturnItem[] = []
  function atPriceNow(item: PurchaseReturnItem, sentBack: PurchaseReturn): PurchaseReturnItem {
    const { productId = '', told, batchId } = item
    if (!told || !hasLostBill(item)) return item
    const { supplierId, date } = sentBack
    const bills = documentsOfProduct(productId, purchases).filter(
      (bill) =>
        bill.supplierId === supplierId && bill.currency === told.currency && oldestFirst(bill, sentBack) < 0,
    )
    const qty = item.qty * unitsNowOn(sentBack, item, stockMoves)
    const goods = { productId, qty, batchId, supplierId, date, earlier }
    const billed = billedGoods({ purchases: bills, purchaseReturns, stockMoves }, goods)
    earlier.push({ ...item, qty })
    if (billed.length === 0) return item
    const average = (costOf: (each: BilledGoods) => MoneyAmount) =>
      sumOf(billed, (each) => each.qty * costOf(each)) / item.qty
    const unitCost = average((each) => each.told?.unitCost ?? 0)
    return { ...item, unitCost: average((each) => each.unitCost), told: { ...told, unitCost } }
  }
  return returns.map((sentBack) => {
    const { items } = sentBack
    return items.some(hasLostBill)
      ? { ...sentBack, items: items.map((item) => atPriceNow(item, sentBack)) }
      : sentBack
  })
}
