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

/**
 * For a document whose parts belong together, as its lines and their stock do: it goes whole. Only of whose drawer its cash
 * left, another phone may know more.
 */
export function putWhole<Name extends 'purchases' | 'expenses'>(
  writes: WriteBatch,
  name: Name,
  record: RecordOf<Name>,
  stored: RecordOf<Name> | undefined,
): void {
  if (stored && stored.drawerOf === record.drawerOf)
    batchPutKeeping(writes, name, { ...clearedOf(stored), ...record }, ['drawerOf'])
  else batchPut(writes, name, withoutAbsent(record))
}

/** The same for a record that was built whole, and says that a field was cleared by leaving it out. */
export function putRebuilt<Name extends BusinessCollection>(
  writes: WriteBatch,
  name: Name,
  record: RecordOf<Name>,
  stored: RecordOf<Name> | undefined,
): void {
  putEdited(writes, name, { ...clearedOf(stored), ...record }, stored)
}

const clearedOf = (stored: object = {}) =>
  Object.fromEntries(Object.keys(stored).map((field) => [field, undefined]))
