/**
 * A first cost that was mistyped, where its product has become one with another since. It is typed anew at the start of its own shelf, so
 * that the common cost follows, and each product has its own once the merge is undone.
 */
import { newToBooks } from '@/books/frame/worthOfGoods'
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS, recordsWith } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import { anchorOf } from '@/core/stock/costAnchor'
import { sinceMerges } from '@/core/stock/merge/mergedLine'
import { type StockMove, typedCosts } from '@/core/stock/stockMove'
import { costsAlong, goesWith } from '@/core/stock/valuation'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { shelvesApart } from './costAt'
import { movesInOrder } from './deletedGoods'
import { mayFollowAverage } from './handCosts'
import { mayFollowNow } from './mistypedCosts'
import { costTypedWith } from './mistypedRaise'
import { postAmongOthers } from './soldCosts'

/** The common cost follows what was sold before the merge, and nobody would look for such a sale later. */
export const followingProblem = ({ id }: Product): string | null =>
  movesInOrder(id).every(mayFollowNow)
    ? null
    : 'تصحيح التكلفة بعد الدمج يغيّر فواتير قد يكون جهاز آخر عدّلها. اتصل بالإنترنت ثم أعد المحاولة.'

/** `first` are these goods at what had been typed for them. */
export function putCostsApartRight(
  writes: WriteBatch,
  product: Product,
  first: readonly StockMove[],
  typedCost: MoneyAmount,
): void {
  const typed = first.map((goods) => {
    const { mergedFrom, qty, unitCost = 0 } = goods
    const gain = roundHalfUp(qty * (typedCost - unitCost))
    const revaluedBy = newToBooks(writes, gain)
    const cost = costTypedWith(goods, product, { typedCost, revaluedBy })
    return withoutAbsent({ ...cost, mergedFrom, movedOn: '', ofOpening: gain - revaluedBy })
  })
  const { stockMoves } = getData()
  const told =
    typedCosts(stockMoves)
      .get(product.id)
      ?.map((move) => toldAt(typedCost, move)) ?? NO_ROWS
  const following = [...told, ...countedUntilThen(product, typed)]
  const ids = following.map(({ id }) => id)
  postAmongOthers(writes, { removed: recordsWith(ids, stockMoves), written: [...typed, ...following] })
}

/** What the merge has told of goods without a cost. */
function toldAt(typedCost: MoneyAmount, told: StockMove): StockMove {
  const { typedCost: from = typedCost, revaluedBy = 0, ofOpening = 0 } = told
  const anew = (worth: MoneyAmount) => roundHalfUp((worth * typedCost) / from)
  return { ...told, typedCost, revaluedBy: anew(revaluedBy), ofOpening: anew(ofOpening) }
}

/** What was counted or thrown away before the merge, at the average of its own shelf. */
function countedUntilThen(product: Product, typed: readonly StockMove[]): readonly StockMove[] {
  const moves = movesInOrder(product.id)
  const isSince = sinceMerges(moves)
  const isCounted = (move: StockMove) => !isSince(move) && mayFollowAverage(move)
  // What came back follows its sale.
  const isUncosted = (move: StockMove) => isCounted(move) || move.reason === 'return'
  const others = moves.map((move) => (isUncosted(move) ? { ...move, unitCost: undefined } : move))
  const costsWith = (all: readonly StockMove[]) => {
    const shelves = shelvesApart(anchorOf(product, moves), all)
    return new Map(shelves.flatMap((own) => [...costsAlong(own.shelf, own.moves)]))
  }
  const [had, right] = [costsWith(others), costsWith([...typed, ...others])]
  return moves.filter(isCounted).flatMap((move) => {
    const [from = 0, unitCost = 0] = [had.get(move.id), right.get(move.id)]
    return from !== unitCost && goesWith(move.unitCost ?? 0, from, unitCost) ? { ...move, unitCost } : NO_ROWS
  })
}
