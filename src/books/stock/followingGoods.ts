/** Goods that came back from customers take the right cost when a bill is corrected, as their sales do. */
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { oldestFirst } from '@/core/records/record'
import { hasTaken } from '@/core/sales/ingredientCosts'
import type { InvoiceLine } from '@/core/sales/invoice'
import { returnsOfSale } from '@/core/sales/returns'
import { firstIdOf } from '@/core/stock/merge/mergedLine'
import { movesByDocument, type StockMove } from '@/core/stock/stockMove'
import type { MoneyAmount } from '@/core/values/money'
import type { UnitName } from '@/core/values/units'
import { getData } from '@/store/state/snapshot'
import { documentOf, salesBehind } from './deletedGoods'
import type { StockChange } from './postMoves'

/** What a unit of goods had cost, and what it is known to have cost now. `move` is as it was stored. */
export type CostChange = { readonly move: StockMove; readonly from: MoneyAmount; readonly to: MoneyAmount }

type Saved = Pick<StockChange, 'document' | 'written'>

/** The pack in which a sale took these goods, where it took others of their product beside them. */
export function packSold(
  { invoiceId = '', productId, pack }: StockMove,
  written: readonly StockMove[] = NO_ROWS,
): UnitName | null | undefined {
  const stored = movesByDocument(getData().stockMoves).get(invoiceId) ?? NO_ROWS
  const isOfSale = (move: StockMove) => move.invoiceId === invoiceId && move.productId === productId
  const anew = written.filter(isOfSale)
  const units = new Set((anew.length > 0 ? anew : stored.filter(isOfSale)).map((move) => move.pack?.unit))
  return units.size > 1 ? (pack?.unit ?? null) : undefined
}

/** What changes with these goods, which have gone out. `saved` is what the books don't have yet. */
export function goodsFollowing(changes: readonly CostChange[], saved: Saved): CostChange[] {
  // Goods of several sales may have come back together.
  const byMove = groupBy(
    changes.flatMap((change) => cameBack(change, saved)),
    ({ move }) => move.id,
  )
  return [...byMove.values()].flatMap(([first]) => (first && first.from !== first.to ? first : []))
}

/** At the cost with which it had gone out, also piece by piece out of its pack. */
function cameBack({ move: sent, from, to }: CostChange, { document, written }: Saved): CostChange[] {
  const { invoiceId, productId } = sent
  if (!invoiceId) return []
  const { invoices, stockMoves } = getData()
  const salesOf = salesBehind(document, written)
  const others = returnsOfSale(invoices, invoiceId).filter(({ id }) => id !== document?.id)
  return [...others, ...returnsOfSale(document && [document], invoiceId)].flatMap(({ id, items }) => {
    const sold = documentOf(invoiceId, document)?.items
    const isOfSent = lineOf(sent, written)
    // Older returns name the sale, but none of its lines.
    const lines = items
      .filter((line) => hasTaken(line, { productId, cost: from }))
      .filter((line) => isOfSent((line.sourceId === invoiceId && sold?.[line.sourceLine ?? -1]) || line))
    const moves = (id === document?.id ? written : movesByDocument(stockMoves).get(id)) ?? NO_ROWS
    return moves
      .filter((move) => move.productId === productId && firstIdOf(move) === firstIdOf(sent))
      .filter((move) => (move.unitCost ?? 0) === from)
      .filter((move) => oldestFirst(sent, move) < 0 && lines.some(lineOf(move, written)))
      .filter((move) => salesOf(move).includes(invoiceId))
      .map((move) => ({ move, from, to }))
  })
}

/** Tells which lines of its own paper may have moved these goods. An ingredient is in no pack. */
function lineOf(move: StockMove, written?: readonly StockMove[]): (line: InvoiceLine) => boolean {
  const unit = packSold(move, written)
  return ({ recipe, packUnit }) => unit === undefined || unit === ((!recipe && packUnit) || null)
}
