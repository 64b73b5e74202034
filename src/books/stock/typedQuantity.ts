/** What it says that somebody types another quantity for a product: goods came or went, or had been mistyped. */
import { haveArrived } from '@/books/frame/arrival'
import { lastTyped } from '@/core/accounting/mistypedQuantity'
import type { Product } from '@/core/catalogue/product'
import type { ProductInput } from '@/core/catalogue/productInput'
import { isMadeToOrder } from '@/core/catalogue/recipes'
import { newestCost } from '@/core/purchases/asBilled'
import type { RecordId } from '@/core/records/record'
import { anchorOf } from '@/core/stock/costAnchor'
import { shelfNow } from '@/core/stock/shelfLine'
import { exceeds } from '@/core/stock/valuation'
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
  /** Some of the goods with which the product began were never there. */
  readonly isOfFirst: boolean
  /** Where no cost was typed: what one did when the shelf was last followed. */
  readonly costThen?: MoneyAmount
  /** A mistyped quantity is put right before the cost is. Otherwise all that is there now has the new one. */
  readonly isBeforeCost: boolean
}

/** `isMistyped` says that goods which are fewer now were never there, and `boughtBy` names what had paid for them. */
export function typedStepOf(
  stored: Product,
  { stock, costPrice, trackStock }: ProductInput,
  { isMistyped, boughtBy }: { readonly isMistyped?: boolean; readonly boughtBy?: RecordId },
): TypedStep {
  const stockNow = exactStockOf(stored)
  const isTyped = stock !== undefined && stock !== productNow(stored.id)?.stock
  const step = isTyped ? exactQty(stock - stockNow) : 0
  const slip = isMistyped ? slipOf(-step, stored) : undefined
  const isOfFirst = slip?.isFirst === true
  const costThen = costPrice === undefined ? costUnfollowed(stored, stockNow, trackStock) : undefined
  const isPutRight = slip !== undefined || boughtBy !== undefined
  const date = slip?.date ?? isoDay()
  // Goods that had none until now leave at the one that is typed.
  const isBeforeCost = step < 0 && isPutRight && stored.costPrice > 0
  return { stockNow, step, date, isOfFirst, costThen, isBeforeCost }
}

/**
 * What the goods on a shelf have cost that nobody followed: a recipe costs them at the prices of today, and so does their newest bill,
 * while the books hold them at what they were made or bought for. Nothing where the shelf has changed without moves.
 */
function costUnfollowed(product: Product, stockNow: Quantity, trackStock = false): MoneyAmount | undefined {
  const { id, costPrice } = product
  const isMade = isMadeToOrder(product)
  const isFollowedAgain = trackStock && !product.trackStock
  const isBilled = isFollowedAgain && newestCost(id, getData())?.costPrice === costPrice
  if (!(isMade || isBilled) || stockNow === 0) return undefined
  const moves = followedMoves(id)
  const { qty, cost } = shelfNow(anchorOf(product, moves), moves)
  // A bill may have told it first.
  const isKnown = isMade || cost > 0
  return isKnown && qty === roundQty(stockNow) ? cost : undefined
}

/** The mistyped quantity of which so many were never there. */
function slipOf(mistyped: Quantity, product: Product) {
  const { settings, ...books } = getData()
  const slip = haveArrived('stockMoves') ? lastTyped(product, books, isoDay(), settings ?? {}) : undefined
  return slip && !slip.boughtBy && mistyped > 0 && !exceeds(mistyped, slip.qty) ? slip : undefined
}
