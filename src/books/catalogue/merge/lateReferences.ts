/**
 * Points what was written under a merged product's old id at the product that it became: sales from a phone that had
 * not heard of the merge, and the lines of documents that a merge without a line left alone.
 */
import { haveArrived, knowsDocuments } from '@/books/frame/arrival'
import { afterwards, together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { followedMoves } from '@/books/stock/deletedGoods'
import { refreshRecipeCosts } from '@/books/stock/recipeCosts'
import { costsOf, replayCost } from '@/books/stock/refold'
import type { RecordId } from '@/core/records/record'
import { namedLate } from '@/core/stock/merge/lateNames'
import { mergedInto } from '@/core/stock/merge/mergedInto'
import { MERGE_CORE_COLLECTIONS } from '@/core/stock/merge/mergeProblem'
import { MERGE_MODULE_COLLECTIONS } from '@/core/stock/merge/mergeRecord'
import { moduleRefs } from '@/core/stock/merge/moduleReferences'
import { movesOf, references } from '@/core/stock/merge/references'
import { sumOf } from '@/core/values/numbers'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { addToStock } from '@/store/writes/fieldValues'
import { isReplacingBooks } from '@/store/writes/replacingBooks'
import { viewingAs } from '@/store/writes/viewAs'
import { addReferences, mergeBooks } from './booksToMerge'

/** Gives the merged products that were still named. */
export function pointLateReferences(): Promise<readonly RecordId[]> {
  return inTurn(async () => {
    const hasAll = haveArrived(...MERGE_CORE_COLLECTIONS, ...MERGE_MODULE_COLLECTIONS)
    if (!hasAll || !knowsDocuments() || viewingAs() || isReplacingBooks()) return []
    const merged = mergedInto(getData().catalog)
    // One that came back, as from a backup, speaks for itself.
    const late = [...namedLate(getData(), merged)].filter((id) => !storedRow('catalog', id))
    for (const id of late) await together((writes) => pointAt(writes, merged.get(id) ?? id, id))
    return late
  })
}

function pointAt(writes: WriteBatch, keepId: RecordId, dropId: RecordId): void {
  const books = mergeBooks()
  const lateMoves = movesOf({ id: dropId }, books)
  const { notes: _, ...modules } = moduleRefs(books, keepId, dropId)
  addReferences(writes, { ...references(books, keepId, dropId).writes, ...modules }, keepId)
  if (lateMoves.length === 0 || !storedRow('catalog', keepId)?.trackStock) return

  batchMerge(writes, 'catalog', keepId, { stock: addToStock(sumOf(lateMoves, ({ qty }) => qty)) })
  afterwards(writes, async () => {
    const moves = followedMoves(keepId)
    await refreshRecipeCosts(costsOf([await replayCost(storedRow('catalog', keepId), moves, moves)]))
  })
}
