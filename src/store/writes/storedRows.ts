/** What the store holds of a record that is about to be written. The store lends its lookup when it loads. */
import type { BusinessCollection } from '@/core/books'
import type { RecordId, StoredRecord } from '@/core/records/record'

export type RowLookup = (name: BusinessCollection, id: RecordId) => StoredRecord | undefined

let lookup: RowLookup = () => undefined

export function setRowLookup(storeLookup: RowLookup): void {
  lookup = storeLookup
}

export function rowBeforeWrite(name: BusinessCollection, id: RecordId): StoredRecord | undefined {
  return lookup(name, id)
}
