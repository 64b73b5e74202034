/** The refold: a product's average cost, replayed from its moves and stored. */

import { knowsDocuments } from '@/books/frame/arrival'
import type { Product } from '@/core/catalogue/product'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { anchorOf } from '@/core/stock/costAnchor'
import { headOf } from '@/core/stock/shelfLine'
import type { StockMove } from '@/core/stock/stockMove'
import { costReplayed } from '@/core/stock/valuation'
import { capabilitiesFor } from '@/core/team/capabilities'
import type { MoneyAmount } from '@/core/values/money'
import type { WriteBatch } from '@/platform/database/types'
import { getShopState, membershipIn } from '@/store/state/shopState'
import { storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { ownsShop } from '@/store/writes/paths'
import { writeOffId } from './deletedGoods'

export type RefoldResult = { readonly id: RecordId; readonly costPrice: MoneyAmount }

/**
 * Whether this person's refolds store costs. Without a line, those of a cashier who sees none only move the stock: he would
 * write an old average over what others have learnt meanwhile. With one, what he takes back must count in it.
 */
function writesCatalogue(): boolean {
  if (ownsShop() || knowsDocuments()) return true
  const { role, grants } = membershipIn(getShopState().activeShopUid) ?? {}
  if (role === 'partner' || role === 'manager' || grants?.manageCatalogue) return true
  // Whoever sees costs may write purchases, and nobody else would store what their goods have cost.
  return capabilitiesFor(role, grants).seeCost
}

/**
 * Stores the average cost. `product` and its own moves, the oldest first, are as they stood before the operation, and
 * `movesAfter` as they are after it.
 * The stock is left alone: while an increment of this phone is unanswered, Firebase's client shows another phone's move but not
 * its stock. That looks like drift, and setting it right would take the goods out a second time.
 */
export function replayCost(
  writes: WriteBatch,
  product: Product | undefined,
  movesBefore: readonly StockMove[],
  movesAfter: readonly StockMove[],
): RefoldResult | undefined {
  if (!product || !writesCatalogue()) return undefined
  const { id, trackStock, costAnchor: known } = product
  // Since nobody counts them any more, their cost is what was typed.
  if (!trackStock && known) return undefined
  const anchor = anchorOf(product, movesBefore)
  const { shelf, tailAnew } = headOf(anchor, movesBefore, movesAfter)
  const costPrice = costReplayed(product, shelf, tailAnew)
  // Goods that nobody counts yet begin with their first bill.
  const costAnchor = known || !trackStock ? undefined : anchor
  const costs = withoutAbsent({ costPrice, costAnchor })
  // Merged, as all that follows from an operation: another phone may have deleted the product by then, or brought it back.
  if (storedRow('catalog', id)) batchMerge(writes, 'catalog', id, costs)
  else batchMerge(writes, 'stockMoves', writeOffId(id), { deleted: { ...product, ...costs } })
  return { id, costPrice }
}

/** The costs that refolds stored, as `refreshRecipeCosts` takes them. */
export function costsOf(
  results: readonly (RefoldResult | undefined)[],
): Map<RecordId, Pick<Product, 'costPrice'>> {
  const costs = new Map<RecordId, Pick<Product, 'costPrice'>>()
  for (const result of results) if (result) costs.set(result.id, { costPrice: result.costPrice })
  return costs
}
