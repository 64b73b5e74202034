/** Looks for sales of merged products: a phone that has not heard of the merge may still send one. */
import { pointLateReferences } from '@/books/catalogue/merge/lateReferences'
import { namedLate } from '@/core/stock/merge/lateNames'
import { mergedInto } from '@/core/stock/merge/mergedInto'
import { getData } from '@/store/state/snapshot'
import { followMoves } from './followMoves'

export function followMerges(): () => void {
  return followMoves(
    pointLateReferences,
    ({ come }, { catalog }) => {
      const merged = mergedInto(catalog)
      return come.some(({ productId }) => merged.has(productId))
    },
    (sale) => namedLate({ invoices: [sale] }, mergedInto(getData().catalog)).size > 0,
  )
}
