/** Writing and deleting the journal entries that are made by hand. */

import { currentSeries, nextSerial } from '@/books/frame/numbering'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { type ManualEntry, manualEntryNumber } from '@/core/accounting/manualEntry'
import { newId, type RecordId } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

export type ManualEntryInput = Pick<ManualEntry, 'number' | 'date' | 'memo' | 'lines' | 'createdAt'> & {
  /**
   * Without an id the entry counts as new and gets a fresh one.
   */
  readonly id?: RecordId
}

/** The caller has asked `manualEntryProblem`. A number is taken only for an entry that has none. */
export function saveManualEntry(input: ManualEntryInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    const id = input.id ?? newId()
    const stored = storedRow('manualEntries', id)
    // An entry may be moved to another date, so the check gets both the new date and the stored
    // one, before any number is asked for.
    await assertPeriodOpen(input.date, stored?.date)

    // An empty number counts as none, hence `||`. The stored number wins, so an edit cannot
    // renumber an entry.
    const known = stored?.number || input.number
    const serial = known ? undefined : await nextSerial('nextEntryNumber')
    const number = serial ? manualEntryNumber(currentSeries(), serial.value) : known
    const createdAt = stored?.createdAt ?? input.createdAt ?? isoTime()
    await together((writes) => {
      // The id, number and creation time stand after the spread, or the input's own values would
      // replace them.
      batchPut(writes, 'manualEntries', { ...input, id, number, createdAt })
      // The number is taken among the same writes as the entry that bears it.
      serial?.take(writes)
    })
    return id
  })
}

export function deleteManualEntry(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const entry = storedRow('manualEntries', id)
    // Deleting an entry that is already gone ends quietly, without a write.
    if (!entry) return
    await assertPeriodOpen(entry.date)
    await together((writes) => deleteWithTrail(writes, 'manualEntries', entry))
  })
}
