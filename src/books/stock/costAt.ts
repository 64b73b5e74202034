/** What goods had cost on average at an earlier moment. */
import type { Product } from '@/core/catalogue/product'
import { costAtPoint } from '@/core/projects/site/siteIssueLines'
import type { Rows } from '@/core/records/lists'
import { anchorOf } from '@/core/stock/costAnchor'
import { movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { getData } from '@/store/state/snapshot'

type Moment = { readonly date: IsoDay; readonly createdAt: IsoTime }

/** So that what is typed for an earlier day takes the cost of that day. */
export function costAt(
  moment: Moment,
  product: Product,
  moves: Rows<StockMove> = getData().stockMoves,
): MoneyAmount {
  const anchor = anchorOf(product, getData().stockMoves)
  return costAtPoint(anchor, movesOfProduct(product.id, moves), moment)
}
