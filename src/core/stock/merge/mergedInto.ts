/**
 * Where a merged product went. Another phone may still sell it until it hears of the merge, and what comes in under
 * the old id then counts for the product that stayed.
 */
import type { Books } from '@/core/books'
import type { Product } from '@/core/catalogue/product'
import { byId, groupedBy, groupedByEach, kept, NO_ROWS, type Rows, rememberLast } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { TrailEntry } from '@/core/records/trail'
import type { StockMove } from '@/core/stock/stockMove'
import { compareText } from '@/core/values/arabicText'
import type { MergeRecord } from './mergeRecord'

/** By the id of the product that is gone. */
export type MergedInto = ReadonlyMap<RecordId, RecordId>

const pairsIn = (products: readonly Product[]) =>
  products.flatMap(({ id, mergedIds = NO_ROWS }) => mergedIds.map((gone) => [gone, id] as const))

/** The same map until products are merged, or a merge is taken back. */
function keptMerges<Row>(productsIn: (rows: readonly Row[]) => readonly Product[]) {
  const mergesIn = (rows: readonly Row[]): MergedInto => new Map(pairsIn(productsIn(rows)))
  const wordsFor = (rows: readonly Row[]) => pairsIn(productsIn(rows)).join(' ')
  return kept(mergesIn, (before, { gone, come }, rows) =>
    wordsFor(gone) === wordsFor(come) ? before : mergesIn(rows),
  )
}

export const mergedInto = keptMerges((catalog: readonly Product[]) => catalog)

const mergedIntoDeleted = keptMerges((moves: readonly StockMove[]) =>
  moves.flatMap(({ deleted }) => deleted ?? NO_ROWS),
)

const joined = rememberLast(
  (deleted: MergedInto, there: MergedInto): MergedInto => new Map([...deleted, ...there]),
)

/** With those that went into a product which was deleted since: the shelf of that is still followed. */
export const followedMerges = ({ catalog, stockMoves }: Pick<Books, 'catalog' | 'stockMoves'>): MergedInto =>
  joined(mergedIntoDeleted(stockMoves), mergedInto(catalog))

const mergesByKept = groupedBy(({ mergedInto: into }: TrailEntry) => into)

const countedBy = groupedByEach(({ mergedIds }: Product) => mergedIds)

const notesByProduct = groupedBy(({ coll, docId }: TrailEntry) => (coll === 'catalog' ? docId : undefined))

/**
 * The merged products whose goods nobody counts: whoever deleted the one that stayed, merged it into another or merged others into
 * it had not heard of the merge. He may have brought it back since, as it had been before.
 */
export function deletedUnseen(trail: Rows<TrailEntry>, catalog: Rows<Product>): readonly RecordId[] {
  const isThere = (id: RecordId) => byId(catalog).has(id) || mergedInto(catalog).has(id)
  const lost = [...mergesByKept(trail)].flatMap(([keptId, merges]): readonly RecordId[] => {
    const deletions = notesByProduct(trail).get(keptId) ?? NO_ROWS
    const merged = merges.map(({ docId }) => docId)
    // An older version of the app did not note what a merged product took along.
    const isTold = ({ mergedInto: into, mergedIds }: TrailEntry) =>
      !into || mergedIds || merged.includes(into)
    if (!deletions.every(isTold)) return NO_ROWS
    // Of two that were merged into each other, the first comes back with all that it had taken over.
    const comesBack = deletions.some(({ mergedInto: into = '' }) => keptId < into && merged.includes(into))
    if (comesBack || (deletions.length === 0 && !isThere(keptId))) return NO_ROWS
    const taken = deletions.filter(({ mergedInto: into = '' }) => !merged.includes(into))
    return merged.filter((id) => !isThere(id) && !taken.some(({ mergedIds }) => mergedIds?.includes(id)))
  })
  // One that comes back with others must not find them there.
  return lost.sort((a, b) => Number(mergesByKept(trail).has(b)) - Number(mergesByKept(trail).has(a)))
}

/** Those whose goods two products count: phones have merged them into different ones. */
const countedTwice = (catalog: Rows<Product>): readonly RecordId[] =>
  [...countedBy(catalog)].flatMap(([gone, products]) => products.slice(1).map(() => gone))

/**
 * The notes of merges that another phone has made as well, perhaps by way of a third product: both have added the goods to the stored
 * stock. The note that stands is the one that tells most of what the product has taken along.
 */
export function mergedAgain(trail: Rows<TrailEntry>, catalog: Rows<Product>): readonly TrailEntry[] {
  const merged = mergedInto(catalog)
  const toldBy = ({ mergedIds = NO_ROWS }: TrailEntry) =>
    mergedIds.every((id) => merged.has(id)) ? mergedIds.length : -1
  return [...merged].flatMap(([gone, keptId]) => {
    const notes = notesByProduct(trail).get(gone) ?? NO_ROWS
    const merges = notes.filter(({ mergedInto: into = '' }) => (merged.get(into) ?? into) === keptId)
    return merges.sort((a, b) => toldBy(b) - toldBy(a) || compareText(a.id, b.id)).slice(1)
  })
}

/** The products that phones have merged unseen by each other, so that their goods don't count once. */
export const mergedUnseen = (trail: Rows<TrailEntry>, catalog: Rows<Product>): readonly RecordId[] => [
  ...mergedAgain(trail, catalog).map(({ docId }) => docId),
  ...countedTwice(catalog),
  ...deletedUnseen(trail, catalog),
]

/** Whether somebody has deleted a product by itself, and not only merged it into another. */
export const isDeletedAlone = (id: RecordId, trail: Rows<TrailEntry>): boolean =>
  notesByProduct(trail)
    .get(id)
    ?.some((entry) => !entry.mergedInto) ?? false

/** Why a merge can't be taken back: the product that stayed is gone by now, perhaps by a later merge. */
export function keptGoneProblem({ into, intoName }: MergeRecord, catalog: Rows<Product>): string {
  const problem = 'الصنف الذي دُمج فيه حُذف'
  const isMerged = mergedInto(catalog).has(into)
  return isMerged ? `${problem} بدمجه في صنف آخر، استعد «${intoName}» أولًا` : problem
}
