/** What suppliers did not give back of the cost of returned goods. It follows the goods' cost, as that is replayed. */
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { hasOtherCosts } from '@/core/accounting/mistypedCost'
import type { PurchaseReturn } from '@/core/purchases/purchase'
import { byId, NO_ROWS } from '@/core/records/lists'
import { oldestFirst, type RecordId } from '@/core/records/record'
import { anchorOf } from '@/core/stock/costAnchor'
import { costsTakenAlong } from '@/core/stock/costsTaken'
import type { StockMove } from '@/core/stock/stockMove'
import { type CostAnchor, costAfter, unclaimedCost } from '@/core/stock/valuation'
import { isSameUnitCost, type MoneyAmount } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import { getData } from '@/store/state/snapshot'
import { userDoc } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'
import { followedMoves, followedProduct, salesBehind } from './deletedGoods'

const productsOf = ({ items }: Pick<PurchaseReturn, 'items'>) =>
  new Set(items.flatMap(({ productId }) => productId ?? NO_ROWS))

type Goods = {
  readonly anchor: CostAnchor
  readonly moves: readonly StockMove[]
  /** As their product says. */
  readonly costPrice: MoneyAmount
}

const unclaimedOf = ({ anchor, moves, costPrice }: Goods, returnId: RecordId) =>
  unclaimedCost(anchor, moves, returnId, () => costsTakenAlong(anchor, moves, salesBehind(), costPrice).late)

/** Freight and customs, mostly. `written` are the moves of a return that is being saved. */
export function unclaimedOn(
  sentBack: Pick<PurchaseReturn, 'id' | 'items'>,
  written: readonly StockMove[] = NO_ROWS,
): MoneyAmount {
  return sumOf(productsOf(sentBack), (productId) => {
    const product = followedProduct(productId)
    if (!product) return 0
    const before = followedMoves(productId)
    const moves = [...before, ...written.filter((move) => move.productId === productId)]
    const anchor = anchorOf(product, before)
    return unclaimedOf({ anchor, moves, costPrice: product.costPrice }, sentBack.id)
  })
}

/** The same on all returns of one product, as far as they may still follow. */
export function unclaimedAmong(goods: Goods): MoneyAmount {
  const open = goods.moves.filter(({ date }) => !isInClosedPeriod(date))
  const returnIds = new Set(open.flatMap(({ purchaseReturnId }) => purchaseReturnId ?? NO_ROWS))
  return sumOf(returnIds, (id) => unclaimedOf(goods, id))
}

/**
 * Goods that had gone back before the cost of the first is put right: what the supplier gave for them was agreed. Whichever they
 * were, those that stay cost no less than the cheapest that had come, and no more than the dearest. `moves` are all since the
 * first, the oldest first. A closed month can book no gain: there he is said to have given just what they cost.
 */
export function sentBackAnew({ qty, cost: first }: CostAnchor, moves: readonly StockMove[]): StockMove[] {
  const anew: StockMove[] = []
  let [onHand, cost, cheapest, dearest] = [qty, first, first, first]
  for (const move of moves) {
    // What a customer brought back had been there, and follows its sale.
    const after = move.reason === 'return' ? cost : costAfter(move, onHand, cost)
    const isPossible = isSameUnitCost(after, clamp(after, cheapest, dearest))
    const held = onHand
    onHand = roundQty(held + move.qty)
    if (move.purchaseReturnId && !isPossible) {
      const unitCost = isInClosedPeriod(move.date) ? cost : move.unitCost
      anew.push({ ...move, atAverage: true, unitCost })
      continue
    }
    cost = after
    // None of the first are left.
    if (held > 0 && onHand <= 0) break
    if (move.typedCost !== undefined || move.countedAnew) [cheapest, dearest] = [cost, cost]
    else if (move.unitCost !== undefined && hasOtherCosts([move]) && move.qty > 0) {
      cheapest = Math.min(cheapest, move.unitCost)
      dearest = Math.max(dearest, move.unitCost)
    }
  }
  return anew
}

/** The goods were those of one product then, and the moves now tell of two. */
function isMergedSince(sentBack: PurchaseReturn): boolean {
  return [...productsOf(sentBack)].some((productId) => {
    const moves = followedMoves(productId)
    const sent = moves.find(({ purchaseReturnId }) => purchaseReturnId === sentBack.id)
    return moves.some((move) => sent && move.mergeId && oldestFirst(sent, move) < 0)
  })
}

/** Call it once the costs of these products have been replayed. What lies in a closed period stays as it is. */
export async function syncUnclaimedCosts(productIds: ReadonlySet<RecordId>): Promise<void> {
  const { purchaseReturns = NO_ROWS, entries } = getData()
  for (const sentBack of purchaseReturns) {
    const entry = byId(entries).get(sentBack.entryId)
    const isTouched = [...productsOf(sentBack)].some((id) => productIds.has(id))
    if (!entry || !isTouched || isInClosedPeriod(entry.date) || isMergedSince(sentBack)) continue
    const unclaimed = unclaimedOn(sentBack)
    if (unclaimed === (entry.unclaimedCost ?? 0)) continue
    // Another phone may have deleted the return by then.
    await mergeDoc(userDoc('entries', entry.id), { unclaimedCost: unclaimed || undefined })
  }
}
