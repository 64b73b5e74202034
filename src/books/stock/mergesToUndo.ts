/**
 * Bills from before two products became one. What had gone out by then had the cost of its own product, and can't be told
 * apart any more. So a bill may not change that cost for as long as the merge can be taken back.
 */
import { trashDays, trashDoc } from '@/books/frame/writeTrash'
import { NO_ROWS } from '@/core/records/lists'
import { oldestFirst, type RecordId } from '@/core/records/record'
import type { StockMove } from '@/core/stock/stockMove'
import { trashId } from '@/core/trash/trashItem'
import { DAY_MS, isoTime } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { readKeptDoc } from '@/store/live/reads'
import { storedRow } from '@/store/state/snapshot'
import { requireShopUid } from '@/store/writes/paths'
import { movesWhere } from './postMoves'

/** What they have put on the shelves. */
export async function mergesToUndo(): Promise<readonly StockMove[]> {
  const oldest = isoTime(now() - trashDays() * DAY_MS)
  const recent = movesWhere(({ mergeId, qty, createdAt = '' }) => mergeId && qty > 0 && createdAt > oldest)
  const areKept = await Promise.all(recent.map(({ productId }) => isInTrash(productId)))
  return recent.filter((_, at) => areKept[at])
}

/** As far as this device knows: a save waits for no line. */
async function isInTrash(keptId: RecordId): Promise<boolean> {
  const merged = storedRow('catalog', keptId)?.mergedIds ?? NO_ROWS
  const items = await Promise.all(
    merged.map((id) => readKeptDoc(trashDoc(requireShopUid(), trashId('product', id)))),
  )
  return items.some((item) => item?.exists() ?? true)
}

export function mergedSinceProblem(
  merges: readonly StockMove[],
  corrections: readonly { readonly gone: readonly StockMove[] }[],
): string | null {
  const merge = merges.find((merge) =>
    corrections.some(({ gone }) =>
      gone.some(
        (move) => move.productId === merge.productId && !move.mergeId && oldestFirst(move, merge) < 0,
      ),
    ),
  )
  if (!merge) return null
  const { name = '' } = storedRow('catalog', merge.productId) ?? {}
  return `أُدمج صنف في «${name}» بعد هذه الفاتورة. تراجع عن الدمج من سلة المحذوفات أولًا، ثم غيّرها وادمج من جديد.`
}
