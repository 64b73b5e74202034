import { useEffect } from 'react'

import { suppliersPaidInCurrency } from '@/books/frame/foreignSettlements'
import { deletionsByProduct } from '@/books/stock/deletedGoods'
import { costCorrections } from '@/books/stock/mistypedCosts'
import { bakedUncosted, madeOfUncounted } from '@/books/stock/uncountedGoods'
import { mergedUnseen } from '@/core/stock/merge/mergedInto'
import { isOfOnePhone, mergesByProduct, movedApart, typedCosts } from '@/core/stock/stockMove'
import { type StoreSnapshot, useData } from '@/store/state/snapshot'
import { followCosts } from './followCosts'
import { useOwnersPhone } from './useOwnersPhone'

/** Nothing that one phone alone has written, but for a correction that it made without a line or had no time to finish. */
const awaitsOthers = (books: StoreSnapshot) =>
  costCorrections(books).length > 0 ||
  // These don't say on which phone.
  typedCosts(books.stockMoves).size > 0 ||
  mergesByProduct(books.stockMoves).size > 0 ||
  (!isOfOnePhone(books.stockMoves) && movedApart(books.stockMoves).size > 0) ||
  deletionsByProduct(books.stockMoves).size > 0 ||
  mergedUnseen(books.trail, books.catalog).length > 0 ||
  suppliersPaidInCurrency(books).length > 0 ||
  madeOfUncounted(books.stockMoves).size > 0 ||
  bakedUncosted(books.catalog).size > 0

/**
 * Where one of two records was written without a line: gives sales the cost that their goods had, the books what a typed cost came
 * to, and payments in a supplier's currency their exchange difference. Writes off what such a sale did to the shelf of a deleted
 * product, and brings back merged products that were deleted unseen. Draws nothing.
 */
export function CostRunner() {
  const isReady = [useOwnersPhone(), useData(awaitsOthers)].every(Boolean)
  useEffect(() => (isReady ? followCosts() : undefined), [isReady])
  return null
}
