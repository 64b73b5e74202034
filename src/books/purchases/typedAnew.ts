/** Whoever has chosen a wrong supplier may delete his bill and begin anew. It is then as if he had edited it. */
import { trashDoc } from '@/books/frame/writeTrash'
import { withProductsNow } from '@/books/stock/mergedGoods'
import { placeOfDeleted } from '@/books/stock/mistypedCosts'
import type { Shift } from '@/core/money/shift'
import type { Purchase } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import { unitsTrulyOn } from '@/core/stock/recounts'
import { type TrashItem, trashId } from '@/core/trash/trashItem'
import type { IsoTime } from '@/core/values/days'
import { isSameUnitCost } from '@/core/values/money'
import { exactQty } from '@/core/values/units'
import { answerWithin } from '@/platform/device/answerWithin'
import { readNearestDoc } from '@/store/live/reads'
import { getData } from '@/store/state/snapshot'
import { getCapabilities } from '@/store/team/capabilities'
import { requireShopUid, requireUid } from '@/store/writes/paths'

/** Another phone may have deleted it. A save doesn't wait long for the line. */
const LONGEST_WAIT_MS = 2_000

type Replaced = Pick<Purchase, 'id' | 'createdAt'> & {
  /** What counts as paid already, where the drawer has been opened or counted since. */
  readonly paidBefore?: Pick<Purchase, 'paid' | 'extrasTotal'> & Partial<Purchase>
}

/** The deleted bill in whose place this one is typed. */
export async function billTypedAnew(
  bill: Pick<Purchase, 'date' | 'items' | 'method'>,
): Promise<Replaced | undefined> {
  const typedAt = placeOfDeleted(bill)
  const { trail = NO_ROWS, purchases = NO_ROWS, shifts = NO_ROWS } = getData()
  const deletion = trail.find(({ correction }) => typedAt && correction?.createdAt === typedAt)
  if (!deletion) return undefined
  const place = trashDoc(requireShopUid(), trashId('purchase', deletion.docId))
  const item = await answerWithin(LONGEST_WAIT_MS, readNearestDoc(place))
  const { payload } = (item?.data() ?? {}) as Partial<TrashItem>
  if (payload?.kind !== 'purchase') return undefined
  const deleted = withProductsNow(payload.purchase)
  const goods = goodsOf(deleted)
  // It had been typed twice, or the right one before it was deleted. What is bought now are other goods.
  const stillStands = purchases.some((other) => {
    if (other.date !== deleted.date) return false
    const lines = goodsOf(other)
    return goods.every(({ productId, qty }) =>
      lines.some((line) => line.productId === productId && line.qty === qty),
    )
  })
  // Neither their count nor their price is the same.
  const isAnother = !goods.some(({ productId, qty, unitCost }) =>
    bill.items.some(
      (line) => line.productId === productId && (line.qty === qty || isSameUnitCost(line.unitCost, unitCost)),
    ),
  )
  return stillStands || isAnother
    ? undefined
    : {
        id: deleted.id,
        createdAt: deleted.createdAt,
        paidBefore: paidBefore(deleted, deletion.at, bill, shifts),
      }
}

/** In the unit of today, and as many as its packs truly held. */
const goodsOf = (bill: Purchase) =>
  bill.items.map((item) => {
    const units = unitsTrulyOn(bill, item, getData().stockMoves)
    return { ...item, qty: exactQty(item.qty * units), unitCost: item.unitCost / units }
  })

/**
 * A drawer that was counted before the deletion keeps the cash that it had paid. Any other is counted without it, so nothing counts as
 * paid then, and the new bill is paid now. Where a colleague types it anew who may name the drawer, the cash stays with that: he has
 * paid nothing.
 */
function paidBefore(
  deleted: Purchase,
  deletedAt: IsoTime,
  bill: Pick<Purchase, 'method'>,
  shifts: readonly Shift[],
): Replaced['paidBefore'] {
  const { createdAt = '', createdBy, drawerOf = createdBy } = deleted
  const since = shifts.filter(({ openedAt, closedAt = openedAt }) => closedAt >= createdAt)
  const isCash = [deleted, bill].every(({ method = 'cash' }) => method === 'cash')
  const isCounted = since.some(
    ({ openedBy, closedAt }) => openedBy === drawerOf && closedAt && closedAt <= deletedAt,
  )
  const isOpen = shifts.some(
    ({ openedBy, openedAt, closedAt }) => openedBy === drawerOf && openedAt <= createdAt && !closedAt,
  )
  const isOfColleague = drawerOf !== requireUid() && getCapabilities().adjustAccounts
  if (isCash && isOfColleague && (isCounted || isOpen)) return { ...deleted, drawerOf }
  if (since.length === 0) return undefined
  return isCash && isCounted ? { ...deleted, drawerOf: undefined } : { paid: 0, extrasTotal: 0 }
}
