/**
 * Single writes: each is a batch of its own. It refuses while a member is viewed, then goes to the demo books,
 * or to the database and the journal. It ends when the store shows what it wrote, and fails only where nothing
 * was written: whatever the server answers later is the journal's business.
 */
import type { BusinessCollection, RecordOf } from '@/core/books'
import type { RecordId } from '@/core/records/record'
import type { DocumentReference, WriteBatch } from '@/platform/database/types'
import {
  batch,
  batchDelete,
  batchDeleteAt,
  batchMergeAt,
  batchPut,
  batchPutAt,
  batchPutKeeping,
  batchUpdateAt,
  commitBatch,
  deletingAbsent,
} from './batch'
import { fieldDelete } from './fieldValues'

async function alone(add: (writes: WriteBatch) => void): Promise<void> {
  const writes = batch()
  add(writes)
  await commitBatch(writes)
}

/** Writes a record whole, stamped with its author. */
export function putDoc<Name extends BusinessCollection>(name: Name, record: RecordOf<Name>): Promise<void> {
  return alone((writes) => batchPut(writes, name, record))
}

/** Writes the fields that the record names, except the kept ones. */
export function putDocKeeping<Name extends BusinessCollection>(
  name: Name,
  record: RecordOf<Name>,
  kept: readonly string[],
): Promise<void> {
  return alone((writes) => batchPutKeeping(writes, name, record, kept))
}

export function removeDoc(name: BusinessCollection, id: RecordId): Promise<void> {
  return alone((writes) => batchDelete(writes, name, id))
}

/** Writes a document whole and as it is given, without stamps. */
export function putAt(ref: DocumentReference, data: object): Promise<void> {
  return alone((writes) => batchPutAt(writes, ref, data))
}

export function removeAt(ref: DocumentReference): Promise<void> {
  return alone((writes) => batchDeleteAt(writes, ref))
}

/** Merges maps field by field, and makes the document if it is missing. A top field without a value is deleted. */
export function mergeDoc(ref: DocumentReference, fields: object): Promise<void> {
  return alone((writes) => batchMergeAt(writes, ref, fields))
}

/** Changes a document that exists. A name with dots reaches into a map; a field without a value is passed over. */
export function updateDoc(ref: DocumentReference, fields: object): Promise<void> {
  return alone((writes) => batchUpdateAt(writes, ref, fields))
}

/**
 * Sets one entry of a map and leaves its other entries alone. Of the entry's `cleared` fields, those that
 * `value` does not give are deleted. It is a merge, because an update would split a key at its dots.
 */
export function setMapKey(
  ref: DocumentReference,
  mapField: string,
  key: string,
  value: object,
  cleared: readonly string[],
  extra: object = {},
): Promise<void> {
  return mergeDoc(ref, { ...extra, ...mapKey(mapField, key, value, cleared) })
}

/** The fields of such a merge, for an operation that has more to write. */
export function mapKey(mapField: string, key: string, value: object, cleared: readonly string[]): object {
  const blanks = Object.fromEntries(cleared.map((field) => [field, undefined]))
  return { [mapField]: { [key]: deletingAbsent({ ...blanks, ...value }) } }
}

export function removeMapKey(
  ref: DocumentReference,
  mapField: string,
  key: string,
  extra: object = {},
): Promise<void> {
  return mergeDoc(ref, { ...extra, [mapField]: { [key]: fieldDelete() } })
}
