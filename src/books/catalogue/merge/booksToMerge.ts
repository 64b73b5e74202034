/** What merging two products and taking it back share: who may, on which books, and how references are written. */
import { knowsDocuments, refuseUntilArrived } from '@/books/frame/arrival'
import { markingDeletions } from '@/books/frame/settings'
import type { Books, CollectionName } from '@/core/books'
import { changesWithin } from '@/core/records/unchanged'
import { NAMING_COLLECTIONS } from '@/core/stock/merge/lateNames'
import type { MergedLine } from '@/core/stock/merge/mergedLine'
import { MERGE_STILL_LOADING } from '@/core/stock/merge/mergeProblem'
import type { MergeBooks, MergeModule, ReferencePatch, ReferenceWrites } from '@/core/stock/merge/mergeRecord'
import { isInCharge } from '@/core/team/capabilities'
import { refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, type StoreSnapshot, storedRow } from '@/store/state/snapshot'
import { getCapabilities } from '@/store/team/capabilities'
import { productsNow } from '@/store/views/kept/products'
import { batchDelete, batchLines, batchMerge, batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { refuseWhileViewing } from '@/store/writes/viewAs'

/** Beside sales, purchases and recurring sales. */
const DOCUMENTS: readonly MergeModule[] = ['purchaseReturns', 'siteIssues', 'workOrders']

/** They name a product in a field or a map. */
const HAS_NO_LINES: readonly MergeModule[] = ['batches', 'serialUnits', 'priceLists', 'vanLoads', 'documents']

const isOfDocument = ({ coll }: ReferencePatch) => DOCUMENTS.includes(coll)

/** Only what a merge reads, so that a page that shows one follows no other list. */
export function mergeBooks(books: Books & Pick<StoreSnapshot, 'isComplete'> = getData()): MergeBooks {
  const lists = NAMING_COLLECTIONS.map((name) => [name, books[name]])
  return { ...Object.fromEntries(lists), catalog: productsNow(books) }
}

export function refuseUnlessMayMerge(): void {
  requireUid()
  refuseWhileViewing()
  refuseIf(isInCharge(getCapabilities()) ? null : 'دمج الأصناف متاح للمالك والشريك والمدير فقط.')
}

export function refuseUntilAllArrive(...others: readonly CollectionName[]): void {
  refuseUntilArrived([...NAMING_COLLECTIONS, ...others], MERGE_STILL_LOADING)
}

export function namesNoDocument({ invoices, purchases, recurring, patches }: ReferenceWrites): boolean {
  return invoices.length + purchases.length + recurring.length === 0 && !patches.some(isOfDocument)
}

/**
 * `renamed` gives a move the product that it names from now on. What others may have edited meanwhile keeps their lines, and late
 * references are looked for later: but where a merge is taken back, nobody would.
 */
export function addReferences(
  writes: WriteBatch,
  references: ReferenceWrites,
  renamed: (move: MergedLine) => MergedLine,
  putLines: typeof batchLines = batchLines,
): void {
  const { menuPut, menuRemove, recipes, recurring, moves, invoices, purchases } = references
  const patches = references.patches.filter((patch) => knowsDocuments() || !isOfDocument(patch))
  if (menuRemove) batchDelete(writes, 'menu', menuRemove)
  if (menuPut) batchPut(writes, 'menu', menuPut)
  for (const { id, recipe } of recipes) putLines(writes, 'catalog', id, { recipe })
  for (const { coll, id, patch } of patches) {
    if (HAS_NO_LINES.includes(coll)) batchMerge(writes, coll, id, changedBy(patch, storedRow(coll, id)))
    else putLines(writes, coll, id, patch)
  }
  for (const id of moves) {
    const { productId, mergedFrom } = renamed(storedRow('stockMoves', id) ?? {})
    putLines(writes, 'stockMoves', id, { productId, mergedFrom })
  }

  if (!knowsDocuments()) return
  for (const { id, items } of invoices) putLines(writes, 'invoices', id, { items })
  for (const { id, items } of purchases) putLines(writes, 'purchases', id, { items })
  for (const { id, lines } of recurring) putLines(writes, 'recurring', id, { lines })
}

/** Of a map, only the entries that change: another phone may be pricing other goods. */
function changedBy(patch: object, stored: object = {}): object {
  const names = Object.keys(patch)
  const before = Object.fromEntries(Object.entries(stored).filter(([name]) => names.includes(name)))
  return markingDeletions(changesWithin(before, { ...patch }))
}
