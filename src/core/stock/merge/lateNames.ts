/** What still names a merged product: written by a phone that had not heard of the merge, or put off for want of a line. */
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { MergedInto } from './mergedInto'
import type { MergeBooks } from './mergeRecord'

type Naming = { readonly productId?: RecordId }

/** The merged products that goods or their documents name. One pass, however many were ever merged. */
export function namedLate(books: MergeBooks, merged: MergedInto): ReadonlySet<RecordId> {
  const late = new Set<RecordId>()
  if (merged.size === 0) return late
  const note = (rows: readonly Naming[] = NO_ROWS) => {
    for (const { productId } of rows) if (productId && merged.has(productId)) late.add(productId)
  }

  note(books.stockMoves)
  note(books.batches)
  note(books.serialUnits)
  for (const { items } of books.invoices ?? NO_ROWS) {
    note(items)
    for (const { recipe } of items) note(recipe?.uses)
  }
  for (const { items } of [...(books.purchases ?? NO_ROWS), ...(books.purchaseReturns ?? NO_ROWS)])
    note(items)
  for (const { lines } of books.siteIssues ?? NO_ROWS) note(lines)
  for (const { lines } of books.workOrders ?? NO_ROWS) note(lines)
  for (const { lines } of books.recurring ?? NO_ROWS) note(lines)
  for (const { recipe } of books.catalog ?? NO_ROWS) note(recipe?.lines)
  for (const { variants } of books.styles ?? NO_ROWS) note(variants)
  for (const { sizes } of books.menu ?? NO_ROWS) note(sizes)
  for (const { options } of books.modifierGroups ?? NO_ROWS) {
    note(options)
    note(options.map(({ omit }) => ({ productId: omit })))
  }
  for (const { scope } of books.promotions ?? NO_ROWS)
    note(scope.productIds?.map((productId) => ({ productId })))
  return late
}
