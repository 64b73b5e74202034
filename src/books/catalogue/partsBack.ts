/** Loose pieces that came back of a box, which turns out to hold more than had been said, or fewer: they are another part of it. */
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { postMoves } from '@/books/stock/postMoves'
import { baseUnitOf, isSameSize, packOfCode, packOfLine } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import type { InvoiceLine } from '@/core/sales/invoice'
import { returnsOfSale } from '@/core/sales/returns'
import { movesByDocument, movesOfProduct, type ResizedPack } from '@/core/stock/stockMove'
import { exactQty } from '@/core/values/units'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchLines } from '@/store/writes/batch'

/**
 * Writes such returns as if typed today, for what was paid back: two pieces were two of the six in a box, and are one of these six if it
 * holds twelve. Call it before the box is corrected.
 */
export async function putPartsBack(product: Product, packsNow: readonly ResizedPack[]): Promise<void> {
  const { invoices, stockMoves } = getData()
  const unit = baseUnitOf(product)
  /** How many pieces one truly is of those that its sale speaks of. */
  function timesOf({ productId, packUnit, sourceId = '', sourceLine = -1 }: InvoiceLine): number {
    const sold = storedRow('invoices', sourceId)?.items[sourceLine]
    const pack = !packUnit && productId === product.id && sold && packOfLine(sold)
    const { was, per } = (pack && packOfCode(packsNow, { unit: pack.unit })) || {}
    return pack && was && per && isSameSize(was, pack.per) ? per / was : 1
  }

  const saleIds = new Set(movesOfProduct(product.id, stockMoves).map(({ invoiceId = '' }) => invoiceId))
  const returns = [...saleIds]
    .flatMap((id) => returnsOfSale(invoices, id))
    .filter(({ date, items }) => !isInClosedPeriod(date) && items.some((line) => timesOf(line) !== 1))
  if (returns.length === 0) return
  await together((writes) => {
    for (const { id, items } of new Set(returns)) {
      const removed = movesByDocument(stockMoves).get(id) ?? NO_ROWS
      const written = removed.map((move) => {
        const line = items.find(
          ({ productId, packUnit, qty, batches }) =>
            productId === move.productId &&
            !packUnit &&
            [qty, ...(batches?.map((take) => take.qty) ?? NO_ROWS)].includes(move.qty),
        )
        const times = line && !move.pack ? timesOf(line) : 1
        if (times === 1) return move
        return { ...move, qty: exactQty(move.qty / times), pack: { unit, per: 1 / times }, unitsBack: times }
      })
      postMoves(writes, { removed, written, isLate: true })
      const parts = items.map((line) => {
        const times = timesOf(line)
        if (times === 1) return line
        const { qty, unitPrice, batches } = line
        const part = {
          qty: exactQty(qty / times),
          unitPrice: unitPrice * times,
          packUnit: unit,
          packQty: qty,
        }
        const taken = batches?.map((take) => ({ ...take, qty: exactQty(take.qty / times) }))
        return { ...line, ...part, ...(taken && { batches: taken }) }
      })
      batchLines(writes, 'invoices', id, { items: parts })
    }
  })
}
