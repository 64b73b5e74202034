import type { Product } from '@/core/catalogue/product'
import type { Rows } from '@/core/records/lists'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { unitsNow } from './recounts'
import { isFirstQuantity, movesOfProduct, type StockMove } from './stockMove'
import { inTrueSizes } from './trueSizes'
import type { CostAnchor } from './valuation'

/** Where the replay of a product's cost starts. Without a stored anchor, its moves are undone from its stock. */
export function anchorOf(
  product: Pick<Product, 'id' | 'costAnchor' | 'stock' | 'costPrice'>,
  moves: Rows<StockMove>,
): CostAnchor {
  if (product.costAnchor) return product.costAnchor
  const moved = sumOf(movesOfProduct(product.id, moves), ({ qty }) => qty)
  const units = unitsNow({ productId: product.id }, moves)
  return { qty: roundQty(product.stock - moved), cost: product.costPrice * units }
}

/** What one of the first goods has cost, in the unit of today. */
export const firstCostNow = (product: Product, moves: Rows<StockMove>): MoneyAmount =>
  anchorOf(product, moves).cost / unitsNow({ productId: product.id, createdAt: product.createdAt }, moves)

/** How many of today's pieces one of the first goods truly is. */
export function unitsOfFirst(product: Product, moves: Rows<StockMove>): number {
  const { id: productId, createdAt = '' } = product
  const units = unitsNow({ productId, createdAt }, moves)
  return units * timesResized(anchorOf(product, moves).qty * units, movesOfProduct(productId, moves))
}

/** How many pieces one of the first goods turned out to be, where its packs hold more than had been said. No bill tells of these. */
function timesResized(first: Quantity, moves: readonly StockMove[]): Quantity {
  const untold = sumOf(moves, (move) => (move.untold ?? 0) * unitsNow(move, moves))
  if (first > 0 && first + untold > 0) return (first + untold) / first
  return inTrueSizes(moves).find(isFirstQuantity)?.sized ?? 1
}
