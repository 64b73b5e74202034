/**
 * Points what was written under a merged product's old id at the product that it became: the sales, van loads and prices of a
 * phone that had not heard of the merge, and the lines of documents that a merge without a line left alone.
 */
import { haveArrived, knowsDocuments } from '@/books/frame/arrival'
import { afterwards } from '@/books/frame/followUps'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { trashDoc } from '@/books/frame/writeTrash'
import { putStockNow } from '@/books/stock/broughtBack'
import {
  followedMoves,
  followedProduct,
  isOfDeletion,
  soldCostsOf,
  writeOffDeleted,
} from '@/books/stock/deletedGoods'
import { syncExpiry } from '@/books/stock/expiry'
import { putHandCosts } from '@/books/stock/handCosts'
import { costedTakers, putAnchorsUnseen, putUntoldMissing } from '@/books/stock/pooledCosts'
import { recostMade, refreshRecipeCosts } from '@/books/stock/recipeCosts'
import { costsOf, replayCost } from '@/books/stock/refold'
import { costTakenAnew } from '@/books/stock/soldCosts'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { NAMING_COLLECTIONS, namedLate } from '@/core/stock/merge/lateNames'
import { followedMerges } from '@/core/stock/merge/mergedInto'
import { asMerged } from '@/core/stock/merge/mergedLine'
import type { DocumentNotes, MergedProduct, MergeRecord, ModuleNotes } from '@/core/stock/merge/mergeRecord'
import { moduleRefs } from '@/core/stock/merge/moduleReferences'
import { movesOf, references } from '@/core/stock/merge/references'
import { inShelfOrder, isOfMerge, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { type TrashItem, trashId } from '@/core/trash/trashItem'
import { isoTime } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { readDoc } from '@/store/live/reads'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchMerge } from '@/store/writes/batch'
import { addToList } from '@/store/writes/fieldValues'
import { requireShopUid } from '@/store/writes/paths'
import { updateDoc } from '@/store/writes/primitives'
import { isReplacingBooks } from '@/store/writes/replacingBooks'
import { viewingAs } from '@/store/writes/viewAs'
import { addReferences, mergeBooks } from './booksToMerge'

/** Gives the merged products that were still named. */
export function pointLateReferences(): Promise<readonly RecordId[]> {
  return inTurn(async () => {
    const hasAll = haveArrived(...NAMING_COLLECTIONS)
    if (!hasAll || !knowsDocuments() || viewingAs() || isReplacingBooks()) return []
    const merged = followedMerges(getData())
    // One that came back, as from a backup, speaks for itself.
    const late = [...namedLate(getData(), merged)].filter((id) => !storedRow('catalog', id))
    await together(putUntoldMissing)
    // What is on the shelf is told by where its moves begin.
    if (late.length > 0) await together(putAnchorsUnseen)
    for (const id of late) {
      const known = await mergeOf(id)
      await together((writes) => bringBackGoods(writes, id, known))
      await together((writes) => pointAt(writes, merged.get(id) ?? id, id, known))
    }
    return late
  })
}

/** Another phone deleted it as the double that it was, and wrote off the goods that are the kept product's by now. */
function bringBackGoods(writes: WriteBatch, dropId: RecordId, { merge }: Partial<MergedProduct> = {}): void {
  const writtenOff = movesOfProduct(dropId, getData().stockMoves).filter(isOfDeletion)
  for (const { id } of writtenOff) if (!merge?.moves.includes(id)) batchDelete(writes, 'stockMoves', id)
}

function pointAt(
  writes: WriteBatch,
  keepId: RecordId,
  dropId: RecordId,
  { product, merge }: Partial<MergedProduct> = {},
): void {
  const books = mergeBooks()
  const { writes: documents, notes } = references(books, keepId, dropId)
  const catalog = [...(books.catalog ?? NO_ROWS), ...(product ? [product] : NO_ROWS)]
  const { notes: moduleNotes, ...modules } = moduleRefs({ ...books, catalog }, keepId, dropId, {
    earlier: merge,
  })
  addReferences(writes, { ...documents, ...modules }, (move) => asMerged(move, keepId))
  afterwards(writes, () => noteInTrash(dropId, { ...notes, ...moduleNotes }))
  afterwards(writes, () => recostMade(documents.recipes.map(({ id }) => id)))
  afterwards(writes, () => syncExpiry([keepId]))
  const lateMoves = movesOf({ id: dropId }, books)
  if (merge) putBefore(writes, merge, lateMoves.filter(isOfMerge))
  const keep = followedProduct(keepId)
  if (lateMoves.length === 0 || !keep?.trackStock) return

  putStockNow(writes, keepId)
  // Those from before the merge belong to the goods whose common cost it wrote down.
  const renamed = lateMoves.map((move) => asMerged(move, keepId))
  const moves = costedTakers(renamed, renamed)
  const counted = new Set(merge?.moves)
  const unseen = moves.filter((move) => !counted.has(move.id) && !move.evensOut && !isOfMerge(move))
  putHandCosts(writes, keep, [...followedMoves(keepId), ...moves], unseen)
  // That phone didn't know the common cost, at which goods have gone out since the merge.
  const since = unseen.filter(({ createdAt = '' }) => merge && createdAt > merge.mergedAt)
  const soldSince = new Set(since.map(({ id }) => id))
  afterwards(writes, async () => {
    const moves = followedMoves(keepId)
    const cost = await together((anew) => replayCost(anew, followedProduct(keepId), moves, moves))
    await refreshRecipeCosts(costsOf([cost]))
    await costTakenAnew(soldCostsOf(keepId, ({ id }) => soldSince.has(id)))
    await writeOffDeleted([keepId])
  })
}

/** Another phone has merged others into the same product since, or once more: what it knew was not yet the common cost. */
function putBefore(
  writes: WriteBatch,
  { mergedOn, mergedAt }: MergeRecord,
  moves: readonly StockMove[],
): void {
  const later = moves.filter(({ createdAt = '' }) => createdAt > mergedAt).sort(inShelfOrder)
  for (const [at, { id }] of later.entries()) {
    const createdAt = isoTime(Date.parse(mergedAt) - 1 - later.length + at)
    batchMerge(writes, 'stockMoves', id, { movedOn: mergedOn, createdAt })
  }
}

/** Taking the merge back gives these back too, and so does each one that has passed them on since. */
async function noteInTrash(dropId: RecordId, notes: DocumentNotes & ModuleNotes): Promise<void> {
  const added = Object.entries(notes).flatMap(([name, list]) =>
    Array.isArray(list) && list.length > 0 ? [[`payload.merge.${name}`, addToList(...list)]] : [],
  )
  // Two phones may have merged them in a ring.
  const noted = new Set<RecordId>()
  for (let id = dropId; !noted.has(id) && !storedRow('catalog', id); ) {
    const merged = await mergeOf(id)
    if (!merged) return
    await updateDoc(placeOf(id), Object.fromEntries(added))
    noted.add(id)
    id = merged.merge.into
  }
}

const placeOf = (dropId: RecordId) => trashDoc(requireShopUid(), trashId('product', dropId))

/** Nothing where the trash holds no such merge any more. */
export async function mergeOf(dropId: RecordId): Promise<MergedProduct | undefined> {
  const { payload } = ((await readDoc(placeOf(dropId)))?.data() ?? {}) as Partial<TrashItem>
  return payload?.kind === 'product' ? payload : undefined
}
