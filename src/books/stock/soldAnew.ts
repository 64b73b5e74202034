/**
 * The average cost after an older sale was edited, deleted or restored: its goods come back at what they had cost then, and
 * share the cost of those that were bought since. So do those of a return, the other way round.
 */
import { haveArrived, knowsDocuments } from '@/books/frame/arrival'
import { afterwards } from '@/books/frame/together'
import { anchorOf } from '@/core/projects/site/siteIssueLines'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { movesOfProduct, type StockMove, typedCosts } from '@/core/stock/stockMove'
import { averageCost } from '@/core/stock/valuation'
import type { IsoTime } from '@/core/values/days'
import { type MoneyAmount, roundUnitCost, unitCostSlack } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { productNow } from '@/store/views/kept/products'
import { batchMerge } from '@/store/writes/batch'
import { followedMoves, followedProduct, writeOffId } from './deletedGoods'
import { putCosts } from './handCosts'
import { costedMoves, type PooledChange, withPooledCosts } from './pooledCosts'
import type { StockChange } from './postMoves'
import { refreshRecipeCosts } from './recipeCosts'
import { withRests } from './recounts'
import { costsOf } from './refold'

/** Of goods without a move, nobody followed the quantity when they were sold. */
type Moves = Pick<StockChange, 'removed' | 'written'>

/** `before` is missing for a document that is restored, `after` for one that is deleted. */
export function shareCostAnew(
  writes: WriteBatch,
  moves: Moves,
  { before, after }: { readonly before?: InvoiceRecord; readonly after?: InvoiceRecord },
): void {
  if (!haveArrived('stockMoves')) return
  const followed = new Set((moves.removed ?? moves.written)?.map(({ productId }) => productId))
  const change = { gone: costedMoves(moves.removed, before), come: costedMoves(moves.written, after) }
  for (const id of followed) {
    const known = followedMoves(id)
    putCosts(writes, known, withPooledCosts(known, id, change))
  }
  if (!knowsDocuments()) return
  const isReturn = (before ?? after)?.type === 'return'
  // What a return brought has changed the average by itself.
  const soldAt = isReturn ? '' : ((before ?? after)?.createdAt ?? '')
  const lines = [...goodsOf(before, isReturn ? -1 : 1), ...goodsOf(after, isReturn ? 1 : -1)]
  // The ingredients of a dish keep their cost.
  const byProduct = groupBy(lines, ({ productId = '', recipe }) =>
    !recipe && followed.has(productId) ? productId : undefined,
  )
  const whole = withRests(moves)
  const costs = [...byProduct].flatMap(([id, back]) => {
    const costPrice = sharedCost(id, back, soldAt, whole, change)
    return costPrice === undefined ? [] : { id, costPrice }
  })
  for (const { id, costPrice } of costs) {
    const deleted = storedRow('catalog', id) ? undefined : followedProduct(id)
    if (deleted) batchMerge(writes, 'stockMoves', writeOffId(id), { deleted: { ...deleted, costPrice } })
    else batchMerge(writes, 'catalog', id, { costPrice })
  }
  if (costs.length > 0) afterwards(writes, () => refreshRecipeCosts(costsOf(costs)))
}

function goodsOf(document: InvoiceRecord | undefined, sign: 1 | -1): InvoiceLine[] {
  const moved = document?.items.filter(({ restock }) => restock !== false) ?? NO_ROWS
  return moved.map((line) => ({ ...line, qty: sign * line.qty }))
}

/** As the stock account has it. Nothing where the average was of these goods alone, or somebody has typed it since. */
function sharedCost(
  productId: RecordId,
  back: readonly InvoiceLine[],
  soldAt: IsoTime | '',
  { removed, written }: Required<Moves>,
  change: PooledChange,
): MoneyAmount | undefined {
  const { stockMoves } = getData()
  const product = productNow(productId) ?? followedProduct(productId)
  if (!product?.trackStock) return undefined
  const { stock: held, costPrice, costAnchor } = product
  // Of goods that are counted in another unit since, the lines tell only a part.
  const beyond = (rows: readonly StockMove[]) =>
    sumOf(movesOfProduct(productId, rows), ({ restOf, qty }) => (restOf ? qty : 0))
  const stock = roundQty(held + sumOf(back, ({ qty }) => qty) + beyond(written) - beyond(removed))
  const moves = followedMoves(productId)
  const isCostedSince = moves.some(
    ({ unitCost, createdAt = '' }) => unitCost !== undefined && createdAt > soldAt,
  )
  const isTypedSince = typedCosts(stockMoves)
    .get(productId)
    ?.some(({ createdAt = '' }) => createdAt > soldAt)
  const isKnown = costPrice > 0 && back.every(({ costAtSale }) => costAtSale)
  if (!isCostedSince || !isKnown || isTypedSince) return undefined
  if (held <= 0 || stock <= 0 || stock === held) return undefined
  const worth = held * costPrice + sumOf(back, ({ qty, costAtSale = 0 }) => qty * costAtSale)
  if (worth <= 0) return undefined
  // A bill that is corrected later looks for the cost that the moves give, to the thousandth.
  const gone = new Set(removed.map(({ id }) => id))
  const after = [...moves.filter(({ id }) => !gone.has(id)), ...movesOfProduct(productId, written)]
  const { cost: replayed } = averageCost(anchorOf(product, moves), withPooledCosts(after, productId, change))
  const rounded = held + sumOf(back, ({ qty }) => Math.abs(qty))
  if (Math.abs(worth - stock * replayed) <= rounded * unitCostSlack(replayed)) return replayed
  const shared = roundUnitCost(worth / stock)
  // An earlier change may have left the average alone: without a line, or by somebody who stores no costs. Taken back, it
  // would give a cost at which no goods ever came.
  const paid = moves.flatMap(({ unitCost }) => unitCost ?? [])
  const known = costAnchor && costAnchor.qty > 0 ? [...paid, costAnchor.cost] : paid
  const isPossible = known.some((cost) => cost <= shared) && known.some((cost) => cost >= shared)
  return isPossible ? shared : undefined
}
