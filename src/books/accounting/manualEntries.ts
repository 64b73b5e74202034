/** Writing and deleting the journal entries that are made by hand. */
import { currentSeries, takeSerial } from '@/books/frame/numbering'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { trailDelete } from '@/books/frame/trail'
import { type ManualEntry, manualEntryNumber } from '@/core/accounting/manualEntry'
import { newId, type RecordId } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { putDoc, removeDoc } from '@/store/writes/primitives'

export type ManualEntryInput = Pick<ManualEntry, 'number' | 'date' | 'memo' | 'lines' | 'createdAt'> & {
  readonly id?: RecordId
}

/** The caller has asked `manualEntryProblem`. A number is taken only for an entry that has none. */
export async function saveManualEntry(input: ManualEntryInput): Promise<RecordId> {
  requireUid()
  const id = input.id ?? newId()
  const stored = storedRow('manualEntries', id)
  await assertPeriodOpen(input.date, stored?.date)

  const number =
    stored?.number || input.number || manualEntryNumber(currentSeries(), await takeSerial('nextEntryNumber'))
  const createdAt = stored?.createdAt ?? input.createdAt ?? isoTime()
  await putDoc('manualEntries', { ...input, id, number, createdAt })
  return id
}

export async function deleteManualEntry(id: RecordId): Promise<void> {
  requireUid()
  const entry = storedRow('manualEntries', id)
  await assertPeriodOpen(entry?.date)

  await removeDoc('manualEntries', id)
  if (entry) await trailDelete('manualEntries', entry)
}
