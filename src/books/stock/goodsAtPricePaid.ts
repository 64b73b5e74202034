/**
 * Goods that were typed in by hand, and whose purchase was said to be all their price: what one has cost follows the amount and the
 * quantity, whichever of them is put right.
 */
import { haveArrived } from '@/books/frame/arrival'
import { takeUnnamed } from '@/books/frame/boughtGoods'
import {
  type GoodsPurchase,
  isBoughtByAmount,
  movesByPurchaseNamed,
  purchaseNamed,
  typedWorth,
} from '@/core/accounting/boughtByAmount'
import { isAtPricePaid } from '@/core/accounting/typedGoods'
import type { Product } from '@/core/catalogue/product'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { StockMove } from '@/core/stock/stockMove'
import { exceeds } from '@/core/stock/valuation'
import { type MoneyAmount, roundUnitCost } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { exactQty, type Quantity } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { retype } from './mistypedRaise'
import { deleteAmongOthers } from './soldCosts'

/** What was paid, shared out by what they had been said to cost. Gives their moves as they will be stored. */
export function costAsPaid(
  writes: WriteBatch,
  goods: readonly StockMove[],
  paid: MoneyAmount,
  paidBy?: RecordId,
): readonly StockMove[] {
  const times = paid / sumOf(goods, typedWorth)
  const costed = goods.map((move) => ({
    ...move,
    unitCost: move.unitCost && roundUnitCost(move.unitCost * times, Math.abs(move.qty)),
  }))
  for (const ofProduct of groupBy(costed, ({ productId }) => productId).values())
    retype(writes, ofProduct, { paidBy })
  return costed
}

/** So many more or fewer had come for what was paid. Where none had, that is for others. */
export function putQuantityRight(
  writes: WriteBatch,
  product: Product,
  raise: StockMove,
  step: Quantity,
): void {
  const purchase = purchaseNamed(raise.boughtBy ?? '', getData())
  const qty = exactQty(raise.qty + step)
  if (!purchase) return
  const paid = paidFor(purchase, [raise])
  if (exceeds(qty, 0)) {
    costAsPaid(writes, [{ ...raise, qty }], paid, purchase.id)
  } else {
    deleteAmongOthers(writes, [raise])
    takeUnnamed(writes, product, raise, -paid)
  }
}

/** A purchase gets another amount. Says whether that is the price of some goods, or else the difference is for others. */
export function followAmount(writes: WriteBatch, before: GoodsPurchase, after: GoodsPurchase): boolean {
  if (before.amount === after.amount || !isBoughtByAmount(after)) return false
  if (!haveArrived('catalog', 'stockMoves', 'invoices')) return false
  const goods = namedBy(before).filter((move) => {
    const product = storedRow('catalog', move.productId)
    return product && isAtPricePaid(move, product, getData())
  })
  const paid = paidFor(after, goods)
  if (goods.length === 0 || paid <= 0) return false
  costAsPaid(writes, goods, paid, after.id)
  return true
}

const namedBy = ({ id }: GoodsPurchase): readonly StockMove[] =>
  movesByPurchaseNamed(getData().stockMoves).get(id) ?? NO_ROWS

/** All that it has not paid for others. */
const paidFor = (purchase: GoodsPurchase, goods: readonly StockMove[]): MoneyAmount =>
  purchase.amount - sumOf(namedBy(purchase), (move) => (goods.includes(move) ? 0 : typedWorth(move)))
