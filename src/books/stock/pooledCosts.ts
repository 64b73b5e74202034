/**
 * What two products had on their shelves when they were merged is worth what it had cost them apart. Whatever changes later of
 * the time before changes that worth by as much, and nobody has to know any more whose goods they were.
 */
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { invoiceMoves } from '@/core/stock/invoiceMoves'
import { inShelfOrder, type StockMove } from '@/core/stock/stockMove'
import { type MoneyAmount, roundUnitCost } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import { costAt } from './costAt'
import { followedMoves, followedProduct } from './deletedGoods'

export type PooledChange = { readonly gone: readonly StockMove[]; readonly come: readonly StockMove[] }

/** A product's moves, where those of its merges know of a change. */
export function withPooledCosts(
  moves: readonly StockMove[],
  productId: RecordId,
  { gone, come }: PooledChange,
): readonly StockMove[] {
  if (!moves.some(({ mergeId }) => mergeId)) return moves
  const changed = [...gone.map((move) => ({ ...move, qty: -move.qty })), ...come].filter(
    (move) => move.productId === productId && !move.mergeId,
  )
  const typed = moves.filter(({ typedCost }) => typedCost !== undefined).sort(inShelfOrder)
  return moves.map((move) => {
    const { mergeId, qty, unitCost } = move
    const isEarlier = (other: StockMove) => inShelfOrder(other, move) < 0
    const earlier = mergeId ? changed.filter(isEarlier) : NO_ROWS
    if (earlier.length === 0) return move
    const held = roundQty((unitCost === undefined ? -qty : qty) + sumOf(earlier, (change) => change.qty))
    if (unitCost === undefined) return { ...move, qty: -held }
    // A cost that was typed in between stands, whatever the goods before it had cost.
    const costOf = (change: StockMove) =>
      typed.findLast((later) => isEarlier(later) && inShelfOrder(change, later) < 0)?.typedCost ??
      change.unitCost ??
      0
    const worth = qty * unitCost + sumOf(earlier, (change) => change.qty * costOf(change))
    if (held === 0) return { ...move, qty: 0 }
    const cost = roundUnitCost(worth / held)
    return { ...move, qty: held, unitCost: held > 0 ? Math.max(0, cost) : cost }
  })
}

/** The moves of a sale with what it had taken for its goods: they carry no cost of their own. */
export function costedMoves(
  moves: readonly StockMove[] = NO_ROWS,
  document?: InvoiceRecord,
): readonly StockMove[] {
  if (document?.type !== 'sale') return moves
  return invoiceMoves({ ...document, type: 'return' }, () => true).flatMap(({ productId, qty, unitCost }) => {
    const move = moves.find((own) => own.productId === productId)
    return move ? { ...move, qty: -qty, unitCost } : NO_ROWS
  })
}

/**
 * One product's moves, where runs have taken it at what their output is worth beyond the other ingredients: they carry no cost
 * of their own. `changed` has all moves of these runs.
 */
export function costedRuns(moves: readonly StockMove[], changed: readonly StockMove[]): readonly StockMove[] {
  return moves.map((move) => {
    const { productionId, productId, qty, unitCost } = move
    if (!productionId || qty >= 0 || unitCost !== undefined) return move
    const ofRun = changed.filter((other) => other.productionId === productionId)
    const isSame = (other: StockMove) => other.productId === productId
    const worth = sumOf(
      ofRun,
      (other) => other.qty * (other.unitCost ?? (isSame(other) ? 0 : costThen(other))),
    )
    return { ...move, unitCost: worth / -sumOf(ofRun.filter(isSame), (taken) => taken.qty) }
  })
}

function costThen({ productId, date, createdAt = '' }: StockMove): MoneyAmount {
  const product = followedProduct(productId)
  if (!product?.trackStock) return product?.costPrice ?? 0
  return costAt({ date, createdAt }, product, followedMoves(productId))
}
