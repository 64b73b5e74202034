/** What a sales document does to the stock. Each save replaces its moves as a whole. */

import { postMoves, type StockChange } from '@/books/stock/postMoves'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { invoiceMoves } from '@/core/stock/invoiceMoves'
import { moveIdAt, movesByDocument, type StockMove } from '@/core/stock/stockMove'
import { isoTime } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'

export function storedMovesOf(invoiceId: RecordId): readonly StockMove[] {
  return movesByDocument(getData().stockMoves).get(invoiceId) ?? NO_ROWS
}

export function addInvoiceEffects(writes: WriteBatch, invoice: InvoiceRecord, isNew: boolean): void {
  const written = newMovesOf(invoice)
  postMoves(writes, {
    removed: storedMovesOf(invoice.id),
    written,
    // Returned goods come back at what they had cost, which moves the average.
    recost: invoice.type === 'return' ? written.map(({ productId }) => productId) : NO_ROWS,
    usage: isNew && invoice.type !== 'quote' ? usageAfter(invoice) : undefined,
  })
}

function newMovesOf(invoice: InvoiceRecord): StockMove[] {
  const createdAt = isoTime()
  const isTracked = (productId: RecordId) => storedRow('catalog', productId)?.trackStock === true
  return invoiceMoves(invoice, isTracked).map((move, at) => ({
    id: moveIdAt(invoice.id, at),
    ...move,
    createdAt,
  }))
}

/** A product counts once for each line that names it. */
function usageAfter({ items }: InvoiceRecord): StockChange['usage'] {
  const lastUsedAt = isoTime()
  return new Map(
    Array.from(
      groupBy(items, ({ productId }) => productId || undefined),
      ([id, lines]) => [
        id,
        { usageCount: (storedRow('catalog', id)?.usageCount ?? 0) + lines.length, lastUsedAt },
      ],
    ),
  )
}
