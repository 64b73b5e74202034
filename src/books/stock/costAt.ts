/** What goods had cost on average at an earlier moment. */
import { isInClosedPeriod } from '@/books/frame/periodLock'
import type { Books } from '@/core/books'
import type { Product } from '@/core/catalogue/product'
import { costAtPoint } from '@/core/projects/site/siteIssueLines'
import { groupBy, NO_ROWS, perRecord, type Rows, rememberLast } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { anchorOf } from '@/core/stock/costAnchor'
import { costsTakenAlong, type Taken } from '@/core/stock/costsTaken'
import { anchorApart, mergedBack, shelfAmong, stretchesApart } from '@/core/stock/merge/shelvesApart'
import type { Stretch } from '@/core/stock/shelfLine'
import { isToldByMerge, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { averageCost, type CostAnchor, costsAlong, takenInOrder, unitsThen } from '@/core/stock/valuation'
import type { IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { clamp } from '@/core/values/numbers'
import { getData } from '@/store/state/snapshot'
import { behindKnownCosts, followedMoves, followedProduct, salesBehind } from './deletedGoods'

type Moment = Pick<StockMove, 'date' | 'movedOn'> & { readonly createdAt: IsoTime }

/** So that what is typed for an earlier day takes the cost of that day. */
export function costAt(
  moment: Moment,
  product: Product,
  moves: Rows<StockMove> = getData().stockMoves,
): MoneyAmount {
  const anchor = anchorOf(product, getData().stockMoves)
  return costAtPoint(anchor, movesOfProduct(product.id, moves), moment)
}

/** The same for goods that are taken for an earlier day, some of which may have come only after it. */
export function costTaken(goods: StockMove, product: Product): MoneyAmount {
  const others = followedMoves(product.id).filter(({ id }) => id !== goods.id)
  const moves = [...others, behindKnownCosts(goods)]
  const { costs } = costsTakenAlong(anchorOf(product, moves), moves, salesBehind(), product.costPrice)
  return (costs.get(goods.id) ?? 0) / unitsThen(goods, moves)
}

/** What goods have cost a run. Until they became one product with others, they had a shelf of their own. */
export function costWhenTaken(taken: StockMove): MoneyAmount {
  const { id, productId, date, createdAt = '' } = taken
  const product = followedProduct(productId)
  if (!product) return 0
  const known = costsApart(getData())(product).get(id)
  return known ?? costAt({ date, createdAt }, product, followedMoves(productId))
}

/** What goods have cost with each move of their product, by its id. */
export const costsApart = rememberLast((_books: Books) =>
  perRecord((product: Product): ReadonlyMap<RecordId, MoneyAmount> => {
    const moves = followedMoves(product.id)
    const merges = mergedBack(moves)
    const shelves = groupBy(moves, shelfAmong(moves, merges))
    const booked = new Set(moves.flatMap((move) => (move.costSinceClosing ? move.date : NO_ROWS)))
    // What a bill tells only after the closing is booked on its own day, and the run keeps its cost.
    const isFixed = ({ moves: [first], costedOn }: Taken) =>
      isInClosedPeriod(first?.date ?? '') && (!isInClosedPeriod(costedOn) || booked.has(costedOn))
    const costs = [...shelves].flatMap(([id, own]) => {
      const anchor = anchorApart(id, merges) ?? anchorOf(product, moves)
      const average = costsAlong(anchor, own)
      const { costs: learnt, taken } = costsTakenAlong(anchor, own, salesBehind(), product.costPrice)
      const fixed = new Set(taken.filter(isFixed).flatMap((each) => each.moves))
      const costOf = (move: StockMove) => (fixed.has(move) ? average : learnt).get(move.id) ?? 0
      return own.map((move) => [move.id, costOf(move) / unitsThen(move, own)] as const)
    })
    return new Map([...costs, ...merges.flatMap(({ costsThen = {} }) => Object.entries(costsThen))])
  }),
)

/** All moves of a product, as they are replayed: those of each shelf that merges have made one, and what came since on what these left. */
export function shelvesApart(anchor: CostAnchor, moves: readonly StockMove[]): readonly Stretch<StockMove>[] {
  const { shelfIds, stretchOf } = stretchesApart(anchor, moves)
  const [merge, ...others] = mergedBack(moves)
  const ids = Object.keys(merge?.firstCosts ?? {})
  if (!merge || others.length > 0 || ids.length !== 2) return shelfIds.map(stretchOf)
  return shelfIds.map((id) => {
    const own = stretchOf(id)
    if (!ids.includes(id)) return own
    const from = ids.find((other) => other !== id) ?? ''
    const { shelf, moves: held } = stretchOf(from)
    const { onHand, cost: unitCost } = averageCost(shelf, held)
    // Goods whose cost nobody knew have passed for as dear as the others.
    const told = own.moves.map((move) => (isToldByMerge(move) ? { ...move, typedCost: unitCost } : move))
    const short = 0 - averageCost(own.shelf, own.moves).onHand
    // What one of two had oversold came from the other, and costs what that had.
    const qty = clamp(short, 0, Math.max(0, onHand))
    const come = { ...merge, id: '', mergeId: undefined, qty, unitCost }
    const all = merge.costsThen && short > 0 ? [...told, come] : told
    takenInOrder(all)
    return { shelf: own.shelf, moves: all }
  })
}
