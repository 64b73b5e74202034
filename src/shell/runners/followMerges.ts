/** Looks for what names merged products: a phone that has not heard of the merge may still sell, load or price one. */
import { pointLateReferences } from '@/books/catalogue/merge/lateReferences'
import { NAMING_COLLECTIONS, namedLate } from '@/core/stock/merge/lateNames'
import { mergedInto } from '@/core/stock/merge/mergedInto'
import { getData } from '@/store/state/snapshot'
import { followMoves } from './followMoves'

export function followMerges(): () => void {
  return followMoves(
    pointLateReferences,
    () => false,
    (changed) => namedLate(changed, mergedInto(getData().catalog)).size > 0,
    NAMING_COLLECTIONS,
  )
}
