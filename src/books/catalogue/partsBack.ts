/** Loose pieces that came back of a box, which turns out to hold more than had been said, or fewer: they are another part of it. */
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { postMoves } from '@/books/stock/postMoves'
import { baseUnitOf, isSameSize, packOfCode, packOfLine } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import type { InvoiceLine } from '@/core/sales/invoice'
import { returnsOfSale } from '@/core/sales/returns'
import { lineMoving } from '@/core/stock/invoiceMoves'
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
  /** How many times as many pieces one truly is, of those that its sale speaks of, as had been said. */
  function timesOf(line: InvoiceLine): number {
    const { productId, packUnit, sourceId = '', sourceLine = -1 } = line
    const sold = storedRow('invoices', sourceId)?.items[sourceLine]
    const isLoose = !packUnit || packUnit === unit
    const pack = isLoose && productId === product.id && sold && packOfLine(sold)
    const { was, per } = (pack && packOfCode(packsNow, { unit: pack.unit })) || {}
    return pack && was && per && isSameSize(was, pack.per * saidOf(line)) ? per / was : 1
  }

  const saleIds = new Set(movesOfProduct(product.id, stockMoves).map(({ invoiceId = '' }) => invoiceId))
  const returns = [...saleIds]
    .flatMap((id) => returnsOfSale(invoices, id))
    .filter(({ date, items }) => !isInClosedPeriod(date) && items.some((line) => timesOf(line) !== 1))
  if (returns.length === 0) return
  await together((writes) => {
    for (const back of new Set(returns)) {
      const { id, items } = back
      const removed = movesByDocument(stockMoves).get(id) ?? NO_ROWS
      const written = removed.map((move) => {
        const line = lineMoving(move, back, removed)
        const times = line ? timesOf(line) : 1
        if (!line || times === 1) return move
        const unitsBack = saidOf(line) * times
        return { ...move, qty: exactQty(move.qty / times), pack: { unit, per: 1 / unitsBack }, unitsBack }
      })
      postMoves(writes, { removed, written, isLate: true })
      const parts = items.map((line) => {
        const times = timesOf(line)
        if (times === 1) return line
        const { qty, packQty = qty, unitPrice, batches } = line
        const part = {
          qty: exactQty(qty / times),
          unitPrice: unitPrice * times,
          packUnit: unit,
          packQty,
        }
        const taken = batches?.map((take) => ({ ...take, qty: exactQty(take.qty / times) }))
        return { ...line, ...part, ...(taken && { batches: taken }) }
      })
      batchLines(writes, 'invoices', id, { items: parts })
    }
  })
}

/** As how many pieces one counts by now, as an earlier correction has told. */
const saidOf = ({ qty, packUnit, packQty = qty }: InvoiceLine): number => (packUnit ? packQty / qty : 1)
