/** Goods that came back from customers take the right cost when a bill is corrected, as their sales do. */
import { knowsDocuments } from '@/books/frame/arrival'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { oldestFirst, withoutAbsent } from '@/core/records/record'
import { hasTaken, withCost } from '@/core/sales/ingredientCosts'
import type { InvoiceLine } from '@/core/sales/invoice'
import { returnsOfSale } from '@/core/sales/returns'
import { movesByDocument, type StockMove } from '@/core/stock/stockMove'
import type { DeletedInvoice } from '@/core/trash/trashItem'
import type { MoneyAmount } from '@/core/values/money'
import { getData, storedRow } from '@/store/state/snapshot'

/** What a unit of goods had cost, and what it is known to have cost now. `move` is as it was stored. */
export type CostChange = { readonly move: StockMove; readonly from: MoneyAmount; readonly to: MoneyAmount }

/** What changes with these goods, which have gone out. */
export function goodsFollowing(changes: readonly CostChange[]): CostChange[] {
  // Without a line, a return may have other lines than this device knows: it stays as it is.
  if (!knowsDocuments()) return []
  // Goods of several sales may have come back together.
  const byMove = groupBy(changes.flatMap(cameBack), ({ move }) => move.id)
  return [...byMove.values()].flatMap(([first]) => (first && first.from !== first.to ? first : []))
}

/** A return from the trash: what its goods had cost may have been put right on their sale meanwhile. */
export function withCostsOfSale<Returned extends Pick<DeletedInvoice, 'invoice' | 'moves'>>(
  returned: Returned,
): Returned {
  const { invoice, moves } = returned
  const changes = invoice.items.flatMap((line) => {
    const sold = storedRow('invoices', line.sourceId ?? '')?.items[line.sourceLine ?? -1]
    const costs = new Map(sold && goodsOf(sold).map(({ productId, cost }) => [productId, cost]))
    return goodsOf(line).map(({ productId, cost }) => ({
      productId,
      from: cost,
      to: costs.get(productId) ?? cost,
    }))
  })
  const items = invoice.items.map((line) => changes.reduce(withCost, line))
  const costOf = ({ productId, unitCost }: StockMove) =>
    changes.find((change) => change.productId === productId && change.from === unitCost)?.to ?? unitCost
  return {
    ...returned,
    invoice: { ...invoice, items },
    moves: moves.map((move) => withoutAbsent({ ...move, unitCost: costOf(move) })),
  }
}

const goodsOf = ({ productId = '', costAtSale = 0, recipe }: InvoiceLine) =>
  recipe?.uses ?? [{ productId, cost: costAtSale }]

/** At the cost with which it had gone out. */
function cameBack({ move: { invoiceId, productId, ...sent }, from, to }: CostChange): CostChange[] {
  if (!invoiceId) return []
  const { invoices, stockMoves } = getData()
  return returnsOfSale(invoices, invoiceId)
    .filter(({ items }) => items.some((line) => hasTaken(line, { productId, cost: from })))
    .flatMap(({ id }) => movesByDocument(stockMoves).get(id) ?? NO_ROWS)
    .filter((move) => move.productId === productId && move.unitCost === from && oldestFirst(sent, move) < 0)
    .map((move) => ({ move, from, to }))
}
