/** What it says that somebody types another quantity for a product: goods came or went, or had been mistyped. */
import { haveArrived } from '@/books/frame/arrival'
import { lastTyped, mayPutRight, wereCountedTwice } from '@/core/accounting/mistypedQuantity'
import type { Product } from '@/core/catalogue/product'
import type { ProductInput } from '@/core/catalogue/productInput'
import { isMadeToOrder } from '@/core/catalogue/recipes'
import { newestCost } from '@/core/purchases/asBilled'
import type { RecordId } from '@/core/records/record'
import { anchorOf } from '@/core/stock/costAnchor'
import { shelfNow } from '@/core/stock/shelfLine'
import { type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { exactQty, type Quantity, roundQty } from '@/core/values/units'
import { getData } from '@/store/state/snapshot'
import { exactStockOf, productNow } from '@/store/views/kept/products'
import { followedMoves } from './deletedGoods'

type TypedStep = {
  readonly stockNow: Quantity
  /** 0 where no other quantity was typed. */
  readonly step: Quantity
  /** In the books of this day. */
  readonly date: IsoDay
  /** There were more or fewer goods than those with which the product is said to have begun. */
  readonly isOfFirst: boolean
  /** Where no cost was typed: what one did when the shelf was last followed. */
  readonly costThen?: MoneyAmount
  /** A mistyped quantity is put right before the cost is. Otherwise all that is there now has the new one. */
  readonly isBeforeCost: boolean
}

/**
 * `isMistyped` says that the quantity typed last was wrong, and `boughtBy` names what had paid for its goods. Where nobody was asked,
 * only goods that were counted twice pass for mistyped.
 */
export function typedStepOf(
  stored: Product,
  typed: ProductInput,
  { isMistyped, boughtBy }: { readonly isMistyped?: boolean; readonly boughtBy?: RecordId },
): TypedStep {
  const { stock, costPrice } = typed
  const stockNow = exactStockOf(stored)
  const isTyped = stock !== undefined && stock !== productNow(stored.id)?.stock
  const step = isTyped ? exactQty(stock - stockNow) : 0
  const slip = step !== 0 && isMistyped !== false ? slipOf(step, stored, isMistyped) : undefined
  const isOfFirst = slip?.isFirst === true
  const costThen = costPrice === undefined ? costUnfollowed(stored, stockNow, typed) : undefined
  const isPutRight = slip !== undefined || boughtBy !== undefined
  const date = slip?.date ?? isoDay()
  // Goods that had none until now leave at the one that is typed.
  const isBeforeCost = step < 0 && isPutRight && stored.costPrice > 0
  return { stockNow, step, date, isOfFirst, costThen, isBeforeCost }
}

/**
 * What the goods on a shelf have cost that nobody followed: a recipe costs them at the prices of today, and so does their newest bill,
 * while the books hold them at what they were made or bought for.
 */
function costUnfollowed(product: Product, stockNow: Quantity, typed: ProductInput): MoneyAmount | undefined {
  const isMade = isMadeToOrder(product)
  const isFollowedAgain = typed.trackStock && !product.trackStock
  const isKept = isMade || (isFollowedAgain && isOnlyRepriced(product, typed))
  const cost = isKept && stockNow !== 0 ? costInBooks(product, stockNow) : undefined
  // A bill may have told it first.
  return isMade || cost ? cost : undefined
}

/** Whether its newest bill has changed its cost alone. Goods that came while nobody followed them are there too, once he has counted. */
function isOnlyRepriced({ id, costPrice }: Product, { stock }: ProductInput): boolean {
  const newest = newestCost(id, getData())
  if (newest?.costPrice !== costPrice) return false
  return stock === undefined || followedMoves(id).some(({ purchaseId }) => purchaseId === newest.bill.id)
}

/** At what the books hold each of the goods that are there by its moves. Nothing where the shelf has changed without any. */
export function costInBooks(product: Product, stockNow: Quantity): MoneyAmount | undefined {
  const moves = followedMoves(product.id)
  const { qty, cost } = shelfNow(anchorOf(product, moves), moves)
  return qty === roundQty(stockNow) ? cost : undefined
}

/** The mistyped quantity that so many more or fewer put right. */
function slipOf(step: Quantity, product: Product, isMistyped?: boolean) {
  const { settings, ...books } = getData()
  const slip = haveArrived('stockMoves') ? lastTyped(product, books, isoDay(), settings ?? {}) : undefined
  const isSlip = slip && !slip.boughtBy && (isMistyped ?? wereCountedTwice(step, slip))
  return isSlip && mayPutRight(step, slip) ? slip : undefined
}
