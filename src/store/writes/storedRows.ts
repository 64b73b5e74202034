/** What the store holds of a document that is about to be written. The store lends its lookup when it loads. */
import { BUSINESS_COLLECTIONS, type BusinessCollection } from '@/core/books'
import type { RecordId, StoredRecord } from '@/core/records/record'
import type { DocumentReference } from '@/platform/database/types'
import { collectionAt } from './notes'

/** Besides the records, the two documents of a business that hold its settings and a member's numbering. */
export type StoredPlace = BusinessCollection | 'meta' | 'counters'

export type RowLookup = (place: StoredPlace, id: RecordId) => object | undefined

const PLACES: readonly StoredPlace[] = [...BUSINESS_COLLECTIONS, 'meta', 'counters']

let lookup: RowLookup = () => undefined

export function setRowLookup(storeLookup: RowLookup): void {
  lookup = storeLookup
}

export function rowBeforeWrite(name: BusinessCollection, id: RecordId): StoredRecord | undefined {
  return lookup(name, id) as StoredRecord | undefined
}

export function documentBeforeWrite({ path, id }: DocumentReference): object | undefined {
  const place = collectionAt(path, PLACES)
  return place && lookup(place, id)
}
