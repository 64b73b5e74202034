/** What the business sets for a dish beside its product. */
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import type { RecordId } from '@/core/records/record'
import { type IsoDay, isoDay } from '@/core/values/days'
import { storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

/** For one day: the next morning the dish is back without anyone touching it. */
export function setSoldOut(productId: RecordId, isSoldOut: boolean, day: IsoDay = isoDay()): Promise<void> {
  return inTurn(async () => {
    requireUid()
    if (!isSoldOut && !storedRow('menu', productId)) return
    const fields = { id: productId, soldOutOn: isSoldOut ? day : undefined }
    await together((writes) => batchMerge(writes, 'menu', productId, fields))
  })
}
