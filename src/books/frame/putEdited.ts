/** Saving an edited record while other phones may be editing it, too. */
import type { BusinessCollection, RecordOf } from '@/core/books'
import { withoutAbsent } from '@/core/records/record'
import { unchangedFields } from '@/core/records/unchanged'
import type { WriteBatch } from '@/platform/database/types'
import { batchPut, batchPutKeeping } from '@/store/writes/batch'

/**
 * A new record is written whole. Of a stored one, only what the edit changes is: the value that another phone gives a
 * field meanwhile must not go back with an edit of the notes. A field that the record names without a value is deleted.
 */
export function putEdited<Name extends BusinessCollection>(
  writes: WriteBatch,
  name: Name,
  record: RecordOf<Name>,
  stored: RecordOf<Name> | undefined,
): void {
  if (stored) batchPutKeeping(writes, name, record, unchangedFields(stored, record))
  else batchPut(writes, name, withoutAbsent(record))
}

/** The same for a record that was built whole, and says that a field was cleared by leaving it out. */
export function putRebuilt<Name extends BusinessCollection>(
  writes: WriteBatch,
  name: Name,
  record: RecordOf<Name>,
  stored: RecordOf<Name> | undefined,
): void {
  const cleared = Object.fromEntries(Object.keys(stored ?? {}).map((field) => [field, undefined]))
  putEdited(writes, name, { ...cleared, ...record }, stored)
}
