/** What a product's stock costs, replayed from its moves. */

import { perList, type Rows } from '@/core/records/lists'
import { oldestFirst } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import type { StockMove } from './stockMove'

/** Stock and unit cost before a product's first move. Written once; every replay starts here. */
export type CostAnchor = { readonly qty: number; readonly cost: MoneyAmount }

export type CostedMove = Pick<
  StockMove,
  'id' | 'date' | 'createdAt' | 'qty' | 'unitCost' | 'purchaseReturnId'
>

/** Half of the thousandth to which stock is kept. */
const STOCK_TOLERANCE = 0.0005

/** Whether a quantity is more than there is, by enough to show in the stock. */
export function exceeds(qty: number, available: number): boolean {
  return qty > available + STOCK_TOLERANCE
}

/** The cost of one unit after goods have come in. An empty or overdrawn shelf takes their cost outright. */
export function blendedCost(
  heldQty: number,
  heldCost: MoneyAmount,
  incomingQty: number,
  incomingCost: MoneyAmount,
): MoneyAmount {
  if (incomingQty <= 0) return heldCost
  if (heldQty <= 0) return incomingCost
  return roundHalfUp((heldQty * heldCost + incomingQty * incomingCost) / (heldQty + incomingQty))
}

const inOrder = perList((moves: readonly CostedMove[]) => [...moves].sort(oldestFirst))

/** The moving weighted average over the moves of one product, given in any order. */
export function averageCost(
  anchor: CostAnchor,
  moves: Rows<CostedMove>,
): { cost: MoneyAmount; onHand: number } {
  let { cost, qty: onHand } = anchor
  for (const move of inOrder(moves)) {
    cost = costAfter(move, onHand, cost)
    onHand += move.qty
  }
  return { cost, onHand }
}

function costAfter({ qty, unitCost, purchaseReturnId }: CostedMove, onHand: number, cost: MoneyAmount) {
  if (typeof unitCost !== 'number') return cost
  if (qty >= 0) return blendedCost(onHand, cost, qty, unitCost)

  // Goods sent back take their own value with them. What stays is rounded before it is judged:
  // 0.1 + 0.2 - 0.3 leaves a speck, and dividing by it would give a cost in the quadrillions.
  const staying = onHand + qty
  if (!purchaseReturnId || roundQty(staying) <= 0) return cost
  return Math.max(0, roundHalfUp((onHand * cost + qty * unitCost) / staying))
}
