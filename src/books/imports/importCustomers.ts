/** Writes a planned sheet of customers with their opening balances. */

import { startLongRun } from '@/books/frame/longRun'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { type CustomerImportOptions, customerWritesOf, openingDaysOf } from '@/core/imports/customerWrites'
import {
  type CustomerImportRow,
  type ImportCounts,
  type ImportProgress,
  stoppedImport,
} from '@/core/imports/plannedRows'
import { isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal, messageOf, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { getData } from '@/store/state/snapshot'
import { BATCH_SIZE, batch, batchPut, commitBatch } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

/** A row makes two writes at most, and they belong into one batch: no customer arrives without his balance. */
const ROWS_PER_BATCH = BATCH_SIZE / 2

/**
 * Checks come first and writes last: a closed period or an amount over the limit refuses the whole
 * sheet while nothing is written yet. Once the batches have begun, those already committed stay,
 * even if a later one is stopped.
 */
export async function applyCustomerImport(
  plannedRows: readonly CustomerImportRow[],
  onProgress?: ImportProgress,
  options: CustomerImportOptions = {},
): Promise<ImportCounts> {
  requireUid()
  const rows = plannedRows.filter(({ outcome }) => outcome !== 'skip')
  const today = isoDay()
  // Skipped rows are out by now, so the day of a row that won't be written cannot refuse the
  // others.
  await assertPeriodOpen(...openingDaysOf(getData(), rows, options.openingDate ?? today))

  // The books are read anew, as they may have changed during the wait above.
  const planned = customerWritesOf(getData(), rows, { ...options, today, now: isoTime() })
  for (const { customer, opening } of planned) {
    // A customer without an opening balance is checked as 0.
    refuseIf(amountLimitProblem(opening?.amount ?? 0, `رصيد «${customer.name}»`))
  }
  const nextStep = startLongRun()
  for (let start = 0; start < planned.length; start += ROWS_PER_BATCH) {
    try {
      await nextStep()
    } catch (error) {
      // Only the customers before this start are in committed batches, so the message counts these
      // and no others. When the very first step fails, it counts none.
      throw new LedgerRefusal(stoppedImport(countsOf(planned.slice(0, start)), messageOf(error)))
    }
    const writes = batch()
    // The index begins at 0 in each batch, so the start is added to it for a progress that runs on
    // over the whole sheet.
    planned.slice(start, start + ROWS_PER_BATCH).forEach(({ customer, opening }, index) => {
      batchPut(writes, 'customers', customer)
      if (opening) batchPut(writes, 'entries', opening)
      onProgress?.(start + index + 1, planned.length)
    })
    await commitBatch(writes)
  }

  return countsOf(planned)
}

/**
 * Whoever isn't new counts as updated: 5 written, 2 of them new, gives 2 added and 3 updated.
 */
function countsOf(written: readonly { readonly isNew: boolean }[]): ImportCounts {
  const added = written.filter(({ isNew }) => isNew).length
  return { added, updated: written.length - added }
}
