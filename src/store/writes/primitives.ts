/**
 * The writes that every change of the books is made of. Each refuses while a member is viewed, then goes to
 * the demo books, or to the database and the journal. Each ends when the store shows what it wrote, and fails
 * only where nothing was written: whatever the server answers later is the journal's business.
 */
import { BUSINESS_COLLECTIONS, type BusinessCollection, type RecordOf } from '@/core/books'
import type { RecordId } from '@/core/records/record'
import { roundTo } from '@/core/values/numbers'
import { deleteField, increment } from '@/platform/database/database'
import type { DocumentReference, FieldValue } from '@/platform/database/types'
import { demoCommit } from '@/store/demo/demoBooks'
import { isDemo } from '@/store/demo/demoMode'
import { DEMO_DELETE, DemoIncrement } from '@/store/demo/demoOp'
import { attributed } from './attribution'
import * as database from './database'
import { collectionAt, describePath, describeRow, type WriteNote } from './notes'
import { userDoc } from './paths'
import { rowBeforeWrite } from './storedRows'
import { trackWrite } from './tracking'
import { refuseWhileViewing } from './viewAs'

/** Writes a record whole, stamped with its author. */
export async function putDoc<Name extends BusinessCollection>(
  name: Name,
  record: RecordOf<Name>,
): Promise<void> {
  refuseWhileViewing()
  const ref = userDoc(name, record.id)
  const data = attributed(name, record)
  if (isDemo()) return demoCommit([{ path: ref.path, kind: 'set', data }])
  await trackWrite({
    note: describeRow(name, data),
    start: () => database.setDoc(ref, data),
    retry: () => putDoc(name, record),
  })
}

/**
 * Writes the fields that the record names, except the kept ones, which other phones may be changing (a
 * product's stock). A field named without a value is deleted; one that is not named stays as it is stored.
 */
export async function putDocKeeping<Name extends BusinessCollection>(
  name: Name,
  record: RecordOf<Name>,
  kept: readonly string[],
): Promise<void> {
  refuseWhileViewing()
  const ref = userDoc(name, record.id)
  const row = attributed(name, record)
  const written = Object.entries(row).filter(([field]) => !kept.includes(field))
  const data = deletingAbsent(Object.fromEntries(written))
  const fields = Object.keys(data)
  if (isDemo()) return demoCommit([{ path: ref.path, kind: 'mergeFields', data, fields }])
  await trackWrite({
    note: describeRow(name, row),
    start: () => database.setDoc(ref, data, { mergeFields: fields }),
    retry: () => putDocKeeping(name, record, kept),
  })
}

export async function removeDoc(name: BusinessCollection, id: RecordId): Promise<void> {
  refuseWhileViewing()
  const ref = userDoc(name, id)
  if (isDemo()) return demoCommit([{ path: ref.path, kind: 'delete' }])
  await trackWrite({
    note: describeRow(name, rowBeforeWrite(name, id), true),
    start: () => database.deleteDoc(ref),
    retry: () => removeDoc(name, id),
  })
}

/** Writes a document whole and as it is given, without stamps. */
export async function putAt(ref: DocumentReference, data: object): Promise<void> {
  refuseWhileViewing(ref.path)
  if (isDemo()) return demoCommit([{ path: ref.path, kind: 'set', data }])
  await trackWrite({
    note: describePath(ref.path, data, BUSINESS_COLLECTIONS),
    start: () => database.setDoc(ref, data),
    retry: () => putAt(ref, data),
  })
}

export async function removeAt(ref: DocumentReference): Promise<void> {
  refuseWhileViewing(ref.path)
  if (isDemo()) return demoCommit([{ path: ref.path, kind: 'delete' }])
  await trackWrite({
    note: describePath(ref.path, storedAt(ref), BUSINESS_COLLECTIONS, true),
    start: () => database.deleteDoc(ref),
    retry: () => removeAt(ref),
  })
}

/** Merges maps field by field, and makes the document if it is missing. A top field without a value is deleted. */
export async function mergeDoc(ref: DocumentReference, fields: object): Promise<void> {
  refuseWhileViewing(ref.path)
  const data = deletingAbsent(fields)
  if (isDemo()) return demoCommit([{ path: ref.path, kind: 'merge', data }])
  await trackWrite({
    note: describeChange(ref, fields),
    start: () => database.setDoc(ref, data, { merge: true }),
    retry: () => mergeDoc(ref, fields),
  })
}

/** Changes a document that exists. A name with dots reaches into a map; a field without a value is passed over. */
export async function updateDoc(ref: DocumentReference, fields: object): Promise<void> {
  refuseWhileViewing(ref.path)
  if (isDemo()) return demoCommit([{ path: ref.path, kind: 'update', data: fields }])
  await trackWrite({
    note: describeChange(ref, fields),
    start: () => database.updateDoc(ref, fields),
    retry: () => updateDoc(ref, fields),
  })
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
  const blanks = Object.fromEntries(cleared.map((field) => [field, undefined]))
  return mergeDoc(ref, { ...extra, [mapField]: { [key]: deletingAbsent({ ...blanks, ...value }) } })
}

export function removeMapKey(
  ref: DocumentReference,
  mapField: string,
  key: string,
  extra: object = {},
): Promise<void> {
  return mergeDoc(ref, { ...extra, [mapField]: { [key]: fieldDelete() } })
}

/** Adds to a field, so that what several phones add is all counted. Stock is kept to three decimals. */
export function incrementBy(amount: number): FieldValue {
  const by = roundTo(amount, 3)
  return isDemo() ? new DemoIncrement(by) : increment(by)
}

export function fieldDelete(): FieldValue {
  return isDemo() ? DEMO_DELETE : deleteField()
}

function deletingAbsent(fields: object): object {
  return Object.fromEntries(
    Object.entries(fields).map(([field, value]) => [field, value === undefined ? fieldDelete() : value]),
  )
}

/** A change of two fields is still told by the name of its record. */
function describeChange(ref: DocumentReference, fields: object): WriteNote {
  return describePath(ref.path, { ...storedAt(ref), ...fields }, BUSINESS_COLLECTIONS)
}

function storedAt({ path, id }: DocumentReference): object | undefined {
  const name = collectionAt(path, BUSINESS_COLLECTIONS)
  return name && rowBeforeWrite(name, id)
}
