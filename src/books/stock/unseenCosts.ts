/**
 * What goods cost where one phone has sold or bought some without a line, while another bought more of them or typed another cost:
 * neither had heard of the other.
 */
import type { Product } from '@/core/catalogue/product'
import { kept, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { anchorOf } from '@/core/stock/costAnchor'
import { costsTakenAlong } from '@/core/stock/costsTaken'
import { headOf, shelfNow } from '@/core/stock/shelfLine'
import { movedApart, type StockMove } from '@/core/stock/stockMove'
import { isoTime } from '@/core/values/days'
import { isSameUnitCost } from '@/core/values/money'
import { now } from '@/platform/device/clock'
import { getData, storedRow } from '@/store/state/snapshot'
import type { TakenCost } from './correctedCosts'
import { followedMoves, salesBehind, takenByMove } from './deletedGoods'
import { AWAITED_FOR_MS, mayFollowLate } from './mistypedCosts'

/** Whether a phone may not have heard of it yet. */
function wasApart(): (move: StockMove) => boolean {
  const oldest = isoTime(now() - AWAITED_FOR_MS)
  return ({ offline, typedCost, createdAt = '' }) =>
    createdAt > oldest && (offline === true || typedCost !== undefined)
}

/** The products for which phones may have known different costs. */
export function costedApart(
  among: Iterable<RecordId> = movedApart(getData().stockMoves).keys(),
): readonly Product[] {
  const moves = movedApart(getData().stockMoves)
  const isApart = wasApart()
  return [...among].flatMap((id) => {
    const product = moves.get(id)?.some(isApart) ? storedRow('catalog', id) : undefined
    // What a merged product has sold had the cost of its own goods.
    return product?.trackStock && !product.mergedIds ? product : NO_ROWS
  })
}

/** The moves of each product whose sales have been found right: only what comes in after them is left to look at. */
const foundRight = kept(
  (_moves: readonly StockMove[]) => new Map<RecordId, readonly StockMove[]>(),
  (found) => found,
)

/** Sales take the cost that is known on their phone. These have taken another than their goods had by then. */
export function soldUnseen(product: Product): TakenCost[] {
  const { id: productId } = product
  const moves = followedMoves(productId)
  const found = foundRight(getData().stockMoves)
  const right = found.get(productId) ?? moves.slice(0, moves.findIndex(wasApart()))
  if (right === moves) return []
  const { shelf, tailAnew } = headOf(anchorOf(product, moves), right, moves)
  const { costs, missing } = costsTakenAlong(shelf, tailAnew, salesBehind())
  const sales = tailAnew.filter(({ id, invoiceId, qty }) => invoiceId && qty < 0 && !missing.has(id))
  const taken = sales.flatMap((move): TakenCost[] => {
    const { id, invoiceId = '' } = move
    const [sale, cost] = [storedRow('invoices', invoiceId), costs.get(id)]
    if (!cost || !sale || !mayFollowLate(sale)) return []
    const others = takenByMove(move).filter((from) => !isSameUnitCost(from, cost))
    return others.map((from) => ({ productId, invoiceId, from }))
  })
  // A sale may come in after its moves.
  const isWhole = sales.every(({ invoiceId = '' }) => storedRow('invoices', invoiceId))
  if (isWhole && taken.length === 0) found.set(productId, moves)
  return taken
}

/** Whether the average is not that of all its goods: a phone has written its own over that of the others. */
export function isAveragedUnseen(product: Product): boolean {
  const { id, stock, costPrice } = product
  // An empty shelf keeps what was typed for it.
  if (stock <= 0) return false
  const moves = followedMoves(id)
  if (isSameUnitCost(costPrice, shelfNow(anchorOf(product, moves), moves).cost)) return false
  const since = moves.slice(moves.findIndex(wasApart()))
  return since.some((move) => move.unitCost !== undefined || move.typedCost !== undefined || move.evensOut)
}

export const isCostedUnseen = (product: Product): boolean =>
  soldUnseen(product).length > 0 || isAveragedUnseen(product)
