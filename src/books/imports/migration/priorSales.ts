/** Keeps the sales from before the books as totals of a day or a month. */
import { startLongRun } from '@/books/frame/longRun'
import { refuseUntilLoaded } from '@/books/imports/whenLoaded'
import { type PriorSalesPlanRow, priorSaleRecord } from '@/core/imports/migration/priorSheet'
import type { ImportCounts, ImportProgress } from '@/core/imports/plannedRows'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { ImportMark } from '@/core/records/record'
import type { PriorSale } from '@/core/sales/priorSale'
import { compareText } from '@/core/values/arabicText'
import { isoTime } from '@/core/values/days'
import { refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { getData } from '@/store/state/snapshot'
import { BATCH_SIZE, batchOf, batchPut, commitBatch } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

type PriorSalesOptions = {
  readonly source?: string
  readonly mark?: ImportMark
  readonly onProgress?: ImportProgress
}

/**
 * Writes the rows batch by batch. A failure midway leaves the earlier batches stored, and an empty
 * list writes nothing and returns two zeros.
 */
export async function writePriorSales(
  rows: readonly PriorSalesPlanRow[],
  { source, mark, onProgress }: PriorSalesOptions = {},
): Promise<ImportCounts> {
  requireUid()
  refuseUntilLoaded('priorSales')
  // All amounts are checked before the first batch, so that a bad last row cannot leave the others
  // written.
  for (const { sales } of rows) refuseIf(amountLimitProblem(sales, 'مبلغ المبيعات'))
  // Taken once, before any write. The count at the end needs this older view, since the new rows
  // would otherwise pass for updated ones.
  const stored = byId(getData().priorSales)
  const now = isoTime()
  const nextStep = startLongRun()
  for (let start = 0; start < rows.length; start += BATCH_SIZE) {
    await nextStep()
    const rowsNow = rows.slice(start, start + BATCH_SIZE)
    await commitBatch(
      batchOf(rowsNow, (writes, row) =>
        batchPut(writes, 'priorSales', priorSaleRecord(row, source, now, mark, stored.get(row.id))),
      ),
    )
    // Reported after the batch is committed, counted over the whole list: the last of 12 rows
    // gives 12 of 12.
    for (const index of rowsNow.keys()) onProgress?.(start + index + 1, rows.length)
  }
  const updated = rows.filter(({ id }) => stored.has(id)).length
  return { added: rows.length - updated, updated }
}

/** The newest first. */
export function priorSalesNow(): readonly PriorSale[] {
  // Sorts a copy, because the snapshot's own list must keep its order. ISO dates sort correctly as
  // text.
  return (getData().priorSales ?? NO_ROWS).toSorted((a, b) => compareText(b.date, a.date))
}
