/**
 * Goods that are counted in another unit since they were sold. A document goes on speaking of the unit in which it sold them:
 * the carton that it names is 12 cans on the shelf.
 */
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceLine } from '@/core/sales/invoice'
import { recountsSince, unitsEach } from '@/core/stock/recounts'
import { movesByDocument } from '@/core/stock/stockMove'
import { type IsoTime, isoTime } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'

/** A line of a return that is written at that time. */
export function withShelfUnits(line: InvoiceLine, writtenAt: IsoTime = isoTime()): InvoiceLine {
  const { productId = '', sourceId = '', recipe } = line
  const { stockMoves } = getData()
  const sold = movesByDocument(stockMoves).get(sourceId)
  const unitsOf = (id: RecordId) => {
    const soldAt =
      sold?.find((move) => move.productId === id)?.createdAt ?? storedRow('invoices', sourceId)?.createdAt
    const since = recountsSince(stockMoves, id, soldAt ?? writtenAt)
    return unitsEach(since.filter(({ createdAt = '' }) => createdAt <= writtenAt))
  }
  const uses = recipe?.uses.map((use) => {
    const units = unitsOf(use.productId)
    return units === 1 ? use : { ...use, qty: use.qty * units, cost: use.cost / units }
  })
  const shelfUnits = unitsOf(productId)
  return withoutAbsent({
    ...line,
    recipe: recipe && uses && { ...recipe, uses },
    shelfUnits: shelfUnits === 1 ? undefined : shelfUnits,
  })
}
