import type { PackSize } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import type { Rows } from '@/core/records/lists'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { holdsResizes, unitCalled, unitsNow } from './recounts'
import { isFirstQuantity, movesOfProduct, type StockMove, writtenAt } from './stockMove'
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

/** The same in the unit of today. */
export function anchorNow(product: Product, moves: Rows<StockMove>): CostAnchor {
  const { qty, cost } = anchorOf(product, moves)
  const units = unitsSinceStart(product, moves)
  return { qty: qty * units, cost: cost / units }
}

/** What one of the first goods has cost, in the unit of which a move speaks, and by what its packs were known to hold. */
export function firstCostIn(goods: StockMove, product: Product, moves: Rows<StockMove>): MoneyAmount {
  const { qty, cost } = anchorNow(product, moves)
  const told = cost * unitsNow(goods, moves)
  if (!holdsResizes(moves)) return told
  const isKnown = (move: StockMove) => !move.packsNow || writtenAt(move) < writtenAt(goods)
  return told / timesResized(qty, movesOfProduct(product.id, moves).filter(isKnown))
}

/** What one of the first goods has cost, and in what they were counted, where that is a pack by now. A merge has those of two products. */
export function firstAsTold(
  product: Product,
  moves: Rows<StockMove>,
): { readonly firstCost: MoneyAmount; readonly firstPack?: PackSize } {
  const per = unitsSinceStart(product, moves)
  const unit = unitCalled(product.id, per, moves)
  return {
    firstCost: anchorNow(product, moves).cost,
    firstPack: unit && !product.mergedIds ? { unit, per: unitsOfFirst(product, moves) } : undefined,
  }
}

/** How many of today's pieces one of the first goods truly is. */
export const unitsOfFirst = (product: Product, moves: Rows<StockMove>): number =>
  unitsSinceStart(product, moves) *
  timesResized(anchorNow(product, moves).qty, movesOfProduct(product.id, moves))

const unitsSinceStart = ({ id: productId, createdAt = '' }: Product, moves: Rows<StockMove>) =>
  unitsNow({ productId, createdAt }, moves)

/** How many pieces one of the first goods turned out to be, where its packs hold more than had been said. No bill tells of these. */
function timesResized(first: Quantity, moves: readonly StockMove[]): Quantity {
  const untold = sumOf(moves, (move) => (move.untold ?? 0) * unitsNow(move, moves))
  if (first > 0 && first + untold > 0) return (first + untold) / first
  return inTrueSizes(moves).find(isFirstQuantity)?.sized ?? 1
}
