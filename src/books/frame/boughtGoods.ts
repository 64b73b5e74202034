import { movesByPurchaseNamed } from '@/core/accounting/boughtByAmount'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { byId, NO_ROWS } from '@/core/records/lists'
import { compareText } from '@/core/values/arabicText'
import { DAY_MS, isoTime } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { now } from '@/platform/device/clock'
import { getData } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { isInClosedPeriod } from './periodLock'

/**
 * A supplier's bill by its amount can't be edited, so it is deleted and typed anew; an expense may turn out to have paid a
 * supplier whose bill is typed next. The next one is then for the goods that had named the purchase before.
 */
export function takeOverGoods(
  writes: WriteBatch,
  { id: billId, partyId }: Pick<PartyEntry, 'id' | 'partyId'>,
): void {
  const { stockMoves, expenses, trail } = getData()
  const named = movesByPurchaseNamed(stockMoves)
  if (named.size === 0) return
  const deleted = (trail ?? NO_ROWS).flatMap(({ at, coll, docId: id }) =>
    coll === 'entries' ? { id, at } : [],
  )
  const changed = [...named.keys()].flatMap((id) => {
    const expense = byId(expenses).get(id)
    return expense?.supplierId === partyId ? { id, at: expense.updatedAt ?? '' } : []
  })
  const yesterday = isoTime(now() - DAY_MS)
  const [first] = [...deleted, ...changed]
    .filter(({ id, at }) => at > yesterday && named.has(id))
    .sort((a, b) => compareText(a.at, b.at))
  for (const { id, date } of named.get(first?.id ?? '') ?? [])
    if (!isInClosedPeriod(date)) batchMerge(writes, 'stockMoves', id, { boughtBy: billId })
}
