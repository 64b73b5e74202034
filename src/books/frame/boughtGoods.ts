import { movesByPurchaseNamed } from '@/core/accounting/boughtByAmount'
import type { RecordId } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { DAY_MS, isoTime } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { now } from '@/platform/device/clock'
import { getData } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { isInClosedPeriod } from './periodLock'

/**
 * A supplier's bill by its amount can't be edited, so it is deleted and typed anew. The next one is then for the goods that
 * had named it.
 */
export function takeOverGoods(writes: WriteBatch, billId: RecordId): void {
  const { stockMoves, trail } = getData()
  const named = movesByPurchaseNamed(stockMoves)
  if (named.size === 0) return
  const yesterday = isoTime(now() - DAY_MS)
  const deleted = trail?.filter(
    ({ at, coll, docId }) => at > yesterday && coll === 'entries' && named.has(docId),
  )
  const [first] = deleted?.sort((a, b) => compareText(a.at, b.at)) ?? []
  for (const { id, date } of named.get(first?.docId ?? '') ?? [])
    if (!isInClosedPeriod(date)) batchMerge(writes, 'stockMoves', id, { boughtBy: billId })
}
