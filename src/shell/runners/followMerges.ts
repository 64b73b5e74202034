/** Looks for what names merged products: a phone that has not heard of the merge may still sell, load or price one. */
import { pointLateReferences } from '@/books/catalogue/merge/lateReferences'
import type { Changes } from '@/core/records/changes'
import { NAMING_COLLECTIONS, namedLate } from '@/core/stock/merge/lateNames'
import { followedMerges } from '@/core/stock/merge/mergedInto'
import type { StoreSnapshot } from '@/store/state/snapshot'
import { followLateRecords } from './followLateRecords'

export function followMerges(): () => void {
  const lateIn = NAMING_COLLECTIONS.map((name) => [
    name,
    ({ come }: Changes<unknown>, books: StoreSnapshot) =>
      namedLate({ [name]: come }, followedMerges(books)).size > 0,
  ])
  return followLateRecords(pointLateReferences, Object.fromEntries(lateIn))
}
