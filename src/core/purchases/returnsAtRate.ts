/** What a supplier gives back for goods, once the exchange rate of the bill that told their price is put right. */
import type { Books } from '@/core/books'
import { byId, NO_ROWS } from '@/core/records/lists'
import { oldestFirst } from '@/core/records/record'
import { unitsNowOn } from '@/core/stock/recounts'
import { lineTotal, type MoneyAmount, roundShare } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { Purchase, PurchaseReturn, PurchaseReturnItem } from './purchase'

type Known = Pick<Books, 'purchases' | 'purchaseReturns' | 'batches' | 'stockMoves'>

/** Those that change, as they are at the new rate. What was agreed in dinars stays. */
export function returnsAtRate(
  bill: Purchase,
  rate: number,
  books: Known,
  decimals: number,
): readonly PurchaseReturn[] {
  return (books.purchaseReturns ?? NO_ROWS).flatMap((sentBack) => {
    if (!bill.supplierId || sentBack.supplierId !== bill.supplierId) return []
    const items = sentBack.items.map((item) => {
      const price = priceOn(sentBack, item, books, decimals)
      return billBehind(sentBack, item, books, price)?.id === bill.id
        ? { ...item, unitCost: price(bill, rate) ?? item.unitCost }
        : item
    })
    if (items.every((item, at) => item === sentBack.items[at])) return []
    return { ...sentBack, items, total: sumOf(items, (item) => lineTotal(item.unitCost, item.qty, decimals)) }
  })
}

type PriceOn = (bill: Purchase, rate: number) => MoneyAmount | undefined

/** Tells what a bill says of the returned goods, as the form of the return would write it. */
function priceOn(
  sentBack: PurchaseReturn,
  item: PurchaseReturnItem,
  { stockMoves }: Known,
  decimals: number,
): PriceOn {
  const perPack = item.packQty ? item.qty / item.packQty : 1
  const written = (unitCost: MoneyAmount) => roundShare(unitCost * perPack, decimals)
  return (bill, rate) => {
    const inUnitOf = (line: Purchase['items'][number]) =>
      (line.unitCost * unitsNowOn(sentBack, item, stockMoves)) / unitsNowOn(bill, line, stockMoves)
    const line = bill.items.find(
      (each) =>
        each.productId === item.productId && written(inUnitOf(each) * bill.rate) === written(item.unitCost),
    )
    return line && written(inUnitOf(line) * rate) / perPack
  }
}

/** The bill that told the price: the one that brought the goods where that is known, or else the latest that says so. */
function billBehind(
  { supplierId, purchaseId, date }: PurchaseReturn,
  { productId, batchId = '' }: PurchaseReturnItem,
  { purchases, batches }: Known,
  price: PriceOn,
): Purchase | undefined {
  const known = purchaseId ?? byId(batches).get(batchId)?.purchaseId
  const telling = (purchases ?? NO_ROWS).filter(
    (bill) =>
      productId !== undefined &&
      bill.supplierId === supplierId &&
      bill.date <= date &&
      (!known || bill.id === known) &&
      price(bill, bill.rate) !== undefined,
  )
  return telling.sort(oldestFirst).at(-1)
}
