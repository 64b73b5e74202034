/** Writes a planned sheet of customers or suppliers with their opening balances. */

import { startLongRun } from '@/books/frame/longRun'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { putEdited } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { openingDaysOf, type PartyImportOptions, partyWritesOf } from '@/core/imports/partyWrites'
import {
  type CustomerImportRow,
  type ImportCounts,
  type ImportProgress,
  type Stoppable,
  stoppedImport,
} from '@/core/imports/plannedRows'
import type { PartyKind } from '@/core/parties/partyEntry'
import { isoDay, isoTime } from '@/core/values/days'
import { mapInPieces } from '@/core/values/pieces'
import { LedgerRefusal, messageOf, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { inPieces } from '@/platform/device/inPieces'
import { getData } from '@/store/state/snapshot'
import { BATCH_SIZE, batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { whenKeptOnDevice } from '@/store/writes/tracking'
import { refuseUntilLoaded } from './whenLoaded'

type Options = PartyImportOptions & Stoppable

/** A row makes two writes at most, and they belong into one batch: nobody arrives without his balance. */
const ROWS_PER_BATCH = BATCH_SIZE / 2

export function importParties(
  kind: 'customers' | 'suppliers',
  rows: readonly CustomerImportRow[],
  onProgress?: ImportProgress,
  options?: Options,
): Promise<ImportCounts> {
  const write = kind === 'customers' ? applyCustomerImport : applySupplierImport
  return write(rows, onProgress, options)
}

export function applyCustomerImport(
  rows: readonly CustomerImportRow[],
  onProgress?: ImportProgress,
  options?: Options,
): Promise<ImportCounts> {
  return applyPartyImport('customer', rows, onProgress, options)
}

export function applySupplierImport(
  rows: readonly CustomerImportRow[],
  onProgress?: ImportProgress,
  options?: Options,
): Promise<ImportCounts> {
  return applyPartyImport('supplier', rows, onProgress, options)
}

/**
 * Whatever can refuse the whole sheet comes first: an amount past the limit, or an opening day in
 * a closed period. Once the batches begin, a stop or a refusal leaves the earlier ones stored, and
 * the counts tell how many rows they held.
 */
async function applyPartyImport(
  party: PartyKind,
  plannedRows: readonly CustomerImportRow[],
  onProgress?: ImportProgress,
  { shouldStop, ...options }: Options = {},
): Promise<ImportCounts> {
  requireUid()
  refuseUntilLoaded(party === 'customer' ? 'customers' : 'suppliers', 'entries')
  const rows = plannedRows.filter(({ outcome }) => outcome !== 'skip')
  const nextStep = startLongRun()
  // A row without an opening balance is checked as 0. A single amount past the limit rejects here,
  // before any row is written.
  await inPieces(
    mapInPieces(rows, ({ opening, name }) => refuseIf(amountLimitProblem(opening ?? 0, `رصيد «${name}»`))),
  )
  // Day and time are read once, so that the period check and the planned writes agree even if the
  // run passes midnight.
  const run = { ...options, today: isoDay(), now: isoTime() }
  await assertPeriodOpen(...openingDaysOf(getData(), party, rows, run))

  const planned = await inPieces(partyWritesOf(getData(), party, rows, run))
  const collection = party === 'customer' ? 'customers' : 'suppliers'
  // `start` is also the number of rows already written, so `planned.slice(0, start)` is what a
  // stop or a refusal has to report. With 450 rows and 200 to a batch, it is 0, 200 and 400.
  for (let start = 0; start < planned.length; start += ROWS_PER_BATCH) {
    if (shouldStop?.()) return countsOf(planned.slice(0, start))
    try {
      // Only a failure of this step is reworded with the counts so far. An error from the writes
      // below leaves the function as it is.
      await nextStep()
    } catch (error) {
      throw new LedgerRefusal(stoppedImport(countsOf(planned.slice(0, start)), messageOf(error)))
    }
    const rowsNow = planned.slice(start, start + ROWS_PER_BATCH)
    await together((writes) => {
      for (const { record, replaced, opening } of rowsNow) {
        putEdited(writes, collection, record, replaced)
        if (opening) batchPut(writes, 'entries', opening)
      }
    })
    // Left behind, the batches would be stored together, and the page would stand still while all of them are settled.
    await whenKeptOnDevice()
    // Progress is told row by row, but only once the whole batch is kept on the device.
    for (const index of rowsNow.keys()) onProgress?.(start + index + 1, planned.length)
  }
  return countsOf(planned)
}

/**
 * A write that replaces nothing is an addition. Of five writes, two with `replaced`, three count
 * as added and two as updated.
 */
function countsOf(written: readonly { readonly replaced?: object }[]): ImportCounts {
  const added = written.filter(({ replaced }) => !replaced).length
  return { added, updated: written.length - added }
}
