/** Whoever has chosen a wrong supplier may delete his bill and begin anew. It is then as if he had edited it. */
import { trashDoc } from '@/books/frame/writeTrash'
import { withProductsNow } from '@/books/stock/mergedGoods'
import type { Shift } from '@/core/money/shift'
import type { Purchase } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import type { TrailEntry } from '@/core/records/trail'
import { countedShelves } from '@/core/stock/lateMoves'
import { unitsTrulyOn } from '@/core/stock/recounts'
import { typedCosts, writtenAt } from '@/core/stock/stockMove'
import { type TrashItem, trashId } from '@/core/trash/trashItem'
import { compareText } from '@/core/values/arabicText'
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

type Typed = Pick<Purchase, 'date' | 'items' | 'method'>

/**
 * The deleted bill in whose place this one is typed. With when that was written, unless the new one can't stand there: then what was
 * sold between them goes at its cost, as if the old one had been edited.
 */
export async function billTypedAnew(bill: Typed): Promise<Replaced | undefined> {
  const { trail = NO_ROWS, purchases = NO_ROWS, shifts = NO_ROWS } = getData()
  const deletions = trail
    .filter(({ coll, correction }) => coll === 'purchases' && correction?.date === bill.date)
    // One that is back, or was typed anew before, has its place again.
    .filter(({ correction }) => !purchases.some(({ createdAt }) => createdAt === correction?.createdAt))
    .sort((a, b) => compareText(b.at, a.at))
  const found = await Promise.all(deletions.map(deletedBill))
  for (const [at, deleted] of found.entries()) {
    const deletion = deletions[at]
    if (!deletion || !deleted || !isSameBill(deleted, bill, purchases)) continue
    const { id, createdAt } = deleted
    return withoutAbsent({
      id,
      createdAt: canStandAt(createdAt, bill) ? createdAt : undefined,
      paidBefore: paidBefore(deleted, deletion.at, bill, shifts),
    })
  }
  return undefined
}

async function deletedBill({ docId }: TrailEntry): Promise<Purchase | undefined> {
  const place = trashDoc(requireShopUid(), trashId('purchase', docId))
  const item = await answerWithin(LONGEST_WAIT_MS, readNearestDoc(place))
  const { payload } = (item?.data() ?? {}) as Partial<TrashItem>
  return payload?.kind === 'purchase' ? withProductsNow(payload.purchase) : undefined
}

function isSameBill(deleted: Purchase, bill: Typed, purchases: readonly Purchase[]): boolean {
  const goods = goodsOf(deleted)
  // It had been typed twice, or the right one before it was deleted. What is bought now are other goods.
  const stillStands = purchases.some((other) => {
    if (other.date !== deleted.date) return false
    const lines = goodsOf(other)
    return goods.every(({ productId, qty }) =>
      lines.some((line) => line.productId === productId && line.qty === qty),
    )
  })
  // Else neither their count nor their price is the same.
  const isAlike = goods.some(({ productId, qty, unitCost }) =>
    bill.items.some(
      (line) => line.productId === productId && (line.qty === qty || isSameUnitCost(line.unitCost, unitCost)),
    ),
  )
  return isAlike && !stillStands
}

/** A cost that was typed meanwhile would stand above the new bill. Nor had a shelf heard of it that was looked at since. */
function canStandAt(place: IsoTime = '', { items }: Typed): boolean {
  const { stockMoves } = getData()
  return items.every(({ productId = '', foundAt }) => {
    const typed = typedCosts(stockMoves).get(productId) ?? NO_ROWS
    const counts = countedShelves(stockMoves).get(productId) ?? NO_ROWS
    const looks = foundAt ? [foundAt, ...counts.map(writtenAt)] : NO_ROWS
    return [...typed.map(writtenAt), ...looks].every((at) => at <= place)
  })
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
  bill: Typed,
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
