/** The batches that the ingredients of dishes leave, and go back to. Goods that are sold as they are have theirs on their line. */
import { batchesWithout } from '@/books/stock/batches'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { returnsOfSale, salesUndoneBy } from '@/core/sales/returns'
import {
  type BatchMove,
  batchesByProduct,
  type LiveBatch,
  movedByBatch,
  partsOf,
  returnTakes,
  takenFromBatches,
} from '@/core/stock/batches'
import { isIngredient, type PlannedMove } from '@/core/stock/invoiceMoves'
import { unitsNowOn } from '@/core/stock/recounts'
import { movesByDocument } from '@/core/stock/stockMove'
import { sumOf } from '@/core/values/numbers'
import { getData, storedRow } from '@/store/state/snapshot'

/** The moves of a document, with one for each batch that an ingredient leaves or goes back to. */
export function withIngredientBatches(invoice: InvoiceRecord, moves: readonly PlannedMove[]): PlannedMove[] {
  const batched = batchesByProduct(getData().batches)
  const planned: PlannedMove[] = []
  for (const move of moves) {
    if (isIngredient(move) && batched.has(move.productId)) {
      const parts = partsMoved(invoice, move, planned)
      planned.push(...parts.map((part) => withoutAbsent({ ...move, ...part })))
    } else planned.push(move)
  }
  return planned
}

/** `beside` are the other moves of the same save. */
function partsMoved(
  invoice: InvoiceRecord,
  move: PlannedMove,
  beside: readonly PlannedMove[],
): readonly BatchMove[] {
  const { id, type, date } = invoice
  if (type === 'return') {
    const stillOut = takenBy([...movesSinceSaleOf(invoice), ...beside], move)
    return partsOf(move.qty, returnTakes(stillOut, move.qty).takes)
  }
  const taken = takenFromBatches(-move.qty, shelfFor(id, move, beside), date, takenBy(movesOf(id), move))
  return taken.map((part) => ({ ...part, qty: -part.qty }))
}

const movesOf = (invoiceId: RecordId) => movesByDocument(getData().stockMoves).get(invoiceId) ?? NO_ROWS

/** Those of the sales whose goods come back, and of the other returns that brought some back. */
function movesSinceSaleOf(invoice: InvoiceRecord): readonly PlannedMove[] {
  const sales = salesUndoneBy(invoice)
  const returns = sales.flatMap((id) => returnsOfSale(getData().invoices, id).map((each) => each.id))
  return [...new Set([...sales, ...returns])].filter((id) => id !== invoice.id).flatMap(movesOf)
}

/** How much of an ingredient these moves took from each batch in all, and from none. */
function takenBy(moves: readonly PlannedMove[], { productId, mergedFrom }: PlannedMove): BatchMove[] {
  const own = moves.filter(
    (move) => isIngredient(move) && move.productId === productId && move.mergedFrom === mergedFrom,
  )
  return Array.from(
    groupBy(own, ({ batchId = '' }) => batchId),
    ([batchId, some]) => ({ batchId: batchId || undefined, qty: -sumOf(some, ({ qty }) => qty) }),
  )
}

/** In the unit that the document speaks of. */
function shelfFor(
  invoiceId: RecordId,
  { productId, mergedFrom, createdAt: addedAt }: PlannedMove,
  beside: readonly PlannedMove[],
): readonly LiveBatch[] {
  const stored = storedRow('invoices', invoiceId)
  const units = stored ? unitsNowOn(stored, { productId, mergedFrom, addedAt }, getData().stockMoves) : 1
  const moved = movedByBatch(beside)
  return batchesWithout(invoiceId, productId).map(({ batch, left }) => ({
    batch,
    left: left / units + (moved.get(batch.id) ?? 0),
  }))
}
