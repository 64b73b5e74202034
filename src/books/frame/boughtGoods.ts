import { movesByPurchaseNamed } from '@/core/accounting/boughtByAmount'
import type { RecordId } from '@/core/records/record'
import { DAY_MS, isoTime } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { now } from '@/platform/device/clock'
import { getData } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'

/** An expense or a bill for goods that is typed in the place of one that was just deleted is for the same goods. */
export function takeOverGoods(writes: WriteBatch, purchaseId: RecordId): void {
  const { stockMoves, trail } = getData()
  const named = movesByPurchaseNamed(stockMoves)
  if (named.size === 0) return
  const yesterday = isoTime(now() - DAY_MS)
  const deleted = trail?.filter(({ at }) => at > yesterday) ?? []
  for (const { docId } of deleted)
    for (const { id } of named.get(docId) ?? [])
      batchMerge(writes, 'stockMoves', id, { boughtBy: purchaseId })
}
