/*
 * Plans the merge of several products into one without carrying it out. The kept id is paired with
 * each id to drop, and each pair is worked out from the same `merging`, so no preview builds on
 * the result of another.
 */
import { mergeBooks } from '@/books/catalogue/merge/booksToMerge'
import { withSoldCounted } from '@/books/catalogue/merge/soldUncounted'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { mergePreview } from '@/core/stock/merge/mergePlan'
import { mergeProblem } from '@/core/stock/merge/mergeProblem'
import { hasModule } from '@/core/trade/modules'
import { viewHook } from '@/store/views/view'

/** What merging these products into one would do, and the first reason why it may not be done. */
export const useMergeReview = viewHook((books, keepId: RecordId, dropIds: readonly RecordId[]) => {
  const merging = mergeBooks(books)
  const { today, settings } = books
  const terms = {
    today,
    closedThrough: settings.booksClosedThrough,
    hasNumbers: hasModule(settings, 'serials'),
  }
  // An id without a problem adds no entry, so `problems[0]` belongs to the earliest refused id,
  // and is undefined when none is.
  const problems = dropIds.flatMap((dropId) => mergeProblem(merging, keepId, dropId, terms) ?? NO_ROWS)
  return {
    previews: dropIds.flatMap(
      (dropId) => mergePreview(withSoldCounted(merging, [keepId, dropId]), keepId, dropId) ?? NO_ROWS,
    ),
    problem: problems[0],
  }
})
