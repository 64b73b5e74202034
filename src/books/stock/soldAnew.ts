/**
 * The average cost after an older sale was edited, deleted or restored: its goods come back at what they had cost then, and
 * share the cost of those that were bought since.
 */
import { haveArrived, knowsDocuments } from '@/books/frame/arrival'
import { afterwards } from '@/books/frame/together'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { movesOfProduct, type StockMove, typedCosts } from '@/core/stock/stockMove'
import type { IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { productNow } from '@/store/views/kept/products'
import { batchMerge } from '@/store/writes/batch'
import { refreshRecipeCosts } from './recipeCosts'
import { costsOf, writesCatalogue } from './refold'

/**
 * `before` is missing for a sale that is restored, `after` for one that is deleted. Of goods without a move, nobody followed
 * the quantity when they were sold.
 */
export function shareCostAnew(
  writes: WriteBatch,
  moves: readonly StockMove[],
  { before, after }: { readonly before?: InvoiceRecord; readonly after?: InvoiceRecord },
): void {
  const { type, createdAt = '' } = before ?? after ?? {}
  if (type !== 'sale' || !writesCatalogue() || !knowsDocuments() || !haveArrived('stockMoves')) return
  const taken = after?.items.map((line) => ({ ...line, qty: -line.qty }))
  const lines = [...(before?.items ?? NO_ROWS), ...(taken ?? NO_ROWS)]
  const followed = new Set(moves.map(({ productId }) => productId))
  // The ingredients of a dish keep their cost.
  const byProduct = groupBy(lines, ({ productId = '', recipe }) =>
    !recipe && followed.has(productId) ? productId : undefined,
  )
  const costs = [...byProduct].flatMap(([id, back]) => {
    const costPrice = sharedCost(id, back, createdAt)
    return costPrice === undefined ? [] : { id, costPrice }
  })
  for (const { id, costPrice } of costs) batchMerge(writes, 'catalog', id, { costPrice })
  if (costs.length > 0) afterwards(writes, () => refreshRecipeCosts(costsOf(costs)))
}

/** As the stock account has it. Nothing where the average was of these goods alone, or somebody has typed it. */
function sharedCost(
  productId: RecordId,
  back: readonly InvoiceLine[],
  soldAt: IsoTime | '',
): MoneyAmount | undefined {
  const { stockMoves } = getData()
  const { trackStock, stock: held = 0, costPrice = 0, costAnchor } = productNow(productId) ?? {}
  const stock = roundQty(held + sumOf(back, ({ qty }) => qty))
  const moves = movesOfProduct(productId, stockMoves)
  const isCostedSince = moves.some(
    ({ unitCost, createdAt = '' }) => unitCost !== undefined && createdAt > soldAt,
  )
  const isKnown = costPrice > 0 && back.every(({ costAtSale }) => costAtSale)
  if (!trackStock || !isCostedSince || !isKnown || typedCosts(stockMoves).has(productId)) return undefined
  if (held <= 0 || stock <= 0 || stock === held) return undefined
  const worth = held * costPrice + sumOf(back, ({ qty, costAtSale = 0 }) => qty * costAtSale)
  const shared = roundHalfUp(worth / stock)
  // An earlier change may have left the average alone: without a line, or by somebody who stores no costs. Taken back, it
  // would give a cost at which no goods ever came.
  const paid = moves.flatMap(({ unitCost }) => unitCost ?? [])
  const known = costAnchor && costAnchor.qty > 0 ? [...paid, costAnchor.cost] : paid
  const isPossible = known.some((cost) => cost <= shared) && known.some((cost) => cost >= shared)
  return worth > 0 && isPossible ? shared : undefined
}
