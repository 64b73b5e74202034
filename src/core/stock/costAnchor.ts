import type { Product } from '@/core/catalogue/product'
import type { Rows } from '@/core/records/lists'
import { sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import { unitsNow } from './recounts'
import { movesOfProduct, type StockMove } from './stockMove'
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
