/** Whoever has chosen a wrong supplier may delete his bill and begin anew. It is then as if he had edited it. */
import { withProductsNow } from '@/books/stock/mergedGoods'
import type { Shift } from '@/core/money/shift'
import type { Purchase, PurchaseItem } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import { trailByCollection } from '@/core/records/trail'
import { countedShelves } from '@/core/stock/lateMoves'
import { unitsTrulyOn } from '@/core/stock/recounts'
import { typedCosts, writtenAt } from '@/core/stock/stockMove'
import { compareText } from '@/core/values/arabicText'
import type { IsoTime } from '@/core/values/days'
import { isSameUnitCost } from '@/core/values/money'
import { exactQty } from '@/core/values/units'
import { getData } from '@/store/state/snapshot'
import { getCapabilities } from '@/store/team/capabilities'
import { requireUid } from '@/store/writes/paths'

type Typed = Pick<Purchase, 'date' | 'items' | 'method'>

type Replaced = Pick<Purchase, 'id' | 'createdAt'> & {
  /** What was sold since goes at the new one's cost, as if the old one had been edited. Else its goods come in now. */
  readonly isInPlace: boolean
  /** What counts as paid already, where the drawer has been opened or counted since. */
  readonly paidBefore?: Pick<Purchase, 'paid' | 'extrasTotal'> & Partial<Purchase>
}

/** The deleted bill in whose place this one is typed. */
export function billTypedAnew(bill: Typed): Replaced | undefined {
  const { trail, purchases = NO_ROWS, shifts = NO_ROWS } = getData()
  const notes = trailByCollection(trail).get('purchases') ?? NO_ROWS
  const ofThatDay = notes.filter(({ purchase }) => purchase?.date === bill.date)
  for (const { at, purchase } of ofThatDay.sort((a, b) => compareText(b.at, a.at))) {
    // One that is back, or was typed anew before, has its place again.
    const deleted = purchases.some(({ createdAt }) => createdAt === purchase?.createdAt)
      ? undefined
      : purchase
    if (!deleted || !isSameBill(withProductsNow(deleted), bill, purchases)) continue
    const { id, createdAt } = deleted
    const isInPlace = canStandAt(createdAt, bill)
    return { id, createdAt, isInPlace, paidBefore: paidBefore(deleted, at, bill, shifts) }
  }
  return undefined
}

function isSameBill(deleted: Purchase, bill: Typed, purchases: readonly Purchase[]): boolean {
  const goods = goodsOf(deleted)
  // It had been typed twice, or the right one before it was deleted. What is bought now are other goods.
  const stillStands = purchases.some((other) => {
    if (other.date !== deleted.date) return false
    const lines = goodsOf(other)
    return goods.every((each) => lines.some((line) => isSameGoods(line, each) && line.qty === each.qty))
  })
  // Else neither their count nor their price is the same.
  const isAlike = goods.some((each) =>
    bill.items.some(
      (line) =>
        isSameGoods(line, each) && (line.qty === each.qty || isSameUnitCost(line.unitCost, each.unitCost)),
    ),
  )
  return isAlike && !stillStands
}

/** Those that are no product have only their name. */
const isSameGoods = (one: PurchaseItem, other: PurchaseItem): boolean =>
  one.productId === other.productId && (Boolean(one.productId) || one.name === other.name)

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
