/** The activity feed, mended by the records that changed instead of being worded and sorted anew. */
import { type ActivityItem, activityOf, mendActivity } from '@/core/activity/feed'
import { ACTIVITY_COLLECTIONS, type ActivityBooks } from '@/core/activity/kinds'
import { changesBetween } from '@/core/records/changes'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import { wordsFor } from '@/core/trade/words'
import { whenBooksClose } from '@/store/views/forgetting'

let last: { readonly books: ActivityBooks; readonly items: readonly ActivityItem[] } | undefined

whenBooksClose(() => {
  last = undefined
})

export function keptActivity(books: ActivityBooks): readonly ActivityItem[] {
  if (last?.books === books) return last.items
  const changed = last && changedIds(last.books, books)
  last = { books, items: last && changed ? mendActivity(last.items, books, changed) : activityOf(books) }
  return last.items
}

/** Nothing when too much has changed, or the business calls its things by other words. */
function changedIds(before: ActivityBooks, after: ActivityBooks): Set<RecordId> | undefined {
  if (wordsFor(before.settings) !== wordsFor(after.settings)) return undefined
  const ids = new Set<RecordId>()
  for (const name of ACTIVITY_COLLECTIONS) {
    const changes = changesBetween<StoredRecord>(before[name] ?? NO_ROWS, after[name] ?? NO_ROWS)
    if (!changes) return undefined
    for (const { id } of [...changes.gone, ...changes.come]) ids.add(id)
  }
  return ids
}
