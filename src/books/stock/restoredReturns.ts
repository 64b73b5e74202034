/** A return that comes back from the trash has its goods at the cost of their sale, where that was put right meanwhile. */
import { withoutAbsent } from '@/core/records/record'
import { goodsOf, withCost } from '@/core/sales/ingredientCosts'
import { firstIdOf } from '@/core/stock/merge/mergedLine'
import type { StockMove } from '@/core/stock/stockMove'
import type { DeletedInvoice } from '@/core/trash/trashItem'
import { isSameUnitCost } from '@/core/values/money'
import { getData, storedRow } from '@/store/state/snapshot'
import { mistypedCostsIn } from './mistypedCosts'

export function withCostsOfSale<Returned extends Pick<DeletedInvoice, 'invoice' | 'moves'>>(
  returned: Returned,
): Returned {
  const { invoice, moves } = returned
  const mistyped = mistypedCostsIn(getData())
  const changes = invoice.items.flatMap((line) => {
    const sold = storedRow('invoices', line.sourceId ?? '')?.items[line.sourceLine ?? -1]
    const costs = new Map(sold && goodsOf(sold).map((goods) => [firstIdOf(goods), goods.cost]))
    return goodsOf(line).flatMap((goods) => {
      const { productId, cost: from } = goods
      const firstId = firstIdOf(goods)
      const to = costs.get(firstId)
      // An edit of the sale may have given it another cost, too.
      const isMistyped = mistyped.some(
        (each) => [productId, firstId].includes(each.productId) && isSameUnitCost(from, each.cost),
      )
      return isMistyped && to !== undefined ? { productId, firstId, from, to } : []
    })
  })
  const items = invoice.items.map((line) => changes.reduce(withCost, line))
  const costOf = (move: StockMove) =>
    changes.find(({ firstId, from }) => firstId === firstIdOf(move) && from === (move.unitCost ?? 0))?.to ??
    move.unitCost
  return {
    ...returned,
    invoice: { ...invoice, items },
    moves: moves.map((move) => withoutAbsent({ ...move, unitCost: costOf(move) })),
  }
}
