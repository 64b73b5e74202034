/** What goods had cost on average at an earlier moment. */
import type { Product } from '@/core/catalogue/product'
import { costAtPoint } from '@/core/projects/site/siteIssueLines'
import type { Rows } from '@/core/records/lists'
import { anchorOf } from '@/core/stock/costAnchor'
import { costsTakenAlong } from '@/core/stock/costsTaken'
import { movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { unitsThen } from '@/core/stock/valuation'
import type { IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { getData } from '@/store/state/snapshot'
import { behindKnownCosts, followedMoves, salesBehind } from './deletedGoods'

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
