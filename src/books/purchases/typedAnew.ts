/** Whoever has chosen a wrong supplier may delete his bill and begin anew. It is then as if he had edited it. */
import { trashDoc } from '@/books/frame/writeTrash'
import { withProductsNow } from '@/books/stock/mergedGoods'
import { placeOfDeleted } from '@/books/stock/mistypedCosts'
import type { Purchase } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import { type TrashItem, trashId } from '@/core/trash/trashItem'
import { answerWithin } from '@/platform/device/answerWithin'
import { readNearestDoc } from '@/store/live/reads'
import { getData } from '@/store/state/snapshot'
import { requireShopUid } from '@/store/writes/paths'

/** Another phone may have deleted it. A save doesn't wait long for the line. */
const LONGEST_WAIT_MS = 2_000

/** The deleted bill in whose place this one is typed. */
export async function billTypedAnew(bill: Pick<Purchase, 'date' | 'items'>): Promise<Purchase | undefined> {
  const typedAt = placeOfDeleted(bill)
  const { trail = NO_ROWS, purchases = NO_ROWS } = getData()
  const deletion = trail.find(({ correction }) => typedAt && correction?.createdAt === typedAt)
  if (!deletion) return undefined
  const place = trashDoc(requireShopUid(), trashId('purchase', deletion.docId))
  const item = await answerWithin(LONGEST_WAIT_MS, readNearestDoc(place))
  const { payload } = (item?.data() ?? {}) as Partial<TrashItem>
  if (payload?.kind !== 'purchase') return undefined
  const deleted = withProductsNow(payload.purchase)
  // It had been typed twice, or the right one before it was deleted. What is bought now are other goods.
  const stillStands = purchases.some(
    ({ date, items }) =>
      date === deleted.date &&
      deleted.items.every(({ productId, qty }) =>
        items.some((line) => line.productId === productId && line.qty === qty),
      ),
  )
  return stillStands ? undefined : deleted
}
